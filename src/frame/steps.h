// Steps that count in whole elements: a family either refuses others or rounds them, in its own way where negative.
#pragma once

#include "frame/image.h"

namespace q6 {

template <class T> constexpr bool isWholeStep(int64_t step) { return step % int64_t(sizeof(T)) == 0; }

template <class T, class Int> constexpr Int stepRoundedDown(Int step) { return step & -Int(sizeof(T)); }
template <class T, class Int> constexpr Int stepTowardZero(Int step) { return step - step % Int(sizeof(T)); }

// The same rows with such a step.
template <class T> Rows<T> withStepRoundedDown(Rows<T> rows) { return {rows.first, stepRoundedDown<T>(rows.step)}; }
template <class T> Rows<T> withStepTowardZero(Rows<T> rows) { return {rows.first, stepTowardZero<T>(rows.step)}; }

}  // namespace q6
