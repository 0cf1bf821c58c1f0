#include "features/gradients/operators.h"

#include "filters/fixed/columns_first.h"

namespace q6::gradients {
namespace {

using namespace fixed;

// 1 2 1 as the sum of two pairs, which floats round in another way than Smoothing<3>.
struct SmoothingByPairs {
    static constexpr int side = 3;
    template <class V> KRO_INLINE static V of(const Taps<V, side>& t) { return (t[0] + t[1]) + (t[1] + t[2]); }
};

// Gx is the slope of the columns' sums, Gy the sum of their differences.
template <class T, class Weights, template <int> class Slope> constexpr Kernels<T> stencils() {
    return {columnsFirst<Product<Weights, Slope<Weights::side>>, C1>,
            columnsFirst<Product<Rising<Weights::side>, Weights>, C1>};
}

}  // namespace

template <class T> Kernels<T> kernelsOf(Operator kind, MaskSize mask, int channels) {
    if (kind == Operator::scharr) return stencils<T, ScharrSmoothing, Rising>();
    if (kind == Operator::prewitt) return stencils<T, Sum<3>, Falling>();
    if (mask == Mask5x5) return stencils<T, Smoothing<5>, Falling>();
    using OfColours = std::conditional_t<std::is_same_v<T, float>, SmoothingByPairs, Smoothing<3>>;
    return channels == 1 ? stencils<T, Smoothing<3>, Falling>() : stencils<T, OfColours, Falling>();
}

template Kernels<uint8_t> kernelsOf<uint8_t>(Operator, MaskSize, int);
template Kernels<uint16_t> kernelsOf<uint16_t>(Operator, MaskSize, int);
template Kernels<int16_t> kernelsOf<int16_t>(Operator, MaskSize, int);
template Kernels<float> kernelsOf<float>(Operator, MaskSize, int);

}  // namespace q6::gradients
