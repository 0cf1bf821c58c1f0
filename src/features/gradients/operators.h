// The gradient operators as kernels for one channel, each a pair of the stencils that the fixed filters have too.
//
//     const Kernels<uint8_t> sobel = kernelsOf<uint8_t>(Operator::sobel, Mask3x3, 1);
//     sobel.x({source, gx, width, height, nullptr});
#pragma once

#include "features/gradients/strongest.h"
#include "filters/fixed/stencil.h"

namespace q6::gradients {

enum class Operator { sobel, scharr, prewitt };

// The type of the derivatives and their magnitude.
template <class T> using Derivative = std::conditional_t<std::is_same_v<T, uint8_t>, int16_t, float>;

template <class T> using Kernels = Gradient<fixed::Kernel<T, Derivative<T>>>;

// `channels` are those of the image from which the kernels get one at a time.
template <class T> Kernels<T> kernelsOf(Operator kind, MaskSize mask, int channels);

}  // namespace q6::gradients
