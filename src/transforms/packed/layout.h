// RCPack2D: where the W x H floats of a real image's spectrum keep each frequency.
//
// Horizontal frequency u = 1 ... pairsInPack(W) has two columns, 2u - 1 for the real and 2u for the imaginary parts,
// and a row for every vertical frequency. Horizontal frequencies 0 and W / 2 are spectra of real columns, so that half
// of each says everything: they have one column each, in Pack order. All the rest follows from the symmetry
// X(u, v) = conj X(W - u, H - v).
//
//     forEachPackColumn(width, [&](int64_t u, int64_t x) {
//         const PackPlace place = placeInPack(v, height);  // X(u, v) begins in column x of row place.first
//     });
#pragma once

#include <cstdint>

namespace q6 {

// Pack order of a spectrum of some length: R0, R1, I1, R2, I2 and so on, and R(length / 2) last if the length is even.
struct PackPlace {
    int64_t first;     // of the real part; the imaginary part follows
    bool isReal;       // there is no imaginary part
    bool isConjugate;  // what stands there belongs to the opposite frequency
};

constexpr int64_t pairsInPack(int64_t length) { return (length - 1) / 2; }
constexpr int64_t oppositeFrequency(int64_t frequency, int64_t length) { return frequency ? length - frequency : 0; }

constexpr PackPlace placeInPack(int64_t frequency, int64_t length) {
    const int64_t opposite = oppositeFrequency(frequency, length);
    const int64_t kept = opposite < frequency ? opposite : frequency;
    return {kept ? 2 * kept - 1 : 0, opposite == frequency, kept != frequency};
}

// Calls visit(horizontal frequency, column) for the one or two columns that are in Pack order.
template <class Visit> [[gnu::always_inline]] inline void forEachPackColumn(int64_t width, Visit visit) {
    visit(0, 0);
    if (width % 2 == 0) visit(width / 2, width - 1);
}

}  // namespace q6
