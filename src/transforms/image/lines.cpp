#include "transforms/image/lines.h"

namespace q6::transforms {

template <class T>
LineTransform::LineTransform(const FourierRecord<T>& record, Direction direction)
    : record(&record), direction(direction), floats(record.length() * int64_t(sizeof(T) / sizeof(float))) {
    onOne = [](const LineTransform& self, const float* src, float* dst, void* buffer) {
        ((const FourierRecord<T>*)self.record)->run(self.direction, (const T*)src, (T*)dst, buffer);
    };
    if (record.length() >= sideBySideBelow) return;
    sideBySide = [](const LineTransform& self, Four* values) {
        const auto& record = *(const FourierRecord<T>*)self.record;
        record.transform.runSideBySide(self.direction, values, record.scaleOf(self.direction));
    };
}
template LineTransform::LineTransform(const FourierRecord<float>&, Direction);
template LineTransform::LineTransform(const FourierRecord<Complex32f>&, Direction);

LineTransform::LineTransform(const DctSpec_32f& record) : record(&record), floats(record.length) {
    onOne = [](const LineTransform& self, const float* src, float* dst, void* buffer) {
        ((const DctSpec_32f*)self.record)->run(src, dst, buffer);
    };
    if (!record.transform.runsSideBySide()) return;
    sideBySide = [](const LineTransform& self, Four* values) {
        ((const DctSpec_32f*)self.record)->transform.runSideBySide(values);
    };
}

// Up to four lines, each in a lane. Spare lanes repeat the last line, so they raise no exceptions of their own.
void LineTransform::runOnShort(Rows<const float> src, Rows<float> dst, int count) const {
    static_assert(2 * sideBySideBelow <= Dct::longestShort);
    Four values[roundedUp(Dct::longestShort, 4)];
    const auto inSquares = [&](auto step) KRO_INLINE_LAMBDA {
        int x = 0;
        for (; x + 4 <= floats; x += 4) step(x, 4);
        if (x < floats) step(x, int(floats - x));
    };
    inSquares([&](int x, int width) KRO_INLINE_LAMBDA {
        Four square[4];
        unrolled<4>([&](int y) KRO_INLINE_LAMBDA { square[y] = loadFloats(src.at(x, std::min(y, count - 1)), width); });
        q6::transposeFour(square[0], square[1], square[2], square[3]);
        unrolled<4>([&](int i) KRO_INLINE_LAMBDA { values[x + i] = square[i]; });
    });
    sideBySide(*this, values);
    inSquares([&](int x, int width) KRO_INLINE_LAMBDA {
        Four square[] = {values[x], values[x + 1], values[x + 2], values[x + 3]};
        q6::transposeFour(square[0], square[1], square[2], square[3]);
        unrolled<4>([&](int y) KRO_INLINE_LAMBDA {
            if (y < count) storeFloats(dst.at(x, y), width, square[y]);
        });
    });
}

void LineTransform::run(Rows<const float> src, Rows<float> dst, int64_t count, void* buffer) const {
    if (sideBySide)
        for (int64_t y = 0; y < count; y += 4)
            runOnShort(src.from(0, y), dst.from(0, y), int(std::min<int64_t>(4, count - y)));
    else
        for (int64_t y = 0; y < count; ++y) onOne(*this, src.row(y), dst.row(y), buffer);
}

}  // namespace q6::transforms
