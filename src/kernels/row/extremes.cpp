/*
 * Finds the extreme of a row in blocks, and afterwards searches only the block where it last
 * improved for its first position. find() hands the best so far from block to block through
 * findValue(), which folds wide lanes down to one element; firstPosition() runs only if a position
 * is wanted. Minimum and maximum differ just in the rule passed as `better`.
 */
#include "kernels/row/extremes.h"

#include <algorithm>

#include "frame/image.h"
#include "kernels/row/fold.h"
#include "kernels/row/map.h"
#include "simd/mask_bits.h"

namespace q6 {
namespace {

// The value must occur in the row, or the loop would not end. Short rows are filled up with the
// value itself, behind the real match. The last step moves back to end with the row; lanes seen
// again have already failed to match.
template <class T> int64_t firstPosition(const T* src, int64_t length, T value) {
    constexpr int N = 64 / sizeof(T);
    for (int64_t i = 0;; i = std::min(i + N, length - N)) {
        const auto some = length < N ? loadPart<N>(src, length, value) : Lanes<T, N>::load(src + i);
        if (const auto equal = some == value; any(equal))
            return i + __builtin_ctzll(bitOfEachByte(equal)) / int(sizeof(T));
    }
}

// The best of `start` and a row. Lanes may hold some elements twice.
template <class T, class Better> T findValue(const T* src, int64_t length, T start, Better better) {
    constexpr int few = 16 / sizeof(T), N = 8 * few;
    const auto row = map::source<N>(src);
    const int64_t end = length - N;
    // The row's end goes in first, which spares the loop a partial step. The accumulator is the
    // second argument, so NaNs in the row are dropped.
    auto lanes = better(end < 0 ? row.ends(length) : row.at(end), Lanes<T, N>(start));
    for (int64_t i = 0; i < end; i += N) lanes = better(Lanes<T, N>::load(src + i), lanes);
    auto best = foldLanes<few>(lanes, better);
    // Gathers each 64-bit half in its lowest lane: in 16s, shifts by 16 and 32 bring down lanes 1
    // to 3. The zeros shifted in stay in lanes that are not read.
    for (int bits = 8 * sizeof(T); bits < 64; bits *= 2) best = better(bitsAs<T>(bitsAs<uint64_t>(best) >> bits), best);
    return better(Lanes<T, few>(best.get(few / 2)), best).get(0);
}

// minimum() and maximum() give their second argument where the first is NaN or equal to it.
template <class T, class Better>
StatusCode find(const T* src, int64_t length, T* value, int64_t* position, Better better) {
    if (anyNull(src, value)) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    constexpr int64_t block = 2048;  // small enough to be still near when the position is looked for
    T best = load(src);
    int64_t start = 0;
    for (int64_t i = 0; i < length; i += block) {
        const T found = findValue(src + i, std::min(block, length - i), best, better);
        // Ties keep the earlier block, as the first position requires.
        if (found != best) start = i;
        best = found;
    }
    // NaN equals nothing, so firstPosition would not end. The best is NaN only if the row begins
    // with one, hence 0.
    if (position) {
        *position = best != best ? 0 : start + firstPosition(src + start, std::min(block, length - start), best);
        best = load(src + *position);  // of zeros with both signs, the one that is there
    }
    *value = best;
    return StatusOk;
}

}  // namespace

template <class T> StatusCode krosMinIndx(const T* src, int64_t length, T* min, int64_t* position) {
    return find(src, length, min, position, [](auto a, auto b) KRO_INLINE_LAMBDA { return minimum(a, b); });
}
template <class T> StatusCode krosMaxIndx(const T* src, int64_t length, T* max, int64_t* position) {
    return find(src, length, max, position, [](auto a, auto b) KRO_INLINE_LAMBDA { return maximum(a, b); });
}

template StatusCode krosMinIndx(const int16_t*, int64_t, int16_t*, int64_t*);
template StatusCode krosMaxIndx(const int16_t*, int64_t, int16_t*, int64_t*);
template StatusCode krosMinIndx(const float*, int64_t, float*, int64_t*);
template StatusCode krosMaxIndx(const float*, int64_t, float*, int64_t*);
template StatusCode krosMinIndx(const double*, int64_t, double*, int64_t*);
template StatusCode krosMaxIndx(const double*, int64_t, double*, int64_t*);

}  // namespace q6
