// Valid convolutions of one channel are the linear filter with the kernel turned by half a turn.
#include "filters/linear/kernels.h"
#include "filters/linear/linear.h"
#include "frame/rounding.h"
#include "kernels/map_image.h"
#include "transforms/convolution/plan.h"

namespace q6::convolution {
namespace {

// The taps without gaps, the last one first, each as convert() gives it.
template <class To, class T, class Convert> void turn(To* taps, const Operand<T>& kernel, Convert convert) {
    for (int64_t y = kernel.size.height - 1; y >= 0; --y)
        for (int64_t x = kernel.size.width - 1; x >= 0; --x) store(taps++, convert(load(kernel.rows.at(x, y))));
}

// Takes the turned kernel, the filter's record and its buffer from the block. `window` is the first window's top left.
template <class T>
StatusCode filter(const Convolution<T>& call, Rows<const T> window, const Operand<T>& kernel, Rows<T> dst,
                  Cursor block) {
    constexpr bool isFloat = std::is_same_v<T, float>;
    float* const taps = block.take<float>(areaOf(kernel.size));
    auto* const spec = (FilterBorderSpec*)block.take<uint8_t>(call.plan.filterSpecSize);
    turn(taps, kernel, [&](T tap) { return isFloat ? float(tap) : float(tap) * call.scale; });
    q6::kroiFilterBorderInit_32f(taps, narrowed(kernel.size), dataTypeOf<T>, 1, RoundNear, spec);

    const Rows<const T> asFiltered = isFloat ? inWholeElements(window) : window;
    const T* const centre = asFiltered.at((kernel.size.width - 1) / 2, (kernel.size.height - 1) / 2);
    return kroiFilterBorder<T, 1>(centre, int(window.step), dst.first, int(dst.step), narrowed(call.plan.dst),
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
        const Rows<const float> window = {inWholeElements(call.src.rows).row(j), call.src.rows.step};
        filter(call, window, row, part, block);
        mapImage<4, C1>([](auto a, auto b) KRO_INLINE_LAMBDA { return a + b; }, size, call.dst, Rows<const float>(part),
                        Rows<const float>(call.dst));
    }
    return StatusOk;
}

// The buffer is too small for the filter's record, which therefore lies on the stack.
bool convolveBytesByFilter(const Convolution<uint8_t>& call, int divisor) {
    constexpr int mostTaps = 400, recordBytes = 32 * 1024;
    const Size2D size = narrowed(call.kernel.size);
    if (areaOf(call.kernel.size) > mostTaps || specBytes(size, true, 1) > recordBytes) return false;
    int16_t taps[mostTaps];
    alignas(64) uint8_t memory[recordBytes];
    turn(taps, call.kernel, [](uint8_t tap) { return tap; });
    q6::kroiFilterBorderInit_16s(taps, size, divisor, DataType8u, 1, RoundNear, (FilterBorderSpec*)memory);
    const FilterBorderRecord& record = *recordIn<FilterBorderRecord>(memory);

    // Powers of two divide exactly, halves to even, as floats do while they hold the sums. Other quotients are rounded
    // in the caller's mode.
    SumRounding<uint8_t> rounding(record, RoundNear);
    if (!record.shift) rounding.control = currentRounding();
    else if (255 * record.magnitude >= 1 << 24) rounding.rule = SumRule::shifted;
    filterBytes(call.src.rows, call.dst, call.plan.dst, 1, record, rounding);
    return true;
}

}  // namespace q6::convolution
