// Dalal and Triggs' descriptors of windows: the votes of each block added up and normalised.
#include <cfloat>
#include <cstddef>

#include "features/hog/shared_blocks.h"
#include "features/hog/votes.h"
#include "frame/export.h"
#include "frame/rounding.h"
#include "frame/steps.h"
#include "kernels/row/copy.h"
#include "kernels/row/one_value.h"
#include "simd/reorder.h"

namespace q6::hog {
namespace {

using Cells = Lanes<float, cellsPerBlock>;  // one bin of all cells

struct Histogram {
    Cells bins[mostBins];

    KRO_INLINE void add(const Vote* vote, Cells weights) {
        const Cells both = loadWidened<float, 4, 2>((const float*)vote);
        const auto* const places = (const uint16_t*)((const char*)vote + offsetof(Vote, lowerPlace));
        Cells& lower = *(Cells*)((char*)bins + load(places));
        Cells& upper = *(Cells*)((char*)bins + load(places + 1));
        lower = lower + picked<0, 0, 0, 0>(both) * weights;
        upper = upper + picked<1, 1, 1, 1>(both) * weights;
    }

    float inverseNorm(int binCount) const {
        Cells squares = 0.0f;
        for (int b = 0; b < binCount; ++b) squares = squares + bins[b] * bins[b];
        const float sum = FLT_EPSILON + ((squares.get(0) + squares.get(1)) + (squares.get(2) + squares.get(3)));
        return 1 / krosSqrtOneF(sum + FLT_EPSILON);
    }

    // Normalised, clipped and normalised again (L2-Hys), one cell behind the other.
    void write(float* to, int binCount, float clip) {
        const float first = inverseNorm(binCount);
        for (int b = 0; b < binCount; ++b) bins[b] = minimum(bins[b] * first, Cells(clip));
        const float second = inverseNorm(binCount);
        for (int b = 0; b < binCount; ++b) {
            const Cells values = bins[b] * second;
            for (int cell = 0; cell < cellsPerBlock; ++cell) store(to + cell * binCount + b, values.get(cell));
        }
    }
};

// Neighbouring pixels tend to vote for the same bins, and each addition would wait for the one before, so blocks wait
// until several can be added up side by side.
class BlockWriter {
public:
    explicit BlockWriter(const HogSpec* spec) : config(configOf(spec)), weights(blockWeightsOf(spec)) {}

    // Before other votes take the place of those that the waiting blocks need.
    void turnTo(int64_t newVotesPerRow) {
        flush();
        votesPerRow = newVotesPerRow;
    }

    void add(const Vote* first, float* to) {
        waiting[count++] = {first, to};
        if (count < together) return;
        write<together>(waiting);
        count = 0;
    }

    void flush() {
        for (int i = 0; i < count; ++i) write<1>(waiting + i);
        count = 0;
    }

private:
    static constexpr int together = 4;
    struct Block {
        const Vote* first;
        float* to;
    };

    template <int n> void write(const Block* blocks) const {
        const NoDenormalsScope scope;  // for the weights alone: faint gradients have denormal squares, which count
        Histogram histograms[n];
        const Vote* firsts[n];
        for (int i = 0; i < n; ++i) {
            std::fill_n(histograms[i].bins, config.binCount, Cells(0.0f));
            firsts[i] = blocks[i].first;
        }
        const int64_t side = config.blockSize, pitch = votesPerRow;
        const CellWeights* next = weights;
        for (int64_t y = 0; y < side; ++y)
            for (int64_t x = 0; x < side; ++x) {
                const Cells pixelWeights = Cells::load(next++);
#pragma GCC unroll 4
                for (int i = 0; i < n; ++i) histograms[i].add(firsts[i] + (y * pitch + x), pixelWeights);
            }
        for (int i = 0; i < n; ++i) histograms[i].write(blocks[i].to, config.binCount, config.clipThreshold);
    }

    const HogConfig config;
    const CellWeights* const weights;
    int64_t votesPerRow = 0;
    Block waiting[together];
    int count = 0;
};

// Descriptors of windows, one behind the other.
class WindowWriter {
public:
    WindowWriter(const HogSpec* spec, const Vote* votes, float* to)
        : layout(configOf(spec)),
          stride(configOf(spec).blockStride),
          votes(votes),
          to(to),
          writer(spec),
          shared(configOf(spec)) {}

