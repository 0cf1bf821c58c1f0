#include "filters/median/exchanges.h"

#include <algorithm>
#include <cmath>

#include "filters/median/counting.h"
#include "filters/unordered.h"
#include "simd/sides.h"

namespace q6::median {
namespace {

// Neighbouring windows go through a rule together, one in each lane.
using Floats = Lanes<float, together>;

// ---- The rules. Each gets a window's values row by row, and may reorder them.

template <class Value> KRO_INLINE void exchangeIfGreater(Value& a, Value& b) {
    const Value smaller = Smallest::keep(b, a);
    b = Largest::keep(a, b);
    a = smaller;
}

// The largest of the values before the last is exchanged with the last, if it is greater. Of equal or unordered values,
// the second one is taken before the first and the first before all later ones.
template <int last> KRO_INLINE void moveLargestTo(Floats* values) {
    const auto firstIsLarger = values[1] < values[0];
    Floats largest = Largest::keep(values[0], values[1]);
    Mask<float, together> place = firstIsLarger + 1;
    for (int i = 2; i < last; ++i) {
        place = select(values[i] > largest, Mask<float, together>(i), place);
        largest = Largest::keep(values[i], largest);
    }
    exchangeIfGreater(largest, values[last]);
    for (int i = 0; i < last; ++i) values[i] = select(place == i, largest, values[i]);
}

Floats medianOfThree(Floats* values, int64_t) {
    moveLargestTo<2>(values);
    return Largest::keep(values[0], values[1]);
}

Floats medianOfFive(Floats* values, int64_t) {
    moveLargestTo<4>(values);
    moveLargestTo<3>(values);
    moveLargestTo<2>(values);
    return values[2];
}

// Every value in turn meets all later ones, as far as the middle.
template <class Value> Value medianByExchanges(Value* values, int64_t count) {
    for (int64_t i = 0;; ++i) {
        Value held = load(values + i);
        for (int64_t later = i + 1; later < count; ++later) {
            Value other = load(values + later);
            exchangeIfGreater(held, other);
            store(values + later, other);
        }
        if (i == count / 2) return held;
    }
}

// ---- Finding windows again

// Up to `together` windows side by side. Their count is one of elements, not of pixels.
struct Group {
    Rows<const float> src;
    float* medians;
    int64_t count;
    Size2DL mask;
    int channels;

    bool seesUnordered() const {
        for (int64_t y = 0; y < mask.height; ++y)
            if (holdsUnordered(src.row(y), count + (mask.width - 1) * channels)) return true;
        return false;
    }

    // No exchange moves a NaN from the middle of a window. True if that settles the whole group, as it does beside an
    // object that NaN surrounds.
    bool keepsMiddles() const {
        const float* const middles = src.at(mask.width / 2 * channels, mask.height / 2);
        for (int64_t i = 0; i < count; ++i)
            if (!__builtin_isnan(load(middles + i))) return false;
        copyRow(medians, middles, count);
        return true;
    }

    // For a whole group.
    bool seesNaN() const {
        Mask<float, together> isNaN = 0;
        for (int64_t y = 0; y < mask.height; ++y) {
            for (int64_t x = 0; x < mask.width; ++x) {
                const Floats values = Floats::load(src.at(x * channels, y));
                isNaN = isNaN | (values != values);
            }
        }
        return any(isNaN);
    }

