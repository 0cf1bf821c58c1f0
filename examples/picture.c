/* The library at work: nine small pictures on one sheet, written as sheet.bmp into the folder named on the command
 * line. Each picture is a function that can be read alone; its src and dst have three bytes a pixel unless it says
 * otherwise. Most take the same steps: ask for sizes, allocate, initialise a record, run. A program with many images
 * keeps record and buffer, and repeats only the last step. */
#include "landscape.h"
#include "sheet.h"

static const Point2D origin = {0, 0}; /* where a call begins that makes the whole destination, not a tile of it */

/* kro/resize_smooth.h: every pixel becomes the mean of the area that it covers. */
static void shrink(Image src, Image dst) {
    int specSize, initSize, bufferSize;
    CHECK(kroiResizeGetSize_8u(src.size, dst.size, InterSuper, 0, &specSize, &initSize));
    ResizeSpec* spec = allocate(specSize);
    CHECK(kroiResizeSuperInit_8u(src.size, dst.size, spec));
    CHECK(kroiResizeGetBufferSize_8u(spec, dst.size, 3, &bufferSize));
    uint8_t* buffer = allocate(bufferSize);
    CHECK(kroiResizeSuper_8u_C3R(src.pixels, src.step, dst.pixels, dst.step, origin, dst.size, spec, buffer));
    free(buffer);
    free(spec);
}

/* kro/warp.h: turns the image about its centre. What is left without a source gets the colour of the paper. */
static void rotate(Image src, Image dst, double degrees) {
    const double around[3] = {paper[0], paper[1], paper[2]};
    double xShift, yShift, coeffs[2][3];
    CHECK(kroiGetRotateShift((src.size.width - 1) / 2.0, (src.size.height - 1) / 2.0, degrees, &xShift, &yShift));
    CHECK(kroiGetRotateTransform(degrees, xShift, yShift, coeffs));

    int specSize, initSize, bufferSize;
    CHECK(kroiWarpAffineGetSize(src.size, dst.size, DataType8u, coeffs, InterLinear, WarpForward, BorderConstant,
                                &specSize, &initSize));
    WarpSpec* spec = allocate(specSize);
    CHECK(kroiWarpAffineLinearInit(src.size, dst.size, DataType8u, coeffs, WarpForward, 3, BorderConstant, around, 0,
                                   spec));
    CHECK(kroiWarpGetBufferSize(spec, dst.size, &bufferSize));
    uint8_t* buffer = allocate(bufferSize);
    CHECK(kroiWarpAffineLinear_8u_C3R(src.pixels, src.step, dst.pixels, dst.step, origin, dst.size, spec, buffer));
    free(buffer);
    free(spec);
}

/* kro/perspective.h: carries the image's corners to four points, clockwise from the top left. */
static void tilt(Image src, Image dst, const double corners[4][2]) {
    const double around[3] = {paper[0], paper[1], paper[2]};
    const Rect2D withBorder = kroiWarpGetRectInfinite();
    double coeffs[3][3];
    CHECK(kroiGetPerspectiveTransform((Rect2D){0, 0, src.size.width, src.size.height}, corners, coeffs));

    int specSize, initSize, bufferSize;
    CHECK(kroiWarpPerspectiveGetSize(src.size, withBorder, dst.size, DataType8u, coeffs, InterLinear, WarpForward,
                                     BorderConstant, &specSize, &initSize));
    WarpSpec* spec = allocate(specSize);
    CHECK(kroiWarpPerspectiveLinearInit(src.size, withBorder, dst.size, DataType8u, coeffs, WarpForward, 3,
                                        BorderConstant, around, 0, spec));
    CHECK(kroiWarpGetBufferSize(spec, dst.size, &bufferSize));
    uint8_t* buffer = allocate(bufferSize);
    CHECK(kroiWarpPerspectiveLinear_8u_C3R(src.pixels, src.step, dst.pixels, dst.step, origin, dst.size, spec, buffer));
    free(buffer);
    free(spec);
}

/* kro/generate.h, kro/compare.h: random numbers choose one pixel in 32, and a mask makes those white. */
static void speckle(Image src, Image dst) {
    static const uint8_t white[3] = {255, 255, 255};
    const Image mask = newImage(src.size, 1);
    uint32_t seed = 1;
    CHECK(kroiSet_8u_C1R(0, mask.pixels, mask.step, mask.size));
    CHECK(kroiAddRandUniform_8u_C1IR(mask.pixels, mask.step, mask.size, 0, 255, &seed));
    CHECK(kroiCompareC_8u_C1R(mask.pixels, mask.step, 256 / 32, mask.pixels, mask.step, mask.size, CmpLess));
    CHECK(kroiCopy_8u_C3R(src.pixels, src.step, dst.pixels, dst.step, dst.size));
    CHECK(kroiSet_8u_C3MR(white, dst.pixels, dst.step, dst.size, mask.pixels, mask.step));
    kroiFree(mask.pixels);
}

