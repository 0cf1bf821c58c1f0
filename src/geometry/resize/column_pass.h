// The column pass: filtered rows become `count` elements of a destination row. Channels do not matter here.
//
//     columnPass<4>(dst.row(y), rows, y.weights + 4 * y, width * channels);
#pragma once

#include "geometry/resize/ring.h"
#include "geometry/resize/sums.h"
#include "kernels/row/copy.h"
#include "simd/few.h"
#include "simd/ranges.h"

namespace q6::resize {

// mix(values) makes one register of results from one register of every row. Registers are finished one after the
// other, since those of six rows would not fit side by side.
template <class T, class V, size_t taps, class Mix>
KRO_INLINE void mixRows(T* dst, std::array<const V*, taps> rows, int64_t count, Mix mix) {
    using Register = Lanes<V, 16 / sizeof(V)>;
    constexpr int step = sizeof(T) == 1 ? 16 : 8;
    const auto mixedAt = [&](int64_t x) KRO_INLINE_LAMBDA {
        return mix(arrayOf<taps>([&](int k) KRO_INLINE_LAMBDA { return Register::load(rows[k] + x); })).r[0];
    };
    const auto each = [&](int64_t x) KRO_INLINE_LAMBDA {
        const V mixed = mix(arrayOf<taps>([&](int k) KRO_INLINE_LAMBDA { return Register(rows[k][x]); })).get(0);
        store(dst + x, narrowed<T>(Lanes<V, step>(mixed)).get(0));
    };
    if constexpr (sizeof(T) == 1) {  // icons have many rows that are too short for a whole step
        const auto oneRegister = [&](int64_t x) KRO_INLINE_LAMBDA {
            const auto mixed = mixedAt(x);
            const auto repeated = eachRegister<Lanes<V, step>>([&](int) KRO_INLINE_LAMBDA { return mixed; });
            storeLow<Register::size>(dst + x, (__m128i)narrowed<T>(repeated).r[0]);
        };
        if (count < step) return inSteps<Register::size>(count, oneRegister, each);
    }
    const auto wholeStep = [&](int64_t x) KRO_INLINE_LAMBDA {
        const auto mixed =
            eachRegister<Lanes<V, step>>([&](int i) KRO_INLINE_LAMBDA { return mixedAt(x + i * Register::size); });
        narrowed<T>(mixed).store(dst + x);
    };
    inSteps<step>(count, wholeStep, each);
}

template <int taps, Zone zone = Zone::interior, class T>
[[gnu::noinline]] void columnPass(T* dst, const TapRows<taps, Real<T>>& rows, const Real<T>* weights, int64_t count) {
    using Register = Lanes<Real<T>, 16 / sizeof(Real<T>)>;
    const auto w = arrayOf<weightsFor(taps)>([&](int k) KRO_INLINE_LAMBDA { return Register(weights[k]); });
    mixRows(dst, rows, count, [&](const auto& values) KRO_INLINE_LAMBDA {
        if constexpr (taps == 2) return between(values[0], values[1], w[0]);
        else return sumDownColumn<zone>(arrayOf<taps>([&](int k) KRO_INLINE_LAMBDA { return values[k] * w[k]; }));
    });
}

}  // namespace q6::resize
