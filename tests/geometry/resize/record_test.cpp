// Size queries, initialisers, their tables, and what a record tells about tiles.
#include "geometry/resize/record.h"

#include <kro/resize.h>

#include <cmath>
#include <numbers>
#include <utility>

#include "support/memory.h"
#include "support/rounding.h"

namespace {

using namespace test;
using namespace q6::resize;

struct Memory {
    ResizeRecord* operator->() { return q6::recordIn<ResizeRecord>(spec.data()); }
    Block spec{16384}, init{4096};
};

template <class T> std::vector<T> firstOf(const T* values, int count) { return {values, values + count}; }

TEST(ResizeRecord, Sizes) {
    const struct {
        Size2D src, dst;
        int interpolation;
        bool isDouble, antialiasing;
        StatusCode status;
        int spec = -1, init = -1;
    } cases[] = {{{1, 1}, {1, 1}, InterNearest, false, false, StatusOk, 656, 64},
                 {{1, 1}, {1, 1}, InterNearest, false, true, WarningAntialiasingIgnored, 656, 64},
                 {{100, 100}, {40, 40}, InterLinear, false, false, StatusOk, 1424, 64},
                 {{100, 100}, {40, 40}, InterLinear, true, false, StatusOk, 1920, 64},
                 {{100, 100}, {40, 40}, InterCubicBC, false, false, StatusOk, 2960, 576},
                 {{100, 100}, {40, 40}, InterLanczos, false, false, StatusOk, 4240, 576},
                 {{100, 80}, {40, 30}, InterSuper, false, false, StatusOk, 748, 64},
                 {{10, 100}, {40, 40}, InterLinear, false, true, StatusOk, 2992, 1088},
                 {{100, 100}, {40, 40}, InterCubicBC, true, true, StatusOk, 13712, 1088},
                 {{0, -1}, {1, 1}, 4, false, false, WarningNothingDone, 0, 0},
                 {{1, -1}, {1, 1}, 4, false, false, StatusBadSize},
                 {{1, 1}, {1, 1}, 4, false, false, StatusBadInterpolation},
                 {{1, 1}, {1, 1}, 0, false, false, StatusUnsupportedMode},
                 {{9, 9}, {1, 1}, InterCubicBC, true, false, StatusUnsupportedMode},
                 {{1, 2}, {1, 1}, InterLinear, false, false, StatusBadSize},
                 {{4, 3}, {1, 1}, InterLanczos, false, false, StatusBadSize},
                 {{4, 3}, {4, 4}, InterSuper, false, false, StatusBadSize},
                 {{4, 4}, {INT32_MAX, 4}, InterNearest, false, false, StatusSizeTooLarge}};
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        int spec = -1, init = -1;
        const auto getSize = each.isDouble ? kroiResizeGetSize_64f : kroiResizeGetSize_16s;
        EXPECT_EQ(getSize(each.src, each.dst, each.interpolation, each.antialiasing, &spec, &init), each.status);
        EXPECT_EQ(spec, each.spec);
        EXPECT_EQ(init, each.init);
    }
    int64_t spec = 0, init = 0;
    const auto wide = [&](int64_t side, int dataType, int interpolation, uint32_t antialiasing) {
        return kroiResizeGetSize_L({4, 4}, {side, side}, dataType, interpolation, antialiasing, &spec, &init);
    };
    EXPECT_EQ(wide(1 << 25, DataType64f, InterCubicBC, 0), StatusUnsupportedDataType);
    EXPECT_EQ(wide(1 << 25, DataType64f, InterLinear, 1), StatusUnsupportedMode);
    EXPECT_EQ(wide(1 << 25, DataType64f, InterLinear, 2), StatusSizeTooLarge);
    EXPECT_EQ(wide((1 << 25) - 1, DataType8u, InterLanczos, 1), StatusOk);
}

TEST(ResizeRecord, InitialisersCheckInTheirOrder) {
    Memory m;
    const Size2DL small = {3, 3}, fine = {8, 8}, huge = {1 << 25, 8};
    EXPECT_EQ(kroiResizeCubicInit_32f({0, 0}, {1, 1}, 0, 0, m.spec, nullptr), StatusNullPointer);
    EXPECT_EQ(kroiResizeLinearInit_8u({-1, 4}, {1, 0}, m.spec), WarningNothingDone);
    EXPECT_EQ(kroiResizeLanczosInit_8u({1, 1}, {1, 1}, 4, m.spec, m.init), StatusUnsupportedMode);
    EXPECT_EQ(kroiResizeLanczosInit_8u({5, 6}, {1, 1}, 3, m.spec, m.init), StatusBadSize);
    EXPECT_EQ(kroiResizeLanczosInit_L(small, huge, DataType64f, 2, m.spec, m.init), StatusUnsupportedDataType);
    EXPECT_EQ(kroiResizeCubicInit_L(small, huge, DataType64f, 0, 0, m.spec, m.init), StatusBadSize);
    EXPECT_EQ(kroiResizeNearestInit_L(fine, huge, DataType64f, m.spec), StatusUnsupportedDataType);
    EXPECT_EQ(kroiResizeLinearInit_L(fine, huge, DataType64f, m.spec), StatusSizeTooLarge);
}

