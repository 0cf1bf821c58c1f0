// Valid correlation coefficients of narrow results, without the FFT. Sums of bytes are exact. Floats lose the means of
// their window and of the template before they are multiplied, so that bright images are as exact as dark ones.
#include <algorithm>

#include "kernels/row/one_value.h"
#include "transforms/convolution/matching.h"
#include "transforms/convolution/passes.h"

namespace q6::convolution {
namespace {

constexpr float threshold = 0x1p-23f;

// Floats lose this before they are multiplied, bytes lose nothing.
template <class T> float offsetFor(double mean) { return std::is_same_v<T, float> ? float(mean) : 0.0f; }

template <class T> Sums<double> sumsOf(const Operand<T>& tpl, double level) {
    Sums<Lanes<double, 4>> fours = {0.0, 0.0};
    Sums<double> sums = {};
    for (int64_t y = 0; y < tpl.size.height; ++y) {
        const T* const row = tpl.rows.row(y);
        int64_t x = 0;
        for (; x + 4 <= tpl.size.width; x += 4)
            fours = fours + Sums<Lanes<double, 4>>::of(loadWidened<double, 4>(row + x) - level);
        for (; x < tpl.size.width; ++x) sums = sums + Sums<double>::of(load(row + x) - level);
    }
    for (int i = 0; i < 4; ++i) sums = sums + Sums<double>{fours.values.get(i), fours.squares.get(i)};
    return sums;
}

struct Template {
    double mean;
    float norm;  // of the distances from the mean

    template <class T> explicit Template(const Operand<T>& tpl) {
        const double area = double(tpl.size.width * tpl.size.height);
        Sums<double> sums = sumsOf(tpl, 0);
        const float level = offsetFor<T>(sums.values / area);
        if (level != 0) sums = sumsOf(tpl, level);  // which is exactly 0 if the template is flat
        mean = level + sums.values / area;
        norm = krosSqrtOneF(std::max(float(sums.squares - sums.values * sums.values / area), threshold));
    }
};

// The sums of a row of windows in double precision, exact for bytes.
struct RowOfSums {
    Sums<double> at[widestDirectRow] = {};
    double peaks[widestDirectRow] = {};  // the largest sum of squares that has had a part in each

    template <class T> void add(const T* row, int64_t window, int64_t width, double sign) {
        Sums<double> running = {};
        double peak = 0;
        for (int64_t x = 1 - window; x < width; ++x) {
            const double in = load(row + x + window - 1), out = x > 0 ? load(row + x - 1) : 0;
            running = running + (Sums<double>::of(in) - Sums<double>::of(out));
            if (x < 0) continue;
            at[x].values += sign * running.values;
            at[x].squares += sign * running.squares;
            peak = std::max(peak, at[x].squares);
            peaks[x] = std::max(peaks[x], peak);
        }
    }

