// The size of the largest cache, from what a processor answers.
#pragma once

#include <algorithm>
#include <cstdint>

#include "core/cpuid.h"

// ask(leaf, subleaf) gives CpuidRegisters. 0 when no leaf tells a size.
template <class Ask> int64_t largestCache(Ask ask) {
    const auto listedIn = [&](uint32_t leaf) {  // a leaf of cache parameters
        int64_t largest = 0;
        for (uint32_t i = 0; i < 16; ++i) {
            const CpuidRegisters r = ask(leaf, i);
            if ((r.eax & 31) == 0) break;
            const int64_t ways = (r.ebx >> 22) + 1, partitions = (r.ebx >> 12 & 0x3FF) + 1, line = (r.ebx & 0xFFF) + 1;
            largest = std::max(largest, ways * partitions * line * (int64_t(r.ecx) + 1));
        }
        return largest;
    };
    const uint32_t lastExtendedLeaf = ask(0x80000000, 0).eax;
    int64_t size = ask(0, 0).eax >= 4 ? listedIn(4) : 0;
    const bool hasTopologyLeaves = lastExtendedLeaf >= 0x8000001D && ask(0x80000001, 0).ecx >> 22 & 1;
    if (!size && hasTopologyLeaves) size = listedIn(0x8000001D);
    if (!size && lastExtendedLeaf >= 0x80000006) {  // all that some virtual machines tell
        const CpuidRegisters r = ask(0x80000006, 0);
        const int64_t secondLevel = int64_t(r.ecx >> 16) * 1024, thirdLevel = int64_t(r.edx >> 18) * 512 * 1024;
        size = std::max(secondLevel, thirdLevel);
    }
    return size;
}
