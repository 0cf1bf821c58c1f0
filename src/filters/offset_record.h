// Records that lie on the first 8-byte boundary behind the start of the caller's block. Its first byte tells where.
#pragma once

#include "frame/image.h"
#include "frame/record.h"

namespace q6 {

inline constexpr int largestRecordOffset = 8;

// Writes the first byte.
template <class Record> Record* placeOffsetRecord(void* block) {
    uint8_t* const first = (uint8_t*)block;
    *first = uint8_t(largestRecordOffset - uintptr_t(block) % largestRecordOffset);
    return (Record*)(first + *first);
}

// Null if no initialiser can have written the first byte. The block may have been moved: read the record with load().
template <class Record> const Record* findOffsetRecord(const void* block) {
    const uint8_t* const first = (const uint8_t*)block;
    return *first >= 1 && *first <= largestRecordOffset ? (const Record*)(first + *first) : nullptr;
}

}  // namespace q6
