#include "geometry/warp/source_view.h"

namespace q6::warp {

Bound2D SourceView::inner() const {
    Bound2D inner = region.real();
    const Bound2D edges = image.real(), interior = edges.widened(-1);
    const bool avoidsEdges = interior.holds({inner.x0, inner.y0}) && interior.holds({inner.x1, inner.y1});
    if (!isCubic() || avoidsEdges) return inner;

    const auto beginsLater = [&](double first, BorderType side) {
        return border.flags() & side ? first == 0 && !border.beyond(side) : first <= 1;
    };
    if (beginsLater(inner.x0, BorderInMemLeft)) inner.x0 += 1;
    if (beginsLater(inner.y0, BorderInMemTop)) inner.y0 += 1;
    if (inner.x1 == edges.x1 && !border.beyond(BorderInMemRight)) inner.x1 -= 1;
    if (inner.y1 == edges.y1 && !border.beyond(BorderInMemBottom)) inner.y1 -= 1;
    return inner;
}

std::optional<Bound2D> SourceView::outer() const {
    if (isSurroundedByConstant()) return region.real().widened(reachOf(interpolation));
    if (isCubic() && isOneOf(int(border.kind()), BorderConstant, BorderUntouched)) return region.real();
    return {};
}

}  // namespace q6::warp
