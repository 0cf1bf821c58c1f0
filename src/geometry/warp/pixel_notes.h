// Which pixels some rows of a destination take from a source. Where the rows run up or down it, what stands in a column
// of the destination lies side by side in the source. So once some rows are known, they are written column by column,
// and need each of the source's cache lines once.
//
//     PixelNotes notes(pixelBytes, sampler.notesWriter, sampler.lookahead);
//     int32_t* const offsets = notes.add(source, to, count);      // of a row; to be filled in
//     notes.write();                                              // all rows
#pragma once

#include <span>

#include "geometry/warp/lookahead.h"

namespace q6::warp {

struct NotedRow {
    uint8_t* to;
    int count;
    int32_t offsets[cellsAtOnce];  // in bytes, from the source's first pixel on
};

// The writer for pixels of P. Before it reads any, it asks for what every so many rows need; 0: for nothing.
using NotesWriter = void (*)(std::span<const NotedRow> rows, const uint8_t* source, int spacing);
template <class P> void writeNoted(std::span<const NotedRow> rows, const uint8_t* source, int spacing) {
    constexpr size_t together = 8;  // the nearest cache holds about so many lines that share a place
    if (spacing > 0)
        for (size_t y = 0; y < rows.size(); y += spacing)
            for (int x = 0; x < rows[y].count; ++x) prefetchToSecondCache(source + rows[y].offsets[x]);
    const auto copy = [=](const NotedRow& row, P* to, int x) KRO_INLINE_LAMBDA {
        __builtin_memcpy(to + x, source + row.offsets[x], sizeof(P));
    };
    const auto copyFrom = [=](int x, const NotedRow& row) KRO_INLINE_LAMBDA {
        for (; x < row.count; ++x) copy(row, (P*)row.to, x);
    };
    const auto copyTogether = [=](std::span<const NotedRow, together> some) KRO_INLINE_LAMBDA {
        P* to[together];
        int count = cellsAtOnce;  // that all have
#pragma GCC unroll 8
        for (size_t i = 0; i < together; ++i) {
            to[i] = (P*)some[i].to;
            count = std::min(count, some[i].count);
        }
        for (int x = 0; x < count; ++x) {
#pragma GCC unroll 8
            for (size_t i = 0; i < together; ++i) copy(some[i], to[i], x);
        }
        for (const NotedRow& row : some) copyFrom(count, row);
    };
    size_t done = 0;
    for (; done + together <= rows.size(); done += together)
        copyTogether(rows.subspan(done).template first<together>());
    const size_t left = rows.size() - done;
    if (done > 0 && left > together / 2) return copyTogether(rows.template last<together>());  // some of them twice
    for (const NotedRow& row : rows.last(left)) copyFrom(0, row);
}

class PixelNotes {
public:
    static constexpr int most = 64;

    PixelNotes(int pixelBytes, NotesWriter writer, const Lookahead& lookahead)
        : pixelBytes(pixelBytes),
          writer(writer),
          spacing(lookahead.spacing == 0   ? 0
                  : lookahead.areRowsApart ? 1
                                           : std::max(1, 16 / pixelBytes)) {}  // some rows need the same lines

    // Where to store the offsets of up to cellsAtOnce pixels, in whole fours. The source is the same for all.
    int32_t* add(const uint8_t* from, uint8_t* to, int count) {
        if (size == most) write();
        source = from;
        NotedRow& row = rows[size++];
        row.to = to;
        row.count = count;
        prefetchToWrite(to, int64_t(count) * pixelBytes);  // the processor sees rows coming, but not blocks
        return row.offsets;
    }
    void write() {
        writer(std::span(rows, size), source, spacing);
        size = 0;
    }

private:
    const int pixelBytes;
    const NotesWriter writer;
    const int spacing;
    const uint8_t* source = nullptr;
    int size = 0;
    NotedRow rows[most];
};

}  // namespace q6::warp
