#include <kro/memory.h>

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

static void release(void* block) { kroFree(block); }

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_ALLOCATORS(type, T)                          \
    KRO_EXPORT_WIDTHS(kroiMalloc_##type##_C1, kroiMalloc, T, 1) \
    KRO_EXPORT_WIDTHS(kroiMalloc_##type##_C2, kroiMalloc, T, 2) \
    KRO_EXPORT_WIDTHS(kroiMalloc_##type##_C3, kroiMalloc, T, 3) \
    KRO_EXPORT_WIDTHS(kroiMalloc_##type##_C4, kroiMalloc, T, 4) \
    KRO_EXPORT_WIDTHS(kroiMalloc_##type##_AC4, kroiMalloc, T, 4)
KRO_EXPORT_ALLOCATORS(8u, uint8_t)
KRO_EXPORT_ALLOCATORS(16u, uint16_t)
KRO_EXPORT_ALLOCATORS(16s, int16_t)
KRO_EXPORT_ALLOCATORS(32s, int32_t)
KRO_EXPORT_ALLOCATORS(32f, float)
KRO_EXPORT_ALLOCATORS(32sc, Complex32s)
KRO_EXPORT_ALLOCATORS(32fc, Complex32f)
KRO_EXPORT(kroiFree, release)
