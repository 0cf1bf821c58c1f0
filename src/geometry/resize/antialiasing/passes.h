// The row and column passes for any even number of taps. Up to six taps they are those of plain interpolation.
//
//     rowPassFor<T>(channels, taps)(filtered, src.row(y), x, count, taps);
//     columnPassFor<T>(taps)(dst.row(y), rows, weights, firstElement, endElement, taps, rowTaps);
#pragma once

#include "geometry/resize/block.h"

namespace q6::resize {

// With two taps and single precision, a column has only its second weight.
template <class T> using RowPass = void (*)(Real<T>* to, const T* row, Taps<Real<T>> x, int64_t count, int64_t taps);
template <class T> RowPass<T> rowPassFor(int channels, int64_t taps);

// Only those that cut integers ask how many taps the rows were made of.
template <class T>
using ColumnPass = void (*)(T* dst, const Real<T>* const* rows, const Real<T>* weights, int64_t first, int64_t end,
                            int64_t taps, int64_t rowTaps);
template <class T> ColumnPass<T> columnPassFor(int64_t taps);

// For the frame: products are added in turn, and integers are truncated.
template <class T>
void frameColumnPass(T* dst, const Real<T>* const* rows, const Real<T>* weights, int64_t first, int64_t end,
                     int64_t taps, int64_t rowTaps);

}  // namespace q6::resize
