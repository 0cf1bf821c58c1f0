// Medians of masks of any size, in no more memory than a histogram for each byte of a key. That of the highest byte
// counts the whole window; each lower one counts the keys that begin as the median does, and is counted anew when the
// median begins otherwise.
#include "filters/median/keys.h"
#include "filters/median/windows.h"

namespace q6::median {
namespace {

template <class T> class SlidingWindow {
public:
    SlidingWindow(const Windows<T>& windows, Rows<const T> first)
        : corner(first), mask(windows.mask), channels(windows.channels) {
        recount(highest);
        findMedian(true);
    }

    T median() const { return valueOf<T>(key); }

    void moveRight() {
        for (int64_t y = 0; y < mask.height; ++y) replace(keyAt(0, y), keyAt(mask.width, y));
        corner = corner.from(channels, 0);
        findMedian(false);
    }
    void moveDown() {
        for (int64_t x = 0; x < mask.width; ++x) replace(keyAt(x, 0), keyAt(x, mask.height));
        corner = corner.from(0, 1);
        findMedian(false);
    }

private:
    static constexpr int highest = sizeof(T) - 1;

    Key<T> keyAt(int64_t x, int64_t y) const { return keyOf(load(corner.at(x * channels, y))); }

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
        int64_t smaller = mask.width * mask.height / 2;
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
    int64_t counts[sizeof(T)][256];
};

}  // namespace

template <class T> void byDigits(const Windows<T>& windows) {
    for (int channel = 0; channel < windows.filteredChannels(); ++channel) {
        SlidingWindow<T> first(windows, windows.src.from(channel, 0));
        for (int64_t y = 0; y < windows.size.height; ++y) {
            if (y > 0) first.moveDown();
            SlidingWindow<T> window = first;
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

}  // namespace q6::median
