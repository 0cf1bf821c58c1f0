/* Which library this is, and of which version. */
#ifndef KRO_VERSION_H
#define KRO_VERSION_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef struct LibraryVersion {
    int32_t major, minor, update;
    int32_t build;
    char cpuCode[4];            /* the processor variant of this build */
    const char* name;
    const char* versionText;    /* "major.minor.update (r0xbuild)" */
    const char* buildDate;      /* such as "Dec 24 2026" */
} LibraryVersion;

/* The record of the loaded library: read-only, the same at every call, never null. */
const LibraryVersion* kroiGetLibVersion(void);

#ifdef __cplusplus
}
#endif
#endif
