// People work in tiles and allocate once, for the largest. So a work buffer that a query measured for a region serves
// every region that is no wider and no higher. Here it is as small as the buffer of any larger region, and ends where
// memory ends: a test that crashes has the function's name.
#include <sys/mman.h>

#include <memory>

#include "frame/families.h"

namespace {

using namespace test;
using Values = std::vector<double>;

struct Family {
    std::string name;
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

// On an image that goes on as a replicated border does. Floats have a -0 here and there, of which some filters take
// care.
template <class From, class To> Family familyOf(const Filter<From, To>& filter) {
    return {filter.name, filter.masks, filter.bytes, [=](Size2D region, Size2D mask, unsigned border, uint8_t* buffer) {
                const int margin = std::max(mask.width, mask.height);
                Image<From> src(region.width + 2 * margin, region.height + 2 * margin, filter.channels, gapless);
                src.fill([&](int x, int y, int c) {
                    x = std::clamp(x - margin, 0, region.width - 1);
                    y = std::clamp(y - margin, 0, region.height - 1);
                    const int value = (x * 7 + y * 13 + c * 5 + x * y) % 61;
                    return std::is_floating_point_v<From> && value == 0 ? -0.0 : value;
                });
                Image<To> dst(region.width, region.height, filter.results, gapless);
                EXPECT_EQ(StatusOk, filter.run({src.at(margin, margin), src.step(), dst.data(), dst.step(), region,
                                                mask, border, buffer}));
                Values values;
                for (int y = 0; y < dst.height; ++y)
                    for (int x = 0; x < dst.width * dst.channels; ++x) values.push_back(double(dst.get(0, y, x)));
                return values;
            }};
}

StatusCode boxInPlace(const uint8_t* src, int srcStep, uint8_t* dst, int dstStep, Size2D size, Size2D mask,
                      unsigned border, const uint8_t*, uint8_t* buffer) {
    const StatusCode status =
        kroiFilterBoxBorder_8u_C4R(src, srcStep, (uint8_t*)src, srcStep, size, mask, border, nullptr, buffer);
    return status ? status : kroiCopy_8u_C4R(src, srcStep, dst, dstStep, size);
}

// Three planes high, and as deep as the region is high. Only the buffer is looked at, as with all that follow.
template <class T> Family familyOf(const VolumeFilter<T>& filter) {
    return {filter.name, three,
            [=](Size2D region, Size2D) {
                return filter.bytes({region.width, 3, region.height});
            },
            [=](Size2D region, Size2D, unsigned border, uint8_t* buffer) {
                Image<T> src(region.width + 2, 5 * (region.height + 2), 1, gapless);
                Image<T> dst(region.width, 3 * region.height, 1, gapless);
                if (border == BorderInMem) border = BorderInMem3D;
                EXPECT_EQ(StatusOk, filter.run(src.at(1, 6), 5 * src.step(), src.step(), dst.data(), 3 * dst.step(),
                                               dst.step(), {region.width, 3, region.height}, border, buffer));
                return Values();
            }};
}

// Tiles of a large image, of which all rows are one.
constexpr Size2D source = {3300, 3300}, destination = {3000, 3000};
const std::vector<Size2D> noMask = {{1, 1}};

template <class T> Family familyOf(const Resizing<T>& resizing) {
    const auto spec = resizing.record(source, destination);
    return {resizing.name, noMask, [=](Size2D tile, Size2D) { return resizing.bytes(spec.get(), tile); },
            [=](Size2D tile, Size2D, unsigned, uint8_t* buffer) {
                Image<T> src(source.width, 1, resizing.channels, gapless);
                Image<T> dst(tile.width, tile.height, resizing.channels, gapless);
                EXPECT_EQ(StatusOk, resizing.run(src.data(), 0, dst.data(), dst.step(), {}, tile, BorderReplicate,
                                                 nullptr, spec.get(), buffer));
                return Values();
            }};
}

template <class T> Family familyOf(const Warping<T>& warping) {
    const auto spec = warping.record(source, destination, Affine{0.9, 0.1, 0, -0.1, 0.9, 300}, BorderReplicate);
    return {warping.name(), noMask, [=](Size2D tile, Size2D) { return ask(kroiWarpGetBufferSize, spec.get(), tile); },
            [=](Size2D tile, Size2D, unsigned, uint8_t* buffer) {
                Image<T> src(source.width, 1, warping.channels, gapless);
                Image<T> dst(tile.width, tile.height, warping.channels, gapless);
                EXPECT_EQ(StatusOk, warping.function(TransformAffine)(src.data(), 0, dst.data(), dst.step(), {}, tile,
                                                                      spec.get(), buffer));
                return Values();
            }};
}

std::vector<Family> allFamilies() {
    std::vector<Family> all = {familyOf(filter("kroiFilterBoxBorder_8u_C4R_inPlace", 4, {{1, 4}, {5, 5}},
                                               kroiFilterBoxBorderGetBufferSize, boxInPlace))};
    const auto add = [&](const auto& family) {
        all.push_back(familyOf(family));
    };
    forAllFilters(add);
    forAllVolumeFilters(add);
    forAllResizings(add);
    forAllWarps(add);
    return all;
}

const auto nameOf = [](const auto& info) {
    return info.param.name;
};
INSTANTIATE_TEST_SUITE_P(all, WorkBuffers, testing::ValuesIn(allFamilies()), nameOf);

}  // namespace
