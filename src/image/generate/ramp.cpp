// Ramps along x, along y, or with the product of both.
#include "kernels/row/ramp.h"

#include "frame/steps.h"
#include "image/generate/exports.h"
#include "image/generate/grey_rows.h"
#include "kernels/row/convert.h"

namespace q6::generate {
namespace {

// The value at place p is offset + slope * p, where p is a column, a row or the product of both.
struct Ramp {
    float offset, slope;
};

// Values are made a kilobyte at a time. Callers see that in AC4 ramps along x, whose sums begin anew there.
template <class T> constexpr int chunk = 1024 / sizeof(T);

// Halves are rounded away from zero, by adding one half in single precision. NaN becomes 0.
template <class T, int N> KRO_INLINE Lanes<T, N> asElements(Lanes<float, N> v) {
    using Floats = Lanes<float, N>;
    if constexpr (std::is_same_v<T, float>) {
        return v;
    } else {
        v = maximum(withoutNaN(v), Floats(std::numeric_limits<T>::min()));
        // The mask leaves only the sign bit, so the half takes the sign of v: 2.5 becomes 3, -2.5
        // becomes -3, and 2.4 becomes 2.9, which is cut to 2.
        return roundTo<T, TowardZero>(v + ((v & -0.0f) | 0.5f));
    }
}

// Places are converted to single precision first, so beyond 2^24 neighbouring ones can give the
// same value.
template <class T, int N> KRO_INLINE Lanes<T, N> valuesAt(Ramp ramp, Lanes<int32_t, N> places) {
    return asElements<T>(toFloat(places) * ramp.slope + ramp.offset);
}

template <Layout layout, class T> void alongX(Rows<T> dst, Size2D size, Ramp ramp) {
    if constexpr (layout.keepsAlpha()) {
        alignas(64) T values[chunk<T>];
        float start = ramp.offset;
        for (int64_t x = 0; x < size.width; x += chunk<T>) {
            // The width decides, not x, so one way holds for the whole row. Wide rows compute each
            // start from x in double precision; others add up in single precision and carry
            // rounding errors from chunk to chunk.
            if (size.width > longestSummedRamp) start = float(ramp.offset + double(ramp.slope) * double(x));
            else if (x > 0) start += float(chunk<T>) * ramp.slope;
            const int64_t count = std::min<int64_t>(chunk<T>, size.width - x);
            krosVectorSlope(values, count, start, ramp.slope);
            putGrey<layout>(dst.first, x, values, count);
        }
    } else {
        // The first row is its own buffer: one value per pixel, packed at the front. With three
        // channels and width 4, value 3 then moves to elements 9 to 11.
        krosVectorSlope(dst.first, size.width, ramp.offset, ramp.slope);
        if constexpr (layout.channels > 1)  // from the end, so that every value is read before its place is taken
            for (int64_t x = size.width - 1; x >= 0; --x) putGreyPixel<layout>(dst.first, x, load(dst.first + x));
    }
    for (int y = 1; y < size.height; ++y) copyPixels<layout>(dst.row(y), dst.first, size.width);
}

template <Layout layout, class T> void alongY(Rows<T> dst, Size2D size, Ramp ramp) {
    for (int y = 0; y < size.height; ++y) {
        // Every lane holds y, so the first one is enough. Offset 10 and slope 2.5 give 17.5 in row
        // 3, stored as 18 in integer types.
        const T value = valuesAt<T>(ramp, Lanes<int32_t, 16 / sizeof(T)>(y)).get(0);
        T* const row = dst.row(y);
        // A flat fill would overwrite alpha, so layouts that keep it go pixel by pixel.
        if constexpr (!layout.keepsAlpha()) fillRow(row, int64_t(size.width) * layout.channels, &value);
        else
            for (int64_t x = 0; x < size.width; ++x) putGreyPixel<layout>(row, x, value);
    }
}

// x * y wraps in 32 bits.
template <Layout layout, class T> void alongProduct(Rows<T> dst, Size2D size, Ramp ramp) {
    constexpr int N = 16 / sizeof(T);
    using Integers = Lanes<int32_t, N>;
    // Running sums of ones, less one, are the columns 0 to N - 1.
    const Integers firstColumns = runningSums<1>(Integers(1)) - 1;
    T values[chunk<T>];
    for (int y = 0; y < size.height; ++y) {
        Integers products = firstColumns * y;
        // For y = 3 and N = 4 the products 0, 3, 6, 9 are followed by 12, 15, 18, 21. They run on
        // across chunks, as only the last chunk can be short.
        const Integers advance = Integers(y) * N;
        for (int64_t x = 0; x < size.width; x += chunk<T>) {
            const int64_t count = std::min<int64_t>(chunk<T>, size.width - x);
            // The last step may make values beyond count. They still fit, since a chunk is a
            // multiple of N, and are not passed on.
            for (int i = 0; i < count; i += N) {
                valuesAt<T>(ramp, products).store(values + i);
                products = products + advance;
            }
            putGrey<layout>(dst.row(y), x, values, count);
        }
    }
}

template <class T, Layout layout>
StatusCode kroiImageRamp(T* dst, int step, Size2D size, float offset, float slope, RampAxis axis) {
    if (const StatusCode status = checkDestination(dst, step, size)) return status;
    const Rows<T> rows = {dst, stepTowardZero<T>(step)};
    if (axis == RampAxisX) alongX<layout>(rows, size, {offset, slope});
    else if (axis == RampAxisY) alongY<layout>(rows, size, {offset, slope});
    else if (axis == RampAxisXY) alongProduct<layout>(rows, size, {offset, slope});
    return StatusOk;
}

}  // namespace

KRO_EXPORT_GENERATOR(kroiImageRamp, R)

}  // namespace q6::generate
