#include "kernels/row/vector_math/exponential.h"

#include "kernels/row/exact.h"
#include "kernels/row/vector_math/map_function.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6 {
namespace {

struct Exponential {
    using Values = Lanes<float, 16>;
    static constexpr int sources = 1, results = 1;

    KRO_INLINE static void main(const Values* x, Values* y) { *y = exponential(*x); }

    // Results that are no normal numbers, and a little more.
    static constexpr float ordinary = 0x1.5d589ep6f, largest = 0x1.62e42ep6f, smallest = -0x1.9fe368p6f;
    KRO_INLINE static auto isSpecial(Values x) {
        return bitsAs<int32_t>(absolute(x)) > __builtin_bit_cast(int32_t, ordinary);
    }
    KRO_INLINE static bool hasSpecial(const Values* x) { return any(isSpecial(*x)); }

    KRO_INLINE static StatusCode finish(const Values* given, Values* y) {
        const Values x = *given;
        const auto isLost = x < smallest;
        const auto [shifted, r] = vectorMath::reduceExponent(select(isLost, Values(0.0f), x));  // underflows are slow
        const Values tail =
            vectorMath::polynomial(r, 0x1.000002p0f, 0x1.fffd0ap-2f, 0x1.55538cp-3f, 0x1.57636cp-5f, 0x1.12a1dep-7f) *
            r;
        const Values power = 0x1.000002p0f + tail;
        // 2^k in two factors: k reaches 128, and subnormal results are rounded by the last multiplication alone.
        const auto isSmall = x < -ordinary;
        const Values first = bitsAs<float>((bitsAs<uint32_t>(shifted) << 23) +
                                           bitsAs<uint32_t>(select(isSmall, Values(0x1p60f), Values(0.5f))));
        Values result = power * first * select(isSmall, Values(0x1p-60f), Values(2.0f));

        constexpr float infinity = std::numeric_limits<float>::infinity();
        result = select(x > largest, Values(infinity), result);
        result = select(isLost, Values(0.0f), result);
        result = select(x != x, x + x, result);
        *y = select(isSpecial(x), result, *y);

        const uint32_t overflows = signBits((x > largest) & (x < infinity)),
                       underflows = signBits(isSmall & (x > -infinity));
        return overflows > underflows ? WarningOverflow : underflows ? WarningUnderflow : StatusOk;
    }
};

}  // namespace

namespace vectorMath {
constinit const std::array<double, 1024> powersOfTwoBy1024 =
    exact::table<1024>([](int i) { return exact::toDouble(exact::powerOfTwo(i, 1024)); });
}

StatusCode krosExp(const float* src, float* dst, int64_t length) {
    if (!src || !dst) return StatusNullPointer;
    return vectorMath::mapFunction<Exponential>(length, {src}, {dst});
}
StatusCode krosExp(Rows<const float> src, Rows<float> dst, Size2DL size) {
    return vectorMath::mapRegion<Exponential>(src, dst, size);
}

}  // namespace q6
