// The initialisers of antialiasing: a filter that is stretched by the ratio along an axis that shrinks.
#include <kro/resize_smooth.h>

#include <cmath>
#include <initializer_list>
#include <numbers>

#include "frame/export.h"
#include "frame/float_environment.h"
#include "geometry/lanczos.h"
#include "geometry/resize/checks.h"
#include "geometry/resize/sizes.h"
#include "geometry/resize/weights.h"
#include "kernels/row/one_value.h"

namespace q6::resize {

namespace {

struct Filter {
    InterpolationType interpolation;
    uint32_t radius;  // before stretching; the lobes of Lanczos
    Cubic cubic = {0, 0};

    uint32_t stretchedRadius(const ResizeAxis& axis) const {
        if (axis.dstLen >= axis.srcLen) return radius;
        return uint32_t(int64_t(krosCeilOne(radius * axis.ratio())));
    }

    // Weights of single precision round on the way; only the cubic and the sines are always computed in doubles.
    template <class Weight> double at(Weight distance) const {
        if (distance >= Weight(radius)) return 0;
        if (interpolation == InterLinear) return 1 - distance;
        if (interpolation == InterCubicBC) return distance < 1 ? cubic.near(distance) : cubic.far(distance);
        return sinc(distance) * sinc(distance / Weight(radius));
    }
};

template <class Weight>
void weighPosition(Weight* weights, const Filter& filter, int64_t radius, Weight distance, double scale) {
    // A position on a source pixel takes that alone. Sines of a rounded pi would let the others in by a trace, which
    // shows where integers are truncated.
    const bool isOnPixel = filter.interpolation == InterLanczos && scale == 1 && distance == std::trunc(distance);
    Weight sum = 0;
    for (int64_t k = 0; k < 2 * radius; ++k) {
        const Weight stretched = Weight(opaque(std::fabs(distance * scale)));  // the sign goes before the rounding
        weights[k] = isOnPixel ? Weight(stretched == 0) : Weight(filter.at(stretched) * scale);
        sum += weights[k];
        distance += 1;
    }
    for (int64_t k = 0; k < 2 * radius; ++k) weights[k] /= sum;
}

template <class Weight>
[[gnu::noinline]] Weight* weighAxis(ResizeAxis& axis, const Filter& filter, int64_t radius, Cursor& block,
                                    Cursor& initBuffer) {
    double* const fractions = initBuffer.take<double>(axis.dstLen);
    placePositions(axis, int(radius), fractions);
    Weight* const weights = block.take<Weight>(ByteCount(axis.dstLen) * 2 * radius, 32);
    const double scale = axis.dstLen < axis.srcLen ? double(axis.dstLen) / double(axis.srcLen) : 1;
    const auto firstDistance = [=](int64_t i) {
        return Weight(double(1 - radius) - load(fractions + i));
    };
    weighPeriods(axis, 2 * radius, weights, firstDistance, [&](int64_t first, int64_t count) {
        for (int64_t i = first; i < first + count; ++i)
            weighPosition(weights + i * 2 * radius, filter, radius, firstDistance(i), scale);
    });
    return weights;
}

void addWeights(ResizeRecord& record, const Filter& filter, Cursor& block, Cursor initBuffer) {
    for (ResizeAxis* axis : {&record.axisY, &record.axisX}) {
        const int64_t radius = axis == &record.axisX ? record.radiusX : record.radiusY;
        if (record.calcType == DataType64f)
            axis->weights64f = weighAxis<double>(*axis, filter, radius, block, initBuffer);
        else axis->weights32f = weighAxis<float>(*axis, filter, radius, block, initBuffer);
    }
    ResizeAxis& x = record.axisX;
    if (record.radiusX == 1 && x.weights32f) {  // as the linear row pass takes them
        x.secondWeights = block.take<float>(x.dstLen, 32);
        for (int64_t i = 0; i < x.dstLen; ++i) x.secondWeights[i] = x.weights32f[2 * i + 1];
    }
}

void build(ResizeSpec* spec, RecordTag tag, Size2DL src, Size2DL dst, DataType calcType, const Filter& filter,
           uint8_t* initBuffer) {
    Cursor block(spec, recordSizes(src, dst, filter.interpolation, calcType == DataType64f, true).record);
    ResizeRecord& record = *block.take<ResizeRecord>(1, 64);
    record = recordOf(src, dst);
    record.calcType = calcType;
    record.interpolation = filter.interpolation == InterLinear ? InterLinear : InterCubicBC;  // also for Lanczos
    record.antialiasing = 1;
    record.radiusX = record.borderLeft = record.borderRight = filter.stretchedRadius(record.axisX);
    record.radiusY = record.borderTop = record.borderBottom = filter.stretchedRadius(record.axisY);
    record.axisY.index = block.take<int32_t>(dst.height);
    record.axisX.index = block.take<int32_t>(dst.width);
    if (filter.interpolation == InterLinear) {
        const FlushToZeroScope flushing;
        addWeights(record, filter, block, Cursor(initBuffer));
    } else {
        addWeights(record, filter, block, Cursor(initBuffer));
    }
    record.tag = tag;
}

// Only _L functions name a type, and it makes no difference to their records.
template <class Int, class Weight>
StatusCode initialise(SizeOf<Int> srcSize, SizeOf<Int> dstSize, const Filter& filter, ResizeSpec* spec, uint8_t* buffer,
                      int dataType = DataType32f) {
    const Size2DL src = wide(srcSize), dst = wide(dstSize);
    if (const StatusCode status = checkSides(anyNull(spec, buffer), src, dst)) return status;
    if (filter.interpolation == InterLanczos && !isOneOf(filter.radius, 2u, 3u)) return StatusUnsupportedMode;
    if (!isCommonType(dataType)) return StatusUnsupportedDataType;
    if (isTooLarge<Int>(src, dst)) return StatusSizeTooLarge;
    build(spec, resizeTag<Int>, src, dst, dataTypeOf<Weight>, filter, buffer);
    return StatusOk;
}

template <class Weight> StatusCode linearInit(Size2D src, Size2D dst, ResizeSpec* spec, uint8_t* buffer) {
    return initialise<int, Weight>(src, dst, {InterLinear, 1}, spec, buffer);
}
StatusCode linearInitFor(Size2DL src, Size2DL dst, int dataType, ResizeSpec* spec, uint8_t* buffer) {
    return initialise<int64_t, float>(src, dst, {InterLinear, 1}, spec, buffer, dataType);
}

template <class Weight>
StatusCode cubicInit(Size2D src, Size2D dst, Weight b, Weight c, ResizeSpec* spec, uint8_t* buffer) {
    return initialise<int, Weight>(src, dst, {InterCubicBC, 2, {b, c}}, spec, buffer);
}
StatusCode cubicInitFor(Size2DL src, Size2DL dst, int dataType, float b, float c, ResizeSpec* spec, uint8_t* buffer) {
    return initialise<int64_t, float>(src, dst, {InterCubicBC, 2, {b, c}}, spec, buffer, dataType);
}

template <class Weight>
StatusCode lanczosInit(Size2D src, Size2D dst, uint32_t lobes, ResizeSpec* spec, uint8_t* buffer) {
    return initialise<int, Weight>(src, dst, {InterLanczos, lobes}, spec, buffer);
}
StatusCode lanczosInitFor(Size2DL src, Size2DL dst, int dataType, uint32_t lobes, ResizeSpec* spec, uint8_t* buffer) {
    return initialise<int64_t, float>(src, dst, {InterLanczos, lobes}, spec, buffer, dataType);
}

}  // namespace

#define KRO_EXPORT_INITIALISERS(name, function) \
    KRO_EXPORT(name, function<float>)           \
    KRO_EXPORT(name##_64f, function<double>)    \
    KRO_EXPORT(name##_L, function##For)
KRO_EXPORT_INITIALISERS(kroiResizeAntialiasingLinearInit, linearInit)
KRO_EXPORT_INITIALISERS(kroiResizeAntialiasingCubicInit, cubicInit)
KRO_EXPORT_INITIALISERS(kroiResizeAntialiasingLanczosInit, lanczosInit)

}  // namespace q6::resize
