// Rounding and saturation in plain scalar code, and values that try them.
#pragma once

#include <kro/types.h>
#include <xmmintrin.h>

#include <cfenv>
#include <cmath>
#include <limits>

#include "support/image.h"

namespace test {

inline double rounded(double x, int roundMode) {
    if (roundMode == RoundZero) return std::trunc(x);
    const double away = std::round(x);
    if (roundMode != RoundNear || std::fabs(x - std::trunc(x)) != 0.5) return away;
    return 2 * std::round(x / 2);
}

// The whole number in an integer type, its nearest limit where it does not fit.
template <class To> To saturated(double whole) {
    if (whole <= double(std::numeric_limits<To>::min())) return std::numeric_limits<To>::min();
    if (whole >= double(std::numeric_limits<To>::max())) return std::numeric_limits<To>::max();
    return To(whole);
}

// Integers over their whole range; floats around every limit, ties, infinities and (unless told otherwise) NaN.
template <class T> Image<T>& fillTrying(Image<T>& image, unsigned seed, bool withNaN = true) {
    image.fillRandom(seed);
    if constexpr (std::is_floating_point_v<T>) {
        std::mt19937 random(seed);
        const double limits[] = {0,     0,     0,     0.5,   1,       127,    128,    255,  256,
                                 32767, 32768, 65535, 65536, 8388609, 0x1p31, 0x1p32, 1e30, INFINITY};
        image.fill([&](int x, int y, int c) {
            const double limit = limits[random() % std::size(limits)], offset = int(random() % 17) / 4.0 - 2;
            T value = T(random() % 2 ? -limit : limit) + T(offset);
            if (random() % 4 == 0) value = std::nextafter(value, T(random() % 2 ? INFINITY : -INFINITY));
            if (withNaN && random() % 16 == 0) return std::copysign(T(NAN), T(random() % 2 ? 1 : -1));
            return random() % 3 ? value : image.get(x, y, c);
        });
    }
    return image;
}

// The floating-point environment that a test asks for, and the one before afterwards.
class Environment {
public:
    explicit Environment(unsigned control) : saved(_mm_getcsr()) { _mm_setcsr(control); }
    ~Environment() { _mm_setcsr(saved); }

private:
    const unsigned saved;
};

// A caller who rounds in one of these modes, with every exception masked.
inline constexpr unsigned roundingModes[] = {_MM_ROUND_NEAREST, _MM_ROUND_DOWN, _MM_ROUND_UP, _MM_ROUND_TOWARD_ZERO};
inline constexpr unsigned directedModes[] = {_MM_ROUND_DOWN, _MM_ROUND_UP, _MM_ROUND_TOWARD_ZERO};
struct CallersRounding : Environment {
    explicit CallersRounding(unsigned mode) : Environment(_MM_MASK_MASK | mode) {}
};

// Runs check() in each of the four rounding modes.
template <class Check> void inEveryRounding(Check check) {
    for (const unsigned mode : roundingModes) {
        SCOPED_TRACE(testing::Message() << "rounding " << mode);
        const CallersRounding rounding(mode);
        void (*volatile const apart)(Check&) = [](Check& run) {
            run();
        };  // no arithmetic may move out of the mode
        apart(check);
    }
}

// Whether call() leaves the flag of an invalid operation.
template <class Call> bool raisesInvalid(Call call) {
    std::feclearexcept(FE_ALL_EXCEPT);
    call();
    return std::fetestexcept(FE_INVALID);
}

}  // namespace test
