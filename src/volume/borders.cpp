// Volumes with a constant or replicated border around them, plane by plane.
#include "frame/export.h"
#include "image/layout/border_copy.h"
#include "kernels/row/copy.h"
#include "volume/voxels.h"

namespace q6::volume {
namespace {

struct Borders {
    int64_t top, left, front;
};

template <class T> bool hasBadSteps(Voxels<T> voxels) {
    return voxels.rowStep < 0 || voxels.planeStep < voxels.rowStep;
}

template <BorderCopy kind, class P>
StatusCode copyWithBorders(Voxels<const P> src, Size3DL srcSize, Voxels<P> dst, Size3DL dstSize, Borders borders,
                           const P* value) {
    constexpr bool isConstant = kind == BorderCopy::constant;
    if (src.isNull() || dst.isNull()) return StatusNullPointer;
    if (hasNoVoxels(srcSize) || hasNoVoxels(dstSize)) return StatusBadSize;
    if (hasBadSteps(src) || hasBadSteps(dst)) return StatusBadStep;
    if (anyBelow(0, borders.top, borders.left, borders.front)) return StatusBadSize;
    if (isConstant && anyNull(value)) return StatusNullPointer;
    if (srcSize.width > dstSize.width - borders.left || srcSize.height > dstSize.height - borders.top ||
        srcSize.depth > dstSize.depth - borders.front)
        return StatusBadSize;

    const BorderGeometry ofPlanes = {planeOf(srcSize), planeOf(dstSize), borders.top, borders.left};
    for (int64_t z = 0; z < dstSize.depth; ++z) {
        const int64_t nearest = std::clamp<int64_t>(z - borders.front, 0, srcSize.depth - 1);
        if (isConstant && nearest != z - borders.front)
            forEachRow(
                planeOf(dstSize), [=](int64_t count, P* row) { fillRow(row, count, value); }, dst.plane(z));
        else copyWithBorder<kind>(ofPlanes, src.plane(nearest), dst.plane(z), value);
    }
    return StatusOk;
}

// The constant kind has one more argument, the pointer to its value.
template <BorderCopy kind, class T, class Int, class... Value>
StatusCode krorCopyBorder(const T* src, Int srcPlaneStep, Int srcRowStep, VolumeSizeOf<Int> srcSize, T* dst,
                          Int dstPlaneStep, Int dstRowStep, VolumeSizeOf<Int> dstSize, Int top, Int left, Int front,
                          Value... value) {
    using P = PixelBytes<T, 1>;
    const P* const constant{(const P*)value...};
    return copyWithBorders<kind>(inOneBlock((const P*)src, srcRowStep, srcPlaneStep), wideVolume(srcSize),
                                 inOneBlock((P*)dst, dstRowStep, dstPlaneStep), wideVolume(dstSize), {top, left, front},
                                 constant);
}

}  // namespace
}  // namespace q6::volume

using namespace q6;
using namespace q6::volume;
#define KRO_EXPORT_TYPE(t)                                                               \
    KRO_EXPORT(krorCopyConstBorder_##t##_C1V, krorCopyBorder<BorderCopy::constant>)      \
    KRO_EXPORT(krorCopyConstBorder_##t##_C1V_L, krorCopyBorder<BorderCopy::constant>)    \
    KRO_EXPORT(krorCopyReplicateBorder_##t##_C1V, krorCopyBorder<BorderCopy::replicate>) \
    KRO_EXPORT(krorCopyReplicateBorder_##t##_C1V_L, krorCopyBorder<BorderCopy::replicate>)
KRO_EXPORT_TYPE(8u)
KRO_EXPORT_TYPE(16u)
KRO_EXPORT_TYPE(16s)
KRO_EXPORT_TYPE(32f)
KRO_EXPORT_TYPE(64f)
