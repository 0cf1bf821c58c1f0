// Where the compiler is to keep a value. These cost no instruction; each use says what the compiler would do otherwise.
// For lanes there is keptInRegisters(), and opaque() where a result depends on it.
#pragma once

#include "simd/lanes.h"

namespace q6 {

// The same number, pointer or register. The compiler forgets where it came from, so it neither loads it again nor
// rearranges the arithmetic around it.
template <class T> KRO_INLINE T keptInRegister(T value) {
    if constexpr (std::is_integral_v<T> || std::is_pointer_v<T>) asm("" : "+r"(value));
    else asm("" : "+x"(value));
    return value;
}

// Elements of lanes that were just stored are then loaded, which is faster than taking registers apart.
template <class T, int count> KRO_INLINE void keepInMemory(T (&elements)[count]) { asm("" : "+m"(elements)); }

}  // namespace q6
