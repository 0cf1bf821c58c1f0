// Real rows of odd length: a pass for each prime factor, the largest first. The inverse undoes the passes one by one.
//
// Between passes a row is `count` spectra in Pack order: number r is that of the values r, r + count, r + 2 count and
// so on, and has its float i at i * count + r. The row begins as many spectra of one value, and ends as one of all.
// Neighbouring spectra get the same treatment, so they share a register; four rows side by side are just four times as
// many of them.
#include <span>

#include "kernels/row/arithmetic.h"
#include "transforms/row/real.h"
#include "transforms/row/real_butterflies.h"

namespace q6::transforms {
namespace {

// `radix` spectra of `span` floats, its parts, become one; there are `count` of those.
struct Pass {
    int64_t span, count;
    const Root* twiddles;  // for each frequency of the parts from 1 on, one for each part from 1 on
};

// `lanes` neighbouring spectra, whose floats are `step` apart.
template <int lanes, class F> struct Spectra {
    F* first;
    int64_t step;

    KRO_INLINE Four at(int64_t i) const { return q6::keptInRegisters(loadFloats(first + i * step, lanes)); }
    KRO_INLINE void set(int64_t i, Four value) const { storeFloats(first + i * step, lanes, value); }
    KRO_INLINE Group frequency(int64_t k) const { return {at(2 * k - 1), at(2 * k)}; }
    KRO_INLINE void setFrequency(int64_t k, Group value) const {
        set(2 * k - 1, value.re);
        set(2 * k, value.im);
    }
};

// The butterflies of `lanes` neighbouring spectra, which begin at `from` and at `to`.
template <int lanes, class Radix> struct Butterflies {
    Radix radix;
    Pass pass;
    const float* from;
    float* to;

    template <class F> KRO_INLINE Spectra<lanes, F> whole(F* row) const { return {row, pass.count}; }
    template <class F> KRO_INLINE Spectra<lanes, F> part(F* row, int j) const {
        return {row + j * pass.count, radix.size() * pass.count};
    }

    // Frequency 0 of the parts is real, and gives the multiples of the span: float i of its transform stands here.
    KRO_INLINE int64_t placeOfMultiple(int i) const { return (i + 1) / 2 * 2 * pass.span - i % 2; }

    KRO_INLINE void joinZeroth() const {
        forwardOfOdd(
            radix, [&](int j) KRO_INLINE_LAMBDA { return part(from, j).at(0); },
            [&](int i, Four value) KRO_INLINE_LAMBDA { whole(to).set(placeOfMultiple(i), value); });
    }
    KRO_INLINE void splitZeroth() const {
        inverseOfOdd(
            radix, [&](int i) KRO_INLINE_LAMBDA { return whole(from).at(placeOfMultiple(i)); },
            [&](int j, Four value) KRO_INLINE_LAMBDA { part(to, j).set(0, value); });
    }

    // Their frequency k gives those that are k above and k below these multiples.
    KRO_INLINE void join(int64_t k, const Group* twiddles) const {
        const auto turned = [&](int j) KRO_INLINE_LAMBDA {
            return part(from, j).frequency(k) * twiddles[j];
        };
        const auto fold = [&](int j) KRO_INLINE_LAMBDA {
            const Group a = turned(j), b = turned(radix.size() - j);
            return Folded<Group>{a + b, a - b};
        };
        sumFolded<Zeroth::first>(
            radix, part(from, 0).frequency(k), fold,
            [&](Group total) KRO_INLINE_LAMBDA { whole(to).setFrequency(k, total); },
            [&](int m, Group cosines, Group sines) KRO_INLINE_LAMBDA {
                whole(to).setFrequency(m * pass.span + k, plusI(cosines, sines));
                whole(to).setFrequency(m * pass.span - k, {cosines.re + sines.im, sines.re - cosines.im});
            });
    }
    KRO_INLINE void split(int64_t k, const Group* twiddles) const {
        const auto fold = [&](int m) KRO_INLINE_LAMBDA {
            const Group above = whole(from).frequency(m * pass.span + k);
            const Group below = whole(from).frequency(m * pass.span - k);
            return Folded<Group>{plusConjugate(above, below), minusConjugate(above, below)};
        };
        const auto turnBack = [&](int j, Group value) KRO_INLINE_LAMBDA {
            part(to, j).setFrequency(k, timesConjugate(value, twiddles[j]));
        };
        sumFolded<Zeroth::first>(
            radix, whole(from).frequency(k), fold,
            [&](Group total) KRO_INLINE_LAMBDA { part(to, 0).setFrequency(k, total); },
            [&](int j, Group cosines, Group sines) KRO_INLINE_LAMBDA {
                turnBack(j, minusI(cosines, sines));
                turnBack(radix.size() - j, plusI(cosines, sines));
            });
    }
};

// The spectra from `first` to `end`, `lanes` at a time. Only a pass with a span of 1 can work in place.
template <Direction direction, int lanes, class Radix>
[[gnu::noinline]] void runPass(Radix radix, Pass pass, const float* from, float* to, int64_t first, int64_t end) {
    const auto butterfliesAt = [&](int64_t r) KRO_INLINE_LAMBDA {
        return Butterflies<lanes, Radix>{radix, pass, from + r, to + r};
    };
    for (int64_t r = first; r < end; r += lanes) {
        if constexpr (direction == Direction::forward) butterfliesAt(r).joinZeroth();
        else butterfliesAt(r).splitZeroth();
    }
    const Root* roots = pass.twiddles;
    for (int64_t k = 1; 2 * k < pass.span; ++k) {
        Group twiddles[std::min(Radix::most, DirectDft::longest)];
        for (int j = 1; j < radix.size(); ++j) twiddles[j] = inAllLanes(*roots++);
        for (int64_t r = first; r < end; r += lanes) {
            if constexpr (direction == Direction::forward) butterfliesAt(r).join(k, twiddles);
            else butterfliesAt(r).split(k, twiddles);
        }
    }
}

template <Direction direction> void runPass(OddRadix factor, Pass pass, const float* from, float* to) {
    const int64_t inFours = pass.count / 4 * 4;
    const auto by = [&](auto radix) {
        if (inFours > 0) runPass<direction, 4>(radix, pass, from, to, 0, inFours);
        if (inFours < pass.count) runPass<direction, 1>(radix, pass, from, to, inFours, pass.count);
    };
    switch (factor.n) {
    case 3: return by(OddLength<3>());
    case 5: return by(OddLength<5>());
    case 7: return by(OddLength<7>());
    case 11: return by(OddLength<11>());
    case 13: return by(OddLength<13>());
    default: return by(factor);
    }
}

// Pass i of a plan, on `floats` floats of one row or of four.
Pass passOf(const RealPlan& plan, int i, int64_t floats) {
    Pass pass = {1, floats / plan.factors[i].n, plan.twiddles};
    for (const OddRadix earlier : std::span(plan.factors, i)) {
        pass.twiddles += (earlier.n - 1) * (pass.span / 2);
        pass.span *= earlier.n;
    }
    pass.count /= pass.span;
    return pass;
}

// The passes write dst and the work row by turns, so that the last one writes dst.
void forward(const RealPlan& plan, int64_t floats, const float* src, float* dst, float* work) {
    for (int i = 0; i < plan.passCount; ++i) {
        float* const to = (plan.passCount - i) % 2 ? dst : work;
        runPass<Direction::forward>(plan.factors[i], passOf(plan, i, floats), src, to);
        src = to;
    }
}

// Here the work row is written first, and dst last, from wherever the row then is.
void inverse(const RealPlan& plan, int64_t floats, const float* src, float* dst, float* work) {
    for (int i = plan.passCount - 1; i >= 0; --i) {
        float* const to = i == 0 || src == work ? dst : work;
        runPass<Direction::inverse>(plan.factors[i], passOf(plan, i, floats), src, to);
        src = to;
    }
}

}  // namespace

RealPlan RealPlan::build(Cursor& memory, int length) {
    const Factors factors = hasSmallFactors(length) ? standardFactors(length) : Factors{{length}, 1};
    const OddRadix* const radices = radicesOf(memory, factors);
    const int mostTwiddles = (length - factors.values[0]) / 2;
    Root* const twiddles = memory.take<Root>(mostTwiddles, alignof(Root));
    Root* next = twiddles;
    int64_t span = 1;
    for (int i = 0; i < factors.count; ++i) {
        const int radix = factors.values[i];
        for (int64_t k = 1; 2 * k < span; ++k)
            for (int j = 1; j < radix; ++j) *next++ = rootOfUnity(j * k, radix * span);
        span *= radix;
    }
    return {length, factors.count, radices, twiddles};
}

void RealPlan::run(Direction direction, const float* src, float* dst, float scale, float* work) const {
    (direction == Direction::forward ? forward : inverse)(*this, length, src, dst, work);
    if (scale != 1) krosMulC(dst, dst, length, scale);
}

void RealPlan::runSideBySide(Direction direction, SideBySide& rows, float scale) const {
    float *const values = (float*)rows.values, *const spare = (float*)rows.spare;
    (direction == Direction::forward ? forward : inverse)(*this, 4 * int64_t(length), values, values, spare);
    rows.multiply(length, scale);
}

}  // namespace q6::transforms
