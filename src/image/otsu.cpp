// Otsu's threshold.
#include <kro/threshold.h>

#include <algorithm>

#include "frame/export.h"
#include "frame/image.h"
#include "kernels/row/count_bytes.h"

namespace q6 {
namespace {

// The level for which the variance between the pixels up to it and those above it is largest. Levels may tie exactly, so
// the order of operations decides which one is found.
uint8_t otsuLevel(const ByteCounts& counts) {
    constexpr double epsilon = 0x1p-23;
    double level[256], total = 0, moment = 0;
    for (int i = 0; i < 256; ++i) {
        level[i] = double(counts[i]);
        total += level[i];
        moment += (i + 0.5) * level[i];
    }
    const double each = 1 / total, mean = moment * each;
    double weight = 0, partialMean = 0, largest = 0;
    int found = 0;
    for (int i = 0; i < 256; ++i) {
        const double share = each * level[i];
        weight += share;
        const double rest = 1 - weight;
        if (std::min(weight, rest) < epsilon || std::max(weight, rest) > 1 - epsilon) continue;
        partialMean += share * (i + 0.5);
        const double difference = rest * partialMean - (mean - partialMean) * weight;
        const double variance = difference * difference / (rest * weight);
        if (variance > largest) {
            largest = variance;
            found = i;
        }
    }
    return uint8_t(found);
}

}  // namespace

StatusCode kroiComputeThreshold_Otsu(const uint8_t* src, int srcStep, Size2D size, uint8_t* threshold) {
    if (anyNull(src, threshold)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (srcStep < size.width) return StatusBadStep;
    ByteCounts counts;
    forEachRow(wide(size), [&](int64_t width, const uint8_t* row) { counts.add(row, width); }, Rows<const uint8_t>{src, srcStep});
    *threshold = otsuLevel(counts);
    return StatusOk;
}

}  // namespace q6

using namespace q6;
KRO_EXPORT(kroiComputeThreshold_Otsu_8u_C1R, kroiComputeThreshold_Otsu)
