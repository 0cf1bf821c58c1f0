/* A landscape made of rectangles, box filters and a mirror. */
#include "landscape.h"

enum { width = 640, height = 400, horizon = 250 };

/* Softens one or three channels in place. */
static void blur(Image image, Size2D mask) {
    void* pixels = image.pixels;
    const int step = image.step, channels = image.pixelBytes;
    int bufferSize;
    CHECK(kroiFilterBoxBorderGetBufferSize(image.size, mask, DataType8u, channels, &bufferSize));
    uint8_t* buffer = allocate(bufferSize);
    if (channels == 1) {
        /* Replicating takes the edge pixels of this region for those beyond it, so what lies next
           to it in a larger image does not run in. */
        CHECK(kroiFilterBoxBorder_8u_C1R(pixels, step, pixels, step, image.size, mask, BorderReplicate, NULL, buffer));
    } else {
        CHECK(kroiFilterBoxBorder_8u_C3R(pixels, step, pixels, step, image.size, mask, BorderReplicate, NULL, buffer));
    }
    free(buffer);
}

/* Fills a round shape: some rectangles, softened and cut at about half their height. */
static void fillShape(Image image, const Rect2D* parts, int count, Size2D softness, const uint8_t colour[3]) {
    const Image mask = newImage(image.size, 1);
    CHECK(kroiSet_8u_C1R(0, mask.pixels, mask.step, mask.size));
    for (int i = 0; i < count; ++i) {
        const Image part = region(mask, parts[i]);
        CHECK(kroiSet_8u_C1R(255, part.pixels, part.step, part.size));
    }
    /* Three box filters in a row come close to a bell-shaped one, which rounds the corners. */
    for (int i = 0; i < 3; ++i) blur(mask, softness);
    /* Turns the soft slopes into 0 or 255 again. A long straight edge is at about 127 there, so
       with 110 as the limit the shape ends slightly outside its rectangle, while a corner, at
       about a quarter of 255, is cut off. */
    CHECK(kroiCompareC_8u_C1R(mask.pixels, mask.step, 110, mask.pixels, mask.step, mask.size, CmpGreater));
    CHECK(kroiSet_8u_C3MR(colour, image.pixels, image.step, image.size, mask.pixels, mask.step));
    kroiFree(mask.pixels);
}

static void paintSky(Image above) {
    /* This makes 250 / 5 = 50 rows; bands has to divide horizon, or the lowest rows would keep
       undefined pixels. */
    enum { bands = 5, bandHeight = horizon / bands };
    static const uint8_t colours[bands][3] = {
        {120, 50, 30}, {160, 90, 80}, {160, 125, 165}, {120, 170, 250}, {150, 210, 255}};
    static const uint8_t sunlight[3] = {190, 240, 255};
    static const Rect2D sun = {345, 95, 70, 70};
    for (int i = 0; i < bands; ++i) fill(region(above, (Rect2D){0, i * bandHeight, width, bandHeight}), colours[i]);
    /* A mask one pixel wide mixes only along columns, which blends the bands into each other. */
    for (int i = 0; i < 2; ++i) blur(above, (Size2D){1, 61});
    fillShape(above, &sun, 1, (Size2D){47, 47}, sunlight);
}

static void paintLand(Image above) {
    static const uint8_t far[3] = {130, 90, 110}, near[3] = {70, 40, 50};
    static const Rect2D ridge[] = {
        {0, 190, 90, 60}, {90, 150, 110, 100}, {200, 205, 150, 45}, {350, 180, 80, 70}, {430, 215, 210, 35}};
    static const Rect2D hills[] = {{0, 225, 260, 25}, {260, 240, 200, 10}, {460, 200, 180, 50}};
    /* The ridge goes first, since the hills have to cover it. */
    fillShape(above, ridge, 5, (Size2D){41, 15}, far);
    fillShape(above, hills, 3, (Size2D){61, 9}, near);
}

static void paintLighthouse(Image above) {
    static const uint8_t stripes[2][3] = {{50, 50, 200}, {235, 240, 245}};
    static const uint8_t iron[3] = {50, 30, 35}, lamp[3] = {90, 230, 255};
    /* Each stripe starts one pixel further left and is two wider than the one above, so the tower
       stays centred on x = 550: 538 + 24 / 2 at the top and 534 + 32 / 2 at the bottom. */
    for (int i = 0; i < 5; ++i) fill(region(above, (Rect2D){538 - i, 114 + 18 * i, 24 + 2 * i, 18}), stripes[i % 2]);
    fill(region(above, (Rect2D){532, 108, 36, 6}), iron);
    fill(region(above, (Rect2D){542, 92, 16, 16}), lamp);
    fill(region(above, (Rect2D){538, 86, 24, 6}), iron);
}

/* The water shows the land upside down, darker and blurred sideways. */
static void paintWater(Image image) {
    static const uint8_t darker[3] = {200, 180, 170}; /* of 2^8 */
    const int depth = height - horizon;
    const Image land = region(image, (Rect2D){0, horizon - depth, width, depth});
    const Image water = region(image, (Rect2D){0, horizon, width, depth});
    /* Row 249 lands in row 250 and row 100 in row 399, so the land meets its reflection at the
       horizon. */
    CHECK(kroiMirror_8u_C3R(land.pixels, land.step, water.pixels, water.step, water.size, AxisHorizontal));
    /* The product is divided by 2^8, so a blue of 190 becomes 190 * 200 / 256, about 148. */
    CHECK(kroiMulC_8u_C3IRSfs(darker, water.pixels, water.step, water.size, 8));
    blur(water, (Size2D){25, 3});
}

/* The order matters: land and lighthouse paint over the sky, and the water mirrors what is
   finished above it. The caller gets the pixels and releases them with kroiFree. */
Image paintLandscape(void) {
    const Image image = newImage((Size2D){width, height}, 3);
    const Image above = region(image, (Rect2D){0, 0, width, horizon});
    paintSky(above);
    paintLand(above);
    paintLighthouse(above);
    paintWater(image);
    return image;
}
