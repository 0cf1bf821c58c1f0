#include "filters/linear/integer_kernel.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

namespace q6 {
namespace {

// Rows or columns of taps: tap(i, line).
template <class TapAt> struct TapLines {
    int length, lines;
    TapAt tap;

    int partnerOf(int i, int line) const { return i + 1 < length ? tap(i + 1, line) : 0; }
};
template <class TapAt> TapLines(int, int, TapAt) -> TapLines<TapAt>;

auto rowsOf(const IntegerKernel& kernel) {
    return TapLines{kernel.size.width, kernel.size.height, [&](int x, int y) {
                        return kernel.tap(x, y);
                    }};
}
auto columnsOf(const IntegerKernel& kernel) {
    return TapLines{kernel.size.height, kernel.size.width, [&](int y, int x) {
                        return kernel.tap(x, y);
                    }};
}

template <class Tap, class Lines> PairedTaps<Tap> paired(const Lines& taps, Cursor& block) {
    constexpr int perPair = 16 / sizeof(Tap);
    Tap* const pairs = block.take<Tap>(ByteCount((taps.length + 1) / 2) * taps.lines * perPair, 16);
    Tap* next = pairs;
    for (int line = 0; line < taps.lines; ++line)
        for (int i = 0; i < taps.length; i += 2) {
            const Tap both[] = {Tap(taps.tap(i, line)), Tap(taps.partnerOf(i, line))};
            for (int k = 0; k < perPair; ++k) *next++ = both[k % 2];
        }
    return {pairs, taps.length, taps.lines};
}

// ---- Taps as bytes

// The positive and the negative taps, added apart. Their sums of products with bytes lie between 255 times these.
struct Extent {
    int64_t above = 0, below = 0;

    void add(int tap) { (tap > 0 ? above : below) += tap; }
    bool fitsSigned16() const { return 255 * above <= INT16_MAX && 255 * below >= INT16_MIN; }
    bool fitsUnsigned16() const { return 255 * (above - below) <= UINT16_MAX; }  // with a bias
};

// The instruction takes signed bytes, and saturates the sum of a pair.
template <class Lines> bool areBytes(const Lines& taps) {
    for (int line = 0; line < taps.lines; ++line)
        for (int i = 0; i < taps.length; i += 2) {
            Extent pair;
            for (const int tap : {taps.tap(i, line), taps.partnerOf(i, line)}) {
                if (tap > INT8_MAX) return false;
                pair.add(tap);
            }
            if (!pair.fitsSigned16()) return false;
        }
    return true;
}

// What covers every group of so many lines.
template <class Lines> Extent extentOf(const Lines& taps, int linesAtOnce) {
    Extent widest;
    for (int first = 0; first < taps.lines; first += linesAtOnce) {
        Extent group;
        for (int line = first; line < std::min(first + linesAtOnce, taps.lines); ++line)
            for (int i = 0; i < taps.length; ++i) group.add(taps.tap(i, line));
        widest = {std::max(widest.above, group.above), std::min(widest.below, group.below)};
    }
    return widest;
}

// Empty if bytes do not serve.
template <class Lines> PairedBytes pairedBytes(const Lines& taps, Cursor& block) {
    if (!areBytes(taps)) return {};
    for (int linesAtOnce = taps.lines;; linesAtOnce = (linesAtOnce + 1) / 2) {
        const Extent extent = extentOf(taps, linesAtOnce);
        if (extent.fitsUnsigned16()) return {paired<int8_t>(taps, block), linesAtOnce, int(-255 * extent.below)};
        if (linesAtOnce == 1) return {};
    }
}

// ---- Kernels that are the product of a column and a row

// Filtering with one after the other is faster from so many taps on; sooner if they are no bytes.
bool areFactorsFaster(const IntegerKernel& kernel) {
    constexpr int fewestBytes = 18;
    if (kernel.size.width < 3 || kernel.size.height < 3) return false;
    if (kernel.size.width > widestProduct) return false;
    return kernel.count() >= fewestBytes || !areBytes(rowsOf(kernel));
}

// The column is that of the first tap that is not 0, in its lowest terms.
class Factors {
public:
    explicit Factors(const IntegerKernel& kernel) : kernel(kernel) {
        int64_t first = 0;
        while (kernel.tap(first, 0) == 0) ++first;  // runs on through the rows
        firstX = int(first % kernel.size.width);
        firstY = int(first / kernel.size.width);
        for (int y = 0; y < kernel.size.height; ++y) common = std::gcd(common, kernel.tap(firstX, y));
    }

    int down(int y) const { return kernel.tap(firstX, y) / common; }
    int along(int x) const { return int16_t(kernel.tap(x, firstY) / down(firstY)); }

    bool giveKernel() const {
        for (int y = 0; y < kernel.size.height; ++y)
            for (int x = 0; x < kernel.size.width; ++x)
                if (kernel.tap(x, y) != down(y) * along(x)) return false;
        return true;
    }

private:
    const IntegerKernel& kernel;
    int firstX, firstY, common = 0;
};

// Integer sums are the same either way, as long as those of the column can wait in 16 bits.
bool layFactors(IntegerKernel& kernel, Cursor& block) {
    if (kernel.magnitude == 0 || !areFactorsFaster(kernel)) return false;
    const Factors factors(kernel);
    const TapLines column = {kernel.size.height, 1, [&](int y, int) {
                                 return factors.down(y);
                             }};
    const TapLines row = {kernel.size.width, 1, [&](int x, int) {
                              return factors.along(x);
                          }};
    if (!factors.giveKernel() || !extentOf(column, 1).fitsSigned16()) return false;
    kernel.bytes = pairedBytes(column, block);
    if (kernel.bytes) kernel.rowFactor = paired<int16_t>(row, block);
    return bool(kernel.bytes);
}

}  // namespace

IntegerKernel::IntegerKernel(const int16_t* reversed, Size2D size, int divisor)
    : reversed(reversed), size(size), divisor(divisor) {
    for (int64_t i = 0; i < count(); ++i) magnitude += std::abs(reversed[i]);
}

void IntegerKernel::layRows(Cursor& block) { rows = paired<int16_t>(rowsOf(*this), block); }
void IntegerKernel::layColumns(Cursor& block) { columns = paired<int16_t>(columnsOf(*this), block); }

bool IntegerKernel::layShortcut(Cursor& block) {
    if (layFactors(*this, block)) return true;
    bytes = isColumn() ? pairedBytes(columnsOf(*this), block) : pairedBytes(rowsOf(*this), block);
    return bool(bytes);
}

}  // namespace q6
