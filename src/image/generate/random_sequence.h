// The random numbers of all noise, after Marsaglia and Zaman: a subtract-with-borrow sequence, which the seed starts,
// plus a linear congruential one, which always starts alike.
#pragma once

#include "frame/image.h"
#include "simd/barriers.h"
#include "simd/lanes.h"

namespace q6::generate {

class RandomSequence {
public:
    explicit RandomSequence(uint32_t seed)
        : newest(seed), difference(next(seed) - next(next(seed))), nextDifference(seed - next(seed)) {}

    // The seed for the next call. It does not go on with the same sequence.
    uint32_t seed() const { return newest; }

    // The next `count` numbers, all 32-bit patterns equally likely. The array is filled up to a multiple of `step`
    // with numbers that mean nothing.
    static constexpr int step = 16;
    void draw(int32_t* numbers, int count) {
        if (count < 1) return;
        Block(0).store(numbers + (count - 1) / step * step);
        RandomSequence state = *this;  // a copy that no store can change
#pragma GCC unroll 6
        for (int i = 0; i < count; ++i) numbers[i] = state.subtractWithBorrow();
        *this = state;
        addCongruential(numbers, count);
    }

    // The same for a multiple of `step`, with a call of work(i) for i = 0, 4, 8 and so on below `count`. Every number
    // waits for the one before it, so work in vector registers is done in the meantime for nothing.
    template <class Work> KRO_INLINE void drawDuring(int32_t* numbers, int count, Work work) {
        RandomSequence state = *this;
        for (int i = 0; i < count; i += 4) {
#pragma GCC unroll 4
            for (int j = 0; j < 4; ++j) numbers[i + j] = state.subtractWithBorrow();
            work(i);
        }
        *this = state;
        addCongruential(numbers, count);
    }

private:
    using Block = Lanes<uint32_t, step>;
    static constexpr uint32_t multiplier = 69069, increment = 1013904243;
    static constexpr uint32_t next(uint32_t x) { return multiplier * x + increment; }

    // i + 1 steps of the congruential sequence are one step with these.
    struct Leaps {
        uint32_t multipliers[step] = {multiplier}, increments[step] = {increment};
        constexpr Leaps() {
            for (int i = 1; i < step; ++i) {
                multipliers[i] = multipliers[i - 1] * multiplier;
                increments[i] = next(increments[i - 1]);
            }
        }
    };

    KRO_INLINE int32_t subtractWithBorrow() {
        constexpr uint32_t belowModulus = 18;  // the modulus is 2^32 - 18
        const uint32_t number = difference + borrow;
        borrow = uint32_t(int32_t(number) >> 31);
        const uint32_t excess = borrow & belowModulus;
        difference = nextDifference;
        // The excess is known last. Kept, or the compiler subtracts it first.
        nextDifference = keptInRegister(number - newest) - excess;
        newest = keptInRegister(number - excess);
        return int32_t(newest);
    }

    void addCongruential(int32_t* __restrict numbers, int count) {
        static constexpr Leaps leaps;
        Block values = Block::load(leaps.multipliers) * congruential + Block::load(leaps.increments);
        int i = 0;
        for (;; i += step) {
            (Block::load(numbers + i) + values).store(numbers + i);
            if (i + step >= count) break;
            values = values * leaps.multipliers[step - 1] + leaps.increments[step - 1];
        }
        uint32_t last[step];
        values.store(last);
        congruential = last[count - 1 - i];
    }

    // A number is the difference of those two and three steps before it, less the borrow. Differences stand here since
    // a number is complete only after the borrow for the next one.
    uint32_t newest, difference, nextDifference;
    uint32_t borrow = ~0u;  // 0 or -1
    uint32_t congruential = 0x436CBAE9;
};

}  // namespace q6::generate
