// Passes over rows of floats.
#include <array>
#include <utility>

#include "filters/linear/groups.h"
#include "frame/rounding.h"
#include "simd/array_of.h"
#include "transforms/convolution/passes.h"

namespace q6::convolution {
namespace {

using Floats = Lanes<float, 4>;

// ---- The orders of additions. d is the sum so far and t are the products of the pass.

template <class V, size_t n> using Terms = std::array<V, n>;

// d and the first `count` terms, as the linear filter adds them for three channels.
template <int count, class V, size_t n> KRO_INLINE V plusTerms(V d, const Terms<V, n>& t) {
    return addGroup<3, count>(d, [&](int i) KRO_INLINE_LAMBDA { return t[i]; });
}

// More than five terms are added in two steps, the first four in one and the others in the other, so that a sum can
// begin before the last one has ended.
struct SpreadOrder {
    template <class V, size_t n> KRO_INLINE static V begun(V d, const Terms<V, n>& t) {
        if constexpr (n == 5) return d + t[4];
        else if constexpr (n == 6) return d + (t[4] + t[5]);
        else if constexpr (n == 7) return d + ((t[4] + t[5]) + t[6]);
        else if constexpr (n == 8) return d + ((t[4] + t[5]) + (t[6] + t[7]));
        else return d;
    }
    template <class V, size_t n> KRO_INLINE static V ended(V d, const Terms<V, n>& t) {
        return plusTerms<std::min<int>(n, 4)>(d, t);
    }
    template <class V, size_t n> KRO_INLINE static V sum(V d, const Terms<V, n>& t) { return ended(begun(d, t), t); }
};

struct WindowOrder {
    template <class V, size_t n> KRO_INLINE static V begun(V d, const Terms<V, n>& t) { return plusTerms<4>(d, t); }
    template <class V, size_t n> KRO_INLINE static V ended(V d, const Terms<V, n>& t) {
        return addAfterFour<n>(d, [&](int i) KRO_INLINE_LAMBDA { return t[i]; });
    }
    template <class V, size_t n> KRO_INLINE static V sum(V d, const Terms<V, n>& t) { return plusTerms<n>(d, t); }
};

struct FourChannelWindowOrder {
    template <class V, size_t n> KRO_INLINE static V sum(V d, const Terms<V, n>& t) {
        if constexpr (n == 1) return d + t[0];
        else if constexpr (n == 2) return (d + t[1]) + t[0];
        else if constexpr (n == 3) return (t[1] + t[0]) + (t[2] + d);
        else return ((t[2] + t[1]) + t[0]) + (t[3] + d);
    }
};

// ---- One pass of n taps. Tap i meets the source pixel that lies i * direction from the sum's.

// Whole pixels in whole registers, with the tap for each element.
template <int channels> constexpr int stepElements = channels == 3 ? 12 : 8;
template <int channels, int n> KRO_INLINE auto patternsOf(const Taps<float>& taps) {
    return arrayOf<n>([&](int i) KRO_INLINE_LAMBDA {
        return repeatedPixel<channels, stepElements<channels>>(loadWidened<float, 4, channels>(taps.at(i)));
    });
}

template <int channels, int n, int direction> class Pass {
public:
    KRO_INLINE Pass(float* sums, const float* src, const Taps<float>& taps)
        : sums(sums), src(src), patterns(patternsOf<channels, n>(taps)) {}

    // The pixels from `x` to before `end`, all of whose terms exist.
    template <class Order> KRO_INLINE void addInner(int64_t x, int64_t end) const {
        for (; x + step / channels <= end; x += step / channels) addLanes<Order, step>(x);
        if constexpr (channels == 1)
            for (; x + 4 <= end; x += 4) addLanes<Order, 4>(x);
        for (; x < end; ++x) setSum(x, Order::sum(sumAt(x), termsAt(x)));
    }

    // Single pixels.
    KRO_INLINE Floats sumAt(int64_t x) const { return loadWidened<float, 4, channels>(sums + x * channels); }
    KRO_INLINE void setSum(int64_t x, Floats sum) const { storeNarrowed<channels>(sums + x * channels, sum); }
    KRO_INLINE Floats tap(int i) const { return firstLanes<4>(patterns[i]); }
    KRO_INLINE Floats termAt(int64_t x, int i) const {
        return loadWidened<float, 4, channels>(src + (x + i * direction) * channels) * tap(i);
    }
    KRO_INLINE auto termsAt(int64_t x) const {
        return arrayOf<n>([&](int i) KRO_INLINE_LAMBDA { return termAt(x, i); });
    }

    // The last pixel of an odd row of three channels sums the pass first.
    template <class Order> KRO_INLINE void addApart(int64_t x) const {
        setSum(x, sumAt(x) + Order::sum(Floats(neutralZero()), termsAt(x)));
    }

private:
    static constexpr int step = stepElements<channels>;

    // Register by register: the terms of a whole step would not fit.
    template <class Order, int N> KRO_INLINE void addLanes(int64_t x) const {
#pragma GCC unroll 3
        for (int r = 0; r < N / 4; ++r) {
            const int64_t at = x * channels + 4 * r;
            const auto terms = arrayOf<n>([&](int i) KRO_INLINE_LAMBDA {
                const Floats pattern = asLanes<float>(patterns[i].r[channels == 3 ? r : 0]);
                return Floats::load(src + at + i * direction * channels) * pattern;
            });
            Order::sum(Floats::load(sums + at), terms).store(sums + at);
        }
    }

    float* const sums;
    const float* const src;
    const std::array<Lanes<float, step>, n> patterns;
};

// ---- Long rows of three channels, in passes of more than five taps

constexpr int64_t longRow = 32;  // pixels; shorter ones gain little this way, or lose

// Every third register of a row meets the same taps, which then stay in registers, too. The pixels that end one of
// these sums also begin the next, so the terms of a turn are of both: the first four of one sum, and the others of the
// other.
template <class Order, int direction, size_t n>
KRO_INLINE void addEveryThird(float* sums, int64_t elements, const float* src, const std::array<Floats, n>& taps) {
    const auto pixelsAt = [&](int64_t at, int i) KRO_INLINE_LAMBDA {
        return Floats::load(src + at + i * direction * 3);
    };
    const auto termsAt = [&](int64_t at) KRO_INLINE_LAMBDA {
        return arrayOf<n>([&](int i) KRO_INLINE_LAMBDA { return pixelsAt(at, i) * taps[i]; });
    };
    Floats sum = Order::begun(Floats::load(sums), termsAt(0));
    int64_t at = 0;
    for (int64_t next = 12; next < elements; at = next, next += 12) {
        const auto shared = arrayOf<4>(
            [&](int i) KRO_INLINE_LAMBDA { return keptInRegisters(pixelsAt(direction > 0 ? next : at, i)); });
        const auto terms = arrayOf<n>([&](int i) KRO_INLINE_LAMBDA { return shared[i % 4] * taps[i]; });
        const Floats nextSum = Order::begun(Floats::load(sums + next), terms);
        Order::ended(sum, terms).store(sums + at);
        sum = nextSum;
    }
    Order::ended(sum, termsAt(at)).store(sums + at);
}

// The pixels from `x` on, in whole steps. Returns where they end.
template <class Order, int n, int direction>
[[gnu::noinline]] int64_t addLongRow(float* sums, int64_t x, int64_t end, const float* src, const Taps<float>& taps) {
    constexpr int64_t most = 512;  // pixels at a time, which stay in the first cache
    const auto patterns = patternsOf<3, n>(taps);
    while (end - x >= 4) {
        const int64_t count = std::min(end - x, most) / 4 * 4;
        for (int r = 0; r < 3; ++r) {
            const auto some =
                arrayOf<n>([&](int i) KRO_INLINE_LAMBDA { return keptInRegisters(asLanes<float>(patterns[i].r[r])); });
            const int64_t first = 3 * x + 4 * r;
            addEveryThird<Order, direction>(sums + first, 3 * count, src + first, some);
        }
        x += count;
    }
    return x;
}

// ---- Whole rows

template <int channels, int n> struct WindowPass {
    static void run(float* sums, int64_t width, const float* src, const Taps<float>& taps) {
        using Order = std::conditional_t<channels == 4, FourChannelWindowOrder, WindowOrder>;
        const bool isLastApart = channels == 3 && width % 2;
        int64_t inner = 0;
        if constexpr (channels == 3 && n > 5)
            if (width >= longRow) inner = addLongRow<Order, n, 1>(sums, inner, width - isLastApart, src, taps);
        const Pass<channels, n, 1> pass(sums, src, taps);
        pass.template addInner<Order>(inner, width - isLastApart);
        if (isLastApart) pass.template addApart<Order>(width - 1);
    }
};

template <int channels, int n> struct SpreadPass {
    using Row = Pass<channels, n, -1>;

    static void run(float* sums, int64_t width, const float* src, const Taps<float>& taps) {
        if constexpr (channels == 1)
            if (width >= 8) return runInFours(Row(sums, src, taps), sums, width, src);
        const bool isLastApart = channels == 3 && width % 2;
        int64_t inner = n - 1;
        if constexpr (channels == 3 && n > 5)
            if (width >= longRow) inner = addLongRow<SpreadOrder, n, -1>(sums, inner, width - isLastApart, src, taps);
        const Row pass(sums, src, taps);
        const Floats none = neutralZero();
        for (int x = 0; x < n - 1; ++x) pass.setSum(x, SpreadOrder::sum(pass.sumAt(x), endTerms(pass, x, width, none)));
        pass.template addInner<SpreadOrder>(inner, width - isLastApart);
        if (isLastApart) pass.template addApart<SpreadOrder>(width - 1);
        for (int past = 0; past < n - 1; ++past) {
            const int64_t x = width + past;
            pass.setSum(x, sumPastRow(pass.sumAt(x), endTerms(pass, x, width, none), past));
        }
    }

    // The same for one channel, with four pixels at a time at the ends, too.
    KRO_INLINE static void runInFours(const Row& pass, float* sums, int64_t width, const float* src) {
        const Floats none = neutralZero();
        const auto termsAt = [&](int64_t x, int first) KRO_INLINE_LAMBDA {
            return arrayOf<n>([&](int i) KRO_INLINE_LAMBDA {
                return i >= first ? fourAround<float>(src, x - i, width) * pass.tap(i) : none;
            });
        };
        constexpr int head = (n + 2) / 4 * 4;
#pragma GCC unroll 2
        for (int x = 0; x < head; x += 4) SpreadOrder::sum(Floats::load(sums + x), termsAt(x, 0)).store(sums + x);
        pass.template addInner<SpreadOrder>(head, width);
        const auto addPast = [&](auto past) KRO_INLINE_LAMBDA {
            constexpr int count = std::min(n - 1 - decltype(past)::value, 4);
            const Floats before = loadWidened<float, 4, count>(sums + width + past);
            const Floats after = sumPastRow(before, termsAt(width + past, firstFormed(past)), past);
            storeNarrowed<count>(sums + width + past, after);
        };
        if constexpr (n > 1) addPast(Constant<0>());
        if constexpr (n > 5) addPast(Constant<4>());
    }

    // Terms outside the source row are left out, but with one channel most are products with 0, which may be NaN.
    static constexpr int firstFormed(int64_t past) { return past < 0 ? 0 : past < 4 ? 1 : 5; }
    KRO_INLINE static Terms<Floats, n> endTerms(const Row& pass, int64_t x, int64_t width, Floats none) {
        return arrayOf<n>([&](int i) KRO_INLINE_LAMBDA {
            if (x >= i && x - i < width) return pass.termAt(x, i);
            return channels == 1 && i >= firstFormed(x - width) ? 0.0f * pass.tap(i) : none;
        });
    }

    KRO_INLINE static Floats sumPastRow(Floats d, const Terms<Floats, n>& t, [[maybe_unused]] int past) {
        if constexpr (channels == 1 && n == 4) return d + (t[3] + (t[1] + t[2]));
        if constexpr (channels == 3 && n == 8) {
            if (past == 4) return (d + t[5]) + (t[6] + t[7]);
            if (past == 5) {
                Floats sum = (d + t[6]) + t[7];
                sum.set(0, (d + (t[6] + t[7])).get(0));
                return sum;
            }
        }
        return SpreadOrder::sum(d, t);
    }
};

using PassFunction = void (*)(float* sums, int64_t width, const float* src, const Taps<float>& taps);

// The pass for so many taps.
template <template <int, int> class Kind, int channels, int... fewer>
PassFunction passOf(int64_t taps, std::integer_sequence<int, fewer...>) {
    static constexpr PassFunction passes[] = {Kind<channels, fewer + 1>::run...};
    return passes[taps - 1];
}

}  // namespace

template <int channels>
void addWindows(float* sums, int64_t width, const float* src, const Taps<float>& taps, int group) {
    constexpr auto counts = std::make_integer_sequence<int, (channels == 3 ? 8 : 4)>();
    for (int64_t i = 0; i < taps.count; i += group) {
        const Taps<float> some = taps.part(i, group);
        passOf<WindowPass, channels>(some.count, counts)(sums, width, src + i * channels, some);
    }
}

template <int channels>
void addSpread(float* sums, int64_t width, const float* src, const Taps<float>& taps, int group) {
    constexpr auto counts = std::make_integer_sequence<int, (channels == 4 ? 4 : 8)>();
    for (int64_t i = 0; i < taps.count; i += group) {
        const Taps<float> some = taps.part(i, group);
        passOf<SpreadPass, channels>(some.count, counts)(sums + i * channels, width, src, some);
    }
}

template void addWindows<3>(float*, int64_t, const float*, const Taps<float>&, int);
template void addWindows<4>(float*, int64_t, const float*, const Taps<float>&, int);
template void addSpread<1>(float*, int64_t, const float*, const Taps<float>&, int);
template void addSpread<3>(float*, int64_t, const float*, const Taps<float>&, int);
template void addSpread<4>(float*, int64_t, const float*, const Taps<float>&, int);

}  // namespace q6::convolution
