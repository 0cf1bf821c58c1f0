// Complex rows by magnitude and phase, a block at a time: real and imaginary parts lie apart only on the way.
#include <algorithm>

#include "frame/image.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6 {

constexpr int64_t block = 128;

StatusCode krosPhase(const Complex32f* src, float* dst, int64_t length) {
    if (!src || !dst) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    for (int64_t i = 0; i < length; i += block) {
        const int64_t count = std::min(block, length - i);
        float re[block], im[block];
        for (int64_t k = 0; k < count; ++k) {
            const Complex32f value = load(src + i + k);
            re[k] = value.re;
            im[k] = value.im;
        }
        krosAtan2(im, re, dst + i, count);
    }
    return StatusOk;
}

StatusCode krosPolarToCart(const float* magnitudes, const float* phases, Complex32f* dst, int64_t length) {
    if (!magnitudes || !phases || !dst) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    for (int64_t i = 0; i < length; i += block) {
        const int64_t count = std::min(block, length - i);
        float sines[block], cosines[block];
        krosSinCos(phases + i, sines, cosines, count);
        for (int64_t k = 0; k < count; ++k) {
            const float magnitude = load(magnitudes + i + k);
            store(dst + i + k, {magnitude * cosines[k], magnitude * sines[k]});
        }
    }
    return StatusOk;
}

}  // namespace q6
