/* Paints a landscape with the library, finds its outlines, and writes both as BMP images into the folder named on the
 * command line. */
#include <kro/kro.h>
#include <stdio.h>
#include <stdlib.h>

enum { width = 640, height = 400, horizon = 250, frame = 12 };

typedef struct Image {
    uint8_t* pixels;
    int step;
    Size2D size;
} Image;

static void check(int status) { /* warnings are positive */
    if (status < StatusOk) {
        fprintf(stderr, "status %d\n", status);
        exit(1);
    }
}

static Image colours(int w, int h) {
    Image image = {NULL, 0, {w, h}};
    image.pixels = kroiMalloc_8u_C3(w, h, &image.step);
    check(image.pixels ? StatusOk : StatusBadSize);
    return image;
}

static uint8_t* at(Image image, int x, int y) { return image.pixels + y * image.step + x * 3; }

/* Softens one or three channels in place. */
static void blur(uint8_t* pixels, int step, Size2D size, int channels, Size2D mask) {
    int bytes;
    check(kroiFilterBoxBorderGetBufferSize(size, mask, DataType8u, channels, &bytes));
    uint8_t* buffer = malloc(bytes);
    if (channels == 1)
        check(kroiFilterBoxBorder_8u_C1R(pixels, step, pixels, step, size, mask, BorderReplicate, NULL, buffer));
    else check(kroiFilterBoxBorder_8u_C3R(pixels, step, pixels, step, size, mask, BorderReplicate, NULL, buffer));
    free(buffer);
}

/* Fills a round shape: some rectangles, softened and cut at half their height. */
static void fillShape(Image image, const Rect2D* parts, int count, Size2D softness, const uint8_t colour[3]) {
    const Size2D all = image.size;
    int step;
    uint8_t* mask = kroiMalloc_8u_C1(all.width, all.height, &step);
    check(kroiSet_8u_C1R(0, mask, step, all));
    for (int i = 0; i < count; ++i) {
        const Size2D size = {parts[i].width, parts[i].height};
        check(kroiSet_8u_C1R(255, mask + parts[i].y * step + parts[i].x, step, size));
    }
    for (int i = 0; i < 3; ++i) blur(mask, step, all, 1, softness);
    check(kroiCompareC_8u_C1R(mask, step, 110, mask, step, all, CmpGreater));
    check(kroiSet_8u_C3MR(colour, image.pixels, image.step, all, mask, step));
    kroiFree(mask);
}

static Image landscape(void) {
    static const uint8_t sky[][3] = {{120, 50, 30},   {150, 80, 60},   {170, 110, 120},
                                     {150, 140, 200}, {120, 170, 250}, {150, 210, 255}};
    static const uint8_t sun[3] = {190, 240, 255}, far[3] = {130, 90, 110}, near[3] = {70, 40, 50};
    static const Rect2D disc[] = {{425, 115, 70, 70}};
    static const Rect2D ridge[] = {
        {0, 190, 90, 60}, {90, 150, 110, 100}, {200, 205, 150, 45}, {350, 180, 80, 70}, {430, 215, 210, 35}};
    static const Rect2D hills[] = {{0, 225, 260, 25}, {260, 240, 200, 10}, {460, 200, 180, 50}};
    const Image image = colours(width, height);
    const Size2D band = {width, horizon / 6 + 1}, upper = {width, horizon}, tall = {1, 61};
    for (int i = 0; i < 6; ++i) check(kroiSet_8u_C3R(sky[i], at(image, 0, i * horizon / 6), image.step, band));
    for (int i = 0; i < 2; ++i) blur(image.pixels, image.step, upper, 3, tall);
    const Image above = {image.pixels, image.step, upper};
    fillShape(above, disc, 1, (Size2D){47, 47}, sun);
    fillShape(above, ridge, 5, (Size2D){41, 15}, far);
    fillShape(above, hills, 3, (Size2D){61, 9}, near);

    /* The water shows the land upside down, darker and blurred sideways. */
    static const uint8_t darker[3] = {200, 180, 170}; /* of 256 */
    const Size2D water = {width, height - horizon}, wide = {25, 3};
    uint8_t* const surface = at(image, 0, horizon);
    check(kroiMirror_8u_C3R(at(image, 0, horizon - water.height), image.step, surface, image.step, water,
                            AxisHorizontal));
    check(kroiMulC_8u_C3IRSfs(darker, surface, image.step, water, 8));
    blur(surface, image.step, water, 3, wide);
    return image;
}

static Image outlines(Image image) {
    static const int16_t kernel[] = {-1, -1, -1, -1, 8, -1, -1, -1, -1};
    const Size2D mask = {3, 3};
    const Image result = colours(image.size.width, image.size.height);
    int specBytes, bufferBytes;
    check(kroiFilterBorderGetSize(mask, image.size, DataType8u, DataType16s, 3, &specBytes, &bufferBytes));
    FilterBorderSpec* spec = malloc(specBytes);
    uint8_t* buffer = malloc(bufferBytes);
    check(kroiFilterBorderInit_16s(kernel, mask, 1, DataType8u, 3, RoundNear, spec));
    check(kroiFilterBorder_8u_C3R(image.pixels, image.step, result.pixels, result.step, image.size, BorderReplicate,
                                  NULL, spec, buffer));
    check(kroiNot_8u_C3IR(result.pixels, result.step, result.size)); /* dark lines on white */
    free(spec);
    free(buffer);
    return result;
}

/* Puts a frame around the image, writes it and releases it. */
static void writeFramed(Image image, const char* folder, const char* name) {
    static const uint8_t white[3] = {250, 250, 250};
    const Image framed = colours(image.size.width + 2 * frame, image.size.height + 2 * frame);
    check(kroiCopyConstBorder_8u_C3R(image.pixels, image.step, image.size, framed.pixels, framed.step, framed.size,
                                     frame, frame, white));

    const uint32_t row = (framed.size.width * 3 + 3) / 4 * 4, bytes = row * framed.size.height;
    const uint32_t header[] = {54 + bytes, 0,    54, 40, framed.size.width, framed.size.height, 1 | 24 << 16, 0, bytes,
                               2835,       2835, 0,  0};
    char path[1000];
    snprintf(path, sizeof path, "%s/%s", folder, name);
    FILE* file = fopen(path, "wb");
    if (!file) {
        perror(path);
        exit(1);
    }
    fwrite("BM", 1, 2, file);
    fwrite(header, 1, sizeof header, file);
    for (int y = framed.size.height - 1; y >= 0; --y) fwrite(at(framed, 0, y), 1, row, file); /* from the bottom up */
    fclose(file);
    printf("%s\n", path);
    kroiFree(framed.pixels);
    kroiFree(image.pixels);
}

int main(int count, char** arguments) {
    const char* folder = count > 1 ? arguments[1] : ".";
    const Image picture = landscape(), lines = outlines(picture);
    printf("%s %s wrote\n", kroiGetLibVersion()->name, kroiGetLibVersion()->versionText);
    writeFramed(picture, folder, "landscape.bmp");
    writeFramed(lines, folder, "outlines.bmp");
    return 0;
}
