// Size queries and initialisers of the Fourier transforms of images. A record is a header and the records of its lines.
#include <kro/transforms.h>

#include <cstring>

#include "frame/export.h"
#include "transforms/image/fourier.h"

namespace q6::transforms {
namespace {

// The lines of an FFT image, whose extents are orders: lengthOf(3) is 8. Like AnyLengths, it gives
// measure and initialise what they need from a Family: tags, header size, size query, length and
// line initialiser.
struct PowersOfTwo {
    static constexpr RecordTag realTag = TagFft2DR, complexTag = TagFft2DC;
    static constexpr int headerBytes = 128;
    static constexpr auto sizesOf = fftSizes;
    static int64_t lengthOf(int order) { return int64_t(1) << order; }

    // Passing &place hands over the address of the parameter, so a pointer written through it ends
    // here; initialise stores its own copy of the place in the header.
    template <class T> static void initLine(int order, int flag, int hint, FourierRecord<T>* place, void* scratch) {
        krosFFTInit(&place, order, flag, hint, place, scratch);
    }
};

// The lines of a DFT image, whose extents are the lengths themselves, so lengthOf changes only the
// type.
struct AnyLengths {
    static constexpr RecordTag realTag = TagDft2DR, complexTag = TagDft2DC;
    static constexpr int headerBytes = 64;
    static constexpr auto sizesOf = dftSizes;
    static int64_t lengthOf(int length) { return length; }

