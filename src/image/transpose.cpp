#include "image/transpose.h"

#include <kro/mirror.h>

#include <algorithm>

#include "frame/export.h"
#include "kernels/row/copy.h"

namespace q6 {
namespace {
// The low and the high halves of two registers, element by element.
template <int size> KRO_INLINE __m128i interleaveLow(__m128i a, __m128i b) {
    if constexpr (size == 1) return _mm_unpacklo_epi8(a, b);
    else if constexpr (size == 2) return _mm_unpacklo_epi16(a, b);
    else if constexpr (size == 4) return _mm_unpacklo_epi32(a, b);
    else return _mm_unpacklo_epi64(a, b);
}
template <int size> KRO_INLINE __m128i interleaveHigh(__m128i a, __m128i b) {
    if constexpr (size == 1) return _mm_unpackhi_epi8(a, b);
    else if constexpr (size == 2) return _mm_unpackhi_epi16(a, b);
    else if constexpr (size == 4) return _mm_unpackhi_epi32(a, b);
    else return _mm_unpackhi_epi64(a, b);
}

// A small square of pixels in registers, one after the other. Pixels of 3 and 6 bytes take 4 and 8 there.
template <class P> struct Square {
    static constexpr int size = sizeof(P), room = size == 3 ? 4 : size == 6 ? 8 : size;
    static constexpr int side = std::min(8, 16 / room), registers = std::max(1, side * side * room / 16);
    template <bool loose> using Row = Pixel<uint8_t, loose && side * size == 12 ? 16 : side * size>;

    __m128i r[registers];

    // Rows of twelve bytes are loaded and stored faster with the four bytes behind them, where these may be touched.
    template <bool loose = false> KRO_INLINE static Square load(Rows<const P> rows) {
        Square square;
#pragma GCC unroll 8
        for (int i = 0; i < registers; ++i) {
            if constexpr (side * room == 8) {
                square.r[i] = _mm_unpacklo_epi64(_mm_loadl_epi64((const __m128i*)rows.row(2 * i)),
                                                 _mm_loadl_epi64((const __m128i*)rows.row(2 * i + 1)));
            } else {
                const Bytes<16> row = loadPixel((const Row<loose>*)rows.row(i));
                if constexpr (room == size) square.r[i] = row.r[0];
                else square.r[i] = moved<16>(row, [](int i) { return i % room < size ? i / room * size + i % room : -1; }).r[0];
            }
        }
        return square;
    }

    // Interleaving the first half of all pixels with the second half, once for each doubling of the side, turns rows
    // into columns.
    KRO_INLINE Square transposed() const {
        Square from = *this, to;
#pragma GCC unroll 3
        for (int done = 1; done < side; done *= 2) {
#pragma GCC unroll 4
            for (int i = 0; i < registers / 2; ++i) {
                to.r[2 * i] = interleaveLow<room>(from.r[i], from.r[i + registers / 2]);
                to.r[2 * i + 1] = interleaveHigh<room>(from.r[i], from.r[i + registers / 2]);
            }
            from = to;
        }
        return from;
    }

    template <bool loose = false> KRO_INLINE void store(Rows<P> rows) const {
#pragma GCC unroll 8
        for (int i = 0; i < registers; ++i) {
            if constexpr (side * room == 8) {
                q6::store((int64_t*)rows.row(2 * i), r[i][0]);
                q6::store((int64_t*)rows.row(2 * i + 1), r[i][1]);
            } else if constexpr (side * size == 12) {
                const __m128i row = moved<16>(Bytes<16>{{r[i]}}, [](int i) { return i < 12 ? i / size * room + i % size : -1; }).r[0];
                if constexpr (loose) _mm_storeu_si128((__m128i*)rows.row(i), row);
                else {
                    _mm_storel_epi64((__m128i*)rows.row(i), row);
                    q6::store((int*)((char*)rows.row(i) + 8), _mm_extract_epi32(row, 2));
                }
            } else {
                _mm_storeu_si128((__m128i*)rows.row(i), r[i]);
            }
        }
    }
};

// A block of an image on its way, transposed. Its lines lie close together, so that images whose rows are a power of two
// apart do not drive each other's lines out of the first cache, and every line of the destination is written at once.
template <class P> class Block {
public:
    static constexpr int size = sizeof(P), side = std::min(64, 256 / size / 16 * 16);

    KRO_INLINE void take(Rows<const P> src, int64_t width, int64_t height) {
        constexpr int step = Square<P>::side;
        const Rows<P> columns = {(P*)bytes, rowBytes};
        if (width < step || height < step) {
            for (int64_t y = 0; y < height; ++y)
                for (int64_t x = 0; x < width; ++x) store(columns.at(y, x), load(src.at(x, y)));
            return;
        }
        // The last squares begin earlier, so that they are whole.
        for (int64_t j = 0; j < height; j += step) {
            const int64_t y = std::min(j, height - step);
            for (int64_t x = 0; x < width - step; x += step)
                Square<P>::template load<true>(src.from(x, y)).transposed().template store<true>(columns.from(y, x));
            Square<P>::load(src.from(width - step, y)).transposed().template store<true>(columns.from(y, width - step));
        }
    }

    KRO_INLINE void give(Rows<P> dst, int64_t width, int64_t height) const {
        for (int64_t y = 0; y < height; ++y) copyShort(dst.row(y), bytes + y * rowBytes, width * size);
    }

private:
    static constexpr int rowBytes = side * size + 16;       // room for loose stores
    alignas(64) char bytes[side * rowBytes];
};

}  // namespace

template <class P> void transpose(Size2DL size, Rows<P> dst, Rows<const P> src) {
    Block<P> block;
    for (int64_t x = 0; x < size.width; x += block.side)
        for (int64_t y = 0; y < size.height; y += block.side) {
            const int64_t width = std::min<int64_t>(size.width - x, block.side), height = std::min<int64_t>(size.height - y, block.side);
            block.take(src.from(x, y), width, height);
            block.give(dst.from(y, x), height, width);
        }
}

template <class P> void transpose(int64_t side, Rows<P> image) {
    Block<P> a, b;
    for (int64_t y = 0; y < side; y += a.side)
        for (int64_t x = y; x < side; x += a.side) {
            const int64_t width = std::min<int64_t>(side - x, a.side), height = std::min<int64_t>(side - y, a.side);
            a.take(image.from(x, y), width, height);
            if (x > y) {
                b.take(image.from(y, x), height, width);
                b.give(image.from(x, y), width, height);
            }
            a.give(image.from(y, x), height, width);
        }
}

template <class T, int channels>
StatusCode kroiTranspose(T* srcDst, int step, Size2D size) {
    using P = Pixel<uint8_t, sizeof(T) * channels>;
    if (anyNull(srcDst)) return StatusNullPointer;
    if (isEmpty(size) || size.width != size.height) return StatusBadSize;
    transpose(size.width, Rows<P>{(P*)srcDst, step});
    return StatusOk;
}
template <class T, int channels>
StatusCode kroiTranspose(const T* src, int srcStep, T* dst, int dstStep, Size2D size) {
    using P = Pixel<uint8_t, sizeof(T) * channels>;
    if constexpr (!std::is_same_v<T, Complex32f>)       // which has no in-place form
        if (src == dst && srcStep == dstStep) return kroiTranspose<T, channels>(dst, dstStep, size);
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    transpose(wide(size), Rows<P>{(P*)dst, dstStep}, Rows<const P>{(const P*)src, srcStep});
    return StatusOk;
}

template void transpose(Size2DL, Rows<Pixel<uint8_t, 1>>, Rows<const Pixel<uint8_t, 1>>);
template void transpose(Size2DL, Rows<Pixel<uint8_t, 2>>, Rows<const Pixel<uint8_t, 2>>);
template void transpose(Size2DL, Rows<Pixel<uint8_t, 3>>, Rows<const Pixel<uint8_t, 3>>);
template void transpose(Size2DL, Rows<Pixel<uint8_t, 4>>, Rows<const Pixel<uint8_t, 4>>);
template void transpose(Size2DL, Rows<Pixel<uint8_t, 6>>, Rows<const Pixel<uint8_t, 6>>);
template void transpose(Size2DL, Rows<Pixel<uint8_t, 8>>, Rows<const Pixel<uint8_t, 8>>);
template void transpose(Size2DL, Rows<Pixel<uint8_t, 12>>, Rows<const Pixel<uint8_t, 12>>);
template void transpose(Size2DL, Rows<Pixel<uint8_t, 16>>, Rows<const Pixel<uint8_t, 16>>);

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_TRANSPOSE(t, T)                                 \
    KRO_EXPORT(kroiTranspose_##t##_C1R, kroiTranspose<T, 1>)       \
    KRO_EXPORT(kroiTranspose_##t##_C3R, kroiTranspose<T, 3>)       \
    KRO_EXPORT(kroiTranspose_##t##_C4R, kroiTranspose<T, 4>)       \
    KRO_EXPORT(kroiTranspose_##t##_C1IR, kroiTranspose<T, 1>)      \
    KRO_EXPORT(kroiTranspose_##t##_C3IR, kroiTranspose<T, 3>)      \
    KRO_EXPORT(kroiTranspose_##t##_C4IR, kroiTranspose<T, 4>)
KRO_EXPORT_TRANSPOSE(8u, uint8_t)
KRO_EXPORT_TRANSPOSE(16u, uint16_t)
KRO_EXPORT_TRANSPOSE(16s, int16_t)
KRO_EXPORT_TRANSPOSE(32s, int32_t)
KRO_EXPORT_TRANSPOSE(32f, float)
KRO_EXPORT(kroiTranspose_32fc_C1R, kroiTranspose<Complex32f, 1>)
