#include "frame/float_environment.h"

#include <immintrin.h>

#include <bit>
#include <span>

#include "frame/processor.h"

namespace q6 {

uint32_t ps_get_ssx() { return _mm_getcsr(); }

uint32_t ps_set_ssx(uint32_t value, uint32_t mask) {
    const uint32_t before = _mm_getcsr();
    _mm_setcsr((before & ~mask) | (value & mask));
    return before;
}

uint32_t kro_set_rc_ssx(uint32_t rc) {
    const uint32_t before = _mm_getcsr();
    if ((before & roundingControl) != rc) _mm_setcsr((before & ~roundingControl) | rc);
    return before;
}

void kro_set_cw_ssx(uint32_t value) { _mm_setcsr(value); }

uint32_t kro_clear_ssx() {
    const uint32_t before = _mm_getcsr();
    _mm_setcsr(exceptionMasks);
    return before;
}

int32_t kro_tst_daz_ssx() {
    alignas(16) uint32_t state[128] = {};
    asm volatile("fxsave %0" : "+m"(state));
    return state[7] & denormalsAreZero ? 1 : 0;  // the mask of bits that MXCSR knows; 0 on the oldest processors
}

uint32_t ps_get_cw_fpu() {
    uint16_t word;
    asm volatile("fnstcw %0" : "=m"(word));
    return word;
}

uint32_t ps_get_sw_fpu() {
    uint16_t word;
    asm volatile("fnstsw %0" : "=a"(word));
    return word;
}

uint32_t ps_clear_fpu() {
    const uint32_t before = ps_get_sw_fpu();
    asm volatile("fnclex");
    return before;
}

void kro_set_cw_fpu(uint32_t value) {
    const uint16_t word = uint16_t(value);
    asm volatile("fldcw %0" : : "m"(word));
}

uint32_t ps_set_cw_fpu(uint32_t value, uint32_t mask) {
    const uint32_t before = ps_get_cw_fpu();
    kro_set_cw_fpu((before & ~mask) | (value & mask));
    return before;
}

uint32_t kro_set_rcpc_fpu(uint32_t value, uint32_t mask) {
    asm volatile("fwait");
    const uint32_t before = ps_get_cw_fpu();
    if ((before & mask) != value) kro_set_cw_fpu((before & ~mask) | value);
    return before;
}

namespace {

// A setting of the x87 control word, and its place in the portable layout.
struct Translation {
    uint32_t x87, portable;
};
// Invalid, denormal, divide-by-zero, overflow, underflow, inexact: masks in a control word, flags in a status word.
constexpr Translation exceptions[] = {{0x01, 0x10}, {0x02, 0x80000}, {0x04, 0x8},
                                      {0x08, 0x4},  {0x10, 0x2},     {0x20, 0x1}};
constexpr Translation otherBits[] = {{0x400, 0x100}, {0x800, 0x200}, {0x1000, 0x40000}};  // rounding, infinity control
constexpr Translation precision = {x87Precision, 0x30000};                                // the field; its values:
constexpr Translation bits24 = {0, 0x20000}, bits53 = {0x200, 0x10000}, bits64 = {0x300, 0};

uint32_t toPortable(uint32_t word, std::span<const Translation> bits) {
    uint32_t result = 0;
    for (const Translation& bit : bits) result |= word & bit.x87 ? bit.portable : 0;
    return result;
}
uint32_t toX87(uint32_t word, std::span<const Translation> bits) {
    uint32_t result = 0;
    for (const Translation& bit : bits) result |= word & bit.portable ? bit.x87 : 0;
    return result;
}

// Both layouts have a fourth value, which counts as 64 bits in the processor's and as 24 in the portable one.
uint32_t portablePrecision(uint32_t word) {
    if ((word & precision.x87) == bits24.x87) return bits24.portable;
    return (word & precision.x87) == bits53.x87 ? bits53.portable : bits64.portable;
}
uint32_t x87PrecisionOf(uint32_t word) {
    if ((word & precision.portable) == bits64.portable) return bits64.x87;
    return (word & precision.portable) == bits53.portable ? bits53.x87 : bits24.x87;
}

}  // namespace

uint32_t kro_control87(uint32_t value, uint32_t mask) {
    asm volatile("fwait");
    const uint32_t word = ps_get_cw_fpu();
    const uint32_t portable = toPortable(word, exceptions) | toPortable(word, otherBits) | portablePrecision(word);
    const uint32_t merged = (value & mask) | (portable & ~mask);
    kro_set_cw_fpu(toX87(merged, exceptions) | toX87(merged, otherBits) | x87PrecisionOf(merged));
    return merged;
}

uint32_t kro_status87() {
    asm volatile("fwait");
    return toPortable(ps_get_sw_fpu(), exceptions);
}

uint32_t kro_clear87() { return toPortable(ps_clear_fpu(), exceptions); }

// By the bits, without the sign: a comparison would raise a flag for a signalling NaN.
static constexpr uint64_t infinityBits = 0x7FF0000000000000;
int32_t kro_isnan(double value) { return std::bit_cast<uint64_t>(value) << 1 > infinityBits << 1 ? 1 : 0; }
int32_t kro_finite(double value) { return std::bit_cast<uint64_t>(value) << 1 < infinityBits << 1 ? 1 : 0; }

uint32_t kroFpuSsx4TS(int32_t op, uint32_t a, uint32_t b) {
    switch (op) {
    case 1: return ps_set_cw_fpu(a, b);
    case 2: return ps_get_cw_fpu();
    case 3: return ps_get_sw_fpu();
    case 4: return ps_clear_fpu();
    case 5: return ps_set_ssx(a, b);
    case 6: return ps_get_ssx();
    case 7: ps_destroy_ssx(); return 0;
    default: return 0;
    }
}

}  // namespace q6
