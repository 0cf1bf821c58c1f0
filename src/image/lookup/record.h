// The record of a lookup table: a header at the caller's very address, and tables from the next 64-byte boundary on.
//
// Integer tables are full maps, with an entry for every value of the type. Float tables keep the caller's points, and
// coefficients for every interval between two levels.
#pragma once

#include <kro/lookup.h>

#include <array>

#include "frame/image.h"
#include "frame/record.h"
#include "kernels/row/levels.h"

namespace q6::lookup {

// Packed, since it lies at any address. Every form of table writes only the fields that it needs.
struct [[gnu::packed, gnu::may_alias]] LutRecord {
    uint32_t signature, unused;
    const void* tableBase;              // integers: the maps, one behind the other; floats: the first copy
    const void *values[4], *levels[4];  // copies of the points
    int32_t counts[4];
    const double* slopes[4];
    const double* coefficients[3][4];  // of x^3, x^2 and x
};
static_assert(sizeof(LutRecord) == 224);
inline constexpr int tableBoundary = 64;

template <class T> inline constexpr int mapEntries = 1 << (8 * sizeof(T));
inline constexpr int cubicPoints = 4;

// 0 for what is no ChannelCode.
constexpr int curvesOf(int channels) {
    if (channels == ChannelsAC4) return 3;
    return isOneOf(channels, ChannelsC1, ChannelsC3, ChannelsC4) ? channels : 0;
}
constexpr int channelCodeOf(Layout layout) { return layout.keepsAlpha() ? ChannelsAC4 : layout.channels; }
constexpr bool isInterpolation(int code) { return isOneOf(code, InterNearest, InterLinear, InterCubicBC); }

constexpr uint32_t signatureOf(int interpolation, DataType type, int channels) {
    const int interpolationIndex = interpolation == InterNearest ? 0 : interpolation == InterLinear ? 1 : 2;
    const int typeIndex = type == DataType8u ? 0 : type == DataType16u ? 1 : type == DataType16s ? 2 : 3;
    const int layoutIndex = channels == ChannelsC1 ? 0 : channels == ChannelsC3 ? 1 : channels == ChannelsC4 ? 2 : 3;
    return TagLutBase + 16 * interpolationIndex + 4 * typeIndex + layoutIndex;
}

// What a table is built for.
struct Form {
    int interpolation;
    DataType type;
    int channels;
    std::array<int, 4> counts = {};  // of levels

    int curves() const { return curvesOf(channels); }
    bool keepsPoints() const {
        if (type == DataType32f) return true;
        return bytesOf(type) == 2 && interpolation == InterNearest && isOneOf(channels, ChannelsC1, ChannelsC3);
    }
    // A cubic table is linear in all channels if one of them has too few points.
    int effectiveInterpolation() const {
        for (int c = 0; c < curves(); ++c)
            if (interpolation == InterCubicBC && counts[c] < cubicPoints) return InterLinear;
        return interpolation;
    }
};

// One channel's points, in the caller's arrays or in the record's copies. Number is int32_t or float.
template <class Number> struct Curve : Levels<Number> {
    const Number* values;

    Number value(int k) const { return load(values + k); }
    bool rises(int k) const { return this->level(k + 1) > this->level(k); }  // other intervals hold no input
};
template <class Number> Curve<Number> curveIn(const LutRecord& record, int c) {
    return {{(const Number*)record.levels[c], record.counts[c]}, (const Number*)record.values[c]};
}

}  // namespace q6::lookup
