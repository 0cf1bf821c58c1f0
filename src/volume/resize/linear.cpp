// Trilinear resizing in single precision. Planes before the source's first and behind its last come from that one
// plane; all others from two, whose edges are mixed by another formula. Source planes whose columns and rows stay as
// they are need no resized ones.
#include "frame/rounding.h"
#include "geometry/resize/row_pass.h"
#include "kernels/row/copy.h"
#include "kernels/row/fold.h"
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

// planeOf(edgeMix, memory, i) gives source plane i with the destination's columns and rows.
template <class T, class PlaneOf> void mixInDepth(const Job<T>& job, const Work& work, PlaneOf planeOf) {
    const Axis<float>& z = work.z;
    decltype(planeOf(ByShares(), work.planes, 0)) planes[2];
    const auto alone = [](auto values) KRO_INLINE_LAMBDA {
        return values;
    };
    z.forEachEdge([&](int64_t k) {
        const bool isThere = k > 0 && z.index[k] == z.index[k - 1];
        if (!isThere) planes[0] = planeOf(ByDifference(), work.planes, z.clamped(z.index[k]));
        mixPlanes(job.dstPlane(k), work, alone, planes[0]);
    });
    Work::Ring ring = work.ringOfPlanes();
    for (int64_t k = z.begin; k < z.end; ++k) {
        const int64_t index = z.index[k];
        ring.around(index, [&](float* to, int64_t i) { planes[i % 2] = planeOf(ByShares(), to, i); });
        mixPlanes(job.dstPlane(k), work, ByShares{z.weights[k]}, planes[index % 2], planes[(index + 1) % 2]);
    }
}

// Whether a + (b - a) * 0 has the bits of a for any two voxels of a row. NaN and infinity spread to their neighbours,
// and so does a difference that no float holds; -0 loses its sign, and so do denormals that the caller reads as zeros.
bool outlastsMixing(const float* row, int64_t count) {
    constexpr float smallest = std::numeric_limits<float>::min(), large = 0x1p126f;
    Lanes<int32_t, 8> lowest = 0, highest = 0;
    Lanes<uint32_t, 8> highestUnsigned = 0u;  // the bits of the most negative float, if there is one
    const auto gather = [&](auto values) KRO_INLINE_LAMBDA {
        lowest = minimum(lowest, bitsAs<int32_t>(values));
        highest = maximum(highest, bitsAs<int32_t>(values));
        highestUnsigned = maximum(highestUnsigned, bitsAs<uint32_t>(values));
    };
    foldRow<8>(gather, count, 0, row);
    return !any((lowest < std::bit_cast<int32_t>(-smallest)) | (highest >= std::bit_cast<int32_t>(large)) |
                (highestUnsigned >= std::bit_cast<uint32_t>(-large)));
}

// Begins with row `suspect`, which becomes the one that did not: the next plane often has such voxels there as well.
bool outlastsMixing(Rows<const float> plane, Size2DL size, int64_t& suspect) {
    for (int64_t i = 0; i < size.height; ++i) {
        if (!outlastsMixing(plane.row(suspect), size.width)) return false;
        suspect = suspect + 1 < size.height ? suspect + 1 : 0;
    }
    return true;
}

}  // namespace

template <class T> void resizeLinearly(Job<T> job) {
    const Work work(job, [](float* weight, double fraction) { *weight = float(fraction); });
    const Axis<float>&x = work.x, &y = work.y;
    const auto resized = [&]<class EdgeMix>(EdgeMix, float* to, int64_t i) {
        resizePlane<EdgeMix>(to, job.src.plane(i), work);
        return work.rowsOfPlane(to);
    };

    constexpr bool isFloat = std::is_same_v<T, float>;
    const float whole = isFloat ? 0 : 1;  // a + (b - a) * 1 is b for integers only
    const int64_t left = x.firstKept(whole), top = y.firstKept(whole);
    if (left < 0 || top < 0 || (isFloat && roundsDown())) return mixInDepth(job, work, resized);

    // Where the caller's controls say so, denormals are lost on the way, also from planes that are only copied.
    const bool losesDenormals = _mm_getcsr() & (_MM_FLUSH_ZERO_MASK | _MM_DENORMALS_ZERO_MASK);
    int64_t suspect = 0;
    mixInDepth(job, work, [&]<class EdgeMix>(EdgeMix edgeMix, float* to, int64_t i) {
        const Rows<const T> plane = job.src.plane(i).from(left, top);
        if constexpr (isFloat) {
            constexpr bool isCopied = std::is_same_v<EdgeMix, ByDifference>;
            const Size2DL withNeighbours = {std::min(x.count, x.last - left) + 1, std::min(y.count, y.last - top) + 1};
            if ((isCopied && losesDenormals) || !outlastsMixing(plane, withNeighbours, suspect))
                return resized(edgeMix, to, i);
        }
        return plane;
    });
}
template void resizeLinearly(Job<uint16_t>);
template void resizeLinearly(Job<int16_t>);
template void resizeLinearly(Job<float>);

}  // namespace q6::volume
