#include "kernels/row/arithmetic.h"

#include "kernels/row/copy.h"

namespace q6 {

template <class T, class Operation>
static void combineRows(Operation operation, const T* src1, const T* src2, T* dst, int64_t length) {
    mapRow<16 / sizeof(T)>(operation, length, dst, src2, src1);
}

template <class T> void krosAdd(const T* src1, const T* src2, T* dst, int64_t length) {
    combineRows([](auto a, auto b) KRO_INLINE_LAMBDA { return Addition::apply(a, b); }, src1, src2, dst, length);
}
template void krosAdd(const uint8_t*, const uint8_t*, uint8_t*, int64_t);
template void krosAdd(const uint16_t*, const uint16_t*, uint16_t*, int64_t);
template void krosAdd(const float*, const float*, float*, int64_t);

void krosSub(const float* src1, const float* src2, float* dst, int64_t length) {
    combineRows([](auto a, auto b) KRO_INLINE_LAMBDA { return a - b; }, src1, src2, dst, length);
}
void krosMul(const float* src1, const float* src2, float* dst, int64_t length) {
    combineRows([](auto a, auto b) KRO_INLINE_LAMBDA { return a * b; }, src1, src2, dst, length);
}
void krosMul(const Complex32f* src1, const Complex32f* src2, Complex32f* dst, int64_t length) {
    combineRows([](auto a, auto b) KRO_INLINE_LAMBDA { return multiplyComplex(a, b); }, &src1->re, &src2->re, &dst->re,
                2 * length);
}

static void copyUnlessSame(const auto* src, auto* dst, int64_t length) {
    if (src != dst) copyRow(dst, src, length);
}

void krosAddC(const float* src, float* dst, int64_t length, float value) {
    if (value == 0) return copyUnlessSame(src, dst, length);
    mapRow<4>([=](auto a) KRO_INLINE_LAMBDA { return a + value; }, length, dst, src);
}
void krosSubC(const float* src, float* dst, int64_t length, float value) {
    if (value == 0) return copyUnlessSame(src, dst, length);
    mapRow<4>([=](auto a) KRO_INLINE_LAMBDA { return a - value; }, length, dst, src);
}
template <class T> void krosMulC(const T* src, T* dst, int64_t length, T value) {
    if (value == 1) return copyUnlessSame(src, dst, length);
    if (value == 0) {
        value = 0;  // it may be -0
        return fillRow(dst, length, &value);
    }
    mapRow<16 / sizeof(T)>([=](auto a) KRO_INLINE_LAMBDA { return a * value; }, length, dst, src);
}
template void krosMulC(const float*, float*, int64_t, float);
template void krosMulC(const double*, double*, int64_t, double);

void krosAddProductC(const float* src, float* srcDst, int64_t length, float value) {
    const float* const sums = srcDst;
    mapRow<4>([=](auto a, auto b) KRO_INLINE_LAMBDA { return a + b * value; }, length, srcDst, sums, src);
}

}  // namespace q6
