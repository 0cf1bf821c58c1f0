#include "kernels/row/arithmetic.h"

#include "kernels/row/copy.h"

namespace q6 {
namespace {

template <class... T> StatusCode check(int64_t length, const T*... rows) {
    if (anyNull(rows...)) return StatusNullPointer;
    return length < 1 ? StatusBadSize : StatusOk;
}

template <class Kernel, class T, class... From>
StatusCode mapChecked(Kernel kernel, int64_t length, T* dst, const From*... src) {
    const StatusCode status = check(length, dst, src...);
    if (status == StatusOk) mapRow<16 / sizeof(T)>(kernel, length, dst, src...);
    return status;
}

template <class T> StatusCode copyChecked(const T* src, T* dst, int64_t length) {
    const StatusCode status = check(length, src, dst);
    if (status == StatusOk && src != dst) copyRow(dst, src, length);
    return status;
}

// Complex products: each real product is rounded, then their difference or sum.
template <int N> KRO_INLINE Lanes<float, N> multiplyComplex(Lanes<float, N> a, Lanes<float, N> b) {
    return eachRegister<Lanes<float, N>>([&](int i) KRO_INLINE_LAMBDA {
        const __m128 x = (__m128)a.r[i], y = (__m128)b.r[i], swapped = _mm_shuffle_ps(x, x, _MM_SHUFFLE(2, 3, 0, 1));
        return _mm_addsub_ps(_mm_mul_ps(x, _mm_moveldup_ps(y)), _mm_mul_ps(swapped, _mm_movehdup_ps(y)));
    });
}

}  // namespace

template <class T> StatusCode krosAdd(const T* src1, const T* src2, T* dst, int64_t length) {
    return mapChecked([](auto a, auto b) KRO_INLINE_LAMBDA { return Addition::apply(a, b); }, length, dst, src2, src1);
}
template StatusCode krosAdd(const uint8_t*, const uint8_t*, uint8_t*, int64_t);
template StatusCode krosAdd(const uint16_t*, const uint16_t*, uint16_t*, int64_t);
template StatusCode krosAdd(const float*, const float*, float*, int64_t);

StatusCode krosSub(const float* src1, const float* src2, float* dst, int64_t length) {
    return mapChecked([](auto a, auto b) KRO_INLINE_LAMBDA { return a - b; }, length, dst, src2, src1);
}
StatusCode krosMul(const float* src1, const float* src2, float* dst, int64_t length) {
    return mapChecked([](auto a, auto b) KRO_INLINE_LAMBDA { return a * b; }, length, dst, src2, src1);
}
StatusCode krosMul(const Complex32f* src1, const Complex32f* src2, Complex32f* dst, int64_t length) {
    return mapChecked([](auto a, auto b) KRO_INLINE_LAMBDA { return multiplyComplex(a, b); }, 2 * length, (float*)dst,
                      (const float*)src2, (const float*)src1);
}

StatusCode krosAddC(const float* src, float* dst, int64_t length, float value) {
    if (value == 0) return copyChecked(src, dst, length);
    return mapChecked([=](auto a) KRO_INLINE_LAMBDA { return a + value; }, length, dst, src);
}
StatusCode krosSubC(const float* src, float* dst, int64_t length, float value) {
    if (value == 0) return copyChecked(src, dst, length);
    return mapChecked([=](auto a) KRO_INLINE_LAMBDA { return a - value; }, length, dst, src);
}
template <class T> StatusCode krosMulC(const T* src, T* dst, int64_t length, T value) {
    if (value == 1) return copyChecked(src, dst, length);
    if (value != 0) return mapChecked([=](auto a) KRO_INLINE_LAMBDA { return a * value; }, length, dst, src);
    const T zero = 0;  // the value may be -0
    const StatusCode status = check(length, src, dst);
    if (status == StatusOk) fillRow(dst, length, &zero);
    return status;
}
template StatusCode krosMulC(const float*, float*, int64_t, float);
template StatusCode krosMulC(const double*, double*, int64_t, double);

StatusCode krosAddProductC(const float* src, float* srcDst, int64_t length, float value) {
    return mapChecked([=](auto a, auto b) KRO_INLINE_LAMBDA { return a + b * value; }, length, srcDst, srcDst, src);
}

}  // namespace q6
