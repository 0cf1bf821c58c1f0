// Configurations checked, records built, and the size queries.
#include "features/hog/record.h"

#include "features/hog/votes.h"
#include "frame/export.h"
#include "frame/rounding.h"
#include "kernels/row/one_value.h"

namespace q6::hog {
namespace {

StatusCode check(const HogConfig& config) {
    constexpr int largestCell = 16;
    if (config.cellSize < 2 || config.cellSize > largestCell) return StatusUnsupportedMode;
    if (config.blockSize != 2 * config.cellSize) return StatusUnsupportedMode;
    if (config.blockStride < 1 || config.blockStride % config.cellSize) return StatusUnsupportedMode;
    if (config.binCount < 2 || config.binCount > mostBins) return StatusUnsupportedMode;
    if (config.sigma <= 0 || config.clipThreshold <= 0) return StatusUnsupportedMode;
    const Size2D window = config.windowSize;
    if (anyBelow(config.blockSize, window.width, window.height)) return StatusBadSize;
    const Size2DL covered = trimmed(window, config);
    return covered.width == window.width && covered.height == window.height ? StatusOk : StatusBadSize;
}

// What a pixel gives to the upper left cell: a tent around that cell's centre times a bell around the block's.
float firstCellWeight(int x, int y, const HogConfig& config) {
    const int tentEnd = config.blockSize - config.cellSize / 2;
    if (x >= tentEnd || y >= tentEnd) return 0;
    const auto tent = [&](int i) {
        return 1 - __builtin_fabsf((float(i) + 0.5f) / float(config.cellSize) - 0.5f);
    };
    const float dx = float(x - config.blockSize / 2) + 0.5f, dy = float(y - config.blockSize / 2) + 0.5f;
    const float steepness = 1 / (config.sigma * config.sigma * 2);
    const float exponent = opaque(-(dy * dy + dx * dx)) * steepness;
    return tent(y) * tent(x) * krosExpOneF(exponent);
}

// The other cells see the block mirrored.
void writeBlockWeights(CellWeights* weights, const HogConfig& config) {
    const int side = config.blockSize, last = side - 1;
    const auto cellsAt = [&](int x, int y) {
        return (float*)(weights + y * side + x);
    };
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const float weight = firstCellWeight(x, y, config);
            store(cellsAt(x, y), weight);
            store(cellsAt(x, last - y) + 1, weight);
            store(cellsAt(last - x, y) + 2, weight);
            store(cellsAt(last - x, last - y) + 3, weight);
        }
}

StatusCode getSize(const HogConfig* given, int* specSize) {
    if (anyNull(specSize, given)) return StatusNullPointer;
    const HogConfig config = load(given);
    if (const StatusCode status = check(config)) return status;
    constexpr int unused = 16;
    return (areaOf({config.blockSize, config.blockSize}) * sizeof(CellWeights) + sizeof(HogRecord) + unused)
        .writeTo(specSize);
}

StatusCode init(const HogConfig* given, HogSpec* spec) {
    if (anyNull(given, spec)) return StatusNullPointer;
    const HogConfig config = load(given);
    if (const StatusCode status = check(config)) return status;
    const int32_t length = int32_t(std::min<int64_t>(descriptorLength(config).value(), INT32_MAX));
    Cursor block(spec);
    store(block.take<HogRecord>(1), {TagNone, config, 2, 2, cellsPerBlock * config.binCount, length});
    writeBlockWeights(block.take<CellWeights>(config.blockSize * config.blockSize), config);
    store((RecordTag*)spec, TagHog);
    return StatusOk;
}

StatusCode getBufferSize(const HogSpec* spec, Size2D roiSize, int* bufferSize) {
    if (anyNull(spec, bufferSize)) return StatusNullPointer;
    if (!isHogRecord(spec)) return StatusRecordMismatch;
    if (!holdsWindow(roiSize, configOf(spec))) return StatusBadSize;
    return (areaOf(wide(roiSize)) * sizeof(Vote)).writeTo(bufferSize);
}

StatusCode getDescriptorSize(const HogSpec* spec, int* descriptorSize) {
    if (anyNull(spec, descriptorSize)) return StatusNullPointer;
    if (!isHogRecord(spec)) return StatusRecordMismatch;
    return (descriptorLength(configOf(spec)) * sizeof(float)).writeTo(descriptorSize);
}

}  // namespace
}  // namespace q6::hog

KRO_EXPORT(kroiHOGGetSize, q6::hog::getSize)
KRO_EXPORT(kroiHOGInit, q6::hog::init)
KRO_EXPORT(kroiHOGGetBufferSize, q6::hog::getBufferSize)
KRO_EXPORT(kroiHOGGetDescriptorSize, q6::hog::getDescriptorSize)
