// Complex transforms of odd lengths as plain sums, without work memory.
#pragma once

#include "transforms/row/roots.h"

namespace q6::transforms {

// As in butterflyOfOdd, sums of x[j] and x[length - j] meet cosines and their differences sines. Here one register
// holds both parts of a sum and of a difference, and four frequencies are summed at a time.
struct DirectDft {
    static constexpr int longest = 50;
    int length;         // from 9 on
    const Four* roots;  // each real part twice, then the imaginary part twice

    static DirectDft build(Cursor& memory, int length) {
        Four* const roots = memory.take<Four>(length, alignof(Four));
        for (int k = 0; k < length; ++k) {
            const Root root = rootOfUnity(k, length);
            roots[k] = picked<0, 0, 0, 0>(Four(root.re), Four(root.im));
        }
        return {length, roots};
    }

    void run(Direction direction, const float* src, float* dst, float scale, float*) const {
        forward(sourceFor(direction, Interleaved{src}), sinkFor(direction, Interleaved{dst}, scale));
    }

    // The forward transform between any places; the sink may be the source.
    template <class Source, class Sink> void forward(Source from, Sink to) const {
        const int last = length / 2;
        Four pairs[longest / 2];
        forFrequencies(last, [&](int64_t j, int64_t) {
            const Group front = from.read(j), back = backwards(from.read(length - j - 3));
            Group sums = front + back, differences = front - back;
            q6::transposeFour(sums.re, sums.im, differences.re, differences.im);
            std::ranges::copy(std::array{sums.re, sums.im, differences.re, differences.im}, pairs + j);
        });
        const Group first = from.read(0, 1);
        const Four start = lowerByTurns(first.re, first.im);
        Four total = start;
        for (int j = 1; j <= last; ++j) total = total + pairs[j];
        to.write(0, 1, {picked<0, 0, 0, 0>(total), picked<1, 1, 1, 1>(total)});
        forFrequencies(last, [&](int64_t k, int64_t) {
            const auto [cosines, sines] = fourSums(start, pairs, k);
            to.write(k, 4, plusI(cosines, sines));
            to.write(length - k - 3, 4, backwards(minusI(cosines, sines)));
        });
    }

private:
    std::array<Group, 2> fourSums(Four start, const Four* pairs, int64_t k) const {
        Four sums[4] = {start, start, start, start};
        int64_t angles[4] = {};
        for (int j = 1; j <= length / 2; ++j)
            unrolled<4>([&](int i) KRO_INLINE_LAMBDA {
                const int64_t next = angles[i] + k + i;
                angles[i] = next < length ? next : next - length;
                sums[i] = sums[i] + pairs[j] * roots[angles[i]];
            });
        q6::transposeFour(sums[0], sums[1], sums[2], sums[3]);
        return {Group{sums[0], sums[1]}, Group{sums[2], sums[3]}};
    }
};

}  // namespace q6::transforms
