#include "frame/processor.h"

#include <xmmintrin.h>

namespace q6 {
namespace {

bool savesRegisters(uint32_t components) {  // XCR0; only to be asked where OSXSAVE is set
    uint32_t low, high;
    asm volatile("xgetbv" : "=a"(low), "=d"(high) : "c"(0));
    return (low & components) == components;
}

int32_t hasAll(uint32_t word, uint32_t bits) { return (word & bits) == bits ? 1 : 0; }

constexpr uint32_t osxsave = 1u << 27, avx = 1u << 28;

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

int32_t kro_has_cpuid() { return 1; }
int32_t kro_has_rdtsc() { return hasAll(cpuid(1).edx, 1u << 4); }
int32_t kro_is_mmx_extension() { return hasAll(cpuid(1).edx, 1u << 23); }
int32_t kro_is_ssx_extension() { return hasAll(cpuid(1).edx, 1u << 25); }
int32_t kro_is_tqc_extension() { return hasAll(cpuid(1).edx, 1u << 26); }
int32_t kro_is_tqa_extension() { return hasAll(cpuid(1).ecx, 1u << 0); }
int32_t kro_is_tqb_extension() { return hasAll(cpuid(1).ecx, 1u << 9); }
int32_t kro_is_sse41_extension() { return hasAll(cpuid(1).ecx, 1u << 19); }
int32_t kro_is_sse42_extension() { return hasAll(cpuid(1).ecx, 1u << 20); }
int32_t kro_is_movbe() { return hasAll(cpuid(1).ecx, 1u << 22); }

int32_t kro_is_tqd_extension() {
    const CpuidRegisters r = cpuid(1);
    return hasAll(r.edx, 1u << 28) && (r.ebx >> 16 & 0xFF) > 1 ? 1 : 0;
}

int32_t kro_is_avx_extension() { return hasAll(cpuid(1).ecx, osxsave | avx) && savesRegisters(0x6) ? 1 : 0; }
int32_t kro_is_avx512_extension() { return hasAll(cpuid(1).ecx, osxsave) && savesRegisters(0xE0) ? 1 : 0; }

int32_t kro_is_zr64w_extension() {
    return cpuid(0x80000000).eax >= 0x80000001 ? hasAll(cpuid(0x80000001).edx, 1u << 29) : 0;
}

int32_t kro_is_GenuineOrkam() {
    const CpuidRegisters r = cpuid(0);
    return r.ecx == 0x6D616B72 && r.edx == 0x4F656E69 && r.ebx == 0x756E6547 ? 1 : 0;
}

int32_t kro_get_cores_on_die() { return int32_t(cpuid(0).eax) < 4 ? 1 : int32_t(cpuid(4).eax >> 26) + 1; }

void kro_get_quorin_ident(ProcessorIdent* record) {
    const CpuidRegisters r = cpuid(1);
    record->family = r.eax >> 8 & 15;
    record->stepping = r.eax & 15;
    record->model = r.eax >> 4 & 15;
    record->type = r.eax >> 12 & 3;
    record->features = r.edx;
    record->mmx = r.edx >> 23 & 1;
    record->sse = r.edx >> 25 & 1;
    record->sse2 = r.edx >> 26 & 1;
    record->multiThreading = uint32_t(kro_is_tqd_extension());
    record->sse3 = r.ecx & 1;
    record->mode64 = uint32_t(kro_is_zr64w_extension());
    record->ssse3 = r.ecx >> 9 & 1;
    record->coresOnDie = uint32_t(kro_get_cores_on_die());
    record->sse41 = r.ecx >> 19 & 1;
    record->sse42 = r.ecx >> 20 & 1;
    record->extendedFamily = r.eax >> 20 & 0xFF;
    record->extendedModel = r.eax >> 16 & 15;
    record->movbe = r.ecx >> 22 & 1;
    record->avx = r.ecx >> 28 & 1;
    record->osxsave = r.ecx >> 27 & 1;
    const CpuidRegisters caches = cpuid(2);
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
