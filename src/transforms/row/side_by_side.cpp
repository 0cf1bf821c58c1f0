// Complex transforms of four rows side by side, after Stockham. They have the butterflies and twiddles of passes.h, but
// as every pass writes to another place than it reads, nothing needs to be put in digit-reversed order.
//
// Between passes a row is `count` transforms: number r is that of the values r, r + count, r + 2 count and so on, and
// has its frequency k at k * count + r. The row begins as many transforms of one value, and ends as one of all.
#include "transforms/row/dft.h"

namespace q6::transforms {
namespace {

// The inverse is the forward transform with the parts swapped.
struct Values {
    Four *re, *im;

    Values(Direction direction, Four* floats) : re(floats), im(floats + 1) {
        if (direction == Direction::inverse) std::swap(re, im);
    }
    KRO_INLINE Group read(int64_t at) const { return keptInRegisters(Group{re[2 * at], im[2 * at]}); }
    KRO_INLINE void write(int64_t at, Group value) const {
        re[2 * at] = value.re;
        im[2 * at] = value.im;
    }
};

// Leaves `count` transforms of the radix's size, in place.
template <class Radix> KRO_INLINE void firstButterflies(Radix radix, Values values, int64_t count) {
    for (int64_t r = 0; r < count; ++r)
        radix([&](int j) KRO_INLINE_LAMBDA { return values.read(j * count + r); },
              [&](int k, Group value) KRO_INLINE_LAMBDA { values.write(k * count + r, value); });
}

template <int n> void oneButterfly(Values values) { firstButterflies(Radix<n>(), values, 1); }

template <class Radix> [[gnu::noinline]] void beginWith(Radix radix, Values values, int64_t count) {
    firstButterflies(radix, values, count);
}

// Joins transforms of `span` values into `count` longer ones.
template <class Radix>
[[gnu::noinline]] void joinBy(Radix radix, Values from, Values to, int64_t span, int64_t count, const float* table) {
    const int size = radix.size();
    for (int64_t k = 0; k < span; ++k) {
        const TwiddlesOfOne roots(table, size, span, k);
        Group twiddles[Radix::most];
        for (int j = 1; j < size; ++j) twiddles[j] = inAllLanes(roots(j));
        const bool isTurned = !goesWithoutTwiddles(k, span);
        for (int64_t r = 0; r < count; ++r)
            radix(
                [&](int j) KRO_INLINE_LAMBDA {
                    const Group value = from.read((k * size + j) * count + r);
                    return j > 0 && isTurned ? value * twiddles[j] : value;
                },
                [&](int j, Group value) KRO_INLINE_LAMBDA { to.write((j * span + k) * count + r, value); });
    }
}

}  // namespace

void SmallDft::runSideBySide(Direction direction, SideBySide& rows) const {
    static constexpr void (*kernels[longest - 1])(Values) = {
        oneButterfly<1>,  oneButterfly<2>,  oneButterfly<3>,  oneButterfly<4>,  oneButterfly<5>,
        oneButterfly<6>,  oneButterfly<7>,  oneButterfly<8>,  oneButterfly<9>,  oneButterfly<10>,
        oneButterfly<11>, oneButterfly<12>, oneButterfly<13>, oneButterfly<14>, oneButterfly<15>};
    kernels[length - 1]({direction, rows.values});
}

void DirectDft::runSideBySide(Direction direction, SideBySide& rows) const {
    beginWith(radix, {direction, rows.values}, 1);
}

void Plan::runSideBySide(Direction direction, SideBySide& rows) const {
    int64_t span = factors[0].n, count = length / span;
    withRadix(factors[0], [&]<class R>(R radix) {
        if constexpr (beginsInterleaved<R> || R::most % 4 == 0) beginWith(radix, {direction, rows.values}, count);
    });
    const float* section = twiddles;
    for (int i = 1; i < passCount; ++i) {
        count /= factors[i].n;
        withRadix(factors[i], [&]<class R>(R radix) {
            if constexpr (isOddPrime<R> || R::most == 6)  // 24 and 48 end with a six
                joinBy(radix, {direction, rows.values}, {direction, rows.spare}, span, count, section);
        });
        rows.movedToSpare();
        section += twiddleFloats(factors[i].n, span);
        span *= factors[i].n;
    }
}

}  // namespace q6::transforms
