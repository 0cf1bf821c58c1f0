#include "kernels/row/extremes.h"

#include <algorithm>

#include "frame/image.h"
#include "kernels/row/fold.h"
#include "kernels/row/map.h"

namespace q6 {
namespace {

int64_t firstPosition(const float* src, int64_t length, float value) {
    constexpr int N = 32;
    for (int64_t i = 0;; i = std::min(i + N, length - N)) {
        const auto some = length < N ? loadPart<N>(src, length, value) : Lanes<float, N>::load(src + i);
        if (const auto equal = some == value; any(equal)) return i + __builtin_ctz(signBits(equal));
    }
}

// The best of `start` and a row. Lanes may hold some elements twice.
template <class Better> float findValue(const float* src, int64_t length, float start, Better better) {
    constexpr int N = 32;
    const auto row = map::source<N>(src);
    const int64_t end = length - N;
    auto lanes = better(end < 0 ? row.ends(length) : row.at(end), Lanes<float, N>(start));
    for (int64_t i = 0; i < end; i += N) lanes = better(Lanes<float, N>::load(src + i), lanes);
    auto four = foldLanes<4>(lanes, better);
    four = better(bitsAs<float>(bitsAs<uint64_t>(four) >> 32), four);
    return better(Lanes<float, 4>(four.get(2)), four).get(0);
}

// minimum() and maximum() give their second argument where the first is NaN or equal to it.
template <class Better>
StatusCode find(const float* src, int64_t length, float* value, int64_t* position, Better better) {
    if (anyNull(src, value)) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    constexpr int64_t block = 2048;  // small enough to be still near when the position is looked for
    float best = load(src);
    int64_t start = 0;
    for (int64_t i = 0; i < length; i += block) {
        const float found = findValue(src + i, std::min(block, length - i), best, better);
        if (found != best) start = i;
        best = found;
    }
    if (position) {
        *position = best != best ? 0 : start + firstPosition(src + start, std::min(block, length - start), best);
        best = load(src + *position);  // of zeros with both signs, the one that is there
    }
    *value = best;
    return StatusOk;
}

}  // namespace

StatusCode krosMinIndx(const float* src, int64_t length, float* min, int64_t* position) {
    return find(src, length, min, position, [](auto a, auto b) KRO_INLINE_LAMBDA { return minimum(a, b); });
}
StatusCode krosMaxIndx(const float* src, int64_t length, float* max, int64_t* position) {
    return find(src, length, max, position, [](auto a, auto b) KRO_INLINE_LAMBDA { return maximum(a, b); });
}

}  // namespace q6
