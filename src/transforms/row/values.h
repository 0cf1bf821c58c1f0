// Complex values four at a time, and the places that transforms read them from and write them to.
//
//     const Group values = Interleaved{src}.read(at, 4);
//     Scaled{Planes{re, im}, scale}.write(at, 4, values);
//
// `at` counts complex values. `count`, from 1 to 4, says how many of them exist: the other lanes are read as zeros and
// are not written.
#pragma once

#include <utility>

#include "frame/rounding.h"
#include "simd/few.h"
#include "simd/reorder.h"

namespace q6::transforms {

enum class Direction { forward, inverse };

// Calls step(0) to step(count - 1) without a loop, so that all that depends on the index is constant. Builds that are
// unoptimised or have assertions, as with the sanitizers, keep the loop: there, straight code takes minutes to compile.
template <int count, class Step> KRO_INLINE void unrolled(Step step) {
#if defined NDEBUG && defined __OPTIMIZE__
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

// a and the conjugate of b.
template <class V> KRO_INLINE Complex<V> plusConjugate(Complex<V> a, Complex<V> b) {
    return {a.re + b.re, a.im - b.im};
}
template <class V> KRO_INLINE Complex<V> minusConjugate(Complex<V> a, Complex<V> b) {
    return {a.re - b.re, a.im + b.im};
}
template <class V> KRO_INLINE Complex<V> timesConjugate(Complex<V> a, Complex<V> b) {
    return {a.re * b.re + a.im * b.im, a.im * b.re - a.re * b.im};
}

KRO_INLINE Group inAllLanes(Complex<float> a) { return {a.re, a.im}; }
KRO_INLINE Group keptInRegisters(Group a) { return {q6::keptInRegisters(a.re), q6::keptInRegisters(a.im)}; }

// A value whose sign the compiler cannot move across the next rounding, and the opposite of one.
KRO_INLINE float sealed(float value) { return opaque(value); }
KRO_INLINE Four sealed(Four value) { return q6::keptInRegisters(value); }
template <class V> KRO_INLINE Complex<V> sealed(Complex<V> value) { return {sealed(value.re), sealed(value.im)}; }
KRO_INLINE Four opposite(Four value) { return sealed(-sealed(value)); }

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

// Four complex values as callers have them, two in each register.
struct Pairs {
    Four low, high;
};
KRO_INLINE Group groupOf(Pairs a) { return {picked<0, 2, 0, 2>(a.low, a.high), picked<1, 3, 1, 3>(a.low, a.high)}; }
KRO_INLINE Pairs pairsOf(Group a) { return {lowerByTurns(a.re, a.im), upperByTurns(a.re, a.im)}; }

KRO_INLINE Pairs loadPairs(const float* from, int count) {
    if (count <= 2) return {loadFloats(from, count == 2 ? 4 : 2), 0.0f};
    return {Four::load(from), loadFloats(from + 4, count == 4 ? 4 : 2)};
}
KRO_INLINE void storePairs(float* to, int count, Pairs pairs) {
    storeFloats(to, count >= 2 ? 4 : 2, pairs.low);
    if (count > 2) storeFloats(to + 4, count == 4 ? 4 : 2, pairs.high);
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

    KRO_INLINE Group read(int64_t at, int count = 4) const { return groupOf(loadPairs(values + 2 * at, count)); }
    KRO_INLINE void write(int64_t at, int count, Group group) const {
        storePairs(values + 2 * at, count, pairsOf(group));
    }

    // The four values from `at` down.
    KRO_INLINE Group readBackwards(int64_t at) const {
        const Four low = Four::load(values + 2 * at - 6), high = Four::load(values + 2 * at - 2);
        return {picked<2, 0, 2, 0>(high, low), picked<3, 1, 3, 1>(high, low)};
    }
    KRO_INLINE void writeBackwards(int64_t at, Group group) const { write(at - 3, 4, backwards(group)); }
};
template <class F> Interleaved(F*) -> Interleaved<F>;

// A real row's spectrum R0, R1, I1, R2, I2 ... seen as complex values: from 1 on, value k is frequency k.
template <class F> Interleaved<F> frequenciesOfPack(F* pack) { return {(F*)(uintptr_t(pack) - sizeof(float))}; }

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

// A row of real values: imaginary parts are read as zeros and are not written.
template <class F> struct RealParts {
    F* values;

    KRO_INLINE Group read(int64_t at, int count = 4) const { return {loadFloats(values + at, count), 0.0f}; }
    KRO_INLINE void write(int64_t at, int count, Group group) const { storeFloats(values + at, count, group.re); }
};
template <class F> RealParts(F*) -> RealParts<F>;

// ---- Places seen in another way

template <class Place> struct Scaled {
    Place place;
    Four scale;

    KRO_INLINE void write(int64_t at, int count, Group group) const { place.write(at, count, group * scale); }
};
template <class Place> Scaled(Place, float) -> Scaled<Place>;

// The parts change places. There is only a forward transform: between two of these it is the inverse one, to the last
// bit.
template <class Place> struct Swapped {
    Place place;

    KRO_INLINE Group read(int64_t at, int count = 4) const { return swapped(place.read(at, count)); }
    KRO_INLINE void write(int64_t at, int count, Group group) const { place.write(at, count, swapped(group)); }
};
template <class Place> Swapped(Place) -> Swapped<Place>;

// Interleaved for the forward direction, and Swapped too for the inverse one, so that one piece of code serves both.
template <class F> struct Directed {
    Direction direction;
    F* values;

    KRO_INLINE Group read(int64_t at, int count = 4) const {
        if (direction == Direction::forward) return Interleaved{values}.read(at, count);
        return Swapped{Interleaved{values}}.read(at, count);
    }
    KRO_INLINE void write(int64_t at, int count, Group group) const {
        if (direction == Direction::forward) Interleaved{values}.write(at, count, group);
        else Swapped{Interleaved{values}}.write(at, count, group);
    }
};
template <class F> Directed(Direction, F*) -> Directed<F>;

// ---- Four rows side by side

// Rows that are short, or whose lengths do not divide by four, fill registers best with a lane each: values[i] has
// float i of all four. Transforms move them between `values` and a spare of the same size; `values` is always where
// they are now. Each row gets the bits that it would get alone.
struct SideBySide {
    Four *values, *spare;

    void movedToSpare() { std::swap(values, spare); }
    void multiply(int64_t floats, float scale) const {
        if (scale == 1) return;
        for (int64_t i = 0; i < floats; ++i) values[i] = values[i] * scale;
    }
};

}  // namespace q6::transforms
