#include "kernels/row/window.h"

#include <initializer_list>

#include "frame/image.h"
#include "kernels/row/ramp.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6 {
namespace {

float times(float x, float factor) { return x * factor; }
Complex32f times(Complex32f z, float factor) { return {z.re * factor, z.im * factor}; }

// The elements at place i from either end.
template <class T> void weight(const T* src, T* dst, int64_t length, int64_t i, float factor) {
    for (const int64_t at : {i, length - 1 - i}) store(dst + at, times(load(src + at), factor));
}

// Checks the arguments, and copies the middle, which has no weight.
template <class T> StatusCode begin(const T* src, T* dst, int64_t length) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (length < 3) return StatusBadSize;
    store(dst + length / 2, load(src + length / 2));
    return StatusOk;
}

}  // namespace

template <class T> StatusCode krosBartlett(const T* src, T* dst, int64_t length) {
    if (const StatusCode status = begin(src, dst, length); status != StatusOk) return status;
    if (length == 3) {  // also where the ends are no numbers
        store(dst, T{});
        store(dst + 2, T{});
        return StatusOk;
    }
    if (length > longestSummedRamp) {
        const double step = 2.0 / double(length - 1);
        for (int64_t i = 0; i < length / 2; ++i) weight(src, dst, length, i, float(double(i) * step));
        return StatusOk;
    }
    const float step = float(2.0 / double(length - 1));
    float factors[4] = {0, step, 2 * step, 3 * step};
    int64_t i = 0;
    for (; i <= length / 2 - 4; i += 4)
        for (int k = 0; k < 4; ++k) {
            weight(src, dst, length, i + k, factors[k]);
            factors[k] += 4 * step;
        }
    for (; i < length / 2; ++i) {
        weight(src, dst, length, i, factors[0]);
        factors[0] += step;
    }
    return StatusOk;
}

template <class T> StatusCode krosHamming(const T* src, T* dst, int64_t length) {
    if (const StatusCode status = begin(src, dst, length); status != StatusOk) return status;
    const double angles[] = {0x1.921fb54442d18p+2 / double(length - 1), 0x1.921fb54442d18p+3 / double(length - 1)};
    double cosines[2];
    krosCos(angles, cosines, 2);
    // 0.46 cos(i a) follows from its predecessors, from the fourth on from those two and four places before.
    const double twice = 2 * cosines[0], twiceDouble = 2 * cosines[1];
    double next[4] = {0.46, 0.46 * twice - 0.46 * cosines[0]};
    next[2] = next[1] * twice - next[0];
    next[3] = next[2] * twice - next[1];
    for (int64_t i = 0; i < length / 2; ++i) {
        weight(src, dst, length, i, float(0.54 - next[0]));
        const double fourth = twiceDouble * next[2] - next[0];
        next[0] = next[1];
        next[1] = next[2];
        next[2] = next[3];
        next[3] = fourth;
    }
    return StatusOk;
}

template StatusCode krosBartlett(const float*, float*, int64_t);
template StatusCode krosHamming(const float*, float*, int64_t);
template StatusCode krosBartlett(const Complex32f*, Complex32f*, int64_t);
template StatusCode krosHamming(const Complex32f*, Complex32f*, int64_t);

StatusCode krosWinBartlett(float* srcDst, int64_t length) { return krosBartlett(srcDst, srcDst, length); }
StatusCode krosWinHamming(float* srcDst, int64_t length) { return krosHamming(srcDst, srcDst, length); }

}  // namespace q6
