#include "kernels/row/sort.h"

#include <algorithm>
#include <tuple>

#include "frame/image.h"
#include "kernels/row/fold.h"
#include "simd/float_order.h"

namespace q6 {
namespace {

// Every element is compared with every other, which tells its place. Quadratic, but in whole registers and without a
// branch that depends on the data.
constexpr int64_t longestCounted = 512;
void sortByCounting(int32_t* row, int64_t length) {
    constexpr int N = 16;
    using Keys = Lanes<int32_t, N>;
    constexpr int32_t lowest = std::numeric_limits<int32_t>::min();
    alignas(16) int32_t keys[longestCounted], places[longestCounted], sorted[longestCounted];
    for (int64_t i = 0; i < length; i += N) {
        inOrder(i <= length - N ? Keys::load(row + i) : loadPart<N>(row + i, length - i, 0)).store(keys + i);
        Keys(lowest).store(sorted + i);
    }
    for (int64_t i = 0; i < length; i += N) {
        const Keys some = Keys::load(keys + i);
        Keys smaller(0);
        for (int64_t k = 0; k < length; ++k) smaller = smaller - (some > keys[k]);
        smaller.store(places + i);
    }
    for (int64_t i = 0; i < length; ++i) sorted[places[i]] = keys[i];
    int32_t last = lowest;  // equal elements share a place and leave the next ones empty
    for (int64_t i = 0; i < length; ++i) {
        last = std::max(last, sorted[i]);
        store(row + i, inOrder(last));
    }
}

struct [[gnu::packed, gnu::may_alias]] Unaligned {
    int32_t bits;
};

struct Range {  // of keys, both ends included
    Unaligned *first, *last;
    int64_t length() const { return last - first + 1; }
};

void putInOrder(Unaligned& a, Unaligned& b) {
    if (a.bits > b.bits) std::swap(a, b);
}

void sortBySelection(Range range) {
    for (; range.first < range.last; --range.last) {
        Unaligned* largest = range.first;
        for (Unaligned* key = range.first + 1; key <= range.last; ++key)
            if (key->bits > largest->bits) largest = key;
        std::swap(*largest, *range.last);
    }
}

// Parts the keys at the median of three of them. What is left to sort lies in two ranges, the shorter one first.
std::pair<Range, Range> partition(Range range) {
    Unaligned& middle = range.first[range.length() / 2];
    putInOrder(*range.first, *range.last);
    putInOrder(middle, *range.last);
    putInOrder(*range.first, middle);
    const int32_t pivot = middle.bits;
    Range low = range, high = range;
    while (high.first <= low.last) {
        while (high.first->bits < pivot) ++high.first;
        while (low.last->bits > pivot) --low.last;
        if (high.first <= low.last) std::swap(*high.first++, *low.last--);
    }
    while (low.length() > 1 && low.last->bits == pivot) --low.last;
    while (high.length() > 1 && high.first->bits == pivot) ++high.first;
    return low.length() < high.length() ? std::pair(low, high) : std::pair(high, low);
}

// Hoare's quicksort.
void sortByPartitions(Unaligned* row, int64_t length) {
    constexpr int64_t longestSelected = 9;
    for (int64_t i = 0; i < length; ++i) row[i].bits = inOrder(row[i].bits);
    Range waiting[64] = {{row, row + length - 1}};  // the longer part waits, so each range is at most half the last
    for (int count = 1; count > 0;) {
        Range range = waiting[--count];
        while (range.length() > longestSelected) std::tie(range, waiting[count++]) = partition(range);
        sortBySelection(range);
    }
    for (int64_t i = 0; i < length; ++i) row[i].bits = inOrder(row[i].bits);
}

}  // namespace

StatusCode krosSortAscend(float* srcDst, int64_t length) {
    if (!srcDst) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    if (length <= longestCounted) sortByCounting((int32_t*)srcDst, length);
    else sortByPartitions((Unaligned*)srcDst, length);
    return StatusOk;
}

StatusCode krosSortRadixAscend(float* srcDst, int length, uint8_t* buffer) {
    if (anyNull(srcDst, buffer)) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    constexpr int shifts[] = {0, 11, 22}, digitValues[] = {2048, 2048, 1024};
    Cursor block(buffer);
    Unaligned* const places[] = {block.take<Unaligned>(digitValues[0]), block.take<Unaligned>(digitValues[1]),
                                 block.take<Unaligned>(digitValues[2])};
    __builtin_memset(buffer, 0, size_t(block.used().value()));
    Unaligned *const row = (Unaligned*)srcDst, *const other = block.take<Unaligned>(length);
    const auto placeOf = [&](int32_t key, int digit) -> Unaligned& {
        return places[digit][uint32_t(key) >> shifts[digit] & 2047];
    };

    for (int i = 0; i < length; ++i) {
        const int32_t key = row[i].bits = inOrder(row[i].bits) ^ INT32_MIN;
        for (int digit = 0; digit < 3; ++digit) ++placeOf(key, digit).bits;
    }
    for (int digit = 0; digit < 3; ++digit) {  // counts become the places before the first key with that digit
        Lanes<int32_t, 4> before = -1;
        for (Unaligned* count = places[digit]; count < places[digit] + digitValues[digit]; count += 4) {
            const auto counts = Lanes<int32_t, 4>::load(count), sums = runningSums<1>(counts);
            (before + sums - counts).store(count);
            before = before + repeatedLast<1, 4>(sums);
        }
    }
    for (int i = 0; i < length; ++i) other[++placeOf(row[i].bits, 0).bits] = row[i];
    for (int i = 0; i < length; ++i) row[++placeOf(other[i].bits, 1).bits] = other[i];
    for (int i = 0; i < length; ++i) other[++placeOf(row[i].bits, 2).bits].bits = inOrder(row[i].bits ^ INT32_MIN);
    __builtin_memcpy(row, other, size_t(length) * sizeof(float));
    return StatusOk;
}

StatusCode krosSortRadixGetBufferSize(int length, int dataType, int* bufferSize) {
    if (!bufferSize) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    constexpr int other32Bits = 9, first64Bits = 15, second64Bits = 17;  // types of rows that no image has
    const ByteCount count = length;
    switch (dataType) {
    case DataType8u: return (count + 1024).writeTo(bufferSize);
    case DataType16u:
    case DataType16s: return (2 * count + 2048).writeTo(bufferSize);
    case other32Bits:
    case DataType32s:
    case DataType32f: return (4 * count + 20480).writeTo(bufferSize);
    case first64Bits:
    case second64Bits: return (8 * count + 81920).writeTo(bufferSize);
    case DataType64f: return (8 * count + 40960).writeTo(bufferSize);
    }
    *bufferSize = 0;
    return StatusUnsupportedDataType;
}

}  // namespace q6
