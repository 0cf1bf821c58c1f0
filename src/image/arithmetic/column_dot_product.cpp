// Dot products of columns: rows weighted with taps and added up.
#include <kro/arithmetic.h>

#include "frame/export.h"
#include "kernels/row/map.h"

namespace q6 {

// A source for mapRow whose elements are sums of columns.
//
// Callers compare bits: the order in which rows are added is fixed. It depends on whether the destination's address is
// a multiple of the element size.
template <int N, class T, bool aligned> struct ColumnSums {
    const T* const* rows;
    const T* taps;
    int count;

    template <class Load> KRO_INLINE Lanes<T, N> sum(Load loadFrom) const {
        const auto product = [&](int i) KRO_INLINE_LAMBDA {
            return loadFrom(rows[i]) * load(taps + i);
        };
        if constexpr (aligned) return sumInThrees(product, loadFrom);
        else return sumInTurn(product);
    }

    // Rows are added in threes, each three to the sum of those before, then the rest one by one.
    template <class Product, class Load> KRO_INLINE Lanes<T, N> sumInThrees(Product product, Load loadFrom) const {
        const auto three = [&](int i) KRO_INLINE_LAMBDA {
            return (product(i) + product(i + 1)) + product(i + 2);
        };
        Lanes<T, N> total;
        int i = 3;
        if (count >= 3) {
            total = three(0);
            for (; i + 3 <= count; i += 3) total = three(i) + total;
        } else {  // a single row is copied by a tap of 1 and cleared by one of 0, whatever it holds
            const T tap = load(taps);
            total = tap == 1 ? loadFrom(rows[0]) : tap == 0 ? Lanes<T, N>(T(0)) : product(0);
            i = 1;
        }
        for (; i < count; ++i) total = product(i) + total;
        return total;
    }

    // Rows are added one by one, but from the first tap at a multiple of 16 bytes on in several sums, eight at a time.
    template <class Product> KRO_INLINE Lanes<T, N> sumInTurn(Product product) const {
        constexpr int sums = sizeof(T) == 4 ? 8 : 6;
        const auto address = uintptr_t(taps);
        const int first = int(-address % 16 / sizeof(T));
        Lanes<T, N> total(T(0));
        int i = 0;
        if (address % sizeof(T) == 0 && count >= first + 8) {
            for (; i < first; ++i) total = total + product(i);
            Lanes<T, N> part[sums] = {total};
            for (int k = 1; k < sums; ++k) part[k] = Lanes<T, N>(T(0));
            for (; i + 8 <= count; i += 8)
                for (int k = 0; k < 8; ++k) part[k % sums] = part[k % sums] + product(i + k);
            if constexpr (sums == 8)
                total = ((part[0] + part[4]) + (part[2] + part[6])) + ((part[1] + part[5]) + (part[3] + part[7]));
            else total = ((part[0] + part[2]) + part[4]) + ((part[1] + part[3]) + part[5]);
        }
        for (; i < count; ++i) total = total + product(i);
        return total;
    }

    KRO_INLINE auto at(int64_t x) const {
        return sum([=](const T* row) KRO_INLINE_LAMBDA { return Lanes<T, N>::load(row + x); });
    }
    KRO_INLINE auto ends(int64_t length) const {
        return map::withEnds<N>(length, [&](auto count) KRO_INLINE_LAMBDA {
            return sum([=](const T* row)
                           KRO_INLINE_LAMBDA { return map::loadEnds<N, count()>(row, row + length - count()); });
        });
    }
};

template <int N, bool aligned, class T>
[[gnu::noinline]] static void sumColumns(const T* const srcRow[], const T* taps, int tapsLen, T* dst, int dstWidth) {
    map::run<N>(Long([](auto sum) KRO_INLINE_LAMBDA { return sum; }), dstWidth, map::destination<N>(dst),
                ColumnSums<N, T, aligned>{srcRow, taps, tapsLen});
}

template <class T>
StatusCode kroiDotProdCol(const T* const srcRow[], const T* taps, int tapsLen, T* dst, int dstWidth) {
    if (anyNull(srcRow, taps, dst)) return StatusNullPointer;
    if (dstWidth < 1 || tapsLen < 1) return StatusBadSize;
    for (int i = 0; i < tapsLen; ++i)
        if (!srcRow[i]) return StatusNullPointer;
    if (tapsLen < 3 || uintptr_t(dst) % sizeof(T) == 0)
        sumColumns<64 / sizeof(T), true>(srcRow, taps, tapsLen, dst, dstWidth);
    else sumColumns<16 / sizeof(T), false>(srcRow, taps, tapsLen, dst, dstWidth);
    return StatusOk;
}

}  // namespace q6

using namespace q6;
KRO_EXPORT(kroiDotProdCol_32f_L2, kroiDotProdCol<float>)
KRO_EXPORT(kroiDotProdCol_64f_L2, kroiDotProdCol<double>)
