// The rounding of the SSE unit, changed for a while.
#pragma once

#include <xmmintrin.h>

namespace q6 {

// Holds a rounding control (_MM_ROUND_NEAREST, _DOWN, _UP, _TOWARD_ZERO) and then puts back every control bit of the
// caller. The compiler does not know that arithmetic depends on it: keep that arithmetic in a function that is not
// inlined into the one that holds the scope.
class RoundingScope {
public:
    explicit RoundingScope(unsigned control) : saved(_mm_getcsr()) {
        if ((saved & _MM_ROUND_MASK) != control) _mm_setcsr((saved & ~unsigned(_MM_ROUND_MASK)) | control);
    }
    ~RoundingScope() {
        const unsigned now = _mm_getcsr();
        if ((now ^ saved) & _MM_ROUND_MASK) _mm_setcsr((now & ~unsigned(_MM_ROUND_MASK)) | (saved & _MM_ROUND_MASK));
    }
    RoundingScope(const RoundingScope&) = delete;
    RoundingScope& operator=(const RoundingScope&) = delete;

private:
    const unsigned saved;
};

}  // namespace q6
