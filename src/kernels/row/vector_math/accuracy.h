// Every function of the vector mathematics in three accuracies. The functions of vector_math.h each take one of them.
//
//     expByAccuracy[HA](src, dst, length);
//
// Kernels check the length, then the pointers. The last special element decides the warning: WarningOverflow or
// WarningUnderflow in exponentials, WarningSingularity (zero) or WarningDomain (negative) in logarithms, WarningDomain
// (infinite) in sines and cosines.
#pragma once

#include <kro/types.h>

#include <array>

namespace q6 {

enum VecMathAccuracy {
    LA,  // within a few units in the last place
    HA,  // within one
    EP   // about half of the bits are right
};

template <class... Row> using AccuracyTable = std::array<StatusCode (*)(Row..., int64_t length), 3>;

extern const AccuracyTable<const float*, float*> expByAccuracy, lnByAccuracy, sinByAccuracy, cosByAccuracy;
extern const AccuracyTable<const float*, float*, float*> sinCosByAccuracy;  // sines, then cosines
extern const AccuracyTable<const double*, double*> doubleCosByAccuracy;
extern const AccuracyTable<const float*, const float*, float*> atan2ByAccuracy;  // y, then x

}  // namespace q6
