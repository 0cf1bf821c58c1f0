// The column passes of antialiasing.
#include "geometry/resize/antialiasing/passes.h"
#include "geometry/resize/column_pass.h"
#include "geometry/resize/whole_part.h"

namespace q6::resize {

namespace {

template <int taps, class T>
void plainPass(T* dst, const float* const* rows, const float* weights, int64_t first, int64_t end, int64_t, int64_t) {
    const auto parts = arrayOf<taps>([&](int k) { return rows[k] + first; });
    columnPass<taps>(dst + first, parts, taps == 2 ? weights + 1 : weights, end - first);
}

// sum(product) adds up the taps, of which product(k) gives one: several registers of it, or a single value.
// `terms` counts what was added along both axes, for sums that are truncated.
template <bool truncates, class T, class V, class Sum>
KRO_INLINE void mixManyRows(T* dst, const V* const* rows, const V* weights, int64_t first, int64_t end, Sum sum,
                            [[maybe_unused]] int64_t terms = 0) {
    constexpr int step = 64 / sizeof(V);
    using Values = Lanes<V, step>;
    const auto finished = [=](Values values) KRO_INLINE_LAMBDA {
        if constexpr (truncates && std::is_integral_v<T>)
            return saturate<T>(truncateToInt(beforeCut<T>(values, terms)));
        else return narrowed<T>(values);
    };
    inSteps<step>(
        end - first,
        [&](int64_t x) KRO_INLINE_LAMBDA {
            const auto product = [&](int64_t k) KRO_INLINE_LAMBDA {
                return Values::load(rows[k] + first + x) * weights[k];
            };
            finished(sum(product)).store(dst + first + x);
        },
        [&](int64_t x) KRO_INLINE_LAMBDA {
            const auto product = [&](int64_t k) KRO_INLINE_LAMBDA {
                return rows[k][first + x] * weights[k];
            };
            store(dst + first + x, finished(sum(product)).get(0));
        });
}

// Eight taps or more on the way to integers.
template <class T>
void passInFours(T* dst, const float* const* rows, const float* weights, int64_t first, int64_t end, int64_t taps,
                 int64_t) {
    mixManyRows<false>(dst, rows, weights, first, end,
                       [=](auto product) KRO_INLINE_LAMBDA { return sumInFours(taps, product); });
}

// The first of two weights is what the second leaves.
void blendDoubles(double* dst, const double* const* rows, const double* weights, int64_t first, int64_t end, int64_t,
                  int64_t rowTaps) {
    const double both[] = {1 - weights[1], weights[1]};
    frameColumnPass(dst, rows, both, first, end, 2, rowTaps);
}

}  // namespace

template <class T>
void frameColumnPass(T* dst, const Real<T>* const* rows, const Real<T>* weights, int64_t first, int64_t end,
                     int64_t taps, int64_t rowTaps) {
    const auto inTurn = [=](auto p) KRO_INLINE_LAMBDA {
        decltype(p(0)) sum = 0;
        for (int64_t k = 0; k < taps; k += 2) sum = (sum + p(k)) + p(k + 1);
        return sum;
    };
    mixManyRows<true>(dst, rows, weights, first, end, inTurn, taps + rowTaps);
}

template <class T> ColumnPass<T> columnPassFor(int64_t taps) {
    if constexpr (std::is_same_v<T, double>) {
        return taps == 2 ? blendDoubles : frameColumnPass<T>;
    } else {
        if (taps == 2) return plainPass<2, T>;
        if (taps == 4) return plainPass<4, T>;
        if (taps == 6) return plainPass<6, T>;
        if constexpr (std::is_integral_v<T>) {
            if (taps == 8) return plainPass<8, T>;
            if (taps == 10) return plainPass<10, T>;
            if (taps == 12) return plainPass<12, T>;
            return passInFours<T>;
        } else return frameColumnPass<T>;
    }
}

#define KRO_INSTANCE(T)                               \
    template ColumnPass<T> columnPassFor<T>(int64_t); \
    template void frameColumnPass(T*, const Real<T>* const*, const Real<T>*, int64_t, int64_t, int64_t, int64_t);
KRO_INSTANCE(uint8_t)
KRO_INSTANCE(uint16_t)
KRO_INSTANCE(int16_t)
KRO_INSTANCE(float)
KRO_INSTANCE(double)

}  // namespace q6::resize
