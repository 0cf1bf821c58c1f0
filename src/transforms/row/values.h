// Complex values four at a time, and the places that transforms read them from and write them to.
//
//     const Group values = Interleaved{src}.read(at, 4);
//     Scaled{Planes{re, im}, scale, scale}.write(at, 4, values);
//
// `at` counts complex values. `count`, from 1 to 4, says how many of them exist: the other lanes are read as zeros and
// are not written.
#pragma once

#include <utility>

#include "simd/few.h"
#include "simd/reorder.h"

namespace q6::transforms {

enum class Direction { forward, inverse };

// Calls step(0) to step(count - 1) without a loop, so that all that depends on the index is constant. Builds with
// assertions keep the loop: with the sanitizers' checks in it, the straight code takes minutes to compile.
template <int count, class Step> KRO_INLINE void unrolled(Step step) {
#ifdef NDEBUG
    [&]<int... i>(std::integer_sequence<int, i...>) KRO_INLINE_LAMBDA { (step(i), ...); }
    (std::make_integer_sequence<int, count>());
#else
    for (int i = 0; i < count; ++i) step(i);
#endif
}

// ---- Arithmetic. V is float or Four.

using Four = Lanes<float, 4>;
template <class V> struct Complex { V re, im; };
using Group = Complex<Four>;

template <class V> KRO_INLINE Complex<V> operator+(Complex<V> a, Complex<V> b) { return {a.re + b.re, a.im + b.im}; }
template <class V> KRO_INLINE Complex<V> operator-(Complex<V> a, Complex<V> b) { return {a.re - b.re, a.im - b.im}; }
template <class V> KRO_INLINE Complex<V> operator*(Complex<V> a, Same<V> factor) {
    return {a.re * factor, a.im * factor};
}
template <class V> KRO_INLINE Complex<V> operator*(Complex<V> a, Complex<V> b) {
    return {a.re * b.re - a.im * b.im, a.im * b.re + a.re * b.im};
}
// a + i b and a - i b.
template <class V> KRO_INLINE Complex<V> plusI(Complex<V> a, Complex<V> b) { return {a.re - b.im, a.im + b.re}; }
template <class V> KRO_INLINE Complex<V> minusI(Complex<V> a, Complex<V> b) { return {a.re + b.im, a.im - b.re}; }
template <class V> KRO_INLINE Complex<V> swapped(Complex<V> a) { return {a.im, a.re}; }

KRO_INLINE Group keptInRegisters(Group a) { return {q6::keptInRegisters(a.re), q6::keptInRegisters(a.im)}; }

KRO_INLINE Group backwards(Group a) { return {q6::backwards(a.re), q6::backwards(a.im)}; }
KRO_INLINE void transposeFour(Group* four) {
    q6::transposeFour(four[0].re, four[1].re, four[2].re, four[3].re);
    q6::transposeFour(four[0].im, four[1].im, four[2].im, four[3].im);
}

// ---- Places. F is float or const float.

KRO_INLINE Four loadFloats(const float* from, int count) {
    if (count == 4) return Four::load(from);
    if (count == 3) return loadWidened<float, 4, 3>(from);
    return count == 2 ? loadWidened<float, 4, 2>(from) : loadWidened<float, 4, 1>(from);
}
KRO_INLINE void storeFloats(float* to, int count, Four values) {
    if (count == 4) values.store(to);
    else if (count == 3) storeNarrowed<3>(to, values);
    else if (count == 2) storeNarrowed<2>(to, values);
    else storeNarrowed<1>(to, values);
}

// Four real parts, then their four imaginary parts, and so on: the layout in which passes need no shuffles. It knows
// only whole groups.
template <class F> struct Groups {
    F* values;

    KRO_INLINE Group read(int64_t at, int = 4) const {
        return {Four::load(values + 2 * at), Four::load(values + 2 * at + 4)};
    }
    KRO_INLINE void write(int64_t at, int, Group group) const {
        group.re.store(values + 2 * at);
        group.im.store(values + 2 * at + 4);
    }
};
template <class F> Groups(F*) -> Groups<F>;

// Each real part followed by its imaginary part, as callers have them.
template <class F> struct Interleaved {
    F* values;

    KRO_INLINE Group read(int64_t at, int count = 4) const {
        const float* const from = values + 2 * at;
        const Four low = count > 1 ? Four::load(from) : loadFloats(from, 2);
        const Four high = count == 4 ? Four::load(from + 4) : count == 3 ? loadFloats(from + 4, 2) : Four(0.0f);
        return {picked<0, 2, 0, 2>(low, high), picked<1, 3, 1, 3>(low, high)};
    }
    KRO_INLINE void write(int64_t at, int count, Group group) const {
        float* const to = values + 2 * at;
        const Four low = lowerByTurns(group.re, group.im), high = upperByTurns(group.re, group.im);
        if (count > 1) low.store(to);
        else storeFloats(to, 2, low);
        if (count == 4) high.store(to + 4);
        else if (count == 3) storeFloats(to + 4, 2, high);
    }

    // The four values from `at` down.
    KRO_INLINE Group readBackwards(int64_t at) const {
        const Four low = Four::load(values + 2 * at - 6), high = Four::load(values + 2 * at - 2);
        return {picked<2, 0, 2, 0>(high, low), picked<3, 1, 3, 1>(high, low)};
    }
    KRO_INLINE void writeBackwards(int64_t at, Group group) const { write(at - 3, 4, backwards(group)); }
};
template <class F> Interleaved(F*) -> Interleaved<F>;

// Real and imaginary parts in a row each.
template <class F> struct Planes {
    F *re, *im;

    KRO_INLINE Group read(int64_t at, int count = 4) const {
        return {loadFloats(re + at, count), loadFloats(im + at, count)};
    }
    KRO_INLINE void write(int64_t at, int count, Group group) const {
        storeFloats(re + at, count, group.re);
        storeFloats(im + at, count, group.im);
    }
};

// A row of real values.
struct RealParts {
    const float* values;

