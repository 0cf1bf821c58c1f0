// People work in tiles and allocate once, for the largest. So a work buffer that a query measured for a region serves
// every region that is no wider and no higher. Here it is as small as the buffer of any larger region, and ends where
// memory ends: a test that crashes has the function's name.
#include <kro/kro.h>
#include <sys/mman.h>

#include <functional>

#include "support/image.h"
#include "support/memory.h"

namespace {

using namespace test;
using Values = std::vector<double>;

struct Family {
    const char* name;
    std::vector<Size2D> masks;
    std::function<int(Size2D region, Size2D mask)> bytes;
    // Gives the results. Filters with a border give the same when they make it and when they read it.
    std::function<Values(Size2D region, Size2D mask, unsigned border, uint8_t* buffer)> run;
};

class FencedBuffer {
public:
    explicit FencedBuffer(int64_t bytes) : room((bytes + page - 1) / page * page), memory(map(room + page)) {
        mprotect(memory + room, page, PROT_NONE);
        soil(memory, size_t(room));
        buffer = memory + room - bytes;
    }
    FencedBuffer(const FencedBuffer&) = delete;
    ~FencedBuffer() { munmap(memory, size_t(room + page)); }
    operator uint8_t*() const { return buffer; }

private:
    static constexpr int64_t page = 4096;
    static uint8_t* map(int64_t bytes) {
        return (uint8_t*)mmap(nullptr, size_t(bytes), PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    }

    const int64_t room;
    uint8_t *const memory, *buffer;
};

int smallestAnswer(const Family& family, Size2D region, Size2D mask) {
    int least = family.bytes(region, mask);
    for (const int width : {0, 1, mask.width, mask.width + 1, mask.width + 3, 2 * mask.width, 100})
        for (const int height : {0, 1, mask.height, mask.height + 1, mask.height + 3, 2 * mask.height, 100}) {
            const Size2D larger = {std::max(region.width + width % 2, width), std::max(region.height, height)};
            least = std::min(least, family.bytes(larger, mask));
        }
    return least;
}

class WorkBuffers : public testing::TestWithParam<Family> {};

TEST_P(WorkBuffers, serveSmallerRegions) {
    const Family& family = GetParam();
    for (const Size2D mask : family.masks)
        for (const Size2D region : {Size2D{3000, 1}, {4, 1300}, {900, 4}, {250, 19}, {30, 41}}) {
            const FencedBuffer ofLarger(smallestAnswer(family, region, mask)), own(family.bytes(region, mask));
            const Values made = family.run(region, mask, BorderReplicate, ofLarger);
            const Values read = family.run(region, mask, BorderInMem, own);
            for (size_t i = 0; i < made.size(); ++i)
                ASSERT_NEAR(read[i], made[i], 1) << "result " << i << " of " << region.width << " x " << region.height
                                                 << " under " << mask.width << " x " << mask.height;
        }
}

template <class Query, class... Known> int ask(Query query, Known... known) {
    int bytes = -1;
    EXPECT_EQ(StatusOk, query(known..., &bytes));
    return bytes;
}

struct Sizes {
    int spec = -1, buffer = -1;
};
template <class Query, class... Known> Sizes askBoth(Query query, Known... known) {
    Sizes sizes;
    EXPECT_EQ(StatusOk, query(known..., &sizes.spec, &sizes.buffer));
    return sizes;
}

// Calls filter(src, srcStep, dst, dstStep) on an image that goes on as a replicated border does. Floats have a -0 here
// and there, of which some filters take care.
template <class From, class To, class Filter> Values filtered(Size2D region, int channels, Size2D mask, Filter filter) {
    const int margin = std::max(mask.width, mask.height);
    Image<From> src(region.width + 2 * margin, region.height + 2 * margin, channels, gapless);
    src.fill([&](int x, int y, int c) {
        x = std::clamp(x - margin, 0, region.width - 1);
        y = std::clamp(y - margin, 0, region.height - 1);
        const int value = (x * 7 + y * 13 + c * 5 + x * y) % 61;
        return std::is_floating_point_v<From> && value == 0 ? -0.0 : value;
    });
    Image<To> dst(region.width, region.height, channels, gapless);
    EXPECT_EQ(StatusOk, filter((const From*)src.at(margin, margin), src.step(), dst.data(), dst.step()));
    Values values;
    for (int y = 0; y < dst.height; ++y)
        for (int x = 0; x < dst.width * channels; ++x) values.push_back(double(dst.get(0, y, x)));
    return values;
}

// ---- Filters whose queries take the region and the mask

const std::vector<Size2D> oddMasks = {{3, 3}, {5, 7}, {1, 9}, {9, 1}, {31, 31}};
const std::vector<Size2D> masks = {{3, 3}, {5, 7}, {4, 2}, {2, 20}, {9, 1}, {31, 31}};
const std::vector<Size2D> squares = {{3, 3}, {5, 5}, {31, 31}}, threeAndFive = {{3, 3}, {5, 5}}, three = {{3, 3}};

MaskSize fixedMask(Size2D mask) { return mask.width == 3 ? Mask3x3 : Mask5x5; }

template <class From, class To, class Value>
Family filter(const char* name, int channels, std::vector<Size2D> masks,
              decltype(kroiFilterMaxBorderGetBufferSize) query,
              StatusCode (*function)(const From*, int, To*, int, Size2D, Size2D, unsigned, Value, uint8_t*)) {
    return {name, masks,
            [=](Size2D region, Size2D mask) { return ask(query, region, mask, dataTypeOf<From>, channels); },
            [=](Size2D region, Size2D mask, unsigned border, uint8_t* buffer) {
                return filtered<From, To>(region, channels, mask, [&](auto... images) {
                    return function(images..., region, mask, border, Value(), buffer);
                });
            }};
}

template <class From, class To, class Value>
Family filter(const char* name, int channels, std::vector<Size2D> masks,
              decltype(kroiFilterLaplaceBorderGetBufferSize) query,
              StatusCode (*function)(const From*, int, To*, int, Size2D, MaskSize, unsigned, Value, uint8_t*)) {
    return {name, masks,
            [=](Size2D region, Size2D mask) {
                return ask(query, region, fixedMask(mask), dataTypeOf<From>, dataTypeOf<To>, channels);
            },
            [=](Size2D region, Size2D mask, unsigned border, uint8_t* buffer) {
                return filtered<From, To>(region, channels, mask, [&](auto... images) {
                    return function(images..., region, fixedMask(mask), border, Value(), buffer);
                });
            }};
}

#define FILTER(name, channels, masks, query) filter(#name, channels, masks, query, name)

const Family filters[] = {
    FILTER(kroiFilterMedianBorder_8u_C1R, 1, oddMasks, kroiFilterMedianBorderGetBufferSize),
    FILTER(kroiFilterMedianBorder_8u_C3R, 3, oddMasks, kroiFilterMedianBorderGetBufferSize),
    FILTER(kroiFilterMedianBorder_16u_C4R, 4, oddMasks, kroiFilterMedianBorderGetBufferSize),
    FILTER(kroiFilterMedianBorder_16s_AC4R, 4, oddMasks, kroiFilterMedianBorderGetBufferSize),
    FILTER(kroiFilterMedianBorder_32f_C1R, 1, oddMasks, kroiFilterMedianBorderGetBufferSize),
    FILTER(kroiFilterMaxBorder_8u_C3R, 3, masks, kroiFilterMaxBorderGetBufferSize),
    FILTER(kroiFilterMaxBorder_16s_C1R, 1, masks, kroiFilterMaxBorderGetBufferSize),
    FILTER(kroiFilterMaxBorder_32f_C1R, 1, masks, kroiFilterMaxBorderGetBufferSize),
    FILTER(kroiFilterMinBorder_32f_C3R, 3, masks, kroiFilterMinBorderGetBufferSize),
    FILTER(kroiFilterMinBorder_32f_AC4R, 4, masks, kroiFilterMinBorderGetBufferSize),
    FILTER(kroiFilterBoxBorder_8u_C3R, 3, masks, kroiFilterBoxBorderGetBufferSize),
    FILTER(kroiFilterBoxBorder_16u_C1R, 1, masks, kroiFilterBoxBorderGetBufferSize),
    FILTER(kroiFilterBoxBorder_32f_C1R, 1, masks, kroiFilterBoxBorderGetBufferSize),
    FILTER(kroiFilterBoxBorder_32f_C4R, 4, masks, kroiFilterBoxBorderGetBufferSize),
    FILTER(kroiSumWindow_8u32s_C1R, 1, masks, kroiSumWindowGetBufferSize),
    FILTER(kroiSumWindow_32f_C3R, 3, masks, kroiSumWindowGetBufferSize),
    FILTER(kroiFilterSobelVertBorder_8u16s_C1R, 1, threeAndFive, kroiFilterSobelVertBorderGetBufferSize),
    FILTER(kroiFilterSobelHorizBorder_16s_C1R, 1, threeAndFive, kroiFilterSobelHorizBorderGetBufferSize),
    FILTER(kroiFilterScharrVertMaskBorder_32f_C1R, 1, three, kroiFilterScharrVertMaskBorderGetBufferSize),
    FILTER(kroiFilterLaplaceBorder_8u_C3R, 3, threeAndFive, kroiFilterLaplaceBorderGetBufferSize),
    FILTER(kroiFilterLaplaceBorder_16s_C1R, 1, threeAndFive, kroiFilterLaplaceBorderGetBufferSize),
    FILTER(kroiFilterLaplaceBorder_32f_C4R, 4, threeAndFive, kroiFilterLaplaceBorderGetBufferSize),
    FILTER(kroiFilterHipassBorder_8u_C4R, 4, threeAndFive, kroiFilterHipassBorderGetBufferSize),
    FILTER(kroiFilterHipassBorder_32f_C1R, 1, threeAndFive, kroiFilterHipassBorderGetBufferSize),
    FILTER(kroiFilterHipassBorder_32f_AC4R, 4, threeAndFive, kroiFilterHipassBorderGetBufferSize),
    FILTER(kroiFilterSharpenBorder_32f_C3R, 3, three, kroiFilterSharpenBorderGetBufferSize),
};

// ---- Filters with records, or with arguments of their own

const std::vector<Size2D> smallSquares = {{3, 3}, {5, 5}, {15, 15}};

template <class T>
Family filter(const char* name, int channels,
              StatusCode (*function)(const T*, int, T*, int, Size2D, unsigned, const T*, const FilterBilateralSpec*,
                                     uint8_t*),
              int planes = 1) {
    const auto sizes = [=](Size2D region, Size2D mask) {
        return askBoth(kroiFilterBilateralGetBufferSize, FilterBilateralGauss, region, mask.width, dataTypeOf<T>,
                       channels, NormL1);
    };
    return {name, smallSquares, [=](Size2D region, Size2D mask) { return sizes(region, mask).buffer; },
            [=](Size2D region, Size2D mask, unsigned border, uint8_t* buffer) {
                Block spec(sizes(region, mask).spec);
                kroiFilterBilateralInit(FilterBilateralGauss, region, mask.width, dataTypeOf<T>, channels, NormL1, 900,
                                        9, spec);
                return filtered<T, T>(region, channels / planes, mask, [&](auto... images) {
                    return function(images..., region, border, nullptr, spec, buffer);
                });
            }};
}

template <class T>
Family filter(const char* name, int channels,
              StatusCode (*function)(const T*, int, T*, int, Size2D, unsigned, const T*,
                                     const FilterBilateralBorderSpec*, uint8_t*)) {
    const auto sizes = [=](Size2D region, Size2D mask) {
        return askBoth(kroiFilterBilateralBorderGetBufferSize, FilterBilateralGauss, region, mask.width / 2,
                       dataTypeOf<T>, channels, NormL1);
    };
    return {name, smallSquares, [=](Size2D region, Size2D mask) { return sizes(region, mask).buffer; },
            [=](Size2D region, Size2D mask, unsigned border, uint8_t* buffer) {
                Block spec(sizes(region, mask).spec);
                kroiFilterBilateralBorderInit(FilterBilateralGauss, region, mask.width / 2, dataTypeOf<T>, channels,
                                              NormL1, 900, 9, spec);
                return filtered<T, T>(region, channels, mask, [&](auto... images) {
                    return function(images..., region, border, nullptr, spec, buffer);
                });
            }};
}

// Three times the same plane.
StatusCode ofPlanes(const float* src, int srcStep, float* dst, int dstStep, Size2D size, unsigned border, const float*,
                    const FilterBilateralSpec* spec, uint8_t* buffer) {
    const float* const from[] = {src, src, src};
    float* const to[] = {dst, dst, dst};
    const int fromSteps[] = {srcStep, srcStep, srcStep}, toSteps[] = {dstStep, dstStep, dstStep};
    return kroiFilterBilateral_32f_P3R(from, fromSteps, to, toSteps, size, border, nullptr, spec, buffer);
}

template <class T>
Family filter(const char* name, int channels,
              StatusCode (*function)(const T*, int, T*, int, Size2D, unsigned, const T*, const FilterBorderSpec*,
                                     uint8_t*)) {
    const auto sizes = [=](Size2D region, Size2D mask) {
        return askBoth(kroiFilterBorderGetSize, mask, region, dataTypeOf<T>, DataType32f, channels);
    };
    return {name, masks, [=](Size2D region, Size2D mask) { return sizes(region, mask).buffer; },
            [=](Size2D region, Size2D mask, unsigned border, uint8_t* buffer) {
                Block spec(sizes(region, mask).spec);
                const std::vector<float> taps(size_t(mask.width * mask.height), 1.0f / float(mask.width * mask.height));
                kroiFilterBorderInit_32f(taps.data(), mask, dataTypeOf<T>, channels, RoundNear, spec);
                return filtered<T, T>(region, channels, mask, [&](auto... images) {
                    return function(images..., region, border, nullptr, spec, buffer);
                });
            }};
}

template <class From, class To, class Value>
Family filter(const char* name, int channels,
              StatusCode (*function)(const From*, int, To*, int, To*, int, To*, int, float*, int, Size2D, MaskSize,
                                     NormType, unsigned, Value, uint8_t*)) {
    const auto bytes = [=](Size2D region, Size2D mask) {
        return ask(kroiGradientVectorGetBufferSize, region, fixedMask(mask), dataTypeOf<From>, channels);
    };
    return {name, threeAndFive, bytes, [=](Size2D region, Size2D mask, unsigned border, uint8_t* buffer) {
                const From black[3] = {};
                Value value = {};
                if constexpr (std::is_pointer_v<Value>) value = black;
                return filtered<From, To>(region, channels, mask, [&](auto src, int srcStep, auto dst, int dstStep) {
                    return function(src, srcStep, nullptr, 0, nullptr, 0, dst, dstStep, nullptr, 0, region,
                                    fixedMask(mask), NormL1, border, value, buffer);
                });
            }};
}

#define WITH_RECORD(name, channels) filter(#name, channels, name)

const Family others[] = {
    WITH_RECORD(kroiFilterBilateral_8u_C1R, 1),
    WITH_RECORD(kroiFilterBilateral_8u_C3R, 3),
    WITH_RECORD(kroiFilterBilateral_64f_C1R, 1),
    filter("kroiFilterBilateral_32f_P3R", 3, ofPlanes, 3),
    WITH_RECORD(kroiFilterBilateralBorder_8u_C3R, 3),
    WITH_RECORD(kroiFilterBilateralBorder_32f_C1R, 1),
    WITH_RECORD(kroiFilterBorder_8u_C3R, 3),
    WITH_RECORD(kroiFilterBorder_32f_C1R, 1),
    WITH_RECORD(kroiGradientVectorSobel_8u16s_C3C1R, 3),
    WITH_RECORD(kroiGradientVectorSobel_32f_C1R, 1),
};

INSTANTIATE_TEST_SUITE_P(masks, WorkBuffers, testing::ValuesIn(filters),
                         [](const auto& info) { return info.param.name; });
INSTANTIATE_TEST_SUITE_P(others, WorkBuffers, testing::ValuesIn(others),
                         [](const auto& info) { return info.param.name; });

}  // namespace
