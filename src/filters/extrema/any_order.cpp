// Extrema where the order of comparisons does not show. For each row of results, the best of every column under the
// masks goes into one line, which is continued to both sides; then come the best of neighbours in that line. Neither
// step grows much with the mask.
#include "filters/extrema/extrema.h"
#include "filters/seen_rows.h"
#include "filters/unordered.h"
#include "frame/rounding.h"
#include "kernels/row/map.h"

namespace q6::extrema {
namespace {

constexpr int mostAtOnce = 7;  // rows or neighbours that one pass compares

// Element by element, the best of these rows. The result may replace the one that lies first in memory.
template <class Side, class To, class T, class... More>
[[gnu::noinline]] void bestOf(int64_t length, To to, const T* first, const More*... more) {
    const auto best = [](auto held, auto... next) KRO_INLINE_LAMBDA {
        ((held = Side::keep(held, next)), ...);
        return held;
    };
    mapRow<32 / sizeof(T)>(best, length, to, first, more...);
}

// The same for row(0) to row(count - 1).
template <class Side, class To, class Row> KRO_INLINE void bestOfFew(int64_t length, To to, int64_t count, Row row) {
    switch (count) {
    case 1: return bestOf<Side>(length, to, row(0));
    case 2: return bestOf<Side>(length, to, row(0), row(1));
    case 3: return bestOf<Side>(length, to, row(0), row(1), row(2));
    case 4: return bestOf<Side>(length, to, row(0), row(1), row(2), row(3));
    case 5: return bestOf<Side>(length, to, row(0), row(1), row(2), row(3), row(4));
    case 6: return bestOf<Side>(length, to, row(0), row(1), row(2), row(3), row(4), row(5));
    case mostAtOnce: return bestOf<Side>(length, to, row(0), row(1), row(2), row(3), row(4), row(5), row(6));
    }
}

// The best of each column under masks that move down an image. For high masks (van Herk's method) the rows are taken in
// blocks of the mask's height: a mask covers an end of one block and a beginning of the next. All ends of a block are
// found in one walk upwards, and the beginning grows row by row, so three comparisons serve any height.
template <class Side, class T> class Columns {
public:
    Columns(const SeenRows<T>& seen, int64_t maskHeight, Cursor& buffer) : seen(seen), maskHeight(maskHeight) {
        if (maskHeight <= mostAtOnce) return;
        const int64_t step = roundedUp(seen.length * int64_t(sizeof(T)), 16);
        kept = rowsOf<T>(buffer.take<uint8_t>(step * (maskHeight - 1), 16), step);
    }

    void find(int64_t y, T* to) {  // y goes from 0 on, row by row
        if (maskHeight <= mostAtOnce)
            return bestOfFew<Side>(seen.length, to, maskHeight, [&](int i) { return seen.row(y + i); });
        if (inBlock == 0) {
            findEnds(y);
            bestOf<Side>(seen.length, to, seen.row(y), endFrom(y, 1));
        } else {
            growBeginning(seen.row(y + maskHeight - 1));
            bestOf<Side>(seen.length, to, endFrom(y - inBlock, inBlock), beginning);
        }
        inBlock = inBlock + 1 < maskHeight ? inBlock + 1 : 0;
    }

private:
    // The best of a block's rows from one of them on.
    const T* endFrom(int64_t block, int64_t row) const {
        return row == maskHeight - 1 ? seen.row(block + row) : kept.row(row);
    }
    void findEnds(int64_t block) {
        for (int64_t row = maskHeight - 2; row > 0; --row)
            bestOf<Side>(seen.length, kept.row(row), seen.row(block + row), endFrom(block, row + 1));
    }
    void growBeginning(const T* entering) {
        if (inBlock > 1) bestOf<Side>(seen.length, kept.row(0), beginning, entering);
        beginning = inBlock > 1 ? kept.row(0) : entering;
    }

    const SeenRows<T>& seen;
    const int64_t maskHeight;
    Rows<T> kept = {};  // the beginning, then the ends
    const T* beginning = nullptr;
    int64_t inBlock = 0;  // where the mask's first row lies in its block
};

// `length` results from a line, which is spoilt. Wide masks first make every pixel the best of 4, 16, 64 and so on,
// until few such spans, the last of which may overlap, cover the mask.
template <class Side, class T, class To>
void bestOfNeighbours(T* line, int channels, int64_t maskWidth, int64_t length, To to) {
    const T* const from = line;
    int64_t span = 1, spans = maskWidth;
    for (; spans > mostAtOnce; spans = dividedUp(spans, 4)) {
        const int64_t apart = span * channels;
        span *= 4;
        bestOf<Side>(length + (maskWidth - span) * channels, line, from, from + apart, from + 2 * apart,
                     from + 3 * apart);
    }
    bestOfFew<Side>(length, to, spans, [=](int i) { return from + std::min(i * span, maskWidth - span) * channels; });
}

// True if NaN or -0 is in the rows that come into sight with row y of the results.
bool orderComesIntoSight(const SeenRows<float>& seen, int64_t y, int64_t maskHeight) {
    for (int64_t row = y ? y + maskHeight - 1 : 0; row < y + maskHeight; ++row)
        if (holdsUnordered(seen.row(row), seen.length)) return true;
    return false;
}

}  // namespace

template <class Side, class T> bool filterInAnyOrder(const Call<T>& call) {
    const int channels = call.layout.channels;
    const T* const constant = call.constant.value;
    if constexpr (std::is_same_v<T, float>) {
        if (readsDenormalsAsZeros() || holdsUnordered(constant, channels)) return false;
    }

    // The work buffer: a row of constants, the line, and the rows that high masks keep.
    Cursor buffer = call.buffer;
    const SeenRows<T> seen = seenWithBorder(call.src, channels, call.region, call.mask, call.border, constant, buffer);
    buffer.take<T>(seen.left);
    T* const read = buffer.take<T>(seen.length + seen.right, 16);
    T* const line = read - seen.left;
    Columns<Side, T> columns(seen, call.mask.height, buffer);

    const int64_t length = call.region.width * channels;
    for (int64_t y = 0; y < call.region.height; ++y) {
        if constexpr (std::is_same_v<T, float>)
            if (orderComesIntoSight(seen, y, call.mask.height)) return false;
        columns.find(y, read);
        seen.makeEnds(read, channels, constant);
        T* const to = call.dst.row(y);
        if (call.layout.keepsAlpha()) bestOfNeighbours<Side>(line, channels, call.mask.width, length, KeepAlpha<T>{to});
        else bestOfNeighbours<Side>(line, channels, call.mask.width, length, to);
    }
    return true;
}

template bool filterInAnyOrder<Largest>(const Call<uint8_t>&);
template bool filterInAnyOrder<Largest>(const Call<uint16_t>&);
template bool filterInAnyOrder<Largest>(const Call<int16_t>&);
template bool filterInAnyOrder<Largest>(const Call<float>&);
template bool filterInAnyOrder<Smallest>(const Call<uint8_t>&);
template bool filterInAnyOrder<Smallest>(const Call<uint16_t>&);
template bool filterInAnyOrder<Smallest>(const Call<int16_t>&);
template bool filterInAnyOrder<Smallest>(const Call<float>&);

}  // namespace q6::extrema
