#include "filters/extended_image.h"

#include <array>
#include <vector>

#include "support/bordered.h"

using namespace q6;

namespace {

using P = Pixel<uint8_t, 3>;

// Every window pixel at its place counts, so one wrong or misplaced pixel shows.
uint8_t windowHash(Rows<const P> around, int64_t x, int64_t y, Size2DL mask, int channel) {
    const Reach reach = reachOf(mask);
    unsigned hash = 0;
    for (int64_t j = -reach.top; j <= reach.bottom; ++j)
        for (int64_t i = -reach.left; i <= reach.right; ++i)
            hash = hash * 31 + load(around.at(x + i, y + j)).value[channel] + 1;
    return uint8_t(hash ^ hash >> 8);
}

// Filters a region inside a larger image and compares with a plain extended copy of it.
void check(Size2DL region, Size2DL mask, unsigned type, Cut cut, bool inPlace) {
    const int margin = 4;
    const P constant = {{7, 77, 177}};
    test::Image<uint8_t> image(int(region.width) + 2 * margin, int(region.height) + 2 * margin, 3);
    image.fillRandom(unsigned(region.width * 100 + mask.width * 10 + type));
    const Rows<P> pixels = Rows<P>{(P*)image.data(), image.step()}.from(margin, margin);

    ASSERT_TRUE(isReplicateMirrorOrConstant(type));
    const Border border = borderOf(type);
    const Reach reach = reachOf(mask);
    const Reach readable = {border.left ? reach.left : 0, border.top ? reach.top : 0, border.right ? reach.right : 0,
                            border.bottom ? reach.bottom : 0};
    const int64_t width = region.width + readable.left + readable.right,
                  height = region.height + readable.top + readable.bottom;
    std::vector<P> plain;
    for (int64_t y = -reach.top; y < region.height + reach.bottom; ++y)
        for (int64_t x = -reach.left; x < region.width + reach.right; ++x) {
            const int64_t i = test::sourcePlace(int(x + readable.left), int(width), type),
                          j = test::sourcePlace(int(y + readable.top), int(height), type);
            plain.push_back(i < 0 || j < 0 ? constant : load(pixels.at(i - readable.left, j - readable.top)));
        }
    const Rows<const P> extended =
        Rows<const P>{plain.data(), (region.width + mask.width - 1) * 3}.from(reach.left, reach.top);

    test::Image<uint8_t> result(int(region.width), int(region.height), 3), expected(result);
    expected.fill([&](int x, int y, int c) { return windowHash(extended, x, y, mask, c); });

    ExtendedImage<P> source(pixels, region, mask, border, &constant);
    const Pieces pieces = source.pieces(cut);
    std::vector<P> strips(size_t(largestStrip(region, mask, cut))), waiting(size_t(region.width * region.height));
    const Rows<P> destination = inPlace ? pixels : Rows<P>{(P*)result.data(), result.step()};
    Results<P> results(destination, inPlace && !pieces.areWholeCopy() ? waiting.data() : nullptr);
    for (const Piece& piece : pieces) {
        const Rows<const P> around = source.around(piece, strips.data());
        std::vector<P> finished;
        for (int64_t y = 0; y < piece.height; ++y)
            for (int64_t x = 0; x < piece.width; ++x)
                finished.push_back({{windowHash(around, x, y, mask, 0), windowHash(around, x, y, mask, 1),
                                     windowHash(around, x, y, mask, 2)}});
        const Rows<P> home = results.of(piece);
        for (int64_t y = 0; y < piece.height; ++y)
            for (int64_t x = 0; x < piece.width; ++x) store(home.at(x, y), finished[size_t(y * piece.width + x)]);
    }
    results.moveBandsHome();
    if (inPlace) result.fill([&](int x, int y, int c) { return load(pixels.at(x, y)).value[c]; });
    ASSERT_TRUE(sameBits(result, expected)) << "mask " << mask.width << " x " << mask.height << ", type " << type;
}

}  // namespace

TEST(Borders, everyKindSideMaskAndRegion) {
    const Cut cuts[] = {{}, {.free = true}, {.smallest = -1}, {.bandOnEverySide = true, .deepMirrorBand = true}};
    for (const Cut cut : cuts)
        for (const unsigned kind : {BorderReplicate, BorderMirror, BorderConstant})
            for (unsigned sides = 0; sides <= 0xF0; sides += 0x10)
                for (int size = 0; size < 25; ++size) {
                    const Size2DL mask = {1 + size % 5, 1 + size / 5};
                    for (const Size2DL region : {Size2DL{1, 1}, {2, 7}, {6, 3}, {4, 4}, {9, 6}, {5, 9}})
                        for (const bool inPlace : {false, true}) check(region, mask, kind | sides, cut, inPlace);
                }
}

// A column mask needs no pixel to the left or right, yet these sides decide whether the others get their bands.
TEST(Borders, bandsBesideReadableSides) {
    const Cut cut = {.bandOnEverySide = true};
    const auto count = [&](Size2DL region, Border border) {
        return cutRegion(region, {1, 3}, border, cut, 0).count;
    };
    EXPECT_EQ(3, count({9, 9}, {BorderReplicate, true, true, false, false}));
    EXPECT_EQ(1, count({9, 9}, {BorderReplicate, true, true, true, true}));
    EXPECT_EQ(1, count({9, 3}, {BorderReplicate, true, true, false, false}));
}

// Long regions leave the strips on the stack for the caller's buffer.
TEST(Borders, largeRegions) {
    for (const unsigned kind : {BorderReplicate, BorderMirror, BorderConstant})
        for (const bool inPlace : {false, true}) check({1500, 5}, {4, 3}, kind, {.deepMirrorBand = true}, inPlace);
}

TEST(Borders, refusesWhatTheFamilyDoesNotKnow) {
    for (const unsigned type : {0x00u, 0x10u, 0x02u, 0x101u, 0x103u, 0xFFFFFFFFu}) {
        EXPECT_FALSE(isReplicateOrConstant(type));
        EXPECT_FALSE(isReplicateMirrorOrConstant(type));
    }
    EXPECT_FALSE(isReplicateOrConstant(BorderMirror));
    for (const unsigned type : {0xF0u, 0xF1u, 0x01u, 0x41u}) EXPECT_TRUE(isReplicateOrConstant(type));
}