    KRO_INLINE Group read(int64_t at, int count = 4) const { return {loadFloats(values + at, count), Four(0.0f)}; }
};

// ---- Places seen in another way. There is only a forward transform; these make the inverse of it.

// The parts change places. Between two of these the forward transform is the inverse one to the last bit.
template <class Place> struct Swapped {
    Place place;

    KRO_INLINE Group read(int64_t at, int count = 4) const { return swapped(place.read(at, count)); }
    KRO_INLINE void write(int64_t at, int count, Group group) const { place.write(at, count, swapped(group)); }
};
template <class Place> Swapped(Place) -> Swapped<Place>;

// Each part times a factor.
template <class Place> struct Scaled {
    Place place;
    Four re, im;

    KRO_INLINE void write(int64_t at, int count, Group group) const {
        place.write(at, count, {group.re * re, group.im * im});
    }
};
template <class Place> KRO_INLINE Scaled<Place> scaled(Place place, float scale) { return {place, scale, scale}; }

// Conjugated for the inverse direction. That is the inverse transform too, but for the signs of zeros, and one piece
// of code serves both directions.
template <class Place> struct Conjugated {
    Place place;
    Four sign;

    KRO_INLINE Group read(int64_t at, int count = 4) const {
        const Group group = place.read(at, count);
        return {group.re, group.im ^ sign};
    }
};
template <class Place> KRO_INLINE Conjugated<Place> sourceFor(Direction direction, Place place) {
    return {place, direction == Direction::inverse ? -0.0f : 0.0f};
}
template <class Place> KRO_INLINE Scaled<Place> sinkFor(Direction direction, Place place, float scale) {
    return {place, scale, direction == Direction::inverse ? -scale : scale};
}

}  // namespace q6::transforms
