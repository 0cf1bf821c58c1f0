#include "frame/float_environment.h"

#include <immintrin.h>

#include <bit>
#include <cstddef>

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

struct Translation {
    uint32_t x87, portable;
};
constexpr Translation exceptions[] = {{0x01, 0x10}, {0x02, 0x80000}, {0x04, 0x8},
                                      {0x08, 0x4},  {0x10, 0x2},     {0x20, 0x1}};

uint32_t portableExceptions(uint32_t word) {
    uint32_t result = 0;
    for (const Translation& bit : exceptions) result |= word & bit.x87 ? bit.portable : 0;
    return result;
}

}  // namespace

uint32_t kro_control87(uint32_t value, uint32_t mask) {
    asm volatile("fwait");
    const uint32_t word = ps_get_cw_fpu();
    uint32_t portable = portableExceptions(word) | (word & 0xC00) >> 2 | (word & 0x1000 ? 0x40000 : 0);
    if ((word & 0x300) == 0) portable |= 0x20000;
    if ((word & 0x300) == 0x200) portable |= 0x10000;

    const uint32_t merged = (value & mask) | (portable & ~mask);
    uint32_t changed = (merged & 0x300) << 2 | (merged & 0x40000 ? 0x1000 : 0);
    for (const Translation& bit : exceptions) changed |= merged & bit.portable ? bit.x87 : 0;
    if ((merged & 0x30000) == 0) changed |= 0x300;
    if ((merged & 0x30000) == 0x10000) changed |= 0x200;
    kro_set_cw_fpu(changed);
    return merged;
}

uint32_t kro_status87() {
    asm volatile("fwait");
    return portableExceptions(ps_get_sw_fpu());
}

uint32_t kro_clear87() { return portableExceptions(ps_clear_fpu()); }

int32_t kro_isnan(double value) { return std::bit_cast<uint64_t>(value) << 1 > 0xFFE0000000000000 ? 1 : 0; }
int32_t kro_finite(double value) { return std::bit_cast<uint64_t>(value) << 1 < 0xFFE0000000000000 ? 1 : 0; }

void ps_destroy_ssx() {
    if (kro_is_avx512_extension()) {
#define ONES(n) "vpternlogd $0xFF, %%zmm" #n ", %%zmm" #n ", %%zmm" #n "\n"
        asm volatile(ONES(0) ONES(1) ONES(2) ONES(3) ONES(4) ONES(5) ONES(6) ONES(7) ONES(8) ONES(9) ONES(10) ONES(11)
                         ONES(12) ONES(13) ONES(14) ONES(15) ONES(16) ONES(17) ONES(18) ONES(19) ONES(20) ONES(21)
                             ONES(22) ONES(23) ONES(24) ONES(25) ONES(26) ONES(27) ONES(28) ONES(29) ONES(30) ONES(31)
                     :
                     :
                     : "xmm0", "xmm1", "xmm2", "xmm3", "xmm4", "xmm5", "xmm6", "xmm7", "xmm8", "xmm9", "xmm10", "xmm11",
                       "xmm12", "xmm13", "xmm14", "xmm15");
#undef ONES
        return;
    }
    if (kro_is_avx_extension()) {
#define ONES(n) "vcmptrueps %%ymm" #n ", %%ymm" #n ", %%ymm" #n "\n"
        asm volatile(ONES(0) ONES(1) ONES(2) ONES(3) ONES(4) ONES(5) ONES(6) ONES(7) ONES(8) ONES(9) ONES(10) ONES(11)
                         ONES(12) ONES(13) ONES(14) ONES(15) "vzeroupper\n"
                     :
                     :
                     : "xmm0", "xmm1", "xmm2", "xmm3", "xmm4", "xmm5", "xmm6", "xmm7", "xmm8", "xmm9", "xmm10", "xmm11",
                       "xmm12", "xmm13", "xmm14", "xmm15");
#undef ONES
        return;
    }
#define ONES(n) "pcmpeqd %%xmm" #n ", %%xmm" #n "\n"
    asm volatile(ONES(0) ONES(1) ONES(2) ONES(3) ONES(4) ONES(5) ONES(6) ONES(7) ONES(8) ONES(9) ONES(10) ONES(11)
                     ONES(12) ONES(13) ONES(14) ONES(15)
                 :
                 :
                 : "xmm0", "xmm1", "xmm2", "xmm3", "xmm4", "xmm5", "xmm6", "xmm7", "xmm8", "xmm9", "xmm10", "xmm11",
                   "xmm12", "xmm13", "xmm14", "xmm15");
#undef ONES
}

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
