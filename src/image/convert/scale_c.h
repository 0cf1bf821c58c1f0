// Linear scaling: dst = src * mVal + aVal. The functions are spread over two files, since all pairs of types are many.
#pragma once

#include <kro/convert.h>

#include <algorithm>
#include <bit>
#include <cfloat>
#include <cmath>

#include "frame/export.h"
#include "frame/rounding.h"
#include "frame/steps.h"
#include "image/convert/convert.h"
#include "image/convert/convert_rounded.h"
#include "image/convert/convert_scaled.h"
#include "image/layout/copy.h"

namespace q6 {

// Where integer results end. No float lies between this one and 2^31.
template <class Real, class To> inline constexpr Real highest = Real(std::numeric_limits<To>::max());
template <> inline constexpr float highest<float, int32_t> = 0x1.fffffep30f;

// True for whole numbers of 32nds below the limit. With such constants bytes are scaled in 16-bit integers.
inline bool isIn32nds(double value, double limit) {
    return std::isless(std::fabs(value), limit) && value * 32 == double(int(value * 32));
}

// Whether results from sources of up to 16 bits do so, with room for every rounding on the way.
inline bool staysWithin32Bits(double mVal, double aVal) {
    return std::isless(std::fabs(mVal) * 0x1p16 + std::fabs(aVal), 0x1.fp30);
}

// Runs `scaled`, which gives lanes of Real, and stores its results as integers. Limiting them to 32 bits takes time,
// and is left out where it is known, or turns out, not to be needed.
template <class Real, class From, class To, class Scaled>
KRO_INLINE void mapToIntegers(Scaled scaled, Rows<const From> src, Rows<To> dst, Size2DL size, double mVal,
                              double aVal) {
    constexpr int step = 16 / std::min(sizeof(From), sizeof(To));
    const auto quick = [=](auto x) KRO_INLINE_LAMBDA {
        return saturate<To>(roundToInt(scaled(x)));
    };
    const auto careful = [=](auto x) KRO_INLINE_LAMBDA {  // NaN becomes the lowest integer
        const auto value = scaled(x);
        return saturate<To>(roundToInt(minimum(decltype(value)(highest<Real, To>), value)));
    };
    if constexpr (sizeof(From) <= 2) {
        if (staysWithin32Bits(mVal, aVal)) mapImage<step, C1>(quick, size, dst, src);
        else mapImage<step, C1>(Long(careful), size, dst, src);
    } else if constexpr (std::is_same_v<Real, float>) {
        mapFloatRows<step>(quick, careful, size, dst, src);
    } else {
        mapImage<step, C1>(careful, size, dst, src);
    }
}

// Bytes times 32nds below 8 fit in 16 bits, and those are the last ones of the floats from 2^18 on, which count 32nds.
// Below the right upper half the products therefore are such floats, and nothing needs to be converted.
KRO_INLINE auto bytesScaledByBits(double mVal, double aVal) {
    static constexpr float start = 0x1p18f;
    return [m = uint16_t(mVal * 32), rest = float(aVal) - start](auto x) KRO_INLINE_LAMBDA {
        constexpr uint16_t upperHalf = std::bit_cast<uint32_t>(start) >> 16;
        const auto products = widen<uint16_t>(x) * m;
        return bitsAs<float>(join(products, decltype(products)(upperHalf))) + rest;
    };
}

// Real is float in the fast form and double in the accurate one. Every rounding is in the caller's mode.
template <class Real, class From, class To>
[[gnu::noinline]] void scale(Rows<const From> src, Rows<To> dst, Size2DL size, double mVal, double aVal) {
    const auto run = [=](auto scaled) KRO_INLINE_LAMBDA {
        constexpr int step = 16 / std::min(sizeof(From), sizeof(To));
        if constexpr (std::is_integral_v<To>) mapToIntegers<Real>(scaled, src, dst, size, mVal, aVal);
        else mapImage<step, C1>([=](auto x) KRO_INLINE_LAMBDA { return convertTo<To>(scaled(x)); }, size, dst, src);
    };
    const Real m = Real(mVal), a = Real(aVal);
    if constexpr (std::is_same_v<Real, float> && std::is_unsigned_v<From>) {
        // Zero need not be added where no product is a negative zero or a denormal.
        if (std::bit_cast<uint32_t>(a) == 0 && std::isgreaterequal(m, FLT_MIN)) {
            return run([=](auto x) KRO_INLINE_LAMBDA { return convertTo<float>(x) * m; });
        }
    }
    if constexpr (std::is_same_v<Real, float> && std::is_same_v<From, uint8_t> && std::is_floating_point_v<To>) {
        if (isIn32nds(mVal, 8) && isIn32nds(aVal, 1000) && mVal > 0) return run(bytesScaledByBits(mVal, aVal));
    }
    run([=](auto x) KRO_INLINE_LAMBDA { return convertTo<Real>(x) * m + a; });
}

// True when float arithmetic is exact for every value of a small source type, so that the accurate form may use it too:
// the constants are multiples of a unit of which the largest result has less than 2^24.
template <class From> [[gnu::noinline]] bool isExactInFloat(double mVal, double aVal) {
    if (sizeof(From) > 2) return false;
    const double largest = std::fabs(mVal) * (sizeof(From) == 1 ? 0x1p8 : 0x1p16) + std::fabs(aVal);
    if (!std::isless(largest, 0x1p31) || !std::isgreater(largest, 0x1p-31)) return false;
    constexpr uint64_t exponentBits = 0x7FF0000000000000;
    const double unit = std::bit_cast<double>(std::bit_cast<uint64_t>(largest) & exponentBits) * 0x1p-23;
    const auto isMultiple = [=](double x) {
        return x / unit == double(int64_t(x / unit));
    };
    return isMultiple(mVal) && isMultiple(aVal);
}

// Bytes to bytes without floats, in half the time. Returns false where the constants or the rounding mode forbid it.
[[gnu::noinline]] inline bool scaleBytes(Rows<const uint8_t> src, Rows<uint8_t> dst, Size2DL size, double mVal,
                                         double aVal) {
    if (!roundsToNearest()) return false;
    constexpr int largestFactor = 4, largestAddend = 1000;
    constexpr int almostHalf = 15;  // in 32nds; odd quotients add one more, so that halves go to the even neighbour
    static_assert(UINT8_MAX * largestFactor * 32 <= INT16_MAX && largestAddend * 32 + almostHalf <= INT16_MAX);
    if (!isIn32nds(mVal, largestFactor) || !isIn32nds(aVal, largestAddend)) return false;
    const auto scaled = [m = int16_t(mVal * 32), a = int16_t(aVal * 32 + almostHalf)](auto x) KRO_INLINE_LAMBDA {
        const auto sum = addSaturated(widen<int16_t>(x) * m, Lanes<int16_t, 16>(a));
        return saturate<uint8_t>(addSaturated(sum, (sum >> 5) & int16_t(1)) >> 5);
    };
    mapImage<16, C1>(scaled, size, dst, src);
    return true;
}

// Within DBL_EPSILON of 1 and 0, found without a trace in the floating-point environment, also for NaN.
inline bool isIdentity(double mVal, double aVal) {
    return std::isgreater(mVal, 1 - DBL_EPSILON) && std::isless(mVal, 1 + DBL_EPSILON) &&
           std::isless(std::fabs(aVal), DBL_EPSILON);
}

// Where the types are the same, scaling by one copies.
template <class T> StatusCode copy(const T* src, int srcStep, T* dst, int dstStep, Size2D size) {
    const StatusCode status = checkImages<anyStep>(src, srcStep, dst, dstStep, size);
    if (status == StatusOk) copyPixels<T>(wide(size), {dst, dstStep}, {src, srcStep});
    return status;
}

// convert is the function that a scaling by one stands for, with its own checks; pairs with 64f have none.
template <class From, class To, auto convert = nullptr>
StatusCode kroiScaleC(const From* src, int srcStep, To* dst, int dstStep, Size2D size, double mVal, double aVal,
                      int hint) {
    if constexpr (!std::is_null_pointer_v<decltype(convert)>) {
        if (isIdentity(mVal, aVal)) {
            if constexpr (std::is_invocable_v<decltype(convert), const From*, int, To*, int, Size2D>)
                return convert(src, srcStep, dst, dstStep, size);
            else if constexpr (std::is_invocable_v<decltype(convert), const From*, int, To*, int, Size2D, int>)
                return convert(src, srcStep, dst, dstStep, size, RoundNear);
            else return convert(src, srcStep, dst, dstStep, size, RoundNear, 0);
        }
    }
    const StatusCode status = checkImages(src, srcStep, dst, dstStep, size);
    if (status != StatusOk) return status;
    const Rows<const From> from = {src, stepTowardZero<From>(srcStep)};
    const Rows<To> to = {dst, stepTowardZero<To>(dstStep)};
    const auto run = [&] {
        if constexpr (std::is_same_v<From, uint8_t> && std::is_same_v<To, uint8_t>) {
            if (scaleBytes(from, to, wide(size), mVal, aVal)) return;
        }
        if constexpr (std::is_same_v<From, double> && std::is_same_v<To, double>)
            scale<double>(from, to, wide(size), mVal, aVal);
        else if (hint == HintAccurate && !isExactInFloat<From>(mVal, aVal))
            scale<double>(from, to, wide(size), mVal, aVal);
        else scale<float>(from, to, wide(size), mVal, aVal);
    };
    if constexpr (std::is_floating_point_v<To>) {
        run();
    } else {
        const QuietScope scope;
        run();
    }
    return StatusOk;
}

template <class T> StatusCode kroiScaleC(T* srcDst, int step, Size2D size, double mVal, double aVal, int hint) {
    if (std::is_integral_v<T> && isIdentity(mVal, aVal)) return StatusOk;
    if constexpr (std::is_same_v<T, double>)
        return kroiScaleC<T, T>(srcDst, step, srcDst, step, size, mVal, aVal, hint);
    else return kroiScaleC<T, T, copy<T>>(srcDst, step, srcDst, step, size, mVal, aVal, hint);
}

}  // namespace q6
