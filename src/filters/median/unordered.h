// NaN and -0: the floats among which it shows in what order minima and maxima are taken.
#pragma once

#include "kernels/row/copy.h"

namespace q6::median {

inline bool holdsUnordered(const float* row, int64_t length) {
    using Eight = Lanes<float, 8>;
    Lanes<int32_t, 8> nans = 0, lowest = 0;  // as an integer, -0 is the lowest of all
    const auto note = [&](Eight a, Eight b) KRO_INLINE_LAMBDA {
        const auto eitherIsNaN = [&](int i) KRO_INLINE_LAMBDA {
            return _mm_cmpunord_ps((__m128)a.r[i], (__m128)b.r[i]);
        };
        nans = nans | eachRegister<Lanes<int32_t, 8>>(eitherIsNaN);
        lowest = minimum(lowest, minimum(bitsAs<int32_t>(a), bitsAs<int32_t>(b)));
    };
    const auto noteSixteen = [&](int64_t i) KRO_INLINE_LAMBDA {
        note(keptInRegisters(Eight::load(row + i)), keptInRegisters(Eight::load(row + i + 8)));
    };
    inSteps<16>(length, noteSixteen, [&](int64_t i) KRO_INLINE_LAMBDA { note(load(row + i), 0.0f); });
    return any(nans | (lowest == INT32_MIN));
}

inline bool holdsUnordered(const double* row, int64_t length) {
    using Four = Lanes<double, 4>;
    Mask<double, 4> found = 0;
    const auto note = [&](Four values) KRO_INLINE_LAMBDA {
        found = found | (values != values) | (bitsAs<int64_t>(values) == INT64_MIN);
    };
    const auto noteFour = [&](int64_t i) KRO_INLINE_LAMBDA {
        note(Four::load(row + i));
    };
    inSteps<4>(length, noteFour, [&](int64_t i) KRO_INLINE_LAMBDA { note(load(row + i)); });
    return any(found);
}

}  // namespace q6::median
