// kroiFilterBilateralBorder: round windows, with a record that lists the value weights of 8-bit pixels too.
#include <kro/bilateral.h>

#include "filters/bilateral/means.h"
#include "filters/bilateral/rings.h"
#include "filters/extended_image.h"
#include "filters/offset_record.h"
#include "frame/export.h"

namespace q6::bilateral {
namespace {

// ---- The record

// Floats follow: the value weights of 8-bit pixels or the factor of the exponent, then the spatial weights.
template <class Int> struct DiscRecord {
    RecordTag tag;
    int32_t filterKind, distMethod, dataType;
    Int numChannels, radius;
    float valSquareSigma, posSquareSigma;
};
constexpr float cutOff = -25;

constexpr int valueEntries(DataType type, int channels) { return type == DataType8u ? 256 * channels : 1; }

// Small discs list one spatial weight for each distance, from the outside in.
constexpr bool hasRings(int64_t radius) { return radius <= 2; }

constexpr Listing listingOf(DataType type, int channels) {
    return type == DataType32f && channels == 3 ? Listing::quarterDisc : Listing::disc;
}

template <class Int> ByteCount specBytes(int64_t radius, DataType type, int channels) {
    const ByteCount spatial = hasRings(radius) ? 2 * radius - 1 : areaOf({2 * radius + 1, 2 * radius + 1});
    return largestRecordOffset + sizeof(DiscRecord<Int>) + (spatial + valueEntries(type, channels)) * sizeof(float);
}

// A promise to callers who stored the sizes: only the strip is needed.
ByteCount bufferBytes(Size2DL region, int64_t radius, DataType type, int channels) {
    const auto bytes = [&](ByteCount pixels) {
        return roundedUp(pixels * channels * bytesOf(type), 32);
    };
    const ByteCount width = region.width, height = region.height;
    const ByteCount reserve = type == DataType32f && radius <= 2 ? (8 * width + 70) / 64 * 64 : 0;
    if (region.width <= 2 * radius || region.height <= 2 * radius)
        return reserve + bytes((width + 2 * radius) * (height + 2 * radius));
    const ByteCount strip = bytes(3 * radius * (larger(width, height) + 2 * radius));
    return reserve + strip + 2 * bytes(width * radius) + 2 * bytes(height * radius);
}

StatusCode checkFilter(int filter, Size2DL region, int radius, int type, int channels, int distance) {
    if (isEmpty(region)) return StatusBadSize;
    if (radius < 1) return StatusBadMaskSize;
    if (filter != FilterBilateralGauss || distance != NormL1) return StatusUnsupportedMode;
    if (!isOneOf(type, DataType8u, DataType32f)) return StatusUnsupportedDataType;
    return isOneOf(channels, 1, 3) ? StatusOk : StatusUnsupportedChannels;
}

template <class Int>
StatusCode getSizes(int filter, SizeOf<Int> region, int radius, DataType type, int channels, int distance,
                    Int* specSize, Int* bufferSize) {
    if (anyNull(specSize, bufferSize)) return StatusNullPointer;
    if (const StatusCode status = checkFilter(filter, wide(region), radius, type, channels, distance)) return status;
    const ByteCount spec = specBytes<Int>(radius, type, channels);
    const ByteCount buffer = bufferBytes(wide(region), radius, type, channels);
    const bool fit = spec.fits<Int>() && buffer.fits<int>();
    *specSize = spec.fits<Int>() ? Int(spec.value()) : 0;
    *bufferSize = fit ? Int(buffer.value()) : 0;
    return fit ? StatusOk : StatusSizeTooLarge;
}

float weightOf(float exponent) { return exponent > cutOff ? krosExpOneF(exponent) : 0; }

// weight(i) for every entry, but zeros from the first negligible one on.
template <class Weight> void listUntilNegligible(float* entries, int count, Weight weight) {
    constexpr float negligible = 1e-10f;
    int i = 0;
    for (; i < count; ++i) {
        entries[i] = weight(i);
        if (entries[i] < negligible) break;
    }
    std::fill(entries + i, entries + count, 0.0f);
}

void listSpatial(float* weights, Listing listing, int64_t radius, float factor) {
    const auto list = [&](int64_t dx, int64_t dy) {
        *weights++ = weightOf(float(dx * dx + dy * dy) * factor);
    };
    if (hasRings(radius)) {
        list(radius, 0);
        if (radius == 1) return;
        list(1, 1);
        list(1, 0);
    } else if (listing == Listing::disc) {
        for (int64_t dy = -radius; dy <= radius; ++dy)
            for (int64_t reach = reachInDisc(radius, dy), dx = -reach; dx <= reach; ++dx) list(dx, dy);
    } else {
        for (int64_t d = radius; d >= 1; --d) *weights++ = weightOf(factor * float(d) * float(d));
        for (int64_t dy = radius - 1; dy >= 1; --dy)
            for (int64_t dx = reachInDisc(radius, dy); dx >= 1; --dx) list(dx, dy);
    }
}

template <class Int>
StatusCode init(int filter, SizeOf<Int> region, int radius, DataType type, int channels, int distance,
                float valSquareSigma, float posSquareSigma, FilterBilateralBorderSpec* spec) {
    if (!spec) return StatusNullPointer;
    if (const StatusCode status = checkFilter(filter, wide(region), radius, type, channels, distance)) return status;
    if (!specBytes<Int>(radius, type, channels).template fits<Int>()) return StatusSizeTooLarge;

    auto* const record = placeOffsetRecord<DiscRecord<Int>>(spec);
    *record = {TagNone, filter, distance, type, channels, radius, valSquareSigma, posSquareSigma};
    const int entries = valueEntries(type, channels);
    float* const ofValues = (float*)(record + 1);
    float* const spatial = ofValues + entries;
    listSpatial(spatial, listingOf(type, channels), radius, -1 / (posSquareSigma + posSquareSigma));
    const float factor = -1 / (valSquareSigma + valSquareSigma);
    if (type == DataType32f) {
        *ofValues = factor;
    } else {
        listUntilNegligible(ofValues, entries, [&](int i) { return weightOf(float(i * i) * factor); });
        // All four neighbours of radius 1 have the same spatial weight.
        if (radius == 1) listUntilNegligible(ofValues, entries, [&](int i) { return ofValues[i] * *spatial; });
    }
    record->tag = TagBilateralBorder;
    return StatusOk;
}

// ---- Filtering

// Narrow pieces round in their own way.
bool isNarrow(const Piece& piece, Size2DL region) {
    return region.width < 16 || isOneOf(piece.place, Place::left, Place::right, Place::wholeCopy);
}

// The tables of a record, and how they serve a piece.
template <class T, int channels> struct DiscFilter {
    static constexpr bool isBytes = std::is_same_v<T, uint8_t>;
    int64_t radius;
    const float* tables;

    void apply(const Images<T, channels, 1>& images, Size2DL size, bool narrow) const {
        const Finish finish = {.byReciprocal = channels == 3 && (narrow || !isBytes), .halvesUp = narrow};
        if (hasRings(radius)) filterByRings(images, size, rings(narrow), weights(narrow), finish);
        else filterPiece(images, size, window(), weights(narrow), finish);
    }

private:
    const float* spatial() const { return tables + valueEntries(dataTypeOf<T>, channels); }

    auto weights(bool narrow) const {
        const Exponent exponent = narrow && channels == 1 ? Exponent::oneByOne : Exponent::L1;
        if constexpr (isBytes) return ListedWeights<channels>{tables};
        else return ComputedWeights<float, channels>{exponent, load(tables), cutOff};
    }

    Rings rings(bool narrow) const {
        static constexpr float alreadyApplied = 1;
        return {.radius = int(radius),
                .spatial = isBytes && radius == 1 ? &alreadyApplied : spatial(),
                .weighSums = isBytes ? !narrow : channels == 1};
    }

    Window<float> window() const {
        Window<float> window = {listingOf(dataTypeOf<T>, channels), radius, spatial(), 1.0f};
        // A whole disc weighs its centre too, which shows where that is infinite.
        if (!isBytes && window.listing == Listing::disc) window.centre.reset();
        return window;
    }
};

template <class T, int channels>
void filterRegion(Images<T, channels, 1> whole, Size2DL region, Border border, const T* values,
                  DiscFilter<T, channels> disc, uint8_t* buffer) {
    using P = Pixel<T, channels>;
    const P zero = {};
    const Size2DL mask = {2 * disc.radius + 1, 2 * disc.radius + 1};
    ExtendedImage<P> extended(whole.src[0], region, mask, border, values ? (const P*)values : &zero);
    constexpr bool cutShows = channels == 1 || std::is_same_v<T, uint8_t>;
    const ByteCount bytes =
        leastBytes(region, mask, [&](Size2DL size) { return bufferBytes(size, disc.radius, dataTypeOf<T>, channels); });
    const Pieces pieces = extended.pieces({.free = !cutShows, .smallest = 0});
    forEachPart(pieces, mask, pixelsOfStrips<P>(bytes), [&](const Piece& piece) {
        const Images<T, channels, 1> part = {{extended.around(piece, (P*)buffer)},
                                             {whole.dst[0].from(piece.x, piece.y)}};
        disc.apply(part, {piece.width, piece.height}, isNarrow(piece, region));
    });
}

// The record of an _L form has the upper half of its channel count where the other has its radius.
template <class Int> bool serves(const DiscRecord<Int>& record, DataType type, int channels) {
    return record.tag == TagBilateralBorder && record.filterKind == FilterBilateralGauss &&
           record.distMethod == NormL1 && record.dataType == type && record.numChannels == channels &&
           record.radius >= 1;
}

template <class T, int channels, class Int>
StatusCode filter(const T* src, Int srcStep, T* dst, Int dstStep, SizeOf<Int> size, unsigned borderType,
                  const T* values, const FilterBilateralBorderSpec* spec, uint8_t* buffer) {
    using P = Pixel<T, channels>;
    if (anyNull(src, dst, spec, buffer)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (!isReplicateMirrorOrConstant(borderType)) return StatusBadBorder;
    const Border border = borderOf(borderType);
    const auto* const found = findOffsetRecord<DiscRecord<Int>>(spec);
    if (!found) return StatusRecordMismatch;
    const DiscRecord<Int> record = load(found);
    if (!serves(record, dataTypeOf<T>, channels)) return StatusRecordMismatch;

    const Images<T, channels, 1> whole = {{rowsInWholeElements<P>(src, srcStep)},
                                          {rowsInWholeElements<P>(dst, dstStep)}};
    if (smoothNothing<float>(record.valSquareSigma, record.posSquareSigma)) whole.copy(wide(size));
    else
        filterRegion<T, channels>(whole, wide(size), border, values, {record.radius, (const float*)(found + 1)},
                                  buffer);
    return StatusOk;
}

}  // namespace
}  // namespace q6::bilateral

using namespace q6::bilateral;
KRO_EXPORT(kroiFilterBilateralBorderGetBufferSize, getSizes<int>)
KRO_EXPORT(kroiFilterBilateralBorderGetBufferSize_L, getSizes<int64_t>)
KRO_EXPORT(kroiFilterBilateralBorderInit, init<int>)
KRO_EXPORT(kroiFilterBilateralBorderInit_L, init<int64_t>)
KRO_EXPORT(kroiFilterBilateralBorder_8u_C1R, filter<uint8_t, 1, int>)
KRO_EXPORT(kroiFilterBilateralBorder_8u_C3R, filter<uint8_t, 3, int>)
KRO_EXPORT(kroiFilterBilateralBorder_32f_C1R, filter<float, 1, int>)
KRO_EXPORT(kroiFilterBilateralBorder_32f_C3R, filter<float, 3, int>)
KRO_EXPORT(kroiFilterBilateralBorder_8u_C1R_L, filter<uint8_t, 1, int64_t>)
KRO_EXPORT(kroiFilterBilateralBorder_8u_C3R_L, filter<uint8_t, 3, int64_t>)
