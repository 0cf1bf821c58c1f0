// Trilinear resizing in single precision. Planes before the source's first and behind its last come from that one
// plane; all others from two, whose edges are mixed by another formula.
#include "geometry/resize/row_pass.h"
#include "kernels/row/copy.h"
#include "simd/between.h"
#include "volume/resize/depth.h"

namespace q6::volume {
namespace {

using Work = Workspace<2, float, float>;

// first + (second - first) * weight
struct ByDifference {
    float weight;
    template <class V> KRO_INLINE V operator()(V first, V second) const { return between(first, second, V(weight)); }
};
struct ByShares {
    float weight;
    template <class V> KRO_INLINE V operator()(V first, V second) const {
        return first * (1 - weight) + second * weight;
    }
};

template <class EdgeMix, class T> void resizeEdgeRow(float* to, const T* row, const Axis<float>& x) {
    for (int64_t i = 0; i < x.count; ++i) {
        const float first = load(row + x.clamped(x.index[i])), second = load(row + x.clamped(x.index[i] + 1));
        to[i] = EdgeMix{x.weights[i]}(first, second);
    }
}

// Edge rows are interpolated along the first or the last source row only, and edge columns likewise.
template <class EdgeMix, class T> void resizePlane(float* plane, Rows<const T> src, const Work& work) {
    const auto &x = work.x, &y = work.y;
    const int64_t innerWidth = x.end - x.begin;
    Work::Ring ring = work.ringOfRows();
    for (int64_t j = 0; j < y.count; ++j) {
        float* const to = plane + j * work.stride;
        const int64_t index = y.index[j];
        if (!y.isInner(j)) {
            if (j > 0 && index == y.index[j - 1]) copyRow(to, to - work.stride, x.count);
            else resizeEdgeRow<EdgeMix>(to, src.row(y.clamped(index)), x);
            continue;
        }
        const auto fillEdge = [&](int64_t begin, int64_t end, int64_t column) {
            if (begin == end) return;
            const float upper = load(src.at(column, index)), lower = load(src.at(column, index + 1));
            const float value = EdgeMix{y.weights[j]}(upper, lower);
            fillRow(to + begin, end - begin, &value);
        };
        fillEdge(0, x.begin, 0);
        fillEdge(x.end, x.count, x.last);
        if (innerWidth == 0) continue;
        const auto rows = ring.around(
            index, [&](float* row, int64_t k) { resize::rowPass<2, 1>(row, src.row(k), x.innerTaps(1), innerWidth); });
        mixRun<false>(ByDifference{y.weights[j]}, innerWidth, to + x.begin, rows[0], rows[1]);
    }
}

}  // namespace

template <class T> void resizeLinearly(Job<T> job) {
    const Work work(job, [](float* weight, double fraction) { *weight = float(fraction); });
    const Axis<float>& z = work.z;
    const auto alone = [](auto values) KRO_INLINE_LAMBDA {
        return values;
    };
    z.forEachEdge([&](int64_t k) {
        const bool isResized = k > 0 && z.index[k] == z.index[k - 1];
        if (!isResized) resizePlane<ByDifference>(work.planes, job.src.plane(z.clamped(z.index[k])), work);
        mixPlanes(job.dstPlane(k), work, alone, (const float*)work.planes);
    });
    Work::Ring ring = work.ringOfPlanes();
    for (int64_t k = z.begin; k < z.end; ++k) {
        const auto planes =
            ring.around(z.index[k], [&](float* to, int64_t i) { resizePlane<ByShares>(to, job.src.plane(i), work); });
        mixPlanes(job.dstPlane(k), work, ByShares{z.weights[k]}, planes[0], planes[1]);
    }
}
template void resizeLinearly(Job<uint16_t>);
template void resizeLinearly(Job<int16_t>);
template void resizeLinearly(Job<float>);

}  // namespace q6::volume
