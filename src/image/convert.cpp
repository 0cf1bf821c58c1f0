// Conversion between element types where values fit or saturate.
#include <kro/convert.h>

#include <algorithm>

#include "frame/export.h"
#include "image/map_image.h"
#include "kernels/row/channels.h"
#include "kernels/row/convert.h"

namespace q6 {

// Which arguments a function checks, and in which order, is its own: callers see what wins.
enum Checks { stepsToo, widthFirst, anyStep };

template <class From, class To, Layout layout>
[[gnu::noinline]] static void convert(Rows<const From> src, Rows<To> dst, Size2DL size) {
    mapImage<16 / std::min(sizeof(From), sizeof(To)), layout>([](auto a) KRO_INLINE_LAMBDA { return convertTo<To>(a); },
                                                              size, dst, src);
}

// Writes three channels of pixel i of four, in two pieces.
template <class T> KRO_INLINE void storeColours(T* to, Lanes<T, 16> pixels, int i) {
    using Two = typename IntegersOf<2 * sizeof(T)>::Unsigned;
    if constexpr (sizeof(T) == 4) {
        store((Two*)to, bitsAs<Two>(pixels).r[i][0]);
        store(to + 2, pixels.r[i][2]);
    } else {
        using Four = typename IntegersOf<4 * sizeof(T)>::Unsigned;
        constexpr int perRegister = 4 / sizeof(T);
        const Four pixel = bitsAs<Four>(pixels).r[i / perRegister][i % perRegister];
        store((Two*)to, Two(pixel));
        store(to + 2, T(pixel >> (16 * sizeof(T))));
    }
}

// For functions that let another thread write the destination's alpha meanwhile: mapImage would store back the old one.
template <class From, class To>
[[gnu::noinline]] static void convertColours(Rows<const From> src, Rows<To> dst, Size2DL size) {
    forEachRow(size, [](int64_t width, Pixel<To, 4>* d, const Pixel<From, 4>* s) KRO_INLINE_LAMBDA {
        inSteps<4>(width, [=](int64_t x) KRO_INLINE_LAMBDA {
            const auto pixels = convertTo<To>(Lanes<From, 16>::load(s + x));
#pragma GCC unroll 4
            for (int i = 0; i < 4; ++i) storeColours((To*)(d + x + i), pixels, i);
        }, [=](int64_t x) KRO_INLINE_LAMBDA {
            Pixel<To, 4> pixel;
            krosConvert((const From*)(s + x), pixel.value, 4);
            for (int c = 0; c < 3; ++c) store((To*)(d + x) + c, pixel.value[c]);
        });
    }, rowsOf<Pixel<To, 4>>(dst), rowsOf<Pixel<From, 4>>(src));
}

template <class From, class To, Layout layout, Checks checks = stepsToo, Others alpha = Others::storedBack>
StatusCode kroiConvert(const From* src, int srcStep, To* dst, int dstStep, Size2D size) {
    if (checks == widthFirst && size.width < 1) return StatusBadSize;
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (checks != anyStep && anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if constexpr (alpha == Others::untouched) convertColours<From, To>({src, srcStep}, {dst, dstStep}, wide(size));
    else convert<From, To, shared<layout>>({src, srcStep}, {dst, dstStep}, sharedSize<layout>(size));
    return StatusOk;
}

}  // namespace q6

using namespace q6;
KRO_EXPORT(kroiConvert_8u16u_C1R, kroiConvert<uint8_t, uint16_t, C1>)
KRO_EXPORT(kroiConvert_8u16u_C3R, kroiConvert<uint8_t, uint16_t, C3, widthFirst>)
KRO_EXPORT(kroiConvert_8u16u_C4R, kroiConvert<uint8_t, uint16_t, C4, widthFirst>)
KRO_EXPORT(kroiConvert_8u16u_AC4R, kroiConvert<uint8_t, uint16_t, AC4, stepsToo, Others::untouched>)
KRO_EXPORT(kroiConvert_8u16s_C1R, kroiConvert<uint8_t, int16_t, C1>)
KRO_EXPORT(kroiConvert_8u16s_C3R, kroiConvert<uint8_t, int16_t, C3, widthFirst>)
KRO_EXPORT(kroiConvert_8u16s_C4R, kroiConvert<uint8_t, int16_t, C4, widthFirst>)
KRO_EXPORT(kroiConvert_8u16s_AC4R, kroiConvert<uint8_t, int16_t, AC4, stepsToo, Others::untouched>)
KRO_EXPORT(kroiConvert_8u32s_C1R, kroiConvert<uint8_t, int32_t, C1>)
KRO_EXPORT(kroiConvert_8u32s_C3R, kroiConvert<uint8_t, int32_t, C3, widthFirst>)
KRO_EXPORT(kroiConvert_8u32s_C4R, kroiConvert<uint8_t, int32_t, C4, widthFirst>)
KRO_EXPORT(kroiConvert_8u32s_AC4R, kroiConvert<uint8_t, int32_t, AC4>)
KRO_EXPORT(kroiConvert_8u32f_C1R, kroiConvert<uint8_t, float, C1>)
KRO_EXPORT(kroiConvert_8u32f_C3R, kroiConvert<uint8_t, float, C3, widthFirst>)
KRO_EXPORT(kroiConvert_8u32f_C4R, kroiConvert<uint8_t, float, C4, widthFirst>)
KRO_EXPORT(kroiConvert_8u32f_AC4R, kroiConvert<uint8_t, float, AC4>)
KRO_EXPORT(kroiConvert_8s8u_C1Rs, kroiConvert<int8_t, uint8_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_8s16u_C1Rs, kroiConvert<int8_t, uint16_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_8s16s_C1R, kroiConvert<int8_t, int16_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_8s32u_C1Rs, kroiConvert<int8_t, uint32_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_8s32s_C1R, kroiConvert<int8_t, int32_t, C1>)
KRO_EXPORT(kroiConvert_8s32s_C3R, kroiConvert<int8_t, int32_t, C3>)
KRO_EXPORT(kroiConvert_8s32s_C4R, kroiConvert<int8_t, int32_t, C4>)
KRO_EXPORT(kroiConvert_8s32s_AC4R, kroiConvert<int8_t, int32_t, AC4>)
KRO_EXPORT(kroiConvert_8s32f_C1R, kroiConvert<int8_t, float, C1>)
KRO_EXPORT(kroiConvert_8s32f_C3R, kroiConvert<int8_t, float, C3>)
KRO_EXPORT(kroiConvert_8s32f_C4R, kroiConvert<int8_t, float, C4>)
KRO_EXPORT(kroiConvert_8s32f_AC4R, kroiConvert<int8_t, float, AC4>)
KRO_EXPORT(kroiConvert_8s64f_C1R, kroiConvert<int8_t, double, C1>)
KRO_EXPORT(kroiConvert_16u8u_C1R, kroiConvert<uint16_t, uint8_t, C1>)
KRO_EXPORT(kroiConvert_16u8u_C3R, kroiConvert<uint16_t, uint8_t, C3>)
KRO_EXPORT(kroiConvert_16u8u_C4R, kroiConvert<uint16_t, uint8_t, C4>)
KRO_EXPORT(kroiConvert_16u8u_AC4R, kroiConvert<uint16_t, uint8_t, AC4, stepsToo, Others::untouched>)
KRO_EXPORT(kroiConvert_16u32u_C1R, kroiConvert<uint16_t, uint32_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_16u32s_C1R, kroiConvert<uint16_t, int32_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_16u32s_C3R, kroiConvert<uint16_t, int32_t, C3, anyStep>)
KRO_EXPORT(kroiConvert_16u32s_C4R, kroiConvert<uint16_t, int32_t, C4, anyStep>)
KRO_EXPORT(kroiConvert_16u32s_AC4R, kroiConvert<uint16_t, int32_t, AC4, anyStep, Others::untouched>)
KRO_EXPORT(kroiConvert_16u32f_C1R, kroiConvert<uint16_t, float, C1>)
KRO_EXPORT(kroiConvert_16u32f_C3R, kroiConvert<uint16_t, float, C3>)
KRO_EXPORT(kroiConvert_16u32f_C4R, kroiConvert<uint16_t, float, C4>)
KRO_EXPORT(kroiConvert_16u32f_AC4R, kroiConvert<uint16_t, float, AC4>)
KRO_EXPORT(kroiConvert_16s8u_C1R, kroiConvert<int16_t, uint8_t, C1>)
KRO_EXPORT(kroiConvert_16s8u_C3R, kroiConvert<int16_t, uint8_t, C3, widthFirst>)
KRO_EXPORT(kroiConvert_16s8u_C4R, kroiConvert<int16_t, uint8_t, C4, widthFirst>)
KRO_EXPORT(kroiConvert_16s8u_AC4R, kroiConvert<int16_t, uint8_t, AC4, stepsToo, Others::untouched>)
KRO_EXPORT(kroiConvert_16s16u_C1Rs, kroiConvert<int16_t, uint16_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_16s32u_C1Rs, kroiConvert<int16_t, uint32_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_16s32s_C1R, kroiConvert<int16_t, int32_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_16s32s_C3R, kroiConvert<int16_t, int32_t, C3, anyStep>)
KRO_EXPORT(kroiConvert_16s32s_C4R, kroiConvert<int16_t, int32_t, C4, anyStep>)
KRO_EXPORT(kroiConvert_16s32s_AC4R, kroiConvert<int16_t, int32_t, AC4, anyStep>)
KRO_EXPORT(kroiConvert_16s32f_C1R, kroiConvert<int16_t, float, C1>)
KRO_EXPORT(kroiConvert_16s32f_C3R, kroiConvert<int16_t, float, C3>)
KRO_EXPORT(kroiConvert_16s32f_C4R, kroiConvert<int16_t, float, C4>)
KRO_EXPORT(kroiConvert_16s32f_AC4R, kroiConvert<int16_t, float, AC4>)
KRO_EXPORT(kroiConvert_32u32f_C1R, kroiConvert<uint32_t, float, C1, anyStep>)
KRO_EXPORT(kroiConvert_32s8u_C1R, kroiConvert<int32_t, uint8_t, C1>)
KRO_EXPORT(kroiConvert_32s8u_C3R, kroiConvert<int32_t, uint8_t, C3>)
KRO_EXPORT(kroiConvert_32s8u_C4R, kroiConvert<int32_t, uint8_t, C4>)
KRO_EXPORT(kroiConvert_32s8u_AC4R, kroiConvert<int32_t, uint8_t, AC4>)
KRO_EXPORT(kroiConvert_32s8s_C1R, kroiConvert<int32_t, int8_t, C1>)
KRO_EXPORT(kroiConvert_32s8s_C3R, kroiConvert<int32_t, int8_t, C3>)
KRO_EXPORT(kroiConvert_32s8s_C4R, kroiConvert<int32_t, int8_t, C4>)
KRO_EXPORT(kroiConvert_32s8s_AC4R, kroiConvert<int32_t, int8_t, AC4>)
KRO_EXPORT(kroiConvert_32s32u_C1Rs, kroiConvert<int32_t, uint32_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_32s32f_C1R, kroiConvert<int32_t, float, C1, anyStep>)
