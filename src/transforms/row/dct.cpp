#include "transforms/row/dct.h"

#include <new>

#include "kernels/row/one_value.h"

namespace q6::transforms {
namespace {

// ---- 1, 2, 4 and 8 values, with the scales in the constants

template <int n> using Values = std::array<float, n>;

Values<2> ofTwo(Values<2> x) {
    const float p = halfRoot * x[0], q = halfRoot * x[1];
    return {p + q, p - q};
}

constexpr float cos4 = 0.6532815f, sin4 = 0.27059805f;  // of pi / 8, over the root of 2

Values<4> forwardOfFour(Values<4> x) {
    const float outer = x[0] + x[3], inner = x[1] + x[2], outerStep = x[0] - x[3], innerStep = x[1] - x[2];
    return {0.5f * (outer + inner), cos4 * outerStep + sin4 * innerStep, 0.5f * (outer - inner),
            sin4 * outerStep - cos4 * innerStep};
}
Values<4> inverseOfFour(Values<4> y) {
    const float outerStep = cos4 * y[1] + sin4 * y[3], innerStep = sin4 * y[1] - cos4 * y[3];
    const float outer = 0.5f * (y[0] + y[2]), inner = 0.5f * (y[0] - y[2]);
    return {outer + outerStep, inner + innerStep, inner - innerStep, outer - outerStep};
}

constexpr float rootOfTwo = 1.4142135f, eighthRoot = 0.35355338f;
constexpr float cos2 = 0.46193975f, sin2 = 0.19134171f;   // of pi / 8, over 2
constexpr float cos1 = 0.34675997f, sin1 = 0.068974845f;  // of pi / 16, over the root of 8
constexpr float cos3 = 0.2939689f, sin3 = 0.19642374f;    // of 3 pi / 16, over the root of 8

Values<8> forwardOfEight(Values<8> x) {
    const float a0 = x[0] + x[7], a3 = x[3] + x[4];
    const float e = (x[1] + x[6]) - (x[2] + x[5]), f = (x[1] + x[6]) + (x[2] + x[5]);
    const float g = (x[2] - x[5]) + (x[1] - x[6]), h = (x[1] - x[6]) - (x[2] - x[5]);
    const float u0 = rootOfTwo * (x[0] - x[7]), u3 = rootOfTwo * (x[3] - x[4]);
    return {eighthRoot * (a0 + a3 + f),        cos1 * (g + u0) + sin1 * (h + u3), cos2 * (a0 - a3) + sin2 * e,
            cos3 * (u0 - g) - sin3 * (u3 - h), eighthRoot * (a0 + a3 - f),        sin3 * (u0 - g) + cos3 * (u3 - h),
            sin2 * (a0 - a3) - cos2 * e,       sin1 * (g + u0) - cos1 * (h + u3)};
}
Values<8> inverseOfEight(Values<8> y) {
    const float a = cos1 * y[1] + sin1 * y[7], b = sin1 * y[1] - cos1 * y[7];
    const float c = sin3 * y[5] + cos3 * y[3], d = cos3 * y[5] - sin3 * y[3];
    const float odd[] = {rootOfTwo * (a + c), (a - c) + (b - d), (a - c) - (b - d), rootOfTwo * (b + d)};
    const float k = cos2 * y[2] + sin2 * y[6], l = eighthRoot * (y[0] + y[4]);
    const float m = sin2 * y[2] - cos2 * y[6], r = eighthRoot * (y[0] - y[4]);
    const float even[] = {k + l, m + r, r - m, l - k};
    Values<8> x;
    for (int i = 0; i < 4; ++i) {
        x[i] = even[i] + odd[i];
        x[7 - i] = even[i] - odd[i];
    }
    return x;
}

template <size_t n>
KRO_INLINE void apply(std::array<float, n> (&kernel)(std::array<float, n>), const float* src, float* dst) {
    store((Values<n>*)dst, kernel(load((const Values<n>*)src)));
}

void runFixed(const Dct& dct, const float* src, float* dst) {
    const bool isForward = dct.direction == Direction::forward;
    if (dct.length == 1) store(dst, load(src));
    else if (dct.length == 2) apply(ofTwo, src, dst);
    else if (dct.length == 4) isForward ? apply(forwardOfFour, src, dst) : apply(inverseOfFour, src, dst);
    else isForward ? apply(forwardOfEight, src, dst) : apply(inverseOfEight, src, dst);
}

// ---- Direct sums. Even frequencies see the sums of x[i] and x[n - 1 - i], odd ones their differences.

// The sum of `count` values, `stride` apart, each times the cosine that is `step` further on than the one before.
KRO_INLINE float sumOfProducts(const Dct& dct, const float* values, int stride, int count, int angle, int step) {
    const int turn = 4 * dct.length;
    float sum = values[0] * dct.table[angle];
    for (int i = 1; i < count; ++i) {
        angle = angle + step < turn ? angle + step : angle + step - turn;
        sum += values[i * stride] * dct.table[angle];
    }
    return sum;
}

void forwardDirect(const Dct& dct, const float* src, float* dst, float* work) {
    const int n = dct.length, pairs = n / 2;
    float *const sums = work, *const differences = work + n - pairs;
    for (int i = 0; i < pairs; ++i) {
        sums[i] = load(src + i) + load(src + n - 1 - i);
        differences[i] = load(src + i) - load(src + n - 1 - i);
    }
    if (n % 2) sums[pairs] = load(src + pairs);
    for (int k = 0; k < n; ++k) {
        const float sum = sumOfProducts(dct, k % 2 ? differences : sums, 1, k % 2 ? pairs : n - pairs, k, 2 * k);
        store(dst + k, sum * (k ? dct.scaleAc : dct.scaleDc));
    }
}

void inverseDirect(const Dct& dct, const float* src, float* dst, float* work) {
    const int n = dct.length, pairs = n / 2;
    for (int k = 0; k < n; ++k) work[k] = load(src + k) * (k ? dct.scaleAc : dct.scaleDc);
    for (int i = 0; i < n - pairs; ++i) {
        const int angle = 2 * i + 1;
        const float even = sumOfProducts(dct, work, 2, n - pairs, 0, 2 * angle);
        const float odd = i < pairs ? sumOfProducts(dct, work + 1, 2, pairs, angle, 2 * angle) : 0;
        store(dst + i, even + odd);
        store(dst + n - 1 - i, even - odd);
    }
}

// ---- Through the Fourier transform of the even values followed by the odd ones backwards. Its frequency k, turned by
// k quarter turns over the length, has the cosine frequencies k and length - k as its parts.

// Calls step(i) for every fourth pair of values; the last step may overlap the one before.
template <class Step> KRO_INLINE void forPairs(int64_t length, Step step) {
    forFrequencies(length / 2, [&](int64_t k, int64_t) KRO_INLINE_LAMBDA { step(k - 1); });
}

// In Perm order only odd lengths lack the second place.
Interleaved<float> frequenciesOf(float* perm, int64_t length) {
    return {(float*)(uintptr_t(perm) - length % 2 * sizeof(float))};
}

// The value's conjugate times the factor. Being a reflection, it serves both directions.
KRO_INLINE Group reflected(Group value, Group factor) {
    return {value.re * factor.re + value.im * factor.im, value.re * factor.im - value.im * factor.re};
}

void forwardByDft(const Dct& dct, const float* src, float* dst, float* work) {
    const int64_t n = dct.length;
    float* const row = work + dct.dft->complex.spareFrom();
    forPairs(n, [&](int64_t i) KRO_INLINE_LAMBDA {
        const auto [evens, odds] = Interleaved{src}.read(i);
        evens.store(row + i);
        backwards(odds).store(row + n - 4 - i);
    });
    if (n % 2) row[n / 2] = load(src + n - 1);

    dct.dft->run(Direction::forward, row, row, 1, work, Order::Perm);

    store(dst, row[0] * dct.scaleDc);
    if (n % 2 == 0) store(dst + n / 2, row[1] * dct.scaleDc);
    const Groups factors = {dct.table};
    forFrequencies((n - 1) / 2, [&](int64_t k, int64_t place) KRO_INLINE_LAMBDA {
        const auto [front, back] = reflected(frequenciesOf(row, n).read(k), factors.read(place));
        front.store(dst + k);
        backwards(back).store(dst + n - k - 3);
    });
}

void inverseByDft(const Dct& dct, const float* src, float* dst, float* work) {
    const int64_t n = dct.length;
    float* const row = work + dct.dft->complex.spareFrom();
    row[0] = load(src) * dct.scaleDc;
    if (n % 2 == 0) row[1] = load(src + n / 2) * dct.scaleDc;
    const Groups factors = {dct.table};
    forFrequencies((n - 1) / 2, [&](int64_t k, int64_t place) KRO_INLINE_LAMBDA {
        const Four front = Four::load(src + k), back = backwards(Four::load(src + n - k - 3));
        frequenciesOf(row, n).write(k, 4, reflected({front, back}, factors.read(place)));
    });

    dct.dft->run(Direction::inverse, row, row, 1, work, Order::Perm);

    forPairs(n, [&](int64_t i) KRO_INLINE_LAMBDA {
        Interleaved{dst}.write(i, 4, {Four::load(row + i), backwards(Four::load(row + n - 4 - i))});
    });
    if (n % 2) store(dst + n - 1, row[n / 2]);
}

}  // namespace

Dct Dct::build(Cursor& memory, int length, Direction direction, void* scratch) {
    Dct dct = {length, direction, 0, 0, nullptr, nullptr};
    if (isFixed(length)) return dct;
    const double ofAc = krosSqrtOne(2) / krosSqrtOne(length);
    dct.scaleDc = float(1 / krosSqrtOne(length));
    dct.scaleAc = float(ofAc);
    const int64_t turn = 4 * int64_t(length);
    if (isShort(length) && isOneOf(methodFor(length), Method::small, Method::direct)) {
        float* const cosines = memory.take<float>(turn, alignof(float));
        for (int i = 0; i < turn; ++i) cosines[i] = rootOfUnity(i, turn).re;
        dct.table = cosines;
        return dct;
    }
    // The inverse Fourier transform counts every frequency twice.
    const double gain = direction == Direction::forward ? ofAc : ofAc / 2;
    dct.table =
        tableOfFrequencies(memory, (length - 1) / 2, [&](int64_t k) { return rootOfUnity(turn - k, turn, gain); });
    void* const place = memory.take<RealDft>(1, alignof(RealDft));
    dct.dft = new (place) RealDft(RealDft::build(memory, length, scratch));
    return dct;
}

void Dct::run(const float* src, float* dst, float* work) const {
    const bool isForward = direction == Direction::forward;
    if (isFixed(length)) return runFixed(*this, src, dst);
    if (!dft) return (isForward ? forwardDirect : inverseDirect)(*this, src, dst, work);
    alignas(64) float workOfShort[3 * longestShort];  // a complex row and a real one
    (isForward ? forwardByDft : inverseByDft)(*this, src, dst, isShort(length) ? workOfShort : work);
}

}  // namespace q6::transforms
