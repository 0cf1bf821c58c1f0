// Super-sampling onto a shifted grid. Of the pixels that the image covers in a tile, the inner ones are made by the
// tables and the outermost one by one. Smooth edges then blend the pixels around them.
#include "geometry/resize/super/area.h"
#include "geometry/resize/super/coverage.h"
#include "geometry/resize/super/footprint.h"
#include "geometry/resize/whole_part.h"

namespace q6::resize {

namespace {

// A partly covered line of pixels, the line that it is blended toward, and how far.
struct Fringe {
    int64_t line, reference;
    double weight;
};

// The tile and the shifted image along one axis.
class ShiftedAxis {
public:
    ShiftedAxis(const ResizeAxis& axis, double shift, Range tile, bool isSmooth)
        : axis(axis),
          shift(shift),
          start(std::max(double(tile.first), shift)),
          end(std::min(double(tile.end), double(axis.dstLen) + shift)) {
        if (std::isnan(shift) || start >= end) return;  // and so no wild shift becomes an integer
        if (isSmooth) covered = {ceilingOf(start), floorOf(end)};
        else covered = {int64_t(start + belowHalf), int64_t(end + aboveHalf)};
        inner = covered;
        if (std::fabs(shift) > tolerance) inner = {covered.first + 1, std::max(covered.end - 1, covered.first + 1)};
    }

    // Finds the source pixels of the inner positions. Those that need more than the tables' span become outer ones.
    void fitToTables() {
        tableOrigin = SourceShift(axis, shift).tableOrigin();
        const int64_t needed = ceilingOf(sourcePlace(inner.end)), reached = tableOrigin + axis.endCovered(inner.end);
        read = {std::max<int64_t>(floorOf(sourcePlace(inner.first)), 0),
                std::min<int64_t>({needed, reached, axis.srcLen})};
        if (needed <= reached) return;
        const double lastEnd = shift + tolerance + double(axis.dstPeriod) * double(reached) / double(axis.srcPeriod);
        inner.end = std::clamp(int64_t(std::floor(lastEnd)), inner.first, inner.end);
    }

    // The partly covered lines in the tile, before and behind the covered ones: tells how many there are.
    int findFringes(Fringe (&fringes)[2]) const {
        const double fraction = std::fabs(std::trunc(shift) - shift);
        const Range touched = {floorOf(start), ceilingOf(end)};
        int count = 0;
        if (touched.first < covered.first && floorOf(sourcePlace(touched.first)) < 0)
            fringes[count++] = {touched.first, covered.first, shift > 0 ? 1 - fraction : fraction};
        if (touched.end > covered.end && ceilingOf(sourcePlace(touched.end)) > axis.srcLen)
            fringes[count++] = {touched.end - 1, covered.end - 1, shift >= 0 ? fraction : 1 - fraction};
        return count;
    }

    Footprint footprint(int64_t position) const { return {axis, shift, position}; }

    Range covered = {}, inner = {}, read = {};
    int64_t tableOrigin = 0;

private:
    // Without smooth edges a pixel is covered if its centre is, also where that lies on the image's edge.
    static constexpr double belowHalf = 0.4999999999, aboveHalf = 0.5000000001;

    static int64_t floorOf(double place) { return int64_t(std::floor(place + tolerance)); }
    static int64_t ceilingOf(double place) { return int64_t(std::ceil(place - tolerance)); }
    double sourcePlace(int64_t position) const { return (double(position) - shift) * axis.ratio(); }

