// A filter's border type taken apart: how pixels beyond a region are made, and on which sides they are memory instead.
//
//     if (!isReplicateMirrorOrConstant(borderType)) return StatusBadBorder;
//     const Border border = borderOf(borderType);
//     if (border.isConstant() && !values) return StatusNullPointer;
#pragma once

#include <algorithm>

#include "frame/image.h"

namespace q6 {

struct Border {
    unsigned kind;
    bool top, bottom, left, right;  // this side is readable memory
    constexpr bool isConstant() const { return kind == BorderConstant; }
    constexpr bool everySideReadable() const { return top && bottom && left && right; }
};

constexpr Border borderOf(unsigned type) {
    return {type & 15, bool(type & BorderInMemTop), bool(type & BorderInMemBottom), bool(type & BorderInMemLeft),
            bool(type & BorderInMemRight)};
}

// The two sets of border types that filters accept, with any sides in memory. BorderInMem alone needs no kind.
constexpr bool isReplicateOrConstant(unsigned type) {
    return type == BorderInMem || isOneOf(type & ~unsigned(BorderInMem), BorderReplicate, BorderConstant);
}
constexpr bool isReplicateMirrorOrConstant(unsigned type) {
    return isReplicateOrConstant(type) || (type & ~unsigned(BorderInMem)) == BorderMirror;
}

// Which of `length` readable pixels stands for the one at i, unless a constant does.
constexpr int64_t placeInside(unsigned kind, int64_t i, int64_t length) {
    return kind == BorderMirror ? mirrored(i, length) : std::clamp<int64_t>(i, 0, length - 1);
}

// The pixel of a constant border, in `channels` elements. Those that the layout leaves out are zero, and all of them
// for other borders, whose values are not read.
template <int channels, class T> Pixel<T, channels> constantOf(Border border, const T* values, Layout layout) {
    Pixel<T, channels> pixel = {};
    if (border.isConstant())
        for (int c = 0; c < layout.written; ++c) pixel.value[c] = load(values + c);
    return pixel;
}

// How far a mask looks from its anchor.
struct Reach {
    int64_t left, top, right, bottom;
};

constexpr Reach reachOf(Size2DL mask) {  // an even side reaches one further to the right or down
    const int64_t left = (mask.width - 1) / 2, top = (mask.height - 1) / 2;
    return {left, top, mask.width - 1 - left, mask.height - 1 - top};
}

// How much of that is memory.
constexpr Reach readableReach(Reach reach, Border border) {
    return {border.left ? reach.left : 0, border.top ? reach.top : 0, border.right ? reach.right : 0,
            border.bottom ? reach.bottom : 0};
}

}  // namespace q6
