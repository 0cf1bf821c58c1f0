// Calls an _L function with the arguments of its sibling: widened(kroiCopy_8u_C1R_L)(src, 16, dst, 16, Size2D{4, 4}).
#pragma once

#include <kro/types.h>

namespace test {

template <class T> T&& wide(T&& argument) { return static_cast<T&&>(argument); }
inline Size2DL wide(Size2D size) { return {size.width, size.height}; }
inline Point2DL wide(Point2D point) { return {point.x, point.y}; }
inline Size3DL wide(Size3D size) { return {size.width, size.height, size.depth}; }

template <class Function> auto widened(Function function) {
    return [=](auto&&... arguments) {
        return function(wide(arguments)...);
    };
}

}  // namespace test
