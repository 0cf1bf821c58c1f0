// The arguments of a perspective warp, and its record in a block of exactly the queried size.
#pragma once

#include <kro/warp_coefficients.h>

#include "geometry/warp/prepared.h"

namespace test {

using q6::warp::Perspective;

inline constexpr Perspective identity = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
// Moves everything 500 columns to the right, past the 27 columns of the default destination.
inline constexpr Perspective faraway = {{{1, 0, 500}, {0, 1, 0}, {0, 0, 1}}};

// An aggregate with working defaults, so a test names only what it changes. Designated
// initialisers must follow the order of declaration, so moving a field breaks the tests that use
// them.
struct PerspectiveCase {
    Size2D src = {20, 13}, dst = {27, 19};
    Perspective map = {{{1.1, 0.2, 2.3}, {-0.1, 1.2, 3.1}, {0.004, 0.007, 1}}};
    int interpolation = InterLinear, border = BorderUntouched;
    Rect2D roi = kroiWarpGetRectInfinite();
    int direction = WarpForward, dataType = DataType8u, channels = 1;
    double b = 1.0 / 3, c = 1.0 / 3;
    const double* values = borderValues;
    int smoothEdge = 0;

    StatusCode query(int* specBytes, int* initBytes) const {
        return kroiWarpPerspectiveGetSize(src, roi, dst, dataType, map.c, interpolation, direction, border, specBytes,
                                          initBytes);
    }
    StatusCode init(WarpSpec* spec) const {
        // Only the cubic initialiser takes b, c and a buffer to work in. Any other interpolation,
        // even an invalid one, ends up at the nearest or linear initialiser, which is not told of
        // it.
        if (interpolation == InterCubicBC)
            return kroiWarpPerspectiveCubicInit(src, roi, dst, dataType, map.c, direction, channels, b, c, border,
                                                values, smoothEdge, spec, Block(64));
        const auto init =
            interpolation == InterNearest ? kroiWarpPerspectiveNearestInit : kroiWarpPerspectiveLinearInit;
        return init(src, roi, dst, dataType, map.c, direction, channels, border, values, smoothEdge, spec);
    }
};

// Straightens a road that narrows towards the horizon, a row of the photograph.
inline PerspectiveCase roadView(Rect2D page, double horizon) {
    // Backward, because the transform leads from the page, which is the destination, to the road
    // in the photograph.
    PerspectiveCase warp = {.src = {80, 60}, .dst = {80, 60}, .direction = WarpBackward};
    // Widths grow with the distance from the horizon: with the horizon at 0 the road is 40 wide at
    // row 30 and 80 wide at row 60, and its sides meet at (40, 0).
    const double far = 30, near = 60, farWidth = (far - horizon) * 4 / 3, nearWidth = (near - horizon) * 4 / 3;
    const double road[4][2] = {
        {40 - farWidth / 2, far}, {40 + farWidth / 2, far}, {40 + nearWidth / 2, near}, {40 - nearWidth / 2, near}};
    EXPECT_EQ(kroiGetPerspectiveTransform(page, road, warp.map.c), StatusOk);
    return warp;
}

// Members are initialised in the order they are declared, and each step needs the one before: the
// query writes specBytes, the block takes its size from that, and the initialiser fills the block.
struct PreparedPerspective {
    explicit PreparedPerspective(const PerspectiveCase& warp)
        : queried(warp.query(&specBytes, &initBytes)), block(specBytes), status(warp.init(block)) {}
    q6::warp::WarpRecord record() { return q6::warp::recordAt(block); }

    int specBytes = 4096, initBytes = 0;  // where the query fails, the initialiser is tried all the same
    const StatusCode queried;
    Block block;
    const StatusCode status;
};

}  // namespace test
