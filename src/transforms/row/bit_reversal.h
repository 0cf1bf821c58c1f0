// Rows of 2^order elements in bit-reversed order, by tables of three forms. Elements are only moved; rows may begin at
// any address, and the destination is the source or lies apart from it.
#pragma once

#include "frame/image.h"
#include "frame/sizes.h"

namespace q6::transforms {

constexpr uint32_t reversedBits(uint32_t index, int bits) {
    uint32_t reversed = 0;
    for (int i = 0; i < bits; ++i) reversed = reversed << 1 | (index >> i & 1);
    return reversed;
}

// ---- In normal order: entry i is twice the reversal of i in order - 2 bits, and a zero ends the table.

const uint32_t* normalOrderTable(Cursor& memory, int order);

// Rows have eight elements or more. Squares of four neighbours in each quarter of the row change places.
template <class T> void reverseInNormalOrder(const T* src, T* dst, int64_t length, const uint32_t* table) {
    const int side = length < 16 ? 2 : 4;  // eight elements have only halves and pairs
    const int64_t part = length / side;
    const auto reversed = [&](int i) {
        return side == 2 ? i : (i & 1) << 1 | i >> 1;
    };
    for (int64_t own = 0; own < part; own += side) {
        const int64_t other = side == 2 ? own : table[own / 4] / 2;
        if (other < own) continue;
        T owns[4][4], others[4][4];
        for (int i = 0; i < side; ++i)
            for (int j = 0; j < side; ++j) {
                owns[i][j] = load(src + i * part + own + j);
                others[i][j] = load(src + i * part + other + j);
            }
        for (int i = 0; i < side; ++i)
            for (int j = 0; j < side; ++j) {
                store(dst + i * part + own + j, others[reversed(j)][reversed(i)]);
                store(dst + i * part + other + j, owns[reversed(j)][reversed(i)]);
            }
    }
}

// ---- By pairs: the indices of order - 2 bits that change places, two by two; a zero; those that stay, but for zero;
// and another zero. All are given times four.

const uint32_t* swapPairTable(Cursor& memory, int order);

template <class T> void reverseByPairs(const T* src, T* dst, int64_t length, const uint32_t* table) {
    if (length < 4) {
        for (int64_t i = 0; i < length; ++i) store(dst + i, load(src + i));
        return;
    }
    const auto exchange = [&](int64_t a, int64_t b) {
        const T first = load(src + a), second = load(src + b);
        store(dst + a, second);
        store(dst + b, first);
    };
    const int64_t half = length / 2;
    for (; table[0]; table += 2) {
        const int64_t a = table[0] / 2, b = table[1] / 2;
        exchange(a, b);
        exchange(a + 1, half + b);
        exchange(half + a, b + 1);
        exchange(half + a + 1, half + b + 1);
    }
    do {
        const int64_t a = *table / 2;
        exchange(a, a);
        exchange(a + 1, half + a);
        exchange(half + a + 1, half + a + 1);
    } while (*++table);
}

// ---- By tiles, for rows that no cache holds: seen as 64 rows, every square of 64 columns is reversed in itself and
// changes places with another. The table has the first column of that other one for each, then the pairs of a tile.
// Stored sizes rely on a tile's side.

inline constexpr int tileOrder = 6, tileSide = 1 << tileOrder, tileArea = tileSide * tileSide;

const uint32_t* tileTable(Cursor& memory, int order);

// `work` holds two tiles.
void reverseByTiles(const Complex32f* src, Complex32f* dst, int64_t length, const uint32_t* table, Complex32f* work);

}  // namespace q6::transforms
