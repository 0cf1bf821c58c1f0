// Cubic resizing. Taps beyond the source repeat its faces. In the top rows, and in the columns beside the inner ones,
// the weights of a repeated tap are added before they multiply; everywhere else each tap has its own product.
#include "frame/float_environment.h"
#include "geometry/resize/row_pass.h"
#include "geometry/resize/weights.h"
#include "volume/resize/depth.h"

namespace q6::volume {
namespace {

using Work = Workspace<4, float, float>;
using resize::Zone;

// The weights of a position, and the ways to apply them to numbers or lanes.
struct Weights {
    float w[4];

    Weights(const Axis<float>& axis, int64_t position) { std::copy_n(axis.weights + 4 * position, 4, w); }

    template <class V> KRO_INLINE V operator()(V a, V b, V c, V d) const {
        return (a * w[0] + b * w[1]) + (c * w[2] + d * w[3]);
    }
    // Near an edge, the first voxel lies under the first two taps or the first three, and so does the last.
    template <class V> KRO_INLINE V nearLow(V b, V c, V d) const { return (b * (w[0] + w[1]) + c * w[2]) + d * w[3]; }
    template <class V> KRO_INLINE V outerLow(V c, V d) const { return c * ((w[0] + w[1]) + w[2]) + d * w[3]; }
    float nearHigh(float a, float b, float c) const { return (a * w[0] + b * w[1]) + c * (w[2] + w[3]); }
    float outerHigh(float a, float b) const { return a * w[0] + b * ((w[1] + w[2]) + w[3]); }
};

// One source row for the edge rows (Zone::frame) or for the inner ones.
template <Zone zone, class T> void resizeRow(float* to, const T* row, const Axis<float>& x) {
    resize::rowPass<4, 1, zone>(to + x.begin, row, x.innerTaps(4), x.end - x.begin);
    x.forEachEdge([&](int64_t i) {
        const int64_t index = x.index[i];
        const Weights weights(x, i);
        const auto tap = [&](int k) {
            return float(load(row + x.clamped(index - 1 + k)));
        };
        if (zone == Zone::frame) to[i] = weights(tap(0), tap(1), tap(2), tap(3));
        else if (index < 0) to[i] = weights.outerLow(tap(2), tap(3));
        else if (index == 0) to[i] = weights.nearLow(tap(1), tap(2), tap(3));
        else if (index < x.last) to[i] = weights.nearHigh(tap(0), tap(1), tap(2));
        else to[i] = weights.outerHigh(tap(0), tap(1));
    });
}

void mixRows(float* to, const resize::TapRows<4, float>& rows, const Work& work, int64_t j) {
    const Weights weights(work.y, j);
    const int64_t index = work.y.index[j], width = work.x.count;
    const auto outerLow = [=](auto... taps) KRO_INLINE_LAMBDA {
        return weights.outerLow(taps...);
    };
    const auto nearLow = [=](auto... taps) KRO_INLINE_LAMBDA {
        return weights.nearLow(taps...);
    };
    if (index < 0) mixRun<false>(outerLow, width, to, rows[2], rows[3]);
    else if (index == 0) mixRun<false>(nearLow, width, to, rows[1], rows[2], rows[3]);
    else mixRun<false>(weights, width, to, rows[0], rows[1], rows[2], rows[3]);
}

template <Zone zone, class T>
void resizeRows(float* plane, Rows<const T> src, const Work& work, int64_t begin, int64_t end) {
    Work::Ring ring = work.ringOfRows();
    const auto resizeOne = [&](float* to, int64_t i) {
        resizeRow<zone>(to, src.row(work.y.clamped(i)), work.x);
    };
    for (int64_t j = begin; j < end; ++j)
        mixRows(plane + j * work.stride, ring.around(work.y.index[j], resizeOne), work, j);
}

template <class T> [[gnu::noinline]] void resizePlanes(Job<T>& job, int interpolation) {
    const Work work(job, [=](float* weights, double fraction) {
        const float single = float(fraction);
        resize::namedCubicWeights(&single, 1, weights, interpolation);
    });
    const auto resizePlane = [&](float* to, int64_t i) {
        const Rows<const T> src = job.src.plane(work.z.clamped(i));
        resizeRows<Zone::frame>(to, src, work, 0, work.y.begin);
        resizeRows<Zone::interior>(to, src, work, work.y.begin, work.y.end);
        resizeRows<Zone::frame>(to, src, work, work.y.end, work.y.count);
    };
    Work::Ring ring = work.ringOfPlanes();
    for (int64_t k = 0; k < work.z.count; ++k) {
        const auto planes = ring.around(work.z.index[k], resizePlane);
        const auto rows = arrayOf<4>([&](int i) { return work.rowsOfPlane(planes[i]); });
        mixPlanes(job.dstPlane(k), work, Weights(work.z, k), rows[0], rows[1], rows[2], rows[3]);
    }
}

}  // namespace

template <class T> void resizeByCubic(Job<T> job, int interpolation) {
    const FlushToZeroScope flushing;
    resizePlanes(job, interpolation);
}
template void resizeByCubic(Job<uint8_t>, int);
template void resizeByCubic(Job<uint16_t>, int);
template void resizeByCubic(Job<int16_t>, int);
template void resizeByCubic(Job<float>, int);

}  // namespace q6::volume