    template <class T> static void initLine(int length, int flag, int hint, FourierRecord<T>* place, void* scratch) {
        krosDFTInit<T>(length, flag, hint, place, scratch);
    }
};

// Calls visit(the header's pointer, extent, bytes) for the lines of an image in the order of their records, until one
// fails. The pointer is null where the record before serves. The bytes, for each value of the line, are those of the
// vectors that are gathered: four real ones, or eight complex columns.
template <class T, class Visit> StatusCode forEachLine(FourierRecord2D& record, Visit visit) {
    // Per value of a line, four real vectors take 4 * 4 = 16 bytes and eight complex columns 8 * 8
    // = 64.
    constexpr int ofReal = 4 * sizeof(float), ofComplex = 8 * sizeof(Complex32f);
    const bool isSquare = record.extentX == record.extentY;
    // A real image needs both kinds for its columns: in RCPack2D one or two columns are spectra of
    // real columns, and the others come in complex pairs.
    if constexpr (signalOf<T> == Signal::real) {
        if (const StatusCode status = visit(&record.rowSpecR, record.extentX, ofReal)) return status;
        // A square image still visits its columns, with a null pointer: the record is shared, but
        // the memory for gathered columns must be counted.
        if (const StatusCode status = visit(isSquare ? nullptr : &record.colSpecR, record.extentY, ofReal))
            return status;
        return visit(&record.colSpecC, record.extentY, ofComplex);
    } else {
        // Complex rows are transformed where they lie, so nothing is added for gathering; the
        // columns below add their 64 bytes per value even when they share this record.
        if (const StatusCode status = visit(&record.rowSpecC, record.extentX, 0)) return status;
        return visit(isSquare ? nullptr : &record.colSpecC, record.extentY, ofComplex);
    }
}

// Reads only the extents of the record, which must be set before. On failure sizes stays as it
// was.
template <class Family, class T> StatusCode measure(FourierRecord2D& record, int flag, bool hasScratch, Sizes& sizes) {
    Sizes sums = {Family::headerBytes};
    const auto add = [&]<class Value>(const FourierRecord<Value>** own, int extent, int gathered) {
        Sizes line;
        if (const StatusCode status = Family::sizesOf(signalOf<Value>, extent, flag, line)) return status;
        // Scratch memory is asked for only if some line needs it; otherwise a null pointer passes.
        if (line.init > 0 && !hasScratch) return StatusNullPointer;
        if (own) {
            sums.spec += inBlocks(line.spec);
            sums.init += inBlocks(line.init);
        }
        // The largest need counts, not the sum, because the lines share one buffer in turn. A real
        // line of order 3 needs its own buffer plus 8 * 16 = 128 bytes.
        sums.work = larger(sums.work, line.buffer + ByteCount(Family::lengthOf(extent)) * gathered);
        return StatusOk;
    };
    if (const StatusCode status = forEachLine<T>(record, add)) return status;
    // The first three sizes, with slack, are for the caller to allocate; the last is the bare
    // need, which initialise keeps in the header.
    sizes = {withSlack(sums.spec), withSlack(sums.init), withSlack(inBlocks(sums.work)), sums.work};
    return StatusOk;
}

// Measures with a temporary record, since no block exists yet. Scratch is taken as present, so
// that a line that needs it is counted instead of refused.
template <class Family, class T>
StatusCode query(int extentX, int extentY, int flag, int* specSize, int* initSize, int* bufferSize) {
    FourierRecord2D record = {};
    record.extentX = extentX;
    record.extentY = extentY;
    Sizes sizes;
    if (const StatusCode status = measure<Family, T>(record, flag, true, sizes)) return status;
    return sizes.writeTo(specSize, initSize, bufferSize);
}

template <class Family, class T>
StatusCode initialise(int extentX, int extentY, int flag, int hint, void* block, uint8_t* scratch) {
    FourierRecord2D& record = *recordIn<FourierRecord2D>(block);
    // Clears the whole reserved header, which also leaves the column pointers null.
    // complexColumns() and realColumns() rely on that to fall back on the rows of a square image.
    std::memset(&record, 0, Family::headerBytes);
    record.extentX = extentX;
    record.extentY = extentY;
    record.hint = hint;
    Sizes sizes;
    if (const StatusCode status = measure<Family, T>(record, flag, scratch != nullptr, sizes)) return status;
    // This must come before the first write behind the header and before the work size is narrowed
    // to 32 bits.
    if (!sizes.fit()) return StatusSizeTooLarge;

    Cursor memory(block, sizes.spec);
    // The header is taken first, as measure counted it first, so the records of the lines begin
    // behind it.
    memory.take<uint8_t>(Family::headerBytes, blockBoundary);
    // The same walk as in measure, so the places match the sizes summed there. The visitor returns
    // StatusOk on every path, which is why the result is not looked at.
    forEachLine<T>(record, [&]<class Value>(const FourierRecord<Value>** own, int extent, int) {
        if (!own) return StatusOk;
        Sizes line;
        Family::sizesOf(signalOf<Value>, extent, flag, line);
        // Each record starts on a block boundary, which is why measure rounds each line's size
        // with inBlocks.
        auto* const place = (FourierRecord<Value>*)memory.take<uint8_t>(line.spec, blockBoundary);
        Family::initLine(extent, flag, hint, place, scratch);
        *own = place;
        return StatusOk;
    });
    record.workSize = int32_t(sizes.work.value());
    // The tag is written last. If a check above fails, the block keeps the zero from the memset
    // here, and checkTransform compares this field before a transform runs.
    record.tag = signalOf<T> == Signal::real ? Family::realTag : Family::complexTag;
    return StatusOk;
}

// Callers may pass any number as a hint.
int numberOf(const HintAlgorithm& hint) { return load((const int32_t*)&hint); }

// The exported initialisers know their blocks by a type.
template <class T, class Spec>
StatusCode initFft(int orderX, int orderY, int flag, HintAlgorithm hint, Spec* spec, uint8_t* scratch) {
    return kroiFFTInit<T>(orderX, orderY, flag, numberOf(hint), spec, scratch);
}
template <class T, class Spec>
StatusCode initDft(Size2D size, int flag, HintAlgorithm hint, Spec* spec, uint8_t* scratch) {
    return kroiDFTInit<T>(size, flag, numberOf(hint), spec, scratch);
}

}  // namespace

template <class T>
StatusCode kroiFFTGetSize(int orderX, int orderY, int flag, HintAlgorithm, int* specSize, int* initSize,
                          int* bufferSize) {
    if (anyNull(specSize, initSize, bufferSize)) return StatusNullPointer;
    return query<PowersOfTwo, T>(orderX, orderY, flag, specSize, initSize, bufferSize);
}

template <class T> StatusCode kroiFFTInit(int orderX, int orderY, int flag, int hint, void* block, uint8_t* scratch) {
    // Orders are checked before the block, so a bad order with a null block gives StatusBadOrder.
    // kroiDFTInit looks at the block first.
    if (!isOrder(orderX) || !isOrder(orderY)) return StatusBadOrder;
    if (!block) return StatusNullPointer;
    return initialise<PowersOfTwo, T>(orderX, orderY, flag, hint, block, scratch);
}

template <class T>
StatusCode kroiDFTGetSize(Size2D size, int flag, HintAlgorithm, int* specSize, int* initSize, int* bufferSize) {
    if (anyNull(specSize, initSize, bufferSize)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    return query<AnyLengths, T>(size.width, size.height, flag, specSize, initSize, bufferSize);
}

template <class T> StatusCode kroiDFTInit(Size2D size, int flag, int hint, void* block, uint8_t* scratch) {
    if (!block) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    return initialise<AnyLengths, T>(size.width, size.height, flag, hint, block, scratch);
}

// The header only declares these templates, so other sources can link only to the types
// instantiated here. A further T needs a line below.
#define KRO_FOURIER_OF(T)                                                                  \
    template StatusCode kroiFFTGetSize<T>(int, int, int, HintAlgorithm, int*, int*, int*); \
    template StatusCode kroiFFTInit<T>(int, int, int, int, void*, uint8_t*);               \
    template StatusCode kroiDFTGetSize<T>(Size2D, int, HintAlgorithm, int*, int*, int*);   \
    template StatusCode kroiDFTInit<T>(Size2D, int, int, void*, uint8_t*);
KRO_FOURIER_OF(float)
KRO_FOURIER_OF(Complex32f)

}  // namespace q6::transforms

using namespace q6::transforms;

// The size queries are exported as they are, the initialisers through initFft and initDft, which
// turn a typed block and hint into the plain ones used inside.
KRO_EXPORT(kroiFFTGetSize_R_32f, kroiFFTGetSize<float>)
KRO_EXPORT(kroiFFTGetSize_C_32fc, kroiFFTGetSize<Complex32f>)
KRO_EXPORT(kroiFFTInit_R_32f, initFft<float>)
KRO_EXPORT(kroiFFTInit_C_32fc, initFft<Complex32f>)
KRO_EXPORT(kroiDFTGetSize_R_32f, kroiDFTGetSize<float>)
KRO_EXPORT(kroiDFTGetSize_C_32fc, kroiDFTGetSize<Complex32f>)
KRO_EXPORT(kroiDFTInit_R_32f, initDft<float>)
KRO_EXPORT(kroiDFTInit_C_32fc, initDft<Complex32f>)
