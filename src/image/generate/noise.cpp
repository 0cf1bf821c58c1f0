// Noise: a distribution makes it in batches, and one walk adds it to the samples in the order in which they lie.
#include <algorithm>
#include <utility>

#include "image/generate/exports.h"
#include "image/generate/random_sequence.h"
#include "kernels/row/map.h"
#include "kernels/row/one_value.h"
#include "simd/few.h"
#include "simd/reorder.h"

namespace q6::generate {
namespace {

using Doubles = Lanes<double, 4>;
using Numbers = Lanes<int32_t, 4>;

// Whole pixels of AC4, whole pairs of normal deviates, and whole steps of the sequence.
constexpr int batch = 3 * 32 * RandomSequence::step;

template <class T> using Noise = std::conditional_t<std::is_same_v<T, float>, float, int32_t>;

// ---- Distributions. fill() makes the next batch of the values still wanted, and may go on to a multiple of four.

int batchOf(int64_t wanted) { return int(std::min<int64_t>(batch, wanted)); }

struct Uniform {
    double scale, middle;

    template <class Value> void fill(Value* noise, int64_t wanted, RandomSequence& sequence) const {
        const int count = batchOf(wanted);
        alignas(16) int32_t numbers[batch];
        sequence.draw(numbers, count);
        const Doubles scales = scale, middles = middle;
        for (int i = 0; i < count; i += 4) {
            const Doubles values = widen<double>(Numbers::load(numbers + i)) * scales + middles;
            if constexpr (std::is_same_v<Value, float>) toFloat(values).store(noise + i);
            else roundToInt(values).store(noise + i);
        }
    }
};

// Marsaglia's polar method: a point within the unit circle gives two deviates.
class Gaussian {
public:
    Gaussian(double mean, double deviation) : mean(mean), deviation(deviation) {}

    template <class Value> void fill(Value* noise, int64_t wanted, RandomSequence& sequence) {
        alignas(16) Point points[batch / 2 + 2];
        alignas(16) double squares[batch / 2 + 4], squaredFactors[batch / 2];
        const int pairs = (batchOf(wanted) + 1) / 2;
        drawInCircle(points, squares, pairs, sequence);
        points[pairs] = points[0];  // for the spare lanes of the last steps
        Doubles(squares[0]).store(squares + pairs);
        squaredPolarFactors(squares, squaredFactors, roundedUp(pairs, 4));

        const auto fourFrom = [&, deviations = Doubles(deviation), means = Doubles(mean)](int i) KRO_INLINE_LAMBDA {
            const Two factors = squareRoot(Two::load(squaredFactors + i / 2));
            const Doubles coordinates = coordinatesOf(Numbers::load(points + i / 2));
            const Doubles values = coordinates * deviations * interleave(factors, factors) + means;
            if constexpr (std::is_same_v<Value, float>) toFloat(values).store(noise + i);
            else truncateToInt(values).store(noise + i);
        };
        isDrawnAhead = wanted >= 2 * batch;
        if (isDrawnAhead) return sequence.drawDuring(numbers, batch, fourFrom);
        for (int i = 0; i < 2 * pairs; i += 4) fourFrom(i);
    }

private:
    using Two = Lanes<double, 2>;
    struct Point {
        int32_t x, y;
    };
    // Between -1 and 1.
    KRO_INLINE static Doubles coordinatesOf(Numbers numbers) {
        constexpr double perNumber = 4.656612873077e-10;  // not quite 2^-31
        return widen<double>(numbers) * perNumber;
    }

