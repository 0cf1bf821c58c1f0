// atan2(y, x): a polynomial in the smaller magnitude over the greater one, turned into the right octant.
#include <cmath>

#include "kernels/row/vector_math/map_function.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6 {
namespace {

using vectorMath::polynomial;

struct Arctangent {
    using Values = Lanes<float, 16>;
    static constexpr int sources = 2, results = 1;

    // From the angle of (|x|, |y|) to that of (x, y).
    template <class Values> KRO_INLINE static Values turned(Values angle, Values y, Values x) {
        const Values pi = bitsAs<float>(bitsAs<int32_t>(x) >> 31) & 0x1.921fb6p+1f;
        return ((angle ^ (x & -0.0f)) + pi) | (y & -0.0f);
    }

    template <class Values> KRO_INLINE static Values ofRatio(Values r) {  // from -1 to 1
        const Values square = r * r, fourth = square * square;
        const Values even = polynomial(fourth, 1.0f, 0x1.996f3ep-3f, 0x1.b2c8e8p-4f, 0x1.578708p-5f, 0x1.64598p-9f);
        const Values odd = polynomial(fourth, -0x1.555492p-2f, -0x1.22c3fp-3f, -0x1.30ec52p-4f, -0x1.fe4c62p-7f);
        return r * (even + square * odd);
    }

    KRO_INLINE static void main(const Values* sources, Values* result) {
        const Values y = absolute(sources[0]), x = absolute(sources[1]);
        const auto isLow = y < x;
        const Values r = select(isLow, y, -x) / select(isLow, x, y);
        *result = turned(ofRatio(r) + (Values(halfPi) & bitsAs<float>(~isLow)), sources[0], sources[1]);
    }

    // Ordinary magnitudes lie from 2^-125 up to 2^123.
    KRO_INLINE static auto isSpecial(const Values* sources) {
        const auto offset = [](Values x) KRO_INLINE_LAMBDA {
            return bitsAs<int32_t>(bitsAs<uint32_t>(absolute(x)) - 0x81000000u);
        };
        return maximum(offset(sources[0]), offset(sources[1])) >= int32_t(0xFC000000);
    }
    KRO_INLINE static bool hasSpecial(const Values* sources) { return any(isSpecial(sources)); }

    KRO_INLINE static StatusCode finish(const Values* sources, Values* result) {
        const Values y = sources[0], x = sources[1];
        const auto hasZero = ((y == 0.0f) | (x == 0.0f)) & (y == y) & (x == x);
        const Values angle = Values(halfPi) & bitsAs<float>((y != 0.0f) & (x == 0.0f));
        *result = select(hasZero, turned(angle, y, x), *result);
        for (uint32_t others = signBits(isSpecial(sources) & ~hasZero); others; others &= others - 1) {
            const int i = __builtin_ctz(others);
            const float first = y.get(i), second = x.get(i);
            result->set(i, first != first ? first + first : float(std::atan2(double(first), double(second))));
        }
        return StatusOk;
    }

    static constexpr float halfPi = 0x1.921fb6p+0f;
};

// Integers need no special cases: (0, 0) counts as a low angle with the ratio 0. One pass would be a chain so long that
// the processor could not overlap its steps. Not inlined into the function that holds the scope.
[[gnu::noinline]] void anglesOfIntegers(const int16_t* ys, const int16_t* xs, float* dst, int64_t length) {
    using Integers = Lanes<int16_t, 8>;
    const auto magnitude = [](Integers value) KRO_INLINE_LAMBDA {
        return bitsAs<uint16_t>(absolute(value));
    };
    const auto ratio = [=](Integers y, Integers x) KRO_INLINE_LAMBDA {
        const auto larger = maximum(maximum(magnitude(y), magnitude(x)), Lanes<uint16_t, 8>(1));
        return toFloat(minimum(magnitude(y), magnitude(x))) / toFloat(larger);
    };
    const auto turn = [=](Lanes<float, 8> fromAxis, Integers y, Integers x) KRO_INLINE_LAMBDA {
        const auto withSignOf = [](Integers value) KRO_INLINE_LAMBDA {
            return bitsAs<float>(interleave(value, value));
        };
        const auto isSteep = withSignOf((magnitude(y) >= magnitude(x)) & (y != 0));
        const auto angle = (fromAxis ^ (isSteep & -0.0f)) + (isSteep & Arctangent::halfPi);
        return Arctangent::turned(angle, withSignOf(y), withSignOf(x));
    };
    mapRow<8>(ratio, length, dst, ys, xs);
    mapRow<8>([](auto r) KRO_INLINE_LAMBDA { return Arctangent::ofRatio(r); }, length, dst, dst);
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

StatusCode krosAtan2(const float* y, const float* x, float* dst, int64_t length) {
    return vectorMath::mapFunction<Arctangent>(length, {y, x}, {dst});
}

}  // namespace q6
