#include <kro/borders.h>

#include <algorithm>
#include <functional>
#include <tuple>

#include "image/layout/border_copy.h"
#include "support/image.h"

using namespace test;

namespace {

enum class Kind { constant, replicate, mirror, wrap };

int plainIndex(Kind kind, int i, int length) {  // -1: the constant
    if (i >= 0 && i < length) return i;
    if (kind == Kind::constant) return -1;
    if (kind == Kind::replicate || length == 1) return i < 0 ? 0 : length - 1;
    while (i < 0 || i >= length) {
        if (kind == Kind::wrap) i += i < 0 ? length : -length;
        else i = i < 0 ? -i : 2 * (length - 1) - i;
    }
    return i;
}

struct Borders {
    int width, height, top, bottom, left, right;
};
constexpr Borders shapes[] = {{1, 1, 0, 0, 0, 0},   {1, 1, 2, 1, 3, 2},  {5, 4, 0, 0, 0, 0},   {3, 2, 1, 1, 2, 1},
                              {4, 3, 7, 9, 11, 14}, {2, 2, 3, 0, 5, 4},  {3, 4, 3, 3, 2, 2},   {1, 5, 4, 2, 3, 20},
                              {17, 1, 2, 2, 1, 8},  {40, 5, 2, 2, 2, 2}, {90, 3, 1, 5, 9, 33}, {300, 4, 3, 1, 600, 2}};

template <class T, class Int, class Size>
using OutOfPlace = std::function<StatusCode(const T*, Int, Size, T*, Int, Size, Int, Int, const T*)>;
template <class T, class Int, class Size>
using InPlace = std::function<StatusCode(T*, Int, Size, Size, Int, Int, const T*)>;

// The functions of one kind, type and layout. Calls hide how a constant is passed.
template <class T>
void check(Kind kind, int channels, int written, OutOfPlace<T, int, Size2D> outOfPlace, InPlace<T, int, Size2D> inPlace,
           OutOfPlace<T, int64_t, Size2DL> outOfPlaceL, InPlace<T, int64_t, Size2DL> inPlaceL) {
    const auto values = Image<T>(1, 1, 4, gapless).fillRandom(77);
    for (const Placement placement : placements)
        for (const Borders& b : shapes) {
            Image<T> src(b.width, b.height, channels),
                dst(b.width + b.left + b.right, b.height + b.top + b.bottom, channels, placement);
            src.fillRandom(unsigned(b.width));
            const Image<T> before = dst.fillRandom(99);
            Image<T> expected(before);
            expected.fill([&](int x, int y, int c) {
                const int i = plainIndex(kind, x - b.left, b.width), j = plainIndex(kind, y - b.top, b.height);
                return c >= written ? before.get(x, y, c) : i < 0 || j < 0 ? values.get(0, 0, c) : src.get(i, j, c);
            });
            EXPECT_EQ(StatusOk, outOfPlace(src.data(), src.step(), src.size(), dst.data(), dst.step(), dst.size(),
                                           b.top, b.left, values.data()));
            EXPECT_TRUE(sameBits(dst, expected));
            dst = before;
            const Size2DL srcSize = {b.width, b.height}, dstSize = {dst.width, dst.height};
            EXPECT_EQ(StatusOk, outOfPlaceL(src.data(), src.step(), srcSize, dst.data(), dst.step(), dstSize, b.top,
                                            b.left, values.data()));
            EXPECT_TRUE(sameBits(dst, expected));

            // In place the source lies there already, alpha and all.
            const auto placeSource = [&](Image<T>& image) {
                image = before;
                for (int y = 0; y < b.height; ++y)
                    for (int x = 0; x < b.width; ++x)
                        for (int c = 0; c < channels; ++c) image.set(x + b.left, y + b.top, c, src.get(x, y, c));
            };
            Image<T> placed(before);
            placeSource(placed);
            expected.fill(
                [&](int x, int y, int c) { return c >= written ? placed.get(x, y, c) : expected.get(x, y, c); });
            T* const first = (T*)((char*)dst.data() + b.top * dst.step()) + b.left * channels;
            placeSource(dst);
            EXPECT_EQ(StatusOk, inPlace(first, dst.step(), src.size(), dst.size(), b.top, b.left, values.data()));
            EXPECT_TRUE(sameBits(dst, expected));
            placeSource(dst);
            EXPECT_EQ(StatusOk, inPlaceL(first, dst.step(), srcSize, dstSize, b.top, b.left, values.data()));
            EXPECT_TRUE(sameBits(dst, expected));
        }
}

template <class T, auto function> auto withValues = function;
template <class T, auto function>
auto withoutValue = [](auto... arguments) {  // leaves out the value at the end
    return [&]<size_t... i>(std::index_sequence<i...>, auto tuple) { return function(std::get<i>(tuple)...); }
    (std::make_index_sequence<sizeof...(arguments) - 1>(), std::tuple(arguments...));
};
template <class T, auto function>
auto withOneValue = [](auto... arguments) {  // passes it itself and not its address
    const auto tuple = std::tuple(arguments...);
    constexpr size_t last = sizeof...(arguments) - 1;
    return [&]<size_t... i>(std::index_sequence<i...>) {
        return function(std::get<i>(tuple)..., *std::get<last>(tuple));
    }
    (std::make_index_sequence<last>());
};

#define CHECK(kind, name, T, wrapper, channels, written)                                                \
    check<T>(kind, channels, written, wrapper<T, name##R>, wrapper<T, name##IR>, wrapper<T, name##R_L>, \
             wrapper<T, name##IR_L>)
#define CHECK_TYPES(kind, name, layout, ...)                 \
    CHECK(kind, name##_8u_##layout, uint8_t, __VA_ARGS__);   \
    CHECK(kind, name##_16u_##layout, uint16_t, __VA_ARGS__); \
    CHECK(kind, name##_16s_##layout, int16_t, __VA_ARGS__);  \
    CHECK(kind, name##_32s_##layout, int32_t, __VA_ARGS__);  \
    CHECK(kind, name##_32f_##layout, float, __VA_ARGS__)

}  // namespace

TEST(Borders, constant) {
    CHECK_TYPES(Kind::constant, kroiCopyConstBorder, C1, withOneValue, 1, 1);
    CHECK_TYPES(Kind::constant, kroiCopyConstBorder, C3, withValues, 3, 3);
    CHECK_TYPES(Kind::constant, kroiCopyConstBorder, C4, withValues, 4, 4);
    CHECK_TYPES(Kind::constant, kroiCopyConstBorder, AC4, withValues, 4, 3);
}

TEST(Borders, replicated) {
    CHECK_TYPES(Kind::replicate, kroiCopyReplicateBorder, C1, withoutValue, 1, 1);
    CHECK_TYPES(Kind::replicate, kroiCopyReplicateBorder, C3, withoutValue, 3, 3);
    CHECK_TYPES(Kind::replicate, kroiCopyReplicateBorder, C4, withoutValue, 4, 4);
    CHECK_TYPES(Kind::replicate, kroiCopyReplicateBorder, AC4, withoutValue, 4, 3);
}

TEST(Borders, mirrored) {
    CHECK_TYPES(Kind::mirror, kroiCopyMirrorBorder, C1, withoutValue, 1, 1);
    CHECK_TYPES(Kind::mirror, kroiCopyMirrorBorder, C3, withoutValue, 3, 3);
    CHECK_TYPES(Kind::mirror, kroiCopyMirrorBorder, C4, withoutValue, 4, 4);
}

TEST(Borders, periodic) {
    CHECK(Kind::wrap, kroiCopyWrapBorder_32s_C1, int32_t, withoutValue, 1, 1);
    CHECK(Kind::wrap, kroiCopyWrapBorder_32f_C1, float, withoutValue, 1, 1);
}

TEST(Borders, checksInTheirOrders) {
    uint8_t pixels[64] = {}, *const none = nullptr;
    int32_t words[64] = {}, *const noWords = nullptr;
    const Size2D one = {1, 1}, empty = {0, 1}, two = {2, 2};
    const int far = 2147483647;
    EXPECT_EQ(StatusNullPointer, kroiCopyConstBorder_8u_C1R(pixels, 0, empty, none, 0, one, 0, 0, 1));
    EXPECT_EQ(StatusBadStep, kroiCopyConstBorder_8u_C3R(pixels, 0, empty, pixels, 9, one, 0, 0, none));
    EXPECT_EQ(StatusBadSize, kroiCopyConstBorder_8u_C3R(pixels, 9, two, pixels, 9, two, 0, 1, none));
    EXPECT_EQ(StatusNullPointer, kroiCopyConstBorder_8u_C3R(pixels, 9, two, pixels, 9, two, 0, 0, none));
    EXPECT_EQ(StatusNullPointer, kroiCopyConstBorder_8u_C4IR(pixels, 0, empty, two, 0, 0, none));
    EXPECT_EQ(StatusBadStep, kroiCopyConstBorder_8u_C1IR(pixels, 0, empty, two, 0, 0, 1));
    EXPECT_EQ(StatusBadSize, kroiCopyReplicateBorder_8u_C1R(pixels, 8, two, pixels + 32, 8, two, -1, 0));
    EXPECT_EQ(StatusBadSize, kroiCopyReplicateBorder_8u_C1R(pixels, 8, two, pixels + 32, 8, two, 0, far));
    EXPECT_EQ(StatusBadSize, kroiCopyMirrorBorder_8u_C1R_L(pixels, 8, {2, 2}, pixels + 32, 8, {2, 2}, INT64_MAX, 0));

    // Equal pointers: the source stays where it is, with the destination's step.
    EXPECT_EQ(StatusNullPointer, kroiCopyMirrorBorder_8u_C1R(none, 0, empty, none, 0, one, 0, 0));
    pixels[9] = 5;
    EXPECT_EQ(StatusOk, kroiCopyReplicateBorder_8u_C1R(pixels + 9, 0, one, pixels + 9, 8, two, 1, 1));
    EXPECT_TRUE(pixels[0] == 5 && pixels[1] == 5 && pixels[8] == 5 && pixels[9] == 5 && pixels[10] == 0);
    EXPECT_EQ(StatusNullPointer, kroiCopyWrapBorder_32s_C1R(noWords, 8, one, noWords, 8, one, 0, 0));
    EXPECT_EQ(StatusBadStep, kroiCopyWrapBorder_32s_C1R(words, 0, one, words, 8, one, 0, 0));
    words[9] = 5;
    EXPECT_EQ(StatusOk, kroiCopyWrapBorder_32s_C1R(words + 9, 4, one, words + 9, 32, two, 1, 1));
    EXPECT_TRUE(words[0] == 5 && words[1] == 5 && words[8] == 5 && words[10] == 0);
}

TEST(Borders, areMadeForOtherFamilies) {
    using P = q6::PixelBytes<int16_t, 3>;
    test::Image<int16_t> src(5, 4, 3), actual(11, 9, 3), expected(11, 9, 3);
    src.fillRandom(1);
    expected.fill([&](int x, int y, int c) { return src.get(std::clamp(x - 2, 0, 4), std::clamp(y - 3, 0, 3), c); });
    q6::copyWithBorder<q6::BorderCopy::replicate, P>({{5, 4}, {11, 9}, 3, 2}, q6::rowsOf<P>(src.data(), src.step()),
                                                     q6::rowsOf<P>(actual.data(), actual.step()));
    EXPECT_TRUE(sameBits(actual, expected));
}
