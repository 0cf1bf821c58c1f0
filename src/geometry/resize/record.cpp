// The initialisers of nearest, linear, cubic and Lanczos records, and the change of a record's mode.
#include <initializer_list>
#include <numeric>

#include "frame/export.h"
#include "frame/float_environment.h"
#include "geometry/resize/checks.h"
#include "geometry/resize/sizes.h"
#include "geometry/resize/weights.h"

namespace q6::resize {

ResizeAxis axisOf(int64_t srcLen, int64_t dstLen) {
    const int64_t common = std::gcd(srcLen, dstLen);
    ResizeAxis axis = {};
    axis.srcLen = uint32_t(srcLen);
    axis.dstLen = uint32_t(dstLen);
    axis.srcPeriod = uint32_t(srcLen / common);
    axis.dstPeriod = uint32_t(dstLen / common);
    return axis;
}

ResizeRecord recordOf(Size2DL src, Size2DL dst) {
    ResizeRecord record = {};
    record.axisY = axisOf(src.height, dst.height);
    record.axisX = axisOf(src.width, dst.width);
    record.srcWidth = src.width;
    record.srcHeight = src.height;
    record.dstWidth = dst.width;
    record.dstHeight = dst.height;
    return record;
}

namespace {

// All that a record is built from, besides its sizes.
struct Method {
    InterpolationType interpolation;
    int dataType;
    HintAlgorithm mode = HintAccurate;
    float b = 0, c = 0;
    uint32_t lobes = 0;
    uint8_t* initBuffer = nullptr;

