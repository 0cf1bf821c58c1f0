// The low-pass filters of decimation: one for each pixel that a group of source pixels gives.
#pragma once

#include <algorithm>
#include <cstdint>

namespace q6::video {

inline constexpr int mostTaps = 10, tapBits = 8;  // the taps of a phase add up to 2^tapBits

struct Phase {
    int offset;  // of the first tap, from the group's first pixel
    int16_t taps[mostTaps];

    constexpr int length() const {
        int count = mostTaps;
        while (taps[count - 1] == 0) --count;
        return count;
    }
};

struct Polyphase {
    int numerator, denominator;
    Phase phases[7];

    constexpr int longest() const {
        int most = 0;
        for (int i = 0; i < numerator; ++i) most = std::max(most, phases[i].length());
        return most;
    }
    constexpr const Phase& phaseOf(int64_t result) const { return phases[result % numerator]; }
    // The source pixels that a result reads: the first, and the one behind the last.
    constexpr int64_t begin(int64_t result) const { return result / numerator * denominator + phaseOf(result).offset; }
    constexpr int64_t end(int64_t result) const { return begin(result) + phaseOf(result).length(); }
};

// clang-format off
inline constexpr Polyphase polyphases[] = {  // by DecimateFraction
    {1, 2, {{-4, {2, -6, -15, 33, 114, 114, 33, -15, -6, 2}}}},
    {3, 5, {{-4, {1, -2, -18, 49, 151, 92, -10, -9, 2}},
            {-2, {2, -9, -10, 92, 151, 49, -18, -2, 1}},
            {0, {1, -16, 13, 130, 130, 13, -16, 1}}}},
    {2, 3, {{-3, {2, -18, 27, 163, 102, -16, -5, 1}},
            {-2, {1, -5, -16, 102, 163, 27, -18, 2}}}},
    {7, 10, {{-3, {3, -17, 25, 171, 94, -20, -1, 1}},
             {-2, {1, -5, -15, 119, 160, 7, -13, 2}},
             {0, {2, -21, 46, 180, 70, -22, 1}},
             {1, {2, -9, -6, 141, 141, -6, -9, 2}},
             {3, {1, -22, 70, 180, 46, -21, 2}},
             {4, {2, -13, 7, 160, 119, -15, -5, 1}},
             {5, {1, -1, -20, 94, 171, 25, -17, 3}}}},
    {3, 4, {{-3, {2, -15, 22, 187, 81, -23, 2}},
            {-2, {1, -4, -14, 145, 145, -14, -4, 1}},
            {0, {2, -23, 81, 187, 22, -15, 2}}}}};
// clang-format on

}  // namespace q6::video
