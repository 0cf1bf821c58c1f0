// ln x = k ln 2 + ln m with x = 2^k m and m near 1: a polynomial in m - 1.
#include "kernels/row/one_value.h"
#include "kernels/row/vector_math/map_function.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6 {
namespace {

using vectorMath::kernel;
using vectorMath::polynomial;

template <VecMathAccuracy accuracy> struct Logarithm {
    static constexpr int sources = 1, results = 1;
    using Values = Lanes<float, 16>;

    static constexpr uint32_t twoThirds = 0x3F2AAAAB;  // m lies between 2/3 and 4/3
    KRO_INLINE static auto exponent(Values x) { return bitsAs<int32_t>(bitsAs<uint32_t>(x) - twoThirds) >> 23; }

    KRO_INLINE static Values tail(Values r) {  // ln(1 + r) is r + tail r^2
        if constexpr (accuracy == HA)
            return polynomial(r, -0.5f, 0x1.555506p-2f, -0x1.fffefp-3f, 0x1.99d028p-3f, -0x1.559dccp-3f, 0x1.1ed718p-3f,
                              -0x1.f3113cp-4f, 0x1.1e66bap-3f, -0x1.08059p-3f);
        else if constexpr (accuracy == LA)
            return polynomial(r, -0.5f, 0x1.555dcep-2f, -0x1.000c3ap-2f, 0x1.95f702p-3f, -0x1.5126bp-3f, 0x1.5b70d6p-3f,
                              -0x1.36d444p-3f);
        else return polynomial(r, -0.5f, 0x1.54e2cp-2f, -0x1.11d1fcp-2f, 0x1.c25266p-3f);
    }

    KRO_INLINE static void main(const Values* x, Values* y) {
        const Values k = toFloat(exponent(*x));
        const Values r = bitsAs<float>(((bitsAs<uint32_t>(*x) - twoThirds) & 0x007FFFFF) + twoThirds) - 1.0f;
        const Values ofM = r + tail(r) * r * r;
        if constexpr (accuracy == HA) *y = (ofM + k * 0x1.7f7d1cp-20f) + k * 0x1.62e4p-1f;
        else *y = ofM + k * 0x1.62e43p-1f;
    }

    // All but positive normal numbers. Their exponents lie outside -125 to 126, as those of very few others do, and
    // that is seen quickly: as bytes, moved to 0 to 251.
    KRO_INLINE static auto isSpecial(Values x) {
        return bitsAs<int32_t>(bitsAs<uint32_t>(x) + 0x00800000u) < 0x01000000;
    }
    KRO_INLINE static bool hasSpecial(const Values* x) {
        return any(subtractSaturated(bitsAs<uint8_t>(saturate<int8_t>(exponent(*x))) + 125, Lanes<uint8_t, 16>(251)));
    }

    KRO_INLINE static StatusCode finish(const Values* given, Values* y) {
        const Values x = *given;
        constexpr float infinity = std::numeric_limits<float>::infinity();
        const auto isZero = x == 0.0f, isNegative = x < 0.0f;
        Values result = select(isZero, Values(-infinity), x + x);  // infinity and NaN stay
        result = select(isNegative, Values(-std::numeric_limits<float>::quiet_NaN()), result);
        *y = select(isSpecial(x), result, *y);

        const uint32_t zeros = signBits(isZero), negatives = signBits(isNegative);
        uint32_t subnormals = signBits((x > 0.0f) & (x < std::numeric_limits<float>::min()));
        for (; subnormals; subnormals &= subnormals - 1) {
            const int i = __builtin_ctz(subnormals);
            y->set(i, float(krosLogOne(x.get(i))));
        }
        return zeros > negatives ? WarningSingularity : negatives ? WarningDomain : StatusOk;
    }
};

StatusCode asLnWarning(StatusCode status) {
    if (status == WarningSingularity) return WarningLnZero;
    return status == WarningDomain ? WarningLnNegative : status;
}

}  // namespace

constinit const AccuracyTable<const float*, float*> lnByAccuracy = {kernel<Logarithm<LA>>, kernel<Logarithm<HA>>,
                                                                    kernel<Logarithm<EP>>};

StatusCode krosLn(const float* src, float* dst, int64_t length) {
    if (!src || !dst) return StatusNullPointer;
    return asLnWarning(lnByAccuracy[LA](src, dst, length));
}
StatusCode logarithmsOfRegion(Rows<const float> src, Rows<float> dst, Size2DL size) {
    return asLnWarning(vectorMath::mapRegion<Logarithm<LA>>(src, dst, size));
}

}  // namespace q6
