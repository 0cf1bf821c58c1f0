// The pixels of a region that a warp writes, as runs along its rows.
//
//     const Coverage coverage(record, region);
//     for (int y = coverage.rows.first; y <= coverage.rows.last; ++y) {
//         const Runs runs = coverage.runsOf(y);
//         ...
//     }
#pragma once

#include "geometry/warp/record.h"

namespace q6::warp {

// The taps of an inner run lie in the source; those of the edge runs beside it need a rule. Any run may be empty, and a
// row without an inner run is one left run.
struct Runs {
    Span left, inner, right;
    constexpr bool isEmpty() const { return left.isEmpty() && inner.isEmpty(); }
    constexpr Span all() const { return inner.isEmpty() ? left : Span{left.first, right.last}; }
    friend constexpr bool operator==(const Runs&, const Runs&) = default;
};

class Coverage {
public:
    // Which pixels are written: those of the inner table, of the outer one, or all.
    enum Extent { Inner, Outer, All };

    static Extent extentOf(const WarpRecord& record) {
        const Border border = record.borderType;
        if (border.isInMemory()) return Inner;
        if (border.kind() == BorderReplicate) return All;
        return record.outerSpans ? Outer : Inner;
    }

    Coverage(const WarpRecord& record, Bound2DL region) : Coverage(record, region, extentOf(record)) {}
    Coverage(const WarpRecord& record, Bound2DL region, Extent extent)
        : extent(extent),
          inner(record.inner()),
          written(extent == Outer ? record.outer() : inner),
          columns(columnsIn(region)),
          rows(extent == All ? rowsIn(region) : intersection(rowsIn(region), written.rows)) {}

    Runs runsOf(int y) const {
        const Span all = extent == All ? columns : intersection(written[y], columns);
        const Span middle = intersection(inner[y], all);
        if (middle.isEmpty()) return {all, noSpan, noSpan};
        return {{all.first, middle.first - 1}, middle, {middle.last + 1, all.last}};
    }

    const Extent extent;
    const WarpSpanTable inner, written;
    const Span columns, rows;
};

}  // namespace q6::warp