    double variance(int64_t x, double area) const {  // 0 if it is no more than the sums' rounding
        const double value = at[x].squares - at[x].values * at[x].values / area;
        return value <= peaks[x] * runningError ? 0 : value;
    }
};

// The sums of `count` neighbouring windows gain the products of one source row with one row of the template. Bytes have
// no offsets.
template <int count, int N>
KRO_INLINE void addRow(Lanes<int32_t, N>& sums, const uint8_t* src, Lanes<float, N>, const uint8_t* tap, int64_t taps,
                       float) {
    const auto addPair = [&](int64_t first, int64_t second, int32_t bothTaps) KRO_INLINE_LAMBDA {
        const auto pixels = interleave(loadWidened<int16_t, std::max(N, 8), count>(src + first),
                                       loadWidened<int16_t, std::max(N, 8), count>(src + second));
        sums = sums + multiplyAddPairs(firstLanes<2 * N>(pixels), bitsAs<int16_t>(Lanes<int32_t, N>(bothTaps)));
    };
    int64_t i = 0;
    for (; i + 2 <= taps; i += 2) addPair(i, i + 1, tap[i] | tap[i + 1] << 16);
    if (i < taps) addPair(i, i, tap[i]);
}

// The row has a sum of its own, so that long sums of like products keep their last bits.
template <int count, int N>
KRO_INLINE void addRow(Lanes<float, N>& sums, const float* src, Lanes<float, N> offsets, const float* tap, int64_t taps,
                       float tapOffset) {
    Lanes<float, N> row = 0.0f;
    for (int64_t i = 0; i < taps; ++i)
        row = row + (loadWidened<float, N, count>(src + i) - offsets) * (load(tap + i) - tapOffset);
    sums = sums + row;
}

// The products of a row of windows with the template. Rows are short, so that the sums stay in registers through the
// whole template, `count` at a time; the last step overlaps the one before.
template <int count = 16, class Sum, class T>
void correlate(Sum* products, int64_t width, Rows<const T> src, const float* offsets, const Operand<T>& tpl,
               float tplOffset) {
    if constexpr (count > 1)
        if (width < count) return correlate<count / 2>(products, width, src, offsets, tpl, tplOffset);
    constexpr int N = std::max(count, 4);
    for (int64_t next = 0; next < width; next += count) {
        const int64_t x = std::min(next, width - count);
        const auto ownOffsets = loadWidened<float, N, count>(offsets + x);
        Lanes<Sum, N> sums = Sum(0);
        for (int64_t j = 0; j < tpl.size.height; ++j)
            addRow<count>(sums, src.at(x, j), ownOffsets, tpl.rows.row(j), tpl.size.width, tplOffset);
        if constexpr (count < 4) storeNarrowed<count>(products + x, sums);
        else sums.store(products + x);
    }
}

template <class To> To coefficientOf(float covariance, float variance, float norm, float divisor) {
    if constexpr (std::is_same_v<To, float>) {
        return threshold * norm > variance ? 0 : covariance / (krosSqrtOneF(variance) * norm);
    } else {
        if (threshold > variance) return 0;
        const float scaled = covariance / (krosSqrtOneF(variance) * divisor * norm);
        return uint8_t(double(std::clamp(scaled, 0.0f, 255.0f)) + 0.5);
    }
}

}  // namespace

template <class T, class To>
void coefficientsDirectly(const Operand<T>& src, const Operand<T>& tpl, Rows<To> dst, float divisor) {
    const Size2DL window = tpl.size, size = resultSize(src.size, window, ShapeValid);
    const double area = double(window.width * window.height);
    const Template measures(tpl);
    const float tplOffset = offsetFor<T>(measures.mean);
    RowOfSums sums;
    for (int64_t y = 0; y < size.height; ++y) {
        const auto gain = [&](int64_t row, double sign) {
            sums.add(src.rows.row(row), window.width, size.width, sign);
        };
        if (y % (8 * window.height) == 0) {  // afresh, before the errors of many rows add up
            sums = {};
            for (int64_t j = 0; j < window.height; ++j) gain(y + j, 1);
        } else {
            gain(y - 1, -1);
            gain(y - 1 + window.height, 1);
        }

        float offsets[widestDirectRow];
        for (int64_t x = 0; x < size.width; ++x) offsets[x] = offsetFor<T>(sums.at[x].values / area);
        std::conditional_t<std::is_same_v<T, float>, float, int32_t> products[widestDirectRow];
        correlate(products, size.width, src.rows.from(0, y), offsets, tpl, tplOffset);
        for (int64_t x = 0; x < size.width; ++x) {
            const double covariance =
                products[x] - (sums.at[x].values - offsets[x] * area) * (measures.mean - tplOffset);
            const float variance = float(sums.variance(x, area));
            store(dst.at(x, y), coefficientOf<To>(float(covariance), variance, measures.norm, divisor));
        }
    }
}
template void coefficientsDirectly(const Operand<float>&, const Operand<float>&, Rows<float>, float);
template void coefficientsDirectly(const Operand<uint8_t>&, const Operand<uint8_t>&, Rows<float>, float);
template void coefficientsDirectly(const Operand<uint8_t>&, const Operand<uint8_t>&, Rows<uint8_t>, float);

}  // namespace q6::convolution
