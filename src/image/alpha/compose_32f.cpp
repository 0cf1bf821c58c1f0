// Composition of floats. Whatever involves 1 - alpha is finished in doubles; nothing is limited.
#include "image/alpha/by_channels.h"

namespace q6::alpha {
namespace {

using Floats = Lanes<float, 4>;
using Doubles = Lanes<double, 4>;

// Both factors are widened before the subtraction: with an alpha of 2^-30, 1 - alpha would round
// to 1 in floats, but stays below it in doubles. The product remains in doubles, so that a sum can
// be narrowed once.
KRO_INLINE Doubles notCovered(Floats c, Floats alpha) {
    return widen<double>(c) * uncovered<float>(widen<double>(alpha));
}

struct Rules {
    using Element = float;

    template <AlphaType type, Grouping> KRO_INLINE static Floats colour(Floats c1, Floats a1, Floats c2, Floats a2) {
        constexpr AlphaType operation = operationOf(type);
        const auto premultiplied = [](Floats c, Floats alpha) KRO_INLINE_LAMBDA {
            return isPremultiplied(type) ? c : c * alpha;
        };
        const auto first = [&]() KRO_INLINE_LAMBDA {
            return premultiplied(c1, a1);
        };
        // Plain types multiply the two alphas first, c1 * (a2 * a1), which settles how the last
        // bits round; premultiplied types need c1 * a2 alone.
        const auto firstInSecond = [&]() KRO_INLINE_LAMBDA {
            return c1 * premultiplied(a2, a1);
        };
        const auto secondOutOfFirst = [&]() KRO_INLINE_LAMBDA {
            return notCovered(premultiplied(c2, a2), a1);
        };

        if constexpr (operation == AlphaOver) return toFloat(widen<double>(first()) + secondOutOfFirst());
        else if constexpr (operation == AlphaIn) return firstInSecond();
        else if constexpr (operation == AlphaOut) return toFloat(notCovered(first(), a2));
        else if constexpr (operation == AlphaAtop) return toFloat(widen<double>(firstInSecond()) + secondOutOfFirst());
        else if constexpr (operation == AlphaXor) return toFloat(notCovered(first(), a2) + secondOutOfFirst());
        else return first() + premultiplied(c2, a2);
    }

    // Alphas stand in for the colours under the premultiplied type, since a plain one would
    // multiply them by themselves. Over with alphas 0.5 and 0.5 gives 0.5 + 0.5 * (1 - 0.5) =
    // 0.75.
    template <AlphaType type> KRO_INLINE static Floats alpha(Floats a1, Floats a2) {
        return colour<premultipliedTwin(type), Grouping::coloursFirst>(a1, a1, a2, a2);
    }

    template <AlphaType type> KRO_INLINE static Floats alphaAlone(Floats a1, Floats a2) { return alpha<type>(a1, a2); }
};

}  // namespace

KRO_EXPORT_COMPOSITION(32f, ByChannels<Rules>)

}  // namespace q6::alpha
