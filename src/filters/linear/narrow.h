// Sums of float taps in narrow pieces, whose additions have an order of their own.
#pragma once

#include <xmmintrin.h>

#include "filters/linear/record.h"
#include "filters/linear/sideways.h"

namespace q6 {

struct FloatTaps {  // every tap four times, row by row
    const float* first;
    int width, height;

    explicit FloatTaps(const FilterBorderRecord& spec)
        : first(spec.fourfold()), width(spec.kernel.width), height(spec.kernel.height) {}
    const float* row(int y) const { return first + 4 * int64_t(y) * width; }
};

template <class Values, class T> [[gnu::always_inline]] inline Values valuesAt(const T* p) {
    if constexpr (std::is_same_v<Values, float>) return float(load(p));
    else return _mm_loadu_ps(p);
}

// One sum (Values is float), or four that lie side by side. A row's taps go by turns into `lanes` partial sums, and
// what is left over is added one by one. The partial sums are joined after every row or, if `joinsAtEnd`, after all of
// them.
template <int lanes, class Values, class T>
Values sumNarrow(const T* window, int64_t step, int64_t nextTap, FloatTaps taps, bool joinsAtEnd = false) {
    Values partial[lanes] = {}, sum = {};
    const auto join = [&] {
        const auto& p = partial;
        if constexpr (lanes == 4) return (p[0] + p[2]) + (p[1] + p[3]);
        else return ((p[0] + p[4]) + (p[2] + p[6])) + ((p[1] + p[5]) + (p[3] + p[7]));
    };
    const float* tap = taps.first;
    for (int y = 0; y < taps.height; ++y, window = rowBelow(window, step)) {
        const T* at = window;
        int x = 0;
        if (taps.width >= lanes) {
            if (!joinsAtEnd) partial[0] = sum, std::fill(partial + 1, partial + lanes, Values{});
            for (; x + lanes <= taps.width; x += lanes)
                for (int i = 0; i < lanes; ++i, at += nextTap, tap += 4)
                    partial[i] += valuesAt<Values>(at) * valuesAt<Values>(tap);
            if (!joinsAtEnd) sum = join();
        }
        for (; x < taps.width; ++x, at += nextTap, tap += 4) sum += valuesAt<Values>(at) * valuesAt<Values>(tap);
    }
    return joinsAtEnd ? join() + sum : sum;
}

}  // namespace q6
