// The rows of element types that compute alpha by other rules than colours: pixels are taken apart into channels.
//
// Rules is a struct with an Element and these functions of one register of elements each:
//
//     colour<type, grouping>(c1, a1, c2, a2)
//     alpha<type>(a1, a2)                       of four-channel pixels; never asked for atop
//     alphaAlone<type>(a1, a2)                  of AC1 images
#pragma once

#include "image/alpha/forms.h"

namespace q6::alpha {

// Where a colour meets two alphas: whether these are multiplied with each other first, or with the colour one by one.
enum class Grouping { weightsFirst, coloursFirst };

template <class Rules> struct ByChannels {
    using Element = typename Rules::Element;
    using T = Element;
    static constexpr int N = 16 / sizeof(T);
    using Channel = Lanes<T, N>;
    using Block = Lanes<T, 4 * N>;

    template <AlphaType type, Grouping grouping = Grouping::coloursFirst>
    static void pixels(int64_t length, T* dst, const T* src1, const T* src2) {
        const auto kernel = [](Block first, Block second) KRO_INLINE_LAMBDA {
            return asPixels(composed<type, grouping>(asChannels(first), asChannels(second)));
        };
        mapRow<4 * N>(Long(kernel), length, dst, src1, src2);
    }

    template <AlphaType type> static void alphas(int64_t length, T* dst, const T* src1, const T* src2) {
        const auto kernel = [](Channel a1, Channel a2) KRO_INLINE_LAMBDA {
            return Rules::template alphaAlone<type>(a1, a2);
        };
        mapRow<N>(kernel, length, dst, src1, src2);
    }

    template <AlphaType type, Layout>
    static void constant(int64_t length, T* dst, const T* c1, T a1, const T* c2, T a2) {
        const auto kernel = [=](Channel c1, Channel c2) KRO_INLINE_LAMBDA {
            return Rules::template colour<type, Grouping::weightsFirst>(c1, a1, c2, a2);
        };
        mapRow<N>(kernel, length, dst, c1, c2);
    }

private:
    // Interleaving turns the bits of every element's place by one: two of them say the channel, the others the pixel.
    KRO_INLINE static Block asPixels(Block channels) { return interleaveHalves(interleaveHalves(channels)); }
    KRO_INLINE static Block asChannels(Block pixels) { return asPixels(N == 8 ? interleaveHalves(pixels) : pixels); }

    KRO_INLINE static Channel channelOf(const Block& channels, int c) {
        return asLanes<typename Channel::Element>(channels.r[c]);
    }

    template <AlphaType type, Grouping grouping> KRO_INLINE static Block composed(Block first, Block second) {
        const Channel a1 = channelOf(first, alphaPlane), a2 = channelOf(second, alphaPlane);
        return eachRegister<Block>([&](int c) KRO_INLINE_LAMBDA {
            if (c < alphaPlane)
                return Rules::template colour<type, grouping>(channelOf(first, c), a1, channelOf(second, c), a2).r[0];
            if constexpr (operationOf(type) == AlphaAtop) return a2.r[0];
            else return Rules::template alpha<type>(a1, a2).r[0];
        });
    }
};

}  // namespace q6::alpha
