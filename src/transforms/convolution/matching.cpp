// Template matching through the FFT: every measure is the correlation, finished with a term of each window.
#include "transforms/convolution/matching.h"

#include <cfloat>

#include "frame/export.h"
#include "kernels/map_image.h"
#include "kernels/row/convert.h"
#include "kernels/row/one_value.h"
#include "statistics/statistics.h"
#include "transforms/convolution/tiles.h"

namespace q6::convolution {
namespace {

enum class Measure { correlation, distance };

// ---- The plan. Callers may have stored sizes: the formulas are fixed.

struct CrossCorrNormPlan {
    Measure measure;
    unsigned algType;
    Size2DL src, tpl, dst = {};
    Tiling tiling = {};

    unsigned shape() const { return shapeOf(algType); }
    unsigned normalisation() const { return normalisationOf(algType); }
    bool needsTerms() const { return measure == Measure::distance || normalisation() != CorrNormNone; }
    ByteCount bufferSize() const { return tiling.bytes(1) + 64; }

    StatusCode checkSizes() const {
        return isEmpty(src) || isEmpty(tpl) || tpl.width > src.width || tpl.height > src.height ? StatusBadSize
                                                                                                : StatusOk;
    }

    StatusCode complete() {
        const unsigned lastNormalisation = measure == Measure::distance ? CorrNormScaled : CorrNormCoefficient;
        if (algorithmOf(algType) > AlgFft || shape() > ShapeSame || normalisation() > lastNormalisation)
            return StatusBadAlgType;
        dst = resultSize(src, tpl, shape());
        const Size2DL all = shape() == ShapeFull ? dst : src;
        const bool isOneTile =
            measure == Measure::correlation && shape() != ShapeSame && areaOf(all) <= 8 * areaOf(tpl);
        tiling =
            isOneTile ? Tiling(orderHolding(all.width), orderHolding(all.height), tpl) : Tiling::around(tpl, dst, 7);
        if (shape() == ShapeFull && dst.width <= tiling.size().width && dst.height <= tiling.size().height)
            tiling.yield = dst;  // what wraps around meets the zeros before the source
        tiling.hasTerms = needsTerms();
        tiling.roundsEachTile = true;
        return tiling.measureFft();
    }

    // The template's pixel that lies on a result's position.
    Point2DL anchor() const {
        if (shape() == ShapeFull) return {tpl.width - 1, tpl.height - 1};
        return shape() == ShapeSame ? Point2DL{tpl.width / 2, tpl.height / 2} : Point2DL{0, 0};
    }

    bool prefersDirectWay() const {
        constexpr int tooManyTaps = 32512;  // for sums in 32 bits
        if (normalisation() != CorrNormCoefficient || shape() != ShapeValid || algorithmOf(algType) == AlgFft)
            return false;
        if (areaOf(tpl) >= tooManyTaps) return false;
        return dst.width <= 27 || (dst.width <= widestDirectRow && (tpl.width <= 10 || src.width <= 44));
    }
};

template <Measure measure> StatusCode bufferSizeOf(Size2D srcSize, Size2D tplSize, unsigned algType, int* bufferSize) {
    if (anyNull(bufferSize)) return StatusNullPointer;
    *bufferSize = 0;
    CrossCorrNormPlan plan = {measure, algType, wide(srcSize), wide(tplSize)};
    if (const StatusCode status = plan.checkSizes(); status != StatusOk) return status;
    if (const StatusCode status = plan.complete(); status != StatusOk) return status;
    if (plan.bufferSize().fits<uint32_t>()) *bufferSize = int(plan.bufferSize().value());  // even if it is too large
    return plan.bufferSize().writeTo(bufferSize);
}

// ---- From correlations and window terms to results

// Beyond these, all normalised results are 0 or saturated.
constexpr int limitedFactor(int scaleFactor) { return std::clamp(scaleFactor, -64, 64); }

// The scale factor of bytes is applied afterwards, which gives the same bits as a scaled denominator.
class Finish {
public:
    // The coefficient takes the template's mean from its tile.
    Finish(const CrossCorrNormPlan& plan, Rows<float> tpl, int scaleFactor)
        : measure(plan.measure), normalisation(plan.normalisation()) {
        if (!plan.needsTerms()) return;
        const double norm = accurateNormL2(tpl, plan.tpl), scale = powerOfTwo(limitedFactor(scaleFactor));
        if (normalisation != CorrNormCoefficient) {
            if (measure == Measure::distance) energy = float(norm * norm);
            factor = float(std::max(norm, 0x1p-23));
            overZero = float(0x1p23 * scale);
            return;
        }
        double mean;
        meansOf<C1>(Rows<const float>(tpl), plan.tpl, &mean, HintAccurate);
        const auto centred = [offset = float(mean)](auto value) KRO_INLINE_LAMBDA {
            return value - offset;
        };
        mapImage<4, C1>(centred, plan.tpl, tpl, Rows<const float>(tpl));
        const double area = double(plan.tpl.width * plan.tpl.height);
        factor = std::max(float(norm * norm - mean * mean * area), 0x1p-46f);
        const float least = (plan.shape() == ShapeValid ? 0x1p-46f : 0x1p-46f * float(area)) * factor;
        threshold = float(std::min<double>(least * scale * scale, FLT_MAX));
    }

