// Sums and means.
#include <kro/statistics.h>

#include <array>

#include "frame/export.h"
#include "kernels/map_colours.h"
#include "statistics/statistics.h"
#include "statistics/stretches.h"
#include "statistics/totals.h"

namespace q6 {
namespace {

using namespace statistics;
using Sums = std::array<double, 4>;

template <bool hasOneChannel> struct SignedSums {
    static constexpr int step = 48;
    static constexpr int64_t room = 16384;  // a lane takes four values in a step

    KRO_INLINE void add(Lanes<int16_t, step> values) {
        const Lanes<int16_t, step> ones(1);
        sums = sums + foldLanes<12>(multiplyAddPairs(pairedByChannel<hasOneChannel>(values), ones));
    }
    KRO_INLINE auto lanes() const { return widen<int64_t>(sums); }

    Lanes<int32_t, 12> sums = 0;
};

template <int channels, class T> Sums sumIntegers(Rows<const T> src, Size2DL size) {
    using Tally = std::conditional_t<std::is_signed_v<T>, SignedSums<channels == 1>, MagnitudeSums<T, channels>>;
    const Totals totals = addUp<channels>(Tally(), size, src);
    return {double(totals.of[0]), double(totals.of[1]), double(totals.of[2]), double(totals.of[3])};
}

// Single precision within a row, double precision from row to row. Rows that are longer than a stretch are cut.
// The number of lanes shows in the last bits.
template <Layout layout, bool looksAhead> Sums sumFast(Rows<const float> src, Size2DL size) {
    constexpr int channels = layout.channels, N = channels == 1 ? 16 : channels == 3 ? 12 : 8;
    Sums sums = {};
    if (size.width > longestStretch) {
        forEachStretch(size, [&](int64_t x, int64_t y, Size2DL part) {
            const Sums more = sumFast<layout, false>(src.from(x * channels, y), part);
            for (int c = 0; c < channels; ++c) sums[c] += more[c];
        });
        return sums;
    }
    for (int64_t y = 0; y < size.height; ++y) {
        Lanes<float, N> lanes(0.0f);
        foldRow<N, looksAhead>([&](auto values) KRO_INLINE_LAMBDA { lanes = lanes + withoutAlpha<layout>(values); },
                               {size.width * channels, size.height}, y, src);
        float ofRow[channels] = {};
        addByChannel(ofRow, channels, foldLanes<(channels == 3 ? 12 : 4)>(lanes));
        for (int c = 0; c < channels; ++c) sums[c] += ofRow[c];
    }
    return sums;
}

// The number of lanes shows here, too.
template <Layout layout, bool looksAhead> Sums sumAccurately(Rows<const float> src, Size2DL size) {
    Lanes<double, 12> lanes(0.0);
    const auto add = [&](auto values) KRO_INLINE_LAMBDA {
        lanes = lanes + widen<double>(withoutAlpha<layout>(values));
    };
    const Size2DL elements = {size.width * layout.channels, size.height};
    for (int64_t y = 0; y < size.height; ++y) foldRow<12, looksAhead>(add, elements, y, src);
    Sums sums = {};
    addByChannel(sums.data(), layout.channels, Lanes(lanes));
    return sums;
}

template <Layout layout, bool looksAhead> Sums sumFloats(Rows<const float> src, Size2DL size, int hint) {
    return hint == HintAccurate ? sumAccurately<layout, looksAhead>(src, size) : sumFast<layout, looksAhead>(src, size);
}

// Rows of few elements, such as those of a column, take less time one by one than a step of lanes: Sum_16s_C1R with
// BENCH_SIZE=4x720 shows it. Floats are added up in another order, which shows from two pixels on.
constexpr int few = 4;
template <Layout layout, class T> bool isNarrow(Rows<const T> src, Size2DL size) {
    const int64_t elements = size.width * layout.channels;
    return std::is_integral_v<T> ? elements <= few && !isGapless(src, elements) : size.width == 1;
}
template <Layout layout, class T> [[gnu::noinline]] Sums sumNarrow(Rows<const T> src, Size2DL size) {
    std::conditional_t<std::is_integral_v<T>, int64_t, double> sums[4] = {};
    const int64_t elements = size.width * layout.written;
    for (int64_t y = 0; y < size.height; ++y)
        for (int i = 0; i < few && i < elements; ++i) sums[i % layout.channels] += load(src.at(i, y));
    return {double(sums[0]), double(sums[1]), double(sums[2]), double(sums[3])};
}

template <Layout layout, class T> Sums sum(Rows<const T> src, Size2DL size, [[maybe_unused]] int hint) {
    if (isNarrow<layout>(src, size)) return sumNarrow<layout>(src, size);
    if constexpr (std::is_integral_v<T>) return sumIntegers<layout.channels>(src, size);
    else if (isWorthLookingAhead({size.width * layout.channels, size.height}, src))
        return sumFloats<layout, true>(src, size, hint);
    else return sumFloats<layout, false>(src, size, hint);
}

// The public form of sumsOf and meansOf. Only floats come with a hint.
template <auto function, class T, class... Hint>
StatusCode checked(const T* src, int srcStep, Size2D roiSize, double* results, Hint... hint) {
    if (anyNull(src, results)) return StatusNullPointer;
    if (isEmpty(roiSize)) return StatusBadSize;
    function(Rows<const T>{src, srcStep}, wide(roiSize), results, (int(hint) + ... + HintNone));
    return StatusOk;
}

}  // namespace

template <Layout layout, class T> void sumsOf(Rows<const T> src, Size2DL size, double* sums, int hint) {
    const Sums found = sum<layout>(src, size, hint);
    for (int c = 0; c < layout.written; ++c) store(sums + c, found[c]);
}

template <Layout layout, class T> void meansOf(Rows<const T> src, Size2DL size, double* means, int hint) {
    const Sums sums = sum<layout>(src, size, hint);
    const double pixels = double(size.width * size.height);
    for (int c = 0; c < layout.written; ++c)
        store(means + c, layout.channels == 1 ? sums[c] / pixels : sums[c] * (1 / pixels));
}

}  // namespace q6

using namespace q6;

#define OFFER(T, layout)                                                       \
    template void q6::sumsOf<layout, T>(Rows<const T>, Size2DL, double*, int); \
    template void q6::meansOf<layout, T>(Rows<const T>, Size2DL, double*, int);
#define KRO_EXPORT_LAYOUT(type, T, layout)                               \
    OFFER(T, layout)                                                     \
    KRO_EXPORT(kroiSum_##type##_##layout##R, checked<sumsOf<layout, T>>) \
    KRO_EXPORT(kroiMean_##type##_##layout##R, checked<meansOf<layout, T>>)
#define KRO_EXPORT_TYPE(type, T) \
    KRO_EXPORT_LAYOUT(type, T, C1) KRO_EXPORT_LAYOUT(type, T, C3) KRO_EXPORT_LAYOUT(type, T, C4) OFFER(T, AC4)

KRO_EXPORT_TYPE(8u, uint8_t)
KRO_EXPORT_TYPE(16u, uint16_t)
KRO_EXPORT_TYPE(16s, int16_t)
KRO_EXPORT_TYPE(32f, float)
