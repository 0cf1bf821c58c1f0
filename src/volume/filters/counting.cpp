#include "volume/filters/counting.h"

#include <array>

#include "filters/median/counting.h"

namespace q6::volume {
namespace {

using median::Keys, median::together;
constexpr int mostKept = 12 * 12 * 12;

// For rows that fill a register, but not all those of sixteen windows: the last registers overlap.
template <class T> [[gnu::noinline]] void mediansOfNarrowRows(const Windows<T>& windows) {
    using Voxels = OneRegister<T>;
    std::array<int64_t, Keys<T>::registers> places;
    for (int r = 0; r < Keys<T>::registers; ++r)
        places[r] = std::min<int64_t>(r * Voxels::size, windows.size.width - Voxels::size);
    for (int64_t y = 0; y < windows.size.height; ++y) {
        const auto bitsOf = [=](int64_t i) KRO_INLINE_LAMBDA {
            const T* const row = windows.cellAt(i, 0, y);
            return eachRegister<Keys<T>>([&](int r) KRO_INLINE_LAMBDA { return Voxels::load(row + places[r]).r[0]; });
        };
        const auto medians = bitsAs<T>(median::bitsOfMedians<T, mostKept>(windows.count(), bitsOf));
        for (int r = 0; r < Keys<T>::registers; ++r) asLanes<T>(medians.r[r]).store(windows.dst.at(places[r], y));
    }
}

}  // namespace

template <class T> void mediansByCounting(const Windows<T>& windows) {
    const int64_t count = windows.count(), width = windows.size.width;
    const auto kernel = [=](auto cell) KRO_INLINE_LAMBDA {
        const auto bitsOf = [=](int64_t i) KRO_INLINE_LAMBDA {  // the windows of short rows are repeated
            const auto voxels = cell(i);
            return eachRegister<Keys<T>>([&](int r) KRO_INLINE_LAMBDA { return voxels.r[r % voxels.registers]; });
        };
        return firstLanes<laneCount<decltype(cell)>>(bitsAs<T>(median::bitsOfMedians<T, mostKept>(count, bitsOf)));
    };
    if (width >= together) mapWideWindows<together>(windows, kernel);
    else if (width >= OneRegister<T>::size) mediansOfNarrowRows(windows);
    else mapShortWindows(windows, kernel);
}
template void mediansByCounting(const Windows<uint8_t>&);
template void mediansByCounting(const Windows<uint16_t>&);
template void mediansByCounting(const Windows<int16_t>&);
template void mediansByCounting(const Windows<float>&);
template void mediansByCounting(const Windows<double>&);

}  // namespace q6::volume