TEST(ResizeRecord, Modes) {
    Memory m;
    const Size2DL side = {8, 8};
    const auto holds = [&](uint32_t mode, uint32_t calcType, uint32_t dataType) {
        return m->mode == mode && m->calcType == calcType && m->dataType == dataType &&
               (mode == HintFast) == (m->axisX.weightsQ14 != nullptr);
    };
    kroiResizeLinearInit_8u_L(side, side, HintNone, m.spec);
    EXPECT_TRUE(holds(HintFast, DataType16s, DataType8u));
    EXPECT_EQ(kroiResizeSetMode(HintAccurate, m.spec), StatusOk);
    EXPECT_TRUE(holds(HintAccurate, DataType32f, DataType8u));
    EXPECT_EQ(m->tag, q6::TagResizeL);
    EXPECT_EQ(kroiResizeSetMode(HintNone, m.spec), StatusUnsupportedMode);

    kroiResizeCubicInit_8u_L(side, side, HintNone, 0, 0, m.spec, m.init);
    EXPECT_TRUE(holds(HintAccurate, DataType32f, DataType8u));
    kroiResizeCubicInit_L(side, side, DataType32f, 0, 0, m.spec, m.init);
    EXPECT_EQ(kroiResizeSetMode(HintFast, m.spec), StatusOk);
    EXPECT_TRUE(holds(HintFast, DataType32f, DataType8u));
    m->antialiasing = 1;
    EXPECT_EQ(kroiResizeSetMode(HintAccurate, m.spec), StatusUnsupportedMode);

    kroiResizeLanczosInit_L(side, side, DataType32f, 3, m.spec, m.init);
    EXPECT_EQ(kroiResizeSetMode(HintFast, m.spec), StatusUnsupportedMode);
    kroiResizeLinearInit_32f({8, 8}, {8, 8}, m.spec);
    EXPECT_TRUE(holds(HintAccurate, DataType32f, DataType16u));
    kroiResizeNearestInit_8u({8, 8}, {8, 8}, m.spec);
    EXPECT_EQ(kroiResizeSetMode(HintAccurate, m.spec), StatusOk);
    EXPECT_EQ(kroiResizeSetMode(HintFast, m.spec), StatusUnsupportedMode);
}

TEST(ResizeRecord, Positions) {
    Memory m;
    kroiResizeLinearInit_16u({2, 4}, {4, 2}, m.spec);
    EXPECT_EQ(firstOf(m->axisX.index, 4), (std::vector{-1, 0, 0, 1}));
    EXPECT_EQ(firstOf(m->axisX.weights32f, 4), (std::vector{0.75f, 0.25f, 0.75f, 0.25f}));
    EXPECT_EQ(firstOf(m->axisY.index, 2), (std::vector{0, 2}));
    EXPECT_TRUE(m->axisX.headCount == 1 && m->axisX.tailCount == 1 && m->axisY.headCount + m->axisY.tailCount == 0);
    kroiResizeLinearInit_8u({2, 4}, {4, 2}, m.spec);
    EXPECT_EQ(firstOf(m->axisX.weightsQ14, 4), (std::vector<int16_t>{4096, 12288, 12288, 4096}));
    EXPECT_EQ(firstOf(m->axisY.weightsQ14, 2), (std::vector<int16_t>{8192, 8192}));
    kroiResizeNearestInit_8u({3, 1 << 22}, {2, 2}, m.spec);
    EXPECT_EQ(firstOf(m->axisX.index, 2), (std::vector{0, 2}));
    EXPECT_EQ(firstOf(m->axisY.index, 2), (std::vector{(1 << 20) - 1, 3 << 20}));  // ties go up beyond 2^20
}

// The weights of 11 to 29 pixels, against a kernel that is normalised here.
template <class Kernel> void expectWeights(Memory& m, double tolerance, Kernel kernel) {
    const int radius = int(m->radiusX), taps = 2 * radius;
    for (const int mode : {HintAccurate, HintFast}) {
        ASSERT_EQ(kroiResizeSetMode(mode, m.spec), StatusOk);
        for (int i = 0; i < 29; ++i) {
            const double first = m->axisX.index[i] - radius + 1 - ((i + 0.5) * 11 / 29 - 0.5);
            double sum = 0;
            for (int k = 0; k < taps; ++k) sum += kernel(std::fabs(first + k));
            for (int k = 0; k < taps; ++k) {
                const double expected = kernel(std::fabs(first + k)) / sum;
                if (mode == HintFast)
                    EXPECT_NEAR(m->axisX.weightsQ14[i * taps + k] / 16384.0, expected, tolerance + 0x1p-14);
                else EXPECT_NEAR(m->axisX.weights32f[i * taps + k], expected, tolerance);
            }
        }
    }
}

