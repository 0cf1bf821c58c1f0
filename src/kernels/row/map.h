// mapRow: an element-wise kernel, written for N elements at a time, becomes a row of any length and alignment.
//
//     mapRow<16>([](auto a, auto b) KRO_INLINE_LAMBDA { return addSaturated(a, b); }, length, dst, src1, src2);
//
// Sources are pointers, Pixels or Repeated constants, the destination is a pointer or KeepAlpha. Source and destination
// may be the same row; rows that overlap otherwise are not served. Every lane that a kernel sees holds an element of
// the row (some of them repeated), so a kernel may also note what it came across, and raises no exception that the row
// does not. In short rows of three-channel Pixels, some lanes hold 0.
#pragma once

#include <tuple>

#include "frame/image.h"
#include "simd/lanes.h"

namespace q6 {

// A row that repeats one value per channel. Twelve elements hold a whole number of pixels of 1, 3 and 4 channels, so
// the values written out once, and a little more, serve every position.
template <class T> class Repeated {
public:
    Repeated(const T* values, int channels) : Repeated(values, Layout{channels, channels}) {}

    // Reads as many values as channels are written: the constants of AC4 images are three, and alpha meets a zero.
    KRO_INLINE Repeated(const T* values, Layout layout) {
        using Register = typename Lanes<T, 16 / sizeof(T)>::Register;
        if constexpr (sizeof(T) <= 4) {
            Register pixel = {};
#pragma GCC unroll 4
            for (int c = 0; c < 4; ++c)
                if (c < layout.written) pixel[c] = load(values + c);
            const auto* const spread = (const __m128i*)spreadPixel.bytes[layout.channels];
            for (int i = 0; i < registers; ++i)
                _mm_store_si128((__m128i*)elements + i,
                                _mm_shuffle_epi8((__m128i)pixel, _mm_load_si128(spread + i % 3)));
        } else {
            for (int i = 0, c = 0; i < period; ++i, c = c + 1 < layout.channels ? c + 1 : 0)
                elements[i] = c < layout.written ? load(values + c) : T(0);
            for (int i = period; i < count; ++i) elements[i] = elements[i - period];
        }
    }
    KRO_INLINE const T* at(int64_t position) const { return elements + position % period; }

private:
    static constexpr int period = 12, count = 64, registers = count * int(sizeof(T)) / 16;  // a step may have 52
    alignas(16) T elements[count];

    // Where the bytes of three registers come from when they repeat a pixel of so many channels.
    struct SpreadPixel {
        alignas(16) uint8_t bytes[5][48] = {};
        constexpr SpreadPixel() {
            for (int channels = 1; channels <= 4; ++channels)
                for (int i = 0; i < 48; ++i) bytes[channels][i] = uint8_t(i % (channels * int(sizeof(T))));
        }
    };
    static constexpr SpreadPixel spreadPixel = {};
};

// A kernel so long that the loop around it costs nothing: it is compiled once, others several times for one row.
template <class Kernel> struct Long {
    explicit Long(Kernel kernel) : kernel(kernel) {}
    Kernel kernel;
};

// A source with several elements for each one of the destination: a kernel sees the channels of N whole pixels. When it
// advances by 0 elements a pixel, the first N pixels serve every position.
template <int channels, class T> struct Pixels {
    const T* row;
    int64_t advance = channels;
};

// A destination of four channels whose fourth keeps its value.
template <class T> struct KeepAlpha { T* row; };

// The lanes of a row of four channels that hold alpha, as a mask. Rows and steps begin with whole pixels.
template <class T, int N> KRO_INLINE auto alphaLanes() {
    return eachRegister<Lanes<SignedLike<T>, N>>([](int i) KRO_INLINE_LAMBDA {
        if constexpr (sizeof(T) == 1) return _mm_set1_epi32(int(0xFF000000));
        else if constexpr (sizeof(T) == 2) return _mm_set1_epi64x((long long)0xFFFF000000000000);
        else if constexpr (sizeof(T) == 4) return _mm_set_epi32(-1, 0, 0, 0);
        else return i % 2 ? _mm_set_epi64x(-1, 0) : _mm_setzero_si128();
    });
}

namespace map {

// The first and the last `count` elements of a row that is no longer than both together, then the same again until the
// lanes are full, or zeros where pixels have three channels. Short rows go through here: whatever their length, two
// loads and two stores serve.
template <int N, int count, class T> KRO_INLINE Lanes<T, N> loadEnds(const T* first, const T* last) {
    constexpr int bytes = count * sizeof(T);
    if constexpr (bytes == 24) {
        const auto low = [](const void* p) KRO_INLINE_LAMBDA {
            return _mm_loadl_epi64((const __m128i*)p);
        };
        const __m128i start = _mm_loadu_si128((const __m128i*)first);
        const __m128i middle = _mm_unpacklo_epi64(low((const char*)first + 16), low(last));
        const __m128i end = _mm_loadu_si128((const __m128i*)((const char*)last + 8));
        return eachRegister<Lanes<T, N>>([=](int i) KRO_INLINE_LAMBDA {
            return i == 0 ? start : i == 1 ? middle : i == 2 ? end : _mm_setzero_si128();
        });
    } else if constexpr (bytes % 3 == 0 && bytes < 16) {
        const auto loadThirds = [](const T* p) KRO_INLINE_LAMBDA {  // two thirds of the bytes, then the last third
            typename IntegersOf<bytes * 2 / 3>::Unsigned low;
            typename IntegersOf<bytes / 3>::Unsigned high;
            __builtin_memcpy(&low, p, sizeof low);
            __builtin_memcpy(&high, (const char*)p + sizeof low, sizeof high);
            if constexpr (bytes == 12) return _mm_insert_epi32(_mm_cvtsi64_si128((long long)low), int(high), 2);
            else return _mm_cvtsi64_si128((long long)(low | uint64_t(high) << (8 * sizeof low)));
        };
        const __m128i a = loadThirds(first), b = loadThirds(last);
        const __m128i start = _mm_or_si128(a, _mm_slli_si128(b, bytes)), end = _mm_srli_si128(b, 16 - bytes);
        return eachRegister<Lanes<T, N>>([=](int i) KRO_INLINE_LAMBDA {
            return i == 0 ? start : i == 1 ? end : _mm_setzero_si128();
        });
    } else if constexpr (bytes >= 16) {
        constexpr int registers = bytes / 16;
        return eachRegister<Lanes<T, N>>([&](int i) KRO_INLINE_LAMBDA {
            const T* const end = i / registers % 2 ? last : first;
            return _mm_loadu_si128((const __m128i*)end + i % registers);
        });
    } else {
        __m128i both;
        if constexpr (bytes == 8) {
            both = _mm_unpacklo_epi64(_mm_loadl_epi64((const __m128i*)first), _mm_loadl_epi64((const __m128i*)last));
        } else {
            typename IntegersOf<bytes>::Unsigned a, b;
            __builtin_memcpy(&a, first, bytes);
            __builtin_memcpy(&b, last, bytes);
            if constexpr (bytes == 4) both = _mm_set1_epi64x((long long)(a | uint64_t(b) << 32));
            else if constexpr (bytes == 2) both = _mm_set1_epi32(int(a | uint32_t(b) << 16));
            else both = _mm_set1_epi32(int((a | b << 8) * 0x10001u));  // two bytes alone may go through memory
        }
        return eachRegister<Lanes<T, N>>([&](int) KRO_INLINE_LAMBDA { return both; });
    }
}

template <int count, int N, class T> KRO_INLINE void storeEnds(T* first, T* last, Lanes<T, N> lanes) {
    constexpr int bytes = count * sizeof(T);
    if constexpr (bytes >= 16) {
        for (int i = 0; i < bytes / 16; ++i) _mm_storeu_si128((__m128i*)first + i, (__m128i)lanes.r[i]);
        for (int i = 0; i < bytes / 16; ++i) _mm_storeu_si128((__m128i*)last + i, (__m128i)lanes.r[bytes / 16 + i]);
    } else {
        const uint64_t low = uint64_t(_mm_cvtsi128_si64((__m128i)lanes.r[0]));
        const uint64_t high =
            bytes == 8 ? uint64_t(_mm_extract_epi64((__m128i)lanes.r[0], 1)) : low >> (8 * bytes % 64);
        __builtin_memcpy(first, &low, bytes);
        __builtin_memcpy(last, &high, bytes);
    }
}

// Calls use(count) with the largest power of two that is not above length, as a constant. 0 < length < N.
template <int N, class Use> KRO_INLINE auto withEnds(int64_t length, Use use) {
    if constexpr (N > 2) {
        if (length < N / 2) return withEnds<N / 2>(length, use);
    }
    return use(std::integral_constant<int, N / 2>());
}

template <int N, class T> struct Source {
    const T* row;
    KRO_INLINE auto at(int64_t i) const { return keptInRegisters(Lanes<T, N>::load(row + i)); }
    KRO_INLINE auto inBlock(int64_t i, int) const { return at(i); }
    KRO_INLINE auto ends(int64_t length) const {
        return withEnds<N>(
            length, [&](auto count) KRO_INLINE_LAMBDA { return loadEnds<N, count()>(row, row + length - count()); });
    }
};
template <int N, int channels, class T> struct PixelSource {
    Pixels<channels, T> pixels;
    KRO_INLINE auto at(int64_t i) const { return Lanes<T, N * channels>::load(pixels.row + i * pixels.advance); }
    KRO_INLINE auto inBlock(int64_t i, int) const { return at(i); }
    KRO_INLINE auto ends(int64_t length) const {
        return withEnds<N>(length, [&](auto count) KRO_INLINE_LAMBDA {
            const T* const last = pixels.row + (length - count()) * pixels.advance;
            return loadEnds<N * channels, count() * channels>(pixels.row, last);
        });
    }
};
template <int N, class T> struct RepeatedSource {
    const Repeated<T>* values;
    Lanes<T, N> block[3];  // read once a row: the compiler cannot know that the destination lies elsewhere
    KRO_INLINE explicit RepeatedSource(const Repeated<T>& values) : values(&values), block{at(0), at(N), at(2 * N)} {}
    KRO_INLINE auto at(int64_t i) const { return Lanes<T, N>::load(values->at(i)); }
    KRO_INLINE auto inBlock(int64_t, int step) const { return block[step]; }
    KRO_INLINE auto ends(int64_t length) const {
        return withEnds<N>(length, [&](auto count) KRO_INLINE_LAMBDA {
            return loadEnds<N, count()>(values->at(0), values->at(length - count()));
        });
    }
};
template <class T> inline constexpr bool isRepeated = false;
template <int N, class T> inline constexpr bool isRepeated<RepeatedSource<N, T>> = true;
template <int N, class T> Source<N, T> source(const T* row) { return {row}; }
template <int N, int channels, class T> PixelSource<N, channels, T> source(Pixels<channels, T> pixels) {
    return {pixels};
}
template <int N, class T> RepeatedSource<N, T> source(const Repeated<T>& values) {
    return RepeatedSource<N, T>(values);
}

template <int N, class T> struct Destination {
    T* row;
    KRO_INLINE void put(int64_t i, Lanes<T, N> lanes) const { lanes.store(row + i); }
    KRO_INLINE void putEnds(int64_t length, Lanes<T, N> lanes) const {
        withEnds<N>(length,
                    [&](auto count) KRO_INLINE_LAMBDA { storeEnds<count()>(row, row + length - count(), lanes); });
    }
};
template <int N, class T> struct AlphaDestination {
    T* row;
    KRO_INLINE static auto keepingAlpha(Lanes<T, N> lanes, Lanes<T, N> old) {
        return select(alphaLanes<T, N>(), old, lanes);
    }
    KRO_INLINE void put(int64_t i, Lanes<T, N> lanes) const {
        keepingAlpha(lanes, Lanes<T, N>::load(row + i)).store(row + i);
    }
    KRO_INLINE void putEnds(int64_t length, Lanes<T, N> lanes) const {
        Destination<N, T>{row}.putEnds(length, keepingAlpha(lanes, Source<N, T>{row}.ends(length)));
    }
};
template <int N, class T> Destination<N, T> destination(T* row) { return {row}; }
template <int N, class T> AlphaDestination<N, T> destination(KeepAlpha<T> kept) { return {kept.row}; }

// The last step of a row, ready to be put. It overlaps the one before, and what was just written takes long to read: so
// alphas that are kept are read in advance.
template <class To, class L> struct LastStep {
    To to;
    L lanes;
};
template <class To, class L> KRO_INLINE LastStep<To, L> lastStep(To to, int64_t, L lanes) { return {to, lanes}; }
template <int N, class T>
KRO_INLINE LastStep<Destination<N, T>, Lanes<T, N>> lastStep(AlphaDestination<N, T> to, int64_t i, Lanes<T, N> lanes) {
    return {{to.row}, to.keepingAlpha(lanes, Lanes<T, N>::load(to.row + i))};
}

template <int N, class Kernel, class To, class... From>
KRO_INLINE void run(Kernel kernel, int64_t length, To to, From... from) {
    // The last N elements are read before anything is written and written last, so that in-place rows are right too.
    if (length < 1) return;
    const int64_t end = length - N;
    const auto last = kernel((end < 0 ? from.ends(length) : from.at(end))...);
    if (end < 0) return to.putEnds(length, last);
    const auto ready = lastStep(to, end, last);
    int64_t i = 0;
    if constexpr ((isRepeated<From> || ...)) {  // three steps bring repeated constants back to where they began
        for (; i < end - 2 * N; i += 3 * N) {
            to.put(i, kernel(from.inBlock(i, 0)...));
            to.put(i + N, kernel(from.inBlock(i + N, 1)...));
            to.put(i + 2 * N, kernel(from.inBlock(i + 2 * N, 2)...));
        }
        for (; i < end; i += N) to.put(i, kernel(from.at(i)...));
    } else if constexpr ((decltype(last)::registers + ... + decltype(from.at(0))::registers) > 3) {
#pragma GCC unroll 2
        for (; i < end; i += N) to.put(i, kernel(from.at(i)...));
    } else {  // in short steps the loop itself would take a good part of the time
#pragma GCC unroll 4
        for (; i < end; i += N) to.put(i, kernel(from.at(i)...));
    }
    ready.to.put(end, ready.lanes);
}

template <int N, class Kernel, class To, class... From>
KRO_INLINE void run(Long<Kernel> wrapped, int64_t length, To to, From... from) {
    if (length < 1) return;
    const bool isShort = length < N;
    std::tuple lanes(isShort ? from.ends(length) : from.at(0)...);
    const auto apply = [&]<size_t... s>(std::index_sequence<s...>) KRO_INLINE_LAMBDA {
        return wrapped.kernel(std::get<s>(lanes)...);
    };
    for (int64_t i = 0;;) {
        const auto result = apply(std::index_sequence_for<From...>());
        if (isShort) return to.putEnds(length, result);
        if (i == length - N) return to.put(i, result);
        const int64_t next = i + N < length - N ? i + N : length - N;
        lanes = std::tuple(from.at(next)...);  // read before anything that overlaps it is written
        to.put(i, result);
        i = next;
    }
}

}  // namespace map

// N elements go in a step: at least as many as fill a register of the narrowest type, and a power of two.
template <int N, class Kernel, class To, class... From>
KRO_INLINE void mapRow(Kernel kernel, int64_t length, To to, const From&... from) {
    map::run<N>(kernel, length, map::destination<N>(to), map::source<N>(from)...);
}

}  // namespace q6
