// Complex rows by magnitude and phase, a block at a time: real and imaginary parts lie apart only on the way.
#include <algorithm>

#include "kernels/row/complex.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6 {

constexpr int64_t block = 256;

StatusCode krosPhase(const Complex32f* src, float* dst, int64_t length) {
    if (!src || !dst) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    for (int64_t i = 0; i < length; i += block) {
        const int64_t count = std::min(block, length - i);
        float re[block], im[block];
        splitRow({re, im}, (const Pixel<float, 2>*)(src + i), count);
        krosAtan2(im, re, dst + i, count);
    }
    return StatusOk;
}

StatusCode krosPolarToCart(const float* magnitudes, const float* phases, Complex32f* dst, int64_t length) {
    if (!magnitudes || !phases || !dst) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    const auto joined = [](auto magnitude, auto cosine, auto sine) KRO_INLINE_LAMBDA {
        return bitsAs<uint64_t>(interleave(cosine * magnitude, sine * magnitude));
    };
    for (int64_t i = 0; i < length; i += block) {
        const int64_t count = std::min(block, length - i);
        float sines[block], cosines[block];
        krosSinCos(phases + i, sines, cosines, count);
        mapRow<4>(joined, count, (uint64_t*)(dst + i), magnitudes + i, &cosines[0], &sines[0]);
    }
    return StatusOk;
}

}  // namespace q6
