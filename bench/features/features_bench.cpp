/*
 * Measures gradient vectors, HOG descriptors and LBP functions, each against a copy of a stated
 * number of bytes. The templates deduce their pixel types from the signature of the function given
 * at registration, allocate images, specs and buffers up front, and leave just the library call to
 * the lambda that relativeToCopy gets. zeroBorder supplies the border argument, whose type also
 * tells gradient and hog whether pixels have one or three channels. The HOG runs need kroiHOGInit
 * to fill the spec before the first call.
 */
#include <kro/gradients.h>
#include <kro/hog.h>
#include <kro/lbp.h>

#include <numeric>

#include "support/relative.h"

using namespace bench;

// The cast comes before the product, so the multiplication is done in size_t and not in int.
const size_t pixels = size_t(size.width) * size.height;

// Value is either a pointer to one border value per channel or the single value itself. The array
// is static because the caller uses the pointer after the return.
template <class Value> Value zeroBorder() {
    static const std::remove_pointer_t<Value> zeros[3] = {};
    if constexpr (std::is_pointer_v<Value>) return zeros;
    else return 0;
}

enum Wanted { derivatives, magnitudeAndAngle, magnitude };

// T, G and Value follow from the function's signature. The image x takes the first derivative or,
// for the other two choices, the magnitude, as no run asks for both.
template <class T, class G, class Value>
void gradient(benchmark::State& state,
              StatusCode (*function)(const T*, int, G*, int, G*, int, G*, int, float*, int, Size2D, MaskSize, NormType,
                                     unsigned, Value, uint8_t*),
              Wanted wanted, MaskSize mask = Mask3x3, Size2D region = size) {
    const int channels = std::is_pointer_v<Value> ? 3 : 1;
    Image<T> src(channels);
    Image<G> x, y;
    Image<float> angle;
    int bytes = 0;
    // The size depends on region, mask and channels, so the query must get the same values as the
    // call below.
    kroiGradientVectorGetBufferSize(region, mask, dataTypeOf<T>, channels, &bytes);
    std::vector<uint8_t> buffer(bytes);
    const bool both = wanted == derivatives;
    relativeToCopy(state, pixels * channels * sizeof(T), [&] {
        // Outputs that are not wanted are null: derivatives drops magnitude and angle, magnitude
        // drops everything but itself.
        function(src.data(), src.step, both ? x.data() : nullptr, x.step, both ? y.data() : nullptr, y.step,
                 both ? nullptr : x.data(), x.step, wanted == magnitudeAndAngle ? angle.data() : nullptr, angle.step,
                 region, mask, NormL2, BorderReplicate, zeroBorder<Value>(), buffer.data());
    });
}
BENCHMARK_CAPTURE(gradient, Sobel_8u_both, kroiGradientVectorSobel_8u16s_C1R, derivatives);
BENCHMARK_CAPTURE(gradient, Sobel_8u_polar, kroiGradientVectorSobel_8u16s_C1R, magnitudeAndAngle);
BENCHMARK_CAPTURE(gradient, Sobel_8u_magnitude, kroiGradientVectorSobel_8u16s_C1R, magnitude);
BENCHMARK_CAPTURE(gradient, Sobel5x5_8u_both, kroiGradientVectorSobel_8u16s_C1R, derivatives, Mask5x5);
BENCHMARK_CAPTURE(gradient, Sobel_8u_C3_both, kroiGradientVectorSobel_8u16s_C3C1R, derivatives);
BENCHMARK_CAPTURE(gradient, Scharr_16u_both, kroiGradientVectorScharr_16u32f_C1R, derivatives);
BENCHMARK_CAPTURE(gradient, Sobel_32f_polar_patch, kroiGradientVectorSobel_32f_C1R, magnitudeAndAngle, Mask3x3,
                  {64, 64});
BENCHMARK_CAPTURE(gradient, Sobel_32f_both, kroiGradientVectorSobel_32f_C1R, derivatives);
BENCHMARK_CAPTURE(gradient, Sobel_32f_C3_both, kroiGradientVectorSobel_32f_C3C1R, derivatives);

constexpr HogConfig pedestrians = {0, 8, 16, 8, 9, 4.0f, 0.2f, {64, 128}};
// Floats per window. In the usual HOG layout a 64x128 window has 7 x 15 overlapping blocks of 4
// cells with 9 bins: 105 * 36 = 3780. It has to change along with the configuration above.
constexpr int descriptorLength = 3780;

