// Complex transforms of 2^order points: a first pass of radix 4, more of these until the bits that are left are a
// multiple of three, and passes of radix 8. This plan and the order of operations are part of the result.
#pragma once

#include "transforms/row/passes.h"

namespace q6::transforms {

// Orders from 4 to 17. The work row holds all points.
struct Fft {
    static constexpr int largestOrder = 17;
    int order;
    const uint32_t* bitRevTable;  // in normal order
    const float* twiddleTable;    // a section for each pass after the first

    static Fft build(Cursor& memory, int order, const QuarterWave& wave);
    static const float* buildTwiddles(Cursor& memory, int order, const QuarterWave& wave);

    int64_t length() const { return int64_t(1) << order; }
    // The radix of the pass that follows when transforms have `span` points.
    int radixAfter(int64_t span) const { return (order - __builtin_ctzll(span)) % 3 ? 4 : 8; }

    // The sections before it have twiddles for all but the first four of its span.
    const float* lastTwiddles() const { return twiddleTable + 2 * (length() / lastRadix() - 4); }

    void run(Direction direction, const float* src, float* dst, float scale, float* work) const;

    // The forward transform between any places; the sink may be the source, or the work row.
    template <class Source, class Sink> void forward(Source from, Sink to, float* work) const {
        firstPass(Radix<4>(), from, Groups{work}, length(), ReversedPlaces{bitRevTable});
        finish(to, work);
    }
    // The same with the result left in the work row, in Groups.
    template <class Source> void forwardToWork(Source from, float* work) const {
        firstPass(Radix<4>(), from, Groups{work}, length(), ReversedPlaces{bitRevTable});
        passesInPlace(work, length());
    }
    // The same for a source that is in bit-reversed order. It needs no bitRevTable, and may be the work row.
    template <class Source, class Sink> void forwardFromReversed(Source from, Sink to, float* work) const {
        for (int64_t at = 0; at < length(); at += 16) {
            Group inputs[4], outputs[4];
            unrolled<4>([&](int i) KRO_INLINE_LAMBDA { inputs[i] = from.read(at + 4 * i); });
            transposeFour(inputs);
            butterflyOfFour([&](int j) KRO_INLINE_LAMBDA { return inputs[BinaryRadix<4>::rowOf(j)]; },
                            [&](int k, Group value) KRO_INLINE_LAMBDA { outputs[k] = value; });
            transposeFour(outputs);
            unrolled<4>([&](int i) KRO_INLINE_LAMBDA { Groups{work}.write(at + 4 * i, 4, outputs[i]); });
        }
        finish(to, work);
    }
    // All passes but the first.
    template <class Sink> void finish(Sink to, float* work) const {
        passesInPlace(work, length() / lastRadix());
        if (lastRadix() == 4) passTo(BinaryRadix<4>(), Groups{work}, to, length(), length() / 4, lastTwiddles());
        else passTo(BinaryRadix<8>(), Groups{work}, to, length(), length() / 8, lastTwiddles());
    }

private:
    struct ReversedPlaces {
        static constexpr bool comeInFours = true;
        const uint32_t* table;
        KRO_INLINE int64_t next() { return 2 * int64_t(*table++); }
    };
    int lastRadix() const { return order == 4 || order == 6 ? 4 : 8; }
    // From the second pass on, until transforms have `lastSpan` points.
    void passesInPlace(float* work, int64_t lastSpan) const;
};

// Orders from 18 to 28, in place in the destination and with little work memory. After the bit reversal the points are
// seen as 16 or 256 rows. These are transformed each by itself, as an Fft or in the same way again; the passes that
// are left run on 64 columns at a time, in a copy.
struct LargeFft {
    static constexpr int blockColumns = 64;
    int order, innermostOrder;    // of the whole, and of the rows that are an Fft
    const uint32_t* bitRevTable;  // in normal order for order 18, else by tiles
    const float* twiddleTable;    // of the innermost rows
    const float* stepTable[2];    // the twiddles of the columns: of the whole, and from order 26 on of each row

    // Rows above `largestRowOrder` are split again. With another limit than this one, sizes.h and workSize do not hold.
    static LargeFft build(Cursor& memory, int order, const QuarterWave& wave, int largestRowOrder = Fft::largestOrder);

    static constexpr int columnOrderOf(int order) { return order < 20 ? 4 : 8; }
    static constexpr int rowOrderOf(int order) { return order - columnOrderOf(order); }
    // The bytes of the work memory, which holds an innermost row, a block of columns or two tiles.
    static int64_t workSize(int order);

    void run(Direction direction, const float* src, float* dst, float scale, float* work) const;
};

}  // namespace q6::transforms
