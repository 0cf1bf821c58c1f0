// A stencil whose terms are made along the rows and wait in a ring of rows. Every source row is read once, before the
// results that replace it are written, so the destination may be the source.
//
//     const Kernel<float> sobel = rowsFirst<Product<Falling<3>, Smoothing<3>>, C1>;
//
// The work memory holds side - 1 rows for each term, each of 4 bytes an element and rounded up to 16. A stencil may
// name another one, Last<lane>, for the step that has the row's last element in that lane.
#pragma once

#include "filters/fixed/stencil.h"

namespace q6::fixed {

template <class Stencil, Layout layout, class T> class TermRing {
public:
    static constexpr int N = 4, side = Stencil::side;

    KRO_INLINE TermRing(void* memory, int64_t length) : rowLength(roundedUp(length, N)) {
        Cursor block(memory);
        for (Wide<T>*& row : rows) row = block.take<Wide<T>>(rowLength * termCount<Stencil>);
    }
    KRO_INLINE int64_t lastPlace() const { return rowLength - N; }

    // The terms of `count` source elements replace the oldest ones at a place.
    template <int count> KRO_INLINE void enter(const T* from, int64_t place) const {
        keep(termsAt<count>(from), place);
    }

    // The same, and stores the results that these terms complete.
    template <int count, class Finish> KRO_INLINE void filter(const T* from, int64_t place, T* to) const {
        const auto fresh = termsAt<count>(from);
        const V results = resultOf<Finish>([&](int k, auto i) KRO_INLINE_LAMBDA {
            if constexpr (i() == side - 1) return fresh[k];
            else return V::load(rows[i()] + k * rowLength + place);
        });
        keep(fresh, place);
        storeResults<layout, count>(to, results);
    }

    // After every source row.
    KRO_INLINE void turn() {
        rows = arrayOf<side - 1>([&](int i) KRO_INLINE_LAMBDA { return rows[(i + 1) % (side - 1)]; });
    }

private:
    using V = Lanes<Wide<T>, N>;

    template <int count> KRO_INLINE static auto termsAt(const T* from) {
        return Stencil::terms(tapsAround<side, N, count>(from, layout.channels * int(sizeof(T))));
    }
    KRO_INLINE void keep(const TermsOf<Stencil, V>& terms, int64_t place) const {
#pragma GCC unroll 4
        for (int k = 0; k < termCount<Stencil>; ++k) terms[k].store(rows[0] + k * rowLength + place);
    }

    const int64_t rowLength;
    std::array<Wide<T>*, side - 1> rows;  // the oldest first
};

template <class Stencil, int lane> auto lastStencil() {
    if constexpr (requires { typename Stencil::template Last<lane>; }) return typename Stencil::template Last<lane>();
    else return Stencil();
}

// The last step takes the last `count` elements of a row. It may overlap the step before in the images, but has a
// place of its own in the ring.
template <class Stencil, Layout layout, int count, class T> void rowsEndingWith(const Block<T> block) {
    using Ring = TermRing<Stencil, layout, T>;
    using Last = decltype(lastStencil<Stencil, count - 1>());
    constexpr int N = Ring::N, radius = Stencil::side / 2;
    const int64_t last = count < N ? 0 : block.length - N;
    Ring ring(block.work, block.length);
    for (int y = -radius; y < radius; ++y, ring.turn()) {
        const T* const from = block.source.row(y);
        for (int64_t x = 0; x < last; x += N) ring.template enter<N>(from + x, x);
        ring.template enter<count>(from + last, ring.lastPlace());
    }
    for (int64_t y = 0; y < block.height; ++y, ring.turn()) {
        const T* const from = block.source.row(y + radius);
        T* const to = block.destination.row(y);
#pragma GCC unroll 2
        for (int64_t x = 0; x < last; x += N) ring.template filter<N, Stencil>(from + x, x, to + x);
        ring.template filter<count, Last>(from + last, ring.lastPlace(), to + last);
    }
}

template <class Stencil, Layout layout, class T> void rowsFirst(const Block<T>& block) {
    if constexpr (layout.channels == 1) {
        if (block.length == 1) return rowsEndingWith<Stencil, layout, 1>(block);
        if (block.length == 2) return rowsEndingWith<Stencil, layout, 2>(block);
    }
    if constexpr (layout.channels <= 3) {
        if (block.length == 3) return rowsEndingWith<Stencil, layout, 3>(block);
    }
    rowsEndingWith<Stencil, layout, 4>(block);
}

}  // namespace q6::fixed
