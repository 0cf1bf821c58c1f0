// The last pass of resizing in floating point: planes are mixed into one of the destination. They are resized ones of
// floats, or the source's own.
#pragma once

#include "geometry/resize/whole_part.h"
#include "kernels/row/map.h"
#include "volume/edge_rounding.h"
#include "volume/resize/job.h"

namespace q6::volume {

template <bool isEdge, class T, class Mix, class... Row>
[[gnu::noinline]] void mixRun(Mix mix, int64_t count, T* to, Row... rows) {
    constexpr int terms = 3 * sizeof...(Row);  // as many taps along each axis as planes
    const auto kernel = [=](auto... values) KRO_INLINE_LAMBDA {
        if constexpr (std::is_same_v<T, float>) return mix(values...);
        else if constexpr (isEdge) return saturate<T>(roundedAtEdge<T>(mix(toFloat(values)...)));
        else return saturate<T>(truncateToInt(resize::beforeCut<T>(mix(toFloat(values)...), terms)));
    };
    mapRow<(sizeof(T) == 1 ? 16 : 8)>(kernel, count, to, rows...);
}

// mix() gets lanes of each of the planes. Integers are truncated at inner positions and rounded at the others.
template <class T, class Work, class Mix, class... V>
void mixPlanes(Rows<T> dst, const Work& work, Mix mix, Rows<const V>... planes) {
    const auto& columns = work.x;
    for (int64_t y = 0; y < work.y.count; ++y) {
        const auto run = [&]<bool isEdge>(std::bool_constant<isEdge>, int64_t begin, int64_t end) {
            if (begin < end) mixRun<isEdge>(mix, end - begin, dst.at(begin, y), planes.at(begin, y)...);
        };
        if constexpr (std::is_same_v<T, float>) {
            run(std::false_type(), 0, columns.count);
        } else if (work.y.isInner(y)) {
            run(std::true_type(), 0, columns.begin);
            run(std::false_type(), columns.begin, columns.end);
            run(std::true_type(), columns.end, columns.count);
        } else {
            run(std::true_type(), 0, columns.count);
        }
    }
}

}  // namespace q6::volume
