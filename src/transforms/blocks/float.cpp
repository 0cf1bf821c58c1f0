// 8 x 8 blocks of floats: a butterfly for the rows, the same for the columns, and one table that makes up for the gains
// of both. The order of operations is part of the result.
#include "transforms/blocks/float.h"

#include <kro/block_dct.h>

#include <array>

#include "frame/export.h"
#include "simd/reorder.h"
#include "transforms/blocks/block.h"

namespace q6::blocks {
namespace {

using Floats = Lanes<float, 4>;
using Points = std::array<Floats, 8>;  // of four transforms side by side

// cosines[k] is cos(k pi / 16), and sin((8 - k) pi / 16).
constexpr double cosines[8] = {1.0,
                               0.98078528040323044913,
                               0.92387953251128675613,
                               0.83146961230254523708,
                               0.70710678118654752440,
                               0.55557023301960222474,
                               0.38268343236508977173,
                               0.19509032201612826785};
constexpr double tangent2 = cosines[6] / cosines[2], cosine2Less6 = cosines[2] - cosines[6];

constexpr float cos4 = float(cosines[4]), twiceCos4 = float(2 * cosines[4]), twiceCos6 = float(2 * cosines[6]);
constexpr float tan2 = float(tangent2), overCos2 = float(1 / cosines[2]), cos2Less6 = float(cosine2Less6);

// Every frequency's orthonormal factor over the gain of the butterfly, for rows and columns together.
struct Norms {
    alignas(16) float of[8][8] = {};
    constexpr explicit Norms(std::array<double, 8> factors) {
        for (int v = 0; v < 8; ++v)
            for (int u = 0; u < 8; ++u) of[v][u] = float(factors[v] * factors[u]);
    }
};
constexpr Norms forwardNorms({cosines[4] / 2, cosines[7] / (2 * tangent2), 1 / (4 * cosines[2]), cosines[5] / 2,
                              cosines[4] / 2, cosines[3] / 2, 1 / (4 * cosines[6]), cosines[1] / (2 * tangent2)});
constexpr Norms inverseNorms({cosines[4] / 2, cosines[1] / (2 * cosine2Less6), cosines[2] / 2,
                              cosines[3] / (2 * cosine2Less6), cosines[4] / 2, cosines[5] / (2 * cosine2Less6),
                              cosines[6] / 2, cosines[7] / (2 * cosine2Less6)});

KRO_INLINE Points forward(const Points& x) {
    const Floats sum07 = x[0] + x[7], sum16 = x[1] + x[6], sum25 = x[2] + x[5], sum34 = x[3] + x[4];
    const Floats e0 = sum16 + sum25, e1 = sum16 - sum25, e2 = sum07 - sum34, e3 = sum07 + sum34;
    const Floats z = (e1 + e2) * cos4;

    const Floats dif07 = x[0] - x[7], dif16 = x[1] - x[6], dif25 = x[2] - x[5], dif34 = x[3] - x[4];
    const Floats o0 = dif34 + dif25, o1 = dif25 + dif16, o2 = dif16 + dif07;
    const Floats p0 = overCos2 * dif07, p1 = twiceCos6 * o1;
    const Floats a = tan2 * o0 + o2, b = p0 + p1, c = p0 - p1, d = o0 - tan2 * o2;
    return {e0 + e3, a + b, e2 + z, c - d, e3 - e0, d + c, e2 - z, b - a};
}

// scaled(value, k) applies the factor of frequency k, which 0 and 4 have in common.
template <class Scale> KRO_INLINE Points inverse(const Points& x, Scale scaled) {
    const Floats x1 = scaled(x[1], 1), x3 = scaled(x[3], 3), x5 = scaled(x[5], 5), x7 = scaled(x[7], 7);
    const Floats q0 = x3 - x5, q1 = x5 + x3, q2 = x7 + x1, q3 = x1 - x7;
    const Floats odd0 = cos2Less6 * (q1 + q2);
    const Floats odd1 = (tan2 * q0 + q3) - odd0;
    const Floats odd2 = twiceCos6 * (q2 - q1) - odd1;
    const Floats odd3 = (tan2 * q3 - q0) - odd2;

    const Floats x2 = scaled(x[2], 2), x6 = scaled(x[6], 6);
    const Floats e0 = scaled(x[0] + x[4], 0), e4 = scaled(x[0] - x[4], 0);
    const Floats e1 = x6 + x2, e3 = (x2 - x6) * twiceCos4 - e1;
    const Floats even0 = e0 + e1, even1 = e3 + e4, even2 = e4 - e3, even3 = e0 - e1;
    return {even0 + odd0, even1 + odd1, even2 + odd2, even3 + odd3,
            even3 - odd3, even2 - odd2, even1 - odd1, even0 - odd0};
}

// Turns four rows of four, from `first` on, into columns.
KRO_INLINE void turn(Points& points, int first) {
    transposeFour(points[first], points[first + 1], points[first + 2], points[first + 3]);
}

// ofRows(points, y) transforms the four rows from y on, then ofColumns(points, x) the four columns from x on.
template <class OfRows, class OfColumns>
KRO_INLINE void transform(const float* src, float* dst, OfRows ofRows, OfColumns ofColumns) {
    Points halves[2];
#pragma GCC unroll 2
    for (int y = 0; y < 8; y += 4) {
        Points rows =
            arrayOf<8>([&](auto i) KRO_INLINE_LAMBDA { return Floats::load(src + 8 * (y + i % 4) + i / 4 * 4); });
        turn(rows, 0);
        turn(rows, 4);
        rows = ofRows(rows, y);
        turn(rows, 0);
        turn(rows, 4);
#pragma GCC unroll 8
        for (int i = 0; i < 8; ++i) halves[i / 4][y + i % 4] = rows[i];
    }
#pragma GCC unroll 2
    for (int x = 0; x < 8; x += 4) {
        const Points columns = ofColumns(halves[x / 4], x);
#pragma GCC unroll 8
        for (int y = 0; y < 8; ++y) columns[y].store(dst + 8 * y + x);
    }
}

}  // namespace
}  // namespace q6::blocks

using namespace q6;
using namespace q6::blocks;

void q6::forwardDct8x8(const float* src, float* dst) {
    const auto ofRows = [](const Points& points, int) KRO_INLINE_LAMBDA {
        return forward(points);
    };
    const auto ofColumns = [](const Points& points, int x) KRO_INLINE_LAMBDA {
        const Points plain = forward(points);
        return arrayOf<8>([&](auto v) KRO_INLINE_LAMBDA { return plain[v] * Floats::load(&forwardNorms.of[v][x]); });
    };
    transform(src, dst, ofRows, ofColumns);
}

void q6::inverseDct8x8(const float* src, float* dst) {
    const auto ofRows = [](const Points& points, int y) KRO_INLINE_LAMBDA {
        // The table is symmetric: its row k holds the factors of frequency k for all rows.
        return inverse(points,
                       [=](Floats a, int k) KRO_INLINE_LAMBDA { return a * Floats::load(&inverseNorms.of[k][y]); });
    };
    const auto ofColumns = [](const Points& points, int) KRO_INLINE_LAMBDA {
        return inverse(points, [](Floats a, int) KRO_INLINE_LAMBDA { return a; });
    };
    transform(src, dst, ofRows, ofColumns);
}

KRO_EXPORT_BLOCK(kroiDCT8x8Fwd_32f, forwardDct8x8)
KRO_EXPORT_BLOCK(kroiDCT8x8Inv_32f, inverseDct8x8)
