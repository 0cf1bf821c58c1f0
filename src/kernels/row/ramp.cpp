#include "kernels/row/ramp.h"

#include <immintrin.h>

#include <algorithm>
#include <limits>

#include "kernels/row/copy.h"
#include "kernels/row/elements.h"

namespace q6 {
namespace {

// Calls put(i, value) for every element; the sums begin anew, four and sixteen at a time, after `start` elements.
template <class Put> void addUp(int64_t length, int64_t start, float offset, float slope, Put put) {
    float rise[4] = {0 * slope, slope, 2 * slope, 3 * slope}, values[16];
    int64_t i = 0;
    for (; i < std::min(start, length); ++i) {
        put(i, rise[0] + offset);
        for (float& each : rise) each += slope;
    }
    for (int k = 0; k < 16; ++k) {
        values[k] = rise[k % 4] + offset;
        rise[k % 4] += 4 * slope;
    }
    for (; i <= length - 16; i += 16)
        for (int k = 0; k < 16; ++k) {
            put(i + k, values[k]);
            values[k] += 16 * slope;
        }
    for (; i < length; ++i) {
        put(i, values[0]);
        values[0] += slope;
    }
}

template <class T> void fill(T* dst, int64_t length, T value) { fillRow(dst, length, &value); }

// The elements before the first 16-byte boundary, which rows at odd addresses never meet.
template <class T> int64_t headOf(const T* row, int64_t length) {
    const int64_t bytes = -uintptr_t(row) % 16;
    return bytes % sizeof(T) == 0 ? bytes / int64_t(sizeof(T)) : length;
}

template <class T> void addUpIntegers(T* dst, int64_t length, float offset, float slope) {
    constexpr int bias = std::is_same_v<T, uint16_t> ? 32768 : 0;  // these are added up as signed values
    constexpr int lowest = std::numeric_limits<T>::min() - bias, highest = std::numeric_limits<T>::max() - bias;
    addUp(length, headOf(dst, length), offset - bias, slope, [=](int64_t i, float value) {
        const float limited = std::min(value, float(highest));  // what no int holds would become the lowest
        store(dst + i, T(std::max(_mm_cvtss_si32(_mm_set_ss(limited)), lowest) + bias));
    });
}

template <class T> void computeEach(T* dst, int64_t length, double offset, double slope) {
    for (int64_t i = 0; i < length; ++i) {
        const double value = offset + slope * double(i);
        if constexpr (std::is_integral_v<T>) store(dst + i, roundedTo<T>(value));
        else store(dst + i, float(value));
    }
}

// The ends beyond the range of T are filled; only what lies between is added up.
template <class T> void integerRamp(T* dst, int64_t length, float offset, float slope) {
    constexpr T lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
    if (slope == 0) {
        const float rounded = offset > 0 ? offset + 0.5f : offset < 0 ? offset - 0.5f : 0;
        return fill(dst, length, T(std::clamp(rounded, float(lowest), float(highest))));
    }
    if (length > longestSummedRamp) return computeEach(dst, length, offset, slope);
    const auto firstPast = [&](float limit) {
        const float index = (limit - offset) * (1 / slope);
        return index >= 0 ? int64_t(std::min(index + 1, 0x1p62f)) : 0;
    };
    const T start = slope > 0 ? lowest : highest, end = slope > 0 ? highest : lowest;
    if (const int64_t past = firstPast(end); past > 0 && past < length) {
        fill(dst + past, length - past, end);
        length = past;
    }
    const int64_t before = std::min(firstPast(start), length);
    fill(dst, before, start);
    addUpIntegers(dst + before, length - before, offset + float(before) * slope, slope);
}

}  // namespace

template <class T> StatusCode krosVectorSlope(T* dst, int64_t length, float offset, float slope) {
    if (!dst) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    if constexpr (std::is_integral_v<T>) integerRamp(dst, length, offset, slope);
    else if (length > longestSummedRamp) computeEach(dst, length, offset, slope);
    else addUp(length, headOf(dst, length), offset, slope, [=](int64_t i, float value) { store(dst + i, value); });
    return StatusOk;
}
template StatusCode krosVectorSlope(uint8_t*, int64_t, float, float);
template StatusCode krosVectorSlope(uint16_t*, int64_t, float, float);
template StatusCode krosVectorSlope(int16_t*, int64_t, float, float);
template StatusCode krosVectorSlope(float*, int64_t, float, float);

template <class T> StatusCode krosVectorSlopeInDoubles(T* dst, int64_t length, double offset, double slope) {
    if (!dst) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    constexpr uint32_t bias = std::is_same_v<T, uint32_t> ? 0x80000000 : 0;  // these are added up as signed values
    if (bias) offset -= bias;
    const auto put = [=](int64_t i, double value) {
        if constexpr (std::is_integral_v<T>) store(dst + i, T(uint32_t(roundedTo<int32_t>(value)) + bias));
        else store(dst + i, value);
    };
    const int64_t head = std::min(int64_t(-uintptr_t(dst) % 16 / sizeof(T)), length);
    for (int64_t i = 0; i < head; ++i) put(i, double(i) * slope + offset);
    double values[8];
    for (int k = 0; k < 8; ++k) values[k] = double(head + k) * slope + offset;
    for (int64_t i = 0; i < length - head; ++i) {
        put(head + i, values[i % 8]);
        values[i % 8] += 8 * slope;
    }
    return StatusOk;
}
template StatusCode krosVectorSlopeInDoubles(int32_t*, int64_t, double, double);
template StatusCode krosVectorSlopeInDoubles(uint32_t*, int64_t, double, double);
template StatusCode krosVectorSlopeInDoubles(double*, int64_t, double, double);

}  // namespace q6
