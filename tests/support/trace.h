// Whose bits did a change move? With KRO_TRACE=file, the tests append a line for every image and every result of
// statistics that they held. Two builds' files, sorted and compared, name the tests: scripts/moved_results.sh does
// that.
#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <functional>
#include <string_view>

namespace test {

// A result of `height` rows, whose bytes are bytesOfRow(y).
template <class Row> void trace(int width, int height, int channels, Row bytesOfRow) {
    static FILE* const file = [] {
        const char* const name = std::getenv("KRO_TRACE");
        FILE* const opened = name ? std::fopen(name, "a") : nullptr;
        if (opened) std::setvbuf(opened, nullptr, _IOLBF, 4096);  // whole lines, since tests run side by side
        return opened;
    }();
    const testing::TestInfo* const test = testing::UnitTest::GetInstance()->current_test_info();
    if (!file || !test) return;
    size_t hash = 0;
    for (int y = 0; y < height; ++y) hash = hash * 31 + std::hash<std::string_view>()(bytesOfRow(y));
    std::fprintf(file, "%s.%s %dx%dx%d %zx\n", test->test_suite_name(), test->name(), width, height, channels, hash);
}

}  // namespace test
