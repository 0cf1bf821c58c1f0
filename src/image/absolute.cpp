// Absolute values.
#include <kro/arithmetic.h>

#include "frame/export.h"
#include "image/map_image.h"

namespace q6 {

template <class T, Layout layout>
StatusCode kroiAbs(const T* src, int srcStep, T* dst, int dstStep, Size2D size) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if constexpr (layout.channels < 4) {        // these step by whole elements
        srcStep -= srcStep % int(sizeof(T));
        dstStep -= dstStep % int(sizeof(T));
    }
    mapImage<16 / sizeof(T), layout>([](auto a) KRO_INLINE_LAMBDA {
        if constexpr (std::is_floating_point_v<T>) return absolute(a);
        else return maximum(a, subtractSaturated(decltype(a)(T(0)), a));
    }, wide(size), Rows<T>{dst, dstStep}, Rows<const T>{src, srcStep});
    return StatusOk;
}

template <class T, Layout layout> StatusCode kroiAbs(T* srcDst, int step, Size2D size) {
    return kroiAbs<T, layout>(srcDst, step, srcDst, step, size);
}

}  // namespace q6

using namespace q6;
KRO_EXPORT(kroiAbs_16s_C1R, kroiAbs<int16_t, C1>)
KRO_EXPORT(kroiAbs_16s_C3R, kroiAbs<int16_t, C3>)
KRO_EXPORT(kroiAbs_16s_C4R, kroiAbs<int16_t, C4>)
KRO_EXPORT(kroiAbs_16s_AC4R, kroiAbs<int16_t, AC4>)
KRO_EXPORT(kroiAbs_32f_C1R, kroiAbs<float, C1>)
KRO_EXPORT(kroiAbs_32f_C3R, kroiAbs<float, C3>)
KRO_EXPORT(kroiAbs_32f_C4R, kroiAbs<float, C4>)
KRO_EXPORT(kroiAbs_32f_AC4R, kroiAbs<float, AC4>)
KRO_EXPORT(kroiAbs_16s_C1IR, kroiAbs<int16_t, C1>)
KRO_EXPORT(kroiAbs_16s_C3IR, kroiAbs<int16_t, C3>)
KRO_EXPORT(kroiAbs_16s_C4IR, kroiAbs<int16_t, C4>)
KRO_EXPORT(kroiAbs_16s_AC4IR, kroiAbs<int16_t, AC4>)
KRO_EXPORT(kroiAbs_32f_C1IR, kroiAbs<float, C1>)
KRO_EXPORT(kroiAbs_32f_C3IR, kroiAbs<float, C3>)
KRO_EXPORT(kroiAbs_32f_C4IR, kroiAbs<float, C4>)
KRO_EXPORT(kroiAbs_32f_AC4IR, kroiAbs<float, AC4>)
