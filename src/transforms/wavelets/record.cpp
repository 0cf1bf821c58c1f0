// Size queries and initialisers of wavelet transforms. Both run the same builder: it measures where it has no memory.
#include "transforms/wavelets/record.h"

#include <algorithm>

#include "frame/export.h"

namespace q6::wavelets {
namespace {

// Lays out the spec of a wavelet transform in one block: the head first, then the two bands with
// their taps, copied in the arrangements that the passes read. Forward and Inverse decide what
// goes in and how large the work buffer is, and Builder hands out the places. Since init measures
// with null taps before it builds, both runs must reserve the same parts in the same order, or the
// size would not fit.
constexpr int boundary = 16;

// Every `distance`th tap of a filter.
struct Taps {
    const float* first;
    int64_t count, distance = 1;

    float operator[](int64_t i) const { return i < count ? load(first + i * distance) : 0; }
    // A null start stays null, since measuring has no taps. Otherwise the view begins at the last
    // tap and steps backwards.
    Taps reversed() const { return {first ? first + (count - 1) * distance : nullptr, count, -distance}; }
    // Steps by 2 from `first` whatever the distance was, so take the phase before reversing. Five
    // taps give 0, 2, 4 for parity 0 and 1, 3 for parity 1.
    Taps phase(int parity) const { return {first ? first + parity : nullptr, (count + 1 - parity) / 2, 2}; }
};

struct Filter {
    Taps taps;
    int anchor;

    int length() const { return int(taps.count); }
    int tapsBehindAnchor() const { return length() - anchor - 1; }
};

class Builder {
public:
    explicit Builder(Cursor block) : block(block) {}

    // A part is reserved before what it points to and filled by put() afterwards, once those
    // addresses are known, so it lies ahead of them.
    template <class Part> Part* reserve() { return block.take<Part>(1, boundary); }
    template <class Part> const Part* put(Part* place, const Part& part) {
        if (place) *place = part;
        return place;
    }

    // make(0), make(1) and so on.
    template <class T, class Make> const T* array(int64_t count, Make make) {
        T* const values = block.take<T>(count, boundary);
        for (int64_t i = 0; values && i < count; ++i) values[i] = make(i);
        return values;
    }
    // Zeros follow the taps where there is room for more.
    template <class T = float> const T* copy(Taps taps, int64_t room = 0) {
        return array<T>(std::max(taps.count, room), [&](int64_t i) { return T(taps[i]); });
    }

