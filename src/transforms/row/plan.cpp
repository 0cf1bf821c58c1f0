#include "transforms/row/plan.h"

namespace q6::transforms {
namespace {

struct Factors {
    int values[32];
    int count = 0;
};

// Few passes, and a first one that fills registers: 4 or 8 where the length allows, else the largest factor. Otherwise
// large primes come last, which keeps the table of places short.
Factors factorsOf(int length) {
    Factors factors;
    int rest = length;
    const auto take = [&](int factor) {
        factors.values[factors.count++] = factor;
        rest /= factor;
    };
    const auto takeAll = [&](int factor) {
        while (rest % factor == 0) take(factor);
    };
    if (length % 4 == 0) take(length % 8 == 0 && length >= 32 ? 8 : 4);
    for (const int factor : {8, 4, 9, 10, 6}) takeAll(factor);
    for (int prime = 2; prime <= OddRadix::most; ++prime) takeAll(prime);
    if (length % 4 != 0)
        std::swap(factors.values[0], *std::max_element(factors.values, factors.values + factors.count));
    return factors;
}

const Root* rootsOf(Cursor& memory, int n) {
    Root* const roots = memory.take<Root>(n, alignof(Root));
    for (int k = 0; k < n; ++k) roots[k] = rootOfUnity(k, n);
    return roots;
}

const OddRadix* radicesOf(Cursor& memory, const Factors& factors) {
    OddRadix* const radices = memory.take<OddRadix>(factors.count, alignof(OddRadix));
    for (int i = 0; i < factors.count; ++i) {
        const int n = factors.values[i];
        radices[i] = {n, n > Plan::largestFixedRadix ? rootsOf(memory, n) : nullptr};
    }
    return radices;
}

const float* twiddlesOf(Cursor& memory, const Factors& factors, int length) {
    constexpr int readBeyond = 3;
    int64_t span = factors.values[0];
    float* const table = memory.take<float>(2 * (length - span) + readBeyond, tableBoundary);
    float* section = table;
    for (int i = 1; i < factors.count; ++i) {
        const int radix = factors.values[i];
        section =
            writeTwiddles(section, radix, span, [&](int j, int64_t k) { return rootOfUnity(j * k, radix * span); });
        span *= radix;
    }
    std::fill_n(section, readBeyond, 0.0f);
    return table;
}

// An index's lowest digit is that of the last pass but one; every digit chooses a row of its pass.
const int32_t* placesOf(Cursor& memory, const Factors& factors, int length) {
    const int rowLength = length / factors.values[factors.count - 1], count = rowLength / factors.values[0];
    int32_t* const places = memory.take<int32_t>(count, alignof(int32_t));
    for (int index = 0; index < count; ++index) {
        int digits = index, span = rowLength;
        places[index] = 0;
        for (int i = factors.count - 2; i > 0; --i) {
            span /= factors.values[i];
            places[index] += digits % factors.values[i] * span;
            digits /= factors.values[i];
        }
    }
    return places;
}

}  // namespace

Plan Plan::build(Cursor& memory, int length) {
    const Factors factors = factorsOf(length);
    return {length, factors.count, radicesOf(memory, factors), twiddlesOf(memory, factors, length),
            placesOf(memory, factors, length)};
}

const float* Plan::middlePasses(float* work) const {
    const float* section = twiddles;
    int64_t span = factors[0].n;
    for (int i = 1; i < passCount - 1; ++i) {
        withRadix(factors[i], [&]<class R>(R radix) {
            if (worksInGroups()) passInPlace(radix, work, length, span, section);
            else if constexpr (R::most % 4 != 0)  // the code of the last pass serves
                passTo(radix, Interleaved{work}, scaled(Interleaved{work}, 1), length, span, section);
        });
        section += twiddleFloats(factors[i].n, span);
        span *= factors[i].n;
    }
    return section;
}

void Plan::run(Direction direction, const float* src, float* dst, float scale, float* work) const {
    forward(sourceFor(direction, Interleaved{src}), sinkFor(direction, Interleaved{dst}, scale), work);
}

void Plan::forwardOfReal(const float* src, float scale, float* work) const {
    forward(RealParts{src}, scaled(Interleaved{work}, scale), work);
}

}  // namespace q6::transforms
