/*
 * Puts FFT, DFT and DCT records into memory that the caller supplies, and runs transforms from
 * them. The caller asks for the sizes, hands over a block and scratch memory for the
 * initialisation, and then passes the record and a work buffer to the transform calls. A block
 * holds the record and, behind it, the tables. Initialisation clears the record, builds the tables
 * and then writes the tag, which the transform calls compare before they run anything.
 */
#include "transforms/row/records.h"

#include <cstring>

#include "frame/alignment.h"
#include "kernels/row/one_value.h"

namespace q6::transforms {
namespace {

// FFT and DFT records share the type FourierRecord<T>, so the tag is what lets a DFT call refuse
// an FFT record.
template <class T> constexpr RecordTag fftTag = signalOf<T> == Signal::real ? TagFftR : TagFftC;
template <class T> constexpr RecordTag dftTag = signalOf<T> == Signal::real ? TagDftR : TagDftC;
// A DCT is built for one direction, so its tag depends on the direction too.
RecordTag dctTag(Direction direction) { return direction == Direction::forward ? TagDctFwd : TagDctInv; }

// Whatever the block held is no record any more.
template <class Record> Record* clearedRecordIn(void* block) {
    Record* const record = recordIn<Record>(block);
    // The tag then stays zero until the tables are built, and the scale stays zero where the flag
    // asks for no division.
    std::memset((void*)record, 0, sizeof *record);
    return record;
}

// The memory for the tables of a record.
template <class Record> Cursor tablesIn(void* block, const Sizes& sizes) {
    Cursor memory(block, sizes.spec);
    // The record's own room is taken first, so that tables taken from this cursor do not overwrite
    // it.
    memory.take<Record>(1, blockBoundary);
    return memory;
}

StatusCode checkMemory(const Sizes& sizes, const void* scratch) {
    if (sizes.init > 0 && !scratch) return StatusNullPointer;
    return sizes.fit() ? StatusOk : StatusSizeTooLarge;
}

template <class T>
StatusCode complete(FourierRecord<T>& record, RecordTag tag, int length, int flag, const Sizes& sizes, void* block,
                    void* scratch) {
    if (const StatusCode status = checkMemory(sizes, scratch)) return status;
    // One scale serves both directions, and these two say which of them use it. For length 4,
    // DivFwdByN stores 0.25 and marks just the forward transform, while DivBySqrtN marks both.
    record.fwdScaled = isOneOf(flag, DivFwdByN, DivBySqrtN);
    record.invScaled = isOneOf(flag, DivInvByN, DivBySqrtN);
    if (flag != NoDivByAny) record.scale = flag == DivBySqrtN ? float(1 / krosSqrtOne(length)) : 1 / float(length);
    record.workSize = int32_t(sizes.work.value());
    Cursor memory = tablesIn<FourierRecord<T>>(block, sizes);
    record.transform = record.transform.build(memory, length, alignedIn<void>(scratch));
    record.tag = tag;
    return StatusOk;
}

// The tag is compared before workSize is read, because memory with another tag may hold no such
// record. Hence a mismatch is reported ahead of a null row. A null buffer passes where workSize is
// 0.
template <class T>
StatusCode checkCall(const FourierRecord<T>* record, RecordTag tag, const T* src, const T* dst, const void* buffer) {
    if (!record) return StatusNullPointer;
    if (load(&record->tag) != tag) return StatusRecordMismatch;
    return anyNull(src, dst) || (record->workSize > 0 && !buffer) ? StatusNullPointer : StatusOk;
}

template <class T>
StatusCode run(Direction direction, const FourierRecord<T>* record, RecordTag tag, const T* src, T* dst, void* buffer) {
    const StatusCode status = checkCall(record, tag, src, dst, buffer);
    if (status == StatusOk) record->run(direction, src, dst, buffer);
    return status;
}

// The order has to reach the transform itself, so this goes past record->run and looks up the
// scale and aligns the buffer on its own.
StatusCode runInPerm(Direction direction, const FftSpec_R_32f* record, const float* src, float* dst, void* buffer) {
    if (const StatusCode status = checkCall(record, TagFftR, src, dst, buffer)) return status;
    record->transform.run(direction, src, dst, record->scaleOf(direction), alignedIn<float>(buffer), Order::Perm);
    return StatusOk;
}

}  // namespace

template <class T> StatusCode krosFFTGetSize(int order, int flag, int, int* specSize, int* initSize, int* bufferSize) {
    if (!isOrder(order)) return StatusBadOrder;
    if (anyNull(specSize, initSize, bufferSize)) return StatusNullPointer;
    Sizes sizes;
    if (const StatusCode status = fftSizes(signalOf<T>, order, flag, sizes)) return status;
    return sizes.writeTo(specSize, initSize, bufferSize);
}

template <class T>
StatusCode krosFFTInit(FourierRecord<T>** spec, int order, int flag, int hint, void* block, void* scratch) {
    if (!spec) return StatusNullPointer;
    Sizes sizes;
    // The sizes are asked for with NoDivByAny, so a bad flag is caught further down by isNormFlag,
    // when the record has already been cleared.
    if (const StatusCode status = fftSizes(signalOf<T>, order, NoDivByAny, sizes)) return status;
    if (!block) return StatusNullPointer;
    auto* const record = clearedRecordIn<FourierRecord<T>>(block);
    record->extent = order;
    record->hint = hint;
    if (!isNormFlag(flag)) return StatusBadNormFlag;
    // Order 10 gives 1 << 10 = 1024 points. *spec is set only after success, so a failed call
    // leaves the caller's pointer as it was.
    if (const StatusCode status = complete(*record, fftTag<T>, 1 << order, flag, sizes, block, scratch)) return status;
    *spec = record;
    return StatusOk;
}

template <class T> StatusCode krosFFTGetBufSize(const FourierRecord<T>* spec, int* bufferSize) {
    if (anyNull(spec, bufferSize)) return StatusNullPointer;
    if (spec->tag != fftTag<T>) return StatusRecordMismatch;
    return withSlack(spec->workSize).writeTo(bufferSize);
}

template <class T> StatusCode krosFFTFwd(const T* src, T* dst, const FourierRecord<T>* spec, void* buffer) {
    return run(Direction::forward, spec, fftTag<T>, src, dst, buffer);
}
template <class T> StatusCode krosFFTInv(const T* src, T* dst, const FourierRecord<T>* spec, void* buffer) {
    return run(Direction::inverse, spec, fftTag<T>, src, dst, buffer);
}
StatusCode krosFFTFwd_RToPerm(const float* src, float* dst, const FftSpec_R_32f* spec, void* buffer) {
    return runInPerm(Direction::forward, spec, src, dst, buffer);
}
StatusCode krosFFTInv_PermToR(const float* src, float* dst, const FftSpec_R_32f* spec, void* buffer) {
    return runInPerm(Direction::inverse, spec, src, dst, buffer);
}

template <class T> StatusCode krosDFTGetSize(int length, int flag, int, int* specSize, int* initSize, int* bufferSize) {
    if (anyNull(specSize, initSize, bufferSize)) return StatusNullPointer;
    Sizes sizes;
    if (const StatusCode status = dftSizes(signalOf<T>, length, flag, sizes)) return status;
    return sizes.writeTo(specSize, initSize, bufferSize);
}

// A null block or a length below 1 leaves the block untouched, while a failure of dftSizes finds
// the record already cleared. No pointer is handed back: later calls look the record up in the
// same block, which must stay where it is, since tables inside it are reached by pointers.
template <class T> StatusCode krosDFTInit(int length, int flag, int hint, void* block, void* scratch) {
    if (!block) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    auto* const record = clearedRecordIn<FourierRecord<T>>(block);
    record->extent = length;
    record->hint = hint;
    Sizes sizes;
    if (const StatusCode status = dftSizes(signalOf<T>, length, flag, sizes)) return status;
    return complete(*record, dftTag<T>, length, flag, sizes, block, scratch);
}

template <class T> StatusCode krosDFTFwd(const T* src, T* dst, const void* block, void* buffer) {
    return run(Direction::forward, recordIn<FourierRecord<T>>(block), dftTag<T>, src, dst, buffer);
}
template <class T> StatusCode krosDFTInv(const T* src, T* dst, const void* block, void* buffer) {
    return run(Direction::inverse, recordIn<FourierRecord<T>>(block), dftTag<T>, src, dst, buffer);
}

// The templates are defined in this source file, so a new public one needs a line here before
// other files can link to it. Where T cannot be deduced from the parameters, it is named
// explicitly.
#define KRO_FOURIER_OF(T)                                                             \
    template StatusCode krosFFTGetSize<T>(int, int, int, int*, int*, int*);           \
    template StatusCode krosFFTInit(FourierRecord<T>**, int, int, int, void*, void*); \
    template StatusCode krosFFTGetBufSize(const FourierRecord<T>*, int*);             \
    template StatusCode krosFFTFwd(const T*, T*, const FourierRecord<T>*, void*);     \
    template StatusCode krosFFTInv(const T*, T*, const FourierRecord<T>*, void*);     \
    template StatusCode krosDFTGetSize<T>(int, int, int, int*, int*, int*);           \
    template StatusCode krosDFTInit<T>(int, int, int, void*, void*);                  \
    template StatusCode krosDFTFwd(const T*, T*, const void*, void*);                 \
    template StatusCode krosDFTInv(const T*, T*, const void*, void*);
KRO_FOURIER_OF(float)
KRO_FOURIER_OF(Complex32f)

StatusCode krosDCTGetSize(int length, int, int* specSize, int* initSize, int* bufferSize) {
    if (length < 1) return StatusBadSize;
    if (anyNull(specSize, initSize, bufferSize)) return StatusNullPointer;
    Sizes sizes;
    if (const StatusCode status = dctSizes(length, sizes)) return status;
    return sizes.writeTo(specSize, initSize, bufferSize);
}

StatusCode krosDCTInit(Direction direction, DctSpec_32f** spec, int length, int hint, void* block, void* scratch) {
    if (length < 1) return StatusBadSize;
    if (anyNull(spec, block)) return StatusNullPointer;
    // From here on a failure leaves a cleared record with no valid tag, and *spec unchanged.
    DctSpec_32f* const record = clearedRecordIn<DctSpec_32f>(block);
    Sizes sizes;
    if (const StatusCode status = dctSizes(length, sizes)) return status;
    if (const StatusCode status = checkMemory(sizes, scratch)) return status;
    record->length = length;
    record->hint = hint;
    record->workSize = int32_t(sizes.work.value());
    Cursor memory = tablesIn<DctSpec_32f>(block, sizes);
    record->transform = Dct::build(memory, length, direction, alignedIn<void>(scratch));
    record->tag = dctTag(direction);
    *spec = record;
    return StatusOk;
}

StatusCode krosDCT(Direction direction, const float* src, float* dst, const DctSpec_32f* spec, void* buffer) {
    if (anyNull(spec, src, dst)) return StatusNullPointer;
    // The tables serve one direction, so a forward record is refused for the inverse transform.
    // Unlike checkCall, this function reports null rows ahead of a wrong tag.
    if (spec->tag != dctTag(direction)) return StatusRecordMismatch;
    if (spec->workSize > 0 && !buffer) return StatusNullPointer;
    spec->run(src, dst, buffer);
    return StatusOk;
}

}  // namespace q6::transforms
