/*
 * Times extrema, sums, moments, histograms and norms. `add` registers a call on a pair of images,
 * and the macros ONE and TWO write such calls for one or two sources. Results go to a few global
 * buffers that the benchmarks share, so their contents mean nothing from one benchmark to the
 * next. Initialising `added` at the end runs the five functions that register everything.
 */
#include <kro/histograms.h>
#include <kro/moments.h>
#include <kro/norms.h>
#include <kro/statistics.h>

#include <cmath>
#include <string>

#include "support/relative.h"

using namespace bench;

namespace {

// Two images that stay off the limits of their type, at which searches would end early.
template <class T> struct Images {
    explicit Images(int channels) : a(channels), b(channels) {
        // For uint8_t this keeps the samples of `a` within 1 to 254, for int16_t within -32767 to
        // 32766. Floats are left alone.
        if constexpr (std::is_integral_v<T>)
            for (T& value : a.pixels)
                value = std::clamp<T>(value, std::numeric_limits<T>::min() + 1, std::numeric_limits<T>::max() - 1);
        std::reverse(b.pixels.begin(), b.pixels.end());
    }
    Image<T> a, b;
};

// Registers call(a, b, step).
template <class T, class Call> void add(const char* name, int channels, Call call) {
    // `call` is copied into the lambda, which runs after `add` has returned. The images are made
    // anew whenever the benchmark function is entered.
    benchmark::RegisterBenchmark(name, [=](benchmark::State& state) {
        Images<T> images(channels);
        relativeToCopy(state, images.a.bytes, [&] { call(images.a.data(), images.b.data(), images.a.step); });
    });
}

// Somewhere for results of any type.
struct Room : Image<float> {
    // T is deduced from the parameter that a Room is passed to, so one buffer can stand for a
    // double*, a Size2D* or a spec. Nothing checks the size: whatever is written must fit an
    // Image<float> of the default size.
    template <class T> operator T*() { return (T*)data(); }
} first, second, third;

// The arguments are pasted into the lambda's body, so they may use its names a, b and step, and
// they are evaluated again at every call. Commas within braces such as {16, 16} split the macro's
// arguments, but __VA_ARGS__ puts them back together.
#define CALL(T, channels, name, ...) \
    add<T>(#name, channels, []([[maybe_unused]] T* a, [[maybe_unused]] T* b, int step) { kroi##name(__VA_ARGS__); })
#define ONE(T, channels, name, ...) CALL(T, channels, name, a, step, size, __VA_ARGS__)
#define TWO(T, channels, name, ...) CALL(T, channels, name, a, step, b, step, size, __VA_ARGS__)

void addExtrema() {
    ONE(uint8_t, 1, MinMax_8u_C1R, first, second);
    ONE(uint8_t, 3, MinMax_8u_C3R, first, second);
    ONE(uint16_t, 1, MinMax_16u_C1R, first, second);
    ONE(float, 1, MinMax_32f_C1R, first, second);
    ONE(float, 3, MinMax_32f_C3R, first, second);
    ONE(uint8_t, 1, MinIndx_8u_C1R, first, second, third);
    ONE(uint8_t, 3, MinIndx_8u_C3R, first, second, third);
    ONE(float, 1, MinIndx_32f_C1R, first, second, third);
    ONE(float, 1, MaxIndx_32f_C1R, first, second, third);
    ONE(uint8_t, 1, BlockMinMax_8u_C1R, first, step, second, step, {16, 16}, third, third);
    ONE(int16_t, 1, BlockMinMax_16s_C1R, first, step, second, step, {4, 4}, third, third);
    for (const int side : {2, 4, 5, 16})
        add<float>(("BlockMinMax_32f_C1R/" + std::to_string(side)).c_str(), 1, [=](float* a, float*, int step) {
            kroiBlockMinMax_32f_C1R(a, step, size, first, step, second, step, {side, side}, third, third);
        });
}

void addSums() {
    ONE(uint8_t, 1, Sum_8u_C1R, first);
    ONE(uint8_t, 3, Mean_8u_C3R, first);
    ONE(int16_t, 1, Sum_16s_C1R, first);
    ONE(uint16_t, 3, Sum_16u_C3R, first);
    ONE(float, 1, Sum_32f_C1R, first, HintAccurate);
    ONE(float, 4, Sum_32f_C4R, first, HintFast);
    ONE(uint8_t, 1, CountInRange_8u_C1R, first, 50, 200);
    ONE(float, 1, CountInRange_32f_C1R, first, 1.2f, 1.5f);
    TWO(uint8_t, 1, QualityIndex_8u32f_C1R, first, second);
    TWO(uint8_t, 3, QualityIndex_8u32f_C3R, first, second);
    // `step` is that of a uint8_t image, while the results have 32 bits, so the step of the float
    // buffer is used for them.
    CALL(uint8_t, 1, SAD_8u32s_C1RSfs, a, step, size, b, step, {8, 8}, first, first.step, ShapeValid, 0);
    add<uint8_t>("SAD_8u32s_C1RSfs/search", 1, [](uint8_t* a, uint8_t* b, int step) {  // 15 x 15 places for a block
        // 30 - 16 + 1 = 15 places in each direction. A row of 15 results of 4 bytes takes 60,
        // which fits the destination step of 64.
        kroiSAD_8u32s_C1RSfs(a, step, {30, 30}, b, step, {16, 16}, first, 64, ShapeValid, 0);
    });
    add<uint8_t>("SAD_8u32s_C1RSfs/refinement", 1, [](uint8_t* a, uint8_t* b, int step) {  // 5 x 5 places
        // 12 - 8 + 1 = 5 places, or 20 bytes in a row of 64.
        kroiSAD_8u32s_C1RSfs(a, step, {12, 12}, b, step, {8, 8}, first, 64, ShapeValid, 0);
    });
    CALL(int16_t, 1, SAD_16s32s_C1RSfs, a, step, size, b, step, {8, 8}, first, first.step, ShapeValid, 0);
    CALL(float, 1, SAD_32f_C1R, a, step, size, b, step, {8, 8}, first, step, ShapeValid);
}

MomentState* state() {
    // Since `state()` is an argument inside the timed lambda, every measured call starts from a
    // newly initialised state and includes the cost of that.
    kroiMomentInit_64f(first, HintNone);
    return first;
}

void addMoments() {
    ONE(uint8_t, 1, Moments64f_8u_C1R, state());
    add<uint8_t>("Moments64f_8u_C1R/glyph", 1, [](uint8_t* a, uint8_t*, int step) {
        kroiMoments64f_8u_C1R(a, step, {64, 64}, state());
    });
    ONE(uint8_t, 3, Moments64f_8u_C3R, state());
    ONE(uint16_t, 1, Moments64f_16u_C1R, state());
    ONE(uint16_t, 3, Moments64f_16u_C3R, state());
    ONE(float, 1, Moments64f_32f_C1R, state());
}

// 256 bins in three channels.
const HistogramSpec* uniform(DataType type, float lower, float upper) {
    const float lowers[] = {lower, lower, lower}, uppers[] = {upper, upper, upper};
    // 257 levels bound 256 bins, so a bin is (upper - lower) / 256 wide: 1 for 0 to 256, 256 for 0
    // to 65536, and 1/256 for 1 to 2. The spec is built in `second` at each measured call, so that
    // buffer cannot take results as well.
    const int counts[] = {257, 257, 257};
    kroiHistogramUniformInit(type, lowers, uppers, counts, 3, second);
    return second;
}
const HistogramSpec* uneven() {
    float levels[257];
    // The levels run from 1 over 1.25 at i = 128 to 2 at i = 256. Neighbours are (2i + 1) / 65536
    // apart, so the bins widen steadily.
    for (int i = 0; i < 257; ++i) levels[i] = 1 + float(i * i) / 65536;
    const float* ofChannel = levels;
    const int count = 257;
    kroiHistogramInit(DataType32f, &ofChannel, &count, 1, second);
    return second;
}
// Every value lies on a level.
float* wholeNumbers() {
    static Image<float> image;
    // Scales the static image once. This relies on the pixels starting out from 1 to below 2: 1.5
    // becomes 384, and a first pixel of 256 or more shows that the work is done.
    if (image.pixels[0] < 256)
        for (float& pixel : image.pixels) pixel = std::floor(pixel * 256);
    return image.data();
}
// The 256 has to match the 257 levels above. `histograms` gives the three-channel functions one
// row for each channel.
uint32_t bins[3][256], *histograms[] = {bins[0], bins[1], bins[2]};

void addHistograms() {
    ONE(uint8_t, 1, Histogram_8u_C1R, bins[0], uniform(DataType8u, 0, 256), third);
    ONE(uint8_t, 3, Histogram_8u_C3R, histograms, uniform(DataType8u, 0, 256), third);
    ONE(uint16_t, 1, Histogram_16u_C1R, bins[0], uniform(DataType16u, 0, 65536), third);
    ONE(float, 1, Histogram_32f_C1R, bins[0], uniform(DataType32f, 1, 2));
    add<float>("Histogram_32f_C1R/whole", 1, [](float*, float*, int step) {
        // `step` comes from the benchmark's own image, which has the same type and layout as the
        // static one.
        kroiHistogram_32f_C1R(wholeNumbers(), step, size, bins[0], uniform(DataType32f, 256, 512));
    });
    ONE(float, 3, Histogram_32f_C3R, histograms, uniform(DataType32f, 1, 2));
    add<float>("Histogram_32f_C1R/uneven", 1,
               [](float* a, float*, int step) { kroiHistogram_32f_C1R(a, step, size, bins[0], uneven()); });
}

void addNorms() {
    ONE(int16_t, 1, Norm_Inf_16s_C1R, first);
    ONE(float, 1, Norm_L1_32f_C1R, first, HintAccurate);
    ONE(float, 3, Norm_L1_32f_C3R, first, HintAccurate);
    ONE(float, 1, Norm_L2_32f_C1R, first, HintAccurate);
    ONE(uint8_t, 1, Norm_L2_8u_C1R, first);
    ONE(uint16_t, 1, Norm_L2_16u_C1R, first);
    ONE(uint16_t, 3, Norm_L2_16u_C3R, first);
    TWO(float, 1, NormDiff_Inf_32f_C1R, first);
    TWO(uint8_t, 1, NormDiff_L1_8u_C1R, first);
    TWO(uint8_t, 1, NormDiff_L2_8u_C1R, first);
    TWO(uint8_t, 3, NormDiff_L2_8u_C3R, first);
    TWO(int16_t, 1, NormDiff_L2_16s_C1R, first);
    TWO(float, 1, NormDiff_L2_32f_C1R, first, HintAccurate);
    TWO(uint8_t, 1, NormRel_L2_8u_C1R, first);
    TWO(float, 1, NormRel_L1_32f_C1R, first, HintFast);
    TWO(float, 1, NormRel_L2_32f_C1R, first, HintAccurate);
}

[[maybe_unused]] const bool added = [] {
    for (const auto family : {addExtrema, addSums, addMoments, addHistograms, addNorms}) family();
    return true;
}();

}  // namespace
