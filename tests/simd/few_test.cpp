#include "simd/few.h"

#include "support/image.h"

using namespace q6;

namespace {

template <class To, Layout layout, class T> void checkPixel() {
    test::Image<T> src(1, 1, layout.written), dst(1, 1, layout.written);
    src.fillRandom(layout.written);
    const Lanes<To, 4> pixel = loadPixel<To, layout>(src.data());
    for (int c = 0; c < 4; ++c) EXPECT_EQ(c < layout.written ? To(src.get(0, 0, c)) : 0, pixel.get(c));
    storePixel<layout>(dst.data(), pixel);
    EXPECT_TRUE(sameBits(dst, src));
}
template <class To, class... T> void checkPixels() {
    ((checkPixel<To, C1, T>(), checkPixel<To, C2, T>(), checkPixel<To, C3, T>(), checkPixel<To, C4, T>(),
      checkPixel<To, AC4, T>()),
     ...);
}

}  // namespace

TEST(Few, pixelsComeBackAndTouchNothingElse) {
    checkPixels<int32_t, uint8_t, int8_t, uint16_t, int16_t, int32_t>();
    checkPixels<float, uint8_t, uint16_t, int16_t, float>();
    checkPixels<double, uint8_t, uint16_t, int16_t, int32_t, float, double>();
}

TEST(Few, storesRoundAndSaturate) {
    const float values[] = {-70000, 2.5f, 300, 70000};
    uint8_t bytes[4];
    uint16_t words[4];
    storePixel<C4>(bytes, Lanes<float, 4>::load(values));
    storePixel<C4>(words, Lanes<float, 4>::load(values));
    EXPECT_EQ(std::vector<int>({0, 2, 255, 255}), std::vector<int>(bytes, bytes + 4));
    EXPECT_EQ(std::vector<int>({0, 2, 300, 65535}), std::vector<int>(words, words + 4));
}
