// The calling thread's floating-point environment: the control and status register of the SSE unit (MXCSR) and the
// control and status words of the x87 unit. Whoever changes it puts the caller's state back; RoundingScope does so by
// itself.
#pragma once

#include <xmmintrin.h>

#include <cstdint>

namespace q6 {

// MXCSR bits.
inline constexpr uint32_t exceptionFlags = 0x3F, underflowFlag = 0x10, denormalsAreZero = 0x40, exceptionMasks = 0x1F80,
                          underflowMask = 0x800, roundingControl = 0x6000, flushToZero = 0x8000;

uint32_t ps_get_ssx();
uint32_t ps_set_ssx(uint32_t value, uint32_t mask);  // changes the bits under mask; gives MXCSR as it was
uint32_t kro_set_rc_ssx(uint32_t rc);                // rounding; loads nothing where it is so already
void kro_set_cw_ssx(uint32_t value);
uint32_t kro_clear_ssx();   // nearest, all exceptions masked, no flag
int32_t kro_tst_daz_ssx();  // 1 where the processor knows denormals-are-zero

// Results below the normal numbers become 0 for a while, without an exception or a flag for it. What RoundingScope says
// about inlining holds here too.
class FlushToZeroScope {
public:
    FlushToZeroScope() : saved(ps_set_ssx(flushToZero | underflowMask, flushToZero | underflowMask)) {}
    ~FlushToZeroScope() { ps_set_ssx(saved, flushToZero | underflowMask | underflowFlag); }
    FlushToZeroScope(const FlushToZeroScope&) = delete;
    FlushToZeroScope& operator=(const FlushToZeroScope&) = delete;

private:
    const uint32_t saved;
};

// Fields of the x87 control word.
inline constexpr uint32_t x87Masks = 0x3F, x87Precision = 0x300, x87Rounding = 0xC00;

uint32_t ps_get_cw_fpu();  // x87 words come in the low 16 bits
uint32_t ps_get_sw_fpu();
uint32_t ps_clear_fpu();  // the status word before its exception flags were cleared
uint32_t ps_set_cw_fpu(uint32_t value, uint32_t mask);
uint32_t kro_set_rcpc_fpu(uint32_t value, uint32_t mask);  // loads nothing where the bits are there already
void kro_set_cw_fpu(uint32_t value);

// Long doubles have all their 64 bits for a while, also where the caller has set the x87 unit to fewer. What
// RoundingScope says about inlining holds here too.
class ExtendedPrecisionScope {
public:
    ExtendedPrecisionScope() : saved(ps_set_cw_fpu(x87Precision, x87Precision)) {}
    ~ExtendedPrecisionScope() { ps_set_cw_fpu(saved, x87Masks | x87Precision | x87Rounding); }
    ExtendedPrecisionScope(const ExtendedPrecisionScope&) = delete;
    ExtendedPrecisionScope& operator=(const ExtendedPrecisionScope&) = delete;

private:
    const uint32_t saved;
};

// Exceptions masked, rounding to nearest, subnormal values kept. Exceptions that the mathematics itself raises are not
// the caller's: only the inexact flag may stay. The x87 unit does none of the work; its flags end up clear.
class PlainFloatScope {
public:
    PlainFloatScope() : saved(_mm_getcsr()), changed((saved & control) != plain) {
        if (changed) _mm_setcsr((saved & ~control) | plain);
    }
    ~PlainFloatScope() {
        if (ps_get_sw_fpu() & exceptionFlags) ps_clear_fpu();
        if (changed) {
            _mm_setcsr(saved);
        } else if (const unsigned now = _mm_getcsr(); now & raised) {
            _mm_setcsr(now & ~raised);
        }
    }
    PlainFloatScope(const PlainFloatScope&) = delete;
    PlainFloatScope& operator=(const PlainFloatScope&) = delete;

private:
    static constexpr unsigned control = 0xFFFF & ~exceptionFlags, plain = exceptionMasks,
                              raised = exceptionFlags & ~_MM_EXCEPT_INEXACT;
    const unsigned saved;
    const bool changed;
};

// The x87 words in a layout that does not follow the processor's: masks or flags inexact 1, underflow 2, overflow 4,
// divide-by-zero 8, invalid 0x10, denormal 0x80000; rounding 0x300 (nearest, down, up, toward zero); precision 0x30000
// (64, 53, 24 bits); infinity control 0x40000.
uint32_t kro_control87(uint32_t value, uint32_t mask);
uint32_t kro_status87();
uint32_t kro_clear87();

int32_t kro_isnan(double value);
int32_t kro_finite(double value);

// One of the above, or ps_destroy_ssx (processor.h), chosen by number.
uint32_t kroFpuSsx4TS(int32_t op, uint32_t a, uint32_t b);

}  // namespace q6
