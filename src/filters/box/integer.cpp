// Box filter of 8u, 16u and 16s images.
//
// Integer sums are exact, so a result does not depend on where sums begin: the whole region is filtered in one go, with
// borders made of column sums.
#include "filters/box/box.h"
#include "frame/rounding.h"
#include "kernels/row/quotient.h"

namespace q6 {
namespace {

enum class Halves { toEven, up };

// The mean of a window from its sum.
template <class T, Halves halves> struct Mean {
    static constexpr bool shifted = halves == Halves::up && std::is_signed_v<T>;  // rounded up as unsigned values
    float scale, offset;

    Mean(float scale, float area) : scale(scale), offset(shifted ? 32768 * area : 0) {}

    template <int N> KRO_INLINE Lanes<int32_t, N> whole(Lanes<float, N> sum) const {
        if constexpr (halves == Halves::toEven) return roundToInt(sum * scale);
        else if constexpr (shifted) return truncateToInt((sum + offset) * scale + 0.5f) - 32768;
        else return truncateToInt(sum * scale + 0.5f);
    }
    template <int N> KRO_INLINE Lanes<T, N> operator()(Lanes<float, N> sum) const { return saturate<T>(whole(sum)); }
    template <int N> KRO_INLINE Lanes<T, N> operator()(Lanes<uint16_t, N> sum) const { return (*this)(toFloat(sum)); }
    template <int N> KRO_INLINE Lanes<T, N> operator()(Lanes<uint32_t, N> sum) const {
        return (*this)(toFloat(bitsAs<int32_t>(sum)));
    }
};

// The same for 8-bit images and an odd number of pixels, which knows no halves: a division by multiplication.
class OddMean {
public:
    explicit OddMean(int64_t area) : area(area), quotient(int(area)) {}  // from 2 on

