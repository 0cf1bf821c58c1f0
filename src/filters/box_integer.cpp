// Box filter of 8u, 16u and 16s images.
//
// Integer sums are exact, so a result does not depend on where sums begin: the whole region is filtered in one go, with
// borders made of column sums. Masks whose sums could outgrow 32-bit integers, or in 8u the single precision that all
// means are formed in, use float sums, which drift a little.
#include "filters/box.h"
#include "frame/rounding.h"

namespace q6 {
namespace {

enum class Halves { toEven, up };

// Means from window sums.
template <class T, Halves halves, class To>
[[gnu::noinline]] void means(const float* sums, int64_t length, To to, float scale, float area) {
    constexpr bool shifted = halves == Halves::up && std::is_signed_v<T>;   // rounded up as unsigned values
    // Truncation goes towards zero, so adding 0.5 rounds negative means wrongly. An extra 32768
    // for each pixel of the mask makes the total non-negative first. A total of -11 over 4 pixels
    // is -2.75: (-11 + 131072) * 0.25 + 0.5 = 32765.75 is cut to 32765, which less 32768 is -3;
    // without the offset, -2.25 would be cut to -2.
    const float offset = shifted ? 32768 * area : 0;
    mapRow<16 / sizeof(T)>([=](auto sum) KRO_INLINE_LAMBDA {
        if constexpr (halves == Halves::toEven) return saturate<T>(roundToInt(sum * scale));
        else if constexpr (shifted) return saturate<T>(truncateToInt((sum + offset) * scale + 0.5f) - 32768);
        else return saturate<T>(truncateToInt(sum * scale + 0.5f));
    }, length, to, sums);
}

// Means of the 8-bit masks 3 x 3, 5 x 5 and 7 x 7 straight from the column sums: the nearest integer, without halves.
template <int side, class To>
[[gnu::noinline]] void squareMeans(const uint16_t* columns, int64_t distance, int64_t length, To to) {
    // The shift keeps more digits of the reciprocals of 25 and 49, 41944 and 42800, within 16
    // bits; that of 9 is 7282. Half the area, added first, turns rounding down into rounding to
    // nearest: in 3 x 3, a sum of 13 gives 17 * 7282 >> 16 = 1 and 14 gives 18 * 7282 >> 16 = 2.
    // Even the largest sum, 49 * 255 + 24 = 12519, fits in uint16_t.
    constexpr int area = side * side, shift = side == 3 ? 0 : side == 5 ? 4 : 5;
    const Lanes<uint16_t, 16> reciprocal = uint16_t(((65536 << shift) + area - 1) / area);  // exact for every sum
    const auto mean = [=](auto... columns) KRO_INLINE_LAMBDA {
        return saturate<uint8_t>(bitsAs<int16_t>(multiplyHigh((columns + ...) + uint16_t(area / 2), reciprocal) >> shift));
    };
    // Columns of one channel lie `distance` elements apart, so a single pass serves all channels,
    // and length counts elements, not pixels.
    const auto column = [&](int i) { return columns + i * distance; };
    if constexpr (side == 3) mapRow<16>(mean, length, to, column(0), column(1), column(2));
    else if constexpr (side == 5) mapRow<16>(mean, length, to, column(0), column(1), column(2), column(3), column(4));
    else mapRow<16>(mean, length, to, column(0), column(1), column(2), column(3), column(4), column(5), column(6));
}

template <class T, Layout layout> class IntegerBox {
    static constexpr int channels = layout.channels;
    // The direction of halves belongs to the result: with three channels a mean of 2.5 gives 3 in
    // 16u, but 2 in 16s.
    static constexpr Halves usual = sizeof(T) == 1 ? (channels == 3 ? Halves::up : Halves::toEven)
                                    : channels == 1 || (channels == 3 && std::is_signed_v<T>) ? Halves::toEven : Halves::up;

public:
    explicit IntegerBox(const BoxCall<T>& call) : call(call), area(call.mask.width * call.mask.height), scale(1 / float(area)) {
        // 16-bit masks of 3 x 3 and 5 x 5 do not let the caller's rounding mode into their reciprocal.
        constexpr float ninth = 1.0f / 9, twentyFifth = 1.0f / 25;
        if (sizeof(T) == 2 && channels == 1 && side() == 3) scale = ninth;
        if (sizeof(T) == 2 && channels == 1 && side() == 5) scale = twentyFifth;
    }

    void run() const {
        if constexpr (sizeof(T) == 1) {
            // 65793 * 255 = 16777215, and float holds every integer up to 2^24 exactly; 257 * 255
            // = 65535 just fills uint16_t. A column of 128 rows sums to at most 32640.
            if (area > 65793 || call.mask.height > 128) rows<float, float>();
            else if (area > 257) rows<uint16_t, uint32_t>();
            else rows<uint16_t, uint16_t>();
        } else {
            // 32768 * 65535 = 2147450880 is still below 2^31, so totals of both pixel types fit
            // when their 32 bits are read as signed.
            if (area > 32768) rows<float, float>();
            else rows<uint32_t, uint32_t>();
        }
    }

private:
    // 0 unless the mask is a square.
    int64_t side() const { return call.mask.width == call.mask.height ? call.mask.width : 0; }

    // The window totals arrive as floats, in runs that start at `first` within the row, and each
    // run is turned into means at the same offset of the result.
    template <class Total, Halves halves, class Sum, class To> void slide(const Sum* columns, int64_t pixels, To to) const {
        slideAlong<Total, channels>(columns, call.mask.width, pixels, [&](const float* sums, int64_t first, int64_t length) {
            means<T, halves>(sums, length, advanced(to, first), scale, float(area));
        });
    }

    // 8u images of one channel, filtered in place, round halves up wherever no border is made.
    Rect2DL halvesUpInPlace() const {
        // An empty rectangle has no rows, so rows() then finds no row to treat differently.
        if (sizeof(T) > 1 || channels > 1 || !call.inPlace()) return {};
        const Size2DL region = call.region, mask = call.mask;
        if (call.border.everySideReadable()) return {0, 0, region.width, region.height};
        if (region.width < 2 * mask.width || region.height < 2 * mask.height) return {};
        // The interior is the last piece. A region of at least twice the mask is never copied
        // whole and always keeps an interior, so the last piece cannot be a band.
        return cutRegion(region, mask, call.border, {.bandOnEverySide = true, .deepMirrorBand = true}, 0).end()[-1];
    }

    // Goes down the region with one sum per column over the mask's height, and forms each result
    // row from these sums alone. Sum holds a column, Total a whole window.
    template <class Sum, class Total> void rows() const {
        const Reach reach = reachOf(call.mask);
        const Border border = call.border;
        const int64_t left = border.left ? reach.left : 0, right = border.right ? reach.right : 0;      // readable
        const int64_t top = border.top ? reach.top : 0, bottom = border.bottom ? reach.bottom : 0;
        const int64_t elements = (left + call.region.width + right) * channels;
        const int64_t columns = (call.region.width + call.mask.width - 1) * channels;

        Sum* const sums = (Sum*)call.buffer;
        // The work buffer holds the column sums, a gap of 16 bytes, the constant row if there is
        // one, and then the results that wait.
        T* const constantRow = (T*)(call.buffer + 16 + columns * int64_t(sizeof(Sum)));
        T* waiting = constantRow;
        if (border.kind == BorderConstant && (top < reach.top || bottom < reach.bottom)) {
            // Where alpha is kept, its place gets 0 and the call's fourth value is not read.
            for (int64_t i = 0; i < elements; ++i) store(constantRow + i, layout.keepsAlpha() && i % 4 == 3 ? T(0) : load(call.value + i % channels));
            waiting += elements;
        }

        const bool whole = call.readWhole(), inPlace = call.inPlace();
        const Rows<const T> src = inPlace && !whole ? Rows<const T>(call.dst) : call.src;
        const SeenRows<T> seen = {src.from(-left * channels, -top), top + call.region.height + bottom, (reach.left - left) * channels,
                                  elements, (reach.right - right) * channels, reach.top - top, border.kind, call.value, constantRow};
        // In place, row y is still the top row of the window of row y + reach.top, so reach.top +
        // 1 results are held back before they may replace pixels. If the source is read whole, all
        // rows wait until finish().
        ResultRows<T, layout> results(call.dst, call.region.width, !inPlace ? 0 : whole ? call.region.height : reach.top + 1, waiting);
        ColumnSums<T, Sum> windows(seen, channels, call.mask.height, sums);

        // squareMeans rounds to nearest whatever the caller's rounding mode is, while float
        // arithmetic obeys it. Under another mode the integer path is therefore left to one
        // channel that is not filtered in place.
        const bool toNearest = (channels == 1 && !inPlace) || (_mm_getcsr() & _MM_ROUND_MASK) == _MM_ROUND_NEAREST;
        const int64_t square = toNearest && std::is_same_v<Total, uint16_t> ? side() : 0;
        const Rect2DL up = halvesUpInPlace();
        for (int64_t y = 0; y < call.region.height; ++y) {
            // The sums start out at the first row's window, so the step down comes before every
            // row but the first.
            if (y) windows.moveDown();
            const Sum* const columns = windows.first();
            const auto to = results.row(y);
            if constexpr (std::is_same_v<Total, uint16_t>) {
                const int64_t length = call.region.width * channels;
                // An odd area yields no halves, so these rows need not ask whether they lie in
                // `up`.
                if (square == 3) { squareMeans<3>(columns, channels, length, to); continue; }
                if (square == 5) { squareMeans<5>(columns, channels, length, to); continue; }
                if (square == 7) { squareMeans<7>(columns, channels, length, to); continue; }
            }
            if constexpr (sizeof(T) == 1 && channels == 1) {
                if (y >= up.y && y < up.y + up.height) {
                    const int64_t right = up.x + up.width;
                    // The window of pixel x begins at columns + x, so each part can start its own
                    // sliding sum. With a region 10 wide and one border pixel on either side the
                    // parts are 1, 8 and 1 pixels; the outer two may be empty.
                    slide<Total, Halves::toEven>(columns, up.x, to);
                    slide<Total, Halves::up>(columns + up.x, up.width, to + up.x);
                    slide<Total, Halves::toEven>(columns + right, call.region.width - right, to + right);
                    continue;
                }
            }
            slide<Total, usual>(columns, call.region.width, to);
        }
        results.finish(call.region.height);
    }

    const BoxCall<T>& call;
    // Must stay declared before scale, whose initializer reads it.
    const int64_t area;
    float scale;
};

}  // namespace

template <class T, Layout layout> void boxFilter(const BoxCall<T>& call) { IntegerBox<T, layout>(call).run(); }

// The template's body is visible only here, so each pair of type and layout that callers use needs
// its line.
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
