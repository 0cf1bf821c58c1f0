// The kernels of remap and of the bilinear warps. They mix along the rows first, and all their taps are in memory.
// Integers are rounded in the current mode and saturated, unless a kernel says otherwise.
#pragma once

#include "geometry/warp/taps.h"

namespace q6::warp::remap {

inline constexpr int wholeWeight = 1 << 14;  // in fixed point

// The ways to mix 2 x 2 taps.
enum class Blend {
    Differences,        // a + f (b - a)
    DifferencesHalfUp,  // the same for one channel of 8u, with halves rounded up
    Shares,             // a (1 - f) + b f, for one channel of 16u and 32f
    SharesDownFirst,    // the same, down the columns first
    FixedDown,          // 8u with weights of 14 bits, rounded down; fractions are limited to 0 .. 1
    FixedHalfUp         // three and four channels of 8u with such weights, halves rounded up
};
template <class F> Kernel<F> blendKernel(int dataType, int channels, Blend blend);
Kernel<float> fixedBlendKernel(int channels, Blend blend);

// 4 x 4 taps with the cells' weights. Rows of several channels of 32f can be added as those of one channel are.
template <class F> Kernel<F> fourTapKernel(int dataType, int channels, bool addsAlternateRows);

// The cubic through four samples of 8u, in fixed point. Fractions count from the first tap.
Kernel<float> fixedCubicKernel(int channels);

// 6 x 6 taps with weights from a table of the Lanczos function; not for 64f.
Kernel<float> lanczosKernel(int dataType, int channels);

}  // namespace q6::warp::remap
