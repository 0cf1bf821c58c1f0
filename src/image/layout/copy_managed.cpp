// The copy whose caller says how it goes through the caches.
#include <kro/copy.h>

#include "frame/export.h"
#include "frame/image.h"
#include "image/layout/streaming.h"
#include "kernels/row/copy.h"

namespace q6 {

// Streamed loads want whole lines of the source. The stores can then stream only where they happen to be aligned.
static void copyWithStreamedLoads(uint8_t* to, const uint8_t* from, int64_t bytes, bool streamsStores) {
    const int head = bytesBeforeLine(from);
    const bool isAligned = (uintptr_t(to) + uintptr_t(head)) % 16 == 0;
    if (streamsStores && isAligned) copyInLines<Streamed, Streamed>(to, from, bytes, head);
    else copyInLines<Streamed, Cached>(to, from, bytes, head);
}

static StatusCode kroiCopyManaged(const uint8_t* src, int srcStep, uint8_t* dst, int dstStep, Size2D size, int flags) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    const bool streamsLoads = flags & CopyStreamLoads;
    const bool streamsStores = flags & CopyStreamStores;
    const auto row = [=](int64_t bytes, uint8_t* to, const uint8_t* from) {
        if (streamsLoads) copyWithStreamedLoads(to, from, bytes, streamsStores);
        else if (streamsStores) streamRow(to, from, bytes);
        else copyRow(to, from, bytes);
    };
    forEachRow(wide(size), row, Rows<uint8_t>{dst, dstStep}, Rows<const uint8_t>{src, srcStep});
    if (streamsLoads) Streamed::finishLoadsAndStores();
    else if (streamsStores) Streamed::finishStores();
    return StatusOk;
}

}  // namespace q6

KRO_EXPORT(kroiCopyManaged_8u_C1R, q6::kroiCopyManaged)
