// Medians of masks of any size, in no more memory than a histogram for each byte of a key. That of the highest byte
// counts the whole window; each lower one counts the keys that begin as the median does, and is counted anew when the
// median begins otherwise.
#include <cmath>

#include "filters/median/keys.h"
#include "filters/median/windows.h"

namespace q6::median {
namespace {

// If NaNs keep their places, only the numbers around them are sorted, and the median is what then stands in the middle.
// Its rank is lower by the NaNs before it. Keys are counted from that of -infinity on, which puts every NaN above the
// numbers.
template <class T, bool keepsNaN> class SlidingWindow {
public:
    SlidingWindow(const Windows<T>& windows, Rows<const T> first)
        : corner(first), mask(windows.mask), channels(windows.channels) {
        if constexpr (keepsNaN)
            for (int64_t y = 0; y <= mask.height / 2; ++y)
                for (int64_t x = 0; x < endOfRow(y); ++x) nansBeforeMiddle += isNaN(x, y);
        recount(highest);
        findMedian(true);
    }

    T median() const { return keepsMiddle() ? middle() : valueOf<T>(key + lowestKey); }

    void moveRight() {
        for (int64_t y = 0; y < mask.height; ++y) replace(keyAt(0, y), keyAt(mask.width, y));
        if constexpr (keepsNaN)
            for (int64_t y = 0; y <= mask.height / 2; ++y) nansBeforeMiddle += isNaN(endOfRow(y), y) - isNaN(0, y);
        corner = corner.from(channels, 0);
        if (!keepsMiddle()) findMedian(false);
    }
    void moveDown() {
        for (int64_t x = 0; x < mask.width; ++x) replace(keyAt(x, 0), keyAt(x, mask.height));
        if constexpr (keepsNaN)
            for (int64_t x = 0; x < mask.width; ++x) nansBeforeMiddle += isNaN(x, endOfColumn(x)) - isNaN(x, 0);
        corner = corner.from(0, 1);
        if (!keepsMiddle()) findMedian(false);
    }

private:
    static constexpr int highest = sizeof(T) - 1;
    static constexpr Key<T> lowestKey = keepsNaN ? keyOf(T(-INFINITY)) : 0;

    T valueAt(int64_t x, int64_t y) const { return load(corner.at(x * channels, y)); }
    Key<T> keyAt(int64_t x, int64_t y) const { return keyOf(valueAt(x, y)) - lowestKey; }
    T middle() const { return valueAt(mask.width / 2, mask.height / 2); }

    static bool isNaN(T value) { return value != value; }
    bool isNaN(int64_t x, int64_t y) const { return isNaN(valueAt(x, y)); }
    bool keepsMiddle() const { return keepsNaN && isNaN(middle()); }

    // Where the cells before the middle end. They are whole rows and half of the next one.
    int64_t endOfRow(int64_t y) const { return y < mask.height / 2 ? mask.width : mask.width / 2; }
    int64_t endOfColumn(int64_t x) const { return mask.height / 2 + (x < mask.width / 2); }

    void replace(Key<T> leaving, Key<T> entering) {
        count(leaving, -1);
        count(entering, 1);
    }
    void count(Key<T> other, int change) {
        for (int place = highest; place >= 0; --place) {
            counts[place][digitOf(other, place)] += change;
            if (digitOf(other, place) != digitOf(key, place)) return;
        }
    }

    void recount(int place) {
        std::fill_n(counts[place], 256, 0);
        const Key<T> beginning = key, higherBytes = Key<T>(~uint64_t(0xFF) << (8 * place));
        const Size2DL size = mask;
        for (int64_t y = 0; y < size.height; ++y) {
            for (int64_t x = 0; x < size.width; ++x) {
                const Key<T> other = keyAt(x, y);
                if (((other ^ beginning) & higherBytes) == 0) ++counts[place][digitOf(other, place)];
            }
        }
    }

    void findMedian(bool lowerAreStale) {
        int64_t smaller = mask.width * mask.height / 2 - nansBeforeMiddle;
        for (int place = highest; place >= 0; --place) {
            int digit = 0;
            for (; smaller >= counts[place][digit]; ++digit) smaller -= counts[place][digit];
            const Key<T> change = Key<T>(digit ^ digitOf(key, place));
            key ^= Key<T>(change << (8 * place));
            lowerAreStale |= change != 0;
            if (lowerAreStale && place > 0) recount(place - 1);
        }
    }

    Rows<const T> corner;
    const Size2DL mask;
    const int channels;
    Key<T> key = 0;  // of the median
    int64_t nansBeforeMiddle = 0;
    int64_t counts[sizeof(T)][256];
};

}  // namespace

template <class T, bool keepsNaN> void byDigits(const Windows<T>& windows) {
    using Window = SlidingWindow<T, keepsNaN>;
    for (int channel = 0; channel < windows.filteredChannels(); ++channel) {
        Window first(windows, windows.src.from(channel, 0));
        for (int64_t y = 0; y < windows.size.height; ++y) {
            if (y > 0) first.moveDown();
            Window window = first;
            for (int64_t x = 0; x < windows.size.width; ++x) {
                if (x > 0) window.moveRight();
                store(windows.dst.at(x * windows.channels + channel, y), window.median());
            }
        }
    }
}
template void byDigits(const Windows<uint8_t>&);
template void byDigits(const Windows<uint16_t>&);
template void byDigits(const Windows<int16_t>&);
template void byDigits(const Windows<float>&);
template void byDigits(const Windows<double>&);
template void byDigits<float, true>(const Windows<float>&);

}  // namespace q6::median
