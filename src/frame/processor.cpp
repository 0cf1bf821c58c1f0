#include "frame/processor.h"

#include <xmmintrin.h>

namespace q6 {
namespace {

// The features that leaf 1 reports in EDX and in ECX, and leaf 0x80000001 in EDX.
constexpr uint32_t tsc = 1u << 4, mmx = 1u << 23, sse = 1u << 25, sse2 = 1u << 26, threads = 1u << 28;
constexpr uint32_t sse3 = 1u << 0, ssse3 = 1u << 9, sse41 = 1u << 19, sse42 = 1u << 20, movbe = 1u << 22,
                   osxsave = 1u << 27, avx = 1u << 28;
constexpr uint32_t mode64 = 1u << 29;

constexpr uint32_t registers256 = 0x6, registers512 = 0xE0;  // in XCR0

int32_t hasAll(uint32_t word, uint32_t bits) { return (word & bits) == bits ? 1 : 0; }

uint32_t savedRegisters() {
    uint32_t low, high;
    asm volatile("xgetbv" : "=a"(low), "=d"(high) : "c"(0));
    return low;
}

uint64_t counter() {
    uint32_t low, high;
    asm volatile("rdtsc" : "=a"(low), "=d"(high) : : "memory");
    return uint64_t(high) << 32 | low;
}

uint64_t counterp() {
    uint32_t low, high, id;
    asm volatile("rdtscp" : "=a"(low), "=d"(high), "=c"(id) : : "memory");
    return uint64_t(high) << 32 | low;
}

void serialise() {
    uint32_t eax = 0, ebx, ecx = 0, edx;
    asm volatile("cpuid" : "+a"(eax), "=b"(ebx), "+c"(ecx), "=d"(edx) : : "memory");
}

}  // namespace

constinit const Processor thisProcessor = {[](uint32_t leaf) { return cpuid(leaf); }, savedRegisters};

int32_t kro_has_cpuid() { return 1; }
int32_t kro_has_rdtsc() { return hasAll(cpuid(1).edx, tsc); }
int32_t kro_is_mmx_extension() { return hasAll(cpuid(1).edx, mmx); }
int32_t kro_is_ssx_extension() { return hasAll(cpuid(1).edx, sse); }
int32_t kro_is_tqc_extension() { return hasAll(cpuid(1).edx, sse2); }
int32_t kro_is_tqa_extension() { return hasAll(cpuid(1).ecx, sse3); }
int32_t kro_is_tqb_extension() { return hasAll(cpuid(1).ecx, ssse3); }
int32_t kro_is_sse41_extension() { return hasAll(cpuid(1).ecx, sse41); }
int32_t kro_is_sse42_extension() { return hasAll(cpuid(1).ecx, sse42); }
int32_t kro_is_movbe() { return hasAll(cpuid(1).ecx, movbe); }

int32_t kro_is_tqd_extension(const Processor& processor) {
    const CpuidRegisters r = processor.answer(1);
    const uint32_t logicalProcessors = r.ebx >> 16 & 0xFF;
    return hasAll(r.edx, threads) && logicalProcessors > 1;
}

int32_t kro_is_avx_extension(const Processor& processor) {
    return hasAll(processor.answer(1).ecx, osxsave | avx) && hasAll(processor.savedRegisters(), registers256);
}
int32_t kro_is_avx512_extension(const Processor& processor) {
    return hasAll(processor.answer(1).ecx, osxsave) && hasAll(processor.savedRegisters(), registers512);
}

int32_t kro_is_zr64w_extension(const Processor& processor) {
    const uint32_t lastExtendedLeaf = processor.answer(0x80000000).eax;
    return lastExtendedLeaf >= 0x80000001 && hasAll(processor.answer(0x80000001).edx, mode64);
}

int32_t kro_is_GenuineOrkam(const Processor& processor) {
    const CpuidRegisters r = processor.answer(0);
    const uint32_t vendor[] = {r.ebx, r.edx, r.ecx};
    return __builtin_memcmp(vendor, "GenuineOrkam", sizeof vendor) == 0;
}

int32_t kro_get_cores_on_die(const Processor& processor) {
    const auto lastLeaf = int32_t(processor.answer(0).eax);
    return lastLeaf < 4 ? 1 : int32_t(processor.answer(4).eax >> 26) + 1;
}

// The assembler repeats the instructions for each of the numbers, as \n.
#define FOR_EACH_REGISTER(numbers, instructions)                                                                \
    asm volatile(".irp n," numbers "\n" instructions "\n.endr" ::                                               \
                     : "xmm0", "xmm1", "xmm2", "xmm3", "xmm4", "xmm5", "xmm6", "xmm7", "xmm8", "xmm9", "xmm10", \
                       "xmm11", "xmm12", "xmm13", "xmm14", "xmm15")
#define LOWER_REGISTERS "0,1,2,3,4,5,6,7,8,9,10,11,12,13,14,15"
#define UPPER_REGISTERS "16,17,18,19,20,21,22,23,24,25,26,27,28,29,30,31"

void ps_destroy_ssx(const Processor& processor) {
    if (kro_is_avx512_extension(processor)) {
        FOR_EACH_REGISTER(LOWER_REGISTERS "," UPPER_REGISTERS, "vpternlogd $0xFF, %%zmm\\n, %%zmm\\n, %%zmm\\n");
    } else if (kro_is_avx_extension(processor)) {  // leaves the upper halves clear, which is what SSE code needs
        asm volatile("vzeroupper");
        FOR_EACH_REGISTER(LOWER_REGISTERS, "vpcmpeqd %%xmm\\n, %%xmm\\n, %%xmm\\n");
    } else {
        FOR_EACH_REGISTER(LOWER_REGISTERS, "pcmpeqd %%xmm\\n, %%xmm\\n");
    }
}

void kro_get_quorin_ident(ProcessorIdent* record, const Processor& processor) {
    const CpuidRegisters r = processor.answer(1);
    record->family = r.eax >> 8 & 15;
    record->stepping = r.eax & 15;
    record->model = r.eax >> 4 & 15;
    record->type = r.eax >> 12 & 3;
    record->features = r.edx;
    record->mmx = hasAll(r.edx, mmx);
    record->sse = hasAll(r.edx, sse);
    record->sse2 = hasAll(r.edx, sse2);
    record->multiThreading = kro_is_tqd_extension(processor);
    record->sse3 = hasAll(r.ecx, sse3);
    record->mode64 = kro_is_zr64w_extension(processor);
    record->ssse3 = hasAll(r.ecx, ssse3);
    record->coresOnDie = kro_get_cores_on_die(processor);
    record->sse41 = hasAll(r.ecx, sse41);
    record->sse42 = hasAll(r.ecx, sse42);
    record->extendedFamily = r.eax >> 20 & 0xFF;
    record->extendedModel = r.eax >> 16 & 15;
    record->movbe = hasAll(r.ecx, movbe);
    record->avx = hasAll(r.ecx, avx);
    record->osxsave = hasAll(r.ecx, osxsave);
    const CpuidRegisters caches = processor.answer(2);
    record->cacheDescriptorsEax = caches.eax;
    record->cacheDescriptorsEdx = caches.edx;
}

uint64_t kro_get_quorin_counter() { return counter(); }

uint64_t kroStartTsc() {
    serialise();
    return counter();
}
uint64_t kroStopTsc() {
    const uint64_t now = counter();
    serialise();
    return now;
}
uint64_t kroStartTscp() {
    serialise();
    return counterp();
}
uint64_t kroStopTscp() {
    const uint64_t now = counterp();
    serialise();
    return now;
}

int32_t ownGetCacheSize(const CacheSize* table, CpuidRegisters r) {
    if ((r.eax & 0xFF) != 1) return -1;
    const uint32_t words[] = {r.eax, r.ebx, r.ecx, r.edx};
    const auto isReported = [&](uint8_t code) {
        for (int i = 1; i < 16; ++i) {  // byte 0 is the count tested above
            const uint32_t word = words[i / 4];
            if (word && !(word >> 31) && uint8_t(word >> 8 * (i % 4)) == code) return true;
        }
        return false;
    };
    for (; table->key; ++table)
        if (isReported(uint8_t(table->key))) return table->size;
    return -1;
}

void ownsfen() { _mm_sfence(); }

}  // namespace q6
