// The 64 forms that each arithmetic operation on images is exported in, checked against one formula.
//
// An Operation has a function expected(a, b, factor, Use) for elements a and b of the first and the second operand. Its
// second operand has no zeros if it divides.
#pragma once

#include <algorithm>
#include <numeric>

#include "support/image.h"

namespace test {

struct Use {
    int channels, written;
    bool isConstant, sameForAll;  // the second operand is a constant, the same one for every channel
};

// Factors from `least` to `greatest`, and the two limits of int.
inline std::vector<int> factorsBetween(int least, int greatest) {
    std::vector<int> all = {std::numeric_limits<int>::min(), std::numeric_limits<int>::max()};
    for (int factor = least; factor <= greatest; ++factor) all.push_back(factor);
    return all;
}

inline std::vector<uint8_t> everyByte() {
    std::vector<uint8_t> bytes(256);
    std::iota(bytes.begin(), bytes.end(), 0);
    return bytes;
}

constexpr int factors[] = {0, 1, 2, 5, 8, 9, 16, 17, 18, 30, 33, -1, -6, -8, -15, -40};

// The four forms of one type and layout, and a walk through widths, placements and scale factors. Factor... is int or
// nothing.
template <class Operation, class T, class... Factor> struct Forms {
    StatusCode (*images)(const T*, int, const T*, int, T*, int, Size2D, Factor...);
    StatusCode (*imagesInPlace)(const T*, int, T*, int, Size2D, Factor...);
    StatusCode (*largeImages)(const T*, int64_t, const T*, int64_t, T*, int64_t, Size2DL, Factor...);
    StatusCode (*largeImagesInPlace)(const T*, int64_t, T*, int64_t, Size2DL, Factor...);

    void check(int channels, int written) const {
        int turn = 0;
        for (const int width : widths)
            for (const int factor : factors) {
                if (sizeof...(Factor) == 0 && factor != 0) continue;
                Image<T> src1(width, 3, channels, placements[turn++ % 3]),
                    src2(width, 3, channels, placements[turn % 2]), dst(src1);
                src1.fillRandom(turn);
                src2.fillRandom(turn + 1);
                dst.fillRandom(turn + 2);
                if (Operation::divides)
                    src1.fill([&](int x, int y, int c) { return src1.get(x, y, c) == 0 ? 1 : src1.get(x, y, c); });
                const Use use = {channels, written, false, false};
                const auto result = [&](int x, int y, int c) {
                    return Operation::expected(src2.get(x, y, c), src1.get(x, y, c), factor, use);
                };
                Image<T> outOfPlace(dst), inPlace(dst);
                outOfPlace.fill([&](int x, int y, int c) { return c < written ? result(x, y, c) : dst.get(x, y, c); });
                inPlace.fill([&](int x, int y, int c) { return c < written ? result(x, y, c) : src2.get(x, y, c); });
                const Size2DL large = {width, 3};
                Image<T> again(dst), work(src2);
                EXPECT_EQ(StatusOk, images(src1.data(), src1.step(), src2.data(), src2.step(), dst.data(), dst.step(),
                                           dst.size(), Factor(factor)...));
                EXPECT_TRUE(sameBits(dst, outOfPlace)) << "factor " << factor;
                EXPECT_EQ(StatusOk, largeImages(src1.data(), src1.step(), src2.data(), src2.step(), again.data(),
                                                again.step(), large, Factor(factor)...));
                EXPECT_TRUE(sameBits(again, outOfPlace)) << "factor " << factor;
                EXPECT_EQ(StatusOk, imagesInPlace(src1.data(), src1.step(), work.data(), work.step(), work.size(),
                                                  Factor(factor)...));
                EXPECT_TRUE(sameBits(work, inPlace)) << "factor " << factor;
                work = src2;
                EXPECT_EQ(StatusOk, largeImagesInPlace(src1.data(), src1.step(), work.data(), work.step(), large,
                                                       Factor(factor)...));
                ASSERT_TRUE(sameBits(work, inPlace)) << "factor " << factor;
            }
    }
};

template <class Operation, class T, class Constant, class... Factor> struct ConstantForms {
    StatusCode (*constants)(const T*, int, Constant, T*, int, Size2D, Factor...);
    StatusCode (*constantsInPlace)(Constant, T*, int, Size2D, Factor...);
    StatusCode (*largeConstants)(const T*, int64_t, Constant, T*, int64_t, Size2DL, Factor...);
    StatusCode (*largeConstantsInPlace)(Constant, T*, int64_t, Size2DL, Factor...);

    void check(int channels, int written) const {
        int turn = 0;
        for (const int width : widths)
            for (const int factor : factors) {
                if (sizeof...(Factor) == 0 && factor != 0) continue;
                Image<T> src(width, 3, channels, placements[turn++ % 3]), dst(src);
                src.fillRandom(turn);
                dst.fillRandom(turn + 1);
                std::vector<T> values(written);  // exactly as many as may be read
                for (int c = 0; c < written; ++c)
                    values[c] = turn % 3 ? Image<T>(4, 1, 1).fillRandom(turn).get(turn % 3 > 1 ? c : 0, 0) : T(c);
                for (T& constant : values) constant += Operation::divides && constant == 0;
                const Use use = {channels, written, true,
                                 std::count(values.begin(), values.end(), values[0]) == written};
                Constant value;
                if constexpr (std::is_pointer_v<Constant>) value = values.data();
                else value = values[0];
                Image<T> outOfPlace(dst), inPlace(src);
                const auto result = [&](int x, int y, int c) {
                    return Operation::expected(src.get(x, y, c), values[c], factor, use);
                };
                outOfPlace.fill([&](int x, int y, int c) { return c < written ? result(x, y, c) : dst.get(x, y, c); });
                inPlace.fill([&](int x, int y, int c) { return c < written ? result(x, y, c) : src.get(x, y, c); });
                const Size2DL large = {width, 3};
                Image<T> again(dst), work(src);
                EXPECT_EQ(StatusOk, constants(src.data(), src.step(), value, dst.data(), dst.step(), dst.size(),
                                              Factor(factor)...));
                EXPECT_TRUE(sameBits(dst, outOfPlace)) << "factor " << factor;
                EXPECT_EQ(StatusOk, largeConstants(src.data(), src.step(), value, again.data(), again.step(), large,
                                                   Factor(factor)...));
                EXPECT_TRUE(sameBits(again, outOfPlace)) << "factor " << factor;
                EXPECT_EQ(StatusOk, constantsInPlace(value, work.data(), work.step(), work.size(), Factor(factor)...));
                EXPECT_TRUE(sameBits(work, inPlace)) << "factor " << factor;
                work = src;
                EXPECT_EQ(StatusOk, largeConstantsInPlace(value, work.data(), work.step(), large, Factor(factor)...));
                ASSERT_TRUE(sameBits(work, inPlace)) << "factor " << factor;
            }
    }
};

#define FORMS(name, R) \
    { name##R, name##I##R, name##R##_L, name##I##R##_L }
#define CHECK_IMAGES(name, R, ...)                      \
    Forms<__VA_ARGS__> FORMS(name##_C1, R).check(1, 1); \
    Forms<__VA_ARGS__> FORMS(name##_C3, R).check(3, 3); \
    Forms<__VA_ARGS__> FORMS(name##_C4, R).check(4, 4); \
    Forms<__VA_ARGS__> FORMS(name##_AC4, R).check(4, 3)
#define CHECK_CONSTANTS(name, R, Operation, T, ...)                                                    \
    ConstantForms<Operation, T, T __VA_OPT__(, ) __VA_ARGS__> FORMS(name##_C1, R).check(1, 1);         \
    ConstantForms<Operation, T, const T * __VA_OPT__(, ) __VA_ARGS__> FORMS(name##_C3, R).check(3, 3); \
    ConstantForms<Operation, T, const T * __VA_OPT__(, ) __VA_ARGS__> FORMS(name##_C4, R).check(4, 4); \
    ConstantForms<Operation, T, const T * __VA_OPT__(, ) __VA_ARGS__> FORMS(name##_AC4, R).check(4, 3)
#define CHECK_TYPES(check, name, Operation)            \
    check(name##_8u, RSfs, Operation, uint8_t, int);   \
    check(name##_16u, RSfs, Operation, uint16_t, int); \
    check(name##_16s, RSfs, Operation, int16_t, int);  \
    check(name##_32f, R, Operation, float)

}  // namespace test
