// Transforms of rows whose real and imaginary parts lie apart. They are the passes of the interleaved transforms with
// other ends, and give their bits. Nothing is scaled, and the destination may be the source.
#pragma once

#include "transforms/row/dft.h"

namespace q6::transforms {

// With the planes swapped at both ends, the forward transform is the inverse one.
template <class F> Planes<F> planesFor(Direction direction, Planes<F> planes) {
    return direction == Direction::forward ? planes : Planes<F>{planes.im, planes.re};
}

// `transform` is an Fft or a Plan.
template <class Transform>
void transformPlanes(const Transform& transform, Direction direction, Planes<const float> src, Planes<float> dst,
                     float* work) {
    transform.forward(planesFor(direction, src), planesFor(direction, dst), work);
}

inline void transformPlanes(const DirectDft& dft, Direction direction, Planes<const float> src, Planes<float> dst) {
    dft.forward(planesFor(direction, src), planesFor(direction, dst));
}

// Planes that are in bit-reversed order, in place.
inline void transformReversedPlanes(const Fft& fft, Direction direction, Planes<float> planes, float* work) {
    fft.forwardFromReversed(planesFor(direction, planes), planesFor(direction, planes), work);
}

// Eight points, too few for an Fft: the even and the odd ones are transformed side by side, and joined.
inline void transformEightInPlanes(Direction direction, Planes<const float> src, Planes<float> dst) {
    constexpr float c = halfRootOfFft, twiddles[] = {1, c, 0, -c, 0, -c, -1, -c};
    Group halves[4];
    butterflyOfFour([&](int j) { return planesFor(direction, src).read(2 * j, 2); },
                    [&](int k, Group value) { halves[k] = value; });
    transposeFour(halves);
    const Group turned = halves[1] * Groups{twiddles}.read(0);
    planesFor(direction, dst).write(0, 4, halves[0] + turned);
    planesFor(direction, dst).write(4, 4, halves[0] - turned);
}

}  // namespace q6::transforms
