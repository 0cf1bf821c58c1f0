/* Something to work on: the library reads no files, so the example paints its picture. */
#ifndef LANDSCAPE_H
#define LANDSCAPE_H

#include "image.h"

/* A new image of 640 x 400 colours: a lighthouse by a lake, at sunset. */
Image paintLandscape(void);

#endif
