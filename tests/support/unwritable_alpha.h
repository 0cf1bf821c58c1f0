// A row of four channels whose last alpha lies in a page that can only be read, so that storing it back ends the test.
#pragma once

#include <gtest/gtest.h>

#include "support/vast_memory.h"

namespace test {

class UnwritableAlpha {
public:
    UnwritableAlpha() { EXPECT_EQ(0, mprotect(memory.data() + page, page, PROT_READ)); }

    // The row's first element. All of it must fit in a page.
    template <class T> T* row(int width) const { return (T*)(memory.data() + page) - (4 * width - 1); }

private:
    static constexpr size_t page = 4096;
    const VastMemory memory{2 * page};
};

}  // namespace test
