#include "volume/filters/counting.h"

#include "filters/median/counting.h"

namespace q6::volume {

template <class T> void mediansByCounting(const Windows<T>& windows) {
    using median::Keys;
    constexpr int mostKept = 12 * 12 * 12;
    const int64_t count = windows.count();
    mapWindows<median::together>(windows, [=](auto cell) KRO_INLINE_LAMBDA {
        const auto bitsOf = [=](int64_t i) KRO_INLINE_LAMBDA {  // the windows of short rows are repeated
            const auto voxels = cell(i);
            return eachRegister<Keys<T>>([&](int r) KRO_INLINE_LAMBDA { return voxels.r[r % voxels.registers]; });
        };
        return firstLanes<laneCount<decltype(cell)>>(bitsAs<T>(median::bitsOfMedians<T, mostKept>(count, bitsOf)));
    });
}
template void mediansByCounting(const Windows<uint8_t>&);
template void mediansByCounting(const Windows<uint16_t>&);
template void mediansByCounting(const Windows<int16_t>&);
template void mediansByCounting(const Windows<float>&);
template void mediansByCounting(const Windows<double>&);

}  // namespace q6::volume