// One window of 64x128, wherever it lies. In a ramp every pixel votes for the same bins.
template <class Value>
void hog(benchmark::State& state,
         StatusCode (*function)(const uint8_t*, int, Size2D, const Point2D*, int, float*, const HogSpec*, unsigned,
                                Value, uint8_t*),
         bool isRamp, Size2D region = pedestrians.windowSize) {
    const int channels = std::is_pointer_v<Value> ? 3 : 1;
    Image<uint8_t> src(channels);
    // iota counts in int and each store keeps the low eight bits, so the ramp starts again at 0
    // after 255.
    if (isRamp) std::iota(src.pixels.begin(), src.pixels.end(), 0);
    // The scratch buffer grows with the region, not the window: 12 bytes a pixel, or 98304 for
    // 64x128.
    std::vector<uint8_t> spec(1 << 13), buffer(12 * region.width * region.height);
    std::vector<float> descriptor(descriptorLength);
    kroiHOGInit(&pedestrians, (HogSpec*)spec.data());
    // The bytes are those of the window even if the region is larger, so both 8u_C1 runs are held
    // against the same copy.
    relativeToCopy(state, 64 * 128 * channels, [&] {
        function(src.data(), src.step, region, nullptr, 1, descriptor.data(), (HogSpec*)spec.data(), BorderReplicate,
                 zeroBorder<Value>(), buffer.data());
    });
}
BENCHMARK_CAPTURE(hog, 8u_C1, kroiHOG_8u32f_C1R, false);
BENCHMARK_CAPTURE(hog, 8u_C1_in_large_region, kroiHOG_8u32f_C1R, false, size);
BENCHMARK_CAPTURE(hog, 8u_C1_ramp, kroiHOG_8u32f_C1R, true);
BENCHMARK_CAPTURE(hog, 8u_C3, kroiHOG_8u32f_C3R, false);

// All such windows of a region of 320x240, eight pixels apart, as a detector asks for them.
void hogScan(benchmark::State& state) {
    constexpr Size2D region = {320, 240};
    std::vector<Point2D> windows;
    // The <= keeps windows that end exactly at the edge. With x from 0 to 256 and y from 0 to 112
    // that makes 33 * 15 = 495 windows.
    for (int y = 0; y + 128 <= region.height; y += 8)
        for (int x = 0; x + 64 <= region.width; x += 8) windows.push_back({x, y});
    Image<uint8_t> src;
    std::vector<uint8_t> spec(1 << 13), buffer(12 * region.width * region.height);
    // Descriptors of all windows lie in one block, 3780 floats for each.
    std::vector<float> descriptors(descriptorLength * windows.size());
    kroiHOGInit(&pedestrians, (HogSpec*)spec.data());
    relativeToCopy(state, region.width * region.height, [&] {
        kroiHOG_8u32f_C1R(src.data(), src.step, region, windows.data(), int(windows.size()), descriptors.data(),
                          (HogSpec*)spec.data(), BorderReplicate, 0, buffer.data());
    });
}
BENCHMARK(hogScan);

template <class T, class Code>
void codes(benchmark::State& state, StatusCode (*function)(const T*, int, Code*, int, Size2D, LbpMode, unsigned)) {
    Image<T> src;
    Image<Code> dst;
    // The copy is as large as the source, also where the codes are wider than the pixels.
    relativeToCopy(state, pixels * sizeof(T),
                   [&] { function(src.data(), src.step, dst.data(), dst.step, size, 0, 0); });
}
BENCHMARK_CAPTURE(codes, 3x3_8u, kroiLBPImageMode3x3_8u_C1R);
BENCHMARK_CAPTURE(codes, 3x3_32f, kroiLBPImageMode3x3_32f8u_C1R);
BENCHMARK_CAPTURE(codes, 5x5_8u16u, kroiLBPImageMode5x5_8u16u_C1R);

template <class T>
void correlation(benchmark::State& state,
                 StatusCode (*function)(const T*, int, const T*, int, T*, int, Size2D, int, unsigned)) {
    Image<T> a, b, dst;
    // Two images are read, but the copy it is compared with has the bytes of one.
    relativeToCopy(state, pixels * sizeof(T),
                   [&] { function(a.data(), a.step, b.data(), b.step, dst.data(), dst.step, size, 7, 0); });
}
BENCHMARK_CAPTURE(correlation, 8u, kroiLBPImageHorizCorr_8u_C1R);
BENCHMARK_CAPTURE(correlation, 16u, kroiLBPImageHorizCorr_16u_C1R);
