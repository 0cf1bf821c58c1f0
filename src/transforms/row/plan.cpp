#include "transforms/row/plan.h"

namespace q6::transforms {
namespace {

// Multiples of eight begin with a pass of 8, or 24 with one of 4, and take as few passes as they can. Large primes come
// last, which keeps the table of places short.
Factors fewestFactors(int length) {
    Factors factors;
    factors.add(length == 24 ? 4 : 8);
    int rest = length / factors.values[0];
    const auto takeAll = [&](int factor) {
        for (; rest % factor == 0; rest /= factor) factors.add(factor);
    };
    for (const int factor : {8, 4, 9, 10, 6}) takeAll(factor);
    for (int prime = 2; prime <= OddRadix::most; ++prime) takeAll(prime);
    return factors;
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
    const Factors factors = length % 8 == 0 ? fewestFactors(length) : standardFactors(length);
    return {length, factors.count, radicesOf(memory, factors), twiddlesOf(memory, factors, length),
            placesOf(memory, factors, length)};
}

const float* Plan::passesInPlace(float* work, int end) const {
    const float* section = twiddles;
    int64_t span = factors[0].n;
    for (int i = 1; i < end; ++i) {
        withRadix(factors[i], [&]<class R>(R radix) {
            if (worksInGroups()) passInPlace(radix, work, length, span, section);
            else if constexpr (isOddPrime<R>)  // the code of the last pass serves
                passTo(radix, Interleaved{work}, Scaled{Directed{Direction::forward, work}, 1}, length, span, section);
        });
        section += twiddleFloats(factors[i].n, span);
        span *= factors[i].n;
    }
    return section;
}

void Plan::run(Direction direction, const float* src, float* dst, float scale, float* work) const {
    forward(Directed{direction, src}, Scaled{Directed{direction, dst}, scale}, work);
}

}  // namespace q6::transforms
