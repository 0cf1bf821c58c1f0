// Exponentials.
#include <kro/arithmetic.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "image/arithmetic/one_source.h"
#include "kernels/row/one_value.h"
#include "kernels/row/vector_math/vector_math.h"
#include "simd/ranges.h"

namespace q6 {
namespace {

// e to the power x, times 2 to the power -factor, also where one of them alone has no double.
double scaledExponential(int x, int factor) {
    const int twos = int(std::floor(x * std::numbers::log2e));
    return krosExpOne(x - twos * std::numbers::ln2) * powerOfTwo(std::clamp(twos - factor, -1000, 1000));
}

// Whole results leave 0 and reach the type's limit within thirteen steps of x, so that sixteen results say it all.
template <class T> class Exponentials {
public:
    explicit Exponentials(int factor) {
        factor = std::clamp(factor, -200000, 200000);                             // more than any x makes up for
        const int first = int(std::floor((factor - 1) * std::numbers::ln2)) - 1;  // an x whose result is still 0
        lowest = T(std::clamp<int>(first, std::numeric_limits<T>::min(), std::numeric_limits<T>::max() - 15));
        double exact = scaledExponential(lowest, factor);
        for (int i = 0; i < 16; ++i, exact *= std::numbers::e) {
            constexpr double half = 0.5 + 0x1p-40;  // 1 / 2 goes up, also if it comes out a little smaller
            const int result = int(std::min<double>(exact + half, std::numeric_limits<T>::max()));
            low.set(i, uint8_t(result));
            high.set(i, uint8_t(result >> 8));
        }
    }

    KRO_INLINE Lanes<T, 16> operator()(Lanes<T, 16> x) const {
        const auto place = saturate<uint8_t>(clamped(x, lowest, T(lowest + 15)) - lowest);
        if constexpr (sizeof(T) == 1) return tableAt(low, place);
        else return bitsAs<T>(join(tableAt(low, place), tableAt(high, place)));
    }

private:
    T lowest;
    Lanes<uint8_t, 16> low, high;  // the bytes of the results
};

}  // namespace

struct Exponential {
    static constexpr bool wholeSteps = false;

    template <Layout layout, class T> static StatusCode run(Size2DL size, Rows<T> dst, Rows<const T> src, int factor) {
        mapImage<16, layout>(Exponentials<T>(factor), size, dst, src);
        return StatusOk;
    }
    template <Layout layout> static StatusCode run(Size2DL size, Rows<float> dst, Rows<const float> src) {
        return exponentialsOfRegion(src, dst, size);
    }
};

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_EXPONENTIAL(type, Sfs, T)                                 \
    KRO_EXPORT_PLACES(kroiExp_##type##_C1, Sfs, ofImage<Exponential, T, C1>) \
    KRO_EXPORT_PLACES(kroiExp_##type##_C3, Sfs, ofImage<Exponential, T, C3>)
KRO_EXPORT_EXPONENTIAL(8u, Sfs, uint8_t)
KRO_EXPORT_EXPONENTIAL(16u, Sfs, uint16_t)
KRO_EXPORT_EXPONENTIAL(16s, Sfs, int16_t)
KRO_EXPORT_EXPONENTIAL(32f, , float)
