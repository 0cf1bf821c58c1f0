// Otsu's threshold.
#include <kro/threshold.h>

#include <algorithm>

#include "frame/export.h"
#include "frame/image.h"
#include "kernels/row/count_bytes.h"

namespace q6 {
namespace {

// The level for which the variance between the pixels up to it and those above it is largest. Levels may tie exactly,
// so the order of operations decides which one is found.
uint8_t otsuLevel(const ByteCounts& counts) {
    constexpr double epsilon = 0x1p-23;
    int64_t total = 0, twiceMoment = 0;  // bins have their centres at i + 0.5
    for (int i = 0; i < 256; ++i) {
        total += counts[i];
        twiceMoment += (2 * i + 1) * counts[i];
    }
    const double each = 1 / double(total), mean = double(twiceMoment) / 2 * each;
    double weight = 0, partialMean = 0, largest = 0;
    int found = 0;
    for (int i = 0; i < 256; ++i) {
        if (counts[i] == 0) continue;  // the same variance as for the level before
        const double share = each * double(counts[i]);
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
    const Rows<const uint8_t> rows = {src, srcStep};
    forEachRow(
        wide(size), [&](int64_t width, const uint8_t* row) { counts.add(row, width); }, rows);
    *threshold = otsuLevel(counts);
    return StatusOk;
}

}  // namespace q6

using namespace q6;
KRO_EXPORT(kroiComputeThreshold_Otsu_8u_C1R, kroiComputeThreshold_Otsu)