    void apply(Rows<float> dst, Size2DL size, Rows<const float> correlations, Rows<const float> terms) const {
        const auto run = [&](auto kernel) {
            mapImage<4, C1>(kernel, size, dst, correlations, terms);
        };
        const Finish self = *this;
        if (measure == Measure::distance && normalisation == CorrNormNone) {
            run([=](Floats c, Floats term) KRO_INLINE_LAMBDA { return self.distance(c, term); });
        } else if (measure == Measure::distance) {
            run([=](Floats c, Floats term) KRO_INLINE_LAMBDA {
                const Floats distance = self.distance(c, term), norms = self.norms(term);
                return select(norms == 0.0f, distance * self.overZero, quotient(distance, norms));
            });
        } else if (normalisation == CorrNormScaled) {
            run([=](Floats c, Floats term) KRO_INLINE_LAMBDA { return quotient(c, self.norms(term)); });
        } else {
            run([=](Floats c, Floats term)
                    KRO_INLINE_LAMBDA { return quotient(c, squareRoot(self.significant(term) * self.factor)); });
        }
    }

private:
    using Floats = Lanes<float, 4>;

    KRO_INLINE Floats significant(Floats term) const { return term & bitsAs<float>(~(term < threshold)); }
    KRO_INLINE Floats norms(Floats term) const { return squareRoot(significant(term)) * factor; }
    KRO_INLINE Floats distance(Floats correlation, Floats term) const { return (correlation * -2.0f + term) + energy; }
    KRO_INLINE static Floats quotient(Floats a, Floats b) {  // 0 where b is
        const auto isZero = b == 0.0f;
        const Floats divisor = keptInRegisters(select(isZero, Floats(1.0f), b));  // or clang divides by 0 after all
        return (a / divisor) & bitsAs<float>(~isZero);
    }

