// What is done to each row of an image, and to each column once it has been gathered.
//
//     LineTransform(*record.rowSpecR, Direction::forward).run(src, dst, buffer);
#pragma once

#include "frame/image.h"
#include "transforms/row/records.h"

namespace q6::transforms {

// The work memory of an image's transform, on a 64-byte boundary.
struct WorkBlock {
    float* floats;
    int64_t bytes;
};

class LineTransform {
public:
    template <class T> LineTransform(const FourierRecord<T>& record, Direction direction);
    explicit LineTransform(const DctSpec_32f& record);

    int64_t floats() const { return floatsOfLine; }

    // ---- One by one; dst may be src

    void run(const float* src, float* dst, void* buffer) const { onOne(*this, src, dst, buffer); }
    // Transforms lines in place that lie one behind the other and have the buffer behind them.
    void runInBlock(float* block, int count) const {
        for (int i = 0; i < count; ++i) run(block + i * floats(), block + i * floats(), block + count * floats());
    }

    // ---- Side by side, in bytesSideBySide() of memory on a 16-byte boundary

    bool runsSideBySide() const { return onFour != nullptr; }
    int64_t bytesSideBySide() const { return 2 * floats() * int64_t(sizeof(Four)); }
    SideBySide sideBySideIn(void* memory) const { return {(Four*)memory, (Four*)memory + floats()}; }

    // Side by side, one line takes as long as four, which only pays if it is short: one butterfly.
    bool isFasterAlone() const { return floats() > SmallDft::longest; }

    void run(SideBySide& lines) const { onFour(*this, lines); }
    // Transforms one to four rows; dst may be src.
    void runOnFourRows(Rows<const float> src, Rows<float> dst, int count, void* memory) const;

private:
    const void* record;
    Direction direction = Direction::forward;
    int64_t floatsOfLine;
    void (*onOne)(const LineTransform&, const float* src, float* dst, void* buffer);
    void (*onFour)(const LineTransform&, SideBySide& lines) = nullptr;
};

}  // namespace q6::transforms
