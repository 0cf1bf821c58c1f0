/* A sheet of 3 x 3 small colour pictures with captions, and its way into a file. */
#ifndef SHEET_H
#define SHEET_H

#include "image.h"

typedef struct Sheet {
    Image image;
    Size2D pictureSize;
    int count;
} Sheet;

extern const uint8_t paper[3];

Sheet newSheet(Size2D pictureSize);

/* Writes a caption of small letters and spaces, and returns the region above it, which the caller fills. */
Image addPicture(Sheet* sheet, const char* caption);

void writeBmp(Image image, const char* path);

#endif
