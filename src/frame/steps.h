// Steps that count in whole elements. The two rules differ for negative steps, and each family has its own.
#pragma once

namespace q6 {

template <class T, class Int> constexpr Int stepRoundedDown(Int step) { return step & -Int(sizeof(T)); }
template <class T, class Int> constexpr Int stepTowardZero(Int step) { return step - step % Int(sizeof(T)); }

}  // namespace q6
