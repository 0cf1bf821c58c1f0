#include "volume/filters/counting.h"

namespace q6::volume {
namespace {

using median::Keys, median::together;

// For rows that fill a register, but not all those of sixteen windows.
template <class T> [[gnu::noinline]] void mediansOfNarrowRows(const Windows<T>& windows) {
    for (int64_t y = 0; y < windows.size.height; ++y) {
        const SixteenWindows<T> group(windows, 0, y);
        const auto bitsOf = [=](int64_t i) KRO_INLINE_LAMBDA {
            return bitsAs<median::Key<T>>(group.valuesAt(i));
        };
        group.put(bitsAs<T>(median::bitsOfMedians<T, mostKept>(windows.count(), bitsOf)));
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
