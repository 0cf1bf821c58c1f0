// Which rule rounds a piece. It follows from the shapes of kernel and piece, and from the round mode.
#include "filters/linear/rounding.h"

#include "frame/rounding.h"

namespace q6 {
namespace {

enum class Shape {
    fourBytes,  // every kernel on four channels of 8u, if they are rounded to nearest
    oneLine,    // a kernel of one row, or of one column on a wide piece
    wide,       // a kernel of several rows and at least three columns, on a wide piece
    narrow      // all others
};

Shape shapeOf(const FilterBorderRecord& spec, int64_t width, int channels) {
    const bool isBytes = spec.kind == FilterKindInt8u;
    const Size2D kernel = spec.kernel;
    if (isBytes && channels == 4 && spec.roundMode == RoundNear && spec.isFast) return Shape::fourBytes;
    if (kernel.width == 1) return kernel.height >= 3 && width * channels >= 16 ? Shape::oneLine : Shape::narrow;
    if (kernel.height == 1) return Shape::oneLine;

    const int narrowest = channels == 1 ? 16 : channels == 3 ? 5 : 4;
    const bool areTapsSmall = spec.isFast && (isBytes || spec.integers->magnitude <= largestMagnitudeFor16s);
    return kernel.width >= 3 && width >= narrowest && areTapsSmall ? Shape::wide : Shape::narrow;
}

unsigned controlFor(int roundMode) { return roundMode == RoundZero ? _MM_ROUND_TOWARD_ZERO : _MM_ROUND_NEAREST; }

// In the caller's rounding mode, without an offset.
SumRounding scaledBy(int divisor, int roundMode) {
    return {SumRule::scaled, currentRounding(), roundMode, shiftOf(divisor), 1.0f / float(divisor), double(divisor)};
}

// Powers of two round halves to even here, whatever the round mode.
void roundFast(SumRounding& rounding) {
    rounding.rule = rounding.shift ? SumRule::shifted : SumRule::scaled;
    if (rounding.shift) rounding.mode = RoundNear;
}

void roundAccurately(SumRounding& rounding, const FilterBorderRecord& spec, Shape shape) {
    rounding.divisor = spec.singleDivisor;
    if (spec.kind == FilterKindInt16s) rounding.rule = SumRule::exact;
    else if (shape == Shape::wide && spec.divisorKind != DivisorOther) rounding.rule = SumRule::shifted;
    else rounding.rule = SumRule::corrected;
}

// Narrow pieces get their true quotient, which the faster rules give as well while sums and divisor are small.
void roundTruly(SumRounding& rounding, const FilterBorderRecord& spec) {
    const bool isSmall = spec.divisor >= 1 && spec.divisor <= 4096 && spec.integers->magnitude <= 16384;
    if (spec.kind == FilterKindInt8u && spec.offset == 0 && isSmall) {
        rounding.control = _MM_ROUND_NEAREST;
        rounding.rule = spec.divisorKind == DivisorOther ? SumRule::corrected : SumRule::shifted;
    } else {
        rounding.rule = SumRule::exact;
    }
}

// Scaling is the fastest rule. To nearest it can stand for a shift while floats hold the sums, and for the corrected
// quotient of an odd divisor, which leaves nothing to correct.
SumRounding scaledIfTheSame(SumRounding rounding, const IntegerKernel& kernel, int largestPixel) {
    if (rounding.mode != RoundNear) return rounding;
    const bool isOdd = kernel.divisor > 0 && kernel.divisor % 2 == 1;
    if (rounding.rule == SumRule::shifted && kernel.magnitude * largestPixel < 1 << 24) {
        rounding.rule = SumRule::scaled;
        rounding.control = _MM_ROUND_NEAREST;
    } else if (rounding.rule == SumRule::corrected && isOdd && roundsToNearest()) {
        rounding.rule = SumRule::scaled;
        rounding.scale = 1.0f / float(kernel.divisor);
    }
    return rounding;
}

}  // namespace

SumRounding roundingOf(const FilterBorderRecord& spec, int64_t width, int channels) {
    const int mode = spec.roundMode & ~RoundAccurate;
    const bool isAccurate = spec.roundMode & RoundAccurate;
    SumRounding rounding = {SumRule::scaled, currentRounding(),    mode,        spec.shift,
                            spec.scale,      double(spec.divisor), spec.offset, spec.floatOffset};
    switch (const Shape shape = shapeOf(spec, width, channels)) {
    case Shape::fourBytes:
        if (spec.offset) rounding.rule = SumRule::scaledWithOffset;
        rounding.scale = 1.0f / float(spec.divisor);  // in the caller's mode now, not that of the initialiser
        break;
    case Shape::oneLine:
        if (isAccurate) roundAccurately(rounding, spec, shape);
        else roundFast(rounding);
        break;
    case Shape::wide:
        if (mode != RoundFinancial) rounding.control = controlFor(mode);
        if (isAccurate || mode == RoundFinancial) roundAccurately(rounding, spec, shape);
        else roundFast(rounding);
        break;
    case Shape::narrow: roundTruly(rounding, spec);
    }
    return scaledIfTheSame(rounding, *spec.integers, spec.kind == FilterKindInt8u ? 255 : 32768);
}

SumRounding roundingOfTwin(const FilterBorderRecord& spec) {
    SumRounding rounding = scaledBy(spec.integers->divisor, spec.roundMode);
    rounding.control = controlFor(spec.roundMode);
    if (rounding.shift && spec.roundMode == RoundFinancial) rounding.rule = SumRule::shifted;  // only these have halves
    return rounding;
}

SumRounding fastRoundingOf(const IntegerKernel& kernel) {
    SumRounding rounding = scaledBy(kernel.divisor, RoundNear);
    roundFast(rounding);
    return scaledIfTheSame(rounding, kernel, 255);
}

std::optional<int> SumRounding::modeOfSmallSums() const {
    if (offset != 0) return std::nullopt;
    const bool isOdd = int64_t(divisor) % 2 != 0;
    const bool halvesGoAstray = !isOdd && !shift;  // when they are multiplied by a rounded reciprocal
    const bool followsTheUnit = mode == RoundNear && isOdd;
    if (rule == SumRule::scaled && control == _MM_ROUND_NEAREST && !halvesGoAstray) return RoundNear;
    if (rule == SumRule::shifted || (rule == SumRule::corrected && !followsTheUnit)) return mode;
    return std::nullopt;
}

}  // namespace q6
