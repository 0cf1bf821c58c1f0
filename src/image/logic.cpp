// Bitwise logic of images with each other and with constants, inversion, and the change between two's complement and
// sign and magnitude.
#include <kro/logic.h>

#include "frame/export.h"
#include "image/map_image.h"

namespace q6 {
namespace {

// The operations hold no state and reach mapShared as template arguments. All three commute, so it
// makes no difference to the result which operand comes first.
struct And { template <class L> KRO_INLINE L operator()(L a, L b) const { return a & b; } };
struct Or { template <class L> KRO_INLINE L operator()(L a, L b) const { return a | b; } };
struct Xor { template <class L> KRO_INLINE L operator()(L a, L b) const { return a ^ b; } };

// Negative values become their magnitude with the sign bit set. The lowest one, whose magnitude is its own sign bit, stays.
struct Complement {
    template <class T, int N> KRO_INLINE Lanes<T, N> operator()(Lanes<T, N> a) const {
        // With int8_t, -5 is 0xFB: its magnitude 0x05 joined with 0x80 gives 0x85. The same step
        // on 0x85, which reads as -123, joins 0x7B with 0x80 and gives 0xFB again, so one function
        // converts both ways. Zero and positive values have no sign bit to add and stay as they
        // are.
        return absolute(a) | (a & std::numeric_limits<T>::min());
    }
};

}  // namespace

// Pointers are tested first, then steps, then the size. The first test that fails decides the
// status, and no pixel is touched before all have passed.
template <class Operation, class T, Layout layout>
StatusCode kroiLogic(const T* src1, int src1Step, const T* src2, int src2Step, T* dst, int dstStep, Size2D size) {
    if (anyNull(src1, src2, dst)) return StatusNullPointer;
    if (anyBelow(1, src1Step, src2Step, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    mapShared<Operation, layout>(size, Rows<T>{dst, dstStep}, Rows<const T>{src1, src1Step}, Rows<const T>{src2, src2Step});
    return StatusOk;
}
// In place, srcDst is both the second operand and the destination. The overload with seven
// parameters does all the checking.
template <class Operation, class T, Layout layout>
StatusCode kroiLogic(const T* src, int srcStep, T* srcDst, int srcDstStep, Size2D size) {
    return kroiLogic<Operation, T, layout>(src, srcStep, srcDst, srcDstStep, srcDst, srcDstStep, size);
}

template <class Operation, class T, Layout layout>
StatusCode kroiLogicC(const T* src, int srcStep, Constants<T, layout> value, T* dst, int dstStep, Size2D size) {
    if (anyNull(src, valuesOf(value), dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    // The repeated constants take the place of the second image, so the same operation types serve
    // both kinds of call.
    mapShared<Operation, layout>(size, Rows<T>{dst, dstStep}, Rows<const T>{src, srcStep}, Repeated<T>(valuesOf(value), layout));
    return StatusOk;
}
template <class Operation, class T, Layout layout>
StatusCode kroiLogicC(Constants<T, layout> value, T* srcDst, int srcDstStep, Size2D size) {
    return kroiLogicC<Operation, T, layout>(srcDst, srcDstStep, value, srcDst, srcDstStep, size);
}

template <class T, Layout layout> StatusCode kroiNot(const T* src, int srcStep, T* dst, int dstStep, Size2D size) {
    // ~0 is an int with all bits set, and the cast keeps them set in every width used here.
    // Exclusive or with ones inverts: 0x0F ^ 0xFF is 0xF0.
    const T ones[] = {T(~0), T(~0), T(~0), T(~0)};
    // A single channel takes its constant by value, the other layouts a pointer to one value per
    // channel.
    if constexpr (layout.channels == 1) return kroiLogicC<Xor, T, layout>(src, srcStep, *ones, dst, dstStep, size);
    else return kroiLogicC<Xor, T, layout>(src, srcStep, ones, dst, dstStep, size);
}
template <class T, Layout layout> StatusCode kroiNot(T* srcDst, int srcDstStep, Size2D size) {
    return kroiNot<T, layout>(srcDst, srcDstStep, srcDst, srcDstStep, size);
}

// T must be signed, since Complement takes the sign bit from the lowest value of T, which is zero
// for an unsigned type.
template <class T, Layout layout> StatusCode kroiComplement(const T* src, int srcStep, T* dst, int dstStep, Size2D size) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    mapShared<Complement, layout>(size, Rows<T>{dst, dstStep}, Rows<const T>{src, srcStep});
    return StatusOk;
}
template <class T, Layout layout> StatusCode kroiComplement(T* srcDst, int srcDstStep, Size2D size) {
    return kroiComplement<T, layout>(srcDst, srcDstStep, srcDst, srcDstStep, size);
}

}  // namespace q6

using namespace q6;
// The variable arguments are the template arguments that precede the layout. The R and IR lines
// name the same overloaded function; the in-place overload differs by having two parameters fewer.
#define EXPORT_LAYOUTS(name, function, ...)                      \
    KRO_EXPORT(name##_C1R, function<__VA_ARGS__, C1>)            \
    KRO_EXPORT(name##_C3R, function<__VA_ARGS__, C3>)            \
    KRO_EXPORT(name##_C4R, function<__VA_ARGS__, C4>)            \
    KRO_EXPORT(name##_AC4R, function<__VA_ARGS__, AC4>)          \
    KRO_EXPORT(name##_C1IR, function<__VA_ARGS__, C1>)           \
    KRO_EXPORT(name##_C3IR, function<__VA_ARGS__, C3>)           \
    KRO_EXPORT(name##_C4IR, function<__VA_ARGS__, C4>)           \
    KRO_EXPORT(name##_AC4IR, function<__VA_ARGS__, AC4>)
// The operation is both pasted into the exported name and used as the type, so renaming And, Or or
// Xor would rename the exports.
#define EXPORT_LOGIC(operation)                                                   \
    EXPORT_LAYOUTS(kroi##operation##_8u, kroiLogic, operation, uint8_t)           \
    EXPORT_LAYOUTS(kroi##operation##_16u, kroiLogic, operation, uint16_t)         \
    EXPORT_LAYOUTS(kroi##operation##_32s, kroiLogic, operation, int32_t)          \
    EXPORT_LAYOUTS(kroi##operation##C_8u, kroiLogicC, operation, uint8_t)         \
    EXPORT_LAYOUTS(kroi##operation##C_16u, kroiLogicC, operation, uint16_t)       \
    EXPORT_LAYOUTS(kroi##operation##C_32s, kroiLogicC, operation, int32_t)
EXPORT_LOGIC(And)
EXPORT_LOGIC(Or)
EXPORT_LOGIC(Xor)
EXPORT_LAYOUTS(kroiNot_8u, kroiNot, uint8_t)
EXPORT_LAYOUTS(kroiComplement_8s, kroiComplement, int8_t)
EXPORT_LAYOUTS(kroiComplement_16s, kroiComplement, int16_t)
EXPORT_LAYOUTS(kroiComplement_32s, kroiComplement, int32_t)
