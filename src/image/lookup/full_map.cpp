#include "image/lookup/full_map.h"

#include "image/lookup/cubic.h"
#include "kernels/row/convert.h"

namespace q6::lookup {
namespace {

template <class T> class Map {
public:
    static constexpr int lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
    static constexpr int N = 16 / sizeof(T);
    using Doubles = Lanes<double, N>;

    explicit Map(T* entries) : entryOfZero(entries - lowest) {}

    // Levels as the ends of runs of inputs.
    static int limited(int level) { return std::clamp(level, lowest, highest + 1); }

    void setIdentity(int from, int to) const {
        for (int v = from; v < to; ++v) entryOfZero[v] = T(v);
    }
    void setConstant(int from, int to, int value) const {
        for (int v = from; v < to; ++v) entryOfZero[v] = T(std::clamp(value, lowest, highest));
    }

    // evaluate(x) is rounded down and saturated; x is the input less `origin`.
    template <class Evaluate> void setEach(int from, int to, int origin, Evaluate evaluate) const {
        Doubles x;
        for (int i = 0; i < N; ++i) x.set(i, double(int64_t(from) + i - origin));
        for (int v = from; v < to; v += N) {
            const Doubles whole = roundWhole<_MM_FROUND_TO_NEG_INF>(withoutNaN(evaluate(x)));
            const auto entries = roundTo<T, TowardZero>(maximum(whole, Doubles(lowest)));
            if (v + N <= to) entries.store(entryOfZero + v);
            else __builtin_memcpy(entryOfZero + v, &entries, size_t(to - v) * sizeof(T));
            x = x + N;
        }
    }

private:
    T* const entryOfZero;
};

template <class T> void setLine(Map<T> map, int from, int to, const Curve<int32_t>& curve, int k) {
    const double slope =
        difference(curve.value(k + 1), curve.value(k)) / difference(curve.level(k + 1), curve.level(k));
    const double base = (curve.value(k) + 0.5) - curve.level(k) * slope;
    map.setEach(from, to, 0, [=](auto v) KRO_INLINE_LAMBDA { return v * slope + base; });
}

template <class T> void setCubic(Map<T> map, int from, int to, const Curve<int32_t>& curve, int k) {
    const int reference = referenceOf(k, curve.count);
    const Cubic of = cubicOf(curve, k);
    const double base = curve.value(reference) + 0.5;
    map.setEach(from, to, curve.level(reference), [=]<class Doubles>(Doubles x) KRO_INLINE_LAMBDA {
        return cubicAt<Doubles>(x, of.cubic, of.square, of.linear, base);
    });
}

template <class T> void setInterval(Map<T> map, const Curve<int32_t>& curve, int k, int interpolation) {
    const int from = map.limited(curve.level(k)), to = map.limited(curve.level(k + 1));
    // A single input takes the start value, also when the interval began before it.
    if (interpolation == InterNearest || to - from <= 1) map.setConstant(from, to, curve.value(k));
    else if (interpolation == InterCubicBC && hasCubic(curve, k)) setCubic(map, from, to, curve, k);
    else setLine(map, from, to, curve, k);
}

}  // namespace

// Where levels do not increase, what is written later holds.
template <class T> void buildMap(T* entries, const Curve<int32_t>& curve, int interpolation) {
    const Map<T> map(entries);
    map.setIdentity(map.lowest, map.limited(curve.first()));
    for (int k = 0; k < curve.intervals(); ++k)
        if (curve.rises(k)) setInterval(map, curve, k, interpolation);
    map.setIdentity(map.limited(curve.last()), map.highest + 1);
}
template void buildMap(uint8_t*, const Curve<int32_t>&, int);
template void buildMap(uint16_t*, const Curve<int32_t>&, int);
template void buildMap(int16_t*, const Curve<int32_t>&, int);

}  // namespace q6::lookup