    // Points with their squared radii. Never more are drawn than are missing, so that the sequence ends with the last.
    [[gnu::noinline]] void drawInCircle(Point* points, double* squares, int count, RandomSequence& sequence) {
        for (int64_t found = 0; found < count;) {
            const int64_t missing = count - found;
            if (!std::exchange(isDrawnAhead, false)) sequence.draw(numbers, int(2 * missing));
            if (missing % 2)
                store((int64_t*)numbers + missing, 0);  // a point for the spare lanes, which does not count
            for (int64_t i = 0; i < 2 * missing; i += 4) {
                const Numbers both = Numbers::load(numbers + i);
                const Doubles xsAndYs = coordinatesOf(picked<0, 2, 1, 3>(both, both)), products = xsAndYs * xsAndYs;
                const Two square = asLanes<double>(products.r[0] + products.r[1]);
                const uint32_t isInside = signBits((square < 1.0) & (square > 0.0));
                // Kept by counting them: branches would be mispredicted.
                both.store(points + found);
                square.store(squares + found);
                found += isInside & 1;
                store((int64_t*)points + found, bitsAs<int64_t>(both).get(1));
                store(squares + found, square.get(1));
                found += isInside >> 1;
            }
        }
    }

    double mean, deviation;
    alignas(16) int32_t numbers[batch];
    bool isDrawnAhead = false;  // whether they are the first ones of the next batch, which is a whole one
};

// ---- The walk

// `count` values are added to as many samples, which for AC4 are colours of whole pixels.
template <bool skipsAlpha, class T> void add(T* samples, const Noise<T>* noise, int64_t count) {
    if constexpr (skipsAlpha) {
        for (int64_t x = 0; x < count / 3; ++x) {
            const auto sum = loadPixel<Noise<T>, AC4>(samples + 4 * x) + loadPixel<Noise<T>, C3>(noise + 3 * x);
            storePixel<AC4>(samples + 4 * x, sum);
        }
    } else {
        const auto kernel = [](auto old, auto added) KRO_INLINE_LAMBDA {
            if constexpr (std::is_same_v<T, float>) return old + added;
            else return saturate<T>(widen<int32_t>(old) + added);
        };
        mapRow<16 / sizeof(T)>(kernel, count, samples, (const T*)samples, noise);
    }
}

// A row takes `length` values.
template <bool skipsAlpha, class T, class Distribution>
void addInOrder(Rows<T> image, int64_t length, int64_t height, Distribution& distribution, RandomSequence& sequence) {
    alignas(16) Noise<T> noise[batch];
    int used = 0, made = 0;
    for (int64_t y = 0; y < height; ++y)
        for (int64_t i = 0; i < length;) {
            if (used == made) {
                const int64_t wanted = (ByteCount(length) * (height - y) - i).value();
                made = batchOf(wanted);
                used = 0;
                distribution.fill(noise, wanted, sequence);
            }
            const int count = int(std::min<int64_t>(made - used, length - i));
            add<skipsAlpha>(image.at(skipsAlpha ? i / 3 * 4 : i, y), noise + used, count);
            used += count;
            i += count;
        }
}

template <Layout layout, class T, class Distribution>
StatusCode addNoise(T* srcDst, int step, Size2D size, Distribution&& distribution, uint32_t* seed) {
    const bool checksWidthFirst = layout.channels > 1 && !layout.keepsAlpha();
    if (checksWidthFirst && size.width < 1) return StatusBadSize;
    if (anyNull(srcDst, seed)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (step < 1) return StatusBadStep;
    RandomSequence sequence(load(seed));
    const int64_t length = int64_t(size.width) * layout.written;
    addInOrder<layout.keepsAlpha(), T>({srcDst, step}, length, size.height, distribution, sequence);
    store(seed, sequence.seed());
    return StatusOk;
}

template <class T, Layout layout>
StatusCode kroiAddRandUniform(T* srcDst, int step, Size2D size, T low, T high, uint32_t* seed) {
    constexpr double perNumber = 2.3283064365387e-10;  // not quite 2^-32
    return addNoise<layout>(srcDst, step, size, Uniform{double(high - low) * perNumber, double(low + high) * 0.5},
                            seed);
}

template <class T, Layout layout>
StatusCode kroiAddRandGauss(T* srcDst, int step, Size2D size, T mean, T deviation, uint32_t* seed) {
    return addNoise<layout>(srcDst, step, size, Gaussian(mean, deviation), seed);
}

}  // namespace

KRO_EXPORT_GENERATOR(kroiAddRandUniform, IR)
KRO_EXPORT_GENERATOR(kroiAddRandGauss, IR)

}  // namespace q6::generate
