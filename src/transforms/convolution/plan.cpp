// The choice of a convolution's path and the size of its buffer. Callers may have stored sizes: the formulas are fixed.
#include "transforms/convolution/plan.h"

#include "filters/linear/linear.h"
#include "frame/export.h"

namespace q6::convolution {
namespace {

// Areas from which on the FFT pays. Stored sizes and last bits rely on them.
struct Thresholds {
    int fullResult, fullKernel, validKernel, validResult;
};
constexpr Thresholds thresholdsOf(DataType dataType) {
    if (dataType == DataType8u) return {4897, 121, 361, 121};
    if (dataType == DataType16s) return {4425, 121, 400, 144};
    return {2961, 121, 225, 144};
}

ConvPath pathOf(const ConvPlan& plan, Thresholds least, unsigned algType) {
    const bool isFull = shapeOf(algType) == ShapeFull;
    if (algorithmOf(algType) == AlgDirect) return isFull ? ConvPathFullDirect : ConvPathValidFirst;
    if (algorithmOf(algType) == AlgFft) return isFull ? ConvPathFullFft : ConvPathValidFft;
    const ByteCount kernel = areaOf(plan.kernel), result = areaOf(plan.dst);
    if (isFull) return result < least.fullResult || kernel < least.fullKernel ? ConvPathFullDirect : ConvPathFullFft;
    if (kernel < least.validKernel) return ConvPathValidFirst;
    return result < least.validResult ? ConvPathValidLast : ConvPathValidFft;
}

// Stored sizes and last bits rely on its numbers, too.
Tiling tilingOf(const ConvPlan& plan) {
    if (plan.path == ConvPathFullFft && areaOf(plan.src) <= 7 * areaOf(plan.kernel)) {
        Tiling whole(orderHolding(plan.dst.width), orderHolding(plan.dst.height), plan.kernel);
        whole.yield = plan.dst;
        return whole;
    }
    return Tiling::around(plan.kernel, plan.dst, 8);
}

ByteCount fftBytes(ConvPlan& plan, int channels) {
    plan.tiling = tilingOf(plan);
    return plan.tiling.measureFft() == StatusOk ? plan.tiling.bytes(channels) : ByteCount::tooLarge();
}

ByteCount directBytes(ConvPlan& plan, DataType dataType, int channels) {
    const ByteCount sums = roundedUp(ByteCount(plan.dst.width) * channels * 4, 64);
    if (plan.path == ConvPathFullDirect || channels > 1) return dataType == DataType32f ? 0 : sums;
    if (plan.path == ConvPathValidLast && dataType != DataType32f) return sums;
    if (dataType == DataType8u) return 4 * (4 * areaOf(plan.kernel) + plan.dst.width);

    int filterBufferSize = 0;
    if (q6::kroiFilterBorderGetSize(asSize2D(plan.kernel), asSize2D(plan.dst), dataType, DataType32f, 1,
                                    &plan.filterSpecSize, &filterBufferSize) != StatusOk)
        return ByteCount::tooLarge();
    const ByteCount filter = ByteCount(plan.filterSpecSize) + filterBufferSize + 4 * plan.kernel.width;
    return filter + (plan.path == ConvPathValidLast ? sums * plan.dst.height : roundedUp(4 * areaOf(plan.kernel), 64));
}

StatusCode kroiConvGetBufferSize(Size2D src1Size, Size2D src2Size, DataType dataType, int channels, unsigned algType,
                                 int* bufferSize) {
    if (anyNull(bufferSize)) return StatusNullPointer;
    if (isEmpty(src1Size) || isEmpty(src2Size)) return StatusBadSize;
    if (algorithmOf(algType) > AlgFft) return StatusBadAlgType;
    if (!isOneOf(channels, 1, 3, 4)) return StatusUnsupportedChannels;
    *bufferSize = 0;
    if (!isOneOf(shapeOf(algType), ShapeFull, ShapeValid)) return StatusBadAlgType;
    if (!isOneOf(dataType, DataType8u, DataType16s, DataType32f)) return StatusUnsupportedDataType;
    ConvPlan plan;
    const StatusCode status = planConvolution(plan, wide(src1Size), wide(src2Size), dataType, channels, algType);
    return status == StatusOk ? plan.bufferSize.writeTo(bufferSize) : status;
}

}  // namespace

StatusCode planConvolution(ConvPlan& plan, Size2DL first, Size2DL second, DataType dataType, int channels,
                           unsigned algType) {
    const unsigned shape = shapeOf(algType);
    plan.isExchanged = first.width < second.width || (shape == ShapeValid && first.height < second.height);
    plan.src = plan.isExchanged ? second : first;
    plan.kernel = plan.isExchanged ? first : second;
    plan.dst = resultSize(plan.src, plan.kernel, shape);
    if (isEmpty(plan.dst)) return StatusBadSize;
    plan.path = pathOf(plan, thresholdsOf(dataType), algType);
    plan.bufferSize = (plan.isFft() ? fftBytes(plan, channels) : directBytes(plan, dataType, channels)) + 64;
    if (plan.path == ConvPathValidFft) plan.tiling.shrinkTo(plan.src, plan.kernel, channels);
    return plan.bufferSize.fits<int>() ? StatusOk : StatusSizeTooLarge;
}

}  // namespace q6::convolution

KRO_EXPORT(kroiConvGetBufferSize, q6::convolution::kroiConvGetBufferSize)
