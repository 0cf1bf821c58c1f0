#include "filters/linear/record.h"

#include <algorithm>
#include <bit>
#include <new>

#include "filters/linear/linear.h"
#include "filters/linear/twin.h"
#include "frame/export.h"

namespace q6 {
namespace {

// Writes what all kinds have.
FilterBorderRecord& beginRecord(FilterBorderSpec* memory, FilterKind kind, Size2D kernel, int channels) {
    FilterBorderRecord& spec = *recordIn<FilterBorderRecord>(memory);
    spec.kind = kind;
    spec.kernel = kernel;
    spec.offset = 0;
    spec.floatOffset = 0;
    spec.channels = channels;
    spec.integers = nullptr;
    spec.hasTinyTaps = false;
    return spec;
}

template <class Tap> Tap* tapsBehind(FilterBorderRecord& spec) { return (Tap*)(&spec + 1); }

// The first 64-byte boundary behind taps of this type.
template <class Table, class Tap> Table* tableBehind(FilterBorderRecord& spec) {
    return alignedIn<Table>(tapsBehind<Tap>(spec) + spec.taps());
}

// tap(i) gives the caller's i-th tap. They may lie where the record keeps its own.
template <class Tap, class TapAt> const Tap* storeReversed(FilterBorderRecord& spec, TapAt tap) {
    Tap* const taps = tapsBehind<Tap>(spec);
    const int64_t count = spec.taps();
    for (int64_t i = 0; i < (count + 1) / 2; ++i) {
        const Tap first = tap(i), last = tap(count - 1 - i);
        taps[i] = last;
        taps[count - 1 - i] = first;
    }
    return taps;
}

// The rest of the record's memory, from the boundary behind its taps.
template <class Tap> Cursor tablesOf(FilterBorderRecord& spec) {
    Cursor block(&spec, specBytes(spec.kernel, std::is_integral_v<Tap>, spec.channels));
    block.take<FilterBorderRecord>(1);
    block.take<Tap>(spec.taps());
    block.take<Tap>(0, 64);
    return block;
}

// Lays all its tables, the rows first, and keeps it behind them.
void keepIntegers(FilterBorderRecord& spec, IntegerKernel kernel, Cursor& block) {
    kernel.layRows(block);
    if (spec.kind == FilterKindInt16s && spec.channels == 1) kernel.layRows(block);  // they stand there twice
    kernel.layColumns(block);
    if (spec.kind != FilterKindInt16s) kernel.layShortcut(block);
    spec.integers = new (block.take<IntegerKernel>(1, alignof(IntegerKernel))) IntegerKernel(kernel);
}

void setDivisor(FilterBorderRecord& spec, int divisor) {
    spec.divisor = divisor;
    spec.singleDivisor = float(divisor);
    spec.scale = 1.0f / spec.singleDivisor;
    spec.shift = shiftOf(divisor);
    if (spec.shift > 0) {
        spec.divisorKind = DivisorPowerOfTwo;
        spec.half = divisor / 2;
        spec.shiftMask = divisor - 1;
        spec.floatDivisor = spec.scale;
        spec.doubleDivisor = spec.scale;
    } else {
        spec.divisorKind = divisor == 1 ? DivisorOne : DivisorOther;
        spec.floatDivisor = spec.singleDivisor;
        spec.doubleDivisor = divisor;
    }
}

void buildIntegerTaps(FilterBorderRecord& spec, const int16_t* kernel, int divisor) {
    const int16_t* const taps = storeReversed<int16_t>(spec, [=](int64_t i) { return load(kernel + i); });
    spec.isFast = std::none_of(taps, taps + spec.taps(), [](int tap) { return isOneOf(tap, INT16_MIN, INT16_MAX); });
    setDivisor(spec, divisor);
    Cursor block = tablesOf<int16_t>(spec);
    keepIntegers(spec, IntegerKernel(taps, spec.kernel, divisor), block);
}

void broadcast(const FilterBorderRecord& spec, float factor, Cursor& block) {
    float* next = block.take<float>(4 * spec.taps());
    for (int64_t i = spec.taps() - 1; i >= 0; --i) next = std::fill_n(next, 4, spec.kernel32f[i] * factor);
}

// Orders taps by magnitude, but 0 comes last. Floats would raise a flag where a NaN is compared.
uint32_t rankOf(float tap) { return (std::bit_cast<uint32_t>(tap) << 1) - 1; }

// Whether taps make denormal products with ordinary pixels: floats from 2^-30 on, or integers. Those for 16s are
// divided by 2^16. Integers over a divisor never do.
bool anyTiny(const FilterBorderRecord& spec) {
    uint32_t least = ~0u;
    for (int64_t i = 0; i < spec.taps(); ++i) least = std::min(least, rankOf(spec.kernel32f[i]));
    return least < rankOf(spec.kind == FilterKindFloat32f ? 0x1p-96f : 0x1p-110f);
}

template <class TapAt> void buildFloatTaps(FilterBorderRecord& spec, TapAt tap) {
    spec.kernel32f = storeReversed<float>(spec, tap);
    spec.broadcastTaps = tableBehind<float, float>(spec);
    Cursor block = tablesOf<float>(spec);
    if (spec.kind == FilterKindFloat16s) broadcast(spec, 0x1p-16f, block);
    broadcast(spec, 1, block);
    if (spec.kind == FilterKindFloat32f)
        std::reverse_copy(spec.kernel32f, spec.kernel32f + spec.taps(), block.take<float>(spec.taps()));
    if (spec.kind != FilterKindFloat8u || spec.channels == 2) return;  // two channels have no room, and no filter
    if (const auto twin = twinOf(spec.kernel32f, spec.kernel, block)) keepIntegers(spec, *twin, block);
}

constexpr bool isRoundMode(int mode) {
    mode &= ~RoundAccurate;
    return mode == RoundZero || mode == RoundNear || mode == RoundFinancial;
}

}  // namespace

StatusCode kroiFilterBorderInit_16s(const int16_t* kernel, Size2D kernelSize, int divisor, DataType dataType,
                                    int channels, int roundMode, FilterBorderSpec* memory) {
    if (anyNull(kernel, memory)) return StatusNullPointer;
    if (isEmpty(kernelSize)) return StatusBadSize;
    if (!isOneOf(dataType, DataType8u, DataType16u, DataType16s)) return StatusUnsupportedDataType;
    if (channels < 1 || channels > 4) return StatusBadChannel;
    if (!isRoundMode(roundMode)) return StatusBadRoundMode;
    if (divisor == 0) return StatusZeroKernelDivisor;

    const bool accurate = roundMode & RoundAccurate;
    const bool integers = filtersInIntegers(dataType, channels, kernelSize);
    FilterBorderRecord& spec = beginRecord(memory, filterKind(dataType, integers), kernelSize, channels);
    spec.kernel16s = tapsBehind<int16_t>(spec);
    spec.kernel32f = tapsBehind<float>(spec);
    spec.tapPairs = tableBehind<int16_t, int16_t>(spec);
    spec.broadcastTaps = tableBehind<float, float>(spec);
    if (integers) {
        spec.roundMode = roundMode;
        buildIntegerTaps(spec, kernel, divisor);
        return accurate && dataType == DataType16s && channels == 2 ? WarningAccurateIgnored : StatusOk;
    }
    spec.roundMode = roundMode & ~RoundAccurate;
    const double reciprocal = 1.0 / divisor;
    buildFloatTaps(spec, [=](int64_t i) { return float(load(kernel + i) * reciprocal); });
    return accurate ? WarningAccurateIgnored : StatusOk;
}

StatusCode kroiFilterBorderInit_32f(const float* kernel, Size2D kernelSize, DataType dataType, int channels,
                                    int roundMode, FilterBorderSpec* memory) {
    if (anyNull(kernel, memory)) return StatusNullPointer;
    if (isEmpty(kernelSize)) return StatusBadSize;
    if (!isCommonType(dataType)) return StatusUnsupportedDataType;
    if (channels < 1 || channels > 4) return StatusBadChannel;
    if (!isRoundMode(roundMode)) return StatusBadRoundMode;

    FilterBorderRecord& spec = beginRecord(memory, filterKind(dataType, false), kernelSize, channels);
    spec.roundMode = roundMode & ~RoundAccurate;
    buildFloatTaps(spec, [=](int64_t i) { return load(kernel + i); });
    spec.hasTinyTaps = anyTiny(spec);
    return roundMode & RoundAccurate ? WarningAccurateIgnored : StatusOk;
}

StatusCode kroiFilterBorderInit_64f(const double* kernel, Size2D kernelSize, DataType dataType, int channels,
                                    int roundMode, FilterBorderSpec* memory) {
    if (anyNull(kernel, memory)) return StatusNullPointer;
    if (isEmpty(kernelSize)) return StatusBadSize;
    if (dataType != DataType64f) return StatusUnsupportedDataType;
    if (channels != 1) return StatusBadChannel;
    if ((roundMode & ~RoundAccurate) != RoundNear) return StatusBadRoundMode;

    FilterBorderRecord& spec = beginRecord(memory, FilterKindFloat64f, kernelSize, channels);
    spec.kernel64f = storeReversed<double>(spec, [=](int64_t i) { return load(kernel + i); });
    return StatusOk;
}

StatusCode kroiFilterBorderSetMode(HintAlgorithm hint, int offset, FilterBorderSpec* memory) {
    if (!memory) return StatusNullPointer;
    FilterBorderRecord& spec = *recordIn<FilterBorderRecord>(memory);
    const FilterKind kind = spec.kind;
    const bool takesOffset = kind == FilterKindInt8u || kind == FilterKindFloat8u || kind == FilterKindFloat16u;
    const bool canBeAccurate = kind == FilterKindInt8u || (kind == FilterKindInt16s && spec.channels == 1);
    if (offset && !takesOffset) return StatusUnsupportedMode;
    if (kind == FilterKindFloat64f) return StatusOk;
    if (hint != HintAccurate) spec.roundMode &= ~RoundAccurate;
    else if (canBeAccurate) spec.roundMode |= RoundAccurate;
    spec.offset = offset;
    spec.floatOffset = float(int64_t(offset) * (kind == FilterKindInt8u ? spec.divisor : 1));
    spec.hint = hint;
    return StatusOk;
}

}  // namespace q6

KRO_EXPORT(kroiFilterBorderInit_16s, q6::kroiFilterBorderInit_16s)
KRO_EXPORT(kroiFilterBorderInit_32f, q6::kroiFilterBorderInit_32f)
KRO_EXPORT(kroiFilterBorderInit_64f, q6::kroiFilterBorderInit_64f)
KRO_EXPORT(kroiFilterBorderSetMode, q6::kroiFilterBorderSetMode)
