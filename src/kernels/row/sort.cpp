#include "kernels/row/sort.h"

#include <algorithm>

#include "frame/image.h"
#include "kernels/row/fold.h"

namespace q6 {
namespace {

// Floats as integers of the same order, and back.
template <class Bits> KRO_INLINE Bits inOrder(Bits bits) { return bits ^ ((bits >> 31) & 0x7FFFFFFF); }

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
    for (int64_t i = 0; i < length; ++i) store(row + i, inOrder(last = std::max(last, sorted[i])));
}

struct [[gnu::packed, gnu::may_alias]] Unaligned {
    int32_t bits;
};

}  // namespace

StatusCode krosSortAscend(float* srcDst, int64_t length) {
    if (!srcDst) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    if (length <= longestCounted) {
        sortByCounting((int32_t*)srcDst, length);
    } else {
        Unaligned* const first = (Unaligned*)srcDst;
        std::sort(first, first + length, [](Unaligned a, Unaligned b) { return inOrder(a.bits) < inOrder(b.bits); });
    }
    return StatusOk;
}

}  // namespace q6
