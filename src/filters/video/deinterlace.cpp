// Content-adaptive deinterlacing: the odd rows of a frame from the even ones, and from their own vertical detail.
#include <kro/video.h>

#include <algorithm>

#include "frame/export.h"
#include "kernels/row/copy.h"
#include "kernels/row/map.h"

namespace q6::video {
namespace {

using Row = Lanes<uint8_t, 16>;

struct Rebuild {
    int16_t threshold;

    // The rows from three above to three below.
    KRO_INLINE Row operator()(Row up3, Row up2, Row up1, Row own, Row down1, Row down2, Row down3) const {
        const auto sum = [](Row a, Row b, int8_t weight) KRO_INLINE_LAMBDA {
            return multiplyAddPairs(interleave(a, b), Lanes<int8_t, 32>(weight));
        };
        const auto detail = (widen<int16_t>(own) << 3) - sum(up2, down2, 4);
        const Row free = saturate<uint8_t>((sum(up3, down3, 1) + sum(up1, down1, 7) + detail + 8) >> 4);
        const Row limited = maximum(minimum(free, maximum(up1, down1)), minimum(up1, down1));
        return select(saturate<int8_t>(absolute(detail) < threshold), limited, free);
    }
};

StatusCode deinterlace(const uint8_t* src, int srcStep, uint8_t* dst, int dstStep, uint16_t threshold, Size2D roiSize) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (roiSize.width < 1 || roiSize.height < 8 || roiSize.height % 2) return StatusBadSize;
    const Rows<const uint8_t> source = {src, srcStep};
    const Rows<uint8_t> destination = {dst, dstStep};
    const auto row = [&](int64_t y) {  // a missing one is the nearest of its field
        const int64_t field = y & 1;
        return source.row(std::clamp(y, field, roiSize.height - 2 + field));
    };
    const Rebuild rebuild = {int16_t(std::min<int>(threshold, INT16_MAX))};
    for (int64_t y = 1; y < roiSize.height; y += 2) {
        copyRow(destination.row(y - 1), row(y - 1), roiSize.width);
        mapRow<16>(rebuild, roiSize.width, destination.row(y), row(y - 3), row(y - 2), row(y - 1), row(y), row(y + 1),
                   row(y + 2), row(y + 3));
    }
    return StatusOk;
}

}  // namespace
}  // namespace q6::video

KRO_EXPORT(kroiDeinterlaceFilterCAVT_8u_C1R, q6::video::deinterlace)
