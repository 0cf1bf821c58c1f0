// The second step of super-sampling: a row of sums at the source's width becomes means at the destination's.
//
//     const Reduction reduce = reductionByTable(channels, axis.taps, FourTaps::inPairs, Elements::integers);
//     reduce(means, sums, {axis, columns, scale, Elements::integers});
//
// `sums` begins with the first pixel that the columns cover, and `zerosBehindSums` zeros follow the last. The means may
// be written over it, if they begin `meansLead` floats earlier; up to three floats behind them are spoilt.
#pragma once

#include "geometry/resize/super/area.h"

namespace q6::resize {

inline constexpr int meansLead = 8;
inline constexpr int zerosBehindSums = 12;  // for left-over entries, which may be read as further pixels

// What the sums were made of.
enum class Elements { integers, floats, shiftedFloats };
template <class T> inline constexpr Elements elementsOf = std::is_integral_v<T> ? Elements::integers : Elements::floats;

struct Columns {
    const ResizeAxis& axis;
    Range span;
    float scale;  // that turns a sum into a mean
    Elements elements;
};
using Reduction = void (*)(float* means, const float* sums, const Columns& columns);

// The orders in which exactly four products are added: ((0 + 1) + 2) + 3, (0 + 1) + (2 + 3) and (0 + 2) + (1 + 3).
enum class FourTaps { inTurn, inPairs, crosswise };

// For any ratio.
Reduction reductionByTable(int channels, int64_t taps, FourTaps order, Elements elements);

// For the common ratios, which have formulas; null for the others.
Reduction reductionByFormulas(int channels, const ResizeAxis& axis);

}  // namespace q6::resize