    const ResizeAxis& axis;
    const double shift, start, end;
};

template <class T> T truncated(double sum, int64_t terms) {
    if constexpr (std::is_same_v<T, float>) return float(sum);
    else
        return T(std::clamp<int>(int(beforeCut<T>(sum, terms)), std::numeric_limits<T>::min(),
                                 std::numeric_limits<T>::max()));
}

constexpr int pairsOfRows = 0;

// `lanes` is the order of the additions: pairsOfRows, or a number of lanes.
template <class T>
[[gnu::noinline]] void averageOneByOne(const Area<T>& strip, const ShiftedAxis& x, const ShiftedAxis& y, int lanes) {
    for (int64_t j = strip.y.first; j < strip.y.end; ++j) {
        const Footprint rows = y.footprint(j);
        for (int64_t i = strip.x.first; i < strip.x.end; ++i) {
            const Footprint columns = x.footprint(i);
            if (columns.missesSource() || rows.missesSource()) continue;
            const int64_t terms = 2 * columns.count() * rows.count();  // of both sums
            for (int c = 0; c < strip.channels; ++c) {
                const Samples<T> samples = {strip.src.from(c, 0), strip.channels, columns, rows};
                const WeightedSum total = lanes == pairsOfRows ? samples.inPairsOfRows() : samples.inLanes(lanes);
                if (total.weight > 0)
                    store(strip.dst.at(i * strip.channels + c, j), truncated<T>(total.sum / total.weight, terms));
            }
        }
    }
}

// Each of the four strips has its order of additions, which truncated results show.
template <class T> void averageOuterPixels(const Area<T>& area, const ShiftedAxis& x, const ShiftedAxis& y) {
    constexpr bool isFloat = std::is_same_v<T, float>;
    const int lanesOfFloats = area.channels == 3 ? 1 : 2;
    const int atBottom = isFloat ? lanesOfFloats : 4, atTop = isFloat ? lanesOfFloats : pairsOfRows;
    averageOneByOne(area.part({x.covered.first, x.inner.first}, y.inner), x, y, pairsOfRows);
    averageOneByOne(area.part({x.inner.end, x.covered.end}, y.inner), x, y, pairsOfRows);
    averageOneByOne(area.part(x.covered, {y.covered.first, y.inner.first}), x, y, atTop);
    averageOneByOne(area.part(x.covered, {y.inner.end, y.covered.end}), x, y, atBottom);
}

template <class T> void blendFringes(const Area<T>& area, const ShiftedAxis& x, const ShiftedAxis& y) {
    const auto blend = [&](Fringe column, Fringe row) {
        const double weight = column.weight * row.weight;
        T* const pixel = area.dst.at(column.line * area.channels, row.line);
        const T* const reference = area.dst.at(column.reference * area.channels, row.reference);
        for (int c = 0; c < area.channels; ++c)
            store(pixel + c, truncated<T>(load(reference + c) * weight + load(pixel + c) * (1 - weight), 2));
    };
    const auto whole = [](int64_t line) {
        return Fringe{line, line, 1};
    };
    Fringe columns[2], rows[2];
    const int columnCount = x.findFringes(columns), rowCount = y.findFringes(rows);
    for (int k = 0; k < columnCount; ++k) {
        for (int64_t j = y.covered.first; j < y.covered.end; ++j) blend(columns[k], whole(j));
        for (int corner = 0; corner < rowCount; ++corner) blend(columns[k], rows[corner]);
    }
    for (int k = 0; k < rowCount; ++k)
        for (int64_t i = x.covered.first; i < x.covered.end; ++i) blend(whole(i), rows[k]);
}

}  // namespace

template <class T> bool averageShiftedArea(const Area<T>& area) {
    const ResizeRecord& record = area.record;
    const bool isSmooth = record.edgeFlag != 0;
    ShiftedAxis x(record.axisX, record.shiftX, area.x, isSmooth), y(record.axisY, record.shiftY, area.y, isSmooth);
    if (x.covered.count() <= 0 || y.covered.count() <= 0) return false;
    const auto hasInner = [&] {
        return x.inner.count() > 0 && y.inner.count() > 0;
    };
    if (hasInner()) {
        x.fitToTables();
        y.fitToTables();
    }
    if (hasInner()) averageByTables(area.part(x.inner, y.inner), {x.tableOrigin, y.tableOrigin}, x.read);
    averageOuterPixels(area, x, y);
    if (isSmooth) blendFringes(area, x, y);
    return true;
}

template bool averageShiftedArea(const Area<uint8_t>&);
template bool averageShiftedArea(const Area<uint16_t>&);
template bool averageShiftedArea(const Area<int16_t>&);
template bool averageShiftedArea(const Area<float>&);

}  // namespace q6::resize
