/*
 * Fills the tables for the three ways of reversing a row, and carries out the one by tiles.
 * tileTable puts a pair table for one tile right behind its own entries, and reverseByTiles
 * expects it there, at table + length / tileArea. A table therefore fits only the order it was
 * built for.
 */
#include "transforms/row/bit_reversal.h"

#include <cstring>

namespace q6::transforms {

const uint32_t* normalOrderTable(Cursor& memory, int order) {
    const uint32_t count = 1u << (order - 2);
    uint32_t* const table = memory.take<uint32_t>(count + 1, alignof(uint32_t));
    table[0] = table[count] = 0;
    // Builds on the entry for i / 2: with order 5, entry 3 is 8 / 4 * 2 + 8 = 12, twice the
    // reversed index 6.
    for (uint32_t i = 1; i < count; ++i) table[i] = table[i / 2] / 4 * 2 + i % 2 * count;
    return table;
}

const uint32_t* swapPairTable(Cursor& memory, int order) {
    const uint32_t count = 1u << (order - 2);
    uint32_t* const table = memory.take<uint32_t>(count + 1, alignof(uint32_t));
    // Pairs fill the table from the front and staying indices from the back, which uses count + 1
    // entries exactly: order 5 gives 4, 16, 12, 24, 0, 28, 20, 8, 0.
    uint32_t *pairs = table, *staying = table + count;
    *staying = 0;
    for (uint32_t i = 1; i < count; ++i) {
        const uint32_t reversed = reversedBits(i, order - 2);
        if (reversed == i) *--staying = 4 * i;
        if (reversed <= i) continue;
        *pairs++ = 4 * i;
        *pairs++ = 4 * reversed;
    }
    *pairs = 0;
    return table;
}

const uint32_t* tileTable(Cursor& memory, int order) {
    const int bits = order - 2 * tileOrder;
    uint32_t* const table = memory.take<uint32_t>(1 << bits, alignof(uint32_t));
    for (uint32_t i = 0; i < 1u << bits; ++i) table[i] = reversedBits(i, bits) * tileSide;
    swapPairTable(memory, 2 * tileOrder);
    return table;
}

void reverseByTiles(const Complex32f* src, Complex32f* dst, int64_t length, const uint32_t* table, Complex32f* work) {
    constexpr size_t rowBytes = tileSide * sizeof(Complex32f);
    const int64_t stride = length / tileSide;
    const auto readReversed = [&](Complex32f* tile, int64_t column) {
        for (int y = 0; y < tileSide; ++y) std::memcpy(tile + y * tileSide, src + y * stride + column, rowBytes);
        reverseByPairs(tile, tile, tileArea, table + length / tileArea);
    };
    const auto write = [&](int64_t column, const Complex32f* tile) {
        for (int y = 0; y < tileSide; ++y) std::memcpy(dst + y * stride + column, tile + y * tileSide, rowBytes);
    };
    for (int64_t own = 0; own < stride; own += tileSide) {
        const int64_t other = table[own / tileSide];
        // The exchange was already made when the smaller column had its turn.
        if (other < own) continue;
        readReversed(work, own);
        if (other != own) {
            // Both tiles must be in work before either is written, since dst may be src.
            readReversed(work + tileArea, other);
            write(own, work + tileArea);
        }
        write(other, work);
    }
}

}  // namespace q6::transforms
