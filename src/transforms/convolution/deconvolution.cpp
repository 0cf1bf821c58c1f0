#include "transforms/convolution/deconvolution.h"

#include <algorithm>
#include <cmath>

#include "simd/few.h"

namespace q6::convolution {
namespace {

struct Range {  // of the kernel's rows or columns
    int64_t first, end;
    bool operator==(const Range&) const = default;
};

// The taps that count along one axis for a position: those above the fraction's line, and those below it.
struct Share {
    Range numerator, denominator;
    bool operator==(const Share&) const = default;
};

Share shareAt(int64_t position, int64_t length, Blur blur) {
    const int64_t anchor = blur.after();
    if (position < 0) return {{anchor - position, blur.side}, {anchor, blur.side}};
    if (position >= length) return {{0, anchor - (position - length)}, {0, anchor + 1}};
    const Range reached = {std::max<int64_t>(blur.before() - position, 0),
                           std::min(anchor + length - position, blur.side)};
    return {reached, reached};
}

// Along an edge most pixels have the same share as the one before.
class BorderPixels {
public:
    BorderPixels(Plane<const float> image, Size2DL size, Blur blur, float threshold)
        : image(image), size(size), blur(blur), threshold(threshold) {}

    float at(int64_t x, int64_t y) {
        const Share rows = shareAt(y, size.height, blur), columns = columnsAt(x, y);
        if (rows != knownRows || columns != knownColumns) {
            knownRows = rows;
            knownColumns = columns;
            numerator = sumOf(rows.numerator, columns.numerator);
            denominator = sumOf(rows.denominator, columns.denominator);
            if (std::fabs(denominator) < threshold) denominator = 1;
        }
        const float nearest =
            load(image.at(std::clamp<int64_t>(x, 0, size.width - 1), std::clamp<int64_t>(y, 0, size.height - 1)));
        return numerator * nearest / denominator;
    }

private:
    // Two places depart from the rule. Above and below the image the numerator's columns are mirrored, which shows with
    // kernels that are not symmetric. In the top right corner they grow with the distance, which shows from 5x5 on.
    Share columnsAt(int64_t x, int64_t y) const {
        Share share = shareAt(x, size.width, blur);
        Range& columns = share.numerator;
        if (x >= 0 && x < size.width) columns = {blur.side - columns.end, blur.side - columns.first};
        else if (x >= size.width && y < 0) columns = {0, x - size.width + 1};
        return share;
    }

    float sumOf(Range rows, Range columns) const {
        float sum = 0;
        for (int64_t y = rows.first; y < rows.end; ++y)
            for (int64_t x = columns.first; x < columns.end; ++x) sum += load(blur.taps.at(x, y));
        return sum;
    }

    const Plane<const float> image;
    const Size2DL size;
    const Blur blur;
    const float threshold;
    Share knownRows = {{-1, -1}, {}}, knownColumns = {};
    float numerator = 0, denominator = 1;
};

template <class Change> void copyPlane(Plane<float> to, Plane<const float> from, Size2DL size, Change change) {
    const bool isDense = to.pitch == 1 && from.pitch == 1;
    for (int64_t y = 0; y < size.height; ++y) {
        int64_t x = 0;
        for (; isDense && x + 4 <= size.width; x += 4) change(Lanes<float, 4>::load(from.at(x, y))).store(to.at(x, y));
        for (; x < size.width; ++x) storeNarrowed<1>(to.at(x, y), change(loadWidened<float, 4, 1>(from.at(x, y))));
    }
}

}  // namespace

void extend(Plane<float> extended, Plane<const float> image, Size2DL size, Blur blur, float threshold) {
    const Plane<float> inner = extended.from(blur.before(), blur.before());
    copyPlane(inner, image, size, [](auto values) KRO_INLINE_LAMBDA { return values; });
    BorderPixels border(image, size, blur, threshold);
    for (int64_t line = -blur.before(); line < blur.after(); ++line) {
        const int64_t row = line < 0 ? line : size.height + line, column = line < 0 ? line : size.width + line;
        for (int64_t x = -blur.before(); x < size.width + blur.after(); ++x) store(inner.at(x, row), border.at(x, row));
        for (int64_t y = 0; y < size.height; ++y) store(inner.at(column, y), border.at(column, y));
    }
}

void copyAbove(Plane<float> to, Plane<const float> from, Size2DL size, float threshold) {
    copyPlane(to, from, size, [=](auto values) KRO_INLINE_LAMBDA { return above(values, threshold); });
}

StatusCode checkRun(Size2D size, int srcStep, int dstStep, int channels, int kernelSize, Size2D room) {
    const Size2DL extended = resultSize(wide(size), {kernelSize, kernelSize}, ShapeFull);
    if (isEmpty(size) || extended.width > room.width || extended.height > room.height) return StatusBadSize;
    if (anyBelow(int64_t(size.width) * channels * 4, srcStep, dstStep)) return StatusBadStep;
    return srcStep % 4 || dstStep % 4 ? StatusStepNotMultiple : StatusOk;
}

}  // namespace q6::convolution
