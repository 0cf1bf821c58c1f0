// Trilinear resizing of bytes in fixed point. Resized rows and planes have rowBits after the point.
//
// a * (1 - w) + b * w is a + (b - a) * w exactly, and that needs no more than 16-bit lanes.
#include "geometry/resize/fixed_blend.h"
#include "geometry/resize/windows.h"
#include "kernels/row/map.h"
#include "simd/gather.h"
#include "volume/resize/job.h"

namespace q6::volume {
namespace {

using Work = Workspace<2, int16_t, int16_t>;
using Eight = Lanes<int16_t, 8>;
using resize::FixedBlend, resize::fixedOne, resize::rowBits, resize::Sixteen, resize::weightBits;

// Edges are rounded to whole values at once.
int16_t edgeValue(int first, int second, int weight) {
    return int16_t((first * (fixedOne - weight) + second * weight + fixedOne / 2) >> weightBits << rowBits);
}

// The row pass over the inner columns. Where every eight find their taps within sixteen bytes, they are shuffled out.
class RowPass {
public:
    RowPass(const Axis<int16_t>& x, Cursor& buffer)
        : taps(x.innerTaps(1)),
          count(x.end - x.begin),
          lastWindow(x.last - 15),
          places(buffer.take<Sixteen>(dividedUp(count, 8), 16)) {
        shuffles = count >= 8 && lastWindow >= 0;
        for (int64_t step = 0; shuffles && 8 * step < count; ++step) {
            const int64_t first = std::min(8 * step, count - 8);
            for (int i = 0; i < 16; ++i) {
                const int64_t place = taps.index[first + i / 2] + i % 2 - windowOf(first);
                shuffles &= place < 16;
                places[step].set(i, uint8_t(place));
            }
        }
    }

    [[gnu::noinline]] void operator()(int16_t* to, const uint8_t* row) const {
        const RowPass pass = *this;  // which no store can change
        if (shuffles) {
            const Sixteen* next = places;
            pass.run(to, row, [&](int64_t i) KRO_INLINE_LAMBDA {
                return tableAt(Sixteen::load(row + pass.windowOf(i)), *next++);
            });
        } else {
            pass.run(to, row, [&](int64_t i) KRO_INLINE_LAMBDA {
                return inserted<int16_t>(
                    [&](int k) KRO_INLINE_LAMBDA { return load((const int16_t*)(row + pass.taps.index[i + k])); });
            });
        }
    }

private:
    KRO_INLINE int64_t windowOf(int64_t column) const { return std::min<int64_t>(taps.index[column], lastWindow); }

    // pairsAt(i) gives both taps of eight columns from i on.
    template <class PairsAt> KRO_INLINE void run(int16_t* to, const uint8_t* row, PairsAt pairsAt) const {
        const auto step = [&](int64_t i) KRO_INLINE_LAMBDA {
            resize::blendBytes(bitsAs<int16_t>(pairsAt(i)), Eight::load(taps.weights + i)).store(to + i);
        };
        inSteps<8>(count, step, [&](int64_t i) {
            to[i] = resize::blendBytes(load((const int16_t*)(row + taps.index[i])), taps.weights[i]).get(0);
        });
    }

