// Convolution: the checks, the way to each path, and the path through the FFT.
#include <utility>

#include "frame/export.h"
#include "kernels/map_image.h"
#include "kernels/row/convert.h"
#include "transforms/convolution/plan.h"

namespace q6::convolution {
namespace {

// A tile's results are free of wrap-around from the kernel's last pixel on. The first tile of a full convolution has
// nothing before it, and needs no such lead.
struct Lead {
    // The order of declaration matters: members are initialised in this order, and `result` reads
    // `source`.
    int64_t source, result;
    // For a kernel 5 wide, a full tile at 0 gets 0 and 0, and a later one gets 4 and 4: it reads
    // four pixels further back and skips four results. A valid tile gets 0 and 4 at every
    // position, since output x already begins with source pixel x.
    Lead(int64_t position, int64_t kernel, bool isFull)
        : source(isFull && position > 0 ? kernel - 1 : 0), result(isFull ? source : kernel - 1) {}
};

// Float sums are copied without the scale; only integer types apply it. `elements` counts channel
// values, not pixels, so one-channel code serves every channel count.
template <class T> void storeResults(Rows<T> dst, Rows<float> sums, Size2DL elements, float scale) {
    if constexpr (std::is_same_v<T, float>) {
        copyFloats(dst, sums, elements);
    } else {
        const auto scaled = [=](auto sum) KRO_INLINE_LAMBDA {
            return sum * scale;
        };
        // Scales in place, so `sums` no longer holds the plain sums afterwards. With divisor 4 a
        // sum of 1000 becomes 250 before it is rounded to T.
        mapImage<4, C1>(scaled, elements, sums, Rows<const float>(sums));
        krosConvert<T>(sums, dst, elements, RoundNear, 0);
    }
}

template <int channels, class T> void convolveByFft(const Convolution<T>& call) {
    const ConvPlan& plan = call.plan;
    const bool isFull = plan.path == ConvPathFullFft;
    Tiles<channels> tiles(plan.tiling, call.buffer);
    tiles.fillKernel(call.kernel);
    // The kernel's spectrum is made once, ahead of the loop, and serves all tiles.
    tiles.transformKernel(Factor::plain);
    plan.tiling.forEachTile(plan.dst, [&](Point2DL at, Size2DL size) {
        const Lead left(at.x, plan.kernel.width, isFull), top(at.y, plan.kernel.height, isFull);
        // In a full convolution the last tiles reach kernel - 1 pixels past the end of the source.
        tiles.fillSource(call.src,
                         {at.x - left.source, at.y - top.source, size.width + left.result, size.height + top.result});
        tiles.filterSource({top.result, size.height});
        // `tiles.source` is filled anew for each tile, so its results must leave before the next
        // one. Rows are addressed in elements, hence the factor `channels`.
        storeResults(call.dst.from(at.x * channels, at.y), tiles.source.from(left.result * channels, top.result),
                     {size.width * channels, size.height}, call.scale);
    });
}

template <int channels, class T> StatusCode convolve(const Convolution<T>& call) {
    const ConvPath path = call.plan.path;
    // The path is known only at run time, but the filter takes one channel of 16-bit integers or
    // floats, so other types must not even instantiate the call.
    if constexpr (channels == 1 && sizeof(T) > 1)
        if (path == ConvPathValidFirst) return convolveByFilter(call);
    if constexpr (channels == 1 && std::is_same_v<T, float>)
        if (path == ConvPathValidLast) return convolveRowsByFilter(call);
    if (call.plan.isFft()) convolveByFft<channels>(call);
    else convolveDirectly<channels>(call);
    return StatusOk;
}

template <class T, int channels>
StatusCode kroiConv(const T* src1, int src1Step, Size2D src1Size, const T* src2, int src2Step, Size2D src2Size, T* dst,
                    int dstStep, int divisor, unsigned algType, uint8_t* buffer) {
    // The order of the checks decides which status a call with several faults gets.
    if (anyNull(src1, src2, dst)) return StatusNullPointer;
    if (isEmpty(src1Size) || isEmpty(src2Size)) return StatusBadSize;
    if (anyBelow(1, src1Step, src2Step, dstStep)) return StatusBadStep;
    if (anyNull(buffer)) return StatusNullPointer;
    // Must precede the reciprocal taken below.
    if (divisor == 0) return StatusZeroKernelDivisor;
    if (algorithmOf(algType) > AlgFft || !isOneOf(shapeOf(algType), ShapeFull, ShapeValid)) return StatusBadAlgType;

    Operand<T> src = {{src1, src1Step}, wide(src1Size)}, kernel = {{src2, src2Step}, wide(src2Size)};
    ConvPlan plan;
    const StatusCode status = planConvolution(plan, src.size, kernel.size, dataTypeOf<T>, channels, algType);
    if (status != StatusOk) return status;
    // Convolution commutes, so the operands may trade places. Only the views are swapped, no
    // pixels move.
    if (plan.isExchanged) std::swap(src, kernel);
    return convolve<channels, T>({plan, src, kernel, {dst, dstStep}, 1.0f / float(divisor), buffer});
}

template <class T, int channels>
StatusCode kroiConv(const T* src1, int src1Step, Size2D src1Size, const T* src2, int src2Step, Size2D src2Size, T* dst,
                    int dstStep, unsigned algType, uint8_t* buffer) {
    // Divisor 1 passes the check for zero and gives a scale of exactly 1.
    return kroiConv<T, channels>(src1, src1Step, src1Size, src2, src2Step, src2Size, dst, dstStep, 1, algType, buffer);
}

}  // namespace
}  // namespace q6::convolution

using namespace q6::convolution;
KRO_EXPORT_CHANNELS(kroiConv_8u, R, kroiConv, uint8_t)
KRO_EXPORT_CHANNELS(kroiConv_16s, R, kroiConv, int16_t)
KRO_EXPORT_CHANNELS(kroiConv_32f, R, kroiConv, float)
