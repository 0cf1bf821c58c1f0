#include "sheet.h"

enum { columns = 3, rows = 3, margin = 16, captionHeight = 24 };
enum { letterColumns = 5, letterRows = 7, dotSize = 2 };

const uint8_t paper[3] = {244, 248, 250};

/* Capitals from A to Z: a byte for each column, whose lowest bit is the top row. */
static const uint8_t letters[26][letterColumns] = {
    {126, 9, 9, 9, 126},  {127, 73, 73, 73, 54}, {62, 65, 65, 65, 34},   {127, 65, 65, 65, 62}, {127, 73, 73, 73, 65},
    {127, 9, 9, 9, 1},    {62, 65, 73, 73, 58},  {127, 8, 8, 8, 127},    {0, 65, 127, 65, 0},   {32, 64, 64, 64, 63},
    {127, 8, 20, 34, 65}, {127, 64, 64, 64, 64}, {127, 2, 12, 2, 127},   {127, 4, 8, 16, 127},  {62, 65, 65, 65, 62},
    {127, 9, 9, 9, 6},    {62, 65, 81, 33, 94},  {127, 9, 25, 41, 70},   {38, 73, 73, 73, 50},  {1, 1, 127, 1, 1},
    {63, 64, 64, 64, 63}, {31, 32, 64, 32, 31},  {127, 32, 24, 32, 127}, {99, 20, 8, 20, 99},   {3, 4, 120, 4, 3},
    {97, 81, 73, 69, 67}};

static void drawLetter(Image image, Point2D at, const uint8_t letter[letterColumns]) {
    static const uint8_t ink[3] = {80, 60, 55};
    for (int x = 0; x < letterColumns; ++x) {
        for (int y = 0; y < letterRows; ++y) {
            const Rect2D dot = {at.x + x * dotSize, at.y + y * dotSize, dotSize, dotSize};
            if (letter[x] >> y & 1) fill(region(image, dot), ink);
        }
    }
}

static Point2D cornerOfCell(Size2D pictureSize, int column, int row) {
    return (Point2D){margin + column * (pictureSize.width + margin),
                     margin + row * (pictureSize.height + captionHeight + margin)};
}

Sheet newSheet(Size2D pictureSize) {
    const Point2D end = cornerOfCell(pictureSize, columns, rows);
    const Image image = newImage((Size2D){end.x, end.y}, 3);
    fill(image, paper);
    return (Sheet){image, pictureSize, 0};
}

Image addPicture(Sheet* sheet, const char* caption) {
    const Size2D size = sheet->pictureSize;
    const Point2D corner = cornerOfCell(size, sheet->count % columns, sheet->count / columns);
    ++sheet->count;
    Point2D pen = {corner.x, corner.y + size.height + margin / 2};
    for (const char* c = caption; *c; ++c) {
        if (*c != ' ') drawLetter(sheet->image, pen, letters[*c - 'a']);
        pen.x += (letterColumns + 1) * dotSize;
    }
    return region(sheet->image, (Rect2D){corner.x, corner.y, size.width, size.height});
}

/* After the letters BM and a header come the rows from the bottom up, each padded to a multiple of four bytes. */
void writeBmp(Image image, const char* path) {
    enum { headerSize = 54, infoSize = 40, onePlaneOf24Bits = 1 | 24 << 16 };
    const uint32_t width = image.size.width, height = image.size.height;
    const uint32_t rowBytes = 3 * width, padding = -rowBytes % 4, fileSize = headerSize + (rowBytes + padding) * height;
    const uint32_t header[13] = {fileSize, 0, headerSize, infoSize, width, height, onePlaneOf24Bits};
    FILE* file = fopen(path, "wb");
    if (file) {
        fwrite("BM", 1, 2, file);
        fwrite(header, 1, sizeof header, file);
        for (int y = height - 1; y >= 0; --y) {
            fwrite(region(image, (Rect2D){0, y, width, 1}).pixels, 1, rowBytes, file);
            fwrite("\0\0\0", 1, padding, file);
        }
    }
    if (!file || ferror(file) || fclose(file) != 0) {
        perror(path);
        exit(EXIT_FAILURE);
    }
}
