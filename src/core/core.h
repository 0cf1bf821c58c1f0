// The core library `vivavazovi`: memory and what the processor has. libkro takes both from here.
#pragma once

#include <cstdint>

#define VIVAVAZOVI_API extern "C" __attribute__((visibility("default")))

// Blocks on 64-byte boundaries, or null; any thread may allocate and release at any time. kroFree ignores null.
VIVAVAZOVI_API void* kroMalloc(int32_t bytes);
VIVAVAZOVI_API void* kroMalloc_L(int64_t bytes);
VIVAVAZOVI_API void kroFree(void* block);

// Bytes of the largest cache and of a cache line. 0 when the size was written, otherwise it is not known.
VIVAVAZOVI_API int32_t kroGetMaxCacheSizeB(int32_t* bytes);
VIVAVAZOVI_API int32_t kro_get_cache_line_size(int32_t* bytes);

// Non-zero when the processor has a feature that this build knows: 0x2 SSE, 0x4 SSE2, 0x8 SSE3, 0x10 SSSE3, 0x40
// SSE4.1, 0x80 SSE4.2. It answers 0 for everything newer.
VIVAVAZOVI_API int32_t ownGetFeature(uint64_t feature);
