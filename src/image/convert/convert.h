// Conversion between element types where values fit or saturate. Linear scaling by one stands on it, too.
#pragma once

#include <kro/convert.h>

#include <algorithm>

#include "kernels/map_image.h"
#include "kernels/row/channels.h"
#include "kernels/row/convert.h"

namespace q6 {

// Which arguments a function checks, and in which order, is its own: callers see what wins.
enum Checks { stepsToo, widthFirst, anyStep };

template <class From, class To, Layout layout>
[[gnu::noinline]] void convert(Rows<const From> src, Rows<To> dst, Size2DL size) {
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
[[gnu::noinline]] void convertColours(Rows<const From> src, Rows<To> dst, Size2DL size) {
    forEachRow(
        size,
        [](int64_t width, Pixel<To, 4>* d, const Pixel<From, 4>* s) KRO_INLINE_LAMBDA {
            inSteps<4>(
                width,
                [=](int64_t x) KRO_INLINE_LAMBDA {
                    const auto pixels = convertTo<To>(Lanes<From, 16>::load(s + x));
#pragma GCC unroll 4
                    for (int i = 0; i < 4; ++i) storeColours((To*)(d + x + i), pixels, i);
                },
                [=](int64_t x) KRO_INLINE_LAMBDA {
                    Pixel<To, 4> pixel;
                    krosConvert((const From*)(s + x), pixel.value, 4);
                    for (int c = 0; c < 3; ++c) store((To*)(d + x) + c, pixel.value[c]);
                });
        },
        rowsOf<Pixel<To, 4>>(dst), rowsOf<Pixel<From, 4>>(src));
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
