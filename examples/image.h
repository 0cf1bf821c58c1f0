/* The little that a program puts around the library: a type for images, and an end when something fails. */
#ifndef IMAGE_H
#define IMAGE_H

#include <kro/kro.h>
#include <stdio.h>
#include <stdlib.h>

typedef struct Image {
    void* pixels;
    int step; /* bytes from row to row */
    Size2D size;
    int pixelBytes;
} Image;

#define CHECK(call) checkStatus(call, #call)

static inline void checkStatus(StatusCode status, const char* call) {
    if (status >= StatusOk) return; /* warnings are positive */
    fprintf(stderr, "status %d from %s\n", status, call);
    exit(EXIT_FAILURE);
}

static inline void* checkMemory(void* memory) {
    if (memory) return memory;
    fprintf(stderr, "out of memory\n");
    exit(EXIT_FAILURE);
}

/* A record or a work buffer, for free. A query may answer 0, and malloc(0) may answer null. */
static inline void* allocate(int bytes) { return checkMemory(malloc(bytes > 0 ? bytes : 1)); }

/* An image whose pixels hold anything, for kroiFree. */
static inline Image newImage(Size2D size, int pixelBytes) {
    Image image = {NULL, 0, size, pixelBytes};
    image.pixels = checkMemory(kroiMalloc_8u_C1(size.width * pixelBytes, size.height, &image.step));
    return image;
}

/* A region of an image is an image too: another first pixel and another size, with the same step. */
static inline Image region(Image image, Rect2D place) {
    uint8_t* first = (uint8_t*)image.pixels + place.y * image.step + place.x * image.pixelBytes;
    return (Image){first, image.step, {place.width, place.height}, image.pixelBytes};
}

/* Colours are three bytes: blue, green, red. */
static inline void fill(Image image, const uint8_t colour[3]) {
    CHECK(kroiSet_8u_C3R(colour, image.pixels, image.step, image.size));
}

#endif