    // The votes will be those of another part of the region.
    void turnTo(const Rect2DL& newPart) {
        writer.turnTo(newPart.width);
        part = newPart;
    }
    void add(Point2D at) {
        shared.begin(at, to);
        if (shared.hasAny()) writer.flush();
        const Vote* const window = votes + (at.y - part.y) * part.width + (at.x - part.x);
        for (int64_t y = 0; y < layout.blocks.height; ++y)
            for (int64_t x = 0; x < layout.blocks.width; ++x) {
                float* const block = to + layout.placeOf(x, y);
                if (const float* const known = shared.find(x, y)) copyRow(block, known, layout.blockLength);
                else writer.add(window + (y * part.width + x) * stride, block);
            }
        to += layout.length;
    }
    void flush() { writer.flush(); }

private:
    const DescriptorLayout layout;
    const int64_t stride;
    const Vote* const votes;
    Rect2DL part = {};
    float* to;
    BlockWriter writer;
    SharedBlocks shared;
};

// The windows of a call that lie in the region.
struct Windows {
    const Point2D* locations;
    int count;
    Size2D size;
    Size2DL region;

    template <class Visit> KRO_INLINE void forEach(Visit visit) const {
        for (int i = 0; i < count; ++i) {
            const Point2D at = locations ? load(locations + i) : Point2D{0, 0};
            if (!anyBelow(0, at.x, at.y, region.width - size.width - at.x, region.height - size.height - at.y))
                visit(at);
        }
    }

    // The rectangle around all of them, or nothing where they cover less when taken one by one.
    Rect2DL commonPart() const {
        int64_t left = region.width, top = region.height, right = 0, bottom = 0, pixels = 0;
        forEach([&](Point2D at) {
            left = std::min<int64_t>(left, at.x);
            top = std::min<int64_t>(top, at.y);
            right = std::max<int64_t>(right, at.x + size.width);
            bottom = std::max<int64_t>(bottom, at.y + size.height);
            pixels += int64_t(size.width) * size.height;
        });
        if (pixels < (right - left) * (bottom - top)) return {};
        return {left, top, right - left, bottom - top};
    }
};

template <class T, Layout layout>
StatusCode kroiHOG(const T* src, int srcStep, Size2D roiSize, const Point2D* locations, int locationCount, float* dst,
                   const HogSpec* spec, unsigned borderType, Constants<T, layout> borderValue, uint8_t* buffer) {
    if (anyNull(spec, src, dst, buffer, valuesOf(borderValue))) return StatusNullPointer;
    if (!isHogRecord(spec)) return StatusRecordMismatch;
    if (srcStep < 1) return StatusBadStep;
    if (!isWholeStep<T>(srcStep)) return StatusStepNotMultiple;
    const HogConfig config = configOf(spec);
    if (!holdsWindow(roiSize, config)) return StatusBadSize;
    if (locationCount < 1) return StatusBadArgument;
    if (!locations && locationCount > 1) return StatusNullPointer;
    if (!isReplicateMirrorOrConstant(borderType)) return StatusBadBorder;
    const Border border = borderOf(borderType);

    const Size2DL region = trimmed(roiSize, config);
    Vote* const votes = Cursor(buffer).take<Vote>(areaOf(region));
    WindowWriter writer(spec, votes, dst);
    const auto castIn = [&](const Rect2DL& part) {
        writer.turnTo(part);
        castVotes<T, layout.channels>({src, srcStep}, region, part, border, valuesOf(borderValue), config.binCount,
                                      votes);
    };
    const Size2D size = config.windowSize;
    const Windows windows = {locations, locationCount, size, region};
    const Rect2DL common = windows.commonPart();
    if (common.width > 0) castIn(common);
    windows.forEach([&](Point2D at) {
        if (common.width == 0) castIn({at.x, at.y, size.width, size.height});
        writer.add(at);
    });
    writer.flush();
    return StatusOk;
}

}  // namespace
}  // namespace q6::hog

using q6::C1, q6::C3, q6::hog::kroiHOG;

KRO_EXPORT(kroiHOG_8u32f_C1R, kroiHOG<uint8_t, C1>)
KRO_EXPORT(kroiHOG_8u32f_C3R, kroiHOG<uint8_t, C3>)
KRO_EXPORT(kroiHOG_16u32f_C1R, kroiHOG<uint16_t, C1>)
KRO_EXPORT(kroiHOG_16u32f_C3R, kroiHOG<uint16_t, C3>)
KRO_EXPORT(kroiHOG_16s32f_C1R, kroiHOG<int16_t, C1>)
KRO_EXPORT(kroiHOG_16s32f_C3R, kroiHOG<int16_t, C3>)
KRO_EXPORT(kroiHOG_32f_C1R, kroiHOG<float, C1>)
KRO_EXPORT(kroiHOG_32f_C3R, kroiHOG<float, C3>)
