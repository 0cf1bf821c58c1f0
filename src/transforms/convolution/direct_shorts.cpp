// Direct convolution of 16s. Pairs of products are exact and their sums are floats, so that the order shows.
#include "transforms/convolution/direct_integers.h"

namespace q6::convolution {
namespace {

using Call = Convolution<int16_t>;
using Floats = Lanes<float, 4>;

// Rounds to nearest in every mode.
void storeNearest(int16_t* dst, float* sums, int64_t count, float scale) {
    mapRow<4>([=](auto sum) KRO_INLINE_LAMBDA { return sum * scale; }, count, sums, (const float*)sums);
    krosConvert((const float*)sums, dst, count);
}

template <int channels> void full(const Call& call) {
    float* const sums = call.sums<float>(channels);
    const int64_t count = call.plan.dst.width * channels;
    const bool isTapByTap = call.src.size.width < 4;
    for (int64_t y = 0; y < call.plan.dst.height; ++y) {
        sumFullRow<channels>(sums, call, y, isTapByTap ? 1 : 4);
        if (isTapByTap) storeNearest(call.dst.row(y), sums, count, call.scale);
        else storeScaled(call.dst.row(y), sums, count, call.scale);
    }
}

// ---- Valid, one channel: few results, so the lanes run along the window.

class WindowSum {
public:
    // Long windows begin with single products up to a 16-byte boundary of the source.
    static float of(const int16_t* src, Taps<int16_t> taps) {
        WindowSum window(src, taps.first);
        const bool hasLead = taps.count >= 16 && uintptr_t(src) % 2 == 0;
        const int lead = hasLead ? int(-uintptr_t(src) % 16 / 2) : 0;
        for (int i = 0; i < lead; ++i) window.add<1>();
        for (int64_t eights = (taps.count / 16 - (lead > 0)) * 2; eights > 0; --eights) window.add<8>();
        if (lead > 0) window.addTail(16 - lead);
        window.addTail(int(taps.count % 16));
        return (window.sums.get(0) + window.sums.get(2)) + (window.sums.get(1) + window.sums.get(3));
    }

private:
    WindowSum(const int16_t* src, const int16_t* tap) : src(src), tap(tap) {}

    template <int count> KRO_INLINE void add() {
        Lanes<int16_t, 8> taps = int16_t(0);
        if constexpr (count == 8) taps = eightReversed(tap);
        else
            for (int i = 0; i < count; ++i) taps.set(i, load(tap - i));
        sums = sums + toFloat(withoutWrap(multiplyAddPairs(loadWidened<int16_t, 8, count>(src), taps)));
        src += count;
        tap -= count;
    }
    KRO_INLINE void addTail(int count) {
        if (count & 8) add<8>();
        if (count & 4) add<4>();
        if (count & 2) add<2>();
        if (count & 1) add<1>();
    }

    const int16_t *src, *tap;
    Floats sums = 0.0f;
};

void validOfOne(const Call& call) {
    float* const sums = call.sums<float>(1);
    for (int64_t y = 0; y < call.plan.dst.height; ++y) {
        sumValidRow<1>(sums, call, y, [](float* to, int64_t width, const int16_t* src, Taps<int16_t> taps) {
            for (int64_t x = 0; x < width; ++x) to[x] += WindowSum::of(src + x, taps);
        });
        storeNearest(call.dst.row(y), sums, call.plan.dst.width, call.scale);
    }
}

// ---- Valid, three and four channels

// Narrow rows of three channels sum each kernel row apart: its fours in pairs, the rest tap by tap.
template <int channels> void addRow(float* sums, int64_t width, const int16_t* src, Taps<int16_t> taps) {
    if (channels == 4 || !isNarrow(width, taps.count)) return addWindowPairs<channels>(sums, width, src, taps);
    float row[channels * shortestWideRow] = {};
    const int64_t fours = taps.count / 4 * 4;
    addWindowPairs<channels>(row, width, src, taps.part(0, fours));
    if (fours < taps.count) addWindowPairs<channels>(row, width, src + fours * channels, taps.part(fours, 3), 1);
    for (int64_t i = 0; i < width * channels; ++i) sums[i] += row[i];
}

// The last source row is special. Four channels add it first; three take its last pixel as a row of its own.
template <int channels> void sumLastRow(float* sums, const Call& call) {
    const int64_t width = call.plan.dst.width, y = call.plan.dst.height - 1, height = call.kernel.size.height;
    const int16_t* const lastSource = call.src.rows.row(y + height - 1);
    const Taps<int16_t> lastTaps = reversedTaps<channels>(call.kernel, 0);
    clear(sums, width * channels);
    if (channels == 4) addRow<channels>(sums, width, lastSource, lastTaps);
    for (int64_t j = 0; j < height - 1; ++j)
        addRow<channels>(sums, width, call.src.rows.row(y + j), reversedTaps<channels>(call.kernel, height - 1 - j));
    if (channels == 3) {
        const int64_t last = (width - 1) * channels;
        addRow<channels>(sums, width - 1, lastSource, lastTaps);
        addRow<channels>(sums + last, 1, lastSource + last, lastTaps);
    }
}

template <int channels> void valid(const Call& call) {
    float* const sums = call.sums<float>(channels);
    for (int64_t y = 0; y < call.plan.dst.height; ++y) {
        if (y < call.plan.dst.height - 1) sumValidRow<channels>(sums, call, y, addRow<channels>);
        else sumLastRow<channels>(sums, call);
        storeScaled(call.dst.row(y), sums, call.plan.dst.width * channels, call.scale);
    }
}

}  // namespace

template <int channels> void convolveDirectly(const Call& call) {
    const bool isFull = call.plan.path == ConvPathFullDirect;
    if constexpr (channels == 1)
        if (!isFull) return validOfOne(call);  // whose rows of taps are summed apart
    if (convolveInParts<channels>(call)) return;
    if (isFull) return full<channels>(call);
    if constexpr (channels > 1) valid<channels>(call);
}
template void convolveDirectly<1>(const Call&);
template void convolveDirectly<3>(const Call&);
template void convolveDirectly<4>(const Call&);

}  // namespace q6::convolution
