// Window sums with borders: the box filter's sums without its finish.
//
// Sums of integers that cannot round are formed in integers, for the whole region in one go. All others run on in
// single precision, piece by piece, and the order of their additions belongs to the result.
#include "filters/box/column_sums.h"
#include "filters/box/float_rows.h"
#include "filters/box/pieces.h"
#include "filters/box/results.h"
#include "filters/box/sliding.h"
#include "filters/box/word_rows.h"
#include "frame/alignment.h"
#include "kernels/row/convert.h"

namespace q6::box {
namespace {

// Sums in the type of the results.
template <class Result> struct AsResult {
    template <class Total, int N> KRO_INLINE Lanes<Result, N> operator()(Lanes<Total, N> sums) const {
        if constexpr (std::is_same_v<Total, uint32_t>) return convertTo<Result>(bitsAs<int32_t>(sums));
        else if constexpr (std::is_same_v<Total, float> && std::is_integral_v<Result>)
            return roundTo<Result, InCurrentMode>(sums);
        else return convertTo<Result>(sums);
    }
};

// As finishRow, pixel by pixel, which is faster for sums that lie in memory.
template <class Total, class Result> [[gnu::noinline]] void putColours(const Total* sums, int64_t length, Result* to) {
    using Wide = std::conditional_t<sizeof(Total) == 2, uint32_t, Total>;
    for (int64_t i = 0; i < length; i += 4) storePixel<AC4>(to + i, AsResult<Result>()(loadWidened<Wide, 4>(sums + i)));
}

// What slideAlong needs to write a row of results.
template <Layout layout, class Result> auto intoRow(Result* row) {
    return [=](const auto* sums, int64_t first, int64_t length) {
        if constexpr (layout.keepsAlpha()) putColours(sums, length, row + first);
        else finishRow<8, Others::none>(sums, length, row + first, AsResult<Result>());
    };
}

// ---- Exact sums

// Sums of bytes are formed in integers unless they might saturate. Those of words are in single precision: exact while
// no value on the way passes 2^24. Then integers give the same, and faster.
template <class T, int channels> bool integersServe(Size2DL mask) {
    if constexpr (sizeof(T) == 1) {
        return mask.width * mask.height <= INT32_MAX / 255;
    } else {
        if (channels == 1 && (isSquare(mask, 3) || isSquare(mask, 5))) return true;  // integers in any case
        if (roundsDown()) return false;
        // One channel adds an entering block of four columns to a rest of 2 or 3 before the leaving block goes.
        const bool holdsWholeBlocks = channels == 1 && mask.width % 4 >= 2;
        const int64_t columnsHeld = holdsWholeBlocks ? roundedUp(mask.width, 4) : mask.width;
        const bool differencesAreExact = mask.height <= mostExactTerms<uint16_t>;
        return columnsHeld * mask.height <= mostExactTerms<T> && differencesAreExact;
    }
}

template <Layout layout, class Sum, class Result>
void sumRowExactly(const Sum* columns, Size2DL mask, int64_t pixels, Result* to) {
    constexpr int channels = layout.channels;
    const bool totalsFitSum = sizeof(Sum) == 4 || mask.width * mask.height <= mostBytesIn16Bits;
    if (!totalsFitSum) return slideOverColumns<uint32_t, channels>(columns, mask, pixels, intoRow<layout>(to));
    constexpr Others others = layout.keepsAlpha() ? Others::untouched : Others::none;
    const AsResult<Result> finish;
    if (mask.width == 3) return finishNarrowWindows<3, others>(columns, channels, pixels * channels, to, finish);
    if (mask.width == 5) return finishNarrowWindows<5, others>(columns, channels, pixels * channels, to, finish);
    slideOverColumns<Sum, channels>(columns, mask, pixels, intoRow<layout>(to));
}

// Sum is the type of a column's sum.
template <class T, Layout layout, class Sum> void sumExactly(const SumCall<T>& call) {
    constexpr int channels = layout.channels;
    const Size2DL region = call.region, mask = call.mask;
    const Pixel<T, channels> constant = constantOf<channels>(call.border, call.value, layout);
    Cursor buffer = call.buffer;
    Sum* const room = buffer.take<Sum>(ColumnSums<T, Sum>::roomFor((region.width + mask.width - 1) * channels), 16);
    const SeenRows<T> seen = seenWithBorder(call.src, channels, region, mask, call.border, constant.value, buffer);
    ColumnSums<T, Sum> columns(seen, channels, mask.height, room);
    for (int64_t y = 0; y < region.height; ++y) {
        if (y > 0) columns.moveDown();
        sumRowExactly<layout>(columns.first(), mask, region.width, call.dst.row(y));
    }
}

// ---- Sums that round

// One channel of floats. A row that runs on pixel by pixel groups its very first sum by the row's address: from the
// first multiple of 16 bytes behind its first pixel, in eight chains.
struct PlainSums {
    const Rows<const float>* addresses;

