// Jaehne's rings. The upper left quarter is computed, the others are its mirror images.
#include <algorithm>
#include <limits>
#include <numbers>

#include "image/generate/exports.h"
#include "image/generate/grey_rows.h"
#include "kernels/row/convert.h"
#include "kernels/row/reverse.h"
#include "kernels/row/vector_math/vector_math.h"
#include "simd/gather.h"

namespace q6::generate {
namespace {

// Draws sin(pi * r^2 / (2 * height)) around the image's centre. kroiImageJaehne walks the quarter
// in chunks; for each, computeValues takes phases from computePhases or, in larger images, from
// ExactPhases, and turns them into sines and then levels. The lower rows come last, as they copy
// finished upper ones. The chunk length must stay a multiple of four, since compute writes whole
// fours into buffers of that length.
constexpr int chunk = 1024;

template <class T> constexpr float amplitude = std::is_same_v<T, float> ? 0.5f : std::numeric_limits<T>::max() / 2 + 1;
// 8u spans 0 to 256, whose top is left to krosConvert to limit; 16s spans -16384 to 16384, and 32f
// 0 to 1.
template <class T> constexpr float middle = std::is_same_v<T, int16_t> ? 0 : amplitude<T>;

float centreOf(int length) { return float(length - 1) * 0.5f; }

[[gnu::noinline]] void computePhases(float* phases, int x, int y, int count, Size2D size) {
    const float centre = centreOf(size.width), dy = float(y) - centreOf(size.height);
    const float divisor = float(size.height) + float(size.height);
    for (int i = 0; i < count; ++i) {
        const float dx = float(x + i) - centre;
        phases[i] = (dx * dx + dy * dy) * std::numbers::pi_v<float> / divisor;
    }
}

// From a few rings on, phases of single precision miss theirs by levels of 16 bits. These are quotients of whole
// numbers, (2 r)^2 / (16 height) turns, and kept as integers, which wrap as angles do.
class ExactPhases {
public:
    explicit ExactPhases(Size2D size)
        : right(size.width - 1), bottom(size.height - 1), turn(16 * int64_t(size.height)) {}

    bool areNeeded() const {
        constexpr int mostTurns = 8;
        // The left side is (2 r)^2 at a corner, the farthest pixel. The smallest square image to
        // pass is 66 wide: 2 * 65^2 = 8450 > 8 * 16 * 66 = 8448.
        return right * right + bottom * bottom > mostTurns * turn;
    }
    // Writes whole fours.
    [[gnu::noinline]] void compute(float* phases, int64_t x, int64_t y, int count) const {
        const int64_t dx = 2 * x - right, dy = 2 * y - bottom;
        const uint64_t first = angleOf(dx * dx + dy * dy);
        // (dx + 2)^2 - dx^2 = 4 dx + 4, which grows by 8 per pixel. Left of the centre it can be
        // negative, and wraps to the same angle.
        const uint64_t step = angleOf(4 * dx + 4), growth = angleOf(8);  // to the next pixel, and to the next step
        auto angles = gathered<Angles>([=](int i) { return first + i * step + i * (i - 1) / 2 * growth; });
        // Four pixels on, lane 0 has gained (dx + 8)^2 - dx^2 = 16 dx + 64, which is 4 steps and 6
        // growths.
        auto steps = gathered<Angles>([=](int i) { return 4 * step + (4 * i + 6) * growth; });
        for (int i = 0; i < count; i += 4) {
            // Read as signed, the high halves are angles between -pi and pi, where floats are fine
            // enough: 0xC0000000 gives -pi/2.
            const auto highHalves = oddElements(bitsAs<int32_t>(angles));
            (toFloat(highHalves) * float(2 * std::numbers::pi * 0x1p-32)).store(phases + i);
            angles = angles + steps;
            steps = steps + 16 * growth;
        }
    }

private:
    using Angles = Lanes<uint64_t, 4>;

    uint64_t angleOf(int64_t squares) const { return uint64_t(perSquare * squares >> 64); }  // in 2^-64 turns

    const int64_t right, bottom, turn;
    // Rounded up, and declared after turn because it is initialised from it.
    const unsigned __int128 perSquare = ~(unsigned __int128)0 / turn + 1;  // in 2^-128 turns
};

template <class T> void computeValues(T* values, int x, int y, int count, Size2D size, const ExactPhases& exact) {
    alignas(16) float work[chunk];
    float* const waves = std::is_same_v<T, float> ? (float*)values : work;
    if (exact.areNeeded()) exact.compute(waves, x, y, count);
    else computePhases(waves, x, y, count, size);
    krosSin(waves, waves, count);
    for (int i = 0; i < count; ++i) waves[i] = waves[i] * amplitude<T> + middle<T>;
    if constexpr (std::is_integral_v<T>) krosConvert(waves, values, count, RoundNear);
}

template <class T, Layout layout> StatusCode kroiImageJaehne(T* dst, int step, Size2D size) {
    if (const StatusCode status = checkDestination(dst, step, size)) return status;
    const Rows<T> rows = {dst, step};
    const int left = size.width - size.width / 2, upper = size.height - size.height / 2;  // with the middle lines
    // This divides by the height, so it must follow the check for an empty size.
    const ExactPhases exact(size);
    T values[chunk], reversed[chunk] = {};
    for (int y = 0; y < upper; ++y)
        for (int x = 0; x < left; x += chunk) {
            const int count = std::min(chunk, left - x);
            computeValues(values, x, y, count, size, exact);
            reverseRow<T>(reversed, values, count);
            putGrey<layout>(rows.row(y), x, values, count);
            // In a width of 3000 the chunk at 1024 has 476 pixels and is mirrored to 1500. An odd
            // width has its middle column written twice, with the same value.
            putGrey<layout>(rows.row(y), size.width - x - count, reversed, count);
        }
    for (int y = upper; y < size.height; ++y)
        copyPixels<layout>(rows.row(y), rows.row(size.height - 1 - y), size.width);
    return StatusOk;
}

}  // namespace

KRO_EXPORT_GENERATOR(kroiImageJaehne, R)

}  // namespace q6::generate
