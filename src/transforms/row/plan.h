// Complex transforms of lengths that are products of small primes: a pass for each factor.
#pragma once

#include "transforms/row/factors.h"
#include "transforms/row/passes.h"

namespace q6::transforms {

// Calls use(radix) with the type that serves a factor: its own butterfly where that is worth the code.
template <class Use> KRO_INLINE void withRadix(OddRadix factor, Use use) {
    switch (factor.n) {
    case 2: return use(Radix<2>());
    case 3: return use(Radix<3>());
    case 4: return use(Radix<4>());
    case 5: return use(Radix<5>());
    case 6: return use(Radix<6>());
    case 7: return use(Radix<7>());
    case 8: return use(Radix<8>());
    case 9: return use(Radix<9>());
    case 10: return use(Radix<10>());
    case 11: return use(Radix<11>());
    case 13: return use(Radix<13>());
    default: return use(factor);
    }
}

// Lengths that four does not divide begin with 2, 6 or an odd prime, and go on with odd primes.
template <class R> inline constexpr bool isOddPrime = R::most % 2 == 1 && R::most != 9;
template <class R> inline constexpr bool beginsInterleaved = isOddPrime<R> || R::most == 2 || R::most == 6;

// The work row holds all points.
struct Plan {
    int length, passCount;
    const OddRadix* factors;  // of the passes, at least two; only those without a butterfly of their own have roots
    const float* twiddles;    // a section for each pass after the first
    const int32_t* places;    // of the first pass's results, within the first row of the last pass

    // Lengths from 17 on that are no primes and have no prime factor above OddRadix::most.
    static Plan build(Cursor& memory, int length);

    void run(Direction direction, const float* src, float* dst, float scale, float* work) const;

    // Short rows have too few butterflies in a pass, and the others would leave lanes empty.
    bool runsSideBySide() const { return length < 64 || !worksInGroups(); }
    void runSideBySide(Direction direction, SideBySide& rows) const;

    // The forward transform between any places; the sink may be the source, or the work row.
    template <class Source, class Sink> void forward(Source from, Sink to, float* work) const {
        begin(from, work);
        finish(to, work);
    }
    // The same from a source in Groups, with the result left in the work row, in Groups too. The first pass reads
    // eighths of the row, which must be whole groups.
    bool takesGroups() const { return length % 32 == 0; }
    template <class Source> void forwardToWork(Source from, float* work) const {
        firstPass(Radix<8>(), from, Groups{work}, length, Places{places, lastSpan(), length});
        passesInPlace(work, passCount);
    }

private:
    // The digit-reversed order. The lowest digit chooses a row of the last pass, and the table knows the others.
    struct Places {
        static constexpr bool comeInFours = false;
        const int32_t* table;
        int64_t rowLength, length, row = 0;

        KRO_INLINE int64_t next() {
            const int64_t place = row + *table;
            row += rowLength;
            if (row == length) {
                row = 0;
                ++table;
            }
            return place;
        }
    };

    bool worksInGroups() const { return length % 4 == 0; }
    int lastSpan() const { return length / factors[passCount - 1].n; }
    // Runs the passes from the second to the one before `end`, whose twiddles it returns.
    const float* passesInPlace(float* work, int end) const;

    template <class Source> void begin(Source from, float* work) const {
        const Places order = {places, lastSpan(), length};
        withRadix(factors[0], [&]<class R>(R radix) {
            if constexpr (R::most % 4 == 0) firstPass(radix, from, Groups{work}, length, order);
            else if constexpr (beginsInterleaved<R>) firstPass(radix, from, Interleaved{work}, length, order);
        });
    }
    template <class Sink> void finish(Sink to, float* work) const {
        const float* const last = passesInPlace(work, passCount - 1);
        withRadix(factors[passCount - 1], [&]<class R>(R radix) {
            if (worksInGroups()) passTo(radix, Groups{work}, to, length, lastSpan(), last);
            else if constexpr (isOddPrime<R>) passTo(radix, Interleaved{work}, to, length, lastSpan(), last);
        });
    }
};

}  // namespace q6::transforms
