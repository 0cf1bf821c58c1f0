#include "frame/sizes.h"

#include "support/memory.h"

using namespace q6;

TEST(ByteCount, narrowsOrSaysThatItCannot) {
    int narrow = 7;
    int64_t wide = 7;
    EXPECT_EQ(StatusSizeTooLarge, (ByteCount(INT32_MAX) + 1).writeTo(&narrow));
    EXPECT_EQ(7, narrow);
    EXPECT_EQ(StatusOk, (ByteCount(INT32_MAX) + 1).writeTo(&wide));
    EXPECT_EQ(int64_t(1) << 31, wide);
    EXPECT_EQ(StatusOk, (roundedUp(ByteCount(100) * 3, 64) - 1).writeTo(&narrow));
    EXPECT_EQ(319, narrow);
}

TEST(ByteCount, remembersAnOverflow) {
    const ByteCount wrappedToZero = ByteCount(int64_t(1) << 32) * (int64_t(1) << 32);
    for (const ByteCount count :
         {wrappedToZero, wrappedToZero / 8, 5 + wrappedToZero, 5 - wrappedToZero, larger(wrappedToZero, 9),
          roundedUp(ByteCount(INT64_MAX - 5), 64), ByteCount(~0ull)}) {
        EXPECT_FALSE(count.fits<int64_t>());
        EXPECT_TRUE(count > INT64_MAX);
    }
}

TEST(Cursor, measuresWhatItHandsOut) {
    alignas(64) uint8_t block[200];
    Cursor measuring, aligned(block), odd(block + 1);
    const auto divide = [](Cursor& cursor) {
        cursor.take<int16_t>(3);
        return (uint8_t*)cursor.take<float>(5, 64);
    };
    EXPECT_EQ(nullptr, divide(measuring));
    EXPECT_EQ(block + 64, divide(aligned));
    EXPECT_EQ(block + 64, divide(odd));
    EXPECT_TRUE(measuring.used() == 84 && aligned.used() == 84 && odd.used() == 83);
    measuring.take<double>(INT64_MAX / 4);
    measuring.take<char>(1, 16);
    EXPECT_FALSE(measuring.used().fits<int64_t>());
    EXPECT_DEBUG_DEATH(Cursor(block, 8).take<float>(3), "limit");
}

TEST(Support, findsLeftoversAndDeepStacks) {
    test::Block block(8);
    volatile float sum = 0;
    EXPECT_TRUE(test::runsCleanly([&] { sum = sum + 1; }));
    EXPECT_FALSE(test::runsCleanly([&] {
        float leftover;
        std::memcpy(&leftover, block.data(), sizeof leftover);
        sum = sum + leftover;
    }));
    const bool isFoundDeep = !test::runsCleanly([] {
        volatile char deep[50000];
        for (volatile char& each : deep) each = 0;
    });
    EXPECT_EQ(test::limitsStack, isFoundDeep);
}
