// Whose bits did a change move? With KRO_TRACE=prefix, each test program writes a file with a line for every image and
// every result of statistics that it held, every size of a block, and every value that an assertion compared. Two
// builds' lines, sorted and compared, name the tests: scripts/moved.sh does that. The build includes this header in
// every test.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>

namespace test {

// Null unless results are wanted.
inline FILE* traceFile() {
    static FILE* const file = [] {
        const char* const prefix = std::getenv("KRO_TRACE");
        return prefix ? std::fopen((prefix + std::to_string(getpid())).c_str(), "w") : nullptr;
    }();
    return file;
}

// A result of `height` rows, whose bytes are bytesOfRow(y).
template <class Row> void trace(int width, int height, int channels, Row bytesOfRow) {
    FILE* const file = traceFile();
    const testing::TestInfo* const test = file ? testing::UnitTest::GetInstance()->current_test_info() : nullptr;
    if (!test) return;
    size_t hash = 0;
    for (int y = 0; y < height; ++y) hash = hash * 31 + std::hash<std::string_view>()(bytesOfRow(y));
    std::fprintf(file, "%s.%s %dx%dx%d %zx\n", test->test_suite_name(), test->name(), width, height, channels, hash);
}

// A result without a shape.
inline void traceBytes(const void* first, size_t bytes) {
    trace(1, 1, 1, [&](int) { return std::string_view((const char*)first, bytes); });
}

// The bytes of such values are the same in every run: they hold no address and have no gaps.
template <class T>
constexpr bool isPlain = std::is_same_v<T, float> || std::is_same_v<T, double> ||
                         (std::has_unique_object_representations_v<T> && !std::is_pointer_v<T>);

// Traces a value on its way. Assertions do it for what they compare; a test does it for a result that it only hands on
// to another function.
template <class T> const T& traced(const T& value) {
    if constexpr (std::is_same_v<T, long double>) traced(double(value));
    else if constexpr (isPlain<T>) traceBytes(&value, sizeof value);
    else if constexpr (requires { requires isPlain<std::decay_t<decltype(*value.data())>>; })
        traceBytes(value.data(), value.size() * sizeof *value.data());
    else if constexpr (requires { std::begin(value); })
        for (const auto& each : value) traced(each);
    else if constexpr (requires { std::tuple_size<T>::value; })
        std::apply([](const auto&... each) { (traced(each), ...); }, value);
    return value;
}

}  // namespace test

// All assertions that compare values end here.
#undef GTEST_PRED_FORMAT2_
#define GTEST_PRED_FORMAT2_(compare, a, b, onFailure) \
    GTEST_ASSERT_(compare(#a, #b, test::traced(a), test::traced(b)), onFailure)
#undef GTEST_PRED_FORMAT3_
#define GTEST_PRED_FORMAT3_(compare, a, b, c, onFailure) \
    GTEST_ASSERT_(compare(#a, #b, #c, test::traced(a), test::traced(b), c), onFailure)
