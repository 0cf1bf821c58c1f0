// The passes that all fast transforms are made of. They decimate in time, after Cooley and Tukey: the first one gathers
// the input in digit-reversed order into a work row and leaves short transforms there; each later one joins `radix`
// neighbouring transforms of `span` values into one, in place; the last one writes the result.
//
//     firstPass(Radix<4>(), Interleaved{src}, Groups{work}, 60, places);
//     pass(Radix<3>(), Groups{work}, Groups{work}, 60, 4, twiddles);
//     pass(Radix<5>(), Groups{work}, Interleaved{dst}, 60, 12, twiddles + twiddleFloats(3, 4));
//
// The work row is in Groups if four divides the first radix, and Interleaved otherwise.
#pragma once

#include "transforms/row/butterflies.h"

namespace q6::transforms {

template <class Place> inline constexpr bool isInGroups = false;
template <class F> inline constexpr bool isInGroups<Groups<F>> = true;

// Four transforms of `size` points, one in each lane of `points`, go to the places that places.next() gives.
template <int size, class Places>
KRO_INLINE void writeLanes(Groups<float> work, Group (&points)[size], int, int count, Places& places) {
    unrolled<size / 4>([&](int i) KRO_INLINE_LAMBDA { transposeFour(points + 4 * i); });
    unrolled<4>([&](int lane) KRO_INLINE_LAMBDA {
        if (lane >= count) return;
        const int64_t place = places.next();
        unrolled<size / 4>([&](int i) KRO_INLINE_LAMBDA { work.write(place + 4 * i, 4, points[4 * i + lane]); });
    });
}
template <int most, class Places>
KRO_INLINE void writeLanes(Interleaved<float> work, Group (&points)[most], int size, int count, Places& places) {
    float* rows[4] = {work.values + 2 * places.next()};
    for (int lane = 1; lane < count; ++lane) rows[lane] = work.values + 2 * places.next();
    for (int k = 0; k < size; ++k) {
        const auto [low, high] = pairsOf(points[k]);
        storeFloats(rows[0] + 2 * k, 2, low);
        if (count > 1) storeFloats(rows[1] + 2 * k, 2, picked<2, 3, 2, 3>(low, low));
        if (count > 2) storeFloats(rows[2] + 2 * k, 2, high);
        if (count > 3) storeFloats(rows[3] + 2 * k, 2, picked<2, 3, 2, 3>(high, high));
    }
}

// The transforms of the values j, j + stride and so on, for `count` neighbouring j.
template <class Radix, class Source, class Work, class Places>
KRO_INLINE void firstButterflies(Radix radix, Source from, Work work, int64_t j, int64_t stride, int count,
                                 Places& places) {
    Group points[Radix::most];
    radix([&](int i) KRO_INLINE_LAMBDA { return from.read(j + i * stride, count); },
          [&](int k, Group value) KRO_INLINE_LAMBDA { points[k] = value; });
    writeLanes(work, points, radix.size(), count, places);
}

// places.next() tells for j = 0, 1, 2 ... where in the work row the transform that begins with value j belongs.
template <class Radix, class Source, class Work, class Places>
[[gnu::noinline]] void firstPass(Radix radix, Source from, Work work, int64_t length, Places places) {
    const int64_t stride = length / radix.size();
    int64_t j = 0;
    for (; j + 4 <= stride; j += 4) firstButterflies(radix, from, work, j, stride, 4, places);
    if constexpr (!Places::comeInFours)
        if (j < stride) firstButterflies(radix, from, work, j, stride, int(stride - j), places);
}

// The twiddles of butterfly 0 are all 1. Only passes of an odd span leave them out, which is part of the result.
constexpr bool goesWithoutTwiddles(int64_t k, int64_t span) { return k == 0 && span % 2; }

KRO_INLINE Group withFirstLaneOf(Group first, Group others) {
    constexpr int32_t firstLane[] = {-1, 0, 0, 0};
    const auto isFirst = Lanes<int32_t, 4>::load(firstLane);
    return {select(isFirst, first.re, others.re), select(isFirst, first.im, others.im)};
}

// `count` neighbouring butterflies, from `at` on; twiddle(j) is what their input j is multiplied by first. The first of
// them can be left without: a product with 1 does not keep infinities and the signs of zeros.
template <class Radix, class Source, class Sink, class Twiddle>
KRO_INLINE void butterflies(Radix radix, Source from, Sink to, int64_t at, int64_t span, int count, Twiddle twiddle,
                            bool sparesFirst = false) {
    radix(
        [&](int j) KRO_INLINE_LAMBDA {
            const Group value = keptInRegisters(from.read(at + radix.rowOf(j) * span, count));
            if (j == 0) return value;
            const Group turned = value * keptInRegisters(twiddle(j));
            return sparesFirst ? withFirstLaneOf(value, turned) : turned;
        },
        [&](int k, Group value) KRO_INLINE_LAMBDA { to.write(at + k * span, count, value); });
}

// The twiddles of `count` butterflies, as writeTwiddles leaves them. Fewer than four are read with up to three floats
// that follow them, which must be numbers.
KRO_INLINE auto twiddlesAt(const float* twiddles, int count) {
    return [=](int j) KRO_INLINE_LAMBDA {
        return Group{Four::load(twiddles + (2 * j - 2) * count), Four::load(twiddles + (2 * j - 1) * count)};
    };
}

// Each butterfly writes the places that it has read, so the sink may be the source, also in another layout.
template <class Radix, class Source, class Sink>
KRO_INLINE void pass(Radix radix, Source from, Sink to, int64_t length, int64_t span, const float* twiddles) {
    // One loop for all blocks, since the first passes have many short ones.
    for (int64_t at = 0, k = 0; at < length;) {
        const int count = isInGroups<Source> ? 4 : int(std::min<int64_t>(4, span - k));
        const auto twiddle = twiddlesAt(twiddles + twiddleFloats(radix.size(), k), count);
        butterflies(radix, from, to, at, span, count, twiddle, !isInGroups<Source> && goesWithoutTwiddles(k, span));
        at += count;
        k += count;
        if (k == span) {
            at += (radix.size() - 1) * span;
            k = 0;
        }
    }
}

// The instances that transforms share.
template <class Radix>
[[gnu::noinline]] void passInPlace(Radix radix, float* work, int64_t length, int64_t span, const float* twiddles) {
    pass(radix, Groups{work}, Groups{work}, length, span, twiddles);
}
template <class Radix, class Source, class Sink>
[[gnu::noinline]] void passTo(Radix radix, Source from, Sink to, int64_t length, int64_t span, const float* twiddles) {
    pass(radix, from, to, length, span, twiddles);
}

}  // namespace q6::transforms
