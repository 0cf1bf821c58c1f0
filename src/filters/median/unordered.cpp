#include "filters/median/unordered.h"

namespace q6::median {
namespace {

void exchangeIfGreater(float* a, float* b) {
    const float first = load(a), second = load(b);
    store(a, first > second ? second : first);
    store(b, first > second ? first : second);
}

// Of equal or unordered values, the second one comes before the first and the first before all later ones.
float* largestOf(float* values, int64_t count) {
    float* largest = load(values + 1) < load(values) ? values : values + 1;
    for (int64_t i = 2; i < count; ++i)
        if (load(values + i) > load(largest)) largest = values + i;
    return largest;
}

// For one row of windows.
void applyRule(const Windows<float>& windows, Rule* rule, float* values) {
    for (int64_t x = 0; x < windows.rowLength(); ++x) {
        bool hasNaN = false, hasNegativeZero = false;
        float* to = values;
        for (int64_t row = 0; row < windows.mask.height; ++row) {
            for (int64_t column = 0; column < windows.mask.width; ++column) {
                const float value = load(windows.src.at(x + column * windows.channels, row));
                hasNaN |= __builtin_isnan(value);
                hasNegativeZero |= isNegativeZero(value);
                store(to++, value);
            }
        }
        float* const median = windows.dst.at(x, 0);
        if (hasNaN || (hasNegativeZero && load(median) == 0)) store(median, rule(values, windows.area()));
    }
}

// Most of a row is far from any such value.
void applyRuleInRow(const Windows<float>& windows, int64_t y, Rule* rule, float* values) {
    constexpr int64_t most = 16;  // pixels that are looked at together
    Windows<float> some = windows;
    for (int64_t x = 0; x < windows.size.width; x += most) {
        some.src = windows.src.from(x * windows.channels, y);
        some.dst = windows.dst.from(x * windows.channels, y);
        some.size = {std::min(most, windows.size.width - x), 1};
        if (seesUnordered(some)) applyRule(some, rule, values);
    }
}

}  // namespace

float medianOfThree(float* values, int64_t) {
    exchangeIfGreater(largestOf(values, 2), values + 2);
    return load(values) > load(values + 1) ? load(values) : load(values + 1);
}

float medianOfFive(float* values, int64_t) {
    for (int last = 4; last >= 2; --last) exchangeIfGreater(largestOf(values, last), values + last);
    return load(values + 2);
}

float medianByExchanges(float* values, int64_t count) {
    for (int64_t i = 0; i <= count / 2; ++i)
        for (int64_t later = i + 1; later < count; ++later) exchangeIfGreater(values + i, values + later);
    return load(values + count / 2);
}

void findMedians(const Windows<float>& windows, Rule* rule, float* values) {
    findMedians(windows);
    int64_t lastUnordered = -1;  // of the source rows so far
    for (int64_t bottom = 0; bottom < windows.seenHeight(); ++bottom) {
        if (holdsUnordered(windows.src.row(bottom), windows.seenLength())) lastUnordered = bottom;
        const int64_t y = bottom - (windows.mask.height - 1);
        if (y >= 0 && lastUnordered >= y) applyRuleInRow(windows, y, rule, values);
    }
}

}  // namespace q6::median
