// Transforms of real rows, by way of complex ones.
#include <bit>
#include <cstring>

#include "kernels/row/channels.h"
#include "transforms/row/dft.h"

namespace q6::transforms {
namespace {

// A spectrum in Pack order seen as complex values: from 1 on, value k is frequency k.
template <class F> Interleaved<F> frequenciesOfPack(F* pack) { return {(F*)(uintptr_t(pack) - sizeof(float))}; }

void packFromPerm(float* spectrum, int64_t length) {
    const float middle = load(spectrum + 1);
    std::memmove(spectrum + 1, spectrum + 2, size_t(length - 2) * sizeof(float));
    store(spectrum + length - 1, middle);
}
void permFromPack(float* spectrum, int64_t length) {
    const float middle = load(spectrum + length - 1);
    std::memmove(spectrum + 2, spectrum + 1, size_t(length - 2) * sizeof(float));
    store(spectrum + 1, middle);
}

// ---- Frequencies in pairs, k and n - k

struct Pair {
    Group front, back;
};

// The frequencies k and half - k become rule(front, back, factor(place)), for all k from 1 on. The rows may be the
// same.
template <class Factor, class Rule>
KRO_INLINE void recombine(Interleaved<const float> from, Interleaved<float> to, int64_t half, Factor factor,
                          Rule rule) {
    const auto compute = [&](int64_t k, int64_t place) KRO_INLINE_LAMBDA {
        return rule(from.read(k), from.readBackwards(half - k), factor(place));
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

// ---- Even lengths

// The forward factor of a root: half its cosine, and a half less half its sine.
Root forwardFactorOf(Root root) { return {0.5f * root.re, float(0.5 + 0.5 * double(root.im))}; }

KRO_INLINE Pair forwardRule(Group front, Group back, Group factor) {
    const Group difference = {front.re - back.re, front.im + back.im};
    const Group turned = {factor.im * difference.re + factor.re * difference.im,
                          factor.im * difference.im - factor.re * difference.re};
    return {{back.re + turned.re, turned.im - back.im}, {front.re - turned.re, turned.im - front.im}};
}
KRO_INLINE Pair inverseRule(Group front, Group back, Group root) {
    const Group sum = {front.re + back.re, front.im - back.im}, difference = {front.re - back.re, front.im + back.im};
    const Group turned = difference * swapped(root);
    return {sum + turned, {sum.re - turned.re, turned.im - sum.im}};
}

// Very long rows have one table for both directions: fine roots, and behind them coarse ones to multiply these by.
constexpr int twoLevelsFrom = 1 << 21, fineCount = 1024;

bool hasTwoLevels(int length) { return length >= twoLevelsFrom && std::has_single_bit(unsigned(length)); }

const float* twoLevelTable(Cursor& memory, int64_t length, const QuarterWave& wave) {
    const float* const fine = tableOfFrequencies(memory, fineCount, [&](int64_t k) { return wave.root(k, length); });
    const int64_t count = length / 4 / fineCount;
    Root* const coarse = memory.take<Root>(count);
    for (int64_t i = 0; i < count; ++i) coarse[i] = wave.root(i * fineCount, length);
    return fine;
}
KRO_INLINE Group twoLevelRoots(const float* table, int64_t place) {
    const Root coarse = ((const Root*)table)[fineCount + place / fineCount];
    return Groups{table}.read(place % fineCount) * Group{coarse.re, coarse.im};
}

void recombineForward(const RealDft& dft, const float* from, Interleaved<float> to) {
    const float* const table = dft.realRecTable;
    const auto listed = [=](int64_t place) KRO_INLINE_LAMBDA {
        return Groups{table}.read(place);
    };
    const auto computed = [=](int64_t place) KRO_INLINE_LAMBDA {
        const Group half = twoLevelRoots(table, place) * 0.5f;
        return Group{half.re, half.im + 0.5f};
    };
    const auto rule = [](auto... values) KRO_INLINE_LAMBDA {
        return forwardRule(values...);
    };
    if (hasTwoLevels(dft.length)) recombine({from}, to, dft.length / 2, computed, rule);
    else recombine({from}, to, dft.length / 2, listed, rule);
}

void recombineInverse(const RealDft& dft, Interleaved<const float> from, float* to) {
    const float* const table = dft.ccsRecTable;
    const auto listed = [=](int64_t place) KRO_INLINE_LAMBDA {
        return Groups{table}.read(place);
    };
    const auto computed = [=](int64_t place) KRO_INLINE_LAMBDA {
        return twoLevelRoots(table, place);
    };
    const auto rule = [](auto... values) KRO_INLINE_LAMBDA {
        return inverseRule(values...);
    };
    if (hasTwoLevels(dft.length)) recombine(from, {to}, dft.length / 2, computed, rule);
    else recombine(from, {to}, dft.length / 2, listed, rule);
}

void forwardEven(const RealDft& dft, const float* src, float* dst, float scale, float* work, Order order) {
    const bool packsAtOnce = order == Order::Pack && dft.complex.hasWorkRow();  // in place it would overtake itself
    float* const ofPairs = packsAtOnce ? work : dst;
    dft.complex.run(Direction::forward, src, ofPairs, scale, work);
    const float evens = load(ofPairs), odds = load(ofPairs + 1);
    recombineForward(dft, ofPairs, packsAtOnce ? frequenciesOfPack(dst) : Interleaved{dst});
    store(dst, evens + odds);
    store(dst + (packsAtOnce ? dft.length - 1 : 1), evens - odds);
    if (order == Order::Pack && !packsAtOnce) packFromPerm(dst, dft.length);
}

void inverseEven(const RealDft& dft, const float* src, float* dst, float scale, float* work, Order order) {
    if (order == Order::Pack && src == dst) permFromPack(dst, dft.length);
    const bool isPack = order == Order::Pack && src != dst;
    const float first = load(src), middle = load(src + (isPack ? dft.length - 1 : 1));
    recombineInverse(dft, isPack ? frequenciesOfPack(src) : Interleaved{src}, dst);
    store(dst, first + middle);
    store(dst + 1, first - middle);
    dft.complex.run(Direction::inverse, dst, dst, scale, work);
}

// ---- Short rows, without work memory: as complex rows on the stack

constexpr int longestShort = DirectDft::longest;

// As a complex row, x3 - x1 would be its opposite negated, which rounds differently up and down.
template <class V> void forwardOfFour(const V* src, V* pack, float scale) {
    const auto [x0, x1, x2, x3] = load((const std::array<V, 4>*)src);
    const V evens = (x0 + x2) * scale, odds = (x3 + x1) * scale;
    store((std::array<V, 4>*)pack, {evens + odds, (x0 - x2) * scale, (x3 - x1) * scale, evens - odds});
}

void forwardOfFew(const RealDft& dft, const float* src, float* pack, float scale) {
    float row[2 * roundedUp(longestShort, 4)];
    for (int i = 0; i < dft.length; i += 4)
        Interleaved{row}.write(i, 4, RealParts{src}.read(i, std::min(4, dft.length - i)));
    dft.complex.run(Direction::forward, row, row, scale, nullptr);
    store(pack, row[0]);
    std::memcpy(pack + 1, row + 2, size_t(dft.length - 1) * sizeof(float));
}

void forwardShort(const RealDft& dft, const float* src, float* dst, float scale, Order order) {
    if (dft.length == 4) forwardOfFour(src, dst, scale);
    else forwardOfFew(dft, src, dst, scale);
    if (order == Order::Perm && dft.length % 2 == 0) permFromPack(dst, dft.length);
}

template <class V> void inverseOfFew(int n, const V* src, V* dst, Order order, auto transform) {
    const bool isPerm = order == Order::Perm && n % 2 == 0;
    Complex<V> row[longestShort];
    row[0] = {load(src), 0.0f};
    for (int k = 1; 2 * k < n; ++k) {
        row[k] = load((const Complex<V>*)(src + 2 * k - !isPerm));
        row[n - k] = {row[k].re, -row[k].im};
    }
    if (n % 2 == 0) row[n / 2] = {load(src + (isPerm ? 1 : n - 1)), 0.0f};
    transform((V*)row);
    for (int i = 0; i < n; ++i) store(dst + i, row[i].re);
}

void inverseShort(const RealDft& dft, const float* src, float* dst, float scale, Order order) {
    inverseOfFew(dft.length, src, dst, order,
                 [&](float* row) { dft.complex.run(Direction::inverse, row, row, scale, nullptr); });
}

// ---- Longer odd rows

void spectrumToWork(const ComplexDft& dft, const float* src, float scale, float* work) {
    if (const Plan* const plan = std::get_if<Plan>(&dft.way)) plan->forwardOfReal(src, scale, work);
    else std::get_if<ChirpDft>(&dft.way)->forwardOfReal(src, scale, work);
}

void forwardOdd(const RealDft& dft, const float* src, float* dst, float scale, float* work) {
    spectrumToWork(dft.complex, src, scale, work);
    store(dst, work[0]);
    std::memcpy(dst + 1, work + 2, size_t(dft.length - 1) * sizeof(float));
}

// Real less imaginary parts of all frequencies: the Hartley transform.
void hartleyOf(float first, Interleaved<const float> frequencies, float* to, int64_t length) {
    store(to, first);
    forFrequencies(length / 2, [&](int64_t k, int64_t) KRO_INLINE_LAMBDA {
        const Group values = frequencies.read(k);
        (values.re - values.im).store(to + k);
        backwards(values.re + values.im).store(to + length - k - 3);
    });
}

// The Hartley transform is its own inverse, so the forward transform of real values serves here too.
void inverseOdd(const RealDft& dft, const float* src, float* dst, float scale, float* work) {
    hartleyOf(load(src), frequenciesOfPack(src), work, dft.length);
    std::memcpy(dst, work, size_t(dft.length) * sizeof(float));
    spectrumToWork(dft.complex, dst, scale, work);
    hartleyOf(work[0], {work}, dst, dft.length);
}

bool isRecombined(int length) { return length % 2 == 0 && length > SmallDft::longest; }

template <class RootOf> void addRecombination(RealDft& dft, Cursor& memory, RootOf rootOf) {
    dft.realRecTable =
        tableOfFrequencies(memory, dft.length / 4, [&](int64_t k) { return forwardFactorOf(rootOf(k)); });
    dft.ccsRecTable = tableOfFrequencies(memory, dft.length / 4, rootOf);
}

}  // namespace

RealDft RealDft::build(Cursor& memory, int length, void* scratch) {
    if (!isRecombined(length)) return {length, ComplexDft::build(memory, length, scratch), nullptr, nullptr};
    if (!std::has_single_bit(unsigned(length))) {
        RealDft dft = {length, ComplexDft::build(memory, length / 2, scratch), nullptr, nullptr};
        addRecombination(dft, memory, [&](int64_t k) { return rootOfUnity(k, length); });
        return dft;
    }
    const int order = std::countr_zero(unsigned(length));
    const QuarterWave wave(order, scratch);
    RealDft dft = {length, ComplexDft::buildPowerOfTwo(memory, order - 1, wave), nullptr, nullptr};
    if (hasTwoLevels(length)) dft.realRecTable = dft.ccsRecTable = twoLevelTable(memory, length, wave);
    else addRecombination(dft, memory, [&](int64_t k) { return wave.root(k, length); });
    return dft;
}

void RealDft::run(Direction direction, const float* src, float* dst, float scale, float* work, Order order) const {
    const bool isForward = direction == Direction::forward;
    if (isRecombined(length)) (isForward ? forwardEven : inverseEven)(*this, src, dst, scale, work, order);
    else if (complex.hasWorkRow()) (isForward ? forwardOdd : inverseOdd)(*this, src, dst, scale, work);
    else (isForward ? forwardShort : inverseShort)(*this, src, dst, scale, order);
}

void RealDft::runSideBySide(Direction direction, Four* values, float scale) const {
    const auto transform = [&](Four* row) {
        complex.runSideBySide(direction, row, scale);
    };
    if (direction == Direction::inverse) return inverseOfFew(length, values, values, Order::Pack, transform);
    if (length == 4) return forwardOfFour(values, values, scale);
    Four row[2 * sideBySideBelow];
    for (int i = 0; i < length; ++i) {
        row[2 * i] = values[i];
        row[2 * i + 1] = 0.0f;
    }
    transform(row);
    values[0] = row[0];
    std::copy_n(row + 2, length - 1, values + 1);
}

void RealDft::runOnTwo(Direction direction, const float* const (&src)[2], float* const (&dst)[2], float scale,
                       float* both, float* work) const {
    const Interleaved spectrum = {both};
    if (direction == Direction::forward) {
        joinRows((Pixel<float, 2>*)both, src, length);
        complex.run(direction, both, both, scale / 2, work);
        for (int row = 0; row < 2; ++row) store(dst[row], 2 * both[row]);
        forFrequencies(length / 2, [&](int64_t k, int64_t) KRO_INLINE_LAMBDA {
            const Group front = spectrum.read(k), back = spectrum.readBackwards(length - k);
            frequenciesOfPack(dst[0]).write(k, 4, {front.re + back.re, front.im - back.im});
            frequenciesOfPack(dst[1]).write(k, 4, {front.im + back.im, back.re - front.re});
        });
    } else {
        for (int row = 0; row < 2; ++row) both[row] = load(src[row]);
        forFrequencies(length / 2, [&](int64_t k, int64_t) KRO_INLINE_LAMBDA {
            const Group first = frequenciesOfPack(src[0]).read(k), second = frequenciesOfPack(src[1]).read(k);
            spectrum.write(k, 4, plusI(first, second));
            spectrum.writeBackwards(length - k, {first.re + second.im, second.re - first.im});
        });
        complex.run(direction, both, both, scale, work);
        splitRow(dst, (const Pixel<float, 2>*)both, length);
    }
}

}  // namespace q6::transforms
