// A checked call of the volume resize, and the tables that say where its destination positions lie in the source.
//
//     Cursor buffer(job.buffer);
//     const Axis<float> x = axisOf<float>(job.along[0], 2, buffer, [](float* to, double fraction) { *to = fraction; });
#pragma once

#include <cmath>

#include "geometry/resize/ring.h"
#include "volume/voxels.h"

namespace q6::volume {

// The way back along one axis, for `count` destination positions from `first` on.
struct Mapping {
    int64_t first, count, srcLength;
    double scale, offset;

    double scaledCentre(int64_t position) const { return (double(first + position) + 0.5) * scale; }
};

template <class T> struct Job {
    Voxels<const T> src;
    Voxels<T> dst;
    ByAxis<Mapping> along;
    Cursor buffer;

    int64_t width() const { return along[0].count; }
    int64_t height() const { return along[1].count; }
    int64_t depth() const { return along[2].count; }
    Rows<T> dstPlane(int64_t k) const { return dst.plane(along[2].first + k).from(along[0].first, along[1].first); }
};

// T is uint8_t, uint16_t, int16_t or float.
template <class T> void resizeByNearest(Job<T> job);
template <class T> void resizeLinearly(Job<T> job);
template <> void resizeLinearly(Job<uint8_t> job);
template <class T> void resizeByCubic(Job<T> job, int interpolation);

// Position i lies between the source voxels index[i] and index[i] + 1; -1 and the last voxel stand for all that is
// further out. Positions from `begin` to before `end` are inner ones: all their taps lie in the source.
template <class Weight> struct Axis {
    int32_t* index;
    Weight* weights;
    int64_t count, begin, end;
    int64_t last;  // of the source

    bool isInner(int64_t position) const { return position >= begin && position < end; }
    int64_t clamped(int64_t voxel) const { return std::clamp<int64_t>(voxel, 0, last); }
    resize::Taps<Weight> innerTaps(int weightsEach) const { return {index + begin, weights + begin * weightsEach}; }

    // For two taps: where each position shows one voxel, and these follow each other, the first of them; otherwise -1.
    // A position shows its second tap when that has the weight `whole`.
    int64_t firstKept(Weight whole) const {
        const auto voxelAt = [&](int64_t i) {
            return clamped(index[i] + (weights[i] != 0));
        };
        for (int64_t i = 0; i < count; ++i)
            if ((weights[i] != 0 && weights[i] != whole) || voxelAt(i) != voxelAt(0) + i) return -1;
        return voxelAt(0);
    }

    template <class Visit> KRO_INLINE void forEachEdge(Visit visit) const {
        for (int64_t i = 0; i < begin; ++i) visit(i);
        for (int64_t i = end; i < count; ++i) visit(i);
    }
};

// weigh(to, fraction) writes the weights of a position that lies so far behind its index.
template <class Weight, class Weigh> Axis<Weight> axisOf(Mapping mapping, int taps, Cursor& buffer, Weigh weigh) {
    const int weightsEach = resize::weightsFor(taps), tapsBefore = taps / 2 - 1, tapsAfter = taps / 2;
    const int64_t count = mapping.count, last = mapping.srcLength - 1;
    Axis<Weight> axis = {
        buffer.take<int32_t>(count, 16), buffer.take<Weight>(count * weightsEach, 16), count, 0, 0, last};
    for (int64_t i = 0; i < count; ++i) {
        const double place = mapping.scaledCentre(i) + (mapping.offset - 0.5), whole = std::floor(place);
        axis.index[i] = whole >= 0 ? int32_t(std::min(whole, double(last))) : -1;
        weigh(axis.weights + i * weightsEach, std::isfinite(place) ? place - whole : 0.0);
        if (axis.index[i] < tapsBefore) axis.begin = i + 1;
        if (axis.index[i] + int64_t(tapsAfter) <= last) axis.end = i + 1;
    }
    axis.end = std::max(axis.begin, axis.end);
    return axis;
}

// What linear and cubic resizing work with: three axes, a ring of resized rows and one of whole resized planes.
template <int taps, class Value, class Weight> struct Workspace {
    using Ring = resize::Ring<taps, Value>;

    const Axis<Weight> x, y, z;
    const int64_t stride;  // from row to row of a resized plane
    Value *const rows, *const planes;

    template <class T, class Weigh>
    Workspace(Job<T>& job, Weigh weigh)
        : x(axisOf<Weight>(job.along[0], taps, job.buffer, weigh)),
          y(axisOf<Weight>(job.along[1], taps, job.buffer, weigh)),
          z(axisOf<Weight>(job.along[2], taps, job.buffer, weigh)),
          stride(resize::ringStride<Value>(x.count)),
          rows(job.buffer.template take<Value>(taps * stride, 64)),
          planes(job.buffer.template take<Value>(ByteCount(taps * stride) * y.count, 64)) {}

    Ring ringOfRows() const { return {rows, stride}; }
    Ring ringOfPlanes() const { return {planes, stride * y.count}; }
    Rows<const Value> rowsOfPlane(const Value* plane) const { return {plane, stride * int64_t(sizeof(Value))}; }
};

}  // namespace q6::volume
