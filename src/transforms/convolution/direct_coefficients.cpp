// Valid correlation coefficients of narrow results, without the FFT. Sums of bytes are exact; those of floats are made
// in single precision, in a fixed order.
#include <cmath>

#include "frame/alignment.h"
#include "kernels/row/one_value.h"
#include "transforms/convolution/matching.h"
#include "transforms/convolution/passes.h"

namespace q6::convolution {
namespace {

using Floats = Lanes<float, 4>;
constexpr float threshold = 0x1p-23f;

Sums<double> sumsOf(const Operand<uint8_t>& tpl) {
    int32_t values = 0, squares = 0;
    for (int64_t y = 0; y < tpl.size.height; ++y)
        for (int64_t x = 0; x < tpl.size.width; ++x) {
            const int value = *tpl.rows.at(x, y);
            values += value;
            squares += value * value;
        }
    return {double(values), double(squares)};
}

// In four lanes where the row has whole registers on 16-byte boundaries, and in the first lane elsewhere.
Sums<double> sumsOf(const Operand<float>& tpl) {
    Floats values = 0.0f, squares = 0.0f;
    for (int64_t y = 0; y < tpl.size.height; ++y)
        for (int64_t x = 0; x < tpl.size.width;) {
            const float* const at = tpl.rows.at(x, y);
            const bool isWhole = uintptr_t(at) % 16 == 0 && x + 4 <= tpl.size.width;
            const Floats some = isWhole ? Floats::load(at) : loadWidened<float, 4, 1>(at);
            values = values + some;
            squares = squares + some * some;
            x += isWhole ? 4 : 1;
        }
    const auto total = [](Floats a) {
        return (a.get(0) + a.get(2)) + (a.get(1) + a.get(3));
    };
    return {total(values), total(squares)};
}

struct Template {
    float mean, norm;  // the norm of the distances from the mean

    template <class T> explicit Template(const Operand<T>& tpl) {
        const Sums<double> sums = sumsOf(tpl);
        const double share = 1.0 / double(tpl.size.width * tpl.size.height);
        const double variance = sums.squares - sums.values * sums.values * share;
        mean = float(sums.values * share);
        norm = variance > 0 ? float(krosSqrtOne(variance)) : 0;
        if (norm * norm < threshold) norm = krosSqrtOneF(threshold);
    }
};

// The window sums of a row of results in double precision: exact for bytes, and for floats the measure of how much
// single precision has lost.
struct TrueSums {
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

    // The window's variance is no more than the rounding in what was computed for it.
    bool isFlat(int64_t x, int64_t area, float computed) const {
        const double variance = at[x].squares - at[x].values * at[x].values / double(area);
        return variance <= std::max(std::fabs(computed - variance), peaks[x] * runningError);
    }
};

// The same in single precision.
struct FloatSums {
    float values[widestDirectRow] = {}, squares[widestDirectRow] = {};

    // From eight positions on, only the first four are summed; the others follow from their neighbours.
    void begin(Rows<const float> src, Size2DL window, int64_t width) {
        const int64_t summed = width < 8 ? width : 4, fours = width / 4 * 4;
        for (int64_t y = 0; y < window.height; ++y) {
            const float* const row = src.row(y);
            for (int64_t i = 0; i < window.width; ++i)
                for (int64_t x = 0; x < summed; ++x) {
                    const float value = load(row + x + i);
                    values[x] += value;
                    squares[x] += value * value;
                }
            for (int64_t x = summed; x < width; ++x) {
                const float out = load(row + x - 1), in = load(row + x - 1 + window.width);
                values[x] = (values[x] - out) + in;
                squares[x] = x < fours ? (squares[x] - out * out) + in * in : (in * in - out * out) + squares[x];
            }
        }
        for (int64_t x = summed; x < width; ++x) {
            values[x] += values[x - 1];
            squares[x] += squares[x - 1];
        }
    }

