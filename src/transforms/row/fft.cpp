#include "transforms/row/fft.h"

#include "transforms/row/bit_reversal.h"

namespace q6::transforms {

Fft Fft::build(Cursor& memory, int order, const QuarterWave& wave) {
    return {order, normalOrderTable(memory, order), buildTwiddles(memory, order, wave)};
}

const float* Fft::buildTwiddles(Cursor& memory, int order, const QuarterWave& wave) {
    const Fft plan = {order, nullptr, nullptr};
    float* const table = memory.take<float>(2 * plan.length(), 64);
    float* section = table;
    for (int64_t span = 4; span < plan.length();) {
        const int radix = plan.radixAfter(span);
        section = writeTwiddles(section, radix, span, [&](int j, int64_t k) { return wave.root(j * k, radix * span); });
        span *= radix;
    }
    return table;
}

void Fft::passesInPlace(float* work, int64_t lastSpan) const {
    const float* twiddles = twiddleTable;
    for (int64_t span = 4; span < lastSpan;) {
        const int radix = radixAfter(span);
        if (radix == 4) passInPlace(BinaryRadix<4>(), work, length(), span, twiddles);
        else passInPlace(BinaryRadix<8>(), work, length(), span, twiddles);
        twiddles += twiddleFloats(radix, span);
        span *= radix;
    }
}

void Fft::run(Direction direction, const float* src, float* dst, float scale, float* work) const {
    const Interleaved from = {src};
    const auto to = Scaled{Interleaved{dst}, scale};
    if (direction == Direction::forward) forward(from, to, work);
    else forward(Swapped{from}, Swapped{to}, work);
}

}  // namespace q6::transforms
