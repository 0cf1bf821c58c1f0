#include "geometry/resize/super/coverage.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

namespace q6::resize {

namespace {

constexpr double negligible = 1e-7;
constexpr int zerosBehindWeights = 3;

float weightOf(double covered) { return covered > negligible ? float(covered) : 0; }

// Where a cell ends: its last pixel, and how much of that it covers.
struct CellEnd {
    int64_t pixel;
    double covered;
};

// Writes the entries of a position that begins with `covered` of the pixel `start`.
CellEnd writeCell(ResizeAxis& axis, int64_t position, int64_t start, double covered) {
    const int64_t taps = axis.taps;
    int32_t* const index = axis.index + position * taps;
    float* const weights = axis.weights32f + position * taps;
    int64_t k = 0;
    const auto put = [&](int64_t pixel, float weight) {
        index[k] = int32_t(pixel);
        weights[k++] = weight;
    };
    put(start, weightOf(covered));
    double rest = axis.ratio() - covered;
    for (; k < taps - 1 && rest >= 1; rest -= 1) put(start + k, 1);
    const int64_t last = start + k;
    if (k < taps) put(last, weightOf(rest));
    while (k < taps) put(last, 0);
    return {last, rest};
}

// Entries of the last position that lie at `limit` become left-over ones.
void cutAt(ResizeAxis& axis, int64_t limit) {
    for (int64_t entry = int64_t(axis.dstPeriod) * axis.taps - 1; axis.index[entry] >= limit; --entry) {
        axis.index[entry] = int32_t(limit - 1);
        axis.weights32f[entry] = 0;
    }
}

void coverPlainly(ResizeAxis& axis) {
    double covered = 1;
    for (int64_t i = 0; i < axis.dstPeriod; ++i)
        covered = 1 - writeCell(axis, i, int64_t(double(i) * axis.ratio()), covered).covered;
    cutAt(axis, axis.srcPeriod);
}

// A period that begins within a pixel ends within the next period's first one, even if the source has only one period:
// the shift moves the tables' pixels into it.
void coverShifted(ResizeAxis& axis, double fraction) {
    CellEnd before = writeCell(axis, 0, 0, fraction);
    for (int64_t i = 1; i < axis.dstPeriod; ++i) before = writeCell(axis, i, before.pixel, 1 - before.covered);
    if (weightOf(before.covered) == 0) cutAt(axis, axis.srcLen);
}

}  // namespace

SourceShift::SourceShift(const ResizeAxis& axis, double shift) {
    const double pixels = shift / (double(axis.dstLen) / double(axis.srcLen));
    whole = std::floor(pixels);
    fraction = std::isfinite(pixels) ? std::trunc(-pixels) + pixels : 0;
    if (fraction < 0) fraction += 1;
}

bool SourceShift::splitsFirstPixel() const { return fraction > negligible; }

void addCoverage(ResizeRecord& record, Cursor& block) {
    record.interpolation = InterSuper;
    const auto shiftOf = [&](const ResizeAxis* axis) {
        return SourceShift(*axis, axis == &record.axisX ? record.shiftX : record.shiftY);
    };
    for (ResizeAxis* axis : {&record.axisY, &record.axisX}) {
        axis->taps = uint32_t(axis->coveredPixels() + (shiftOf(axis).addsTap() ? 1 : 0));
        axis->index = block.take<int32_t>(ByteCount(axis->dstPeriod) * axis->taps);
    }
    for (ResizeAxis* axis : {&record.axisY, &record.axisX}) {
        axis->weights32f = block.take<float>(ByteCount(axis->dstPeriod) * axis->taps, 32);
        const SourceShift shift = shiftOf(axis);
        if (shift.splitsFirstPixel()) coverShifted(*axis, shift.fraction);
        else coverPlainly(*axis);
    }
    std::fill_n(block.take<float>(zerosBehindWeights), zerosBehindWeights, 0.0f);
}

}  // namespace q6::resize
