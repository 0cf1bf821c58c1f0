// How the linear filter's exact integer sums become pixels. Callers see which way is taken, since the ways round apart.
#pragma once

#include "filters/linear/record.h"
#include "simd/lanes.h"

namespace q6 {

enum class SumRule {
    scaled,            // times the single-precision reciprocal, rounded as the unit is set
    scaledWithOffset,  // likewise, and the offset is added before rounding
    shifted,           // by a power of two: to nearest, halves to even, or as the mode says
    corrected,         // the single-precision quotient, corrected by one where it is too low
    exact              // the true quotient, rounded as the mode says
};

template <class T> struct SumRounding {
    SumRule rule;
    unsigned control;  // what the SSE unit's rounding is to be set to meanwhile
    int mode;          // RoundZero, RoundNear or RoundFinancial
    int shift, offset;
    float scale, lift;
    double divisor;

    SumRounding(const FilterBorderRecord& spec, Size2DL size, int channels);
    SumRounding(const FilterBorderRecord& twin, int roundMode);              // where it stands for float taps
    bool isPlain() const { return rule == SumRule::scaled && offset == 0; }  // then toPixels() is all there is to it
    bool isWhole() const {  // small sums get their true quotient, rounded as the mode says, and no offset
        return offset == 0 && (rule == SumRule::corrected ? mode != RoundNear || int64_t(divisor) % 2 == 0
                                                          : rule == SumRule::shifted && mode != RoundNear);
    }

    // count: a multiple of 16. Sums that 32 bits do not hold always get the true quotient.
    void convert(const int32_t* sums, int64_t count, T* pixels) const;
    void convert(const double* sums, int64_t count, T* pixels) const;

private:
    void divide(const double* sums, T* pixels) const;  // 16 of them, by the exact rule
};

// For sums below 2^31 - 64.
template <class T, int N> KRO_INLINE Lanes<T, N> toPixels(Lanes<int32_t, N> sums, float scale) {
    return saturate<T>(roundToInt(toFloat(sums) * scale));
}

}  // namespace q6
