// Box filter of 32f images.
//
// Sums run on from pixel to pixel and from row to row, and each step rounds, so the order of all additions belongs to the
// result: it begins afresh with every piece of the region, and in one channel it differs with the mask's width.
#include "filters/box.h"

namespace q6 {
namespace {

using Four = Lanes<float, 4>;

// One pixel or four of them: what is written for one is written for both.
template <class Value> KRO_INLINE Value loadAs(const float* p) {
    if constexpr (std::is_same_v<Value, float>) return load(p);
    else return Value::load(p);
}
KRO_INLINE void storeAt(float* p, float value) { store(p, value); }
KRO_INLINE void storeAt(float* p, Four value) { value.store(p); }

// ---- Sums of a window's columns within one row of one channel. The row is read exactly as far as the windows reach.

// Widths of 3, 5 and 7 are summed afresh for every pixel.
template <int width> void directRowSums(const float* row, float* sums, int64_t pixels, bool lastRow) {
    const auto add = [&](auto like, int64_t x, bool last) KRO_INLINE_LAMBDA {
        const auto at = [&](int i) KRO_INLINE_LAMBDA { return loadAs<decltype(like)>(row + x + i); };
        decltype(like) sum;
        if constexpr (width == 3) {
            sum = last && lastRow ? (at(1) + at(2)) + at(0) : (at(0) + at(1)) + at(2);
        } else if constexpr (width == 5) {
            sum = last && pixels % 2 ? ((at(0) + at(1)) + (at(2) + at(3))) + at(4) : (at(0) + at(1)) + ((at(2) + at(3)) + at(4));
        } else {
            const auto first = x < 4 ? (at(0) + at(1)) + (at(2) + at(3)) : ((at(0) + at(1)) + at(2)) + at(3);
            sum = first + (last && lastRow && pixels % 2 ? at(4) + (at(5) + at(6)) : (at(4) + at(5)) + at(6));
        }
        storeAt(sums + x, sum);
    };
    int64_t x = 0;
    for (; x + 4 <= pixels; x += 4) add(Four(), x, false);
    for (; x < pixels; ++x) add(float(), x, width == 3 || x == pixels - 1);
}

// Other widths slide: every fourth pixel's sum of the window's whole fours of columns, to which the rest is added.
template <int rest, bool closing> struct Slide {
    template <class At> KRO_INLINE static auto four(At at, int64_t i) { return (at(i) + at(i + 1)) + (at(i + 2) + at(i + 3)); }

    // The rest of a window whose whole fours end before column `end`.
    template <class At> KRO_INLINE static auto ending(At at, int64_t end) {
        if constexpr (closing) return (at(end - 3) + at(end)) + (at(end - 2) + at(end - 1));
        else if constexpr (rest == 1) return at(end);
        else if constexpr (rest == 2) return at(end) + at(end + 1);
        else return (at(end) + at(end + 1)) + at(end + 2);
    }
    template <class At, class Value> KRO_INLINE static Value whole(At at, Value fours, int64_t end) {
        if constexpr (rest == 0) return fours;
        else if constexpr (rest == 3) return (fours + at(end + 2)) + (at(end) + at(end + 1));
        else return fours + ending(at, end);
    }
    // From the whole window of one pixel to the whole fours of the fourth pixel after it.
    template <class At, class Value> KRO_INLINE static Value next(At at, Value sum, int64_t x, int64_t end) {
        if constexpr (closing) return sum - four(at, x);
        else if constexpr (rest == 0) return (sum - four(at, x)) + four(at, end);
        else if constexpr (rest == 1) return (sum - four(at, x)) + ((at(end + 2) + at(end + 3)) + at(end + 1));
        else if constexpr (rest == 2) return (sum + (at(end + 2) + at(end + 3))) - four(at, x);
        else return (sum + at(end + 3)) - four(at, x);
    }
};

template <int rest, bool closing = false>
void slidingRowSums(const float* row, float* sums, int64_t pixels, int64_t width, bool lastRow) {
    using S = Slide<rest, closing>;
    const int64_t fours = width - rest, blocks = pixels / 4 * 4;
    const auto at = [=](int64_t i) KRO_INLINE_LAMBDA { return loadAs<Four>(row + i); };
    const auto oneAt = [=](int64_t i) KRO_INLINE_LAMBDA { return loadAs<float>(row + i); };

    Four partial = 0.0f;
    for (int64_t i = 0; i < fours - (closing ? 4 : 0); i += 4) partial = partial + S::four(at, i);
    if constexpr (closing) partial = partial + at(fours - 4);
    for (int64_t x = 0;; x += 4) {
        const Four sum = S::whole(at, partial, x + fours);
        sum.store(sums + x);
        if (x + 4 == blocks) break;
        partial = S::next(at, sum, x, x + fours);
    }
    for (int64_t x = blocks; x < pixels; ++x) {
        const int64_t end = x + fours;
        float one = S::next(oneAt, load(sums + x - 4), x - 4, end - 4);
        if constexpr (rest == 0 || closing) {
            one = S::whole(oneAt, one, end);
        } else {
            const float ending = S::ending(oneAt, end);
            if (x == blocks + 2) one = (one + ending) - ending;         // not the same: both steps round
            one = rest == 3 && lastRow && x == pixels - 1 && pixels % 2 ? S::whole(oneAt, one, end) : one + ending;
        }
        store(sums + x, one);
    }
}

// Small regions, and masks of one row or column.
void plainRowSums(const float* row, float* sums, int64_t pixels, int64_t width) {
    if (width == 1) {
        __builtin_memcpy(sums, row, size_t(pixels) * sizeof(float));
        return;
    }
    float sum = load(row);
    for (int64_t i = 1; i < width - 1; ++i) sum += load(row + i);
    for (int64_t x = 0; x < pixels; ++x) {
        sum += load(row + x + width - 1);
        store(sums + x, sum);
        sum -= load(row + x);
    }
}

void rowSums(const float* row, float* sums, Size2DL piece, Size2DL mask, bool lastRow) {
    if (piece.width < 5 || piece.height < 2 || mask.width < 2 || mask.height < 2) plainRowSums(row, sums, piece.width, mask.width);
    else if (mask.width == 3) directRowSums<3>(row, sums, piece.width, lastRow);
    else if (mask.width == 5) directRowSums<5>(row, sums, piece.width, lastRow);
    else if (mask.width == 7) directRowSums<7>(row, sums, piece.width, lastRow);
    else if (mask.width % 4 == 0) slidingRowSums<0>(row, sums, piece.width, mask.width, lastRow);
    else if (mask.width % 4 == 2) slidingRowSums<2>(row, sums, piece.width, mask.width, lastRow);
    else if (mask.width % 4 == 3) slidingRowSums<3>(row, sums, piece.width, mask.width, lastRow);
    else if (lastRow) slidingRowSums<1, true>(row, sums, piece.width, mask.width, lastRow);
    else slidingRowSums<1>(row, sums, piece.width, mask.width, lastRow);
}

// Calls use(like, x) for every pixel: four at a time with like a Four, then one at a time with a float.
template <class Use> KRO_INLINE void forPixels(int64_t pixels, Use use) {
    int64_t x = 0;
    for (; x + 4 <= pixels; x += 4) use(Four(), x);
    for (; x < pixels; ++x) use(float(), x);
}

// One channel. The sums of each row are formed once, when it comes into sight, and kept until it leaves; a running sum
// of them goes down every column. A row has been read before a result replaces it.
void filterOneChannel(Rows<const float> seen, Rows<float> to, Size2DL piece, Size2DL mask, float* room) {
    const float scale = 1.0f / (float(mask.width) * float(mask.height));
    float* const running = room;
    const auto sumsOf = [&](int64_t y) {        // rows that leave after the last result share a place
        return room + piece.width * (1 + (piece.height < mask.height ? std::min(y, piece.height - 1) : y % mask.height));
    };
    for (int64_t y = 0; y < piece.height + mask.height - 1; ++y) {
        float* const entering = sumsOf(y);
        rowSums(seen.row(y), entering, piece, mask, y == piece.height + mask.height - 2);
        const int64_t result = y - (mask.height - 1);
        float* const out = to.row(result);
        const float* const leaving = sumsOf(std::max<int64_t>(result, 0));
        if (mask.height == 1) {
            forPixels(piece.width, [=](auto like, int64_t x) KRO_INLINE_LAMBDA {
                storeAt(out + x, loadAs<decltype(like)>(entering + x) * scale);
            });
        } else if (y == 0) {
            __builtin_memcpy(running, entering, size_t(piece.width) * sizeof(float));
        } else if (result < 0) {
            forPixels(piece.width, [=](auto like, int64_t x) KRO_INLINE_LAMBDA {
                using Value = decltype(like);
                storeAt(running + x, loadAs<Value>(running + x) + loadAs<Value>(entering + x));
            });
        } else {
            forPixels(piece.width, [=](auto like, int64_t x) KRO_INLINE_LAMBDA {
                using Value = decltype(like);
                const Value sum = loadAs<Value>(running + x) + loadAs<Value>(entering + x);
                storeAt(running + x, sum - loadAs<Value>(leaving + x));
                storeAt(out + x, sum * scale);
            });
        }
    }
}

// Several channels, by column sums and sliding sums.
template <Layout layout>
void filterChannels(Rows<const float> seen, Size2DL piece, Size2DL mask, ResultRows<float, layout> results, float* room) {
    constexpr int channels = layout.channels;
    const float scale = 1.0f / float(mask.width * mask.height);
    const SeenRows<float> rows = {seen, piece.height + mask.height - 1, 0, (piece.width + mask.width - 1) * channels, 0};
    ColumnSums<float, float> columns(rows, channels, mask.height, room);
    for (int64_t y = 0; y < piece.height; ++y) {
        if (y) columns.moveDown();
        const auto to = results.row(y);
        slideAlong<float, channels>(columns.first(), mask.width, piece.width, [&](const float* sums, int64_t first, int64_t length) {
            mapRow<4>([=](auto sum) KRO_INLINE_LAMBDA { return sum * scale; }, length, advanced(to, first), sums);
        });
    }
    results.finish(piece.height);
}

}  // namespace

template <class T, Layout layout> void boxFilter(const BoxCall<T>& call) {
    constexpr int channels = layout.channels;
    using P = Pixel<float, channels>;
    const Size2DL region = call.region, mask = call.mask;
    const Reach reach = reachOf(mask);
    Pieces pieces = cutRegion(region, mask, call.border, {.bandOnEverySide = true, .deepMirrorBand = true}, 0);
    const bool inPlace = call.inPlace() && !pieces.areWholeCopy();
    Rows<const float> src = inPlace ? Rows<const float>(call.dst) : call.src;
    Rows<float> dst = call.dst;
    if (channels == 1) {
        if (mask.width == 1 && mask.height == 1) {      // a copy, bit for bit
            for (int64_t y = 0; y < region.height; ++y) __builtin_memmove(dst.row(y), src.row(y), size_t(region.width) * sizeof(float));
            return;
        }
        src.step -= src.step % 4;                       // one channel steps by whole elements
        dst.step -= dst.step % 4;
    }

    // The work buffer: sums, results that wait for later windows, bands that wait for the interior, and a strip.
    Piece& interior = pieces.pieces[pieces.count - 1];
    const bool bandsWait = inPlace && pieces.count > 1;
    float* const sums = (float*)call.buffer;
    float* const held = sums + (channels == 1 ? region.width * (1 + std::min(mask.height, region.height))
                                              : (region.width + mask.width - 1) * channels + 4);
    P* const bands = (P*)(held + (inPlace && channels > 1 ? (reach.top + 1) * region.width * channels : 0));
    P* const strip = bands + (bandsWait ? region.width * region.height - interior.width * interior.height : 0);
    if (bandsWait) {                                    // here the interior goes on below a band that is deeper than usual
        interior.width = region.width - mask.width + 1;
        interior.height = region.height - mask.height + 1;
    }

    P value = {};
    if (call.border.kind == BorderConstant)
        for (int c = 0; c < layout.written; ++c) value.value[c] = load(call.value + c);
    ExtendedImage<P> image({(const P*)src.first, src.step}, region, mask, call.border, &value);
    Results<P> results({(P*)dst.first, dst.step}, bandsWait ? bands : nullptr);
    for (const Piece& piece : pieces) {
        const Size2DL size = {piece.width, piece.height};
        const Rows<const P> around = image.around(piece, strip).from(-reach.left, -reach.top);
        const Rows<P> home = results.of(piece);
        const Rows<const float> seen = {(const float*)around.first, around.step};
        const Rows<float> to = {(float*)home.first, home.step};
        if constexpr (channels == 1) filterOneChannel(seen, to, size, mask, sums);
        else filterChannels<layout>(seen, size, mask, {to, size.width, inPlace && piece.place == Place::interior ? reach.top + 1 : 0, held}, sums);
    }
    results.moveBandsHome();
}

template void boxFilter<float, C1>(const BoxCall<float>&);
template void boxFilter<float, C3>(const BoxCall<float>&);
template void boxFilter<float, C4>(const BoxCall<float>&);
template void boxFilter<float, AC4>(const BoxCall<float>&);

}  // namespace q6
