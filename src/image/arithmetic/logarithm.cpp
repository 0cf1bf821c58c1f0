// Natural logarithms.
#include <kro/arithmetic.h>

#include <algorithm>

#include "frame/rounding.h"
#include "image/arithmetic/byte_table.h"
#include "image/arithmetic/one_source.h"
#include "kernels/row/fold.h"
#include "kernels/row/logarithm.h"
#include "kernels/row/one_value.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6 {
namespace {

// Logarithms of integers times the scale, rounded in the current mode; the lowest integer for those below 1.
template <class T, int N> KRO_INLINE Lanes<T, N> scaledLogarithm(Lanes<T, N> a, float scale) {
    const auto whole = saturate<T>(roundToInt(logarithmTimes(widen<float>(a), scale)));
    return select(maximum(a, Lanes<T, N>(T(1))) == a, whole, Lanes<T, N>(std::numeric_limits<T>::min()));
}

// The same for factors from 0 on, where results are few: as many as there are least values reached.
template <class T> class FewLogarithms {
public:
    explicit FewLogarithms(int factor) {
        // For each factor, the least values with the results 1, 2, 3 and so on, then zeros.
        constexpr uint16_t leastValues[][12] = {{2, 5, 13, 34, 91, 245, 666, 1809, 4915, 13360, 36316},
                                                {3, 21, 149, 1097, 8104, 59875},
                                                {8, 404, 22027},
                                                {55},
                                                {2981},
                                                {}};
        for (const int least : leastValues[std::min(factor, 5)]) {
            if (least == 0 || least > std::numeric_limits<T>::max()) break;
            below[count++] = S((least - 1) ^ flipped);
        }
    }

    template <int N> KRO_INLINE Lanes<T, N> operator()(Lanes<T, N> a) const {
        const auto x = bitsAs<S>(a) ^ flipped;
        Lanes<S, N> reached(S(0));
        for (int i = 0; i < count; ++i) {
            const auto limit = eachRegister<Lanes<S, N>>([&](int) KRO_INLINE_LAMBDA { return below[i].r[0]; });
            reached = reached - (x > limit);
        }
        if constexpr (std::is_unsigned_v<T>) return bitsAs<T>(reached);
        else return select(x < S(1), Lanes<T, N>(std::numeric_limits<T>::min()), reached);
    }

private:
    using S = SignedLike<T>;  // comparisons are signed
    static constexpr S flipped = std::is_signed_v<T> ? 0 : std::numeric_limits<S>::min();
    Lanes<S, 16 / sizeof(T)> below[11];
    int count = 0;
};

// The caller's mode counts where results are many, and nearest where a few thresholds part them.
template <class T> bool followsCallersRounding(int factor) {
    if constexpr (std::is_same_v<T, int16_t>) return factor >= -13 && factor <= -1;
    else if constexpr (std::is_same_v<T, uint16_t>) return factor >= -14 && factor <= -2;
    else return false;
}

// The first element below 1 in reading order decides.
template <class T> StatusCode warningFor(Size2DL size, Rows<const T> src) {
    constexpr int N = 16 / sizeof(T);
    for (int64_t y = 0; y < size.height; ++y) {
        const T* const row = src.row(y);
        Lanes<T, N> least(T(1));
        foldRow<N>([&](auto a) KRO_INLINE_LAMBDA { least = minimum(least, a); }, size.width, 1, row);
        if (!any(least != T(1))) continue;
        int64_t x = 0;
        while (load(row + x) >= 1) ++x;
        return load(row + x) == 0 ? WarningLnZero : WarningLnNegative;
    }
    return StatusOk;
}

}  // namespace

struct Logarithm {
    static constexpr bool wholeSteps = false;

    template <Layout layout, class T> static StatusCode run(Size2DL size, Rows<T> dst, Rows<const T> src, int factor) {
        const StatusCode status = warningFor(size, src);
        if (factor >= 0) {
            mapImage<64 / sizeof(T), C1>(Long(FewLogarithms<T>(factor)), size, dst, src);
            return status;
        }
        const RoundingScope scope(followsCallersRounding<T>(factor) ? currentRounding() : _MM_ROUND_NEAREST);
        compute(size, dst, src, float(powerOfTwo(-std::clamp(factor, -17, 17))));  // beyond, all is 0 or saturates
        return status;
    }
    template <Layout layout> static StatusCode run(Size2DL size, Rows<float> dst, Rows<const float> src) {
        return logarithmsOfRegion(src, dst, size);
    }

private:
    template <class T>
    [[gnu::noinline]] static void compute(Size2DL size, Rows<T> dst, Rows<const T> src, float scale) {
        const auto logarithm = [=](auto a) KRO_INLINE_LAMBDA {
            return scaledLogarithm(a, scale);
        };
        if constexpr (sizeof(T) == 1) {
            uint8_t table[256];
            fillTable(table, logarithm);
            applyTable<C1>(size, dst, src, table);
        } else {
            mapImage<8, C1>(Long(logarithm), size, dst, src);
        }
    }
};

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_LOGARITHM(type, Sfs, T)                                \
    KRO_EXPORT_PLACES(kroiLn_##type##_C1, Sfs, ofImage<Logarithm, T, C1>) \
    KRO_EXPORT_PLACES(kroiLn_##type##_C3, Sfs, ofImage<Logarithm, T, C3>)
KRO_EXPORT_LOGARITHM(8u, Sfs, uint8_t)
KRO_EXPORT_LOGARITHM(16u, Sfs, uint16_t)
KRO_EXPORT_LOGARITHM(16s, Sfs, int16_t)
KRO_EXPORT_LOGARITHM(32f, , float)
