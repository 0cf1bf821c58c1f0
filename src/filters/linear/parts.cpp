#include "filters/linear/parts.h"

#include <cmath>

#include "kernels/row/elements.h"
#include "simd/lanes.h"

namespace q6 {
namespace {

bool isWritten(int64_t element, Layout layout) { return element % layout.channels < layout.written; }

// rounded(sum) need not be whole: what is left is rounded in the caller's mode.
template <class Sum, class T, class Round>
void convert(const Sum* sums, int64_t length, T* dst, Layout layout, Round rounded) {
    if (sizeof(T) == 1 && layout.keepsAlpha()) length -= length % 4;
    for (int64_t i = 0; i < length; ++i)
        if (isWritten(i, layout)) store(dst + i, roundedTo<T>(double(rounded(load(sums + i)))));
}

int64_t shifted(int64_t sum, int shift, int roundMode) {
    const int64_t half = int64_t(1) << (shift - 1);
    if (roundMode == RoundZero) return sum >> shift;
    if (roundMode == RoundFinancial) return (sum + half) >> shift;
    return (sum + half - 1 + (sum >> shift & 1)) >> shift;
}

template <class Real> Real quotient(Real sum, Real value, int shift, int roundMode) {
    const Real exact = shift ? sum * value : sum / value;
    return roundMode == RoundFinancial ? std::copysign(std::trunc(std::fabs(exact) + Real(0.5)), exact) : exact;
}

// One sum (Values is float), or four that lie side by side.
template <class Values> Values sumInOrder(Rows<const float> window, int channels, const float* table, Size2D kernel) {
    Values sum = 0.0f;
    for (int y = 0; y < kernel.height; ++y)
        for (int64_t x = 0; x < kernel.width; ++x, table += 4)
            sum = sum + loadAs<Values>(window.at(x * channels, y)) * loadAs<Values>(table);
    return sum;
}

}  // namespace

void ownAFilterRow_16s(const int16_t* src, int32_t* sums, int64_t length, const int16_t* pairs, int taps,
                       bool accumulate, Layout layout) {
    for (int64_t i = 0; i < length * layout.channels; ++i) {
        uint32_t sum = accumulate ? uint32_t(load(sums + i)) : 0;
        for (int64_t k = 0; k < taps; ++k)
            sum += uint32_t(load(src + i + k * layout.channels) * pairs[k / 2 * 8 + k % 2]);
        store(sums + i, int32_t(sum));
    }
}

void ownAConvert32s_8u(const int32_t* sums, int64_t length, uint8_t* dst, float scale, int shift, Layout layout) {
    if (shift) ownAConvert_Round32s_8u(sums, length, dst, 1, shift, RoundNear, layout);
    else convert(sums, length, dst, layout, [=](int32_t sum) { return float(sum) * scale; });
}

void ownAConvert_Round32s_8u(const int32_t* sums, int64_t length, uint8_t* dst, float divisor, int shift, int roundMode,
                             Layout layout) {
    if (shift) convert(sums, length, dst, layout, [=](int32_t sum) { return shifted(sum, shift, roundMode); });
    else convert(sums, length, dst, layout, [=](int32_t sum) { return quotient(float(sum), divisor, 0, roundMode); });
}

void ownAConvert_Round32s_16s(const int32_t* sums, int64_t length, int16_t* dst, float value, int shift, int roundMode,
                              Layout layout) {
    convert(sums, length, dst, layout, [=](int32_t sum) { return quotient<double>(sum, value, shift, roundMode); });
}

void ownAConvert_Round32f_16u(const float* sums, int64_t length, uint16_t* dst, float value, int shift, int roundMode,
                              Layout layout) {
    convert(sums, length, dst, layout, [=](float sum) { return quotient(sum, value, shift, roundMode); });
}

bool owniFilter_32f(Rows<const float> window, Rows<float> dst, Size2D size, const float* lastTap, Size2D kernel,
                    float* table, Layout layout) {
    if (kernel.width < 3) return false;
    using Four = Lanes<float, 4>;
    for (int64_t i = 0; i < int64_t(kernel.width) * kernel.height; ++i) Four(load(lastTap - i)).store(table + 4 * i);
    const int64_t elements = int64_t(size.width) * layout.channels;
    for (int64_t y = 0; y < size.height; ++y) {
        int64_t x = 0;
        for (; x + 4 <= elements; x += 4) {
            const Four sums = sumInOrder<Four>(window.from(x, y), layout.channels, table, kernel);
            if (layout.keepsAlpha()) __builtin_memcpy(dst.at(x, y), &sums, 3 * sizeof(float));
            else sums.store(dst.at(x, y));
        }
        for (; x < elements; ++x)
            store(dst.at(x, y), sumInOrder<float>(window.from(x, y), layout.channels, table, kernel));
    }
    return true;
}

}  // namespace q6
