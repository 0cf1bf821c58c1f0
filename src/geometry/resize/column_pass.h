// The column pass: filtered rows become `count` elements of a destination row. Channels do not matter here.
//
//     columnPass<4>(dst.row(y), rows, y.weights + 4 * y, width * channels);
#pragma once

#include "geometry/resize/ring.h"
#include "geometry/resize/sums.h"
#include "kernels/row/copy.h"
#include "simd/ranges.h"

namespace q6::resize {

// mix(values) makes one register of results from one register of every row. Registers are finished one after the
// other, since those of six rows would not fit side by side.
template <class T, class V, size_t taps, class Mix>
KRO_INLINE void mixRows(T* dst, std::array<const V*, taps> rows, int64_t count, Mix mix) {
    using Register = Lanes<V, 16 / sizeof(V)>;
    constexpr int step = sizeof(T) == 1 ? 16 : 8;
    inSteps<step>(
        count,
        [&](int64_t x) KRO_INLINE_LAMBDA {
            narrowed<T>(eachRegister<Lanes<V, step>>([&](int i) KRO_INLINE_LAMBDA {
                const int64_t at = x + i * Register::size;
                return mix(arrayOf<taps>([&](int k) KRO_INLINE_LAMBDA { return Register::load(rows[k] + at); })).r[0];
            })).store(dst + x);
        },
        [&](int64_t x) KRO_INLINE_LAMBDA {
            const V mixed = mix(arrayOf<taps>([&](int k) KRO_INLINE_LAMBDA { return Register(rows[k][x]); })).get(0);
            store(dst + x, narrowed<T>(Lanes<V, step>(mixed)).get(0));
        });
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
