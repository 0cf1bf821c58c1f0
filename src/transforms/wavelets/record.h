// The records of wavelet transforms. The head lies at the caller's pointer, whatever its address: load() it. Everything
// that it points to lies behind it, at multiples of 16. Callers may rely on this layout.
#pragma once

#include <kro/wavelets.h>

#include "frame/image.h"
#include "frame/record.h"
#include "simd/lanes.h"

namespace q6::wavelets {

// Subband columns that go through the work buffer at once.
inline constexpr int stripWidth = 256;

// Taps in the order of the samples that they meet, the filter's last one first, and each in all lanes. The transforms
// compute with these, along the rows too.
struct alignas(16) ColumnsRecord {
    const Lanes<float, 4>* taps;
    int32_t count;
    bool isSound() const { return taps && count >= 1; }
};

// A filter for rows, by direction and channels: its taps as given, or in other arrangements.
struct alignas(16) ConvDown2Record {
    int32_t length;
    const float *taps, *pairs;
    bool isSound() const { return length >= 1 && taps && pairs; }
};
struct alignas(16) ConvDown2RecordC3 {
    const float* taps;  // reversed
    int32_t length;
    bool isSound() const { return length >= 1 && taps; }
};
struct alignas(16) Up2ConvRecord {
    int32_t length;
    const float* taps;
    const Lanes<float, 4>* spread;
    bool isSound() const { return length >= 1 && taps && spread; }
};
struct alignas(16) Up2ConvRecordC3 {
    int32_t length;
    const float *taps, *even;
    int32_t evenCount;
    const float* odd;
    int32_t oddCount;
    bool isSound() const { return length >= 1 && even && evenCount >= 1 && (!odd || oddCount >= 1); }
};

template <class Part> bool isSound(const Part* part) { return part && part->isSound(); }

template <int channels> struct alignas(16) WtFwdBand {
    using RowRecord = std::conditional_t<channels == 1, ConvDown2Record, ConvDown2RecordC3>;
    const ColumnsRecord* columns;
    const RowRecord* row;
    int32_t anchor;
    int32_t before, after;  // samples read before the first and behind the last; `after` may be -1
    bool isSound() const { return wavelets::isSound(row) && wavelets::isSound(columns) && anchor >= 0 && before >= 0; }
};

// The taps of a synthesis filter that make the even results, or those that make the odd ones.
struct alignas(16) WtPhaseColumns {
    const ColumnsRecord* columns;
    int32_t below, above;  // samples read behind and before the result's own; `above` may be -1
    bool isSound() const { return wavelets::isSound(columns) && below >= 0 && above >= -1; }
};

template <int channels> struct alignas(16) WtInvBand {
    using RowRecord = std::conditional_t<channels == 1, Up2ConvRecord, Up2ConvRecordC3>;
    const WtPhaseColumns *first, *second;  // for even and for odd results
    const RowRecord* row;
    int32_t anchor, before, after, rowStart;
    bool isSound() const {
        return wavelets::isSound(first) && wavelets::isSound(second) && wavelets::isSound(row) &&
               !anyBelow(0, anchor, before, rowStart);
    }
};

template <int channels> struct WtFwdRecord {
    static constexpr RecordTag kind = channels == 1 ? TagWtFwdC1 : TagWtFwdC3;
    RecordTag tag;
    const WtFwdBand<channels>* low;
    const WtFwdBand<channels>* high;
    uint32_t rowOffset;   // of the work buffer's second row, in bytes
    int32_t left, right;  // the larger `before` and `after`
    bool isSound() const {
        return tag == kind && wavelets::isSound(low) && wavelets::isSound(high) && left >= 0 && right >= -1;
    }
};

template <int channels> struct WtInvRecord {
    static constexpr RecordTag kind = channels == 1 ? TagWtInvC1 : TagWtInvC3;
    RecordTag tag;
    const WtInvBand<channels>* low;
    const WtInvBand<channels>* high;
    uint32_t rowOffset;
    bool isSound() const { return tag == kind && wavelets::isSound(low) && wavelets::isSound(high); }
};

// False for anything but a sound record of this kind. Of other kinds only the tag is read.
template <class Record> bool readRecord(const void* spec, Record& record) {
    if (tagAt(spec) != Record::kind) return false;
    record = load((const Record*)spec);
    return record.isSound();
}

struct WorkRows {
    float *first, *second;
};

inline WorkRows workRowsIn(uint8_t* buffer, uint32_t rowOffset) {
    Cursor block(buffer);
    return {(float*)block.take<uint8_t>(rowOffset, 16), block.take<float>(0)};
}

}  // namespace q6::wavelets
