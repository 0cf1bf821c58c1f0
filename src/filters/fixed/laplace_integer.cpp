// Laplace, high-pass and sharpen of integer images: exact sums, saturated at the end.
#include "filters/fixed/columns_first.h"
#include "filters/fixed/laplace.h"

namespace q6::fixed {
namespace {

// Every weight is -1, and that of the centre makes their sum 0.
template <int side> struct Hipass : SumsAndCentres<side> {
    template <class V> KRO_INLINE static V result(const Taps<V, side>& sums, const Taps<V, side>& centres) {
        return times<side * side>(centres[side / 2]) - Sum<side>::of(sums);
    }
};

// 16 times the centre less its neighbours, over 8, ties to even.
struct Sharpen : SumsAndCentres<3> {
    template <class V> KRO_INLINE static V result(const Taps<V, 3>& sums, const Taps<V, 3>& centres) {
        const V eighths = times<17>(centres[1]) - Sum<3>::of(sums);
        const V lessOneIfEven = eighths + ((eighths & 8) == 0);  // so that a half does not go up there
        if constexpr (sizeof(typename V::Element) == 2) return multiplyHighRounded(lessOneIfEven, V(32768 / 8));
        else return (lessOneIfEven + 4) >> 3;
    }
};

// The mask's middle row is twice the inner row less twice the outer one, so two terms make it up:
//     outer  -1 -3 -4 -3 -1  along the row, of  1 0 -2 0 1  down the column
//     inner  -3  0  6  0 -3  along the row, of  0 1  2 1 0  down the column
struct Laplace5x5 {
    static constexpr int side = 5;
    template <class V> KRO_INLINE static auto terms(const Taps<V, 5>& t) {
        return std::array{SecondDifference<5>::of(t), Smoothing<3>::of<V>({t[1], t[2], t[3]})};
    }
    template <class V> KRO_INLINE static V result(const Taps<V, 5>& outer, const Taps<V, 5>& inner) {
        const V threefold = SecondDifference<5>::of(inner) + (outer[1] + outer[2] + outer[3]);
        return times<-3>(threefold) - (outer[0] + outer[2] + outer[4]);
    }
};

}  // namespace

template <class T, Layout layout> LaplaceKernels<T> integerLaplaceKernels() {
    return {.laplace3x3 = columnsFirst<Hipass<3>, layout>,
            .laplace5x5 = columnsFirst<Laplace5x5, layout>,
            .hipass5x5 = columnsFirst<Hipass<5>, layout>,
            .sharpen3x3 = columnsFirst<Sharpen, layout>};
}

template LaplaceKernels<uint8_t> integerLaplaceKernels<uint8_t, C1>();
template LaplaceKernels<uint8_t> integerLaplaceKernels<uint8_t, C3>();
template LaplaceKernels<uint8_t> integerLaplaceKernels<uint8_t, C4>();
template LaplaceKernels<uint8_t> integerLaplaceKernels<uint8_t, AC4>();
template LaplaceKernels<int16_t> integerLaplaceKernels<int16_t, C1>();
template LaplaceKernels<int16_t> integerLaplaceKernels<int16_t, C3>();
template LaplaceKernels<int16_t> integerLaplaceKernels<int16_t, C4>();
template LaplaceKernels<int16_t> integerLaplaceKernels<int16_t, AC4>();

}  // namespace q6::fixed