TEST(ResizeRecord, CubicWeights) {
    Memory m;
    for (const auto& pair : {std::pair{0.0f, 0.5f}, {1.0f, 0.0f}, {0.5f, 0.3f}, {0.25f, 0.75f}}) {
        const double b = pair.first, c = pair.second;
        kroiResizeCubicInit_8u({11, 4}, {29, 2}, pair.first, pair.second, m.spec, m.init);
        expectWeights(m, 5e-7, [=](double x) {
            if (x < 1) return (12 - 9 * b - 6 * c) * x * x * x + (-18 + 12 * b + 6 * c) * x * x + 6 - 2 * b;
            return (-b - 6 * c) * x * x * x + (6 * b + 30 * c) * x * x - (12 * b + 48 * c) * x + 8 * b + 24 * c;
        });
    }
    kroiResizeCubicInit_8u_L({4, 4}, {2, 2}, HintFast, 0, 0.5f, m.spec, m.init);
    EXPECT_EQ(firstOf(m->axisY.weightsQ14, 4), (std::vector<int16_t>{-1023, 9216, 9216, -1023}));
    EXPECT_EQ(kroiResizeCubicInit_8u_L({4, 4}, {9, 9}, HintFast, NAN, 1e30f, m.spec, m.init), StatusOk);
}

TEST(ResizeRecord, LanczosWeights) {
    Memory m;
    const auto sinc = [](double x) {
        return x == 0 ? 1 : std::sin(std::numbers::pi * x) / (std::numbers::pi * x);
    };
    for (const uint32_t lobes : {2, 3}) {
        const Environment callers(_MM_MASK_MASK);
        kroiResizeLanczosInit_8u({11, 6}, {29, 2}, lobes, m.spec, m.init);
        EXPECT_EQ(_mm_getcsr() & ~_MM_EXCEPT_MASK, unsigned(_MM_MASK_MASK));
        expectWeights(m, 6e-5, [=](double x) { return sinc(x) * sinc(x / lobes); });
    }
}

TEST(ResizeRecord, BufferSizes) {
    Memory m;
    int bytes = -1;
    const auto bufferSize = [&](Size2D tile, uint32_t channels, StatusCode status = StatusOk) {
        EXPECT_EQ(kroiResizeGetBufferSize_8u(m.spec, tile, channels, &bytes), status);
        return bytes;
    };
    EXPECT_EQ(bufferSize({0, -1}, 2, WarningNothingDone), 0);
    bufferSize({1, -1}, 2, StatusRecordMismatch);
    kroiResizeLinearInit_8u({100, 100}, {40, 40}, m.spec);
    bufferSize({1, -1}, 2, StatusUnsupportedChannels);
    bufferSize({1, -1}, 1, StatusBadSize);
    EXPECT_EQ(bufferSize({40, 40}, 1), 704);
    EXPECT_EQ(bufferSize({50, 50}, 1, WarningRegionReduced), 704);
    EXPECT_EQ(kroiResizeGetBufferSize_64f(m.spec, {1, 1}, 1, &bytes), StatusRecordMismatch);
    kroiResizeLinearInit_64f({100, 100}, {40, 40}, m.spec);
    EXPECT_EQ(bufferSize({40, 40}, 1), 384 + 3 * 320 + 32);
    kroiResizeLanczosInit_8u({100, 100}, {40, 40}, 3, m.spec, m.init);
    EXPECT_EQ(bufferSize({40, 40}, 3), 384 + 6 * 480);
    kroiResizeNearestInit_8u({100, 100}, {40, 40}, m.spec);
    EXPECT_EQ(bufferSize({40, 40}, 4), 384);
}

TEST(ResizeRecord, SourceRegions) {
    Memory m;
    kroiResizeLinearInit_8u({4, 4}, {8, 2}, m.spec);
    Point2D offset = {};
    Size2D size = {};
    const auto region = [&](Point2D at, Size2D tile, StatusCode status = StatusOk) {
        EXPECT_EQ(kroiResizeGetSrcRoi_8u(m.spec, at, tile, &offset, &size), status);
        return std::vector{offset.x, offset.y, size.width, size.height};
    };
    EXPECT_EQ(region({0, 0}, {4, 1}), (std::vector{0, 0, 2, 1}));
    EXPECT_EQ(region({3, 1}, {8, 2}), (std::vector{1, 2, 3, 2}));
    EXPECT_EQ(region({3, 1}, {INT32_MAX, 2}, WarningRegionReduced), (std::vector{1, 2, 3, 2}));
    region({8, 0}, {0, 1}, StatusBadSize);
    region({8, 0}, {1, 1}, StatusOutOfRange);

    BorderSize border = {};
    EXPECT_EQ(kroiResizeGetBorderSize_L(m.spec, &border), StatusRecordMismatch);
    kroiResizeLanczosInit_L({6, 6}, {9, 9}, DataType8u, 3, m.spec, m.init);
    EXPECT_EQ(kroiResizeGetBorderSize_L(m.spec, &border), StatusOk);
    EXPECT_TRUE(border.borderLeft == 3 && border.borderTop == 3 && border.borderRight == 3 && border.borderBottom == 3);
}

}  // namespace
