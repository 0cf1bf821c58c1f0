// Callers may hold no more of the source than kroiGetAffineSrcRoi names. Here the rest cannot be read.
#include <sys/mman.h>

#include "geometry/warp/prepared.h"

using namespace test;
using namespace q6::warp;

namespace {

// Rows of zeros, amid pages that cannot be read.
class GuardedRows {
public:
    static constexpr int count = 400, bytes = 1 << 17, step = bytes + (1 << 14);

    GuardedRows() {
        for (int y = 0; y < count; ++y) mprotect(memory + (y + 1) * step, bytes, PROT_READ);
    }
    ~GuardedRows() { munmap(memory, size); }

    // Pixel (0, 0) of an image of which only a part is there: in the first rows, from their start on, or up to the end
    // of the last ones.
    const void* imageWith(Bound2DL part, int pixelBytes, bool atEnd) const {
        const int64_t x = atEnd ? bytes - part.width() * pixelBytes : 0, y = atEnd ? count - part.height() : 0;
        return (const void*)(uintptr_t(memory) + (y + 1 - part.y0) * step + x - part.x0 * pixelBytes);
    }

private:
    static constexpr size_t size = size_t(count + 2) * step;
    uint8_t* const memory = (uint8_t*)mmap(nullptr, size, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
};

template <class T>
void expectReadsOnlyTheRegion(const GuardedRows& rows, const WarpCase& warp, Rect2D tile, int channels) {
    const Point2D offset = {tile.x, tile.y};
    const Size2D size = {tile.width, tile.height};
    Rect2D region;
    ASSERT_EQ(kroiGetAffineSrcRoi(warp.src, coefficientsOf(warp.map), warp.direction, offset, size, &region), StatusOk);
    const int more = warp.interpolation == InterCubicBC;  // it reads one pixel more on every side
    const Bound2DL named = cornersOf(region);
    const Bound2DL read = intersection({named.x0 - more, named.y0 - more, named.x1 + more, named.y1 + more},
                                       boundOf({warp.src.width, warp.src.height}));

    const Prepared prepared(warp, q6::dataTypeOf<T>, channels);
    Image<T> dst(size.width, size.height, channels, wholeSteps[0]);
    for (const bool atEnd : {false, true})
        EXPECT_EQ(warpFunction<T>(warp.interpolation, channels)(
                      (const T*)rows.imageWith(read, sizeof(T) * channels, atEnd), rows.step, dst.data(), dst.step(),
                      offset, size, prepared.spec(), Block(prepared.bufferBytes(size))),
                  StatusOk);
}

TEST(SourceRegion, HoldsAllThatAWarpReads) {
    const GuardedRows rows;
    const double single = std::cos(float(M_PI / 2));  // not 0
    const float twoThirds = 2.0f / 3;
    const double far = 32e6 - 1e-6 - 0.73 * 3999;
    const struct {
        const char* name;
        Size2D src, dst;
        Affine backward;
        Rect2D tile;
    } cases[] = {
        {"rows of few bytes", {100, 80}, {800, 640}, {0.125, 0, 0, 0, 0.125, 0}, {64, 72, 64, 64}},
        {"rows of many", {500, 400}, {600, 500}, {0.77, 0, 3.1, 0, 0.77, 2.2}, {40, 30, 90, 20}},
        {"quarter turn in single precision", {300, 300}, {300, 300}, {single, 1, 0, -1, single, 299}, {40, 90, 50, 30}},
        {"the same the other way", {300, 300}, {300, 300}, {single, -1, 299, 1, single, 0}, {40, 90, 50, 30}},
        {"rows together", {1024, 700}, {400, 300}, rotation(90, 1, 20, 450), {67, 30, 330, 64}},
        {"rows together, the other way", {1024, 700}, {400, 300}, rotation(-90, 1, 300, 10), {67, 30, 330, 64}},
        {"rows together, at a slant", {1024, 700}, {400, 300}, rotation(84, 1, 20, 450), {67, 30, 330, 64}},
        {"a hair before a pixel", {185, 135}, {666, 600}, {twoThirds, 0, -389 / 3.0f, 0, 0.7, 0}, {186, 90, 11, 8}},
        {"sums that drift", {33000000, 9}, {4000, 2}, {0.73, 1e-9, far, 0, 1, 5}, {0, 0, 4000, 2}},
    };
    for (const auto& [name, src, dst, backward, tile] : cases) {
        for (const int interpolation : {InterNearest, InterLinear, InterCubicBC}) {
            for (const int border : {BorderReplicate, BorderConstant, BorderUntouched}) {
                for (const int channels : {1, 3, 4}) {
                    SCOPED_TRACE(testing::Message() << name << ", interpolation " << interpolation << ", border "
                                                    << border << ", " << channels << " channels");
                    const WarpCase warp = {src, dst, backward, interpolation, border, WarpBackward};
                    expectReadsOnlyTheRegion<uint8_t>(rows, warp, tile, channels);
                    expectReadsOnlyTheRegion<uint16_t>(rows, warp, tile, channels);
                    expectReadsOnlyTheRegion<int16_t>(rows, warp, tile, channels);
                    expectReadsOnlyTheRegion<float>(rows, warp, tile, channels);
                    expectReadsOnlyTheRegion<double>(rows, warp, tile, channels);
                }
            }
        }
    }
}

}  // namespace
