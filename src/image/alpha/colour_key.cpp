// Colour keys: the second image shows wherever the first has the key's colour.
#include <cstring>

#include "image/alpha/forms.h"
#include "image/alpha/unsigned_rules.h"

namespace q6::alpha {
namespace {

// Pixels that an integer holds.
template <class P> void replaceKey(Size2DL size, Rows<P> dst, Rows<const P> src1, Rows<const P> src2, P key) {
    const auto kernel = [=](auto first, auto second) KRO_INLINE_LAMBDA {
        return select(first == key, second, first);
    };
    mapImage<16 / sizeof(P), C1>(kernel, size, dst, src1, src2);
}

// Pixels of three channels. Replacing twice changes nothing, so steps may overlap even in place.
template <class T, class P = Pixel<T, 3>>
void replaceKeyOfThree(Size2DL size, Rows<P> dst, Rows<const P> src1, Rows<const P> src2, P key) {
    using Block = Lanes<T, 48 / sizeof(T)>;
    constexpr int bytes = sizeof(T);
    const Block keys = Block::load(Repeated<T>(key.value, 3).at(0));

    const auto keyMask = [=](Block pixels) KRO_INLINE_LAMBDA {
        const Bytes<48> samples = asBytes(pixels == keys);
        const __m128i whole = moved<16>(samples, [](int i) { return i / bytes * 3 * bytes + i % bytes; }).r[0] &
                              moved<16>(samples, [](int i) { return (i / bytes * 3 + 1) * bytes + i % bytes; }).r[0] &
                              moved<16>(samples, [](int i) { return (i / bytes * 3 + 2) * bytes + i % bytes; }).r[0];
        const auto spread = moved<48>(Bytes<16>{{whole}}, [](int i) { return i / (3 * bytes) * bytes; });
        return asLanes<T>(spread);
    };
    const auto row = [=](int64_t width, P* to, const P* first, const P* second) {
        const auto step = [=](int64_t x) KRO_INLINE_LAMBDA {
            const Block pixels = Block::load(first + x);
            select(keyMask(pixels), Block::load(second + x), pixels).store(to + x);
        };
        const auto each = [=](int64_t x) KRO_INLINE_LAMBDA {
            const bool isKey = std::memcmp(first + x, &key, sizeof key) == 0;
            store(to + x, load(isKey ? second + x : first + x));
        };
        inSteps<16 / bytes>(width, step, each);
    };
    forEachRow(size, row, dst, src1, src2);
}

template <class T, Layout layout>
StatusCode kroiCompColorKey(const T* src1, int src1Step, const T* src2, int src2Step, T* dst, int dstStep, Size2D size,
                            Constants<T, layout> colorKey) {
    const T* const key = valuesOf<T>(colorKey);
    if (anyNull(src1, src2, dst, key)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (anyBelow(1, src1Step, src2Step, dstStep)) return StatusBadStep;
    if constexpr (layout.channels == 3) {
        using P = Pixel<UnsignedLike<T>, 3>;
        replaceKeyOfThree<UnsignedLike<T>>(wide(size), rowsOf<P>(dst, dstStep), rowsOf<P>(src1, src1Step),
                                           rowsOf<P>(src2, src2Step), load((const P*)key));
    } else {
        using P = UnsignedLike<Pixel<T, layout.channels>>;
        replaceKey(wide(size), rowsOf<P>(dst, dstStep), rowsOf<P>(src1, src1Step), rowsOf<P>(src2, src2Step),
                   load((const P*)key));
    }
    return StatusOk;
}

// ---- Composition around the key

using Colours = Samples<uint8_t>;

// All but over are computed in floats, unlike kroiAlphaCompC's. The sums are exact.
template <AlphaType type> KRO_INLINE Colours composed(Colours c1, uint8_t a1, Colours c2, uint8_t a2) {
    using T = uint8_t;
    constexpr float perUnit = perOpaque<T, float>, perSquare = perOpaqueSquared<T, float>;
    const auto rounded = [](Lanes<float, 16> x) KRO_INLINE_LAMBDA {
        return saturate<T>(roundToInt(x));
    };
    const auto sum = [=](int weight1, int weight2) KRO_INLINE_LAMBDA {
        return toFloat(c1) * float(weight1) + toFloat(c2) * float(weight2);
    };
    if constexpr (type == AlphaOver) return plainOver(c1, Alphas<T>(a1), c2, Alphas<T>(a2));
    else if constexpr (type == AlphaPlus) return rounded(sum(a1, a2) * perUnit);
    else if constexpr (!showsSecond(type)) return rounded(toFloat(c1) * (a1 * perSquare * firstShare<type, T>(a2)));
    else return rounded(sum(a1 * firstShare<type, T>(a2), uncovered<T>(a1) * a2) * perSquare);
}

template <AlphaType type>
void composeAroundKey(Size2DL size, Rows<uint8_t> dst, Rows<const uint8_t> src1, uint8_t a1, Rows<const uint8_t> src2,
                      uint8_t a2, uint32_t key) {
    const auto kernel = [=](Colours first, Colours second) KRO_INLINE_LAMBDA {
        const auto isKey = bitsAs<uint8_t>(bitsAs<uint32_t>(first) == key);
        return select(isKey, second, composed<type>(first, a1, second, a2));
    };
    mapImage<16, AC4>(kernel, size, dst, src1, src2);
}

StatusCode kroiAlphaCompColorKey(const uint8_t* src1, int src1Step, uint8_t alpha1, const uint8_t* src2, int src2Step,
                                 uint8_t alpha2, uint8_t* dst, int dstStep, Size2D size, const uint8_t colorKey[4],
                                 AlphaType type) {
    if (const StatusCode status = check(anyNull(src1, src2, dst, colorKey), size, type, operations)) return status;
    const auto compose = chosenFor<operations>(type, []<AlphaType each>() { return &composeAroundKey<each>; });
    const uint32_t key = load((const uint32_t*)colorKey);
    compose(wide(size), {dst, dstStep}, {src1, src1Step}, alpha1, {src2, src2Step}, alpha2, key);
    return StatusOk;
}

}  // namespace

KRO_EXPORT_C1_C3_C4(kroiCompColorKey_8u, R, kroiCompColorKey, uint8_t)
KRO_EXPORT_C1_C3_C4(kroiCompColorKey_16u, R, kroiCompColorKey, uint16_t)
KRO_EXPORT_C1_C3_C4(kroiCompColorKey_16s, R, kroiCompColorKey, int16_t)
KRO_EXPORT(kroiAlphaCompColorKey_8u_AC4R, kroiAlphaCompColorKey)

}  // namespace q6::alpha
