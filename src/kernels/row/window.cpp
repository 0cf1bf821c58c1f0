#include "kernels/row/window.h"

#include "frame/image.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6 {
namespace {

void weight(float* row, int64_t length, int64_t i, float factor) {
    float* const front = row + i;
    float* const back = row + (length - 1 - i);
    store(front, load(front) * factor);
    store(back, load(back) * factor);
}

}  // namespace

StatusCode krosWinBartlett(float* srcDst, int64_t length) {
    if (!srcDst) return StatusNullPointer;
    if (length < 3) return StatusBadSize;
    if (length == 3) {  // also where the ends are no numbers
        store(srcDst, 0);
        store(srcDst + 2, 0);
        return StatusOk;
    }
    const float step = float(2.0 / double(length - 1));
    float factors[4] = {0, step, 2 * step, 3 * step};
    int64_t i = 0;
    for (; i <= length / 2 - 4; i += 4)
        for (int k = 0; k < 4; ++k) {
            weight(srcDst, length, i + k, factors[k]);
            factors[k] += 4 * step;
        }
    for (; i < length / 2; ++i, factors[0] += step) weight(srcDst, length, i, factors[0]);
    return StatusOk;
}

StatusCode krosWinHamming(float* srcDst, int64_t length) {
    if (!srcDst) return StatusNullPointer;
    if (length < 3) return StatusBadSize;
    const double angles[] = {0x1.921fb54442d18p+2 / double(length - 1), 0x1.921fb54442d18p+3 / double(length - 1)};
    double cosines[2];
    krosCos(angles, cosines, 2);
    // 0.46 cos(i a) follows from its predecessors, from the fourth on from those two and four places before.
    const double twice = 2 * cosines[0], twiceDouble = 2 * cosines[1];
    double next[4] = {0.46, 0.46 * twice - 0.46 * cosines[0]};
    next[2] = next[1] * twice - next[0];
    next[3] = next[2] * twice - next[1];
    for (int64_t i = 0; i < length / 2; ++i) {
        weight(srcDst, length, i, float(0.54 - next[0]));
        const double fourth = twiceDouble * next[2] - next[0];
        next[0] = next[1];
        next[1] = next[2];
        next[2] = next[3];
        next[3] = fourth;
    }
    return StatusOk;
}

}  // namespace q6