    resize::Taps<int16_t> taps;
    int64_t count, lastWindow;
    Sixteen* places;
    bool shuffles;
};

// With halves rounded up.
template <int N> KRO_INLINE Lanes<int16_t, N> mixed(Lanes<int16_t, N> a, Lanes<int16_t, N> b, int16_t weight) {
    return a + multiplyHighRounded((b - a) << 1, Lanes<int16_t, N>(weight));
}

// Two resized rows become one of a plane, with its fraction or rounded to whole values.
KRO_INLINE void mixWithFraction(int16_t* to, resize::TapRows<2, int16_t> rows, int16_t weight, int64_t count) {
    const auto mix = [=](auto a, auto b) KRO_INLINE_LAMBDA {
        return mixed(a, b, weight);
    };
    mapRow<16>(mix, count, to, rows[0], rows[1]);
}
void mixToWhole(int16_t* to, resize::TapRows<2, int16_t> rows, int16_t weight, int64_t count) {
    const FixedBlend blend(rows, weight);
    resize::mixRows(to, blend.rows, count,
                    [=](const auto& values) KRO_INLINE_LAMBDA { return blend(values) << rowBits; });
}

// A plane that no other will be mixed with is rounded to whole values.
void resizePlane(int16_t* plane, Rows<const uint8_t> src, const Work& work, const RowPass& rowPass, bool isAlone) {
    const Axis<int16_t> x = work.x, y = work.y;
    const int64_t innerWidth = x.end - x.begin;
    Work::Ring ring = work.ringOfRows();
    for (int64_t j = 0; j < y.count; ++j) {
        int16_t* const to = plane + j * work.stride;
        const int64_t index = y.index[j];
        const int16_t weight = y.weights[j];
        if (!y.isInner(j)) {
            const uint8_t* const row = src.row(y.clamped(index));
            if (j > 0 && index == y.index[j - 1]) copyRow(to, to - work.stride, x.count);
            else
                for (int64_t i = 0; i < x.count; ++i)
                    to[i] = edgeValue(row[x.clamped(x.index[i])], row[x.clamped(x.index[i] + 1)], x.weights[i]);
            continue;
        }
        const int16_t left = edgeValue(*src.at(0, index), *src.at(0, index + 1), weight);
        const int16_t right = edgeValue(*src.at(x.last, index), *src.at(x.last, index + 1), weight);
        fillRow(to, x.begin, &left);
        fillRow(to + x.end, x.count - x.end, &right);
        if (innerWidth == 0) continue;

        const auto rows = ring.around(index, [&](int16_t* row, int64_t k) { rowPass(row, src.row(k)); });
        if (isAlone) mixToWhole(to + x.begin, rows, weight, innerWidth);
        else mixWithFraction(to + x.begin, rows, weight, innerWidth);
    }
}

void writePlane(Rows<uint8_t> dst, const Work& work, const FixedBlend blend) {
    const int64_t width = work.x.count, height = work.y.count, stride = work.stride;
    for (int64_t y = 0; y < height; ++y)
        resize::mixRows(dst.row(y), std::array{blend.rows[0] + y * stride, blend.rows[1] + y * stride}, width, blend);
}

// Where columns and rows stay as they are, planes are mixed where they lie.
void mixInDepth(const Job<uint8_t>& job, const Axis<int16_t>& z, int64_t left, int64_t top) {
    for (int64_t k = 0; k < z.count; ++k) {
        const auto planeAt = [&](int64_t i) {
            return job.src.plane(z.clamped(i)).from(left, top);
        };
        const auto mix = [weight = z.weights[k]](auto a, auto b) KRO_INLINE_LAMBDA {
            return saturate<uint8_t>(mixed(widen<int16_t>(a), widen<int16_t>(b), weight));
        };
        const Rows<const uint8_t> upper = planeAt(z.index[k]), lower = planeAt(z.index[k] + 1);
        const Rows<uint8_t> dst = job.dstPlane(k);
        for (int64_t y = 0; y < job.height(); ++y) mapRow<16>(mix, job.width(), dst.row(y), upper.row(y), lower.row(y));
    }
}

}  // namespace

template <> void resizeLinearly(Job<uint8_t> job) {
    const Work work(job, [](int16_t* weight, double fraction) { *weight = int16_t(fraction * fixedOne + 1e-7); });
    const Axis<int16_t>& z = work.z;
    const int64_t left = work.x.firstKept(fixedOne), top = work.y.firstKept(fixedOne);
    if (left >= 0 && top >= 0) return mixInDepth(job, z, left, top);
    const RowPass rowPass(work.x, job.buffer);
    z.forEachEdge([&](int64_t k) {
        const bool isResized = k > 0 && z.index[k] == z.index[k - 1];
        if (!isResized) resizePlane(work.planes, job.src.plane(z.clamped(z.index[k])), work, rowPass, true);
        writePlane(job.dstPlane(k), work, FixedBlend({work.planes, work.planes}, 0));
    });
    Work::Ring ring = work.ringOfPlanes();
    for (int64_t k = z.begin; k < z.end; ++k) {
        const auto planes = ring.around(
            z.index[k], [&](int16_t* to, int64_t i) { resizePlane(to, job.src.plane(i), work, rowPass, false); });
        writePlane(job.dstPlane(k), work, FixedBlend(planes, z.weights[k]));
    }
}

}  // namespace q6::volume