    // Takes the windows from `first` on into `values`, with read(place) for each cell. True if the rule could change a
    // median: a -0 matters only to those that are zero.
    template <class Value, class Read> KRO_INLINE bool gather(int64_t first, Value* values, Read read) const {
        auto matters = read(medians + first) == 0.0f;
        for (int64_t y = 0; y < mask.height; ++y) {
            for (int64_t x = 0; x < mask.width; ++x) {
                const Value value = read(src.at(first + x * channels, y));
                matters = matters | (value != value);
                store(values++, value);
            }
        }
        if constexpr (std::is_same_v<Value, float>) return matters;
        else return any(matters);
    }
};

template <auto rule, int mostValues> [[gnu::noinline]] void applyInLanes(const Group& group) {
    Floats values[mostValues];
    const int64_t area = group.mask.width * group.mask.height;
    if (group.count == together) {
        const auto readAll = [](const float* from) KRO_INLINE_LAMBDA {
            return Floats::load(from);
        };
        if (group.gather(0, values, readAll)) rule(values, area).store(group.medians);
        return;
    }
    const size_t bytes = group.count * sizeof(float);
    const auto readFewer = [bytes](const float* from) {
        Floats some = 1.0f;
        __builtin_memcpy(&some, from, bytes);
        return some;
    };
    if (!group.gather(0, values, readFewer)) return;
    const Floats medians = rule(values, area);
    __builtin_memcpy(group.medians, &medians, bytes);
}

// Exchanges sort the numbers around the NaNs. So what they leave in the middle is also the median, if a NaN before the
// middle counts as lowest and one after it as highest. That takes less time for many values, but does nothing and is
// false where zeros can show the exchanges.
[[gnu::noinline]] bool foundByCounting(const Group& group) {
    const int64_t width = group.mask.width, area = width * group.mask.height;
    if (group.count < together || area > mostCounted) return false;
    if (!group.seesNaN()) return !any(Floats::load(group.medians) == 0.0f);
    const auto valueAt = [&](int64_t i) KRO_INLINE_LAMBDA {
        return Floats::load(group.src.at(i % width * group.channels, i / width));
    };
    const auto bitsAt = [&](int64_t i) KRO_INLINE_LAMBDA {
        const Floats value = valueAt(i), number = i < area / 2 ? -INFINITY : INFINITY;
        return bitsAs<uint32_t>(select(value == value, value, number));
    };
    constexpr int mostKept = 1024;
    const Floats found = bitsAs<float>(bitsOfMedians<float, mostKept>(area, bitsAt)), middle = valueAt(area / 2);
    if (any(found == 0.0f)) return false;
    select(middle == middle, found, middle).store(group.medians);
    return true;
}

void applyOneByOne(const Group& group, float* values) {
    const int64_t area = group.mask.width * group.mask.height;
    const auto readOne = [](const float* from) {
        return load(from);
    };
    for (int64_t i = 0; i < group.count; ++i)
        if (group.gather(i, values, readOne)) store(group.medians + i, medianByExchanges(values, area));
}

// Calls apply(group) for the windows that are near a NaN or -0. Most rows, and most of a row, are far from any.
template <class Apply> [[gnu::noinline]] void findAgain(const Windows<float>& windows, Apply apply) {
    const int64_t length = windows.rowLength();
    int64_t lastUnordered = -1;  // of the source rows so far
    for (int64_t bottom = 0; bottom < windows.seenHeight(); ++bottom) {
        if (holdsUnordered(windows.src.row(bottom), windows.seenLength())) lastUnordered = bottom;
        const int64_t y = bottom - (windows.mask.height - 1);
        if (y < 0 || lastUnordered < y) continue;
        const int64_t count = std::min<int64_t>(together, length);
        for (int64_t next = 0; next < length; next += together) {
            const int64_t x = std::min(next, length - count);
            const Group group = {windows.src.from(x, y), windows.dst.at(x, y), count, windows.mask, windows.channels};
            if (group.seesUnordered()) apply(group);
        }
    }
}

}  // namespace

void findMediansOfShortLines(const Windows<float>& windows) {
    findMedians(windows);
    findAgain(windows, windows.area() == 3 ? applyInLanes<medianOfThree, 3> : applyInLanes<medianOfFive, 5>);
}

void findMediansByExchanges(const Windows<float>& windows, float* values) {
    constexpr int fewestCounted = 40, mostOnStack = 512;
    const int64_t area = windows.area();
    findMedians(windows);
    findAgain(windows, [=](const Group& group) {
        if (group.keepsMiddles() || (area >= fewestCounted && foundByCounting(group))) return;
        if (area <= mostOnStack) applyInLanes<medianByExchanges<Floats>, mostOnStack>(group);
        else applyOneByOne(group, values);
    });
}

}  // namespace q6::median
