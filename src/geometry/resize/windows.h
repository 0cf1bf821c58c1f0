// Gathering bytes along a row with one load and one shuffle for several columns.
//
// A window is sixteen bytes of a source row and the neighbouring destination columns that find all they need in them.
// Windows are the same in every row, so they are planned once, on the stack; a wide tile is cut into strips for that.
//
//     for (int64_t left = 0; left < width; left = strip.end()) {
//         strip.plan(left, width, shape, firstByte, add);
//         for (const auto& window : strip.windows()) use(tableAt(Sixteen::load(row + window.from), window.places));
//     }
#pragma once

#include <algorithm>
#include <cstddef>
#include <span>
#include <type_traits>

#include "simd/lanes.h"

namespace q6::resize {

using Sixteen = Lanes<uint8_t, 16>;

// What the columns of a window have in common.
struct WindowShape {
    int columns;       // at most
    int elements;      // that a column writes
    int reach;         // the bytes that a column needs
    int64_t lastFrom;  // no window may begin later in the row
};

// A Window has the members `from`, its first byte in the source row, and `to`, the first of its elements in the strip.
template <class Window> class Strip {
public:
    // Takes as many columns from `left` on as there is room for. firstByte(column) tells where a column's bytes begin,
    // and never falls. add(window, slot, column, place) enters a column whose bytes begin at that place of the window.
    // Where a window's columns all fit, fill(window, column) may enter them at once.
    template <class FirstByte, class Add, class Fill = std::nullptr_t>
    KRO_INLINE void plan(int64_t left, int64_t width, WindowShape shape, FirstByte firstByte, Add add,
                         [[maybe_unused]] Fill fill = {}) {
        int64_t column = left, next = firstByte(left);
        int planned = 0;
        for (; planned < capacity && column < width; ++planned) {
            Window& window = room[planned];
            const int64_t from = std::min(next, shape.lastFrom), to = (column - left) * shape.elements;
            const auto fits = [=](int64_t start) KRO_INLINE_LAMBDA {
                return start + shape.reach <= from + 16;
            };
            if constexpr (!std::is_null_pointer_v<Fill>) {
                const int64_t behind = column + shape.columns;
                if (behind < width && fits(firstByte(behind - 1))) {
                    window.from = from;
                    window.to = to;
                    fill(window, column);
                    column = behind;
                    next = firstByte(column);
                    continue;
                }
            }
            window = {};
            window.from = from;
            window.to = to;
            for (int slot = 0; slot < shape.columns && fits(next); ++slot) {
                add(window, slot, column, int(next - from));
                if (++column == width) break;
                next = firstByte(column);
            }
        }
        count = planned;
        right = column;
    }

    std::span<const Window> windows() const { return {room, size_t(count)}; }
    int64_t end() const { return right; }  // the column behind the strip

private:
    static constexpr int capacity = 24 * 1024 / sizeof(Window);  // leaves half of the first cache to the rows
    Window room[capacity];
    int count;
    int64_t right;
};

}  // namespace q6::resize
