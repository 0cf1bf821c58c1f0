// Norms of a row, or of the difference of two rows, in 16s, 32f and 64f. Nothing is checked.
//
//     const uint64_t distance = rowNorm<RowNorm::sum>(length, src1, src2);
//
// Integer norms are exact. Floats are added up in their own precision, in an order that does not depend on addresses.
#pragma once

#include <algorithm>

#include "kernels/row/fold.h"

namespace q6 {

enum class RowNorm { largest, sum, sumOfSquares };  // of the absolute values

template <RowNorm norm, class T, class... Subtracted>
auto rowNorm(int64_t length, const T* src, const Subtracted*... subtracted) {
    constexpr int N = 8;
    using Signed = std::conditional_t<std::is_integral_v<T>, int32_t, T>;
    using Result = std::conditional_t<std::is_integral_v<T>, uint64_t, T>;
    Lanes<Result, N> norms(0);
    const auto gather = [&](auto... rows) KRO_INLINE_LAMBDA {
        const auto size = absolute((... - widen<Signed>(rows)));
        Lanes<Result, N> term;
        if constexpr (std::is_integral_v<T>)
            term = widen<Result>(bitsAs<uint32_t>(norm == RowNorm::sumOfSquares ? size * size : size));
        else term = norm == RowNorm::sumOfSquares ? size * size : size;
        norms = norm == RowNorm::largest ? select(term > norms, term, norms) : norms + term;
    };
    foldRow<N>(gather, length, 0, src, subtracted...);
    Result result = 0;
    for (int i = 0; i < N; ++i)
        result = norm == RowNorm::largest ? std::max(result, norms.get(i)) : result + norms.get(i);
    return result;
}

}  // namespace q6