    void move(const float* entering, const float* leaving, int64_t window, int64_t width) {
        for (int64_t i = 0; i < window; ++i) {
            int64_t x = 0;
            for (; x + 4 <= width; x += 4) {
                const Floats in = Floats::load(entering + x + i), out = Floats::load(leaving + x + i);
                (Floats::load(values + x) + (in - out)).store(values + x);
                (Floats::load(squares + x) + (in * in - out * out)).store(squares + x);
            }
            for (; x < width; ++x) {
                const float in = load(entering + x + i), out = load(leaving + x + i);
                values[x] = (values[x] - out) + in;
                squares[x] = (squares[x] - out * out) + in * in;
            }
        }
    }
};

// The sums of `count` neighbouring windows gain the products of one source row with one row of the template.
template <int count, int N>
KRO_INLINE void addRow(Lanes<int32_t, N>& sums, const uint8_t* src, const uint8_t* tap, int64_t taps) {
    const auto addPair = [&](int64_t first, int64_t second, int32_t bothTaps) KRO_INLINE_LAMBDA {
        const auto pixels = interleave(loadWidened<int16_t, std::max(N, 8), count>(src + first),
                                       loadWidened<int16_t, std::max(N, 8), count>(src + second));
        sums = sums + multiplyAddPairs(firstLanes<2 * N>(pixels), bitsAs<int16_t>(Lanes<int32_t, N>(bothTaps)));
    };
    int64_t i = 0;
    for (; i + 2 <= taps; i += 2) addPair(i, i + 1, tap[i] | tap[i + 1] << 16);
    if (i < taps) addPair(i, i, tap[i]);
}

// Floats are added in groups of four, unless their address is no multiple of their size.
template <int count, int N>
KRO_INLINE void addRow(Lanes<float, N>& sums, const float* src, const float* tap, int64_t taps) {
    const auto term = [&](int64_t i) KRO_INLINE_LAMBDA {
        return loadWidened<float, N, count>(src + i) * load(tap + i);
    };
    int64_t i = 0;
    if (canAlign(src)) {
        for (; i + 4 <= taps; i += 4) sums = ((sums + term(i)) + term(i + 3)) + (term(i + 1) + term(i + 2));
        if (taps - i == 3) {
            sums = (sums + term(i)) + (term(i + 1) + term(i + 2));
            return;
        }
    }
    for (; i < taps; ++i) sums = sums + term(i);
}

// The products of a row of windows with the template. Rows are short, so that the sums stay in registers through the
// whole template, `count` at a time; the last step overlaps the one before.
template <int count = 16, class Sum, class T>
void correlate(Sum* products, int64_t width, Rows<const T> src, const Operand<T>& tpl) {
    if constexpr (count > 1)
        if (width < count) return correlate<count / 2>(products, width, src, tpl);
    for (int64_t next = 0; next < width; next += count) {
        const int64_t x = std::min(next, width - count);
        Lanes<Sum, std::max(count, 4)> sums = Sum(0);
        for (int64_t j = 0; j < tpl.size.height; ++j)
            addRow<count>(sums, src.at(x, j), tpl.rows.row(j), tpl.size.width);
        if constexpr (count < 4) storeNarrowed<count>(products + x, sums);
        else sums.store(products + x);
    }
}

template <class To> To coefficientOf(float covariance, float variance, const Template& tpl, float divisor) {
    if constexpr (std::is_same_v<To, float>) {
        return threshold * tpl.norm > variance ? 0 : covariance / (krosSqrtOneF(variance) * tpl.norm);
    } else {
        if (threshold > variance) return 0;
        const float scaled = covariance / (krosSqrtOneF(variance) * divisor * tpl.norm);
        return uint8_t(double(std::clamp(scaled, 0.0f, 255.0f)) + 0.5);
    }
}

}  // namespace

template <class T, class To>
void coefficientsDirectly(const Operand<T>& src, const Operand<T>& tpl, Rows<To> dst, float divisor) {
    constexpr bool isFloat = std::is_same_v<T, float>;
    const Size2DL window = tpl.size, size = resultSize(src.size, window, ShapeValid);
    const int64_t area = window.width * window.height;
    const float share = 1.0f / float(area);
    const Template measures(tpl);
    TrueSums sums;
    [[maybe_unused]] FloatSums floatSums;
    for (int64_t j = 0; j < window.height; ++j) sums.add(src.rows.row(j), window.width, size.width, 1);
    if constexpr (isFloat) floatSums.begin(src.rows, window, size.width);

    for (int64_t y = 0; y < size.height; ++y) {
        if (y > 0) {
            const T *const entering = src.rows.row(y + window.height - 1), *const leaving = src.rows.row(y - 1);
            sums.add(leaving, window.width, size.width, -1);
            sums.add(entering, window.width, size.width, 1);
            if constexpr (isFloat) floatSums.move(entering, leaving, window.width, size.width);
        }
        std::conditional_t<isFloat, float, int32_t> products[widestDirectRow];
        correlate(products, size.width, src.rows.from(0, y), tpl);
        for (int64_t x = 0; x < size.width; ++x) {
            const float values = isFloat ? floatSums.values[x] : float(sums.at[x].values);
            const float squares = isFloat ? floatSums.squares[x] : float(sums.at[x].squares);
            const float variance = squares - values * values * share;
            const float covariance = float(products[x]) - measures.mean * values;
            const bool isFlat = sums.isFlat(x, area, variance);
            store(dst.at(x, y), isFlat ? To(0) : coefficientOf<To>(covariance, variance, measures, divisor));
        }
    }
}
template void coefficientsDirectly(const Operand<float>&, const Operand<float>&, Rows<float>, float);
template void coefficientsDirectly(const Operand<uint8_t>&, const Operand<uint8_t>&, Rows<float>, float);
template void coefficientsDirectly(const Operand<uint8_t>&, const Operand<uint8_t>&, Rows<uint8_t>, float);

}  // namespace q6::convolution
