#include "geometry/resize/column_groups.h"

#include "geometry/resize/sums.h"
#include "geometry/resize/windows.h"

namespace q6::resize {

namespace {

// Eight taps and more are those of antialiasing: tap k goes into sum k mod 4.
template <int taps, class Product> KRO_INLINE auto sumOfTaps(Product product) {
    if constexpr (taps <= 6) {
        return sumAlongRow<1, Zone::interior>(arrayOf<taps>(product));
    } else {
        const auto sums = arrayOf<4>([&](int first) KRO_INLINE_LAMBDA {
            auto sum = product(first);
#pragma GCC unroll 4
            for (int k = first + 4; k < taps; k += 4) sum = sum + product(k);
            return sum;
        });
        return (sums[0] + sums[2]) + (sums[1] + sums[3]);
    }
}

}  // namespace

ColumnGroups::ColumnGroups(Taps<float> x, int64_t count, int taps) : taps(taps) {
    constexpr int32_t zerosAbove = int32_t(0x01010100u * nowhere);
    for (; groups < std::min<int64_t>(count / 4, capacity(taps)); ++groups) {
        const Taps<float> four = x.from(4 * groups, taps);
        const int32_t first = four.index[0];
        const bool fitsWindow = four.index[3] - first < Sixteen::size;
        const bool readsOnlyTaps = x.index[count - 1] - first >= Sixteen::size - 1;
        if (!fitsWindow || !readsOnlyTaps) break;
        firstTaps[groups] = first - (taps / 2 - 1);
        places[groups] = (Lanes<int32_t, 4>::load(four.index) - first) | zerosAbove;
        for (int k = 0; k < taps; ++k)
            for (int lane = 0; lane < 4; ++lane) weights[groups * taps + k].set(lane, four.weights[lane * taps + k]);
    }
}

template <int count> void ColumnGroups::filterWith(float* to, const uint8_t* row) const {
    for (int64_t group = 0, end = groups; group < end; ++group) {
        const uint8_t* const firstTap = row + firstTaps[group];
        const Sixteen shuffle = bitsAs<uint8_t>(places[group]);
        sumOfTaps<count>([&](int k) KRO_INLINE_LAMBDA {
            return toFloat(bitsAs<int32_t>(tableAt(Sixteen::load(firstTap + k), shuffle))) * weights[group * count + k];
        }).store(to + 4 * group);
    }
}

void ColumnGroups::filter(float* to, const uint8_t* row) const {
    static constexpr std::array byTaps = {&ColumnGroups::filterWith<4>,  &ColumnGroups::filterWith<6>,
                                          &ColumnGroups::filterWith<8>,  &ColumnGroups::filterWith<10>,
                                          &ColumnGroups::filterWith<12>, &ColumnGroups::filterWith<14>};
    (this->*byTaps[taps / 2 - 2])(to, row);
}

}  // namespace q6::resize
