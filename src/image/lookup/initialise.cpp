// The size query and the initialisers of lookup tables.
#include <cstring>

#include "frame/alignment.h"
#include "frame/export.h"
#include "image/lookup/cubic.h"
#include "image/lookup/full_map.h"

namespace q6::lookup {
namespace {

// ---- The tables behind the header

// Doubles for each interval of a float table.
int coefficientsOf(const Form& form) {
    const int interpolation = form.effectiveInterpolation();
    return interpolation == InterNearest ? 0 : interpolation == InterLinear ? 1 : 3;
}

// Where the parts lie, from the tables' first boundary on.
struct Tables {
    ByteCount points = 0;    // per channel its values, then its levels
    ByteCount computed = 0;  // the maps, or the coefficients of floats
    ByteCount end = 0;
};

Tables tablesOf(const Form& form) {
    ByteCount levels = 0;
    for (int c = 0; c < form.curves(); ++c) levels += form.counts[c];
    const ByteCount pointBytes = form.keepsPoints() ? levels * 2 * sizeof(int32_t) : 0;
    const int elementBytes = bytesOf(form.type);
    const ByteCount computedBytes = form.type == DataType32f
                                        ? (levels - form.curves()) * coefficientsOf(form) * sizeof(double)
                                        : (ByteCount(form.curves()) * elementBytes) * (1 << (8 * elementBytes));
    if (form.interpolation == InterNearest && form.channels == ChannelsC1)  // the points come last, without a gap
        return {.points = computedBytes, .computed = 0, .end = computedBytes + pointBytes};
    const ByteCount behindPoints = roundedUp(pointBytes, tableBoundary);
    return {.points = 0, .computed = behindPoints, .end = behindPoints + computedBytes};
}

ByteCount recordBytes(const Form& form) { return tablesOf(form).end + sizeof(LutRecord) + tableBoundary; }

StatusCode kroiLUT_GetSize(InterpolationType interpolation, DataType type, ChannelCode channels, Size2D size,
                           const int counts[], int* specSize) {
    if (!isInterpolation(interpolation)) return StatusBadInterpolation;
    if (anyNull(counts, specSize)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    Form form = {interpolation, type, channels};
    if (form.curves() == 0) return StatusBadChannel;
    for (int c = form.curves() - 1; c >= 0; --c) {
        form.counts[c] = load(counts + c);
        if (form.counts[c] < 2) return StatusTooFewLutLevels;
    }
    if (!isCommonType(type)) return StatusUnsupportedDataType;
    return recordBytes(form).writeTo(specSize);
}

// ---- Building

template <class Number> using Curves = std::array<Curve<Number>, 4>;

// Some forms look at one channel after the other, the rest at all pointers before any count.
bool goesByChannel(const Form& form) {
    if (form.type == DataType32f) return form.interpolation != InterCubicBC;
    return form.type != DataType8u && form.interpolation == InterNearest;
}

template <class Number> StatusCode checkCurves(const Form& form, const Curves<Number>& curves) {
    bool hasTooFew = false;
    for (int c = 0; c < form.curves(); ++c) {
        if (anyNull(curves[c].values, curves[c].levels)) return StatusNullPointer;
        hasTooFew |= curves[c].count < 2;
        if (hasTooFew && goesByChannel(form)) break;
    }
    return hasTooFew ? StatusTooFewLutLevels : StatusOk;
}

template <class Number> void copyPoints(LutRecord& record, Cursor& block, int c, const Curve<Number>& curve) {
    const auto copyOf = [&](const Number* numbers) {
        return std::memcpy(block.take<Number>(curve.count), numbers, size_t(curve.count) * sizeof(Number));
    };
    record.counts[c] = curve.count;
    record.values[c] = copyOf(curve.values);
    record.levels[c] = copyOf(curve.levels);
}

// In single precision, unless levels are so close that it has no such slope.
double slopeOf(const Curve<float>& curve, int k) {
    const float slope = (curve.value(k + 1) - curve.value(k)) / (curve.level(k + 1) - curve.level(k));
    if (std::isfinite(slope)) return slope;
    return (double(curve.value(k + 1)) - curve.value(k)) / (double(curve.level(k + 1)) - curve.level(k));
}

void computeSlopes(LutRecord& record, Cursor& block, int c, const Curve<float>& curve) {
    double* const slopes = block.take<double>(curve.count - 1);
    record.slopes[c] = slopes;
    for (int k = 0; k < curve.intervals(); ++k)
        if (curve.level(k + 1) - curve.level(k) != 0) slopes[k] = slopeOf(curve, k);
}

void computeCubics(LutRecord& record, Cursor& block, int c, const Curve<float>& curve) {
    double* tables[3];
    for (int i = 0; i < 3; ++i) record.coefficients[i][c] = tables[i] = block.take<double>(curve.count - 1);
    for (int k = 0; k < curve.intervals(); ++k) {
        if (!curve.rises(k)) continue;
        const Cubic of = hasCubic(curve, k) ? cubicOf(curve, k) : lineOf(slopeOf(curve, k));
        tables[0][k] = of.cubic;
        tables[1][k] = of.square;
        tables[2][k] = of.linear;
    }
}

template <class T, class Number>
void buildTables(LutRecord& record, uint8_t* first, const Form& form, const Curves<Number>& curves) {
    const Tables tables = tablesOf(form);
    Cursor points(first + tables.points.value(), tables.end - tables.points);
    Cursor computed(first + tables.computed.value(), tables.end - tables.computed);
    const int interpolation = form.effectiveInterpolation();
    if constexpr (std::is_integral_v<T>) record.tableBase = first + tables.computed.value();
    for (int c = 0; c < form.curves(); ++c) {
        if (form.interpolation == InterCubicBC) record.counts[c] = curves[c].count;
        if (form.keepsPoints()) copyPoints(record, points, c, curves[c]);
        if constexpr (std::is_integral_v<T>) buildMap(computed.take<T>(mapEntries<T>), curves[c], interpolation);
        else if (interpolation == InterLinear) computeSlopes(record, computed, c, curves[c]);
        else if (interpolation == InterCubicBC) computeCubics(record, computed, c, curves[c]);
    }
}

// What a refused form that goes by channel leaves behind: the points, or for C4 the maps, of the channels before the
// faulty one.
template <class T, class Number>
void buildUpToFault(LutRecord& record, uint8_t* next, const Form& form, const Curves<Number>& curves) {
    for (int c = 0; !anyNull(curves[c].values, curves[c].levels) && curves[c].count >= 2; ++c) {
        if (form.keepsPoints()) {
            const ByteCount bytes = ByteCount(curves[c].count) * 2 * sizeof(Number);
            Cursor points(next, bytes);
            copyPoints(record, points, c, curves[c]);
            next += bytes.value();
        } else if constexpr (std::is_integral_v<T>) {
            if (form.channels == ChannelsC4) buildMap((T*)next + c * mapEntries<T>, curves[c], InterNearest);
        }
    }
}

template <class T, class Number>
StatusCode kroiLUT_Init(InterpolationType interpolation, ChannelCode channels, Size2D size,
                        const Number* const values[], const Number* const levels[], const int counts[], LutSpec* spec) {
    if (!isInterpolation(interpolation)) return StatusBadInterpolation;
    if (isEmpty(size)) return StatusBadSize;
    if (anyNull(values, levels, counts, spec)) return StatusNullPointer;
    LutRecord& record = *(LutRecord*)spec;
    uint8_t* const tables = alignedIn<uint8_t>(&record + 1, tableBoundary);
    record.tableBase = tables;

    Form form = {interpolation, dataTypeOf<T>, channels};
    if (form.curves() == 0) return StatusBadChannel;
    Curves<Number> curves = {};
    for (int c = 0; c < form.curves(); ++c) {
        form.counts[c] = load(counts + c);
        curves[c] = {{levels[c], form.counts[c]}, values[c]};
    }
    if (const StatusCode status = checkCurves(form, curves)) {
        if (goesByChannel(form)) buildUpToFault<T>(record, tables, form, curves);
        return status;
    }

    buildTables<T>(record, tables, form, curves);
    record.signature = signatureOf(interpolation, form.type, channels);
    return StatusOk;
}

}  // namespace

KRO_EXPORT(kroiLUT_GetSize, kroiLUT_GetSize)
KRO_EXPORT(kroiLUT_Init_8u, kroiLUT_Init<uint8_t, int32_t>)
KRO_EXPORT(kroiLUT_Init_16u, kroiLUT_Init<uint16_t, int32_t>)
KRO_EXPORT(kroiLUT_Init_16s, kroiLUT_Init<int16_t, int32_t>)
KRO_EXPORT(kroiLUT_Init_32f, kroiLUT_Init<float, float>)

}  // namespace q6::lookup
