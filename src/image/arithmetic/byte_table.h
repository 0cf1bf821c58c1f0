// Functions of bytes, as tables: there are no more than 256 results to compute for a call.
#pragma once

#include "image/lookup/look_up.h"
#include "kernels/map_colours.h"
#include "simd/gather.h"
#include "simd/mask_bits.h"

namespace q6 {

// compute(bytes) gives the results for 16 bytes.
template <class Compute> KRO_INLINE void fillTable(uint8_t (&table)[256], Compute compute) {
    for (int i = 0; i < 256; i += 16) compute(ascendingBytes() + uint8_t(i)).store(table + i);
}

// A table that never falls, and from 16 on rises by no more than 2 within 16 bytes: so few steps can be counted.
class GentleTable {
public:
    static bool holds(const uint8_t (&table)[256]) {
        bool gentle = true;
        for (int i = 16; i < 256; i += 16) gentle &= table[i + 15] - table[i] <= 2;
        return gentle;
    }
    explicit GentleTable(const uint8_t (&table)[256])
        : first(Bytes::load(table)), highest(2), lastOfLowest(15), lastOfNext(15) {
        for (int i = 1; i < 16; ++i) {
            const auto row = Bytes::load(table + 16 * i);
            const auto count = [&](int value) {
                return __builtin_popcount(unsigned(bitOfEachByte(row == uint8_t(value))));
            };
            const int lowest = table[16 * i], last = 16 * i + count(lowest) - 1;
            highest.r[0][i] = uint8_t(lowest + 2);
            lastOfLowest.r[0][i] = uint8_t(last);
            lastOfNext.r[0][i] = uint8_t(last + count(lowest + 1));
        }
    }
    KRO_INLINE Lanes<uint8_t, 16> operator()(Lanes<uint8_t, 16> x) const {
        const auto row = bitsAs<uint8_t>(bitsAs<uint16_t>(x) >> 4) & 15;
        const auto missing = (x <= tableAt(lastOfLowest, row)) + (x <= tableAt(lastOfNext, row));  // 0, -1 or -2
        const auto from16On = tableAt(highest, row) + bitsAs<uint8_t>(missing);                    // 0 in row 0
        const auto below16 = tableAt(first, addSaturated(x, Bytes(128 - 16)));                     // 0 in the others
        return from16On | below16;
    }

private:
    using Bytes = Lanes<uint8_t, 16>;
    Bytes first;                              // the results of 0 to 15
    Bytes highest, lastOfLowest, lastOfNext;  // for each row of 16: its lowest result + 2, and where results end
};

// dst = table[src]. Sizes are in pixels for AC4, whose alpha is not written, else in elements.
template <Layout layout>
void applyTable(Size2DL size, Rows<uint8_t> dst, Rows<const uint8_t> src, const uint8_t (&table)[256]) {
    if (GentleTable::holds(table)) mapColours<16, layout>(GentleTable(table), size, dst, src);
    else lookup::lookUp<layout>(size, dst, src, {table, table, table}, lookup::WholeSample());
}

}  // namespace q6
