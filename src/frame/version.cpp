#include <kro/version.h>

#include "frame/export.h"
#include "version_numbers.h"

#define TEXT(x) #x
#define TEXT_OF(x) TEXT(x)

namespace q6 {

static constexpr LibraryVersion s_libVer = {
    KRO_MAJOR,
    KRO_MINOR,
    KRO_UPDATE,
    KRO_HEX(KRO_BUILD),
    "q6",
    "kroIP SSE4.2 (q6)",
    TEXT_OF(KRO_MAJOR) "." TEXT_OF(KRO_MINOR) "." TEXT_OF(KRO_UPDATE) " (r0x" TEXT_OF(KRO_BUILD) ")",
    KRO_BUILD_DATE};

const LibraryVersion* kroiGetLibVersion() { return &s_libVer; }

}  // namespace q6

KRO_EXPORT(kroiGetLibVersion, q6::kroiGetLibVersion)
