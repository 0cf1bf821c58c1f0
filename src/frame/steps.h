// Steps that count in whole elements: a family either refuses others or rounds them, in its own way where negative.
#pragma once

#include <cstdint>

namespace q6 {

template <class T> constexpr bool isWholeStep(int64_t step) { return step % int64_t(sizeof(T)) == 0; }

template <class T, class Int> constexpr Int stepRoundedDown(Int step) { return step & -Int(sizeof(T)); }
template <class T, class Int> constexpr Int stepTowardZero(Int step) { return step - step % Int(sizeof(T)); }

}  // namespace q6
