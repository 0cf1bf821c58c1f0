#include "filters/linear/rounding.h"
#include "frame/rounding.h"

#include <algorithm>
#include <cmath>

namespace q6 {
namespace {

template <int N> KRO_INLINE Lanes<double, N> rounded(Lanes<double, N> value, int mode) {
    if (mode == RoundNear) return roundWhole<_MM_FROUND_TO_NEAREST_INT>(value);
    const auto whole = roundWhole<_MM_FROUND_TO_ZERO>(value);
    if (mode == RoundZero) return whole;
    const auto isHalf = absolute(value - whole) >= 0.5;
    return select(isHalf, whole + select(value < 0.0, Lanes<double, N>(-1.0), Lanes<double, N>(1.0)), whole);
}

constexpr float largestFloatInInt = 2147483520.0f;

template <class T> constexpr int64_t lowest = std::numeric_limits<T>::min();
template <class T> constexpr int64_t highest = std::numeric_limits<T>::max();

}  // namespace

template <class T>
SumRounding<T>::SumRounding(const FilterBorderRecord& spec, Size2DL size, int channels)
    : rule(SumRule::exact),
      control(currentRounding()),
      mode(spec.roundMode & ~RoundAccurate),
      shift(spec.shift),
      offset(spec.offset),
      scale(spec.scale),
      lift(spec.lift),
      divisor(spec.divisor) {
    const int64_t width = spec.kernel.width, height = spec.kernel.height, row = size.width * channels;
    const bool accurate = spec.roundMode & RoundAccurate, bytes = sizeof(T) == 1;
    if (bytes && channels == 4 && spec.roundMode == RoundNear && spec.moderateTaps) {
        rule = offset ? SumRule::scaledWithOffset : SumRule::scaled;
        scale = 1.0f / float(spec.divisor);  // in the caller's rounding mode
        return;
    }

    const bool oneLine = height == 1 ? width > 1 : width == 1 && height > 2 && row >= 16;
    const int narrowest = channels == 1 ? 16 : channels == 3 ? 5 : 4;
    const bool isWide =
        height > 1 && width > 2 && size.width >= narrowest && spec.moderateTaps && (bytes || spec.magnitude <= 65534);
    const bool isPower = shift || spec.divisor == 1, isOdd = spec.divisor % 2 != 0;
    const unsigned callers = control;
    if (!oneLine && !isWide) {
        // The faster rules give small sums their true quotient, too.
        if (!bytes || offset || spec.divisor < 1 || spec.divisor > 4096 || spec.magnitude > 16384) return;
        control = _MM_ROUND_NEAREST;
        rule = isPower ? SumRule::shifted : SumRule::corrected;
    } else {
        if (!oneLine && mode != RoundFinancial) control = mode == RoundZero ? _MM_ROUND_TOWARD_ZERO : _MM_ROUND_NEAREST;
        if (accurate || (mode == RoundFinancial && !oneLine)) {
            divisor = float(spec.divisor);
            if (!bytes) return;
            rule = isPower && !oneLine ? SumRule::shifted : SumRule::corrected;
        } else if (shift) {
            mode = RoundNear;
            rule = SumRule::shifted;
        } else {
            rule = SumRule::scaled;
        }
    }
    // Where single precision is exact, it rounds to nearest just as well.
    if (mode != RoundNear) return;
    if (rule == SumRule::shifted && spec.magnitude < (1 << 24) / (bytes ? 255 : 32768)) {
        rule = SumRule::scaled;
        control = _MM_ROUND_NEAREST;
    }
    if (rule == SumRule::corrected && isOdd && spec.divisor > 0 && callers == _MM_ROUND_NEAREST) {
        rule = SumRule::scaled;  // there is nothing to correct
        scale = 1.0f / float(spec.divisor);
    }
}

template <class T>
SumRounding<T>::SumRounding(const FilterBorderRecord& twin, int roundMode)
    : rule(SumRule::scaled),
      control(roundMode == RoundZero ? _MM_ROUND_TOWARD_ZERO : _MM_ROUND_NEAREST),
      mode(roundMode),
      shift(twin.shift),
      offset(0),
      scale(twin.scale),
      lift(0),
      divisor(twin.divisor) {
    if (shift && mode == RoundFinancial) rule = SumRule::shifted;
}

template <class T> void SumRounding<T>::convert(const int32_t* sums, int64_t count, T* pixels) const {
    using Sums = Lanes<int32_t, 16>;
    // The offset is added to what would not leave the range of pixels with it.
    const auto limit = [](int64_t value) {
        return int32_t(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX));
    };
    const Sums least = limit(lowest<T> - offset), most = limit(highest<T> - offset);
    const auto each = [&](auto quotient) KRO_INLINE_LAMBDA {
        for (int64_t i = 0; i < count; i += 16)
            saturate<T>(minimum(maximum(quotient(Sums::load(sums + i)), least), most) + offset).store(pixels + i);
    };
    // Quotients are rounded alike on both sides of zero, so corrections are written for positive sums and divisors.
    const int32_t flip = divisor < 0 ? -1 : 0;
    const auto eachMagnitude = [&](auto quotient) KRO_INLINE_LAMBDA {
        each([&](Sums sum) KRO_INLINE_LAMBDA {
            const Sums negative = (sum >> 31) ^ flip;
            return (quotient(absolute(sum)) ^ negative) - negative;
        });
    };
    using Floats = Lanes<float, 16>;
    const auto limited = [](Floats value) KRO_INLINE_LAMBDA {
        return minimum(value, Floats(largestFloatInInt));
    };

