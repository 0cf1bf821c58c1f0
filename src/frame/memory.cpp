#include <kro/memory.h>

#include <algorithm>
#include <limits>

#include "core/core.h"
#include "frame/export.h"
#include "frame/image.h"

namespace q6 {

// Int is the type of sizes and steps. The last row is as long as the others, spare bytes included.
template <class T, int channels, class Int> T* kroiMalloc(Int width, Int height, Int* step) {
    constexpr Int most = std::numeric_limits<Int>::max(), pixel = channels * Int(sizeof(T));
    if (!step) return nullptr;
    *step = 0;
    if (width < 1 || height < 1 || width > (most - 63) / pixel) return nullptr;
    *step = roundedUp(width * pixel, 64);
    if (height > most / *step) return nullptr;
    if constexpr (sizeof(Int) == 4) return static_cast<T*>(kroMalloc(*step * height));
    else return static_cast<T*>(kroMalloc_L(*step * height));
}

}  // namespace q6

using namespace q6;
KRO_EXPORT(kroiMalloc_8u_C1, kroiMalloc<uint8_t, 1>)
KRO_EXPORT(kroiMalloc_8u_C2, kroiMalloc<uint8_t, 2>)
KRO_EXPORT(kroiMalloc_8u_C3, kroiMalloc<uint8_t, 3>)
KRO_EXPORT(kroiMalloc_8u_C4, kroiMalloc<uint8_t, 4>)
KRO_EXPORT(kroiMalloc_8u_AC4, kroiMalloc<uint8_t, 4>)
KRO_EXPORT(kroiMalloc_16u_C1, kroiMalloc<uint16_t, 1>)
KRO_EXPORT(kroiMalloc_16u_C2, kroiMalloc<uint16_t, 2>)
KRO_EXPORT(kroiMalloc_16u_C3, kroiMalloc<uint16_t, 3>)
KRO_EXPORT(kroiMalloc_16u_C4, kroiMalloc<uint16_t, 4>)
KRO_EXPORT(kroiMalloc_16u_AC4, kroiMalloc<uint16_t, 4>)
KRO_EXPORT(kroiMalloc_16s_C1, kroiMalloc<int16_t, 1>)
KRO_EXPORT(kroiMalloc_16s_C2, kroiMalloc<int16_t, 2>)
KRO_EXPORT(kroiMalloc_16s_C3, kroiMalloc<int16_t, 3>)
KRO_EXPORT(kroiMalloc_16s_C4, kroiMalloc<int16_t, 4>)
KRO_EXPORT(kroiMalloc_16s_AC4, kroiMalloc<int16_t, 4>)
KRO_EXPORT(kroiMalloc_32s_C1, kroiMalloc<int32_t, 1>)
KRO_EXPORT(kroiMalloc_32s_C2, kroiMalloc<int32_t, 2>)
KRO_EXPORT(kroiMalloc_32s_C3, kroiMalloc<int32_t, 3>)
KRO_EXPORT(kroiMalloc_32s_C4, kroiMalloc<int32_t, 4>)
KRO_EXPORT(kroiMalloc_32s_AC4, kroiMalloc<int32_t, 4>)
KRO_EXPORT(kroiMalloc_32f_C1, kroiMalloc<float, 1>)
KRO_EXPORT(kroiMalloc_32f_C2, kroiMalloc<float, 2>)
KRO_EXPORT(kroiMalloc_32f_C3, kroiMalloc<float, 3>)
KRO_EXPORT(kroiMalloc_32f_C4, kroiMalloc<float, 4>)
KRO_EXPORT(kroiMalloc_32f_AC4, kroiMalloc<float, 4>)
KRO_EXPORT(kroiMalloc_32sc_C1, kroiMalloc<Complex32s, 1>)
KRO_EXPORT(kroiMalloc_32sc_C2, kroiMalloc<Complex32s, 2>)
KRO_EXPORT(kroiMalloc_32sc_C3, kroiMalloc<Complex32s, 3>)
KRO_EXPORT(kroiMalloc_32sc_C4, kroiMalloc<Complex32s, 4>)
KRO_EXPORT(kroiMalloc_32sc_AC4, kroiMalloc<Complex32s, 4>)
KRO_EXPORT(kroiMalloc_32fc_C1, kroiMalloc<Complex32f, 1>)
KRO_EXPORT(kroiMalloc_32fc_C2, kroiMalloc<Complex32f, 2>)
KRO_EXPORT(kroiMalloc_32fc_C3, kroiMalloc<Complex32f, 3>)
KRO_EXPORT(kroiMalloc_32fc_C4, kroiMalloc<Complex32f, 4>)
KRO_EXPORT(kroiMalloc_32fc_AC4, kroiMalloc<Complex32f, 4>)
KRO_EXPORT(kroiMalloc_8u_C1_L, kroiMalloc<uint8_t, 1>)
KRO_EXPORT(kroiMalloc_8u_C2_L, kroiMalloc<uint8_t, 2>)
KRO_EXPORT(kroiMalloc_8u_C3_L, kroiMalloc<uint8_t, 3>)
KRO_EXPORT(kroiMalloc_8u_C4_L, kroiMalloc<uint8_t, 4>)
KRO_EXPORT(kroiMalloc_8u_AC4_L, kroiMalloc<uint8_t, 4>)
KRO_EXPORT(kroiMalloc_16u_C1_L, kroiMalloc<uint16_t, 1>)
KRO_EXPORT(kroiMalloc_16u_C2_L, kroiMalloc<uint16_t, 2>)
KRO_EXPORT(kroiMalloc_16u_C3_L, kroiMalloc<uint16_t, 3>)
KRO_EXPORT(kroiMalloc_16u_C4_L, kroiMalloc<uint16_t, 4>)
KRO_EXPORT(kroiMalloc_16u_AC4_L, kroiMalloc<uint16_t, 4>)
KRO_EXPORT(kroiMalloc_16s_C1_L, kroiMalloc<int16_t, 1>)
KRO_EXPORT(kroiMalloc_16s_C2_L, kroiMalloc<int16_t, 2>)
KRO_EXPORT(kroiMalloc_16s_C3_L, kroiMalloc<int16_t, 3>)
KRO_EXPORT(kroiMalloc_16s_C4_L, kroiMalloc<int16_t, 4>)
KRO_EXPORT(kroiMalloc_16s_AC4_L, kroiMalloc<int16_t, 4>)
KRO_EXPORT(kroiMalloc_32s_C1_L, kroiMalloc<int32_t, 1>)
KRO_EXPORT(kroiMalloc_32s_C2_L, kroiMalloc<int32_t, 2>)
KRO_EXPORT(kroiMalloc_32s_C3_L, kroiMalloc<int32_t, 3>)
KRO_EXPORT(kroiMalloc_32s_C4_L, kroiMalloc<int32_t, 4>)
KRO_EXPORT(kroiMalloc_32s_AC4_L, kroiMalloc<int32_t, 4>)
KRO_EXPORT(kroiMalloc_32f_C1_L, kroiMalloc<float, 1>)
KRO_EXPORT(kroiMalloc_32f_C2_L, kroiMalloc<float, 2>)
KRO_EXPORT(kroiMalloc_32f_C3_L, kroiMalloc<float, 3>)
KRO_EXPORT(kroiMalloc_32f_C4_L, kroiMalloc<float, 4>)
KRO_EXPORT(kroiMalloc_32f_AC4_L, kroiMalloc<float, 4>)
KRO_EXPORT(kroiMalloc_32sc_C1_L, kroiMalloc<Complex32s, 1>)
KRO_EXPORT(kroiMalloc_32sc_C2_L, kroiMalloc<Complex32s, 2>)
KRO_EXPORT(kroiMalloc_32sc_C3_L, kroiMalloc<Complex32s, 3>)
KRO_EXPORT(kroiMalloc_32sc_C4_L, kroiMalloc<Complex32s, 4>)
KRO_EXPORT(kroiMalloc_32sc_AC4_L, kroiMalloc<Complex32s, 4>)
KRO_EXPORT(kroiMalloc_32fc_C1_L, kroiMalloc<Complex32f, 1>)
KRO_EXPORT(kroiMalloc_32fc_C2_L, kroiMalloc<Complex32f, 2>)
KRO_EXPORT(kroiMalloc_32fc_C3_L, kroiMalloc<Complex32f, 3>)
KRO_EXPORT(kroiMalloc_32fc_C4_L, kroiMalloc<Complex32f, 4>)
KRO_EXPORT(kroiMalloc_32fc_AC4_L, kroiMalloc<Complex32f, 4>)
KRO_EXPORT(kroiFree, kroFree)
