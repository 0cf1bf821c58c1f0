// Conversion of floats to integers with a round mode.
#pragma once

#include <kro/convert.h>

#include "frame/overlap.h"
#include "image/convert/checks.h"
#include "image/map_large.h"
#include "kernels/row/convert.h"

namespace q6 {

// Large images are streamed with a kernel that need not be right for NaN and beyond int32_t, in bands, until it is not.
// Returns how many rows are done.
template <class To>
[[gnu::noinline]] int64_t streamRows(Rows<const float> src, Rows<To> dst, Size2DL size, int roundMode) {
    // Fewer than 16 rows give a band of 0, with which the loop below would not advance, so they
    // are left to the caller.
    const int64_t band = size.height / 16;
    if (band == 0 || !map::isWorthStreaming<map::DrivenOutBy::SourcesToo>(size, dst, src)) return 0;
    // Both sizes are in bytes, since the elements of the two images differ in width.
    const Size2DL written = {size.width * int64_t(sizeof(To)), size.height};
    const Size2DL read = {size.width * int64_t(sizeof(float)), size.height};
    if (overlap(rowsOf<uint8_t>(src), read, rowsOf<uint8_t>(dst), written)) return 0;  // nothing could be done again
    int64_t done = 0;
    withRounding(roundMode, [&](auto rounding) KRO_INLINE_LAMBDA {
        const auto quick = [](auto a) KRO_INLINE_LAMBDA {
            return saturate<To>(decltype(rounding)::round(a));
        };
        // The flag is sticky: one left from earlier work would make the first band look failed.
        clearInvalid();
        while (done < size.height) {
            const int64_t height = std::min(band, size.height - done);
            map::mapAhead<16 / sizeof(To), map::Way::Streamed>(quick, size.width, height, dst.from(0, done),
                                                               src.from(0, done));
            // A NaN or a value beyond int32_t raised the flag, so this band is not counted and the
            // caller converts it again. With 100 rows, bands have 6: a NaN in row 20 spoils the
            // band from 18 to 23, and 18 is returned.
            if (isInvalidRaised()) return;
            done += height;
        }
    });
    return done;
}

template <class To, Layout layout>
[[gnu::noinline]] void convert(Rows<const float> src, Rows<To> dst, Size2DL size, int roundMode) {
    withRounding(roundMode, [=](auto rounding) KRO_INLINE_LAMBDA {
        using Rounding = decltype(rounding);
        // Decided at compile time. In the other cases a NaN goes to roundTo as it is.
        constexpr bool makesNaNZero =
            std::is_same_v<To, uint16_t> && std::is_same_v<Rounding, HalvesAway> && !layout.keepsAlpha();
        const auto quick = [](auto a) KRO_INLINE_LAMBDA {
            return saturate<To>(Rounding::round(a));
        };
        const auto careful = [](auto a) KRO_INLINE_LAMBDA {
            if constexpr (makesNaNZero) a = withoutNaN(a);
            return roundTo<To, Rounding>(a);
        };
        // Rows are measured in elements, not pixels: 10 pixels of four channels are 40.
        const Size2DL elements = {size.width * layout.channels, size.height};
        mapFloatRows<16 / sizeof(To), layout>(quick, careful, elements, dst, src);
    });
}

template <class To, Layout layout>
StatusCode kroiConvert(const float* src, int srcStep, To* dst, int dstStep, Size2D size, int roundMode) {
    const StatusCode status = checkImages(src, srcStep, dst, dstStep, size);
    if (status != StatusOk) return status;
    const Rows<const float> from = {src, srcStep};
    const Rows<To> to = {dst, dstStep};
    const Size2DL elements = sharedSize<layout>(size);
    int64_t done = 0;
    // Streaming knows no layout and writes every element, so layouts that keep alpha must not take
    // it.
    if constexpr (!layout.keepsAlpha()) {
        if (map::isLarge<To>(elements)) [[unlikely]]
            done = streamRows(from, to, elements, roundMode);
        if (done == elements.height) return StatusOk;
    }
    // Starts at the first row that was not streamed, which is row 0 if none was.
    convert<To, shared<layout>>(from.from(0, done), to.from(0, done), {elements.width, elements.height - done},
                                roundMode);
    return StatusOk;
}

}  // namespace q6