    // True for most odd areas up to 255, those of all squares among them.
    bool isExact() const { return area % 2 && quotient.isExactUpTo(255 * area + area / 2); }
    template <int N> KRO_INLINE Lanes<uint8_t, N> operator()(Lanes<uint16_t, N> sum) const {
        return saturate<uint8_t>(bitsAs<int16_t>(quotient(sum + uint16_t(area / 2))));
    }

private:
    int64_t area;
    ShortQuotient quotient;
};

template <class T, class Total, class Mean, class To>
[[gnu::noinline]] void means(const Total* sums, int64_t length, To to, Mean mean) {
    mapRow<16 / sizeof(T)>(mean, length, to, sums);
}

// Sliding windows over one channel of bytes, sixteen at a time. Neighbours are added as they are widened, so half as
// many sums are left to add up along the row, and the means of every other pixel meet again in 16 bits.
template <class Mean>
[[gnu::noinline]] void slidingByteMeans(const uint16_t* columns, int64_t maskWidth, int64_t pixels, uint8_t* to,
                                        Mean mean) {
    const auto at = [=](int64_t x) KRO_INLINE_LAMBDA {
        return Lanes<uint16_t, 16>::load(columns + x);
    };
    int32_t first = 0;
    for (int64_t x = -1; x < maskWidth - 1; ++x) first += load(columns + x);
    RunningTotals<int32_t, 8> windows = {first};
    for (int64_t x = 0; x < pixels; x += 16) {
        const auto change = bitsAs<int16_t>(at(x + maskWidth - 1) - at(x - 1));
        const auto odd = windows.after(multiplyAddPairs(change, Lanes<int16_t, 16>(int16_t(1))));
        const auto even = odd - (bitsAs<int32_t>(change) >> 16);
        const auto both = mean.whole(toFloat(even)) | mean.whole(toFloat(odd)) << 16;
        const auto means = saturate<uint8_t>(bitsAs<int16_t>(both));
        if (pixels - x >= 16) means.store(to + x);
        else copyShort(to + x, &means, pixels - x);
    }
}

template <class T, Layout layout> class IntegerBox {
    static constexpr int channels = layout.channels;
    static constexpr bool up = sizeof(T) == 1 ? channels == 3 : channels > (std::is_signed_v<T> ? 3 : 1);
    static constexpr Halves usual = up ? Halves::up : Halves::toEven;

public:
    explicit IntegerBox(const BoxCall<T>& call)
        : call(call), area(call.mask.width * call.mask.height), scale(1 / float(area)) {
        // 16-bit masks of 3 x 3 and 5 x 5 do not let the caller's rounding mode into their reciprocal.
        constexpr float ninth = 1.0f / 9, twentyFifth = 1.0f / 25;
        if (sizeof(T) == 2 && channels == 1 && side() == 3) scale = ninth;
        if (sizeof(T) == 2 && channels == 1 && side() == 5) scale = twentyFifth;
    }

    // Columns and windows are summed in the narrowest integers that hold them.
    void run() const {
        if constexpr (sizeof(T) == 1) {
            if (area <= mostBytesIn16Bits) return rows<uint16_t, uint16_t>();
            if (area <= mostIn32Bits<T> && call.mask.height <= highestMaskForWordSums)
                return rows<uint16_t, uint32_t>();
        }
        if (area <= mostIn32Bits<T>) rows<uint32_t, uint32_t>();
        else if (call.mask.height <= mostIn32Bits<T>) rows<uint32_t, int64_t>();
        else rows<int64_t, int64_t>();
    }

private:
    // 0 unless the mask is a square.
    int64_t side() const { return call.mask.width == call.mask.height ? call.mask.width : 0; }

    // Row y from the sums of the columns that its windows see. Halves go up within the rectangle `up`.
    template <class Total, class Sum, class To>
    void filterRow(const Sum* columns, int64_t y, const Rect2DL& up, To to) const {
        const int64_t width = call.region.width;
        if constexpr (sizeof(T) == 1 && channels == 1) {
            if (y >= up.y && y < up.y + up.height) {
                const int64_t right = up.x + up.width;
                filterPixels<Total>(columns, up.x, to);
                slide<Total>(columns + up.x, up.width, to + up.x, Mean<T, Halves::up>(scale, float(area)));
                return filterPixels<Total>(columns + right, width - right, to + right);
            }
        }
        filterPixels<Total>(columns, width, to);
    }

    template <class Total, class Sum, class To> void filterPixels(const Sum* columns, int64_t pixels, To to) const {
        const int64_t length = pixels * channels;
        const Mean<T, usual> mean(scale, float(area));
        if constexpr (std::is_same_v<Total, uint16_t>) {
            if (divides) {
                if (call.mask.width == 3) return finishNarrow<3>(columns, channels, length, to, oddMean);
                if (call.mask.width == 5) return finishNarrow<5>(columns, channels, length, to, oddMean);
                if (call.mask.width == 7) return finishNarrow<7>(columns, channels, length, to, oddMean);
                return slide<Total>(columns, pixels, to, oddMean);
            }
        } else if constexpr (sizeof(T) == 2 && std::is_same_v<Total, uint32_t>) {
            if (call.mask.width == 3) return finishNarrow<3>(columns, channels, length, to, mean);
            if (call.mask.width == 5) return finishNarrow<5>(columns, channels, length, to, mean);
        }
        slide<Total>(columns, pixels, to, mean);
    }

    template <class Total, class Sum, class To, class Mean>
    void slide(const Sum* columns, int64_t pixels, To to, Mean mean) const {
        if constexpr (channels == 1 && std::is_same_v<Sum, uint16_t> && std::is_same_v<Total, uint32_t>)
            return slidingByteMeans(columns, call.mask.width, pixels, to, mean);
        const auto finish = [&](const auto* sums, int64_t first, int64_t length) {
            means<T>(sums, length, advanced(to, first), mean);
        };
        slideOverColumns<Total, channels>(columns, call.mask, pixels, finish);
    }

    // 8u images of one channel, filtered in place, round halves up where masks stay within a region that is not small.
    Rect2DL halvesUpInPlace() const {
        const Size2DL region = call.region, mask = call.mask;
        if (sizeof(T) > 1 || channels > 1 || !call.inPlace() || (divides && toNearest)) return {};  // no halves
        if (call.border.everySideReadable()) return {0, 0, region.width, region.height};
        if (region.width < 2 * mask.width || region.height < 2 * mask.height) return {};
        return cutRegion(region, mask, call.border, boxCut, 0).end()[-1];
    }

    template <class Sum, class Total> void rows() const {
        const Size2DL region = call.region, mask = call.mask;
        const Pixel<T, channels> constant = constantOf<channels>(call.border, call.value, layout);

        // The work buffer: column sums, a row of constants, and results that wait for later windows.
        const bool inPlace = call.inPlace(), whole = call.readWhole();
        Cursor buffer = call.buffer;
        Sum* const sums = buffer.take<Sum>(ColumnSums<T, Sum>::roomFor((region.width + mask.width - 1) * channels));
        const Rows<const T> src = inPlace && !whole ? Rows<const T>(call.dst) : call.src;
        const int64_t held = !inPlace ? 0 : whole ? region.height : reachOf(mask).top + 1;
        const SeenRows<T> seen = seenWithBorder(src, channels, region, mask, call.border, constant.value, buffer);
        ResultRows<T, layout> results(call.dst, region.width, held, buffer.take<T>(held * region.width * channels));
        ColumnSums<T, Sum> windows(seen, channels, mask.height, sums);
        const Rect2DL up = halvesUpInPlace();
        for (int64_t y = 0; y < region.height; ++y) {
            if (y) windows.moveDown();
            filterRow<Total>(windows.first(), y, up, results.row(y));
        }
        results.finish(region.height);
    }

    const BoxCall<T>& call;
    const int64_t area;
    float scale;
    // Division gives what the general mean gives when it rounds to nearest. In one channel, small squares divide in any
    // mode, except where halves go up.
    const OddMean oddMean{std::clamp<int64_t>(area, 2, 256)};
    const bool toNearest = roundsToNearest();
    const bool always = channels == 1 && (side() == 3 || side() == 5 || side() == 7);
    const bool divides = oddMean.isExact() && (always || toNearest);
};

}  // namespace

template <class T, Layout layout> void boxFilter(const BoxCall<T>& call) { IntegerBox<T, layout>(call).run(); }

template void boxFilter<uint8_t, C1>(const BoxCall<uint8_t>&);
template void boxFilter<uint8_t, C3>(const BoxCall<uint8_t>&);
template void boxFilter<uint8_t, C4>(const BoxCall<uint8_t>&);
template void boxFilter<uint8_t, AC4>(const BoxCall<uint8_t>&);
template void boxFilter<uint16_t, C1>(const BoxCall<uint16_t>&);
template void boxFilter<uint16_t, C3>(const BoxCall<uint16_t>&);
template void boxFilter<uint16_t, C4>(const BoxCall<uint16_t>&);
template void boxFilter<uint16_t, AC4>(const BoxCall<uint16_t>&);
template void boxFilter<int16_t, C1>(const BoxCall<int16_t>&);
template void boxFilter<int16_t, C3>(const BoxCall<int16_t>&);
template void boxFilter<int16_t, C4>(const BoxCall<int16_t>&);
template void boxFilter<int16_t, AC4>(const BoxCall<int16_t>&);

}  // namespace q6
