#include "core/core.h"

#include <stdlib.h>

#include <atomic>

#include "core/caches.h"

void* kroMalloc_L(int64_t bytes) {
    void* block = nullptr;
    return bytes > 0 && posix_memalign(&block, 64, size_t(bytes)) == 0 ? block : nullptr;
}
void* kroMalloc(int32_t bytes) { return kroMalloc_L(bytes); }
void kroFree(void* block) { free(block); }

int32_t kroGetMaxCacheSizeB(int32_t* bytes) {
    // Asked once: virtual machines take tens of microseconds to answer. Threads that ask at once find the same.
    static std::atomic<int64_t> found{-1};
    int64_t size = found.load(std::memory_order_relaxed);
    if (size < 0) {
        size = largestCache(cpuid);
        found.store(size, std::memory_order_relaxed);
    }
    if (!bytes || size < 1 || size > INT32_MAX) return -1;
    *bytes = int32_t(size);
    return 0;
}

int32_t kro_get_cache_line_size(int32_t* bytes) {
    const int32_t size = int32_t(cpuid(1).ebx >> 8 & 0xFF) * 8;
    if (!bytes || !size) return -1;
    *bytes = size;
    return 0;
}

int32_t ownGetFeature(uint64_t feature) {
    const CpuidRegisters r = cpuid(1);
    uint64_t known = 0;
    if (r.edx >> 25 & 1) known |= 0x2;
    if (r.edx >> 26 & 1) known |= 0x4;
    if (r.ecx & 1) known |= 0x8;
    if (r.ecx >> 9 & 1) known |= 0x10;
    if (r.ecx >> 19 & 1) known |= 0x40;
    if (r.ecx >> 20 & 1) known |= 0x80;
    return feature & known ? 1 : 0;
}
