// Results of statistics: a few numbers, compared bit for bit.
#pragma once

#include <array>

#include "support/memory.h"

namespace test {

// Room for four channels; what a function does not report must keep the 77.
template <class T> struct Results : std::array<T, 4> {
    Results() { this->fill(T(77)); }
    ~Results() {
        trace(4, 1, 1, [&](int) { return std::string_view((const char*)this->data(), sizeof *this); });
    }
    operator T*() { return this->data(); }
};

template <class T> testing::AssertionResult sameBits(const Results<T>& actual, const Results<T>& expected) {
    for (int c = 0; c < 4; ++c)
        if (std::memcmp(&actual[c], &expected[c], sizeof(T)))
            return testing::AssertionFailure() << "channel " << c << " is " << testing::PrintToString(actual[c])
                                               << ", not " << testing::PrintToString(expected[c]);
    return testing::AssertionSuccess();
}

// Calls check(image) with random images of many widths, at every kind of address.
template <class T, class Check> void withImages(int channels, Check check, const Placement (&places)[3] = placements) {
    for (const int width : widths)
        for (const Placement placement : places) {
            SCOPED_TRACE(testing::Message() << "width " << width << ", shift " << placement.shift);
            Image<T> image(width, 5, channels, placement);
            check(image.fillRandom(width + placement.shift));
        }
}

// Calls visit(x, y) row by row.
template <class Visit> void forEachPixel(Size2D size, Visit visit) {
    for (int y = 0; y < size.height; ++y)
        for (int x = 0; x < size.width; ++x) visit(x, y);
}

}  // namespace test
