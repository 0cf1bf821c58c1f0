/*
 * Picks a way to transform a real row of a given length and passes later calls on to it.
 * RealDft::build makes the choice once and keeps it in the variant `way`, and the other methods
 * branch on what that holds. Two helpers move the middle frequency between its places in the two
 * orders.
 */
#include "transforms/row/real.h"

#include <cstring>

namespace q6::transforms {

// For n = 8, floats 2 to 7 move to 1 to 6, and float 1 goes to place 7. It is loaded first because
// the move overwrites it.
void packFromPerm(float* spectrum, int64_t length) {
    const float middle = load(spectrum + 1);
    std::memmove(spectrum + 1, spectrum + 2, size_t(length - 2) * sizeof(float));
    store(spectrum + length - 1, middle);
}

void permFromPack(float* spectrum, int64_t length) {
    const float middle = load(spectrum + length - 1);
    std::memmove(spectrum + 2, spectrum + 1, size_t(length - 2) * sizeof(float));
    store(spectrum + 1, middle);
}

RealDft RealDft::build(Cursor& memory, int length, void* scratch) {
    if (length <= SmallDft::longest) return {length, SmallRealDft{length}};
    // Even lengths leave here, so a ChirpDft or a RealPlan has an odd length. Without a middle
    // frequency Pack and Perm are the same, and run need not pass them the order.
    if (length % 2 == 0) return {length, HalvedDft::build(memory, length, scratch)};
    if (methodFor(length) == Method::chirp) return {length, ChirpDft::build(memory, length, scratch)};
    return {length, RealPlan::build(memory, length)};
}

int64_t RealDft::spareFrom() const {
    if (const auto* const halved = std::get_if<HalvedDft>(&way)) return halved->complex.spareFrom();
    if (std::holds_alternative<ChirpDft>(way)) return 2 * int64_t(length);
    return std::holds_alternative<RealPlan>(way) ? length : 0;
}

void RealDft::run(Direction direction, const float* src, float* dst, float scale, float* work, Order order) const {
    if (const auto* const halved = std::get_if<HalvedDft>(&way)) halved->run(direction, src, dst, scale, work, order);
    else if (const auto* const plan = std::get_if<RealPlan>(&way)) plan->run(direction, src, dst, scale, work);
    else if (const auto* const chirp = std::get_if<ChirpDft>(&way)) chirp->runOnReal(direction, src, dst, scale, work);
    else SmallRealDft{length}.run(direction, src, dst, scale, order);
}

bool RealDft::runsSideBySide() const {
    if (const auto* const halved = std::get_if<HalvedDft>(&way)) return halved->complex.runsSideBySide();
    return !std::holds_alternative<ChirpDft>(way);
}

// There is no branch for a ChirpDft, so runsSideBySide has to be asked first.
void RealDft::runSideBySide(Direction direction, SideBySide& rows, float scale) const {
    if (const auto* const halved = std::get_if<HalvedDft>(&way)) halved->runSideBySide(direction, rows, scale);
    else if (const auto* const plan = std::get_if<RealPlan>(&way)) plan->runSideBySide(direction, rows, scale);
    else SmallRealDft{length}.runSideBySide(direction, rows, scale);
}

}  // namespace q6::transforms
