// What is done to each row of an image, and to each column once it has been gathered.
//
//     LineTransform(*record.rowSpecR, Direction::forward).run(src, dst, height, buffer);
#pragma once

#include "frame/image.h"
#include "transforms/row/records.h"

namespace q6::transforms {

class LineTransform {
public:
    template <class T> LineTransform(const FourierRecord<T>& record, Direction direction);
    explicit LineTransform(const DctSpec_32f& record);

    // `count` lines; dst may be src.
    void run(Rows<const float> src, Rows<float> dst, int64_t count, void* buffer) const;
    // In place, on lines that lie one behind the other and have the buffer behind them.
    void runInBlock(float* block, int count) const {
        const Rows<float> lines = {block, floats * int64_t(sizeof(float))};
        run(lines, lines, count, lines.row(count));
    }

private:
    void runOnShort(Rows<const float> src, Rows<float> dst, int count) const;

    const void* record;
    Direction direction = Direction::forward;
    int64_t floats;  // of a line
    void (*onOne)(const LineTransform&, const float* src, float* dst, void* buffer);
    void (*sideBySide)(const LineTransform&, Four* values) = nullptr;  // only short lines have this
};

}  // namespace q6::transforms
