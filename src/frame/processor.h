// What the processor is and knows, its time-stamp counter and the store fence.
#pragma once

#include <cstdint>

#include "core/cpuid.h"

namespace q6 {

// Whom the queries ask that depend on more than one bit. Tests put other processors in its place.
struct Processor {
    CpuidRegisters (*answer)(uint32_t leaf);
    uint32_t (*savedRegisters)();  // XCR0: those that the operating system keeps; faults unless OSXSAVE is set
};
extern const Processor thisProcessor;

// Feature queries answer 1 or 0.
int32_t kro_has_cpuid();
int32_t kro_has_rdtsc();
int32_t kro_is_mmx_extension();
int32_t kro_is_ssx_extension();  // SSE
int32_t kro_is_tqc_extension();  // SSE2
int32_t kro_is_tqa_extension();  // SSE3
int32_t kro_is_tqb_extension();  // SSSE3
int32_t kro_is_sse41_extension();
int32_t kro_is_sse42_extension();
int32_t kro_is_movbe();
int32_t kro_is_tqd_extension(const Processor& = thisProcessor);     // several threads on a core
int32_t kro_is_avx_extension(const Processor& = thisProcessor);     // and the operating system keeps its registers
int32_t kro_is_avx512_extension(const Processor& = thisProcessor);  // the registers are kept; no feature bit is asked
int32_t kro_is_zr64w_extension(const Processor& = thisProcessor);   // 64-bit mode
int32_t kro_is_GenuineOrkam(const Processor& = thisProcessor);

int32_t kro_get_cores_on_die(const Processor& = thisProcessor);

// Fills every vector register that is enabled with ones, and raises no flag.
void ps_destroy_ssx(const Processor& = thisProcessor);

struct ProcessorIdent {
    uint32_t family, stepping, model, type;
    uint32_t features;  // EDX of leaf 1
    uint32_t cacheDescriptorsEax, cacheDescriptorsEdx;
    uint32_t mmx;
    uint32_t reserved;  // never written
    uint32_t sse, sse2, multiThreading, sse3, mode64, ssse3, coresOnDie, sse41, sse42, extendedFamily, extendedModel;
    uint32_t movbe, avx, osxsave;
};
void kro_get_quorin_ident(ProcessorIdent* record, const Processor& = thisProcessor);

// The time-stamp counter: plain, and fenced so that a pair of start and stop measures what lies between them.
uint64_t kro_get_quorin_counter();
uint64_t kroStartTsc();
uint64_t kroStopTsc();
uint64_t kroStartTscp();
uint64_t kroStopTscp();

// Cache descriptor codes in the low byte of each key, with the size that they stand for; a key of 0 ends the table.
struct CacheSize {
    uint32_t key;
    int32_t size;
};
// The size of the first entry that the descriptors name, or -1.
int32_t ownGetCacheSize(const CacheSize* table, CpuidRegisters descriptors = cpuid(2));

// Orders all earlier stores of this thread, streamed ones included, before all later ones.
void ownsfen();

}  // namespace q6
