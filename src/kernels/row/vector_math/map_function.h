// A function of the vector mathematics becomes a row of any length and alignment.
//
//     struct Exponential {
//         using Values = Lanes<float, 16>;                       // what goes in a step
//         static constexpr int sources = 1, results = 1;
//
//         static void main(const Values* x, Values* y);          // the results of ordinary elements
//         static bool hasSpecial(const Values* x);               // may be true when there is none
//         static StatusCode finish(const Values* x, Values* y);  // puts in the results of special elements
//     };
//
// where each pointer names as many Values as there are sources or results, and finish() returns the status of the last
// special element that has one.
//
// Results are exact to the bit: they follow from the constants and the order of operations, each operation rounded to
// nearest on its own, whatever floating-point environment the caller runs in.
#pragma once

#include <kro/types.h>

#include <algorithm>
#include <array>

#include "frame/float_environment.h"
#include "kernels/row/map.h"
#include "kernels/row/vector_math/accuracy.h"
#include "kernels/row/vector_math/polynomial.h"

namespace q6 {

namespace vectorMath {

// Not inlined into the function that holds the scope, on which the arithmetic depends.
template <class Function, class T, size_t sources, size_t results>
[[gnu::noinline]] StatusCode mapRows(int64_t length, std::array<const T*, sources> src, std::array<T*, results> dst) {
    using Values = typename Function::Values;
    constexpr int N = Values::size;
    StatusCode status = StatusOk;
    const auto compute = [&](const Values(&x)[sources], Values(&y)[results]) KRO_INLINE_LAMBDA {
        Function::main(x, y);
        if (Function::hasSpecial(x)) [[unlikely]] {
            Values given[sources], finished[results];  // copies, so that x and y can stay in registers
            std::copy_n(x, sources, given);
            std::copy_n(y, results, finished);
            if (const StatusCode last = Function::finish(given, finished); last != StatusOk) status = last;
            std::copy_n(finished, results, y);
        }
    };

    // The last N elements are read before anything is written, so that in-place rows are right, and computed last, so
    // that the status is that of the last special element.
    const int64_t end = length - N;
    Values last[sources], y[results];
    for (size_t s = 0; s < sources; ++s)
        last[s] = end < 0 ? map::source<N>(src[s]).ends(length) : Values::load(src[s] + end);
    for (int64_t i = 0; i < end; i += N) {
        Values x[sources];
        for (size_t s = 0; s < sources; ++s) x[s] = Values::load(src[s] + i);
        compute(x, y);
        for (size_t r = 0; r < results; ++r) y[r].store(dst[r] + i);
    }
    compute(last, y);
    for (size_t r = 0; r < results; ++r) {
        if (end < 0) map::destination<N>(dst[r]).putEnds(length, y[r]);
        else y[r].store(dst[r] + end);
    }
    return status;
}

// Checks the length, then the pointers.
template <class Function, class T = typename Function::Values::Element>
StatusCode mapFunction(int64_t length, std::array<const T*, Function::sources> src,
                       std::array<T*, Function::results> dst) {
    if (length < 1) return StatusBadSize;
    for (const T* row : src)
        if (!row) return StatusNullPointer;
    for (const T* row : dst)
        if (!row) return StatusNullPointer;
    const PlainFloatScope scope;
    return mapRows<Function>(length, src, dst);
}

// The same with the arguments of a kernel, for each number of sources and results.
template <class Function, class T> StatusCode kernel(const T* src, T* dst, int64_t length) {
    return mapFunction<Function>(length, {src}, {dst});
}
template <class Function, class T> StatusCode kernel(const T* src, T* dst1, T* dst2, int64_t length) {
    return mapFunction<Function>(length, {src}, {dst1, dst2});
}
template <class Function, class T> StatusCode kernelOfTwo(const T* src1, const T* src2, T* dst, int64_t length) {
    return mapFunction<Function>(length, {src1, src2}, {dst});
}

// The rows of a region, all in one scope. The first row with a warning decides the status.
template <class Function, class T> StatusCode mapRegion(Rows<const T> src, Rows<T> dst, Size2DL size) {
    const PlainFloatScope scope;
    StatusCode first = StatusOk;
    for (int64_t y = 0; y < size.height; ++y) {
        const StatusCode status = mapRows<Function, T, 1, 1>(size.width, {src.row(y)}, {dst.row(y)});
        if (first == StatusOk) first = status;
    }
    return first;
}

}  // namespace vectorMath
}  // namespace q6
