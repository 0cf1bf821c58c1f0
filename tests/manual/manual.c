// Runs the examples that stand in the headers' comments, as C. Each of their calls must answer StatusOk.
#include <kro/kro.h>
#include <stdio.h>
#include <stdlib.h>

// What the examples take as given. An image has room for any type and layout, and for a volume.
enum { rowBytes = 4096, rows = 256, imageBytes = rowBytes * rows, tallestPlane = 32, mostBlocks = 256 };
static const Size2D srcSize = {160, 144}, roiSize = {160, 144}, dstSize = {100, 80}, tplSize = {16, 12};
static const Size3D roiVolume = {40, 30, 6};
static const int srcStep = rowBytes, dstStep = rowBytes, tplStep = rowBytes, magStep = rowBytes, angleStep = rowBytes;
static const int srcDstStep = rowBytes, step = rowBytes, rowStep = rowBytes, planeStep = tallestPlane * rowBytes;
static void *pSrc, *pDst, *pSrcDst, *pTpl, *pMag, *pAngle, *pSrcY, *pSrcUV, *pDstY, *pDstUV;
static void *pApprox, *pDetailH, *pDetailV, *pDetailD;

static int checked, failed;

static void expectOk(StatusCode status, const char* called) {
    ++checked;
    if (status == StatusOk) return;
    printf("%s answers %d\n", called, status);
    ++failed;
}

// The examples free nothing. What they allocate stays within reach here, so that it does not count as lost.
static void* kept(void* block) {
    static void* volatile blocks[mostBlocks];
    static int count;
    if (count == mostBlocks) abort();
    blocks[count++] = block;
    return (void*)blocks[count - 1];
}
#define malloc(bytes) kept(malloc(bytes))
#define kroiMalloc_32f_C1(...) kept(kroiMalloc_32f_C1(__VA_ARGS__))

#include "examples.inc"

// Read as bytes or as floats, these pixels are tame and not all alike.
static void* newImage(void) {
    float* const pixels = malloc(imageBytes);
    for (int i = 0; i < imageBytes / (int)sizeof(float); ++i) pixels[i] = 1 + (float)(i * 37 % 101) / 7;
    return pixels;
}

int main(void) {
    void** const images[] = {&pSrc,   &pDst,  &pSrcDst, &pTpl,    &pMag,     &pAngle,   &pSrcY,
                             &pSrcUV, &pDstY, &pDstUV,  &pApprox, &pDetailH, &pDetailV, &pDetailD};
    for (size_t i = 0; i < sizeof images / sizeof *images; ++i) *images[i] = newImage();
    runExamples();
    printf("%d calls, %d failed\n", checked, failed);
    return checked > 0 && failed == 0 ? EXIT_SUCCESS : EXIT_FAILURE;
}