    Measure measure;
    unsigned normalisation;
    float threshold = 0x1p-23f;  // window terms below it count as 0
    float factor = 1;            // the template's norm, or its variance
    float energy = 0;            // the template's
    float overZero = 0;          // what stands for 1 / 0 in distances
};

constexpr int64_t mostExactSquares = 1 << (53 - 32);  // of 16 bits, whose sum a double holds

template <class T, class To>
void matchByFft(const CrossCorrNormPlan& plan, const Operand<T>& src, const Operand<T>& tpl, Rows<To> dst,
                int scaleFactor, uint8_t* buffer) {
    if (plan.normalisation() != CorrNormNone) scaleFactor = limitedFactor(scaleFactor);
    Tiles<1> tiles(plan.tiling, buffer);
    tiles.fillKernel(tpl);
    const Finish finish(plan, tiles.kernel, scaleFactor);
    tiles.transformKernel(Factor::conjugate);

    const auto termsOf = plan.normalisation() == CorrNormCoefficient ? windowTerms<WindowTerm::variance>
                                                                     : windowTerms<WindowTerm::energy>;
    const bool areSumsExact = std::is_integral_v<T> && areaOf(plan.tpl) <= mostExactSquares;
    const Point2DL anchor = plan.anchor();
    const Size2DL whole = plan.tiling.size();
    plan.tiling.forEachTile(plan.dst, [&](Point2DL at, Size2DL size) {
        tiles.fillSource(src, {at.x - anchor.x, at.y - anchor.y, whole.width, whole.height});
        if (plan.needsTerms())
            termsOf(tiles.terms, size, {tiles.source, whole}, plan.tpl, areSumsExact, tiles.spareDoubles());
        tiles.filterSource({0, size.height});

        const Rows<To> results = dst.from(at.x, at.y);
        if constexpr (std::is_same_v<To, float>) {
            if (plan.needsTerms()) finish.apply(results, size, tiles.source, tiles.terms);
            else copyFloats(results, tiles.source, size);
        } else {
            if (plan.needsTerms()) finish.apply(tiles.source, size, tiles.source, tiles.terms);
            krosConvert<To>(tiles.source, results, size, RoundNear, scaleFactor);
        }
    });
}

template <Measure measure, class T, class To>
StatusCode matchScaled(const T* src, int srcStep, Size2D srcSize, const T* tpl, int tplStep, Size2D tplSize, To* dst,
                       int dstStep, int scaleFactor, unsigned algType, uint8_t* buffer) {
    if (anyNull(src, tpl, dst)) return StatusNullPointer;
    CrossCorrNormPlan plan = {measure, algType, wide(srcSize), wide(tplSize)};
    if (const StatusCode status = plan.checkSizes(); status != StatusOk) return status;
    if (anyBelow(1, srcStep, tplStep, dstStep)) return StatusBadStep;
    if (anyNull(buffer)) return StatusNullPointer;
    if (const StatusCode status = plan.complete(); status != StatusOk) return status;
    if (!plan.bufferSize().fits<int>()) return StatusSizeTooLarge;

    const Operand<T> source = {{src, srcStep}, plan.src}, pattern = {{tpl, tplStep}, plan.tpl};
    if constexpr (!std::is_same_v<T, uint16_t>) {
        if (plan.prefersDirectWay()) {
            coefficientsDirectly<T, To>(source, pattern, {dst, dstStep}, float(powerOfTwo(limitedFactor(scaleFactor))));
            return StatusOk;
        }
    }
    matchByFft<T, To>(plan, source, pattern, {dst, dstStep}, scaleFactor, buffer);
    return StatusOk;
}

template <Measure measure, class T>
StatusCode match(const T* src, int srcStep, Size2D srcSize, const T* tpl, int tplStep, Size2D tplSize, float* dst,
                 int dstStep, unsigned algType, uint8_t* buffer) {
    return matchScaled<measure>(src, srcStep, srcSize, tpl, tplStep, tplSize, dst, dstStep, 0, algType, buffer);
}

}  // namespace
}  // namespace q6::convolution

using namespace q6::convolution;
KRO_EXPORT(kroiCrossCorrNormGetBufferSize, bufferSizeOf<Measure::correlation>)
KRO_EXPORT(kroiCrossCorrNorm_32f_C1R, match<Measure::correlation, float>)
KRO_EXPORT(kroiCrossCorrNorm_8u32f_C1R, match<Measure::correlation, uint8_t>)
KRO_EXPORT(kroiCrossCorrNorm_16u32f_C1R, match<Measure::correlation, uint16_t>)
KRO_EXPORT(kroiCrossCorrNorm_8u_C1RSfs, matchScaled<Measure::correlation, uint8_t, uint8_t>)
KRO_EXPORT(kroiSqrDistanceNormGetBufferSize, bufferSizeOf<Measure::distance>)
KRO_EXPORT(kroiSqrDistanceNorm_32f_C1R, match<Measure::distance, float>)
KRO_EXPORT(kroiSqrDistanceNorm_8u32f_C1R, match<Measure::distance, uint8_t>)
KRO_EXPORT(kroiSqrDistanceNorm_16u32f_C1R, match<Measure::distance, uint16_t>)
KRO_EXPORT(kroiSqrDistanceNorm_8u_C1RSfs, matchScaled<Measure::distance, uint8_t, uint8_t>)
