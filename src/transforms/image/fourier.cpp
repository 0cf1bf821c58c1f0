// Fourier transforms of images: rows, then columns; only real images go back the other way round. Lines of one value
// are their own transforms.
#include "transforms/image/fourier.h"

#include <kro/transforms.h>

#include "frame/alignment.h"
#include "frame/export.h"
#include "transforms/image/rows.h"
#include "transforms/packed/layout.h"

namespace q6::transforms {
namespace {

WorkBlock blockOf(const FourierRecord2D& record, void* buffer) { return {alignedIn<float>(buffer), record.workSize}; }

// The chirp of rows that go two at a time, if they do. Those whose convolution is an FFT have results that are fixed to
// the bit, and go alone.
const ChirpDft* chirpForPairs(const RealDft& dft) {
    const ChirpDft* const chirp = std::get_if<ChirpDft>(&dft.way);
    return chirp && chirp->convolution->method() == Method::plan ? chirp : nullptr;
}

// The block holds two rows as one complex row and, out of pixels, each by itself.
template <Layout layout>
void transformRowPairs(Direction direction, const ChirpDft& chirp, float scale, Rows<const float> src, Rows<float> dst,
                       int64_t pairs, float* block) {
    const int64_t width = chirp.length;
    float* const planes[] = {block + 2 * width, block + 3 * width};
    const auto run = [&](const float* const(&from)[2], float* const(&to)[2]) {
        chirp.runOnTwoReal(direction, from, to, scale, block, alignedIn<float>(block + 4 * width));
    };
    for (int64_t y = 0; y < 2 * pairs; y += 2) {
        if constexpr (layout.channels == 1) {
            run({src.row(y), src.row(y + 1)}, {dst.row(y), dst.row(y + 1)});
        } else {
            constexpr Layout oneOfThem = {layout.channels, 1};
            for (int c = 0; c < layout.written; ++c) {
                for (int i = 0; i < 2; ++i) splitChannels<oneOfThem>(src.at(c, y + i), planes[i], width);
                run({planes[0], planes[1]}, planes);
                for (int i = 0; i < 2; ++i) joinChannels<oneOfThem>(planes[i], dst.at(c, y + i), width);
            }
        }
    }
}

}  // namespace

template <Layout layout>
void transformRealRows(Direction direction, const FourierRecord2D& record, Rows<const float> src, Rows<float> dst,
                       int64_t rows, void* buffer) {
    const WorkBlock block = blockOf(record, buffer);
    const FourierRecord<float>& ofRow = *record.rowSpecR;
    int64_t paired = 0;
    if (const ChirpDft* const chirp = chirpForPairs(ofRow.transform)) {
        transformRowPairs<layout>(direction, *chirp, ofRow.scaleOf(direction), src, dst, rows / 2, block.floats);
        paired = rows / 2 * 2;
    }
    transformRows<layout>(src.from(0, paired), dst.from(0, paired), {ofRow.length(), rows - paired}, block,
                          {ofRow, direction});
}

template <Layout layout>
void transformPackedColumns(Direction direction, const FourierRecord2D& record, Rows<const float> src, Rows<float> dst,
                            void* buffer) {
    const auto [width, height] = record.size();
    const ColumnPass pass = {src, dst, height, blockOf(record, buffer)};
    forEachPackColumn(width, [&](int64_t, int64_t x) {
        transformBundle(RealColumns<layout.written>(), pass.from(x * layout.channels),
                        {record.realColumns(), direction});
    });
    const ColumnPass ofPairs = pass.from(layout.channels);
    const LineTransform complex = {record.complexColumns(), direction};
    if constexpr (layout.channels == 1) transformNeighbours<ComplexColumns>(ofPairs, pairsInPack(width), complex);
    else transformColumns(PixelPair<layout>(), ofPairs, pairsInPack(width), 2 * layout.channels, complex);
}

template <Layout layout>
void transformReal(Direction direction, const FourierRecord2D& record, Rows<const float> src, Rows<float> dst,
                   void* buffer) {
    const auto [width, height] = record.size();
    if (height == 1) {
        transformRealRows<layout>(direction, record, src, dst, height, buffer);
    } else if (width == 1) {
        transformPackedColumns<layout>(direction, record, src, dst, buffer);
    } else if (direction == Direction::forward) {
        transformRealRows<layout>(direction, record, src, dst, height, buffer);
        transformPackedColumns<layout>(direction, record, dst, dst, buffer);
    } else {
        transformPackedColumns<layout>(direction, record, src, dst, buffer);
        transformRealRows<layout>(direction, record, dst, dst, height, buffer);
    }
}

void transformComplex(Direction direction, const FourierRecord2D& record, Rows<const Complex32f> src,
                      Rows<Complex32f> dst, void* buffer) {
    const Size2DL size = record.size();
    ColumnPass pass = {rowsOf<float>(dst), rowsOf<float>(dst), size.height, blockOf(record, buffer)};
    if (size.width == 1 && size.height > 1) pass.src = rowsOf<float>(src);
    else transformRows<C1>(rowsOf<float>(src), pass.dst, size, pass.block, {*record.rowSpecC, direction});
    if (size.height > 1) transformNeighbours<ComplexColumns>(pass, size.width, {record.complexColumns(), direction});
}

#define KRO_REAL_IN(layout)                                                                                         \
    template void transformReal<layout>(Direction, const FourierRecord2D&, Rows<const float>, Rows<float>, void*);  \
    template void transformRealRows<layout>(Direction, const FourierRecord2D&, Rows<const float>, Rows<float>,      \
                                            int64_t, void*);                                                        \
    template void transformPackedColumns<layout>(Direction, const FourierRecord2D&, Rows<const float>, Rows<float>, \
                                                 void*);
KRO_REAL_IN(C1)
KRO_REAL_IN(C3)
KRO_REAL_IN(C4)
KRO_REAL_IN(AC4)

namespace {

template <RecordTag tag, Direction direction, Layout layout, class T, class Spec>
StatusCode fourier(const T* src, int srcStep, T* dst, int dstStep, const Spec* spec, uint8_t* buffer) {
    const FourierRecord2D* const record = recordIn<FourierRecord2D>(spec);
    if (const StatusCode status = checkTransform(record, tag, src, srcStep, dst, dstStep, buffer)) return status;
    if constexpr (signalOf<T> == Signal::real)
        transformReal<layout>(direction, *record, {src, srcStep}, {dst, dstStep}, buffer);
    else transformComplex(direction, *record, {src, srcStep}, {dst, dstStep}, buffer);
    return StatusOk;
}
template <RecordTag tag, Direction direction, Layout layout, class T, class Spec>
StatusCode fourier(T* srcDst, int step, const Spec* spec, uint8_t* buffer) {
    return fourier<tag, direction, layout, T, Spec>(srcDst, step, srcDst, step, spec, buffer);
}

}  // namespace
}  // namespace q6::transforms

using namespace q6;
using namespace q6::transforms;

KRO_EXPORT_LAYOUTS(kroiFFTFwd_RToPack_32f, , fourier, TagFft2DR, Direction::forward)
KRO_EXPORT_LAYOUTS(kroiFFTInv_PackToR_32f, , fourier, TagFft2DR, Direction::inverse)
KRO_EXPORT_LAYOUTS(kroiDFTFwd_RToPack_32f, , fourier, TagDft2DR, Direction::forward)
KRO_EXPORT_LAYOUTS(kroiDFTInv_PackToR_32f, , fourier, TagDft2DR, Direction::inverse)
KRO_EXPORT_PLACES(kroiFFTFwd_CToC_32fc_C1, , fourier<TagFft2DC, Direction::forward, C1>)
KRO_EXPORT_PLACES(kroiFFTInv_CToC_32fc_C1, , fourier<TagFft2DC, Direction::inverse, C1>)
KRO_EXPORT_PLACES(kroiDFTFwd_CToC_32fc_C1, , fourier<TagDft2DC, Direction::forward, C1>)
KRO_EXPORT_PLACES(kroiDFTInv_CToC_32fc_C1, , fourier<TagDft2DC, Direction::inverse, C1>)
