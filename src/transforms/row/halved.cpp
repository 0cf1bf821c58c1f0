// Real rows of even length. Their pairs of values are a complex row of half the length, whose frequencies k and
// half - k together give those of the real row.
#include "kernels/row/arithmetic.h"
#include "transforms/row/real.h"

namespace q6::transforms {
namespace {

// ---- The rules, for the frequencies k and half - k

struct Pair {
    Group front, back;
};

// The forward factor of a root: half its cosine, and a half less half its sine.
Root forwardFactorOf(Root root) { return {0.5f * root.re, float(0.5 + 0.5 * double(root.im))}; }

KRO_INLINE Pair forwardRule(Pair pair, Group factor) {
    const auto [front, back] = pair;
    const Group turned = timesConjugate(minusConjugate(front, back), swapped(factor));
    return {plusConjugate(turned, back), {front.re - turned.re, turned.im - front.im}};
}

// The same from the root itself.
KRO_INLINE Pair forwardRuleOfRoot(Pair pair, Group root) {
    const Group front = pair.front * 0.5f, back = pair.back * 0.5f;
    const Group sum = plusConjugate(front, back), turned = minusConjugate(front, back) * root;
    return {minusI(sum, turned), {sum.re - turned.im, opposite(turned.re) - sum.im}};
}

KRO_INLINE Pair inverseRule(Pair pair, Group root) {
    const Group sum = plusConjugate(pair.front, pair.back);
    const Group turned = minusConjugate(pair.front, pair.back) * swapped(root);
    return {sum + turned, {sum.re - turned.re, turned.im - sum.im}};
}

// ---- Very long rows have one table for both directions: fine roots, and behind them coarse ones to multiply these by

constexpr int twoLevelsFrom = 1 << 21, fineCount = 1024;  // as recombinationBytes() has room for; last bits show both

bool hasTwoLevels(int length) { return length >= twoLevelsFrom && isPowerOfTwo(length); }

const float* twoLevelTable(Cursor& memory, int64_t length, const QuarterWave& wave) {
    const float* const fine = tableOfFrequencies(memory, fineCount, [&](int64_t k) { return wave.root(k, length); });
    const int64_t count = length / 4 / fineCount;
    Root* const coarse = memory.take<Root>(count);
    for (int64_t i = 0; i < count; ++i) coarse[i] = wave.root(i * fineCount, length);
    return fine;
}
KRO_INLINE Group twoLevelRoots(const float* table, int64_t place) {
    const Root coarse = ((const Root*)table)[fineCount + place / fineCount];
    return Groups{table}.read(place % fineCount) * inAllLanes(coarse);
}

// ---- One row, four frequencies at a time

KRO_INLINE Group listedFactors(const float* table, int64_t place) { return Groups{table}.read(place); }

// Applies a rule to all k from 1 on. The rows may be the same.
template <auto rule, auto factorsAt>
void recombine(Interleaved<const float> from, Interleaved<float> to, int64_t half, const float* table) {
    const auto compute = [&](int64_t k, int64_t place) KRO_INLINE_LAMBDA {
        return rule({from.read(k), from.readBackwards(half - k)}, factorsAt(table, place));
    };
    const auto write = [&](int64_t k, Pair pair) KRO_INLINE_LAMBDA {
        to.write(k, 4, pair.front);
        to.writeBackwards(half - k, pair.back);
    };
    const int64_t last = half / 2, lastPlace = roundedUp(last, 4) - 4;
    const Pair innermost = compute(last - 3, lastPlace);  // first, since it may overlap the step before it
    for (int64_t place = 0; place < lastPlace; place += 4) write(place + 1, compute(place + 1, place));
    write(last - 3, innermost);
}

// Powers of two are scaled before the recombination, other lengths after it.
void forward(const HalvedDft& dft, const float* src, float* dst, float scale, float* work, Order order) {
    const int length = dft.length();
    const bool scalesFirst = isPowerOfTwo(length);
    const bool packsAtOnce = order == Order::Pack && dft.complex.hasWorkRow();  // in place it would overtake itself
    float* const ofPairs = packsAtOnce ? work : dst;
    dft.complex.run(Direction::forward, src, ofPairs, scalesFirst ? scale : 1, work);

    const float evens = load(ofPairs), odds = load(ofPairs + 1);
    const auto recombination =
        hasTwoLevels(length) ? recombine<forwardRuleOfRoot, twoLevelRoots> : recombine<forwardRule, listedFactors>;
    recombination({ofPairs}, packsAtOnce ? frequenciesOfPack(dst) : Interleaved{dst}, length / 2, dft.realRecTable);
    store(dst, evens + odds);
    store(dst + (packsAtOnce ? length - 1 : 1), evens - odds);
    if (order == Order::Pack && !packsAtOnce) packFromPerm(dst, length);
    if (!scalesFirst && scale != 1) krosMulC(dst, dst, length, scale);
}

void inverse(const HalvedDft& dft, const float* src, float* dst, float scale, float* work, Order order) {
    const int length = dft.length();
    const bool isPack = order == Order::Pack;
    const float first = load(src), middle = load(src + (isPack ? length - 1 : 1));
    const bool overtakesItself = isPack && src == dst;  // as each frequency moves up by a float
    if (overtakesItself) permFromPack(dst, length);

    const auto recombination =
        hasTwoLevels(length) ? recombine<inverseRule, twoLevelRoots> : recombine<inverseRule, listedFactors>;
    recombination(isPack && !overtakesItself ? frequenciesOfPack(src) : Interleaved{src}, {dst}, length / 2,
                  dft.ccsRecTable);
    store(dst, first + middle);
    store(dst + 1, first - middle);
    dft.complex.run(Direction::inverse, dst, dst, scale, work);
}

// ---- Four rows side by side

// `from` and `to` begin with the real part of frequency 1.
template <auto rule> void recombineSideBySide(const Four* from, Four* to, int64_t half, const float* table) {
    for (int64_t k = 1; k <= half / 2; ++k) {
        const int64_t front = 2 * k - 2, back = 2 * (half - k) - 2;
        const Pair pair = rule({{from[front], from[front + 1]}, {from[back], from[back + 1]}},
                               inAllLanes(factorOfFrequency(table, half / 2, k)));
        to[front] = pair.front.re;
        to[front + 1] = pair.front.im;
        to[back] = pair.back.re;
        to[back + 1] = pair.back.im;
    }
}

template <class RootOf> HalvedDft withRecombination(ComplexDft complex, Cursor& memory, RootOf rootOf) {
    const int last = complex.length / 2;
    return {complex, tableOfFrequencies(memory, last, [&](int64_t k) { return forwardFactorOf(rootOf(k)); }),
            tableOfFrequencies(memory, last, rootOf)};
}

}  // namespace

HalvedDft HalvedDft::build(Cursor& memory, int length, void* scratch) {
    if (!isPowerOfTwo(length))
        return withRecombination(ComplexDft::build(memory, length / 2, scratch), memory,
                                 [&](int64_t k) { return rootOfUnity(k, length); });
    const int order = orderOf(length);
    const QuarterWave wave(order, scratch);
    const ComplexDft complex = ComplexDft::buildPowerOfTwo(memory, order - 1, wave);
    if (!hasTwoLevels(length))
        return withRecombination(complex, memory, [&](int64_t k) { return wave.root(k, length); });
    const float* const table = twoLevelTable(memory, length, wave);
    return {complex, table, table};
}

void HalvedDft::run(Direction direction, const float* src, float* dst, float scale, float* work, Order order) const {
    (direction == Direction::forward ? forward : inverse)(*this, src, dst, scale, work, order);
}

void HalvedDft::runSideBySide(Direction direction, SideBySide& rows, float scale) const {
    const int half = complex.length, last = length() - 1;
    if (direction == Direction::forward) {
        complex.runSideBySide(direction, rows, 1);
        const auto [ofPairs, pack] = rows;
        pack[0] = ofPairs[0] + ofPairs[1];
        pack[last] = ofPairs[0] - ofPairs[1];
        recombineSideBySide<forwardRule>(ofPairs + 2, pack + 1, half, realRecTable);
        rows.movedToSpare();
        rows.multiply(length(), scale);
    } else {
        const auto [pack, ofPairs] = rows;
        ofPairs[0] = pack[0] + pack[last];
        ofPairs[1] = pack[0] - pack[last];
        recombineSideBySide<inverseRule>(pack + 1, ofPairs + 2, half, ccsRecTable);
        rows.movedToSpare();
        complex.runSideBySide(direction, rows, scale);
    }
}

}  // namespace q6::transforms
