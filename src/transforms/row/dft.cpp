#include "transforms/row/dft.h"

namespace q6::transforms {

Method methodFor(int length) {
    if (length <= SmallDft::longest || length == 32) return Method::small;
    if (isPowerOfTwo(length)) return length <= 1 << Fft::largestOrder ? Method::fft : Method::largeFft;
    if (hasSmallFactors(length)) return Method::plan;
    return length <= DirectDft::longest ? Method::direct : Method::chirp;
}

ComplexDft ComplexDft::build(Cursor& memory, int length, void* scratch) {
    switch (methodFor(length)) {
    case Method::small: return {length, SmallDft{length}};
    case Method::plan: return {length, Plan::build(memory, length)};
    case Method::direct: return {length, DirectDft::build(memory, length)};
    case Method::chirp: return {length, ChirpDft::build(memory, length, scratch)};
    default: const int order = orderOf(length); return buildPowerOfTwo(memory, order, QuarterWave(order, scratch));
    }
}

ComplexDft ComplexDft::buildPowerOfTwo(Cursor& memory, int order, const QuarterWave& wave) {
    const int length = 1 << order;
    switch (methodFor(length)) {
    case Method::small: return {length, SmallDft{length}};
    case Method::fft: return {length, Fft::build(memory, order, wave)};
    default: return {length, LargeFft::build(memory, order, wave)};
    }
}

int64_t ComplexDft::spareFrom() const {
    if (const LargeFft* const large = std::get_if<LargeFft>(&way))
        return LargeFft::workSize(large->order) / int64_t(sizeof(float));
    return hasWorkRow() ? 2 * int64_t(length) : 0;
}

void ComplexDft::run(Direction direction, const float* src, float* dst, float scale, float* work) const {
    std::visit([&](const auto& transform) { transform.run(direction, src, dst, scale, work); }, way);
}

bool ComplexDft::runsSideBySide() const {
    if (const Plan* const plan = std::get_if<Plan>(&way)) return plan->runsSideBySide();
    return length < SmallDft::longest || method() == Method::direct;
}

void ComplexDft::runSideBySide(Direction direction, SideBySide& rows, float scale) const {
    if (const Plan* const plan = std::get_if<Plan>(&way)) plan->runSideBySide(direction, rows);
    else if (const DirectDft* const direct = std::get_if<DirectDft>(&way)) direct->runSideBySide(direction, rows);
    else std::get_if<SmallDft>(&way)->runSideBySide(direction, rows);
    rows.multiply(2 * int64_t(length), scale);
}

}  // namespace q6::transforms
