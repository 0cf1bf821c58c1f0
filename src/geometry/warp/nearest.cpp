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

template <class F> Kernel<F> nearestKernel(int dataType, int channels, CellRule rule) {
    return kernelFor<F>(dataType, channels, Taps::InMemory, [=]<class T>(T, auto channels, auto) {
        using P = PixelBytes<T, channels()>;
        return rule == CellRule::WholeOffset ? &nearest<P, F, CellRule::WholeOffset> : &nearest<P, F, CellRule::Whole>;
    });
}
template Kernel<float> nearestKernel(int, int, CellRule);
template Kernel<double> nearestKernel(int, int, CellRule);

}  // namespace q6::warp
