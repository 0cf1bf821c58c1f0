// Dot products of columns: rows weighted with taps and added up.
#include <kro/arithmetic.h>

#include "frame/export.h"
#include "kernels/row/map.h"

namespace q6 {

// A source for mapRow whose elements are sums of columns.
//
// Callers compare bits: rows are added in threes, each three to the sum of those before, then the rest one by one.
template <int N, class T> struct ColumnSums {
    const T* const* rows;
    const T* taps;
    int count;

    template <class Load> KRO_INLINE Lanes<T, N> sum(Load loadFrom) const {
        const auto product = [&](int i) KRO_INLINE_LAMBDA { return loadFrom(rows[i]) * load(taps + i); };
        const auto three = [&](int i) KRO_INLINE_LAMBDA { return (product(i) + product(i + 1)) + product(i + 2); };
        Lanes<T, N> total;
        int i = 3;
        if (count >= 3) {
            total = three(0);
            for (; i + 3 <= count; i += 3) total = three(i) + total;
        } else {        // a single row is copied by a tap of 1 and cleared by one of 0, whatever it holds
            const T tap = load(taps);
            total = tap == 1 ? loadFrom(rows[0]) : tap == 0 ? Lanes<T, N>(T(0)) : product(0);
            i = 1;
        }
        for (; i < count; ++i) total = product(i) + total;
        return total;
    }

    KRO_INLINE auto at(int64_t x) const {
        return sum([=](const T* row) KRO_INLINE_LAMBDA { return Lanes<T, N>::load(row + x); });
    }
    KRO_INLINE auto ends(int64_t length) const {
        return map::withEnds<N>(length, [&](auto count) KRO_INLINE_LAMBDA {
            return sum([=](const T* row) KRO_INLINE_LAMBDA { return map::loadEnds<N, count()>(row, row + length - count()); });
        });
    }
};

template <class T>
StatusCode kroiDotProdCol(const T* const srcRow[], const T* taps, int tapsLen, T* dst, int dstWidth) {
    if (anyNull(srcRow, taps, dst)) return StatusNullPointer;
    if (dstWidth < 1 || tapsLen < 1) return StatusBadSize;
    for (int i = 0; i < tapsLen; ++i) if (!srcRow[i]) return StatusNullPointer;
    constexpr int N = 64 / sizeof(T);
    map::run<N>(Long([](auto sum) KRO_INLINE_LAMBDA { return sum; }), dstWidth, map::destination<N>(dst), ColumnSums<N, T>{srcRow, taps, tapsLen});
    return StatusOk;
}

}  // namespace q6

using namespace q6;
KRO_EXPORT(kroiDotProdCol_32f_L2, kroiDotProdCol<float>)
KRO_EXPORT(kroiDotProdCol_64f_L2, kroiDotProdCol<double>)
