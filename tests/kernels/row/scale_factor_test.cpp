/*
 * Checks scaling by a power of two against a model in doubles: divide by 2^factor, round to
 * nearest even, clamp to the output type. Two tables of exact values run through each listed
 * factor, including both ends of int.
 */
#include "kernels/row/scale_factor.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace q6;

namespace {

template <class T, class Wide> void check(const Wide* exact, int count, int factor) {
    constexpr int N = 16;
    // Loads and stores whole groups of 16, so count must be a multiple of 16.
    for (int i = 0; i < count; i += N) {
        T scaled[N];
        withNonzeroScaleFactor<T, Wide>(factor,
                                        [&](auto finish) { finish(Lanes<Wide, N>::load(exact + i)).store(scaled); });
        for (int k = 0; k < N; ++k) {
            // Limiting the factor keeps its negation from overflowing at the lowest int. With
            // factor 1, an exact 1 gives 0.5 and then 0, while 3 gives 1.5 and then 2.
            const double rounded = std::nearbyint(std::ldexp(double(exact[i + k]), -std::max(factor, -1000)));
            const double limited =
                std::fmin(std::fmax(rounded, std::numeric_limits<T>::min()), std::numeric_limits<T>::max());
            ASSERT_EQ(T(limited), scaled[k]) << exact[i + k] << " with factor " << factor;
        }
    }
}

}  // namespace

TEST(ScaleFactor, roundsTiesToEvenAndSaturates) {
    int16_t narrow[1024];
    for (int i = 0; i < 1024; ++i) narrow[i] = int16_t((i - 512) * 32);
    // The middle half becomes the integers from -256 to 255, where ties are frequent.
    for (int i = 0; i < 512; ++i) narrow[i + 256] = int16_t(i - 256);
    int32_t wide[1024];
    for (int i = 0; i < 1024; ++i) wide[i] = i < 512 ? i - 256 : int32_t(1u << (i % 31)) * (i % 2 ? 1 : -1) + i % 5 - 2;
    // An offset of up to 2 can push a value past 2^30 in magnitude, so it is cut back.
    for (int& exact : wide) exact = std::min(std::max(exact, -(1 << 30)), 1 << 30);
    for (const int factor :
         {-2147483647 - 1, -40, -17, -16, -15, -9, -8, -7, -3, -1, 1, 2, 7, 8, 14, 15, 16, 30, 31, 32, 40,
          2147483647}) {
        check<uint8_t>(narrow, 1024, factor);
        check<uint8_t>(wide, 1024, factor);
        check<uint16_t>(wide, 1024, factor);
        check<int16_t>(wide, 1024, factor);
    }
}
