// How often each byte value occurs.
#pragma once

#include "simd/lanes.h"

namespace q6 {

// Neighbours are counted in different tables: similar ones would otherwise wait for the same counter.
class ByteCounts {
public:
    void add(const uint8_t* row, int64_t length) {
        int64_t i = 0;
        for (; i <= length - 8; i += 8) {
            uint64_t next;
            __builtin_memcpy(&next, row + i, sizeof next);
            if (next == (next << 8 | next >> 56)) {  // all alike, as in flat areas
                counts[0][uint8_t(next)] += 8;
                continue;
            }
#pragma GCC unroll 8
            for (int k = 0; k < 8; ++k) ++counts[k % tables][uint8_t(next >> (8 * k))];
        }
        for (; i < length; ++i) ++counts[i % tables][row[i]];
    }
    int64_t operator[](int value) const {
        int64_t sum = 0;
        for (const auto& table : counts) sum += table[value];
        return sum;
    }

private:
    static constexpr int tables = 4;
    int64_t counts[tables][256] = {};
};

}  // namespace q6
