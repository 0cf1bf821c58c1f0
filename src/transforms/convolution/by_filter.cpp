// Valid convolutions of one channel are the linear filter with the kernel turned by half a turn.
#include "filters/linear/kernels.h"
#include "filters/linear/linear.h"
#include "frame/steps.h"
#include "kernels/map_image.h"
#include "transforms/convolution/plan.h"

namespace q6::convolution {
namespace {

// The taps as floats without gaps, the last one first. Integers are scaled.
template <class T> void turn(float* taps, const Operand<T>& kernel, [[maybe_unused]] float scale) {
    for (int64_t y = kernel.size.height - 1; y >= 0; --y)
        for (int64_t x = kernel.size.width - 1; x >= 0; --x) {
            const float tap = load(kernel.rows.at(x, y));
            store(taps++, std::is_integral_v<T> ? tap * scale : tap);
        }
}

// Takes the turned kernel, the filter's record and its buffer from the block. `window` is the first window's top left.
template <class T>
StatusCode filter(const Convolution<T>& call, Rows<const T> window, const Operand<T>& kernel, Rows<T> dst,
                  Cursor block) {
    constexpr bool isFloat = std::is_same_v<T, float>;
    float* const taps = block.take<float>(areaOf(kernel.size));
    auto* const spec = (FilterBorderSpec*)block.take<uint8_t>(call.plan.filterSpecSize);
    turn(taps, kernel, call.scale);
    q6::kroiFilterBorderInit_32f(taps, asSize2D(kernel.size), dataTypeOf<T>, 1, RoundNear, spec);

    const Rows<const T> asFiltered = isFloat ? withStepTowardZero(window) : window;
    const T* const centre = asFiltered.at((kernel.size.width - 1) / 2, (kernel.size.height - 1) / 2);
    return kroiFilterBorder<T, 1>(centre, int(window.step), dst.first, int(dst.step), asSize2D(call.plan.dst),
                                  BorderInMem, nullptr, spec, block.take<uint8_t>(0));
}

}  // namespace

template <class T> StatusCode convolveByFilter(const Convolution<T>& call) {
    return filter(call, call.src.rows, call.kernel, call.dst, Cursor(call.buffer, call.plan.bufferSize));
}
template StatusCode convolveByFilter(const Convolution<int16_t>&);
template StatusCode convolveByFilter(const Convolution<float>&);

StatusCode convolveRowsByFilter(const Convolution<float>& call) {
    const Size2DL size = call.plan.dst, kernel = call.kernel.size;
    const int64_t step = roundedUp(4 * size.width, 64);
    Cursor block(call.buffer, call.plan.bufferSize);
    const Rows<float> part = rowsOf<float>(block.take<uint8_t>(step * size.height), step);
    for (int64_t y = 0; y < size.height; ++y) clear(call.dst.row(y), size.width);
    for (int64_t j = 0; j < kernel.height; ++j) {
        const Operand<float> row = {call.kernel.rows.from(0, kernel.height - 1 - j), {kernel.width, 1}};
        const Rows<const float> window = {withStepTowardZero(call.src.rows).row(j), call.src.rows.step};
        filter(call, window, row, part, block);
        mapImage<4, C1>([](auto a, auto b) KRO_INLINE_LAMBDA { return a + b; }, size, call.dst, Rows<const float>(part),
                        Rows<const float>(call.dst));
    }
    return StatusOk;
}

// The buffer has 16 bytes for each tap: 2 for the tap itself, and at most 32 / 3 for a table of pairs.
void convolveBytesByFilter(const Convolution<uint8_t>& call, int divisor) {
    Cursor block(call.buffer, call.plan.bufferSize);
    int16_t* const taps = block.take<int16_t>(areaOf(call.kernel.size), alignof(int16_t));
    // The filter wants the turned kernel in reverse order, which is the kernel as it lies.
    for (int64_t y = 0; y < call.kernel.size.height; ++y)
        std::copy_n(call.kernel.rows.row(y), call.kernel.size.width, taps + y * call.kernel.size.width);
    IntegerKernel kernel(taps, asSize2D(call.kernel.size), divisor);
    if (!kernel.layShortcut(block)) kernel.layRows(block);
    filterBytes(call.src.rows, call.dst, call.plan.dst, 1, kernel, fastRoundingOf(kernel));
}

}  // namespace q6::convolution
