// Border copies in every type, and the _L forms of these and of the linear filter.
#include "frame/image.h"
#include "support/volume.h"
#include "support/wide.h"

using namespace test;

namespace {

constexpr Size3D inner = {9, 4, 3}, outer = {14, 7, 6};

// value is a pointer for a constant border, and nothing for a replicated one.
template <class T, class Copy, class... Value> void checkBorder(Copy copy, Value... value) {
    constexpr int left = 3, top = 1, front = 2;
    Volume<T> src(inner), dst(outer, 2), expected(outer);
    expected.fill([&](int x, int y, int z) {
        const int i = std::clamp(x - left, 0, inner.width - 1), j = std::clamp(y - top, 0, inner.height - 1),
                  k = std::clamp(z - front, 0, inner.depth - 1);
        const bool isInside = i == x - left && j == y - top && k == z - front;
        const T choices[] = {src.get(i, j, k), *value...};
        return choices[isInside ? 0 : sizeof...(value)];
    });
    EXPECT_EQ(StatusOk, copy(src.at(), src.planeStep(), src.rowStep(), inner, dst.at(), dst.planeStep(), dst.rowStep(),
                             outer, top, left, front, value...));
    EXPECT_TRUE(sameBits(dst, expected));
}

#define CHECK_BORDERS(t, T)                                               \
    {                                                                     \
        SCOPED_TRACE(#t);                                                 \
        const T value = 77;                                               \
        checkBorder<T>(krorCopyConstBorder_##t##_C1V, &value);            \
        checkBorder<T>(widened(krorCopyConstBorder_##t##_C1V_L), &value); \
        checkBorder<T>(krorCopyReplicateBorder_##t##_C1V);                \
        checkBorder<T>(widened(krorCopyReplicateBorder_##t##_C1V_L));     \
    }

template <class T, class Weight, class Int, class GetSize, class Init, class Filter>
Volume<T> filtered(GetSize getSize, Init init, Filter filter) {
    constexpr Size3D mask = {3, 1, 3};
    const Weight kernel[] = {0.125, 0.25, 0, -0.5, 1, 0.25, 0.0625, -0.25, 0.0625};
    const DataType type = q6::dataTypeOf<T>, kernelType = q6::dataTypeOf<Weight>;
    Int specBytes = 0, bufferBytes = 0;
    EXPECT_EQ(StatusOk, getSize(mask, inner, type, kernelType, 1, &specBytes, &bufferBytes));
    Block spec(specBytes), buffer(bufferBytes);
    EXPECT_EQ(StatusOk, init(kernel, mask, type, 1, spec));
    Volume<T> src(inner), dst(inner, sizeof(Int));
    EXPECT_EQ(StatusOk, filter(src.at(), src.planeStep(), src.rowStep(), dst.at(), dst.planeStep(), dst.rowStep(),
                               inner, BorderReplicate, nullptr, spec, buffer));
    return dst;
}

#define COMPARE_FILTERS(t, T, w, Weight)                                                                        \
    EXPECT_TRUE(sameBits(                                                                                       \
        filtered<T, Weight, int64_t>(widened(krorFilterBorderGetSize_L), widened(krorFilterBorderInit_##w##_L), \
                                     widened(krorFilterBorder_##t##_C1V_L)),                                    \
        filtered<T, Weight, int>(krorFilterBorderGetSize, krorFilterBorderInit_##w, krorFilterBorder_##t##_C1V)))

}  // namespace

TEST(VolumeForms, Borders) {
    CHECK_BORDERS(8u, uint8_t);
    CHECK_BORDERS(16u, uint16_t);
    CHECK_BORDERS(16s, int16_t);
    CHECK_BORDERS(32f, float);
    CHECK_BORDERS(64f, double);
}

TEST(VolumeForms, WideFiltersAreTheSame) {
    COMPARE_FILTERS(8u, uint8_t, 32f, float);
    COMPARE_FILTERS(16u, uint16_t, 32f, float);
    COMPARE_FILTERS(16s, int16_t, 32f, float);
    COMPARE_FILTERS(32f, float, 32f, float);
    COMPARE_FILTERS(64f, double, 64f, double);
}
