// Real rows of up to 16 values: one butterfly.
#include <cstring>

#include "transforms/row/real.h"
#include "transforms/row/real_butterflies.h"

namespace q6::transforms {
namespace {

// The inputs are copied out before a result is written back, so `values` is transformed in place.
// A Four carries the same float of four rows.
template <int n> void oneButterfly(Direction direction, Four* values, float scale) {
    const Reals<n> inputs = arrayOf<n>([&](int i) KRO_INLINE_LAMBDA { return values[i]; });
    const auto replaceBy = [&](const Reals<n>& results) KRO_INLINE_LAMBDA {
        unrolled<n>([&](int i) KRO_INLINE_LAMBDA { values[i] = results[i]; });
    };
    if (direction == Direction::forward) replaceBy(forwardOfReal<n>(inputs, scale));
    else replaceBy(inverseOfReal<n>(inputs, scale));
}

// Entry n - 1 transforms n values, so a length must lie between 1 and SmallDft::longest.
constexpr void (*kernels[SmallDft::longest])(Direction, Four*, float) = {
    oneButterfly<1>,  oneButterfly<2>,  oneButterfly<3>,  oneButterfly<4>,  oneButterfly<5>,  oneButterfly<6>,
    oneButterfly<7>,  oneButterfly<8>,  oneButterfly<9>,  oneButterfly<10>, oneButterfly<11>, oneButterfly<12>,
    oneButterfly<13>, oneButterfly<14>, oneButterfly<15>, oneButterfly<16>};

}  // namespace

void SmallRealDft::run(Direction direction, const float* src, float* dst, float scale, Order order) const {
    // The kernels know Pack order, so a Perm spectrum is rearranged before the inverse and after
    // the forward transform. For length 6, R0 R3 R1 I1 R2 I2 in Perm is R0 R1 I1 R2 I2 R3 in Pack.
    // Odd lengths skip this.
    const bool isPerm = order == Order::Perm && length % 2 == 0;
    std::memmove(dst, src, length * sizeof(float));
    if (isPerm && direction == Direction::inverse) packFromPerm(dst, length);
    Four values[SmallDft::longest];
    for (int i = 0; i < length; ++i) values[i] = loadFloats(dst + i, 1);
    kernels[length - 1](direction, values, scale);
    for (int i = 0; i < length; ++i) storeFloats(dst + i, 1, values[i]);
    if (isPerm && direction == Direction::forward) permFromPack(dst, length);
}

// Spectra are in Pack order here, and the results replace the values.
void SmallRealDft::runSideBySide(Direction direction, SideBySide& rows, float scale) const {
    kernels[length - 1](direction, rows.values, scale);
}

}  // namespace q6::transforms