    ByteCount used() const { return roundedUp(block.used(), boundary); }

private:
    Cursor block;
};

using Spread = Lanes<float, 4>;

const ColumnsRecord* buildColumns(Builder& to, Taps taps) {
    ColumnsRecord* const place = to.reserve<ColumnsRecord>();
    return to.put(place, {to.copy<Spread>(taps.reversed()), int32_t(taps.count)});
}

template <class Record> const Record* buildRow(Builder& to, Taps taps) {
    Record* const place = to.reserve<Record>();
    const int32_t length = int32_t(taps.count);
    const int64_t evenLength = roundedUp(taps.count, 2);
    if constexpr (std::is_same_v<Record, ConvDown2Record>) {
        const auto eachPairTwice = [&](int64_t i) {
            // The indices run 0 1 0 1 2 3 2 3, and one past the end gives zero: taps a b c become
            // c b c b a 0 a 0.
            return taps.reversed()[i / 4 * 2 + i % 2];
        };
        return to.put(place, {length, to.copy(taps), to.array<float>(2 * evenLength, eachPairTwice)});
    } else if constexpr (std::is_same_v<Record, ConvDown2RecordC3>) {
        return to.put(place, {to.copy(taps.reversed(), 3 * taps.count), length});
    } else if constexpr (std::is_same_v<Record, Up2ConvRecord>) {
        return to.put(place, {length, to.copy(taps), to.copy<Spread>(taps.reversed(), evenLength)});
    } else {
        const Taps even = taps.phase(0).reversed(), odd = taps.phase(1).reversed();
        return to.put(place,
                      {length, to.copy(taps), to.copy(even), int32_t(even.count), to.copy(odd), int32_t(odd.count)});
    }
}

// The first row of the work buffer is rounded up, and the whole has room to be aligned.
struct WorkSize {
    ByteCount firstRow, secondRow;
    ByteCount rowOffset() const { return roundedUp(firstRow, 32); }
    ByteCount total() const { return rowOffset() + secondRow + boundary; }
};

template <int channels> struct Forward {
    using Spec = WtFwdSpec;
    using Record = WtFwdRecord<channels>;
    using Band = WtFwdBand<channels>;
    static constexpr int headBytes = 48;

    static int left(Filter low, Filter high) { return std::max(low.tapsBehindAnchor(), high.tapsBehindAnchor()); }
    // The last of w results starts at pixel 2w - 2 and reads up to `anchor` pixels further, which
    // is anchor - 1 beyond the strip's 2w pixels. If both anchors are 0, this is -1: the strip's
    // last pixel is not needed.
    static int right(Filter low, Filter high) { return std::max(low.anchor, high.anchor) - 1; }

    static WorkSize workSize(Filter low, Filter high) {
        const ByteCount row =
            (ByteCount(left(low, high)) + right(low, high) + 2 * stripWidth) * channels * sizeof(float);
        return {row, row};
    }

    static const Band* buildBand(Builder& to, Filter filter) {
        Band* const place = to.reserve<Band>();
        const auto* const row = buildRow<typename Band::RowRecord>(to, filter.taps);
        return to.put(
            place, {buildColumns(to, filter.taps), row, filter.anchor, filter.tapsBehindAnchor(), filter.anchor - 1});
    }

    static Record build(Builder& to, Filter low, Filter high) {
        // While measuring, the cast may cut a huge offset short, but that record is dropped. init
        // builds only after measure has found that the whole buffer size fits an int.
        const uint32_t rowOffset = uint32_t(workSize(low, high).rowOffset().value());
        return {TagNone, buildBand(to, low), buildBand(to, high), rowOffset, left(low, high), right(low, high)};
    }
};

template <int channels> struct Inverse {
    using Spec = WtInvSpec;
    using Record = WtInvRecord<channels>;
    using Band = WtInvBand<channels>;
    static constexpr int headBytes = channels == 1 ? 48 : 80;

    static int before(Filter filter) { return filter.tapsBehindAnchor() / 2; }
    // An odd result reaches (anchor + 1) / 2 samples ahead and an even one anchor / 2, so this
    // covers both.
    static int after(Filter filter) { return (filter.anchor + 1) / 2; }

    static WorkSize workSize(Filter low, Filter high) {
        const auto row = [](Filter f) {
            return (ByteCount(before(f)) + after(f) + stripWidth) * channels * sizeof(float);
        };
        return {row(low), row(high)};
    }

    static const WtPhaseColumns* buildPhase(Builder& to, Filter filter, int parity) {
        WtPhaseColumns* const place = to.reserve<WtPhaseColumns>();
        const Taps taps = filter.taps.phase(parity);
        const int below = (filter.anchor + 1 - parity) / 2;
        // Five taps with anchor 2: parity 0 has three taps, one sample below and one above; parity
        // 1 has two taps, one below and none above. Two taps with anchor 1: parity 0 has one tap,
        // below 1 and above -1, so it reads just the next sample.
        return to.put(place, {buildColumns(to, taps), below, int32_t(taps.count) - below - 1});
    }

    static const Band* buildBand(Builder& to, Filter filter) {
        Band* const place = to.reserve<Band>();
        const auto* const row = buildRow<typename Band::RowRecord>(to, filter.taps);
        const WtPhaseColumns* const phases[] = {buildPhase(to, filter, 0), buildPhase(to, filter, 1)};
        const int anchor = filter.anchor, parity = anchor % 2;
        // Even results meet the taps whose index has the anchor's parity, odd results the others.
        // With an odd anchor, `first` therefore holds the odd taps.
        return to.put(place, {phases[parity], phases[1 - parity], row, anchor, before(filter), after(filter),
                              before(filter) + anchor / 2});
    }

    static Record build(Builder& to, Filter low, Filter high) {
        return {TagNone, buildBand(to, low), buildBand(to, high), uint32_t(workSize(low, high).rowOffset().value())};
    }
};

// Checks the filters, and writes both sizes or none.
template <class Direction> StatusCode measure(Filter low, Filter high, int* specSize, int* bufferSize) {
    // With two taps or more neither phase is empty; a single tap would leave phase(1) without any,
    // and isSound() wants at least one.
    if (anyBelow(2, low.length(), high.length())) return StatusBadSize;
    if (anyBelow(0, low.anchor, high.anchor) || low.anchor >= low.length() || high.anchor >= high.length())
        return StatusBadAnchor;
    Builder measuring{Cursor()};
    Direction::build(measuring, low, high);
    // The extra boundary pays for moving the parts up to multiples of 16 when the caller's pointer
    // is not at one.
    const ByteCount spec = measuring.used() + Direction::headBytes + boundary;
    const ByteCount buffer = Direction::workSize(low, high).total();
    if (!larger(spec, buffer).fits<int>()) return StatusSizeTooLarge;
    spec.writeTo(specSize);
    return buffer.writeTo(bufferSize);
}

template <template <int> class Direction>
StatusCode getSize(int channels, int lenLow, int anchorLow, int lenHigh, int anchorHigh, int* specSize,
                   int* bufferSize) {
    if (anyNull(specSize, bufferSize)) return StatusNullPointer;
    if (!isOneOf(channels, 1, 3)) return StatusUnsupportedChannels;
    const Filter low = {{nullptr, lenLow}, anchorLow}, high = {{nullptr, lenHigh}, anchorHigh};
    return (channels == 1 ? measure<Direction<1>> : measure<Direction<3>>)(low, high, specSize, bufferSize);
}

template <class Direction>
StatusCode init(typename Direction::Spec* spec, const float* tapsLow, int lenLow, int anchorLow, const float* tapsHigh,
                int lenHigh, int anchorHigh) {
    if (anyNull(spec, tapsLow, tapsHigh)) return StatusNullPointer;
    int specSize, bufferSize;
    const StatusCode status =
        measure<Direction>({{nullptr, lenLow}, anchorLow}, {{nullptr, lenHigh}, anchorHigh}, &specSize, &bufferSize);
    if (status != StatusOk) return status;

    using Record = typename Direction::Record;
    Cursor block(spec, specSize);
    // Keeps the head's room out of the builder's reach. This must come before the next line,
    // because Builder works on its own copy of the cursor.
    block.take<uint8_t>(Direction::headBytes, boundary);
    Builder builder(block);
    store((Record*)spec, Direction::build(builder, {{tapsLow, lenLow}, anchorLow}, {{tapsHigh, lenHigh}, anchorHigh}));
    // The record was stored with TagNone; its real tag, the first member, goes in last. readRecord
    // compares it first, so a spec for other channels or the other direction is refused.
    store((RecordTag*)spec, Record::kind);
    return StatusOk;
}

}  // namespace
}  // namespace q6::wavelets

using namespace q6::wavelets;

KRO_EXPORT(kroiWTFwdGetSize_32f, getSize<Forward>)
KRO_EXPORT(kroiWTInvGetSize_32f, getSize<Inverse>)
KRO_EXPORT(kroiWTFwdInit_32f_C1R, init<Forward<1>>)
KRO_EXPORT(kroiWTFwdInit_32f_C3R, init<Forward<3>>)
KRO_EXPORT(kroiWTInvInit_32f_C1R, init<Inverse<1>>)
KRO_EXPORT(kroiWTInvInit_32f_C3R, init<Inverse<3>>)