/* kro/median.h: the median takes specks away and leaves edges sharp. It needs a buffer, but no record. */
static void denoise(Image src, Image dst) {
    const Size2D mask = {3, 3};
    int bufferSize;
    CHECK(kroiFilterMedianBorderGetBufferSize(dst.size, mask, DataType8u, 3, &bufferSize));
    uint8_t* buffer = allocate(bufferSize);
    CHECK(kroiFilterMedianBorder_8u_C3R(src.pixels, src.step, dst.pixels, dst.step, dst.size, mask, BorderReplicate,
                                        NULL, buffer));
    free(buffer);
}

/* kro/gradients.h: the steeper the strongest channel rises, the darker the line. */
static void drawEdges(Image src, Image dst) {
    static const uint8_t unused[3] = {0, 0, 0}; /* the border's value, which this function always asks for */
    const Image slope = newImage(src.size, sizeof(int16_t)), grey = newImage(src.size, 1);
    int bufferSize;
    CHECK(kroiGradientVectorGetBufferSize(src.size, Mask3x3, DataType8u, 3, &bufferSize));
    uint8_t* buffer = allocate(bufferSize);
    CHECK(kroiGradientVectorSobel_8u16s_C3C1R(src.pixels, src.step, NULL, 0, NULL, 0, slope.pixels, slope.step, NULL, 0,
                                              src.size, Mask3x3, NormL2, BorderReplicate, unused, buffer));
    CHECK(kroiScaleC_16s8u_C1R(slope.pixels, slope.step, grey.pixels, grey.step, grey.size, -0.8, 240, HintFast));
    CHECK(kroiDup_8u_C1C3R(grey.pixels, grey.step, dst.pixels, dst.step, dst.size));
    free(buffer);
    kroiFree(grey.pixels);
    kroiFree(slope.pixels);
}

/* kro/copy.h, kro/convert.h: the green channel, which is near enough to the brightness, as a new image of floats. */
static Image brightnessOf(Image src) {
    const Image green = newImage(src.size, 1), floats = newImage(src.size, sizeof(float));
    CHECK(kroiCopy_8u_C3C1R((const uint8_t*)src.pixels + 1, src.step, green.pixels, green.step, src.size));
    CHECK(kroiConvert_8u32f_C1R(green.pixels, green.step, floats.pixels, floats.step, src.size));
    kroiFree(green.pixels);
    return floats;
}

/* kro/transforms.h: an image of floats becomes its packed spectrum, in place. */
static void transform(Image image) {
    int specSize, initSize, bufferSize;
    CHECK(kroiDFTGetSize_R_32f(image.size, DivBySqrtN, HintNone, &specSize, &initSize, &bufferSize));
    DftSpec2D_R_32f* spec = allocate(specSize);
    uint8_t* initBuffer = allocate(initSize);
    uint8_t* buffer = allocate(bufferSize);
    CHECK(kroiDFTInit_R_32f(image.size, DivBySqrtN, HintNone, spec, initBuffer));
    CHECK(kroiDFTFwd_RToPack_32f_C1IR(image.pixels, image.step, spec, buffer));
    free(buffer);
    free(initBuffer);
    free(spec);
}

/* kro/spectra.h: the logarithm of every frequency's magnitude, with the lowest frequencies in the middle. */
static void drawSpectrum(Image src, Image dst) {
    const Size2D size = src.size, withBorder = {size.width * 3 / 2, size.height * 3 / 2};
    const Image packed = brightnessOf(src), levels = newImage(size, sizeof(float));
    transform(packed);
    int bufferSize;
    CHECK(kroiMagnitudePackGetBufferSize_32f(1, size, &bufferSize));
    uint8_t* buffer = allocate(bufferSize);
    CHECK(kroiMagnitudePack_32f_C1R(packed.pixels, packed.step, levels.pixels, levels.step, size, buffer));
    CHECK(kroiAddC_32f_C1IR(1, levels.pixels, levels.step, size));
    CHECK(kroiLn_32f_C1IR(levels.pixels, levels.step, size));

    /* A spectrum is periodic, so a wrapped border above it and to its left brings frequency 0 to the middle. */
    const Image centred = newImage(withBorder, sizeof(float)), grey = newImage(size, 1);
    CHECK(kroiCopyWrapBorder_32f_C1R(levels.pixels, levels.step, size, centred.pixels, centred.step, withBorder,
                                     size.height / 2, size.width / 2));
    CHECK(kroiScale_32f8u_C1R(centred.pixels, centred.step, grey.pixels, grey.step, size, 0, 5));
    CHECK(kroiDup_8u_C1C3R(grey.pixels, grey.step, dst.pixels, dst.step, size));
    free(buffer);
    kroiFree(grey.pixels);
    kroiFree(centred.pixels);
    kroiFree(levels.pixels);
    kroiFree(packed.pixels);
}

