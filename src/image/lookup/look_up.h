// Every sample replaced by an entry of its channel's table, as full maps, palettes and functions of bytes do.
//
//     lookUp<C3>(size, dst, src, {red, green, blue}, WholeSample());
#pragma once

#include <array>

#include "frame/image.h"
#include "simd/gather.h"
#include "simd/lanes.h"

namespace q6::lookup {

// What of a sample is the index. Tables of signed samples are given by their entry for 0.
struct WholeSample {
    template <class T> KRO_INLINE int64_t operator()(T sample) const { return sample; }
};
struct LowBits {
    uint32_t mask;
    KRO_INLINE int64_t operator()(uint32_t sample) const { return sample & mask; }
};

template <class Entry> using ChannelTables = std::array<const Entry*, 4>;

// An entry of three bytes, and a fourth that is 0.
KRO_INLINE uint32_t paddedEntry(const Pixel<uint8_t, 3>* entry) {
    const auto* const bytes = (const uint8_t*)entry;
    return load((const uint16_t*)bytes) | uint32_t(bytes[2]) << 16;
}

// The alpha of AC4 is neither read nor written. Source and destination may be the same. Size is Size2D or Size2DL.
template <Layout layout, class Size, class Entry, class Sample, class Index>
void lookUp(Size size, Rows<Entry> dst, Rows<const Sample> src, ChannelTables<Entry> tables, Index indexOf) {
    const auto row = [=](int64_t length, Entry* to, const Sample* from) KRO_INLINE_LAMBDA {
        const auto entry = [=](int64_t i, int channel) KRO_INLINE_LAMBDA {
            return load(tables[channel] + indexOf(load(from + i)));
        };
        int64_t i = 0;
        if constexpr (std::is_integral_v<Entry> && !layout.keepsAlpha()) {
            constexpr int perRegister = 16 / sizeof(Entry), step = layout.channels == 3 ? 3 * perRegister : 16;
            for (; i + step <= length; i += step) {
#pragma GCC unroll 4
                for (int first = 0; first < step; first += perRegister) {
                    const auto at = [&](int lane) KRO_INLINE_LAMBDA {
                        return entry(i + first + lane, (first + lane) % layout.channels);
                    };
                    inserted<Entry>(at).store(to + i + first);
                }
            }
        }
        if constexpr (sizeof(Entry) == 3) {  // in one store, with a fourth byte that the next pixel replaces
#pragma GCC unroll 4
            for (; i + 1 < length; ++i) store((uint32_t*)(to + i), paddedEntry(tables[0] + indexOf(load(from + i))));
        }
#pragma GCC unroll 2
        for (; i < length; i += layout.channels) {
#pragma GCC unroll 4
            for (int c = 0; c < layout.written; ++c) store(to + i + c, entry(i + c, c));
        }
    };
    forEachRow({int64_t(size.width) * layout.channels, size.height}, row, dst, src);
}

}  // namespace q6::lookup
