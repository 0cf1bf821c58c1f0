/*
 * Hides the type of a line's record behind two function pointers, so that code for rows and
 * columns can run real, complex and cosine transforms alike. The constructors set onOne in every
 * case, but onFour only where the record can run side by side; ask runsSideBySide() before running
 * four lines. runOnFourRows transposes rows into vectors that hold one value of each row, runs
 * onFour on them and transposes back. Only a pointer to the record is kept, so the record must
 * outlive the object.
 */
#include "transforms/image/lines.h"

#include "simd/array_of.h"

namespace q6::transforms {

// Lengths are counted in floats: a complex line of 8 values has 16.
template <class T>
LineTransform::LineTransform(const FourierRecord<T>& record, Direction direction)
    : record(&record), direction(direction), floatsOfLine(record.length() * int64_t(sizeof(T) / sizeof(float))) {
    onOne = [](const LineTransform& self, const float* src, float* dst, void* buffer) {
        ((const FourierRecord<T>*)self.record)->run(self.direction, (const T*)src, (T*)dst, buffer);
    };
    if (!record.transform.runsSideBySide()) return;
    onFour = [](const LineTransform& self, SideBySide& lines) {
        const auto& record = *(const FourierRecord<T>*)self.record;
        record.transform.runSideBySide(self.direction, lines, record.scaleOf(self.direction));
    };
}
template LineTransform::LineTransform(const FourierRecord<float>&, Direction);
template LineTransform::LineTransform(const FourierRecord<Complex32f>&, Direction);

LineTransform::LineTransform(const DctSpec_32f& record) : record(&record), floatsOfLine(record.length) {
    onOne = [](const LineTransform& self, const float* src, float* dst, void* buffer) {
        ((const DctSpec_32f*)self.record)->run(src, dst, buffer);
    };
    if (!record.transform.runsSideBySide()) return;
    onFour = [](const LineTransform& self, SideBySide& lines) {
        ((const DctSpec_32f*)self.record)->transform.runSideBySide(lines);
    };
}

// Spare lanes repeat the last row, so they raise no exceptions of their own, and write its results once more.
void LineTransform::runOnFourRows(Rows<const float> src, Rows<float> dst, int count, void* memory) const {
    const auto inSquares = [length = floats()](auto step) KRO_INLINE_LAMBDA {
        int64_t x = 0;
        for (; x + 4 <= length; x += 4) step(x, 4);
        // A line of 10 floats takes steps at 0 and 4 of width 4, then one at 8 of width 2.
        if (x < length) step(x, int(length - x));
    };
    const auto from = arrayOf<4>([&](int y) { return src.row(std::min(y, count - 1)); });
    const auto to = arrayOf<4>([&](int y) { return dst.row(std::min(y, count - 1)); });

    SideBySide lines = sideBySideIn(memory);
    inSquares([&, values = lines.values](int64_t x, int width) KRO_INLINE_LAMBDA {
        auto square = arrayOf<4>([&](int y) KRO_INLINE_LAMBDA { return loadFloats(from[y] + x, width); });
        q6::transposeFour(square[0], square[1], square[2], square[3]);
        unrolled<4>([&](int i) KRO_INLINE_LAMBDA {
            // Vectors past the width are dropped, as values has only floats() of them and the
            // second half of the memory begins right behind.
            if (i < width) values[x + i] = square[i];
        });
    });
    run(lines);
    // lines.values is read again because run takes lines by reference and may leave the results in
    // the other half. All rows have been loaded by now, so dst may be src.
    inSquares([&, values = lines.values](int64_t x, int width) KRO_INLINE_LAMBDA {
        auto square = arrayOf<4>([&](int i) KRO_INLINE_LAMBDA { return i < width ? values[x + i] : Four(0.0f); });
        q6::transposeFour(square[0], square[1], square[2], square[3]);
        unrolled<4>([&](int y) KRO_INLINE_LAMBDA { storeFloats(to[y] + x, width, square[y]); });
    });
}

}  // namespace q6::transforms
