// Palettes: the low bits of every sample choose an entry of the caller's table.
#include <kro/lookup.h>

#include <cstring>

#include "frame/export.h"
#include "image/lookup/look_up.h"
#include "kernels/map_image.h"

namespace q6::lookup {
namespace {

using Bytes24 = Pixel<uint8_t, 3>;

// Up to sixteen bytes are a register, in which one instruction looks up sixteen samples.
constexpr int mostShuffledBits = 4;

template <Layout layout>
void shuffle(Size2D size, Rows<uint8_t> dst, Rows<const uint8_t> src, ChannelTables<uint8_t> tables, uint8_t mask) {
    using Bytes = Lanes<uint8_t, 16>;
    std::array<Bytes, layout.written> entries;
    for (int c = 0; c < layout.written; ++c) {
        entries[c] = 0;
        std::memcpy(&entries[c], tables[c], mask + 1);
    }
    const auto kernel = [=](Bytes samples, Bytes channels) KRO_INLINE_LAMBDA {
        Bytes result = tableAt(entries[0], samples & mask);
#pragma GCC unroll 3
        for (uint8_t c = 1; c < layout.written; ++c)
            result = select(channels == c, tableAt(entries[c], samples & mask), result);
        return result;
    };
    constexpr uint8_t channelNumbers[] = {0, 1, 2, 3};
    mapImage<16, layout>(kernel, wide(size), dst, src, Repeated<uint8_t>(channelNumbers, layout));
}

// Entries of three bytes take two loads each. A copy of a small table with four bytes for each takes one.
constexpr int mostPaddedEntries = 256;

template <class From>
void lookUpPadded(Size2D size, Rows<Bytes24> dst, Rows<const From> src, const Bytes24* table, uint32_t mask) {
    uint32_t padded[mostPaddedEntries];
    for (uint32_t i = 0; i <= mask; ++i) padded[i] = paddedEntry(table + i);
    const auto row = [&padded, table, mask](int64_t width, Bytes24* to, const From* from) {
        const int64_t last = width - 1;
#pragma GCC unroll 4
        for (int64_t x = 0; x < last; ++x) store((uint32_t*)(to + x), padded[load(from + x) & mask]);
        store(to + last, load(table + (load(from + last) & mask)));
    };
    forEachRow(wide(size), row, dst, src);
}

// The caller's images and tables hold elements of type To; an Entry is one of them, or three bytes.
template <class From, class To, Layout layout, class Entry = To>
StatusCode kroiLUTPalette(const From* src, int srcStep, To* dst, int dstStep, Size2D size,
                          Constants<const To*, layout> table, int bits) {
    if (anyNull(src, dst, table)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    ChannelTables<Entry> tables = {};
    for (int c = 0; c < layout.written; ++c) {
        tables[c] = (const Entry*)valuesOf<const To*>(table)[c];
        if (!tables[c]) return StatusNullPointer;
    }
    if (bits < 1 || bits > 8 * int(sizeof(From))) return StatusOutOfRange;
    const int64_t samples = int64_t(size.width) * layout.channels;
    if (srcStep < samples * int64_t(sizeof(From)) || dstStep < samples * int64_t(sizeof(Entry))) return StatusBadStep;

    const Rows<const From> from = {src, srcStep};
    const Rows<Entry> to = rowsOf<Entry>(dst, dstStep);
    const uint32_t mask = (1u << bits) - 1;
    if constexpr (sizeof(From) == 1 && sizeof(Entry) == 1) {
        if (bits <= mostShuffledBits) {
            shuffle<layout>(size, to, from, tables, uint8_t(mask));
            return StatusOk;
        }
    }
    if constexpr (sizeof(Entry) == 3) {
        const bool paysForCopy = samples * size.height > 4 * mask;
        if (mask < mostPaddedEntries && paysForCopy) {
            lookUpPadded(size, to, from, tables[0], mask);
            return StatusOk;
        }
    }
    if (mask == std::numeric_limits<From>::max()) lookUp<layout>(size, to, from, tables, WholeSample());
    else lookUp<layout>(size, to, from, tables, LowBits{mask});
    return StatusOk;
}

}  // namespace

KRO_EXPORT_C1_C3_C4_AC4(kroiLUTPalette_8u, R, kroiLUTPalette, uint8_t, uint8_t)
KRO_EXPORT(kroiLUTPalette_8u24u_C1R, kroiLUTPalette<uint8_t, uint8_t, C1, Bytes24>)
KRO_EXPORT(kroiLUTPalette_8u32u_C1R, kroiLUTPalette<uint8_t, uint32_t, C1>)
KRO_EXPORT_C1_C3_C4_AC4(kroiLUTPalette_16u, R, kroiLUTPalette, uint16_t, uint16_t)
KRO_EXPORT(kroiLUTPalette_16u8u_C1R, kroiLUTPalette<uint16_t, uint8_t, C1>)
KRO_EXPORT(kroiLUTPalette_16u24u_C1R, kroiLUTPalette<uint16_t, uint8_t, C1, Bytes24>)
KRO_EXPORT(kroiLUTPalette_16u32u_C1R, kroiLUTPalette<uint16_t, uint32_t, C1>)

}  // namespace q6::lookup
