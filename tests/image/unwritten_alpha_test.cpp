// The functions that promise never to write alpha.
#include <gtest/gtest.h>
#include <kro/arithmetic.h>
#include <kro/threshold.h>

#include <type_traits>
#include <vector>

#include "support/unwritable_alpha.h"

namespace {

// call(src, dst, size) runs a function on one row.
template <class T, class Call> void expectAlphaUnwritten(Call call) {
    const test::UnwritableAlpha memory;
    for (const int width : {1, 2, 3, 4, 9, 32}) {
        const std::vector<T> src(4 * size_t(width), T(7));
        EXPECT_EQ(StatusOk, call(src.data(), memory.row<T>(width), Size2D{width, 1}));
    }
}

constexpr int step = 1024;

template <class T, class... More>
void check(StatusCode (*images)(const T*, int, const T*, int, T*, int, Size2D, More...),
           std::type_identity_t<More>... more) {
    expectAlphaUnwritten<T>(
        [=](const T* src, T* dst, Size2D size) { return images(src, step, src, step, dst, step, size, more...); });
}
template <class T, class... More>
void check(StatusCode (*constants)(const T*, int, const T*, T*, int, Size2D, More...),
           std::type_identity_t<More>... more) {
    expectAlphaUnwritten<T>(
        [=](const T* src, T* dst, Size2D size) { return constants(src, step, src, dst, step, size, more...); });
}
template <class T, class... More>
void check(StatusCode (*function)(const T*, int, T*, int, Size2D, More...), std::type_identity_t<More>... more) {
    expectAlphaUnwritten<T>(
        [=](const T* src, T* dst, Size2D size) { return function(src, step, dst, step, size, more...); });
}

TEST(Alpha, isNeverWrittenInIntegers) {
    for (const int factor : {0, 1, 3, 15, 40, -2, -6}) {
        check(kroiAdd_16s_AC4RSfs, factor);
        check(kroiAdd_16u_AC4IRSfs, factor);
        check(kroiSubC_16u_AC4RSfs, factor);
        check(kroiMul_16u_AC4RSfs, factor);
        check(kroiMulC_16s_AC4RSfs, factor);
        check(kroiDiv_8u_AC4RSfs, factor);
        check(kroiDiv_16u_AC4IRSfs, factor);
        check(kroiDivC_8u_AC4RSfs, factor);
        check(kroiDivC_16s_AC4RSfs, factor);
        check(kroiDiv_Round_16s_AC4RSfs, RoundFinancial, factor);
        check(kroiSqr_8u_AC4RSfs, factor);
        check(kroiSqrt_8u_AC4RSfs, factor);
        check(kroiSqrt_16u_AC4RSfs, factor);
    }
    check(kroiAbs_16s_AC4R);
}

TEST(Alpha, isNeverWrittenInFloats) {
    check(kroiAdd_32f_AC4R);
    check(kroiSubC_32f_AC4R);
    check(kroiMul_32f_AC4R);
    check(kroiDiv_32f_AC4IR);
    check(kroiDivC_32f_AC4R);
    check(kroiSqr_32f_AC4R);
    check(kroiSqrt_32f_AC4R);
    check(kroiAbs_32f_AC4R);
    const float values[] = {1, 2, 3};
    check(kroiThreshold_LTVal_32f_AC4R, values, values);
    check(kroiThreshold_Val_32f_AC4R, values, values, CmpGreater);
    check(kroiThreshold_LTValGTVal_32f_AC4R, values, values, values, values);
}

}  // namespace
