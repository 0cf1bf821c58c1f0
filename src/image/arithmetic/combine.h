// Addition, subtraction and multiplication of whole images: one Operation for arithmetic.h, made from the rules in
// kernels/row/arithmetic.h.
#pragma once

#include "image/arithmetic/arithmetic.h"
#include "image/map_large.h"
#include "kernels/map_colours.h"
#include "kernels/row/arithmetic.h"
#include "kernels/row/channels.h"

namespace q6 {

template <Layout layout, class T> [[gnu::noinline]] void clear(Size2DL size, Rows<T> dst) {
    mapColours<16 / sizeof(T), layout>([]() KRO_INLINE_LAMBDA { return Lanes<T, 16 / sizeof(T)>(T(0)); }, size, dst);
}

template <class Rule> struct Combine {
    // Three and four channels look at the size first, or at the width alone.
    template <class T, Layout layout> static StatusCode checkImages(bool null, Size2DL size, int64_t) {
        constexpr bool sizeFirst = std::is_same_v<T, uint16_t> && !std::is_same_v<Rule, Multiplication>;
        if (isC3OrC4(layout) && (sizeFirst ? isEmpty(size) : size.width < 1)) return StatusBadSize;
        return checkConstants<T, layout>(null, size, 1);
    }
    template <class T, Layout layout> static StatusCode checkConstants(bool null, Size2DL size, int64_t) {
        if (null) return StatusNullPointer;
        return isEmpty(size) ? StatusBadSize : StatusOk;
    }

    template <Layout layout, bool inPlace, class T>
    static StatusCode images(Size2DL size, Rows<T> dst, Rows<const T> first, Rows<const T> second, int factor = 0) {
        if constexpr (inPlace && layout.keepsAlpha() && std::is_floating_point_v<T>)
            combineBesidesAlpha(size, dst, second);
        else combine<shared<layout>>(sharedSize<layout>(size), dst, first, second, factor);
        return StatusOk;
    }

    template <Layout layout, bool inPlace, class T>
    static StatusCode constants(Size2DL size, Rows<T> dst, Rows<const T> first, const T* values, int factor = 0) {
        if constexpr (hasScaleFactor<Rule, T>) {  // some constants leave no need to look at the image
            const auto areAll = [=](T value) {
                for (int c = 0; c < layout.written; ++c)
                    if (load(values + c) != value) return false;
                return true;
            };
            if (inPlace && factor == 0 && areAll(Rule::neutral)) return StatusOk;
            if (std::is_same_v<Rule, Multiplication> && areAll(0)) factor = Rule::template lastFactor<T> + 1;
        }
        if constexpr (inPlace && layout.keepsAlpha() && std::is_floating_point_v<T>) {
            const T all[] = {load(values), load(values + 1), load(values + 2), T(Rule::neutral)};
            combine<C1>(sharedSize<C4>(size), dst, first, Repeated<T>(all, C4), factor);
        } else {
            combine<shared<layout>>(sharedSize<layout>(size), dst, first, Repeated<T>(values, layout), factor);
        }
        return StatusOk;
    }

private:
    // Bytes and fractions do not promise that alpha is never written, and are faster for it.
    template <class T>
    static constexpr Others others = std::is_integral_v<T> && (sizeof(T) == 1 || !hasScaleFactor<Rule, T>)
                                         ? Others::storedBack
                                         : Others::untouched;

    template <Layout layout, class T, class Second>
    [[gnu::noinline]] static void combine(Size2DL size, Rows<T> dst, Rows<const T> first, const Second& second,
                                          int factor) {
        constexpr int N = 16 / sizeof(T);
        if constexpr (hasScaleFactor<Rule, T>) {
            if (factor > Rule::template lastFactor<T>) return clear<layout>(size, dst);  // no need to read the sources
        }
        withKernel<Rule, T>(factor, [&](auto kernel) KRO_INLINE_LAMBDA {
            const auto ofColours = [=](Lanes<T, N> a, Lanes<T, N> b) KRO_INLINE_LAMBDA {
                return kernel(withoutAlpha<layout>(a), withoutAlpha<layout>(b));
            };
            // With a constant, large images of integers would gain less than small ones lose.
            constexpr bool isWorthIt = std::is_floating_point_v<T> || std::is_same_v<Second, Rows<const T>>;
            if constexpr (std::is_same_v<decltype(kernel), Plain<Rule>> && isWorthIt && !layout.keepsAlpha())
                mapLarge<N>(kernel, size, dst, first, second);
            else if constexpr (others<T> == Others::storedBack) mapImage<N, layout>(kernel, size, dst, first, second);
            else mapColours<N, layout>(ofColours, size, dst, first, second);
        });
    }

    // Floats in place combine the destination's alpha with the neutral element: -0.0 + 0.0 is 0.0.
    template <class T>
    [[gnu::noinline]] static void combineBesidesAlpha(Size2DL size, Rows<T> dst, Rows<const T> second) {
        constexpr int N = 16 / sizeof(T);
        mapImage<N, C4>(
            [](Lanes<T, N> a, Lanes<T, N> b) KRO_INLINE_LAMBDA {
                return Rule::apply(a, select(alphaLanes<T, N>(), Lanes<T, N>(T(Rule::neutral)), b));
            },
            size, dst, Rows<const T>(dst), second);
    }
};

}  // namespace q6
