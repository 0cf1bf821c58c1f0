// Packed one-bit images: eight pixels in a byte, the first in the lowest bit.
#include <kro/convert.h>

#include "frame/export.h"
#include "image/convert/checks.h"
#include "kernels/row/copy_short.h"
#include "simd/few.h"
#include "simd/gather.h"
#include "simd/mask_bits.h"

namespace q6 {

// The offset is checked last, so a bad pointer, size or step wins over it. Offsets of 8 and more
// pass, and the callers keep only their remainder: 11 acts as 3.
static StatusCode check(const void* src, int srcStep, const void* dst, int dstStep, int bitOffset, Size2D size) {
    const StatusCode status = checkImages(src, srcStep, dst, dstStep, size);
    if (status != StatusOk) return status;
    return bitOffset < 0 ? StatusBadSize : StatusOk;
}

// Sixteen pixels at a time: bit i of a 16-bit word stands for lane i.
KRO_INLINE Lanes<int8_t, 16> maskOf(uint32_t bits) {
    // Lanes 0 to 7 take byte 0 of the bits, lanes 8 to 15 byte 1; the upper half of the word is
    // ignored.
    const auto places = bitsAs<uint8_t>(lanesOf(0, 0, 0x01010101, 0x01010101));
    const auto eachByte = tableAt(asLanes<uint8_t>(loadLow<4>(&bits)), places);
    const auto bit = bitsAs<uint8_t>(Lanes<uint64_t, 2>(0x8040201008040201));
    // Comparing makes a lane all ones instead of a single bit, so it can be widened and still
    // select whole elements. For 0x0102, lanes 1 and 8 are set.
    return (eachByte & bit) == bit;
}
// The way back from lanes to bits. Saturating keeps -1 and 0 as they are, whatever the width of M.
template <int N, class M> KRO_INLINE uint64_t bitsOf(Lanes<M, N> mask) { return bitOfEachByte(saturate<int8_t>(mask)); }

template <class T>
StatusCode kroiBinToGray(const uint8_t* src, int srcStep, int bitOffset, T* dst, int dstStep, Size2D size, T low,
                         T high) {
    const StatusCode status = check(src, srcStep, dst, dstStep, bitOffset, size);
    if (status != StatusOk) return status;
    bitOffset %= 8;
    const Lanes<T, 16> lows(low), highs(high);
    const auto expand = [=](uint32_t bits) KRO_INLINE_LAMBDA {
        return select(widen<SignedLike<T>>(maskOf(bits)), highs, lows);
    };
    for (int64_t y = 0; y < size.height; ++y) {
        const uint8_t* s = Rows<const uint8_t>{src, srcStep}.row(y);
        T* d = Rows<T>{dst, dstStep}.row(y);
        int64_t left = size.width;
        // The argument only names the word type. What is left and both pointers are captured by
        // reference, so each call goes on where the last one stopped: a width of 53 is 32, 16 and
        // 5 single pixels.
        const auto inWordsOf = [&]<class Bits>(Bits) KRO_INLINE_LAMBDA {
            constexpr int step = 8 * sizeof(Bits);
            for (; left >= step; left -= step, s += sizeof(Bits), d += step) {
                const uint64_t next = bitOffset ? s[sizeof(Bits)] : 0;  // in the region only if there is an offset
                // With an offset of 3, 32 pixels end in bit 34, so the fifth byte is put above the
                // word before the shift.
                const uint64_t bits = (load((const Bits*)s) | next << step) >> bitOffset;
                for (int i = 0; i < step; i += 16) expand(uint32_t(bits >> i)).store(d + i);
            }
        };
        inWordsOf(uint32_t());
        inWordsOf(uint16_t());
        for (int64_t i = 0; i < left; ++i) {
            const int64_t bit = bitOffset + i;
            store(d + i, s[bit / 8] >> (bit % 8) & 1 ? high : low);
        }
    }
    return StatusOk;
}

template <class T>
StatusCode kroiGrayToBin(const T* src, int srcStep, uint8_t* dst, int dstStep, int bitOffset, Size2D size,
                         T threshold) {
    const StatusCode status = check(src, srcStep, dst, dstStep, bitOffset, size);
    if (status != StatusOk) return status;
    bitOffset %= 8;
    for (int64_t y = 0; y < size.height; ++y) {
        const T* s = Rows<const T>{src, srcStep}.row(y);
        uint8_t* d = Rows<uint8_t>{dst, dstStep}.row(y);
        uint64_t bits = *d & ((1u << bitOffset) - 1);  // what is not written yet, from bit 0 of *d on
        int64_t left = size.width;
        const auto inWordsOf = [&]<class Bits>(Bits) KRO_INLINE_LAMBDA {
            constexpr int step = 8 * sizeof(Bits);
            for (; left >= step; left -= step, s += step, d += sizeof(Bits)) {
                // At most 7 waiting bits and 32 new ones, so 64 bits hold them. Only values above
                // the threshold give 1; an equal one gives 0.
                bits |= bitsOf(Lanes<T, step>::load(s) > threshold) << bitOffset;
                store((Bits*)d, Bits(bits));
                // As many bits as the offset remain, to go into the next word or the tail.
                bits >>= step;
            }
        };
        inWordsOf(uint32_t());
        inWordsOf(uint16_t());
        for (int64_t i = 0; i < left; ++i) bits |= uint64_t(load(s + i) > threshold) << (bitOffset + i);
        // For a width of 36 and an offset of 3, 4 pixels and 3 waiting bits make 7, so bit 7 of
        // the last byte is kept. If the count is a multiple of 8, d[whole] is not read, as it may
        // lie past the row.
        const int count = bitOffset + int(left), whole = count / 8;
        if (count % 8) bits |= uint64_t(d[whole] >> count % 8) << count;  // the last byte keeps its other pixels
        copyShort(d, &bits, (count + 7) / 8);
    }
    return StatusOk;
}

}  // namespace q6

using namespace q6;
// The type is that of the gray pixels and also of the two levels or the threshold.
KRO_EXPORT(kroiBinToGray_1u8u_C1R, kroiBinToGray<uint8_t>)
KRO_EXPORT(kroiBinToGray_1u16u_C1R, kroiBinToGray<uint16_t>)
KRO_EXPORT(kroiBinToGray_1u16s_C1R, kroiBinToGray<int16_t>)
KRO_EXPORT(kroiBinToGray_1u32f_C1R, kroiBinToGray<float>)
KRO_EXPORT(kroiGrayToBin_8u1u_C1R, kroiGrayToBin<uint8_t>)
KRO_EXPORT(kroiGrayToBin_16u1u_C1R, kroiGrayToBin<uint16_t>)
KRO_EXPORT(kroiGrayToBin_16s1u_C1R, kroiGrayToBin<int16_t>)
KRO_EXPORT(kroiGrayToBin_32f1u_C1R, kroiGrayToBin<float>)
