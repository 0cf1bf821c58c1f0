// Conversion between element types where values fit or saturate: the functions.
#include "image/convert/convert.h"
#include "frame/export.h"

namespace q6 {

// The rows of this pair may overlap in any way. Those that do go element by element, from the first to the last.
static StatusCode convertToUnsigned(const int32_t* src, int srcStep, uint32_t* dst, int dstStep, Size2D size) {
    // Steps are not looked at here, so zero and negative ones pass. A null pointer wins over an
    // empty size.
    const StatusCode status = checkImages<anyStep>(src, srcStep, dst, dstStep, size);
    if (status != StatusOk) return status;
    const Rows<const int32_t> from = {src, srcStep};
    const Rows<uint32_t> to = {dst, dstStep};
    for (int64_t y = 0; y < size.height; ++y) {
        // The distance in bytes, taken anew for each row because the steps may differ: with steps
        // of 64 and 68 it grows by 4 per row. Integers are subtracted, since pointers into
        // unrelated arrays may not be.
        const int64_t ahead = intptr_t(to.row(y)) - intptr_t(from.row(y));
        // True when the destination row starts inside the source row, past its first byte: for a
        // width of 8, that is 1 to 31 bytes ahead. Only then does a store reach elements of this
        // row that are still to be read.
        const bool overtakesSource = ahead > 0 && ahead < size.width * int64_t(sizeof(int32_t));
        if (overtakesSource) {
            // Each store must come before the next load. With the destination 4 bytes ahead and a
            // source of 5, -2, 9, the first store puts 5 over the -2, the next puts 5 over the 9,
            // and the row becomes 5, 5, 5. Reading a block ahead would give 5, 0, 9. The maximum
            // comes before the cast, which would turn -1 into 4294967295.
            for (int x = 0; x < size.width; ++x) store(to.at(x, y), uint32_t(std::max(load(from.at(x, y)), 0)));
        } else {
            krosConvert(from.row(y), to.row(y), size.width);  // the same, since it reads before it writes
        }
    }
    return StatusOk;
}

}  // namespace q6

