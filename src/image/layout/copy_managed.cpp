// The copy whose caller says how it goes through the caches.
#include <kro/copy.h>

#include <algorithm>

#include "frame/export.h"
#include "frame/image.h"
#include "kernels/row/copy.h"

namespace q6 {

// Streaming wants whole cache lines on the side that streams, the source if both do.
static void streamRow(uint8_t* to, const uint8_t* from, int64_t count, bool streamLoads, bool streamStores) {
    const int64_t head = std::min(count, int64_t(-uintptr_t(streamLoads ? from : to) % 64));
    copyShort(to, from, head);
    to += head;
    from += head;
    const int64_t lines = (count - head) / 64;
    const auto copyLines = [=](auto load, auto store) {
        for (int64_t i = 0; i < 4 * lines; i += 4) {
            const __m128i a = load(i), b = load(i + 1), c = load(i + 2), d = load(i + 3);
            store(i, a), store(i + 1, b), store(i + 2, c), store(i + 3, d);
        }
    };
    const auto plainLoad = [=](int64_t i) {
        return _mm_loadu_si128((const __m128i*)from + i);
    };
    const auto streamLoad = [=](int64_t i) {
        return _mm_stream_load_si128((__m128i*)from + i);
    };
    const auto plainStore = [=](int64_t i, __m128i line) {
        _mm_storeu_si128((__m128i*)to + i, line);
    };
    const auto streamStore = [=](int64_t i, __m128i line) {
        _mm_stream_si128((__m128i*)to + i, line);
    };
    if (!streamLoads) copyLines(plainLoad, streamStore);
    else if (streamStores && uintptr_t(to) % 16 == 0) copyLines(streamLoad, streamStore);
    else copyLines(streamLoad, plainStore);
    copyShort(to + 64 * lines, from + 64 * lines, (count - head) % 64);
}

static StatusCode kroiCopyManaged(const uint8_t* src, int srcStep, uint8_t* dst, int dstStep, Size2D size, int flags) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    const bool loads = flags & CopyStreamLoads, stores = flags & CopyStreamStores;
    forEachRow(
        wide(size),
        [=](int64_t count, uint8_t* to, const uint8_t* from) {
            if (loads || stores) streamRow(to, from, count, loads, stores);
            else copyRow(to, from, count);
        },
        Rows<uint8_t>{dst, dstStep}, Rows<const uint8_t>{src, srcStep});
    if (loads) _mm_mfence();  // the caller may rely on order as after any other copy
    else if (stores) _mm_sfence();
    return StatusOk;
}

}  // namespace q6

KRO_EXPORT(kroiCopyManaged_8u_C1R, q6::kroiCopyManaged)
