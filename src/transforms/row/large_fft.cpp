/*
 * Transforms a row of a large power of two by treating it as a matrix. The points first go to dst
 * in bit-reversed order, then each matrix row is transformed there, and passes down the columns
 * join the rows. Rows that are still too long are split once more in the same way. The columns use
 * up their twiddles in the sequence in which the step table was written, so both loops must visit
 * blocks and passes alike.
 */
#include <span>

#include "transforms/row/bit_reversal.h"
#include "transforms/row/blocks.h"
#include "transforms/row/fft.h"

namespace q6::transforms {
namespace {

constexpr int blockColumns = LargeFft::blockColumns;
constexpr int smallestOrder = Fft::largestOrder + 1;

// 2^order points as rows and columns.
struct Matrix {
    explicit Matrix(int order) : rowOrder(LargeFft::rowOrderOf(order)), height(1 << LargeFft::columnOrderOf(order)) {}
    int rowOrder, height;

    int64_t width() const { return int64_t(1) << rowOrder; }
    int blockLength() const { return height * blockColumns; }
    // The passes over the columns, before a last one of radix 4.
    std::span<const int> firstRadices() const {
        static constexpr int of16[] = {4}, of256[] = {8, 8};
        // With the last pass of 4 these make 4 * 4 = 16 or 8 * 8 * 4 = 256 rows, so another height
        // needs a list of its own.
        return height == 16 ? std::span<const int>(of16) : of256;
    }
};

// For each block of columns the twiddles of its passes. To save memory the last pass has them for half of its
// butterflies only, and for two of their three inputs.
const float* buildStepTable(Cursor& memory, Matrix matrix, const QuarterWave& wave) {
    // For c columns in a block, 16 rows take 6c + 8c = 14c floats and 256 rows 14c + 112c + 128c =
    // 254c, so `height` floats a column are enough.
    float* const table = memory.take<float>(matrix.width() * matrix.height, 64);
    float* section = table;
    for (int64_t column = 0; column < matrix.width(); column += blockColumns) {
        int rows = 1;  // that the passes so far have joined
        const auto twiddleOf = [&](int radix) {
            return [&, radix](int j, int64_t k) {
                // If blocks had 8 columns, k = 19 would lie in row 2 at column + 3. Since the
                // place counts whole rows, the root includes the step between row and column
                // transforms.
                const int64_t place = k / blockColumns * matrix.width() + column + k % blockColumns;
                return wave.root(j * place, radix * rows * matrix.width());
            };
        };
        for (const int radix : matrix.firstRadices()) {
            section = writeTwiddles(section, radix, rows * blockColumns, twiddleOf(radix));
            // The lambdas see `rows` by reference, so it may grow only after the twiddles of this
            // pass are written.
            rows *= radix;
        }
        // The 3 only makes room for two twiddles, j = 1 and 2; the roots are those of radix 4.
        section = writeTwiddles(section, 3, rows * blockColumns / 2, twiddleOf(4));
    }
    return table;
}

// Radix 4 as two steps of radix 2, which need two twiddles only. Those of the second half are those of the first, an
// eighth of a turn further. Returns the end of its twiddles.
const float* lastColumnPass(float* block, int64_t span, const float* twiddles) {
    const Groups values = {block};
    const auto join = [&](int64_t k, Group first, Group second) KRO_INLINE_LAMBDA {
        // The inputs lie in bit-reversed order: input 2 is at k + span and input 1 at k + 2 *
        // span. Input 3 gets its twiddle as second * first.
        const Group v0 = values.read(k), v1 = values.read(k + span) * second;
        const Group v2 = values.read(k + 2 * span), v3 = values.read(k + 3 * span) * second;
        const Group sum = (v2 + v3) * first, difference = (v2 - v3) * first;
        values.write(k, 4, (v0 + v1) + sum);
        values.write(k + span, 4, minusI(v0 - v1, difference));
        values.write(k + 2 * span, 4, (v0 + v1) - sum);
        values.write(k + 3 * span, 4, plusI(v0 - v1, difference));
    };
    for (int64_t k = 0; k < span / 2; k += 4) {
        const auto twiddle = twiddlesAt(twiddles + twiddleFloats(3, k), 4);
        const Group first = twiddle(1), second = twiddle(2);
        join(k, first, second);
        // The second twiddle is the square of the first, so an eighth of a turn for one is a
        // quarter for the other, a product with -i.
        join(k + span / 2, minusI(first, first) * halfRoot, {second.im, opposite(second.re)});
    }
    return twiddles + twiddleFloats(3, span / 2);
}

const float* columnPasses(float* block, Matrix matrix, const float* twiddles) {
    int64_t span = blockColumns;
    for (const int radix : matrix.firstRadices()) {
        if (radix == 4) passInPlace(BinaryRadix<4>(), block, matrix.blockLength(), span, twiddles);
        else passInPlace(BinaryRadix<8, false>(), block, matrix.blockLength(), span, twiddles);
        twiddles += twiddleFloats(radix, span);
        span *= radix;
    }
    return lastColumnPass(block, span, twiddles);
}

template <class Sink>
void transformColumns(const float* points, Matrix matrix, const float* twiddles, Sink to, float* work) {
    for (int64_t column = 0; column < matrix.width(); column += blockColumns) {
        const Rectangle columns = {column, matrix.width(), blockColumns, matrix.height};
        // The whole block is copied out before any of it is written, so `to` may lie over
        // `points`.
        gatherBlock(Groups{points}, columns, work);
        twiddles = columnPasses(work, matrix, twiddles);
        scatterBlock(work, columns, to);
    }
}

// Leaves the rows in Groups, and scaled; for the inverse direction their parts stay swapped.
void transformRows(const LargeFft& fft, Direction direction, float* points, Matrix matrix, float scale, float* work) {
    for (int y = 0; y < matrix.height; ++y) {
        float* const row = points + 2 * y * matrix.width();
        if (matrix.rowOrder > fft.innermostOrder) {
            transformRows(fft, direction, row, Matrix(matrix.rowOrder), scale, work);
            transformColumns(row, Matrix(matrix.rowOrder), fft.stepTable[1], Groups{row}, work);
            continue;
        }
        const Fft ofRow = {matrix.rowOrder, nullptr, fft.twiddleTable};
        // An aligned row is its own work row; any other needs `work` to hold a whole innermost
        // row.
        float* const aligned = uintptr_t(row) % 16 ? work : row;
        ofRow.forwardFromReversed(Directed{direction, row}, Scaled{Groups{row}, scale}, aligned);
    }
}

int innermostOrderOf(int order, int largestRowOrder) {
    const int rowOrder = LargeFft::rowOrderOf(order);
    // The second split is not checked against the limit, since there are step tables for two
    // levels only.
    return rowOrder <= largestRowOrder ? rowOrder : LargeFft::rowOrderOf(rowOrder);
}

}  // namespace

LargeFft LargeFft::build(Cursor& memory, int order, const QuarterWave& wave, int largestRowOrder) {
    const Matrix matrix(order);
    LargeFft fft = {};
    fft.order = order;
    fft.innermostOrder = innermostOrderOf(order, largestRowOrder);
    fft.bitRevTable = order == smallestOrder ? normalOrderTable(memory, order) : tileTable(memory, order);
    fft.twiddleTable = Fft::buildTwiddles(memory, fft.innermostOrder, wave);
    // The same condition as in transformRows, which leaves this table unread when it is null.
    if (matrix.rowOrder > fft.innermostOrder) fft.stepTable[1] = buildStepTable(memory, Matrix(matrix.rowOrder), wave);
    fft.stepTable[0] = buildStepTable(memory, matrix, wave);
    return fft;
}

int64_t LargeFft::workSize(int order) {
    const int64_t row = int64_t(1) << innermostOrderOf(order, Fft::largestOrder);
    const int64_t tiles = order > smallestOrder ? 2 * tileArea : 0;
    // The steps use the buffer one after another, so it needs the largest size, not the sum.
    return std::max({row, int64_t(Matrix(order).blockLength()), tiles}) * int64_t(sizeof(Complex32f));
}

void LargeFft::run(Direction direction, const float* src, float* dst, float scale, float* work) const {
    const int64_t length = int64_t(1) << order;
    // This choice must match the one in build(), as each function reads its own kind of table.
    if (order == smallestOrder) reverseInNormalOrder((const Complex32f*)src, (Complex32f*)dst, length, bitRevTable);
    else reverseByTiles((const Complex32f*)src, (Complex32f*)dst, length, bitRevTable, (Complex32f*)work);

    const Matrix matrix(order);
    transformRows(*this, direction, dst, matrix, scale, work);
    // For the inverse direction, writing through Directed swaps the parts back.
    transformColumns(dst, matrix, stepTable[0], Directed{direction, dst}, work);
}

}  // namespace q6::transforms