/* kro/convolution.h, kro/statistics.h: scores every place at which the template fits, and returns the best. */
static Rect2D find(Image src, Image wanted) {
    const unsigned method = AlgAuto | ShapeValid | CorrNormCoefficient;
    const Size2D places = {src.size.width - wanted.size.width + 1, src.size.height - wanted.size.height + 1};
    const Image image = brightnessOf(src), tpl = brightnessOf(wanted), scores = newImage(places, sizeof(float));
    int bufferSize;
    CHECK(kroiCrossCorrNormGetBufferSize(image.size, tpl.size, method, &bufferSize));
    uint8_t* buffer = allocate(bufferSize);
    CHECK(kroiCrossCorrNorm_32f_C1R(image.pixels, image.step, image.size, tpl.pixels, tpl.step, tpl.size, scores.pixels,
                                    scores.step, method, buffer));
    Rect2D best = {0, 0, tpl.size.width, tpl.size.height};
    float score;
    CHECK(kroiMaxIndx_32f_C1R(scores.pixels, scores.step, places, &score, &best.x, &best.y));
    free(buffer);
    kroiFree(scores.pixels);
    kroiFree(tpl.pixels);
    kroiFree(image.pixels);
    return best;
}

/* kro/arithmetic.h: dims all of the image but one place. */
static void highlight(Image src, Image dst, Rect2D place) {
    static const uint8_t third[3] = {85, 85, 85}; /* the scale factor 8 divides the products by 2^8 */
    const Image from = region(src, place), to = region(dst, place);
    CHECK(kroiMulC_8u_C3RSfs(src.pixels, src.step, third, dst.pixels, dst.step, dst.size, 8));
    CHECK(kroiCopy_8u_C3R(from.pixels, from.step, to.pixels, to.step, to.size));
}

/* kro/composition.h: lays one image over another, with an alpha that rises from left to right. */
static void compose(Image front, Image back, Image dst) {
    const Size2D size = dst.size;
    const Image alpha = newImage(size, 1), over = newImage(size, 4), under = newImage(size, 4);
    CHECK(kroiImageRamp_8u_C1R(alpha.pixels, alpha.step, size, -128, 512.0f / size.width, RampAxisX));
    CHECK(kroiCopy_8u_C3AC4R(front.pixels, front.step, over.pixels, over.step, size));
    CHECK(kroiCopy_8u_C1C4R(alpha.pixels, alpha.step, (uint8_t*)over.pixels + 3, over.step, size));
    CHECK(kroiCopy_8u_C3AC4R(back.pixels, back.step, under.pixels, under.step, size));
    CHECK(kroiSet_8u_C4CR(255, (uint8_t*)under.pixels + 3, under.step, size));
    CHECK(kroiAlphaComp_8u_AC4IR(over.pixels, over.step, under.pixels, under.step, size, AlphaOver));
    CHECK(kroiCopy_8u_AC4C3R(under.pixels, under.step, dst.pixels, dst.step, size));
    kroiFree(under.pixels);
    kroiFree(over.pixels);
    kroiFree(alpha.pixels);
}

int main(int count, char** arguments) {
    static const double wall[4][2] = {{30, 55}, {300, 2}, {300, 197}, {30, 145}};
    static const Rect2D lighthouse = {253, 36, 44, 72};
    const Image landscape = paintLandscape();
    Sheet sheet = newSheet((Size2D){320, 200});

    /* Every picture is a region of the sheet: it is made where it stands, and serves there as a source of others. */
    const Image small = addPicture(&sheet, "resized");
    shrink(landscape, small);
    rotate(small, addPicture(&sheet, "rotated"), 20);
    tilt(small, addPicture(&sheet, "in perspective"), wall);
    const Image noisy = addPicture(&sheet, "noisy");
    speckle(small, noisy);
    denoise(noisy, addPicture(&sheet, "denoised"));
    highlight(noisy, addPicture(&sheet, "template found"), find(noisy, region(small, lighthouse)));
    const Image edges = addPicture(&sheet, "edges");
    drawEdges(small, edges);
    drawSpectrum(small, addPicture(&sheet, "spectrum"));
    compose(small, edges, addPicture(&sheet, "composed"));

    char path[FILENAME_MAX];
    snprintf(path, sizeof path, "%s/sheet.bmp", count > 1 ? arguments[1] : ".");
    writeBmp(sheet.image, path);
    printf("%s %s wrote %s\n", kroiGetLibVersion()->name, kroiGetLibVersion()->versionText, path);
    kroiFree(sheet.image.pixels);
    kroiFree(landscape.pixels);
    return EXIT_SUCCESS;
}