    template <class Value> KRO_INLINE Value finish(Value sum) const { return sum; }
    float beginRun(const float* row, int64_t x, int64_t y, int64_t count) const {
        const float* const second = addresses->at(1, y);
        const int64_t head = 1 + floatsBeforeBoundary(second);
        if (x > 0 || !canAlign(second) || count < head + 8) return sumFromFirst(row + x, count);
        const auto term = [=](int64_t i) {
            return load(row + head + i);
        };
        return groupedSum(count - head, eightChains, term, sumFromFirst(row, head));
    }
};

// The addresses that count for that. Pixels that are copied count as lying packed where the size query has room for
// them, wherever they are built.
Rows<const float> addressesOf(const SumCall<float>& call, const Piece& piece, Rows<const float> seen) {
    const bool isWholeCopy = call.isReadWhole();
    if (!isWholeCopy && (piece.place == Place::interior || piece.isAtReadableSide(call.border))) return seen;
    const SumWindowBufferParts parts = bufferParts(call.region, call.mask, sizeof(float), 1);
    Cursor buffer = call.buffer;
    if (isWholeCopy) buffer.take<uint8_t>(parts.stripBytes + parts.rowBytes);
    return {buffer.take<float>(0), (piece.width + call.mask.width - 1) * int64_t(sizeof(float))};
}

// Column sums that move down, and running sums along each row.
template <class T, Layout layout>
void sumByColumns(Rows<const T> seen, Rows<WindowSum<T>> to, Size2DL piece, Size2DL mask, float* room) {
    constexpr int channels = layout.channels;
    constexpr Grouping firstWindow = sizeof(T) == 1 && channels != 3 ? oneByOne : fourChains;
    constexpr Grouping firstRows = layout.written == 4 ? eightChains : fourChains;
    const int64_t length = (piece.width + mask.width - 1) * channels;
    auto columns = columnSumsOfPiece<layout>(seen, piece, mask, room);
    if constexpr (sizeof(T) == 2 && channels > 1)
        if (mask.height > mostExactTerms<T>) groupedColumnSums(seen, mask.height, firstRows, length, columns.first());
    for (int64_t y = 0; y < piece.height; ++y) {
        if (y > 0) columns.moveDown();
        if constexpr (sizeof(T) == 2 && channels == 1) {
            float* const blocks = room + ColumnSums<T, float>::roomFor(length);
            sumInFourLanes(columns.first(), mask.width, piece.width, blocks, to.row(y));
        } else {
            slideAlong<channels>(SlidingFloats<channels, firstWindow>(columns.first(), mask.width), piece.width,
                                 intoRow<layout>(to.row(y)));
        }
    }
}

template <class T, int channels> int64_t roomForSums(Size2DL region, Size2DL mask) {
    if (sizeof(T) == 4 && channels == 1) return roomForOneChannel(region, mask);
    const int64_t length = (region.width + mask.width - 1) * channels;
    const int64_t blocks = sizeof(T) == 2 && channels == 1 ? length + 1 : 0;
    return ColumnSums<T, float>::roomFor(length) + blocks;
}

template <class T, Layout layout> void sumInFloats(const SumCall<T>& call) {
    constexpr int channels = layout.channels;
    Cursor buffer = call.buffer;
    float* const room = buffer.take<float>(roomForSums<T, channels>(call.region, call.mask));
    constexpr bool keepsRowSums = std::is_same_v<T, float> && channels == 1;
    Pieces pieces = piecesOf(call);
    const Seams seams = keepsRowSums ? joinReadableBands(pieces, call) : Seams();
    forEachPiece<layout>(call, pieces, buffer, [&](const Piece& piece, Rows<const T> seen) {
        const Size2DL size = {piece.width, piece.height};
        const auto to = call.dst.from(piece.x * channels, piece.y);
        if constexpr (keepsRowSums) {
            const Rows<const float> addresses = addressesOf(call, piece, seen);
            filterOneChannel(seen, to, size, seams.in(piece), call.mask, PlainSums{&addresses}, room);
        } else {
            sumByColumns<T, layout>(seen, to, size, call.mask, room);
        }
    });
}

}  // namespace

template <class T, Layout layout> void sumWindows(const SumCall<T>& call) {
    if constexpr (std::is_integral_v<T>)
        if (integersServe<T, layout.channels>(call.mask)) {
            if constexpr (sizeof(T) == 1)
                if (call.mask.height <= highestMaskForWordSums) return sumExactly<T, layout, uint16_t>(call);
            return sumExactly<T, layout, uint32_t>(call);
        }
    sumInFloats<T, layout>(withStepsOfPieces<layout>(call));
}

KRO_BOX_INSTANCES(sumWindows, SumCall, uint8_t)
KRO_BOX_INSTANCES(sumWindows, SumCall, uint16_t)
KRO_BOX_INSTANCES(sumWindows, SumCall, int16_t)
KRO_BOX_INSTANCES(sumWindows, SumCall, float)

}  // namespace q6::box
