// The zigzag order of 8x8 blocks, as shuffles.
#include <kro/video.h>

#include "frame/export.h"
#include "frame/image.h"
#include "simd/bytes.h"

namespace q6::video {
namespace {

using Order = std::array<int8_t, 64>;  // from where each element comes

// The diagonals one after another, the even ones upward.
constexpr Order zigzag_index_Inv = [] {
    Order order = {};
    int position = 0;
    for (int diagonal = 0; diagonal < 15; ++diagonal)
        for (int i = 0; i < 8; ++i) {
            const int row = diagonal % 2 ? i : 7 - i, column = diagonal - row;
            if (column >= 0 && column < 8) order[position++] = int8_t(8 * row + column);
        }
    return order;
}();

constexpr Order zigzag_index_Fwd = [] {
    Order order = {};
    for (int position = 0; position < 64; ++position) order[zigzag_index_Inv[position]] = int8_t(position);
    return order;
}();

template <const Order& order> StatusCode reorder(const int16_t* src, int16_t* dst) {
    if (anyNull(src, dst)) return StatusNullPointer;
    moved<128>(Bytes<128>::load(src), [](int i) { return 2 * order[i / 2] + i % 2; }).store(dst);
    return StatusOk;
}

}  // namespace
}  // namespace q6::video

KRO_EXPORT(kroiZigzagFwd8x8_16s_C1, q6::video::reorder<q6::video::zigzag_index_Inv>)
KRO_EXPORT(kroiZigzagInv8x8_16s_C1, q6::video::reorder<q6::video::zigzag_index_Fwd>)
