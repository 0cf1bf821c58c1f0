// The Laplace filter and its relatives, high-pass and sharpen: a weighted centre less its surroundings. These are their
// kernels; laplace.cpp has the entries.
#pragma once

#include "filters/fixed/stencil.h"

namespace q6::fixed {

template <class T> struct LaplaceKernels { Kernel<T> laplace3x3, laplace5x5, hipass5x5, sharpen3x3; };

// For uint8_t and int16_t, and for float, in C1, C3, C4 and AC4.
template <class T, Layout layout> LaplaceKernels<T> integerLaplaceKernels();
template <Layout layout> LaplaceKernels<float> floatLaplaceKernels();

// Needs a row of work memory that is four pixels longer than the block.
template <Layout layout> void floatHipass5x5(const Block<float>& block);

// The first stage of masks whose weights are all -1 but for the centre's.
template <int length> struct SumsAndCentres {
    static constexpr int side = length;
    template <class V> KRO_INLINE static auto terms(const Taps<V, side>& t) {
        return std::array{Sum<side>::of(t), t[side / 2]};
    }
};

}  // namespace q6::fixed
