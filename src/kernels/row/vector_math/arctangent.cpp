// atan2(y, x): a polynomial in the smaller magnitude over the greater one, turned into the right octant.
#include "kernels/row/vector_math/map_function.h"
#include "kernels/row/vector_math/special_angle.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6 {
namespace {

using vectorMath::kernelOfTwo;
using vectorMath::polynomial;

// The processor's own, right to 11 bits. Its other bits differ from model to model.
template <int N> KRO_INLINE Lanes<float, N> estimatedReciprocal(Lanes<float, N> a) {
    return eachRegister<Lanes<float, N>>([&](int i) KRO_INLINE_LAMBDA { return _mm_rcp_ps((__m128)a.r[i]); });
}

// The highest accuracy: the angle is measured from the nearest of five directions, and all angles have two parts.
Lanes<float, 4> accurateAngle(Lanes<float, 4> signedY, Lanes<float, 4> signedX) {
    using Values = Lanes<float, 4>;
    // The work is done on magnitudes, in the first quadrant; the signs come back at the end.
    const Values y = absolute(signedY), x = absolute(signedX);
    Values over = y, under = x, centre(0.0f), centreTail(0.0f);
    const auto turn = [&](auto where, float cosine, float sine, float head, float tail) {
        // Turns (x, y) back by the direction (cosine, sine). That direction need not have length
        // 1, as only the quotient of over and under counts. Both are taken from the original y and
        // x, so a later turn replaces an earlier one.
        over = select(where, y * cosine - x * sine, over);
        under = select(where, y * sine + x * cosine, under);
        centre = select(where, Values(head), centre);
        centreTail = select(where, Values(tail), centreTail);
    };
    // The bounds must rise, since the last one that holds wins. For y = 3, x = 4 that is 0.72:
    // over = -1, under = 7, and the angle is pi/4 + atan(-1/7) = 0.6435.
    turn(y >= 0.375f * x, 1, 0.5f, 0x1.dac67p-2f, 0x1.586edp-28f);
    turn(y >= 0.72f * x, 1, 1, 0x1.921fbp-1f, 0x1.5110bp-23f);
    turn(y >= 1.75f * x, 1, 2, 0x1.1b6e2p+0f, -0x1.b451p-22f);
    turn(y > 2.6875f * x, 0, 1, 0x1.921fbp+0f, 0x1.5110bp-22f);

    // With e as the error of the estimate, (1 + e)(1 + e^2) is the start of the series of 1 / (1 -
    // e). What remains is about e^4, near 2^-44 for 11 right bits, so the differences between
    // processors all but vanish.
    const auto estimate = widen<double>(estimatedReciprocal(under)), error = 1.0 - widen<double>(under) * estimate;
    const auto quotient = widen<double>(over) * ((estimate + estimate * error) * (1.0 + error * error));
    // The quotient is kept as a rounded float and the remainder that the rounding lost.
    const Values r = toFloat(quotient), rTail = toFloat(quotient - widen<double>(r)), square = r * r,
                 fourth = square * square;
    const Values p = polynomial(fourth, -0x1.5554d8p-2f, -0x1.1e9c9cp-3f) +
                     square * polynomial(fourth, 0x1.995476p-3f, 0x1.5c2652p-4f);

    constexpr float piHead = 0x1.921fcp+1f, piTail = -0x1.5777a6p-20f;
    const auto isLeft = signedX < 0.0f;
    // The small terms are added up first and the centre last, so that their low bits survive. On
    // the left side the tail of pi is included here, negated, because the angle is then subtracted
    // from piHead.
    const Values small = ((bitsAs<float>(isLeft) & -piTail) + (rTail + centreTail)) + square * p * r;
    const Values angle = centre + (r + small);
    return select(isLeft, piHead - angle, angle) | (signedY & -0.0f);
}

// One kernel for mapRows and kernelOfTwo: main computes as if all pairs were ordinary, hasSpecial
// finds out whether some are not, and finish replaces the results of those.
template <VecMathAccuracy accuracy> struct Arctangent {
    using Values = Lanes<float, accuracy == HA ? 4 : 16>;
    static constexpr int sources = 2, results = 1;

    // From the angle of (|x|, |y|) to that of (x, y).
    template <class Values> KRO_INLINE static Values turned(Values angle, Values y, Values x) {
        // The shift spreads the sign bit of x over the lane, so that -0 also counts as left and
        // receives pi.
        const Values pi = bitsAs<float>(bitsAs<int32_t>(x) >> 31) & 0x1.921fb6p+1f;
        // On the left this is pi - angle. The sum is not negative for an angle from 0 to pi/2, so
        // the sign of y can simply be set: (-1, 1) goes from pi/4 to 3pi/4.
        return ((angle ^ (x & -0.0f)) + pi) | (y & -0.0f);
    }

    template <class Values> KRO_INLINE static Values ofRatio(Values r) {  // from -1 to 1
        const Values square = r * r, fourth = square * square;
        // Even and odd powers of the square are evaluated side by side, which shortens the chain
        // of dependent steps.
        const Values even = polynomial(fourth, 1.0f, 0x1.996f3ep-3f, 0x1.b2c8e8p-4f, 0x1.578708p-5f, 0x1.64598p-9f);
        const Values odd = polynomial(fourth, -0x1.555492p-2f, -0x1.22c3fp-3f, -0x1.30ec52p-4f, -0x1.fe4c62p-7f);
        return r * (even + square * odd);
    }

    // The arctangent of a quotient from -1 to 1.
    KRO_INLINE static Values ofQuotient(Values over, Values under) {
        if constexpr (accuracy == EP) {
            // One Newton step squares the relative error of the estimate, from about 2^-11 to
            // 2^-22.
            const Values estimate = estimatedReciprocal(under), r = over * (estimate * (2.0f - under * estimate));
            const Values square = r * r, fourth = square * square;
            return r * (polynomial(fourth, 0x1.ffe28ap-1f, 0x1.3c9036p-3f) +
                        square * polynomial(fourth, -0x1.4d5146p-2f, -0x1.64904p-5f));
        } else {
            return ofRatio(over / under);
        }
    }

    KRO_INLINE static void main(const Values* sources, Values* result) {
        if constexpr (accuracy == HA) {
            *result = accurateAngle(sources[0], sources[1]);
        } else {
            const Values y = absolute(sources[0]), x = absolute(sources[1]);
            const auto isLow = y < x;
            // A steep angle is pi/2 + atan(-x / y), which keeps the quotient within -1 to 1. For y
            // = 2, x = 1: 1.5708 - 0.4636 = 1.1071.
            const Values angle = ofQuotient(select(isLow, y, -x), select(isLow, x, y));
            *result = turned(angle + (Values(halfPi) & bitsAs<float>(~isLow)), sources[0], sources[1]);
        }
    }

    // Ordinary magnitudes lie from 2^-125, for the highest accuracy 2^-124, up to 2^123.
    static constexpr uint32_t least = accuracy == HA ? 0x01800000 : 0x01000000, beyond = 0x7D000000,
                              signBit = 0x80000000;
    KRO_INLINE static auto isSpecial(const Values* sources) {
        const auto offset = [](Values x) KRO_INLINE_LAMBDA {
            // Subtracting least makes smaller magnitudes wrap to huge unsigned values; the shift
            // by signBit lets a signed comparison order them. One test thus finds zeros, tiny and
            // huge values, infinities and NaNs.
            return bitsAs<int32_t>(bitsAs<uint32_t>(absolute(x)) - (least + signBit));
        };
        return maximum(offset(sources[0]), offset(sources[1])) >= int32_t(beyond - least + signBit);
    }
    KRO_INLINE static bool hasSpecial(const Values* sources) { return any(isSpecial(sources)); }

    KRO_INLINE static StatusCode finish(const Values* sources, Values* result) {
        const Values y = sources[0], x = sources[1];
        // Pairs with a zero and no NaN are settled for all lanes at once: the angle is pi/2 if
        // only x is zero, otherwise 0, then turned by the signs. (0, -0) gives pi.
        const auto hasZero = ((y == 0.0f) | (x == 0.0f)) & (y == y) & (x == x);
        const Values angle = Values(halfPi) & bitsAs<float>((y != 0.0f) & (x == 0.0f));
        *result = select(hasZero, turned(angle, y, x), *result);
        // Each round takes the lowest set bit and clears it, so only the remaining special lanes
        // pay for the scalar function.
        for (uint32_t others = signBits(isSpecial(sources) & ~hasZero); others; others &= others - 1) {
            const int i = __builtin_ctz(others);
            result->set(i, vectorMath::angleOfAny(y.get(i), x.get(i)));
        }
        return StatusOk;
    }

    static constexpr float halfPi = 0x1.921fb6p+0f;
};

// ---- The usual accuracy in short passes: one pass is a chain so long that the processor cannot overlap its steps.
// The functions that compute are not inlined into those that hold the scope.

using Plain = Arctangent<LA>;

// The smaller magnitude over the greater one, with a minus sign where that of y is not the smaller. (0, 0) gives +0.
// False if a pair is special, other than by a zero.
[[gnu::noinline]] bool signedRatios(const float* ys, const float* xs, float* dst, int64_t length) {
    using Magnitudes = Lanes<uint32_t, 4>;  // as bits, which are in the order of the values
    Magnitudes belowLeast(UINT32_MAX), greatest(0);
    const auto ratio = [&](Lanes<float, 4> signedY, Lanes<float, 4> signedX) KRO_INLINE_LAMBDA {
        const Magnitudes y = bitsAs<uint32_t>(absolute(signedY)), x = bitsAs<uint32_t>(absolute(signedX));
        // The lower bound for the divisor turns 0 / 0 into 0 / least, which is 0.
        const Magnitudes smaller = minimum(y, x), larger = maximum(maximum(y, x), Magnitudes(Plain::least));
        belowLeast = minimum(belowLeast, smaller - 1);  // zero wraps, and does not count
        greatest = maximum(greatest, larger);
        const auto isLow = bitsAs<int32_t>(maximum(x, Magnitudes(1))) > bitsAs<int32_t>(y);
        // The sign bit carries the choice of octant to turnAngles. It survives even in a ratio of
        // -0, as for x = 0, because ofRatio multiplies r by a positive factor.
        return bitsAs<float>(smaller) / bitsAs<float>(larger) | (bitsAs<float>(~isLow) & -0.0f);
    };
    mapRow<4>(ratio, length, dst, ys, xs);
    // A smaller magnitude from 1 to least - 1, as bits, fails the first test; a huge one, an
    // infinity or a NaN fails the second.
    return !any((belowLeast < Plain::least - 1) | (greatest >= Plain::beyond));
}

[[gnu::noinline]] void anglesOfRatios(float* row, int64_t length) {
    mapRow<8>([](auto r) KRO_INLINE_LAMBDA { return Plain::ofRatio(r); }, length, row, row);
}

[[gnu::noinline]] void turnAngles(const float* fromAxis, const float* ys, const float* xs, float* dst, int64_t length) {
    const auto turn = [](auto angle, auto y, auto x) KRO_INLINE_LAMBDA {
        // Spreads the sign bit left by signedRatios into a mask that selects pi/2.
        const auto isSteep = bitsAs<float>(bitsAs<int32_t>(angle) >> 31);
        return Plain::turned(angle + (isSteep & Plain::halfPi), y, x);
    };
    mapRow<4>(turn, length, dst, fromAxis, ys, xs);
}

StatusCode plainKernel(const float* y, const float* x, float* dst, int64_t length) {
    if (length < 1) return StatusBadSize;
    if (anyNull(y, x, dst)) return StatusNullPointer;
    const PlainFloatScope scope;
    constexpr int64_t block = 256;
    // The ratios go to a buffer and not to dst, because y and x are read again for their signs, or
    // for the whole block if a pair is special.
    alignas(16) float fromAxis[block];
    for (int64_t i = 0; i < length; i += block) {
        const int64_t count = std::min(block, length - i);
        if (signedRatios(y + i, x + i, fromAxis, count)) {
            anglesOfRatios(fromAxis, count);
            turnAngles(fromAxis, y + i, x + i, dst + i, count);
        } else {
            // One special pair sends its whole block through the kernel that can mend single
            // lanes.
            vectorMath::mapRows<Plain, float, 2, 1>(count, {y + i, x + i}, {dst + i});
        }
    }
    return StatusOk;
}

// Integers need no special cases: (0, 0) counts as a low angle with the ratio 0.
[[gnu::noinline]] void anglesOfIntegers(const int16_t* ys, const int16_t* xs, float* dst, int64_t length) {
    using Integers = Lanes<int16_t, 8>;
    const auto magnitude = [](Integers value) KRO_INLINE_LAMBDA {
        // Read as unsigned, the magnitude of -32768 is 32768, which int16_t cannot hold.
        return bitsAs<uint16_t>(absolute(value));
    };
    const auto ratio = [=](Integers y, Integers x) KRO_INLINE_LAMBDA {
        const auto larger = maximum(maximum(magnitude(y), magnitude(x)), Lanes<uint16_t, 8>(1));
        return toFloat(minimum(magnitude(y), magnitude(x))) / toFloat(larger);
    };
    const auto turn = [=](Lanes<float, 8> fromAxis, Integers y, Integers x) KRO_INLINE_LAMBDA {
        const auto withSignOf = [](Integers value) KRO_INLINE_LAMBDA {
            // Doubling each 16-bit value puts its sign bit on top of a 32-bit lane and widens a
            // mask of 0xFFFF to 0xFFFFFFFF. The results serve only as signs and masks, not as
            // numbers.
            return bitsAs<float>(interleave(value, value));
        };
        const auto isSteep = withSignOf((magnitude(y) >= magnitude(x)) & (y != 0));
        // The ratio has no sign here, so a steep angle is negated before pi/2 is added. For y = 2,
        // x = -1: 0.4636 becomes 1.1071, and turned makes it 2.0344.
        const auto angle = (fromAxis ^ (isSteep & -0.0f)) + (isSteep & Plain::halfPi);
        return Plain::turned(angle, withSignOf(y), withSignOf(x));
    };
    // The ratios and angles pass through dst while ys and xs are still needed by the last pass, so
    // dst must not overlap them.
    mapRow<8>(ratio, length, dst, ys, xs);
    anglesOfRatios(dst, length);
    mapRow<8>(turn, length, dst, dst, ys, xs);
}

}  // namespace

StatusCode krosAtan2(const int16_t* y, const int16_t* x, float* dst, int64_t length) {
    if (length < 1) return StatusBadSize;
    if (anyNull(y, x, dst)) return StatusNullPointer;
    const PlainFloatScope scope;
    anglesOfIntegers(y, x, dst, length);
    return StatusOk;
}

// The order must be that of VecMathAccuracy: LA, HA, EP. Constant initialization makes the table
// usable from other static initializers.
constinit const AccuracyTable<const float*, const float*, float*> atan2ByAccuracy = {
    plainKernel, kernelOfTwo<Arctangent<HA>>, kernelOfTwo<Arctangent<EP>>};

StatusCode krosAtan2(const float* y, const float* x, float* dst, int64_t length) {
    return atan2ByAccuracy[LA](y, x, dst, length);
}

}  // namespace q6
