// What lies in a MomentState: at the caller's address, whatever that is, so it is read and written by load() and
// store().
#pragma once

#include <kro/moments.h>

#include <cstddef>

#include "frame/image.h"
#include "frame/record.h"

namespace q6::moments {

// The sums of v * x^p * y^q over one channel, up to the third order; the rest is 0.
struct Moments {
    double byOrder[4][4];  // [q][p]
    double operator()(int p, int q) const { return byOrder[q][p]; }
};

struct Header {
    RecordTag tag;
    uint32_t hint;
    int32_t channels;  // -1 until an image has been measured
};

struct MomentRecord {
    Header header;
    Moments ofChannel[3];
};
static_assert(sizeof(MomentRecord) == 400);

inline bool hasTag(const MomentState* state) { return tagAt(state) == TagMoments; }
inline int32_t* channelCountIn(const MomentState* state) {
    return (int32_t*)((char*)state + offsetof(Header, channels));
}
inline Moments* momentsIn(const MomentState* state) {
    return (Moments*)((char*)state + offsetof(MomentRecord, ofChannel));
}

}  // namespace q6::moments
