/*
 * Reduces rows to sums, dot products, norms and means by adding in several lanes at once and
 * folding the lanes in a fixed order. Most sums pass through a Pair, which keeps elements at even
 * and odd places apart; a row of complex numbers, read as twice as many parts, thus yields its
 * real and imaginary sums from the same code. Real sums add the two halves at the end. Regrouping
 * an addition or changing the size of a step changes the bits of the result.
 */
#include "kernels/row/sums.h"

#include <algorithm>

#include "frame/image.h"
#include "kernels/row/elements.h"
#include "kernels/row/fold.h"

namespace q6 {
namespace {

template <class T> struct Pair { T even, odd; };

// Four lanes to two, in the order in which all sums end.
Pair<float> fold(const Lanes<float, 4>& sum) { return {sum.r[0][0] + sum.r[0][2], sum.r[0][1] + sum.r[0][3]}; }

// Single precision: sixteen elements a step, then four, two and one.
Pair<float> sumBlock(const float* src, int64_t length) {
    // Each step starts at an even place, so even elements stay in even lanes down to the last one.
    // A length of 23 is taken as 16, 4, 2 and 1, with zeros in the unused lanes.
    Lanes<float, 16> sums(0.0f);
    int64_t i = 0;
    for (; i + 16 <= length; i += 16) sums = sums + Lanes<float, 16>::load(src + i);
    Lanes<float, 4> sum;
    sum.r[0] = (sums.r[0] + sums.r[2]) + (sums.r[1] + sums.r[3]);
    for (; i + 4 <= length; i += 4) sum = sum + Lanes<float, 4>::load(src + i);
    for (; i + 2 <= length; i += 2) sum = sum + loadPart<4>(src + i, 2, 0.0f);
    if (i < length) sum = sum + loadPart<4>(src + i, 1, 0.0f);
    return fold(sum);
}

Pair<double> sumFast(const float* src, int64_t length) {
    // The block is even, which keeps the parity of places across blocks. Single precision errors
    // grow only within a block, since the totals are doubles: 70000 elements make blocks of 32768,
    // 32768 and 4464.
    constexpr int64_t block = 32768;
    Pair<double> total = {0, 0};
    for (int64_t i = 0; i < length; i += block) {
        const Pair<float> sum = sumBlock(src + i, std::min(block, length - i));
        total.even += sum.even;
        total.odd += sum.odd;
    }
    return total;
}

Pair<double> sumAccurately(const float* src, int64_t length) {
    Lanes<double, 8> sums(0.0);
    int64_t i = 0;
    for (; i + 8 <= length; i += 8) sums = sums + widen<double>(Lanes<float, 8>::load(src + i));
    Lanes<double, 4> sum;
    // Eight lanes become four, 0 + 4, 1 + 5, 2 + 6 and 3 + 7, before the shorter steps join in.
    sum.r[0] = sums.r[0] + sums.r[2];
    sum.r[1] = sums.r[1] + sums.r[3];
    for (; i + 4 <= length; i += 4) sum = sum + widen<double>(Lanes<float, 4>::load(src + i));
    for (; i + 2 <= length; i += 2) sum = sum + widen<double>(loadPart<4>(src + i, 2, 0.0f));
    if (i < length) sum = sum + widen<double>(loadPart<4>(src + i, 1, 0.0f));
    const auto both = sum.r[0] + sum.r[1];
    return {both[0], both[1]};
}

Pair<double> sumByTurns(const float* src, int64_t length, HintAlgorithm hint) {
    // A hint other than HintFast takes the accurate way.
    return hint == HintFast ? sumFast(src, length) : sumAccurately(src, length);
}

template <class T> Complex64f sumOfParts(const T* parts, int64_t length) {  // those at even and at odd places
    // Sums of 16-bit integers stay exact while they are within 2^53, which takes at least 2^38
    // elements in a lane.
    Lanes<double, 8> sums(0.0);
    foldRow<8>([&](auto a) KRO_INLINE_LAMBDA { sums = sums + widen<double>(a); }, length, 0, parts);
    const auto both = foldLanes<2>(sums);
    return {both.get(0), both.get(1)};
}

template <class T> double sumOfAll(const T* src, int64_t length) {
    const auto [even, odd] = sumOfParts(src, length);
    return even + odd;
}

}  // namespace

StatusCode krosDotProd(const float* src1, const float* src2, int64_t length, float* dp) {
    if (anyNull(src1, src2, dp)) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    Lanes<float, 16> sums(0.0f);
    int64_t i = 0;
    for (; i + 16 <= length; i += 16) sums = sums + Lanes<float, 16>::load(src1 + i) * Lanes<float, 16>::load(src2 + i);
    // The rest goes straight into the first register, before the registers are added together.
    auto& first = sums.r[0];
    const auto product = [&](int64_t at) {
        return load(src1 + at) * load(src2 + at);
    };
    for (; i + 2 <= length; i += 2) {
        first[0] += product(i);
        first[1] += product(i + 1);
    }
    // The lane of an odd last product depends on the length. With 3 elements it joins lane 1,
    // giving (p1 + p2) + p0; with 17 it joins lane 0.
    const int laneOfLast = length < 16 ? 1 : 0;
    if (i < length) first[laneOfLast] += product(i);
    Lanes<float, 4> sum;
    sum.r[0] = (sums.r[0] + sums.r[1]) + (sums.r[2] + sums.r[3]);
    const Pair<float> total = fold(sum);
    *dp = total.odd + total.even;
    return StatusOk;
}

StatusCode krosNorm_L2(const float* src, int64_t length, float* norm) {
    if (anyNull(src, norm)) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    Lanes<float, 8> sums(0.0f);
    int64_t i = 0;
    for (; i + 8 <= length; i += 8) {
        const auto x = Lanes<float, 8>::load(src + i);
        sums = sums + x * x;
    }
    Lanes<float, 4> sum;
    // The rest is added to the first register alone; the second follows after the loop. Fewer than
    // 8 elements remain, so each count is used at most once.
    sum.r[0] = sums.r[0];
    for (const int count : {4, 2, 1}) {
        if (i + count > length) continue;
        const auto x = count == 4 ? Lanes<float, 4>::load(src + i) : loadPart<4>(src + i, count, 0.0f);
        sum = sum + x * x;
        i += count;
    }
    sum.r[0] = sum.r[0] + sums.r[1];
    const Pair<float> total = fold(sum);
    *norm = float(krosSqrtOne(double(total.odd + total.even)));
    return StatusOk;
}

StatusCode krosMean(const float* src, int64_t length, float* mean, HintAlgorithm hint) {
    if (anyNull(src, mean)) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    const auto [even, odd] = sumByTurns(src, length, hint);
    // The sum is narrowed to single precision before the division, which also shapes the result:
    // to nearest, 16777217 becomes 16777216 here.
    const float sum = float(even + odd);
    *mean = float(double(sum) / double(length));
    return StatusOk;
}

double krosSum(const double* src, int64_t length) { return sumOfAll(src, length); }
double krosSum(const int16_t* src, int64_t length) { return sumOfAll(src, length); }
// The length counts parts, two for each complex number, with the real ones at even places.
Complex64f krosSum(const Complex64f* src, int64_t length) { return sumOfParts((const double*)src, 2 * length); }
Complex64f krosSum(const Complex16s* src, int64_t length) { return sumOfParts((const int16_t*)src, 2 * length); }
Complex64f krosSum(const Complex32f* src, int64_t length, HintAlgorithm hint) {
    const auto [re, im] = sumByTurns((const float*)src, 2 * length, hint);
    return {re, im};
}

// From 1023 on the scale would be less than 2^-1022, the smallest normal double, so the result is
// 0 outright. A sum of 10 with factor 2 is 2.5, or 2 when rounding to nearest.
int32_t scaledSum(double sum, int factor) { return factor < 1023 ? roundedTo<int32_t>(sum * scaleOf(factor)) : 0; }
Complex32s scaledSum(Complex64f sum, int factor) { return {scaledSum(sum.re, factor), scaledSum(sum.im, factor)}; }

}  // namespace q6