using namespace q6;
// The arguments after the layout are part of what callers see. With a null source and a width of
// 0, the default checks return StatusNullPointer, but widthFirst returns StatusBadSize; anyStep
// lets steps below 1 through. Others::untouched sends an AC4 conversion through mapColours instead
// of mapImage, for callers whose alpha may be written by another thread meanwhile. The pair 32s to
// 32u has its own function because of its rule for overlapping rows.
KRO_EXPORT(kroiConvert_8u16u_C1R, kroiConvert<uint8_t, uint16_t, C1>)
KRO_EXPORT(kroiConvert_8u16u_C3R, kroiConvert<uint8_t, uint16_t, C3, widthFirst>)
KRO_EXPORT(kroiConvert_8u16u_C4R, kroiConvert<uint8_t, uint16_t, C4, widthFirst>)
KRO_EXPORT(kroiConvert_8u16u_AC4R, kroiConvert<uint8_t, uint16_t, AC4, stepsToo, Others::untouched>)
KRO_EXPORT(kroiConvert_8u16s_C1R, kroiConvert<uint8_t, int16_t, C1>)
KRO_EXPORT(kroiConvert_8u16s_C3R, kroiConvert<uint8_t, int16_t, C3, widthFirst>)
KRO_EXPORT(kroiConvert_8u16s_C4R, kroiConvert<uint8_t, int16_t, C4, widthFirst>)
KRO_EXPORT(kroiConvert_8u16s_AC4R, kroiConvert<uint8_t, int16_t, AC4, stepsToo, Others::untouched>)
KRO_EXPORT(kroiConvert_8u32s_C1R, kroiConvert<uint8_t, int32_t, C1>)
KRO_EXPORT(kroiConvert_8u32s_C3R, kroiConvert<uint8_t, int32_t, C3, widthFirst>)
KRO_EXPORT(kroiConvert_8u32s_C4R, kroiConvert<uint8_t, int32_t, C4, widthFirst>)
KRO_EXPORT(kroiConvert_8u32s_AC4R, kroiConvert<uint8_t, int32_t, AC4>)
KRO_EXPORT(kroiConvert_8u32f_C1R, kroiConvert<uint8_t, float, C1>)
KRO_EXPORT(kroiConvert_8u32f_C3R, kroiConvert<uint8_t, float, C3, widthFirst>)
KRO_EXPORT(kroiConvert_8u32f_C4R, kroiConvert<uint8_t, float, C4, widthFirst>)
KRO_EXPORT(kroiConvert_8u32f_AC4R, kroiConvert<uint8_t, float, AC4>)
KRO_EXPORT(kroiConvert_8s8u_C1Rs, kroiConvert<int8_t, uint8_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_8s16u_C1Rs, kroiConvert<int8_t, uint16_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_8s16s_C1R, kroiConvert<int8_t, int16_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_8s32u_C1Rs, kroiConvert<int8_t, uint32_t, C1, anyStep>)
KRO_EXPORT_C1_C3_C4_AC4(kroiConvert_8s32s, R, kroiConvert, int8_t, int32_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiConvert_8s32f, R, kroiConvert, int8_t, float)
KRO_EXPORT(kroiConvert_8s64f_C1R, kroiConvert<int8_t, double, C1>)
KRO_EXPORT_C1_C3_C4(kroiConvert_16u8u, R, kroiConvert, uint16_t, uint8_t)
KRO_EXPORT(kroiConvert_16u8u_AC4R, kroiConvert<uint16_t, uint8_t, AC4, stepsToo, Others::untouched>)
KRO_EXPORT(kroiConvert_16u32u_C1R, kroiConvert<uint16_t, uint32_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_16u32s_C1R, kroiConvert<uint16_t, int32_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_16u32s_C3R, kroiConvert<uint16_t, int32_t, C3, anyStep>)
KRO_EXPORT(kroiConvert_16u32s_C4R, kroiConvert<uint16_t, int32_t, C4, anyStep>)
KRO_EXPORT(kroiConvert_16u32s_AC4R, kroiConvert<uint16_t, int32_t, AC4, anyStep, Others::untouched>)
KRO_EXPORT_C1_C3_C4_AC4(kroiConvert_16u32f, R, kroiConvert, uint16_t, float)
KRO_EXPORT(kroiConvert_16s8u_C1R, kroiConvert<int16_t, uint8_t, C1>)
KRO_EXPORT(kroiConvert_16s8u_C3R, kroiConvert<int16_t, uint8_t, C3, widthFirst>)
KRO_EXPORT(kroiConvert_16s8u_C4R, kroiConvert<int16_t, uint8_t, C4, widthFirst>)
KRO_EXPORT(kroiConvert_16s8u_AC4R, kroiConvert<int16_t, uint8_t, AC4, stepsToo, Others::untouched>)
KRO_EXPORT(kroiConvert_16s16u_C1Rs, kroiConvert<int16_t, uint16_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_16s32u_C1Rs, kroiConvert<int16_t, uint32_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_16s32s_C1R, kroiConvert<int16_t, int32_t, C1, anyStep>)
KRO_EXPORT(kroiConvert_16s32s_C3R, kroiConvert<int16_t, int32_t, C3, anyStep>)
KRO_EXPORT(kroiConvert_16s32s_C4R, kroiConvert<int16_t, int32_t, C4, anyStep>)
KRO_EXPORT(kroiConvert_16s32s_AC4R, kroiConvert<int16_t, int32_t, AC4, anyStep>)
KRO_EXPORT_C1_C3_C4_AC4(kroiConvert_16s32f, R, kroiConvert, int16_t, float)
KRO_EXPORT(kroiConvert_32u32f_C1R, kroiConvert<uint32_t, float, C1, anyStep>)
KRO_EXPORT_C1_C3_C4_AC4(kroiConvert_32s8u, R, kroiConvert, int32_t, uint8_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiConvert_32s8s, R, kroiConvert, int32_t, int8_t)
KRO_EXPORT(kroiConvert_32s32u_C1Rs, convertToUnsigned)
KRO_EXPORT(kroiConvert_32s32f_C1R, kroiConvert<int32_t, float, C1, anyStep>)
