// The kernels that copy each cell's pixel. Only its size matters.
#include "geometry/warp/sampler.h"
#include "kernels/row/copy.h"

namespace q6::warp {

template <class P, class F, CellRule rule>
static void nearest(const Source& source, const Cells<F>& cells, uint8_t* to) {
    const Rows<const P> image = rowsOf<P>(source.rows);
    const auto copy = [&](int64_t i) KRO_INLINE_LAMBDA {
        const P* const pixel = rule == CellRule::WholeOffset ? rowBelow(image.first, cells.x.index[i])
                                                             : image.at(cells.x.index[i], cells.y.index[i]);
        __builtin_memcpy((P*)to + i, pixel, sizeof(P));
    };
    const auto copyEight = [&](int64_t first) KRO_INLINE_LAMBDA {
#pragma GCC unroll 8
        for (int i = 0; i < 8; ++i) copy(first + i);
    };
    inSteps<8>(cells.count, copyEight, copy);
}

template <class F> static Kernel<F> nearestKernel(int dataType, int channels, CellRule rule) {
    return kernelFor<F>(dataType, channels, [=]<class T>(T, auto channels) {
        using P = PixelBytes<T, channels()>;
        return rule == CellRule::WholeOffset ? &nearest<P, F, CellRule::WholeOffset> : &nearest<P, F, CellRule::Whole>;
    });
}

template <class F> Sampler<F> nearestSampler(const Source& source, int dataType, int channels) {
    const int64_t step = source.rows.step;
    const int pixelBytes = bytesOf(dataType) * channels;
    const Bound2DL& readable = source.readable;
    const ByteCount extent =
        larger(ByteCount(step), ByteCount(0) - step) * (readable.y1 + 1) + ByteCount(readable.x1 + 1) * pixelBytes;
    const CellRule rule = extent.fits<int32_t>() ? CellRule::WholeOffset : CellRule::Whole;
    return {.rule = rule,
            .columns = {int32_t(readable.x0), int32_t(readable.x1), pixelBytes},
            .rows = {int32_t(readable.y0), int32_t(readable.y1), int32_t(step)},
            .cubic = {},
            .kernel = nearestKernel<F>(dataType, channels, rule),
            .source = source,
            .pixelBytes = pixelBytes};
}
template Sampler<float> nearestSampler(const Source&, int, int);
template Sampler<double> nearestSampler(const Source&, int, int);

}  // namespace q6::warp
