// What the kernels of the adaptive threshold share. They get a piece whose surroundings can be read.
#pragma once

#include "frame/image.h"
#include "kernels/row/copy_short.h"
#include "simd/few.h"

namespace q6::adaptive {

struct Comparison {
    Rows<const uint8_t> src;
    Rows<uint8_t> dst;
    Size2DL size;
    int64_t radius;
    float delta;
    uint8_t above, notAbove;
    Cursor scratch;  // of scratchBytes() for a region that is at least as wide

    int64_t side() const { return 2 * radius + 1; }
};

inline ByteCount scratchBytes(int64_t width, int64_t side) {
    const ByteCount rowsOfBytes = ByteCount(roundedUp(width + side - 1, 32)) * side;
    const ByteCount rowsOfSums = ByteCount(roundedUp(4 * width, 32)) * (side + 1);
    return roundedUp(rowsOfBytes + rowsOfSums + 8 * side, 32);
}

// Both ways of summing work in place.
enum class BoxSums { exact, runningFloats };
void compareWithBox(Comparison piece, BoxSums sums);

// The orders in which the pieces of a region round their means. All but `narrow` work in place.
enum class Order { wide, narrow, narrowInPlace };
void compareWithGauss(Comparison piece, const float* weights, Order order);

// ---- The ends of rows

// Up to sixteen pixels, then zeros.
KRO_INLINE Lanes<uint8_t, 16> loadUpTo16(const uint8_t* pixels, int64_t count) {
    if (count >= 16) return Lanes<uint8_t, 16>::load(pixels);
    return eachRegister<Lanes<uint8_t, 16>>([&](int) KRO_INLINE_LAMBDA { return loadFew(pixels, count); });
}

KRO_INLINE void storeUpTo16(uint8_t* to, Lanes<uint8_t, 16> pixels, int64_t count) {
    if (count >= 16) return pixels.store(to);
    uint8_t all[16];
    pixels.store(all);
    copyShort(to, all, count);
}

// The two results, chosen by the mask of a comparison.
struct Outcomes {
    Lanes<uint8_t, 16> above, notAbove;

    template <class M> KRO_INLINE Lanes<uint8_t, 16> operator()(Lanes<M, 16> isAbove) const {
        if constexpr (sizeof(M) == 8) return (*this)(evenElements(bitsAs<int32_t>(isAbove)));
        else return select(saturate<int8_t>(isAbove), above, notAbove);
    }
};

}  // namespace q6::adaptive
