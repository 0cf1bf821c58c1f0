/*
 * Gives roots of unity in two ways. rootOfUnity evaluates sine and cosine in double precision for
 * any n, while QuarterWave looks up the roots of powers of two in one table of sines. That table
 * is a constant up to 1024 points; for more it is computed in the caller's scratch, which must
 * then outlive the QuarterWave.
 */
#include "transforms/row/roots.h"

#include <bit>

#include "kernels/row/one_value.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6::transforms {
namespace {

constexpr double turn = 6.283185307179586;

constexpr int fixedPoints = 1 << QuarterWave::fixedOrder;
constexpr auto fixedSines =
    exact::table<fixedPoints / 4 + 1>([](int k) { return exact::toFloat(exact::sineOfTurn(k, fixedPoints)); });

// Sines of small angles, and cosines of what the larger ones lack of a quarter turn.
[[gnu::noinline]] void computeSines(float* sines, int64_t n) {
    const double step = turn / double(n);
    // For n = 2048 there are 513 entries: the first 257 hold k * step for the sine, the other 256
    // hold (512 - k) * step for the cosine.
    for (int64_t k = 0; k <= n / 4; ++k) sines[k] = float(double(int(std::min(k, n / 4 - k))) * step);
    krosSinAccurate(sines, sines, n / 8 + 1);
    krosCosAccurate(sines + n / 8 + 1, sines + n / 8 + 1, n / 8);
}

}  // namespace

// Only the first eighth of the turn is evaluated, so that symmetric roots are equal and those on the axes are exact.
Root rootOfUnity(int64_t k, int64_t n, double factor) {
    if (2 * k > n) {
        const Root mirrored = rootOfUnity(n - k, n, factor);
        return {mirrored.re, -mirrored.im};
    }
    // Half a turn less k / n is (n - 2k) / 2n. Doubling n keeps both numbers whole for odd n: 2/5
    // becomes 1/10.
    if (4 * k > n) {
        const Root mirrored = rootOfUnity(n - 2 * k, 2 * n, factor);
        return {-mirrored.re, mirrored.im};
    }
    if (8 * k > n) {
        const Root mirrored = rootOfUnity(n - 4 * k, 4 * n, factor);
        return {-mirrored.im, -mirrored.re};
    }
    const double angle = double(k) * (turn / double(n));
    return {float(krosCosOne(angle) * factor), -float(krosSinOne(angle) * factor)};
}

const Root* tableOfRoots(Cursor& memory, int n) {
    Root* const roots = memory.take<Root>(n, alignof(Root));
    for (int k = 0; k < n; ++k) roots[k] = rootOfUnity(k, n);
    return roots;
}

QuarterWave::QuarterWave(int order, void* scratch) : sines(fixedSines.data()), order(std::max(order, fixedOrder)) {
    if (order <= fixedOrder) return;
    computeSines((float*)scratch, int64_t(1) << order);
    sines = (const float*)scratch;
}

Root QuarterWave::root(int64_t k, int64_t n) const {
    // k is stretched to the points of the table: with order 10, root(3, 8) has the angle 3 << 7 =
    // 384, in the second quarter, and gives {-sines[128], -sines[128]}.
    const int64_t quarter = int64_t(1) << (order - 2), angle = k << (order - std::countr_zero(uint64_t(n)));
    if (angle <= quarter) return {sines[quarter - angle], -sines[angle]};
    if (angle <= 2 * quarter) return {-sines[angle - quarter], -sines[2 * quarter - angle]};
    if (angle <= 3 * quarter) return {-sines[3 * quarter - angle], sines[angle - 2 * quarter]};
    return {sines[angle - 3 * quarter], sines[4 * quarter - angle]};
}

}  // namespace q6::transforms
