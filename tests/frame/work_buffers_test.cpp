// People work in tiles and allocate once, for the largest. So a work buffer that a query measured for a region serves
// every region that is no wider and no higher. Here it is as small as the buffer of any larger region, and ends where
// memory ends: a test that crashes has the function's name.
#include <kro/kro.h>
#include <sys/mman.h>

#include <functional>
#include <memory>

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
        for (const Size2D region : {Size2D{3000, 1}, {1, 900}, {4, 1300}, {900, 4}, {250, 19}, {30, 41}}) {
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
    EXPECT_GE(query(known..., &bytes), StatusOk);  // a tile may be larger than its image
    return traced(bytes);
}

struct Sizes {
    int spec = -1, buffer = -1;
};
template <class Query, class... Known> Sizes askBoth(Query query, Known... known) {
    Sizes sizes;
    EXPECT_EQ(StatusOk, query(known..., &sizes.spec, &sizes.buffer));
    return traced(sizes);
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

const std::vector<Size2D> oddMasks = {{3, 3}, {5, 7}, {1, 9}, {9, 1}, {31, 31}, {51, 51}};
const std::vector<Size2D> masks = {{3, 3}, {5, 7}, {4, 2}, {2, 20}, {1, 4}, {9, 1}, {31, 31}};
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

StatusCode boxInPlace(const uint8_t* src, int srcStep, uint8_t* dst, int dstStep, Size2D size, Size2D mask,
                      unsigned border, const uint8_t*, uint8_t* buffer) {
    const StatusCode status =
        kroiFilterBoxBorder_8u_C4R(src, srcStep, (uint8_t*)src, srcStep, size, mask, border, nullptr, buffer);
    return status ? status : kroiCopy_8u_C4R(src, srcStep, dst, dstStep, size);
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
    filter("kroiFilterBoxBorder_8u_C4R_inPlace", 4, {{1, 4}, {5, 5}}, kroiFilterBoxBorderGetBufferSize, boxInPlace),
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

template <class T, class Spec>
using WithRecord = StatusCode (*)(const T*, int, T*, int, Size2D, unsigned, const T*, const Spec*, uint8_t*);

// init(region, mask, spec) builds the record.
template <class T, class Spec, class SizesOf, class Init>
Family recorded(const char* name, int channels, std::vector<Size2D> masks, SizesOf sizesOf, Init init,
                WithRecord<T, Spec> function) {
    return {name, masks, [=](Size2D region, Size2D mask) { return sizesOf(region, mask).buffer; },
            [=](Size2D region, Size2D mask, unsigned border, uint8_t* buffer) {
                Block spec(sizesOf(region, mask).spec);
                EXPECT_EQ(StatusOk, init(region, mask, (Spec*)spec));
                return filtered<T, T>(region, channels, mask, [&](auto... images) {
                    return function(images..., region, border, nullptr, spec, buffer);
                });
            }};
}

template <class T>
Family filter(const char* name, int channels, WithRecord<T, FilterBilateralSpec> function, int planes = 1) {
    const auto sizesOf = [=](Size2D region, Size2D mask) {
        return askBoth(kroiFilterBilateralGetBufferSize, FilterBilateralGauss, region, mask.width, dataTypeOf<T>,
                       channels, NormL1);
    };
    const auto init = [=](Size2D region, Size2D mask, FilterBilateralSpec* spec) {
        return kroiFilterBilateralInit(FilterBilateralGauss, region, mask.width, dataTypeOf<T>, channels, NormL1, 900,
                                       9, spec);
    };
    return recorded(name, channels / planes, smallSquares, sizesOf, init, function);
}

template <class T> Family filter(const char* name, int channels, WithRecord<T, FilterBilateralBorderSpec> function) {
    const auto sizesOf = [=](Size2D region, Size2D mask) {
        return askBoth(kroiFilterBilateralBorderGetBufferSize, FilterBilateralGauss, region, mask.width / 2,
                       dataTypeOf<T>, channels, NormL1);
    };
    const auto init = [=](Size2D region, Size2D mask, FilterBilateralBorderSpec* spec) {
        return kroiFilterBilateralBorderInit(FilterBilateralGauss, region, mask.width / 2, dataTypeOf<T>, channels,
                                             NormL1, 900, 9, spec);
    };
    return recorded(name, channels, smallSquares, sizesOf, init, function);
}

template <class T> Family filter(const char* name, int channels, WithRecord<T, FilterBorderSpec> function) {
    const auto sizesOf = [=](Size2D region, Size2D mask) {
        return askBoth(kroiFilterBorderGetSize, mask, region, dataTypeOf<T>, DataType32f, channels);
    };
    const auto init = [=](Size2D, Size2D mask, FilterBorderSpec* spec) {
        const std::vector<float> taps(size_t(mask.width * mask.height), 1.0f / float(mask.width * mask.height));
        return kroiFilterBorderInit_32f(taps.data(), mask, dataTypeOf<T>, channels, RoundNear, spec);
    };
    return recorded(name, channels, masks, sizesOf, init, function);
}

// Three times the same plane.
StatusCode ofPlanes(const float* src, int srcStep, float* dst, int dstStep, Size2D size, unsigned border, const float*,
                    const FilterBilateralSpec* spec, uint8_t* buffer) {
    const float* const from[] = {src, src, src};
    float* const to[] = {dst, dst, dst};
    const int fromSteps[] = {srcStep, srcStep, srcStep}, toSteps[] = {dstStep, dstStep, dstStep};
    return kroiFilterBilateral_32f_P3R(from, fromSteps, to, toSteps, size, border, nullptr, spec, buffer);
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

Family thresholdAdaptiveBox() {
    return {"kroiThresholdAdaptiveBox_8u_C1R", smallSquares,
            [](Size2D region, Size2D mask) {
                return ask(kroiThresholdAdaptiveBoxGetBufferSize, region, mask, DataType8u, 1);
            },
            [](Size2D region, Size2D mask, unsigned border, uint8_t* buffer) {
                return filtered<uint8_t, uint8_t>(region, 1, mask, [&](auto... images) {
                    return kroiThresholdAdaptiveBox_8u_C1R(images..., region, mask, 0.3f, 200, 0, border, 0, buffer);
                });
            }};
}

Family wiener() {
    return {"kroiFilterWiener_8u_C3R", smallSquares,
            [](Size2D region, Size2D mask) { return ask(kroiFilterWienerGetBufferSize, region, mask, 3); },
            [](Size2D region, Size2D mask, unsigned, uint8_t* buffer) {
                float noise[3] = {0.1f, 0.1f, 0.1f};
                return filtered<uint8_t, uint8_t>(region, 3, mask, [&](auto... images) {
                    return kroiFilterWiener_8u_C3R(images..., region, mask, {1, 1}, noise, buffer);
                });
            }};
}

// ---- Tiles of an image that is resized or warped. Only the buffer is looked at.

const double turn[2][3] = {{0.9, 0.1, 0}, {-0.1, 0.9, 300}};
constexpr Size2D source = {3300, 3300}, destination = {3000, 3000};
const std::vector<Size2D> noMask = {{1, 1}};

// init(spec, initBuffer) builds the record.
template <class Spec, class Query, class Init, class Make>
Family tiles(const char* name, Sizes sizes, Init init, Query query, Make make) {
    const auto spec = std::make_shared<Block>(sizes.spec);
    Block initBuffer(sizes.buffer);
    EXPECT_EQ(StatusOk, init((Spec*)*spec, (uint8_t*)initBuffer));
    return {name, noMask, [=](Size2D tile, Size2D) { return query((const Spec*)*spec, tile); },
            [=](Size2D tile, Size2D, unsigned, uint8_t* buffer) {
                Image<uint8_t> src(source.width, source.height), dst(tile.width, tile.height);
                const auto call = [&](auto... border) {
                    return make(src.data(), src.step(), dst.data(), dst.step(), Point2D{}, tile, border...,
                                (const Spec*)*spec, buffer);
                };
                constexpr bool hasBorder = std::is_invocable_v<Make, uint8_t*, int, uint8_t*, int, Point2D, Size2D,
                                                               unsigned, const uint8_t*, const Spec*, uint8_t*>;
                if constexpr (hasBorder) EXPECT_EQ(StatusOk, call(BorderReplicate, (const uint8_t*)nullptr));
                else EXPECT_EQ(StatusOk, call());
                return Values();
            }};
}

template <class Init, class Make>
Family resizing(const char* name, InterpolationType interpolation, int antialiasing, Init init, Make make) {
    const auto query = [](const ResizeSpec* spec, Size2D tile) {
        return ask(kroiResizeGetBufferSize_8u, spec, tile, 1);
    };
    return tiles<ResizeSpec>(name, askBoth(kroiResizeGetSize_8u, source, destination, interpolation, antialiasing),
                             init, query, make);
}

template <class Init, class Make>
Family warping(const char* name, InterpolationType interpolation, Init init, Make make) {
    const auto query = [](const WarpSpec* spec, Size2D tile) {
        return ask(kroiWarpGetBufferSize, spec, tile);
    };
    return tiles<WarpSpec>(name,
                           askBoth(kroiWarpAffineGetSize, source, destination, DataType8u, turn, interpolation,
                                   WarpForward, BorderReplicate),
                           init, query, make);
}

// ---- Volumes: three planes high, and as deep as the region is high

template <class Spec, class Sizes3D, class Init, class Filter>
Family volume(const char* name, Sizes3D sizesOf, Init init, Filter filter) {
    const auto sizes = [=](Size2D region) {
        return sizesOf(Size3D{region.width, 3, region.height});
    };
    return {name, three, [=](Size2D region, Size2D) { return sizes(region).buffer; },
            [=](Size2D region, Size2D, unsigned border, uint8_t* buffer) {
                const Size3D size = {region.width, 3, region.height};
                Block spec(sizes(region).spec);
                EXPECT_EQ(StatusOk, init((Spec*)spec));
                Image<uint8_t> src(region.width + 2, 5 * (region.height + 2), 1, gapless);
                Image<uint8_t> dst(region.width, 3 * region.height, 1, gapless);
                if (border == BorderInMem) border = BorderInMem3D;
                EXPECT_EQ(StatusOk, filter(src.at(1, 6), 5 * src.step(), src.step(), dst.data(), 3 * dst.step(),
                                           dst.step(), size, border, nullptr, (const Spec*)spec, buffer));
                return Values();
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
    thresholdAdaptiveBox(),
    wiener(),
};

const Family ofTiles[] = {
    resizing(
        "kroiResizeLinear_8u_C1R", InterLinear, 0,
        [](ResizeSpec* spec, uint8_t*) { return kroiResizeLinearInit_8u(source, destination, spec); },
        kroiResizeLinear_8u_C1R),
    resizing(
        "kroiResizeLanczos_8u_C1R", InterLanczos, 0,
        [](ResizeSpec* spec, uint8_t* b) { return kroiResizeLanczosInit_8u(source, destination, 3, spec, b); },
        kroiResizeLanczos_8u_C1R),
    resizing(
        "kroiResizeSuper_8u_C1R", InterSuper, 0,
        [](ResizeSpec* spec, uint8_t*) { return kroiResizeSuperInit_8u(source, destination, spec); },
        kroiResizeSuper_8u_C1R),
    resizing(
        "kroiResizeAntialiasing_8u_C1R", InterLinear, 1,
        [](ResizeSpec* spec, uint8_t* b) { return kroiResizeAntialiasingLinearInit(source, destination, spec, b); },
        kroiResizeAntialiasing_8u_C1R),
    warping(
        "kroiWarpAffineLinear_8u_C1R", InterLinear,
        [](WarpSpec* spec, uint8_t*) {
            return kroiWarpAffineLinearInit(source, destination, DataType8u, turn, WarpForward, 1, BorderReplicate,
                                            nullptr, 0, spec);
        },
        kroiWarpAffineLinear_8u_C1R),
    warping(
        "kroiWarpAffineCubic_8u_C1R", InterCubicBC,
        [](WarpSpec* spec, uint8_t* b) {
            return kroiWarpAffineCubicInit(source, destination, DataType8u, turn, WarpForward, 1, 0, 0.5,
                                           BorderReplicate, nullptr, 0, spec, b);
        },
        kroiWarpAffineCubic_8u_C1R),
};

constexpr Size3D cube = {3, 3, 3};
const Family ofVolumes[] = {
    volume<FilterBorder3DSpec>(
        "krorFilterBorder_8u_C1V",
        [](Size3D size) { return askBoth(krorFilterBorderGetSize, cube, size, DataType8u, DataType16s, 1); },
        [](FilterBorder3DSpec* spec) {
            const int16_t taps[27] = {1, 2, 3};
            return krorFilterBorderInit_16s(taps, cube, 6, DataType8u, 1, spec);
        },
        krorFilterBorder_8u_C1V),
    volume<FilterMedian3DSpec>(
        "krorFilterMedian_8u_C1V",
        [](Size3D size) { return askBoth(krorFilterMedianGetSize, cube, size, DataType8u, 1); },
        [](FilterMedian3DSpec* spec) { return krorFilterMedianInit(cube, DataType8u, 1, spec); },
        krorFilterMedian_8u_C1V),
};

const auto nameOf = [](const auto& info) {
    return info.param.name;
};
INSTANTIATE_TEST_SUITE_P(masks, WorkBuffers, testing::ValuesIn(filters), nameOf);
INSTANTIATE_TEST_SUITE_P(records, WorkBuffers, testing::ValuesIn(others), nameOf);
INSTANTIATE_TEST_SUITE_P(tiles, WorkBuffers, testing::ValuesIn(ofTiles), nameOf);
INSTANTIATE_TEST_SUITE_P(volumes, WorkBuffers, testing::ValuesIn(ofVolumes), nameOf);

}  // namespace
