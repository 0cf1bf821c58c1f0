// Where a mask is much wider than its sigma, the outer weights are denormal or make denormal products. Some processors
// take 150 cycles for each, so nothing may be computed with them.
#include <kro/kro.h>

#include <cmath>

#include "frame/rounding.h"
#include "support/volume.h"

using namespace test;

namespace {

constexpr Size2D region = {96, 64};

// The taps of a Gaussian blur, with up to three dimensions.
std::vector<float> blur(Size3D size, float sigma) {
    std::vector<float> taps;
    for (int z = -(size.depth / 2); z <= size.depth / 2; ++z)
        for (int y = -(size.height / 2); y <= size.height / 2; ++y)
            for (int x = -(size.width / 2); x <= size.width / 2; ++x)
                taps.push_back(std::exp(-float(x * x + y * y + z * z) / (2 * sigma * sigma)));
    return taps;
}

template <class T> Image<T> picture() {
    return Image<T>(region.width, region.height, 1, wholeSteps[1]).fill([](int x, int y, int) {
        return x % 9 + y % 7 ? 0 : 100;
    });
}

template <class Call> void expectNone(Call call) {
    _MM_SET_EXCEPTION_STATE(0);
    const StatusCode status = call();
    EXPECT_EQ(0u, _MM_GET_EXCEPTION_STATE() & (_MM_EXCEPT_DENORM | _MM_EXCEPT_UNDERFLOW));
    EXPECT_EQ(StatusOk, status);
}

template <class T, class Function> void expectNoneInFilter(Function function, Size2D kernel, float sigma) {
    const std::vector<float> taps = blur({kernel.width, kernel.height, 1}, sigma);
    int specSize, bufferSize;
    ASSERT_EQ(StatusOk, kroiFilterBorderGetSize(kernel, region, dataTypeOf<T>, DataType32f, 1, &specSize, &bufferSize));
    Block spec(specSize), buffer(bufferSize);
    ASSERT_EQ(StatusOk, kroiFilterBorderInit_32f(taps.data(), kernel, dataTypeOf<T>, 1, RoundNear, spec));
    Image<T> src = picture<T>(), dst(src);
    expectNone([&] {
        return function(src.data(), src.step(), dst.data(), dst.step(), region, BorderReplicate, nullptr, spec, buffer);
    });
}

TEST(Denormals, linearFilter) {
    expectNoneInFilter<uint8_t>(kroiFilterBorder_8u_C1R, {7, 7}, 0.3f);
    expectNoneInFilter<float>(kroiFilterBorder_32f_C1R, {7, 7}, 0.3f);
    expectNoneInFilter<float>(kroiFilterBorder_32f_C1R, {15, 15}, 0.7f);
}

TEST(Denormals, linearFilterOfVolumes) {
    const Size3D kernel = {7, 7, 7}, size = {30, 20, 10};
    const std::vector<float> taps = blur(kernel, 0.3f);
    int specSize, bufferSize;
    ASSERT_EQ(StatusOk, krorFilterBorderGetSize(kernel, size, DataType32f, DataType32f, 1, &specSize, &bufferSize));
    Block spec(specSize), buffer(bufferSize);
    ASSERT_EQ(StatusOk, krorFilterBorderInit_32f(taps.data(), kernel, DataType32f, 1, spec));
    Volume<float> src(size), dst(size);
    expectNone([&] {
        return krorFilterBorder_32f_C1V(src.at(), src.planeStep(), src.rowStep(), dst.at(), dst.planeStep(),
                                        dst.rowStep(), size, BorderReplicate, nullptr, spec, buffer);
    });
}

TEST(Denormals, convolution) {
    const Size2D kernel = {7, 7};
    const std::vector<float> taps = blur({7, 7, 1}, 0.3f);
    int bufferSize;
    ASSERT_EQ(StatusOk, kroiConvGetBufferSize(region, kernel, DataType32f, 1, AlgDirect, &bufferSize));
    Block buffer(bufferSize);
    Image<float> src = picture<float>(), dst(region.width + 6, region.height + 6, 1, wholeSteps[1]);
    expectNone([&] {
        return kroiConv_32f_C1R(src.data(), src.step(), region, taps.data(), 7 * 4, kernel, dst.data(), dst.step(),
                                AlgDirect, buffer);
    });
}

TEST(Denormals, deconvolution) {
    const std::vector<float> taps = blur({9, 9, 1}, 0.5f);
    int size;
    const Size2D largest = {region.width + 8, region.height + 8};
    ASSERT_EQ(StatusOk, kroiDeconvLRGetSize_32f(1, 9, largest, &size));
    Block state(size);
    ASSERT_EQ(StatusOk, kroiDeconvLRInit_32f_C1R(state, taps.data(), 9, largest, 0.0001f));
    Image<float> src = picture<float>(), dst(src);
    expectNone([&] { return kroiDeconvLR_32f_C1R(src.data(), src.step(), dst.data(), dst.step(), region, 3, state); });
}

TEST(Denormals, bilateralFilter) {
    int specSize, bufferSize;
    ASSERT_EQ(StatusOk, kroiFilterBilateralGetBufferSize(FilterBilateralGauss, region, 7, DataType8u, 1, NormL1,
                                                         &specSize, &bufferSize));
    Block spec(specSize), buffer(bufferSize);
    ASSERT_EQ(StatusOk,
              kroiFilterBilateralInit(FilterBilateralGauss, region, 7, DataType8u, 1, NormL1, 900, 0.09, spec));
    Image<uint8_t> src = picture<uint8_t>(), dst(src);
    expectNone([&] {
        return kroiFilterBilateral_8u_C1R(src.data(), src.step(), dst.data(), dst.step(), region, BorderReplicate,
                                          nullptr, spec, buffer);
    });
}

TEST(Denormals, adaptiveThreshold) {
    int specSize, bufferSize;
    ASSERT_EQ(StatusOk, kroiThresholdAdaptiveGaussGetBufferSize(region, {7, 7}, DataType8u, 1, &specSize, &bufferSize));
    Block spec(specSize), buffer(bufferSize);
    ASSERT_EQ(StatusOk, kroiThresholdAdaptiveGaussInit(region, {7, 7}, DataType8u, 1, spec, 0.3f));
    Image<uint8_t> src = picture<uint8_t>(), dst(src);
    expectNone([&] {
        return kroiThresholdAdaptiveGauss_8u_C1R(src.data(), src.step(), dst.data(), dst.step(), region, 1, 255, 0,
                                                 BorderReplicate, 0, spec, buffer);
    });
}

TEST(Denormals, orientedGradients) {
    const HogConfig config = {0, 8, 16, 8, 9, 0.5f, 0.2f, region};
    int specSize, bufferSize, length;
    ASSERT_EQ(StatusOk, kroiHOGGetSize(&config, &specSize));
    Block spec(specSize);
    ASSERT_EQ(StatusOk, kroiHOGInit(&config, spec));
    ASSERT_EQ(StatusOk, kroiHOGGetBufferSize(spec, region, &bufferSize));
    ASSERT_EQ(StatusOk, kroiHOGGetDescriptorSize(spec, &length));
    Block buffer(bufferSize), descriptor(length);
    Image<uint8_t> src = picture<uint8_t>();
    expectNone([&] {
        return kroiHOG_8u32f_C1R(src.data(), src.step(), region, nullptr, 1, descriptor, spec, BorderReplicate, 0,
                                 buffer);
    });
}

// They stay where they can show, and the caller finds the register as it was.
TEST(Denormals, countInOtherModes) {
    const unsigned usual = _mm_getcsr() & ~unsigned(_MM_EXCEPT_MASK), flags = _MM_EXCEPT_INEXACT;
    const auto count = [](unsigned control) {
        volatile float least = 0x1p-149f;
        _mm_setcsr(control);
        volatile bool result;
        {
            const q6::NoDenormalsScope scope;
            result = least * 1 != 0;
        }
        EXPECT_EQ(control, _mm_getcsr());
        return result;
    };
    EXPECT_FALSE(count(usual | flags));
    EXPECT_TRUE(count(usual | _MM_ROUND_UP));
    EXPECT_TRUE(count(usual | _MM_ROUND_TOWARD_ZERO));
    EXPECT_TRUE(count(usual & ~unsigned(_MM_MASK_INVALID)));
    _mm_setcsr(usual);
}

}  // namespace
