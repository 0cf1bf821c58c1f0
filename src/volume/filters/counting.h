// Medians under masks of any shape that are too large for a network.
#pragma once

#include "filters/median/counting.h"
#include "filters/median/windows.h"
#include "volume/filters/windows.h"

namespace q6::volume {

inline constexpr int mostKept = 12 * 12 * 12;  // cells whose digits stay on the stack
static_assert(mostKept * sizeof(median::Digits) <= median::bytesOnStack);
template <class T> using Together = Lanes<T, median::together>;

// Windows side by side, in rows that fill a register. Where fewer than sixteen are left, the last registers overlap.
template <class T> class SixteenWindows {
    using Voxels = OneRegister<T>;

public:
    KRO_INLINE SixteenWindows(const Windows<T>& windows, int64_t x, int64_t y)
        : cells(windows.cells), dst(windows.dst.row(y)) {
        for (int r = 0; r < Together<T>::registers; ++r) {
            places[r] = std::min<int64_t>(x + r * Voxels::size, windows.size.width - Voxels::size);
            offsets[r] = y * windows.rowStep + places[r] * int64_t(sizeof(T));
        }
    }
    KRO_INLINE Together<T> valuesAt(int64_t cell) const {
        return eachRegister<Together<T>>(
            [&](int r) KRO_INLINE_LAMBDA { return Voxels::load(rowBelow(cells[cell], offsets[r])).r[0]; });
    }
    KRO_INLINE void put(const Together<T>& medians) const {
        for (int r = 0; r < medians.registers; ++r) asLanes<T>(medians.r[r]).store(dst + places[r]);
    }

private:
    const T* const* cells;
    T* dst;
    int64_t places[Together<T>::registers], offsets[Together<T>::registers];
};

// For up to median::mostCounted cells. Voxels are ranked by their keys, so where a window holds NaN, the result is yet
// to be corrected. T is uint8_t, uint16_t, int16_t, float or double.
template <class T> void mediansByCounting(const Windows<T>& windows);

}  // namespace q6::volume
