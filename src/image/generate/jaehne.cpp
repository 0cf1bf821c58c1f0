// Jaehne's rings. The upper left quarter is computed, the others are its mirror images.
#include <numbers>

#include "image/generate/exports.h"
#include "image/generate/grey_rows.h"
#include "kernels/row/convert.h"
#include "kernels/row/reverse.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6::generate {
namespace {

constexpr int chunk = 1024;

template <class T> constexpr float amplitude = std::is_same_v<T, float> ? 0.5f : std::numeric_limits<T>::max() / 2 + 1;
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

// In large images that are much wider than high, phases of single precision miss their ring. Here they are quotients of
// whole numbers, (2 r)^2 / (16 height) turns, of which whole turns are left out.
struct ExactPhases {
    explicit ExactPhases(Size2D size) : size(size), turn(16 * uint64_t(size.height)) {}

    bool areNeeded() const {
        constexpr int largestSide = 4096, mostTurns = 2048;
        return std::max(size.width, size.height) > largestSide && squareAt(0, 0) > mostTurns * turn;
    }
    [[gnu::noinline]] void compute(float* phases, int x, int y, int count) const {
        const double perTurn = 2 * std::numbers::pi / double(turn);
        for (int i = 0; i < count; ++i) phases[i] = float(double(squareAt(x + i, y) % turn) * perTurn);
    }

private:
    uint64_t squareAt(int64_t x, int64_t y) const {
        const int64_t dx = 2 * x - (size.width - 1), dy = 2 * y - (size.height - 1);
        return uint64_t(dx * dx) + uint64_t(dy * dy);
    }

    const Size2D size;
    const uint64_t turn;
};

template <class T> void computeValues(T* values, int x, int y, int count, Size2D size) {
    alignas(16) float work[chunk];
    float* const waves = std::is_same_v<T, float> ? (float*)values : work;
    if (const ExactPhases exact(size); exact.areNeeded()) exact.compute(waves, x, y, count);
    else computePhases(waves, x, y, count, size);
    krosSin(waves, waves, count);
    for (int i = 0; i < count; ++i) waves[i] = waves[i] * amplitude<T> + middle<T>;
    if constexpr (std::is_integral_v<T>) krosConvert(waves, values, count, RoundNear);
}

template <class T, Layout layout> StatusCode kroiImageJaehne(T* dst, int step, Size2D size) {
    if (const StatusCode status = checkDestination(dst, step, size)) return status;
    const Rows<T> rows = {dst, step};
    const int left = size.width - size.width / 2, upper = size.height - size.height / 2;  // with the middle lines
    T values[chunk], reversed[chunk] = {};
    for (int y = 0; y < upper; ++y)
        for (int x = 0; x < left; x += chunk) {
            const int count = std::min(chunk, left - x);
            computeValues(values, x, y, count, size);
            reverseRow<T>(reversed, values, count);
            putGrey<layout>(rows.row(y), x, values, count);
            putGrey<layout>(rows.row(y), size.width - x - count, reversed, count);
        }
    for (int y = upper; y < size.height; ++y)
        copyPixels<layout>(rows.row(y), rows.row(size.height - 1 - y), size.width);
    return StatusOk;
}

}  // namespace

KRO_EXPORT_GENERATOR(kroiImageJaehne, R)

}  // namespace q6::generate
