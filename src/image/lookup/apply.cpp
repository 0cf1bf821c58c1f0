// Images through a lookup table's record.
#include <algorithm>

#include "frame/export.h"
#include "image/lookup/float_curves.h"
#include "image/lookup/look_up.h"

namespace q6::lookup {
namespace {

// ---- Small regions of nearest 16-bit tables are defined by a search in the record's points.

constexpr int64_t mostSearchedPixels = 4096;

// A sample outside the curve is returned unchanged. Values are stored wider than T and saturate:
// for uint16_t, 70000 becomes 65535 and -5 becomes 0.
template <class T> T searched(const Curve<int32_t>& curve, T sample) {
    if (!curve.spans(sample)) return sample;
    const int32_t value = curve.value(curve.searchByHalves(sample));
    return T(std::clamp<int>(value, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
}

// With sorted levels the maps say the same, and faster, unless finding that out takes longer than searching.
bool needsSearch(const LutRecord& record, int channels, Size2D size) {
    // Widened before multiplying, because the product of two ints can overflow.
    const int64_t pixels = int64_t(size.width) * size.height;
    if (pixels > mostSearchedPixels) return false;
    // Ten pixels are searched if a channel has more than 160 levels, without testing their order.
    // One such channel, or an unsorted one, sends the whole image to the search.
    for (int c = 0; c < channels; ++c)
        if (record.counts[c] > 16 * pixels || !curveIn<int32_t>(record, c).isSorted()) return true;
    return false;
}

// Elements are interleaved, so the remainder of i picks the channel's curve.
template <class T> void search(Size2D size, int channels, Rows<T> dst, Rows<const T> src, const LutRecord& record) {
    for (int y = 0; y < size.height; ++y)
        for (int i = 0; i < size.width * channels; ++i)
            store(dst.at(i, y), searched(curveIn<int32_t>(record, i % channels), load(src.at(i, y))));
}

// ---- All tables

template <Layout layout, class T>
void applyMaps(Size2D size, Rows<T> dst, Rows<const T> src, const LutRecord& record, int interpolation) {
    const Form form = {interpolation, dataTypeOf<T>, channelCodeOf(layout)};
    // The form is asked first, so that the record's points are read only where it keeps them.
    if (form.keepsPoints() && needsSearch(record, layout.channels, size))
        return search(size, layout.channels, dst, src, record);
    ChannelTables<T> maps = {};
    // The maps lie one after another, each starting with the entry for the lowest sample.
    // Subtracting that minimum lets a signed sample index directly: for int16_t the pointer moves
    // up by 32768, and sample -32768 reads entry 0.
    for (int c = 0; c < layout.written; ++c)
        maps[c] = (const T*)record.tableBase + c * mapEntries<T> - std::numeric_limits<T>::min();
    lookUp<layout>(size, dst, src, maps, WholeSample());
}

template <class T, Layout layout>
StatusCode kroiLUT(const T* src, int srcStep, T* dst, int dstStep, Size2D size, const LutSpec* spec) {
    if (anyNull(src, dst, spec)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    const LutRecord& record = *(const LutRecord*)spec;
    // The caller does not pass the interpolation, so it is found by trying which signature
    // matches. A record made for another data type or layout matches none and ends in
    // StatusBadArgument.
    for (const int interpolation : {InterNearest, InterLinear, InterCubicBC}) {
        if (record.signature != signatureOf(interpolation, dataTypeOf<T>, channelCodeOf(layout))) continue;
        if constexpr (std::is_integral_v<T>)
            applyMaps<layout, T>(size, {dst, dstStep}, {src, srcStep}, record, interpolation);
        else applyCurves<layout>(size, {dst, dstStep}, {src, srcStep}, record, interpolation);
        return StatusOk;
    }
    return StatusBadArgument;
}
template <class T, Layout layout> StatusCode kroiLUT(T* srcDst, int step, Size2D size, const LutSpec* spec) {
    return kroiLUT<T, layout>(srcDst, step, srcDst, step, size, spec);
}

}  // namespace

KRO_EXPORT_LAYOUTS(kroiLUT_8u, , kroiLUT, uint8_t)
KRO_EXPORT_LAYOUTS(kroiLUT_16u, , kroiLUT, uint16_t)
KRO_EXPORT_LAYOUTS(kroiLUT_16s, , kroiLUT, int16_t)
KRO_EXPORT_LAYOUTS(kroiLUT_32f, , kroiLUT, float)

}  // namespace q6::lookup