    bool needsInitBuffer() const { return isOneOf(interpolation, InterCubicBC, InterLanczos); }
    int radius() const {
        if (interpolation == InterLanczos) return int(lobes);
        return interpolation == InterCubicBC ? 2 : interpolation == InterLinear ? 1 : 0;
    }
    DataType calcType() const {
        if (interpolation == InterLinear && mode == HintFast) return DataType16s;
        return dataType == DataType64f ? DataType64f : DataType32f;
    }
};

void addLinearWeights(ResizeRecord& record, Cursor& block) {
    for (ResizeAxis* axis : {&record.axisY, &record.axisX}) {
        if (record.mode == HintFast) {
            const bool inPairs = axis == &record.axisX;
            axis->weightsQ14 = block.take<int16_t>(ByteCount(axis->dstLen) * (inPairs ? 2 : 1));
            placeFixedPositions(*axis, inPairs);
        } else if (record.calcType == DataType64f) {
            axis->weights64f = block.take<double>(axis->dstLen, 64);
            placePositions(*axis, 1, axis->weights64f);
        } else {
            axis->weights32f = block.take<float>(axis->dstLen);
            placePositions(*axis, 1, axis->weights32f);
        }
    }
}

// Cubic and Lanczos weights, made from fractions that lie in the initialiser's buffer. The smallest are flushed to
// zero.
template <class Weight> void addKernelWeights(ResizeRecord& record, Cursor& block, Weight* ResizeAxis::*table) {
    const FlushToZeroScope flushing;
    const int radius = int(record.radiusX);
    Cursor initBuffer(record.initBuffer);
    for (ResizeAxis* axis : {&record.axisY, &record.axisX}) {
        float* const fractions = initBuffer.take<float>(axis->dstLen);
        placePositions(*axis, radius, fractions);
        Weight* const weights = axis->*table = block.take<Weight>(ByteCount(axis->dstLen) * 2 * radius, 32);
        const auto fractionOf = [=](int64_t i) {
            return load(fractions + i);
        };
        weighPeriods(*axis, 2 * radius, weights, fractionOf, [&](int64_t first, int64_t count) {
            Weight* const to = weights + first * 2 * radius;
            if (record.interpolation == InterLanczos) lanczosWeights(fractions + first, count, to, radius);
            else cubicWeights(fractions + first, count, to, record.cubicB, record.cubicC);
        });
    }
}

void build(ResizeSpec* spec, RecordTag tag, Size2DL src, Size2DL dst, const Method& method) {
    Cursor block(spec, recordSizes(src, dst, method.interpolation, method.dataType == DataType64f, false).record);
    ResizeRecord& record = *block.take<ResizeRecord>(1, 64);
    record = recordOf(src, dst);
    record.calcType = method.calcType();
    record.interpolation = method.interpolation;
    record.radiusX = record.radiusY = method.radius();
    record.borderLeft = record.borderTop = record.borderRight = record.borderBottom = method.radius();
    record.mode = method.mode;
    record.dataType = method.dataType;
    record.cubicB = method.b;
    record.cubicC = method.c;
    record.initBuffer = method.initBuffer;
    record.lobes = method.lobes;
    record.axisY.index = block.take<int32_t>(dst.height);
    record.axisX.index = block.take<int32_t>(dst.width);
    if (method.interpolation == InterNearest) {
        placeNearestPositions(record.axisY);
        placeNearestPositions(record.axisX);
    } else if (method.interpolation == InterLinear) {
        addLinearWeights(record, block);
    } else if (method.mode == HintFast) {
        addKernelWeights(record, block, &ResizeAxis::weightsQ14);
    } else {
        addKernelWeights(record, block, &ResizeAxis::weights32f);
    }
    record.tag = tag;
}

// The type that is asked for is not always the one that the record notes.
template <class Int>
StatusCode initialise(SizeOf<Int> srcSize, SizeOf<Int> dstSize, ResizeSpec* spec, int askedType, const Method& method) {
    const Size2DL src = wide(srcSize), dst = wide(dstSize);
    const bool hasNull = !spec || (method.needsInitBuffer() && !method.initBuffer);
    if (const StatusCode status = checkSides(hasNull, src, dst)) return status;
    const bool isTypeServed =
        isCommonType(askedType) || (askedType == DataType64f && method.interpolation == InterLinear);
    if (method.interpolation == InterLanczos) {
        if (!isOneOf(method.lobes, 2u, 3u)) return StatusUnsupportedMode;
        if (!isTypeServed) return StatusUnsupportedDataType;
    }
    if (isTooSmallFor(method.radius(), src)) return StatusBadSize;
    if (!isTypeServed) return StatusUnsupportedDataType;
    if (isTooLarge<Int>(src, dst)) return StatusSizeTooLarge;
    build(spec, resizeTag<Int>, src, dst, method);
    return StatusOk;
}

template <class Int> StatusCode nearestInitFor(SizeOf<Int> src, SizeOf<Int> dst, int dataType, ResizeSpec* spec) {
    return initialise<Int>(src, dst, spec, dataType, {InterNearest, 0});
}
StatusCode nearestInit(Size2D src, Size2D dst, ResizeSpec* spec) {
    return nearestInitFor<int>(src, dst, DataType8u, spec);
}

template <class Int> StatusCode linearInitFor(SizeOf<Int> src, SizeOf<Int> dst, int dataType, ResizeSpec* spec) {
    const HintAlgorithm mode = dataType == DataType8u ? HintFast : HintAccurate;
    return initialise<Int>(src, dst, spec, dataType, {InterLinear, dataType, mode});
}
template <DataType dataType> StatusCode linearInit(Size2D src, Size2D dst, ResizeSpec* spec) {
    return linearInitFor<int>(src, dst, dataType, spec);
}
StatusCode linearInitHinted(Size2DL src, Size2DL dst, int hint, ResizeSpec* spec) {
    const HintAlgorithm mode = hint == HintAccurate ? HintAccurate : HintFast;
    return initialise<int64_t>(src, dst, spec, DataType8u, {InterLinear, DataType8u, mode});
}

HintAlgorithm fastIfAsked(int hint) { return hint == HintFast ? HintFast : HintAccurate; }

Method cubic(int hint, float b, float c, uint8_t* initBuffer) {
    return {InterCubicBC, DataType8u, fastIfAsked(hint), b, c, 0, initBuffer};
}
StatusCode cubicInit(Size2D src, Size2D dst, float b, float c, ResizeSpec* spec, uint8_t* buffer) {
    return initialise<int>(src, dst, spec, DataType8u, cubic(HintAccurate, b, c, buffer));
}
StatusCode cubicInitFor(Size2DL src, Size2DL dst, int dataType, float b, float c, ResizeSpec* spec, uint8_t* buffer) {
    return initialise<int64_t>(src, dst, spec, dataType, cubic(HintAccurate, b, c, buffer));
}
StatusCode cubicInitHinted(Size2DL src, Size2DL dst, int hint, float b, float c, ResizeSpec* spec, uint8_t* buffer) {
    return initialise<int64_t>(src, dst, spec, DataType8u, cubic(hint, b, c, buffer));
}

Method lanczos(int dataType, int hint, uint32_t lobes, uint8_t* initBuffer) {
    return {InterLanczos, dataType, fastIfAsked(hint), 0, 0, lobes, initBuffer};
}
StatusCode lanczosInit(Size2D src, Size2D dst, uint32_t lobes, ResizeSpec* spec, uint8_t* buffer) {
    return initialise<int>(src, dst, spec, DataType8u, lanczos(DataType8u, HintAccurate, lobes, buffer));
}
StatusCode lanczosInitFor(Size2DL src, Size2DL dst, int dataType, uint32_t lobes, ResizeSpec* spec, uint8_t* buffer) {
    return initialise<int64_t>(src, dst, spec, dataType, lanczos(dataType, HintAccurate, lobes, buffer));
}
StatusCode lanczosInitHinted(Size2DL src, Size2DL dst, uint32_t lobes, int hint, ResizeSpec* spec, uint8_t* buffer) {
    return initialise<int64_t>(src, dst, spec, DataType8u, lanczos(DataType8u, hint, lobes, buffer));
}

StatusCode setMode(int hint, ResizeSpec* spec) {
    if (!spec) return StatusNullPointer;
    if (!isOneOf(hint, HintFast, HintAccurate)) return StatusUnsupportedMode;
    const ResizeRecord record = *recordIn<ResizeRecord>(spec);
    if (record.antialiasing) return StatusUnsupportedMode;
    if (record.mode == uint32_t(hint)) return StatusOk;
    const bool hasBothModes = isOneOf(record.tag, TagResize, TagResizeL) && record.dataType == DataType8u &&
                              isOneOf(int(record.interpolation), InterLinear, InterCubicBC, InterLanczos);
    if (!hasBothModes) return StatusUnsupportedMode;
    build(spec, record.tag, {record.srcWidth, record.srcHeight}, {record.dstWidth, record.dstHeight},
          {InterpolationType(record.interpolation), DataType8u, HintAlgorithm(hint), record.cubicB, record.cubicC,
           record.lobes, record.initBuffer});
    return StatusOk;
}

}  // namespace

#define KRO_EXPORT_INITIALISERS(type, linearType)                   \
    KRO_EXPORT(kroiResizeNearestInit_##type, nearestInit)           \
    KRO_EXPORT(kroiResizeLinearInit_##type, linearInit<linearType>) \
    KRO_EXPORT(kroiResizeCubicInit_##type, cubicInit)               \
    KRO_EXPORT(kroiResizeLanczosInit_##type, lanczosInit)
KRO_EXPORT_INITIALISERS(8u, DataType8u)
KRO_EXPORT_INITIALISERS(16u, DataType16u)
KRO_EXPORT_INITIALISERS(16s, DataType16u)
KRO_EXPORT_INITIALISERS(32f, DataType16u)
KRO_EXPORT(kroiResizeLinearInit_64f, linearInit<DataType64f>)
KRO_EXPORT(kroiResizeNearestInit_L, nearestInitFor<int64_t>)
KRO_EXPORT(kroiResizeLinearInit_L, linearInitFor<int64_t>)
KRO_EXPORT(kroiResizeLinearInit_8u_L, linearInitHinted)
KRO_EXPORT(kroiResizeCubicInit_L, cubicInitFor)
KRO_EXPORT(kroiResizeCubicInit_8u_L, cubicInitHinted)
KRO_EXPORT(kroiResizeLanczosInit_L, lanczosInitFor)
KRO_EXPORT(kroiResizeLanczosInit_8u_L, lanczosInitHinted)
KRO_EXPORT(kroiResizeSetMode, setMode)

}  // namespace q6::resize
