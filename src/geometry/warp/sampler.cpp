#include "geometry/warp/sampler.h"

namespace q6::warp {
namespace {

template <class F> void mixBorder(Sampler<F>& edge, const WarpRecord& record) {
    const bool isConstant = record.borderType.kind() == BorderConstant;
    edge.taps = isConstant ? Taps::Constant : Taps::Clamped;
    if (isConstant) edge.source.readable = readableOf(record);  // a constant border begins where the source ends
}

// Limits the cells so that the taps before and after them are readable.
template <class F> void leaveRoom(Sampler<F>& sampler, int before, int after) {
    const Bound2DL& readable = sampler.source.readable;
    sampler.columns = {int32_t(readable.x0 + before), int32_t(readable.x1 - after)};
    sampler.rows = {int32_t(readable.y0 + before), int32_t(readable.y1 - after)};
}

template <class F> Samplers<F> linearSamplers(const WarpRecord& record, const Sampler<F>& common) {
    Samplers<F> samplers = {common, common};
    auto& [inner, edge] = samplers;
    inner.rule = record.dataType == DataType8u ? CellRule::TruncatedSingle : CellRule::Truncated;
    inner.kernel = linearKernel<F>(record.dataType, record.numChannels, inner.taps);
    leaveRoom(inner, 0, 1);
    mixBorder(edge, record);
    edge.rule = edge.taps == Taps::Constant ? CellRule::Floor : CellRule::TruncatedUpward;
    edge.kernel = linearKernel<F>(record.dataType, record.numChannels, edge.taps);
    return samplers;
}

template <class F> Samplers<F> cubicSamplers(const WarpRecord& record, Sampler<F> common) {
    common.cubic = computeCubicCoeffs<F>(record.cubicB, record.cubicC);
    common.cubic->mirrors = !record.borderType.isInMemory() || record.numChannels == 3;
    Samplers<F> samplers = {common, common};
    auto& [inner, edge] = samplers;
    // Taps beyond a narrow part repeat its pixels: inner ones that rounding moves outward take nothing of a border.
    const bool holdsABlock = common.source.readable.width() >= 4 && common.source.readable.height() >= 4;
    inner.taps = holdsABlock ? Taps::InMemory : Taps::Clamped;
    inner.rule = holdsABlock ? CellRule::Truncated : CellRule::HalfBelow;
    inner.kernel = cubicKernel<F>(record.dataType, record.numChannels, inner.taps);
    leaveRoom(inner, 1, 2);
    mixBorder(edge, record);
    const bool takesFloor = edge.taps == Taps::Constant && record.dataType != DataType64f;
    edge.rule = takesFloor ? CellRule::Floor : CellRule::HalfBelow;
    edge.kernel = cubicKernel<F>(record.dataType, record.numChannels, edge.taps);
    return samplers;
}

}  // namespace

Bound2DL readableOf(const WarpRecord& record) {
    Bound2DL readable = boundOf(record.srcSize());
    if (record.interpolation != InterCubicBC) return readable;
    const Border border = record.borderType;
    readable.x0 -= border.beyond(BorderInMemLeft);
    readable.y0 -= border.beyond(BorderInMemTop);
    readable.x1 += border.beyond(BorderInMemRight);
    readable.y1 += border.beyond(BorderInMemBottom);
    return readable;
}

template <class F> Samplers<F> samplersFor(const WarpRecord& record, const Source& source) {
    Sampler<F> common = {};
    common.source = source;
    common.pixelBytes = record.pixelBytes();
    if (record.interpolation == InterNearest || record.isLinearCopy()) {
        const Sampler<F> nearest = nearestSampler<F>(common.source, record.dataType, record.numChannels);
        return {nearest, nearest};
    }
    return record.interpolation == InterLinear ? linearSamplers(record, common) : cubicSamplers(record, common);
}
template Samplers<float> samplersFor(const WarpRecord&, const Source&);
template Samplers<double> samplersFor(const WarpRecord&, const Source&);

}  // namespace q6::warp
