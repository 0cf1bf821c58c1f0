// The kernels that mix 6 x 6 taps. Their weights are read between the entries of a table, and divided by their sum.
#include "geometry/lanczos.h"
#include "geometry/warp/remap/kernels.h"
#include "geometry/warp/remap/windows.h"

namespace q6::warp::remap {
namespace {

constexpr int lobes = 3, taps = 2 * lobes, entriesPerPixel = 100;

constexpr auto lanczosTable = exact::table<lobes * entriesPerPixel + 4>([](int k) {
    if (k % entriesPerPixel == 0) return k == 0 ? 1.0f : k == entriesPerPixel ? -0.0f : 0.0f;
    if (k > lobes * entriesPerPixel) return 0.0f;
    return float(lanczosAt(k, entriesPerPixel, lobes));
});

struct Weights {
    float ofTap[taps][cellsAtOnce];
};

enum class Axis { Across, Down };

// Where the taps' distances from the positions lie in the table. They are stored first, since an entry's number is
// fetched faster from memory than from a lane.
struct Places {
    uint32_t entry[taps][cellsAtOnce];
    float beyond[taps][cellsAtOnce];

    KRO_INLINE void set(int tap, int i, Four<float> distance) {
        const Four<float> place = minimum(absolute(distance), Four<float>(lobes)) * float(entriesPerPixel);
        const Four<int32_t> whole = truncateToInt(place);
        whole.store(entry[tap] + i);
        (place - toFloat(whole)).store(beyond[tap] + i);
    }
    KRO_INLINE Four<float> weightsAt(int tap, int64_t i) const {
        const auto at = [&](int lane) KRO_INLINE_LAMBDA {
            return lanczosTable.data() + entry[tap][i + lane];
        };
        const auto [below, above] = pairsAt(at(0), at(1), at(2), at(3));
        return between(below, above, Four<float>::load(beyond[tap] + i));
    }
};

[[gnu::noinline]] void weigh(const float* fractions, int count, Axis axis, Weights& weights) {
    Places places;
    for (int i = 0; i < count; i += 4) {
        const Four<float> toFirst = -2.0f - Four<float>::load(fractions + i);
#pragma GCC unroll 6
        for (int k = 0; k < taps; ++k) places.set(k, i, toFirst + float(k));
    }
    for (int64_t i = 0; i < count; i += 4) {
        Four<float> w[taps];
#pragma GCC unroll 6
        for (int k = 0; k < taps; ++k) w[k] = places.weightsAt(k, i);
        const Four<float> sum = axis == Axis::Across ? ((w[0] + w[4]) + (w[1] + w[5])) + (w[2] + w[3])
                                                     : ((w[0] + w[2]) + (w[1] + w[3])) + (w[4] + w[5]);
#pragma GCC unroll 6
        for (int k = 0; k < taps; ++k) (w[k] / sum).store(weights.ofTap[k] + i);
    }
}

using Six = std::array<Four<float>, taps>;

template <int channels> KRO_INLINE Six weightsFor(const Weights& weights, int i) {
    const auto of = [&](int tap) KRO_INLINE_LAMBDA {
        return lanesFor<channels>(weights.ofTap[tap], i);
    };
    return {of(0), of(1), of(2), of(3), of(4), of(5)};
}

template <int channels, Axis axis> KRO_INLINE Four<float> weighted(const Six& values, const Six& weights) {
    const auto p = [&](int k) KRO_INLINE_LAMBDA {
        return values[k] * weights[k];
    };
    if constexpr (channels > 1) return sumOf<Order::Neighbours>(p) + (p(4) + p(5));
    else if constexpr (axis == Axis::Across) return ((p(0) + p(1)) + p(4)) + ((p(2) + p(3)) + p(5));
    else return ((p(0) + p(4)) + p(2)) + ((p(1) + p(5)) + p(3));
}

template <class T> KRO_INLINE Six tapsInRow(const FourWindows<T, taps>& windows, int row) {
    const auto front = windows.firstFourTaps(row);
    const Sides<float> back = windows.twoTaps(4, row);
    return {front[0], front[1], front[2], front[3], back.left, back.right};
}
template <class T, int channels> KRO_INLINE Six tapsInRow(const Window<T, channels, taps>& window, int row) {
    const auto at = [&](int column) KRO_INLINE_LAMBDA {
        return window.pixel(column, row);
    };
    return {at(0), at(1), at(2), at(3), at(4), at(5)};
}

template <class T, int channels> void sixTaps(const Source& source, const Cells<float>& cells, uint8_t* to) {
    Weights ofColumns, ofRows;
    weigh(cells.x.fraction, cells.count, Axis::Across, ofColumns);
    weigh(cells.y.fraction, cells.count, Axis::Down, ofRows);
    mixWindows<T, channels, taps>(source, cells, to, [&](const auto& window, int i) KRO_INLINE_LAMBDA {
        const Six across = weightsFor<channels>(ofColumns, i);
        Six rows;
#pragma GCC unroll 1
        for (int row = 0; row < taps; ++row)
            rows[row] = weighted<channels, Axis::Across>(tapsInRow(window, row), across);
        return weighted<channels, Axis::Down>(rows, weightsFor<channels>(ofRows, i));
    });
}

}  // namespace

Kernel<float> lanczosKernel(int dataType, int channels) {
    return kernelFor<float>(dataType, channels, []<class T>(T, auto channels) { return &sixTaps<T, channels()>; });
}

}  // namespace q6::warp::remap
