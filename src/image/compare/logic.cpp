// Bitwise logic of images with each other and with constants, inversion, and the change between two's complement and
// sign and magnitude.
#include <kro/logic.h>

#include "frame/export.h"
#include "image/map_large.h"

namespace q6 {
namespace {

struct And {
    template <class L> KRO_INLINE L operator()(L a, L b) const { return a & b; }
};
struct Or {
    template <class L> KRO_INLINE L operator()(L a, L b) const { return a | b; }
};
struct Xor {
    template <class L> KRO_INLINE L operator()(L a, L b) const { return a ^ b; }
};

struct Not {
    template <class L> KRO_INLINE L operator()(L a) const { return ~a; }
};

// Negative values become their magnitude with the sign bit set. The lowest one, whose magnitude is that bit, stays.
struct Complement {
    template <class L> KRO_INLINE L operator()(L a) const {
        return absolute(a) | (a & std::numeric_limits<typename L::Element>::min());
    }
};

}  // namespace

template <class Operation, class T, Layout layout>
StatusCode kroiLogic(const T* src1, int src1Step, const T* src2, int src2Step, T* dst, int dstStep, Size2D size) {
    if (anyNull(src1, src2, dst)) return StatusNullPointer;
    if (anyBelow(1, src1Step, src2Step, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    mapLargeShared<Operation, layout>(size, Rows<T>{dst, dstStep}, Rows<const T>{src1, src1Step},
                                      Rows<const T>{src2, src2Step});
    return StatusOk;
}
template <class Operation, class T, Layout layout>
StatusCode kroiLogic(const T* src, int srcStep, T* srcDst, int srcDstStep, Size2D size) {
    return kroiLogic<Operation, T, layout>(src, srcStep, srcDst, srcDstStep, srcDst, srcDstStep, size);
}

template <class Operation, class T, Layout layout>
StatusCode kroiLogicC(const T* src, int srcStep, Constants<T, layout> value, T* dst, int dstStep, Size2D size) {
    if (anyNull(src, valuesOf(value), dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    mapLargeShared<Operation, layout>(size, Rows<T>{dst, dstStep}, Rows<const T>{src, srcStep},
                                      Repeated<T>(valuesOf(value), layout));
    return StatusOk;
}
template <class Operation, class T, Layout layout>
StatusCode kroiLogicC(Constants<T, layout> value, T* srcDst, int srcDstStep, Size2D size) {
    return kroiLogicC<Operation, T, layout>(srcDst, srcDstStep, value, srcDst, srcDstStep, size);
}

template <class Operation, class T, Layout layout>
StatusCode kroiUnary(const T* src, int srcStep, T* dst, int dstStep, Size2D size) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    mapLargeShared<Operation, layout>(size, Rows<T>{dst, dstStep}, Rows<const T>{src, srcStep});
    return StatusOk;
}
template <class Operation, class T, Layout layout> StatusCode kroiUnary(T* srcDst, int srcDstStep, Size2D size) {
    return kroiUnary<Operation, T, layout>(srcDst, srcDstStep, srcDst, srcDstStep, size);
}

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_LOGIC(name, function, Operation)                 \
    KRO_EXPORT_LAYOUTS(name##_8u, , function, Operation, uint8_t)   \
    KRO_EXPORT_LAYOUTS(name##_16u, , function, Operation, uint16_t) \
    KRO_EXPORT_LAYOUTS(name##_32s, , function, Operation, int32_t)
KRO_EXPORT_LOGIC(kroiAnd, kroiLogic, And)
KRO_EXPORT_LOGIC(kroiOr, kroiLogic, Or)
KRO_EXPORT_LOGIC(kroiXor, kroiLogic, Xor)
KRO_EXPORT_LOGIC(kroiAndC, kroiLogicC, And)
KRO_EXPORT_LOGIC(kroiOrC, kroiLogicC, Or)
KRO_EXPORT_LOGIC(kroiXorC, kroiLogicC, Xor)
KRO_EXPORT_LAYOUTS(kroiNot_8u, , kroiUnary, Not, uint8_t)
KRO_EXPORT_LAYOUTS(kroiComplement_8s, , kroiUnary, Complement, int8_t)
KRO_EXPORT_LAYOUTS(kroiComplement_16s, , kroiUnary, Complement, int16_t)
KRO_EXPORT_LAYOUTS(kroiComplement_32s, , kroiUnary, Complement, int32_t)