    switch (rule) {
    case SumRule::scaled:
        return each([&](Sums sum) KRO_INLINE_LAMBDA { return roundToInt(limited(toFloat(sum) * scale)); });
    case SumRule::scaledWithOffset:
        for (int64_t i = 0; i < count; i += 16)
            saturate<T>(roundToInt(limited(toFloat(Sums::load(sums + i)) * scale + float(offset)))).store(pixels + i);
        return;
    case SumRule::shifted: {
        // Whole and rest apart, so that nothing can overflow. Negative sums show only under an offset, and are rounded
        // as the positive pixels that they become.
        const int32_t rest = int32_t((1u << shift) - 1), half = int32_t((1u << shift) / 2);
        const int32_t add = mode == RoundZero ? 0 : mode == RoundNear ? std::max(half - 1, 0) : half;
        const int32_t odd = mode == RoundNear && shift;
        return each([&](Sums sum) KRO_INLINE_LAMBDA {
            const Sums whole = sum >> shift;
            return whole + (((sum & rest) + add + (whole & odd)) >> shift);
        });
    }
    case SumRule::corrected: {
        const double positive = std::abs(divisor);
        const int32_t by = int32_t(std::min(positive, 2147483647.0)), half = by / 2;
        const float reciprocal = 1.0f / float(positive);
        const auto quotient = [=](Sums sum) KRO_INLINE_LAMBDA {
            return toFloat(sum) * reciprocal;
        };
        const auto correct = [&](auto isTooLow) KRO_INLINE_LAMBDA {  // isTooLow(rest, quotient)
            eachMagnitude([&](Sums sum) KRO_INLINE_LAMBDA {
                const Sums low = truncateToInt(limited(quotient(sum)));
                const auto product = bitsAs<uint32_t>(low) * uint32_t(by);  // may wrap
                return low - isTooLow(bitsAs<int32_t>(bitsAs<uint32_t>(sum) - product), low);
            });
        };
        if (mode == RoundZero) return correct([=](Sums rest, Sums) KRO_INLINE_LAMBDA { return rest == by; });
        if (by % 2 == 0 && mode == RoundNear)
            return correct([=](Sums rest, Sums low) KRO_INLINE_LAMBDA { return rest > half - (low & 1); });
        if (by % 2 == 0) return correct([=](Sums rest, Sums) KRO_INLINE_LAMBDA { return rest > half - 1; });
        if (mode == RoundNear)  // in the direction that the unit is set to
            return each([&](Sums sum) KRO_INLINE_LAMBDA { return roundToInt(limited(quotient((sum ^ flip) - flip))); });
        return eachMagnitude([&](Sums sum) KRO_INLINE_LAMBDA { return truncateToInt(limited(quotient(sum) + 0.5f)); });
    }
    case SumRule::exact:
        for (int64_t i = 0; i < count; i += 16) {
            double wide[16];
            widen<double>(Sums::load(sums + i)).store(wide);
            divide(wide, pixels + i);
        }
    }
}

template <class T> void SumRounding<T>::convert(const double* sums, int64_t count, T* pixels) const {
    for (int64_t i = 0; i < count; i += 16, sums += 16, pixels += 16) {
        T quotients[16];
        divide(sums, quotients);
        if (rule != SumRule::exact) {
            int32_t narrow[16];
            for (int j = 0; j < 16; ++j) narrow[j] = int32_t(std::clamp<double>(sums[j], -INT32_MAX, INT32_MAX));
            convert(narrow, 16, pixels);
            for (int j = 0; j < 16; ++j)
                if (narrow[j] == sums[j]) quotients[j] = pixels[j];
        }
        std::copy(quotients, quotients + 16, pixels);
    }
}

template <class T> void SumRounding<T>::divide(const double* sums, T* pixels) const {
    using Values = Lanes<double, 16>;
    Values sum = Values::load(sums);
    if constexpr (sizeof(T) == 1) {  // the offset belongs to the dividend, in single precision
        sum = roundWhole<_MM_FROUND_TO_ZERO>(widen<double>(toFloat(sum) + lift));
    }
    const Values quotient = minimum(maximum(rounded(sum / divisor, mode), Values(lowest<T>)), Values(highest<T>));
    saturate<T>(truncateToInt(quotient)).store(pixels);
}

template struct SumRounding<uint8_t>;
template struct SumRounding<int16_t>;

}  // namespace q6
