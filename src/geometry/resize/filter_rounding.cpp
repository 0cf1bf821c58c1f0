// Real weights of the resize filter become integers. What rounding gains or loses is handed out unit by unit.
#include <algorithm>
#include <cmath>

#include "geometry/resize/filter.h"

namespace q6::resize {

namespace {

// The tap from `first` to before `end` that takes the next unit: in effect the one with the largest weight.
int tapForUnit(const int32_t* weights, const float* real, int first, int end, int unit, int otherwise) {
    int choice = otherwise;
    float best = 100;
    for (int k = first; k < end; ++k) {
        const float adjusted = float(weights[k] + unit);
        const float score = real[k] - adjusted >= 0 ? real[k] - adjusted : -real[k] - adjusted;
        if (score < best) {
            best = score;
            choice = k;
        }
    }
    return choice;
}

}  // namespace

void integerWeights(int32_t* to, const float* real, int taps, float sum, bool isOnPixel, int total) {
    const int half = taps / 2;
    for (int k = 0; k < taps; ++k) {  // halves away from zero
        const float scaled = real[k] * float(total) / sum;
        const int32_t magnitude = int32_t(double(std::fabs(scaled)) + 0.5);
        to[k] = scaled < 0 ? -magnitude : magnitude;
    }
    int deficit = total;
    for (int k = 0; k < taps; ++k) deficit -= to[k];
    const int unit = deficit > 0 ? 1 : -1;

    const int first = isOnPixel ? 0 : 1;  // between pixels, tap 0 is not used
    const auto opposite = [=](int k) {
        return taps - 1 + first - k;
    };
    bool isSymmetric = true;
    for (int k = first; k < first + half; ++k) isSymmetric &= to[k] == to[opposite(k)];
    if (!isSymmetric) {
        if (isOnPixel) return;
        for (; deficit != 0; deficit -= unit) to[tapForUnit(to, real, 1, taps, unit, 0)] += unit;
        return;
    }
    if (deficit % 2 != 0) {
        if (!isOnPixel) return;
        to[half] += unit;
        deficit -= unit;
    }
    for (; deficit != 0; deficit -= 2 * unit) {
        const int k = tapForUnit(to, real, first, first + half, unit, first);
        to[k] += unit;
        to[opposite(k)] += unit;
    }
}

}  // namespace q6::resize
