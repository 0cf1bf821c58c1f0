// The last few rows of something that is made from the top down: each new row takes the place of the oldest.
//
//     RowRing<float> ring(buffer.take<float>(mask.height * pitch), mask.height, pitch);
//     filterAlong(src.row(y), ring.turn());
//     mixDown(ring[0], ring[1], ring[2]);     // from the oldest row to the newest
//
// Resizing, which skips rows and may ask for them in any order, looks them up by their numbers instead.
#pragma once

#include <cstdint>

namespace q6 {

template <class T> class RowRing {
public:
    // Rows lie `pitch` elements apart. The first turns hand them out in the order of their addresses.
    RowRing(T* memory, int64_t rows, int64_t pitch) : memory(memory), pitch(pitch), length(rows * pitch) {}

    // The oldest row becomes the newest. It still holds what it held, until the caller fills it.
    T* turn() {
        T* const row = oldest();
        start = placeOf(1);
        return row;
    }
    void turnBack() { start = placeOf(length / pitch - 1); }

    T* oldest() const { return memory + start; }
    T* operator[](int64_t k) const { return memory + placeOf(k); }  // k rows after the oldest

private:
    int64_t placeOf(int64_t k) const {
        const int64_t place = start + k * pitch;
        return place < length ? place : place - length;
    }

    T* memory;
    int64_t pitch, length;
    int64_t start = 0;  // of the oldest row
};

}  // namespace q6
