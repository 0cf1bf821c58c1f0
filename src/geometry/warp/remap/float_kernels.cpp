// The kernels that mix 2 x 2 and 4 x 4 taps in floating point.
#include "geometry/warp/remap/kernels.h"
#include "geometry/warp/remap/windows.h"

namespace q6::warp::remap {
namespace {

template <class F> KRO_INLINE Four<F> byShares(Four<F> from, Four<F> to, Four<F> fraction) {
    return from * (F(1) - fraction) + to * fraction;
}

template <Blend blend, class F> KRO_INLINE auto blended(Sides<F> top, Sides<F> bottom, Four<F> fx, Four<F> fy) {
    if constexpr (blend == Blend::Shares)
        return byShares(byShares(top.left, top.right, fx), byShares(bottom.left, bottom.right, fx), fy);
    else if constexpr (blend == Blend::SharesDownFirst)
        return byShares(byShares(top.left, bottom.left, fy), byShares(top.right, bottom.right, fy), fx);
    else if constexpr (blend == Blend::DifferencesHalfUp)
        return truncateToInt(blended<Blend::Differences>(top, bottom, fx, fy) + 0.5f);
    else return between(between(top.left, top.right, fx), between(bottom.left, bottom.right, fx), fy);
}

template <class T, int channels, Blend blend, class F = MixedAs<T>>
void twoTaps(const Source& source, const Cells<F>& cells, uint8_t* to) {
    mixWindows<T, channels, 2>(source, cells, to, [&](const auto& window, int i) KRO_INLINE_LAMBDA {
        const auto sidesOf = [&](int row) KRO_INLINE_LAMBDA -> Sides<F> {
            if constexpr (channels == 1) return window.twoTaps(0, row);
            else return {window.pixel(0, row), window.pixel(1, row)};
        };
        return blended<blend>(sidesOf(0), sidesOf(1), lanesFor<channels>(cells.x.fraction, i),
                              lanesFor<channels>(cells.y.fraction, i));
    });
}

template <class T, int channels, Order inRows, Order ofRows, class F = MixedAs<T>>
void fourTaps(const Source& source, const Cells<F>& cells, uint8_t* to) {
    mixWindows<T, channels, 4>(source, cells, to, [&](const auto& window, int i) KRO_INLINE_LAMBDA {
        const auto tapsOf = [&](int row) KRO_INLINE_LAMBDA -> std::array<Four<F>, 4> {
            if constexpr (channels == 1) return window.firstFourTaps(row);
            else return {window.pixel(0, row), window.pixel(1, row), window.pixel(2, row), window.pixel(3, row)};
        };
        return sumOf<ofRows>([&](int row) KRO_INLINE_LAMBDA {
            const auto taps = tapsOf(row);
            const Four<F> sum = sumOf<inRows>([&](int column) KRO_INLINE_LAMBDA {
                return taps[column] * lanesFor<channels>(cells.x.weights[column], i);
            });
            return sum * lanesFor<channels>(cells.y.weights[row], i);
        });
    });
}

}  // namespace

template <class F> Kernel<F> blendKernel(int dataType, int channels, Blend blend) {
    using enum Blend;
    return kernelFor<F>(dataType, channels, [=]<class T>(T, auto channels) -> Kernel<F> {
        if constexpr (std::is_same_v<T, uint8_t>) {
            if (isOneOf(blend, FixedDown, FixedHalfUp)) return fixedBlendKernel(channels, blend);
            if (blend == DifferencesHalfUp) return twoTaps<T, 1, DifferencesHalfUp>;
        } else if constexpr (std::is_same_v<T, uint16_t> || std::is_same_v<T, float>) {
            if (blend == Shares) return twoTaps<T, 1, Shares>;
            if (blend == SharesDownFirst) return twoTaps<T, 1, SharesDownFirst>;
        }
        return twoTaps<T, channels(), Differences>;
    });
}
template Kernel<float> blendKernel(int, int, Blend);
template Kernel<double> blendKernel(int, int, Blend);

template <class F> Kernel<F> fourTapKernel(int dataType, int channels, bool addsAlternateRows) {
    using enum Order;
    return kernelFor<F>(dataType, channels, [=]<class T>(T, auto channels) -> Kernel<F> {
        if constexpr (std::is_same_v<T, float>)
            if (addsAlternateRows) return fourTaps<T, channels(), Neighbours, Alternate>;
        constexpr Order ofDoubles = channels() == 1 ? Alternate : Sequence;
        constexpr Order ofFloatRows = channels() == 1 ? Alternate : Neighbours;
        if constexpr (std::is_same_v<T, double>) return fourTaps<T, channels(), ofDoubles, ofDoubles>;
        else return fourTaps<T, channels(), Neighbours, ofFloatRows>;
    });
}
template Kernel<float> fourTapKernel(int, int, bool);
template Kernel<double> fourTapKernel(int, int, bool);

}  // namespace q6::warp::remap
