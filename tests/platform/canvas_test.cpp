/*
 * Draws small scenes into in-memory pages and compares the resulting pixels with values worked out
 * by hand, by a lambda or by a second way of drawing. Most scenes run on 16-bit pages that start
 * white, so an untouched pixel reads 0xFFFF and the expected colours are 5-6-5 values. Matrices
 * and paths are checked first because the drawing scenes build on them, then the canvas, the block
 * blitter and last the typefaces. A scene makes its own pages, so the tests share no state and can
 * run in any order. The typeface scenes read fonts from fixed system paths and need those files
 * installed.
 */
#include "platform/canvas/canvas.h"

#include "engine/image/bitmap/pixel_rotate.h"
#include "engine/image/bitmap/raster_blitter.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "engine/image/font/font_manager.h"
#include "engine/image/font/freetype_layer.h"
#include "platform/canvas/typeface.h"
#include "tests/image/test_picture.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

PixelBlockPtr WhitePage(int32_t width, int32_t height) {
    PixelBlockPtr page = DibCreateEngine(width, height);
    DibFill(*page, 0xFFFFFF);
    return page;
}

// The colour holds alpha in its top byte, so 0xFF00FF00 is opaque green and 0x80FF0000 is
// half-transparent red. Whatever else a scene needs is set on the returned paint.
CanvasPaint Fill(uint32_t color) {
    CanvasPaint paint;
    paint.color = color;
    return paint;
}

// Right and bottom edges are outside: (5, 5, 25, 20) holds columns 5 to 24 and rows 5 to 19.
bool IsInside(const VxRect& r, int32_t x, int32_t y) {
    return r.left <= x && x < r.right && r.top <= y && y < r.bottom;
}

TEST(CanvasMatrix, TurnsExactlyAndFindsBack) {
    CanvasMatrix matrix, inverse;
    matrix.setRotate(90);
    // Compared exactly, not nearly: a cosine of 90 degrees computed in floating point leaves a
    // tiny remainder, and the matrix would no longer count as one that keeps rectangles.
    EXPECT_EQ(matrix[0], 0);
    EXPECT_TRUE(matrix.keepsRectangles());
    EXPECT_FLOAT_EQ(matrix.map({1, 0}).y, 1);
    matrix.setScale(1 / 5000.0, 1 / 5000.0);
    // The determinant here is 1/5000 squared, or 4e-8, and a matrix that small is expected to be
    // refused as not invertible.
    EXPECT_FALSE(matrix.invert(inverse));

    matrix.setTranslate(3, 4);
    matrix.postScale(2, 5);
    matrix.postRotate(33);
    ASSERT_TRUE(matrix.invert(inverse));
    CanvasPoint back = inverse.map(matrix.map({7, -8}));
    EXPECT_NEAR(back.x, 7, 1e-9);
    EXPECT_NEAR(back.y, -8, 1e-9);
}

TEST(CanvasPath, KnowsWhenItIsARectangle) {
    CanvasPath rect, tilted, open;
    rect.addRect({1, 2, 30, 40});
    EXPECT_TRUE(rect.asRect());
    CanvasMatrix turn;
    turn.setRotate(90);
    tilted = rect;
    tilted.transform(turn);
    EXPECT_TRUE(tilted.asRect());
    turn.setRotate(10);
    // This turns the path that was already turned by 90 degrees, so its sides now stand oblique to
    // the axes.
    tilted.transform(turn);
    EXPECT_FALSE(tilted.asRect());
    open.moveTo(0, 0);
    open.lineTo(5, 0);
    open.lineTo(5, 5);
    EXPECT_FALSE(open.asRect());
    EXPECT_FALSE(CanvasPath().asRect());
}

TEST(Canvas, CombinesClips) {
    const VxRect a(5, 5, 25, 20), b(15, 10, 35, 30);
    // The second member is the truth table of the operation: given whether a pixel is in the first
    // and in the second rectangle, it says whether the pixel remains paintable. Subtract is
    // std::greater, since true > false holds only for a pixel in the first and not in the second.
    struct {
        ClipOperation operation;
        std::function<bool(bool, bool)> stays;
    } cases[] = {{ClipOperation::unite, std::logical_or<bool>()},
                 {ClipOperation::intersect, std::logical_and<bool>()},
                 {ClipOperation::exclusiveOr, std::not_equal_to<bool>()},
                 {ClipOperation::subtract, std::greater<bool>()},
                 {ClipOperation::replace, [](bool, bool second) { return second; }}};
    for (const auto& c : cases) {
        PixelBlockPtr page = WhitePage(40, 40);
        Canvas canvas(page);
        canvas.clipRect({5, 5, 25, 20});
        canvas.save();
        canvas.clipRect({15, 10, 35, 30}, c.operation);
        canvas.drawColor(0xFFFF0000);
        EXPECT_TRUE(HasPixels(*page, [&](int32_t x, int32_t y) {
            return c.stays(IsInside(a, x, y), IsInside(b, x, y)) ? 0xF800 : 0xFFFF;
        })) << int(c.operation);

        // Restoring must bring back the clip as it was at save(), which is the first rectangle
        // alone. Pixels outside it are compared with themselves, so this check concerns the inside
        // only.
        canvas.restore();
        canvas.drawColor(0xFF0000FF);
        EXPECT_TRUE(HasPixels(
            *page, [&](int32_t x, int32_t y) { return IsInside(a, x, y) ? 0x001F : PixelAt(*page, x, y); }));
    }
}

TEST(Canvas, FillsWhatIsFarLargerThanItself) {
    PixelBlockPtr page = WhitePage(30, 20);
    Canvas canvas(page);
    // These coordinates do not fit in 32 bits, so they have to be cut to the page before they
    // become whole pixel positions.
    canvas.drawRect({-1e12, -1e12, 1e12, 1e12}, Fill(0xFF00FF00));
    EXPECT_TRUE(HasPixels(*page, [](int32_t, int32_t) { return 0x07E0; }));
    canvas.drawRect({1e12, 0, 2e12, 10}, Fill(0xFFFF0000));
    // Across the 30 columns of the page this line stays at about y = 10.25, so the pixel at (3, 3)
    // must keep its green.
    canvas.drawLine({-1e9, 10}, {1e9, 10.5}, Fill(0x80FF0000));
    EXPECT_EQ(PixelAt(*page, 3, 3), 0x07E0);

    // These take no time either.
    CanvasPath curve;
    // No pixels are checked from here on; the calls only have to come back. Dashes of a millionth
    // on a path about 1e15 long would be some 1e20 pieces if they were cut one by one, and the NaN
    // must not keep a loop from ending.
    curve.moveTo(5, 1e300);
    curve.cubicTo(-1e15, 20, std::nan(""), 1e12, 40, -1e15);
    CanvasPaint paint = Fill(0xFF0000FF);
    paint.style = CanvasPaint::Style::fillAndStroke;
    paint.join = CanvasPaint::Join::round;
    paint.cap = CanvasPaint::Cap::round;
    paint.strokeWidth = 1e15;
    paint.dashes = {1e-6, 2e-6};
    canvas.drawPath(curve, paint);
    // The determinant is about 1e-12: the two rows are nearly equal, so the whole plane falls
    // almost onto one diagonal.
    canvas.concat({1, 1, 0, 1, 1 + 1e-12, 0});  // almost flat
    canvas.drawPath(curve, paint);
}

TEST(Canvas, CoversHalfPixelsByHalf) {
    PixelBlockPtr page = WhitePage(4, 1);
    Canvas canvas(page);
    canvas.drawRect({0.5, 0, 3, 1}, Fill(0xFF000000));
    // Column 0 is covered from 0.5 to 1, so black over white gives half of each channel: 15 of 31,
    // 31 of 63 and 15 of 31, which is 0x7BEF. Column 3 starts where the rectangle ends and stays
    // white.
    EXPECT_TRUE(HasPixels(*page, [](int32_t x, int32_t) { return x == 0 ? 0x7BEF : x == 3 ? 0xFFFF : 0; }));
}

TEST(Canvas, CutsLinesOfAnyLengthIntoDashes) {
    PixelBlockPtr page = WhitePage(40, 4);
    Canvas canvas(page);
    canvas.scale(0.01, 0.01);  // as pages are that count in small units
    CanvasPaint paint = Fill(0xFF000000);
    paint.strokeWidth = 200;
    paint.dashes = {300, 500};
    paint.dashPhase = 100;
    // In pixels the stroke is 2 wide around y = 2, so it fills rows 1 and 2. Dashes are 3 on and 5
    // off, moved on by 1. The start at -8e9 pixels is a whole number of 8-pixel periods, so column
    // 0 is at place 1: columns 0 and 1 are black, 2 to 6 white, 7 to 9 black.
    canvas.drawLine({-8e11, 200}, {8e11, 200}, paint);
    EXPECT_TRUE(HasPixels(*page, [](int32_t x, int32_t y) {
        const int32_t place = (x + 1) % 8;
        return y > 0 && y < 3 && place < 3 ? 0 : 0xFFFF;
    }));
    paint.dashes = {1e-9, 1e-9};  // nobody can tell
    canvas.drawLine({0, 200}, {4000, 200}, paint);
    // This pixel lay in a gap of the first line. Full black shows that dashes too fine to tell
    // apart are drawn as a solid line, not as a grey one.
    EXPECT_EQ(PixelAt(*page, 5, 1), 0);
}

TEST(Canvas, LinesOfNoLengthWithRoundEndsAreDots) {
    const auto draws = [](CanvasPaint::Cap cap, std::vector<double> dashes, bool isClosed) {
        PixelBlockPtr page = WhitePage(20, 20);
        CanvasPath path;
        path.moveTo(10, 10);
        path.lineTo(10, 10);
        if (isClosed) path.close();
        CanvasPaint paint = Fill(0xFF000000);
        paint.style = CanvasPaint::Style::stroke;
        paint.strokeWidth = 10;
        paint.cap = cap;
        paint.dashes = std::move(dashes);
        Canvas(page).drawPath(path, paint);
        // The dot has a radius of 5 around (10, 10). The nearest corner of this pixel is (6, 6),
        // about 5.7 away, so it stays white, while a square end would have covered it. The pixels
        // tested next have their far corners about 4.2 away and must be fully black.
        EXPECT_EQ(PixelAt(*page, 5, 5), 0xFFFF);
        return PixelAt(*page, 7, 7) == 0 && PixelAt(*page, 12, 12) == 0;
    };
    EXPECT_TRUE(draws(CanvasPaint::Cap::round, {}, false));
    EXPECT_TRUE(draws(CanvasPaint::Cap::round, {}, true));
    EXPECT_TRUE(draws(CanvasPaint::Cap::round, {20, 30}, false));
    EXPECT_FALSE(draws(CanvasPaint::Cap::butt, {}, false));
}

TEST(Canvas, ShadesAtAnyScale) {
    const GradientStop stops[] = {{0, 0xFF000000}, {1, 0xFFFFFFFF}};
    PixelBlockPtr page = WhitePage(100, 1);
    Canvas canvas(page);
    canvas.scale(0.001, 0.001);
    CanvasPaint paint;
    paint.shader = MakeLinearGradient({0, 0}, {100'000, 0}, stops, TileMode::clamp);
    canvas.drawRect({0, 0, 100'000, 1000}, paint);
    // The middle of pixel 50 is at 50.5 of 100, so the shade is about 0.505 * 255 = 129. The
    // tolerance of 4 is one step of the six-bit green channel.
    EXPECT_NEAR(FullRgb565ToBgr(PixelAt(*page, 50, 0)).green, 128, 4);
}

// Turned, mirrored and scrolled pictures at their own size are their pixels in another order.
TEST(Canvas, DrawsBitmapsPixelByPixel) {
    PixelBlockPtr picture = RandomPicture(24, 16, 16);
    PixelBlockPtr page = WhitePage(16, 24);
    Canvas turned(page);
    // The turn sends picture point (u, v) to (-v, u), left of the page, and the shift by the
    // picture's height of 16 brings it back. So page pixel (0, 0) shows picture pixel (0, 15).
    turned.translate(16, 0);
    turned.rotate(90);
    turned.drawBitmap(picture, {});
    EXPECT_TRUE(HasPixels(*page, [&](int32_t x, int32_t y) { return PixelAt(*picture, y, 15 - x); }));

    page = DibDuplicate(*picture);
    Canvas scrolled(page);
    // Source and target are the same pixels and overlap: rows 3 to 15 move up to 0 to 12. Row 3
    // has to be read for row 0 before row 6 is written over it. Rows 13 to 15 are not drawn on and
    // keep their content.
    scrolled.drawBitmapRect(page, {0, 3, 24, 16}, {0, 0, 24, 13});
    EXPECT_TRUE(
        HasPixels(*page, [&](int32_t x, int32_t y) { return PixelAt(*picture, x, y < 13 ? y + 3 : y); }));

    // A soft clip takes the general way; the pixels must be the same.
    for (const VxRect& to : {VxRect(3, 4, 15, 12), VxRect(-10, -10, 40, 41)}) {
        PixelBlockPtr plain = WhitePage(30, 30), clipped = WhitePage(30, 30);
        DibDrawScaled(*plain, to, plain->bounds(), *picture);
        Canvas canvas(clipped);
        canvas.clipRect({0, 0, 30, 30}, ClipOperation::replace);
        canvas.drawBitmapRect(picture, picture->bounds(),
                              {double(to.left), double(to.top), double(to.right), double(to.bottom)});
        for (int32_t y = 0; y < 30; ++y) {
            for (int32_t x = 0; x < 30; ++x) {
                PaletteColor a = Rgb565ToBgr(plain->row16(y)[x]), b = Rgb565ToBgr(clipped->row16(y)[x]);
                // A five-bit channel moves in steps of about 8, so the two ways may differ by one
                // step in red and blue.
                EXPECT_NEAR(a.red, b.red, 8);
                EXPECT_NEAR(a.green, b.green, 8);
                EXPECT_NEAR(a.blue, b.blue, 8);
            }
        }
    }
}

TEST(Canvas, MixesAlikeOnBothDepths) {
    // The loop relies on the blend modes being numbered without gaps from 0, with exclusion as the
    // last. A mode added after it would not be tested.
    for (int mode = 0; mode <= static_cast<int>(BlendMode::exclusion); ++mode) {
        PixelBlockPtr shallow = WhitePage(1, 1), deep = DibCreateEngine(1, 1, 32, DeepPixels::kept);
        for (const PixelBlockPtr& page : {shallow, deep}) {
            Canvas canvas(page);
            // Source mode replaces what is there, so both pages begin with the same colour
            // although only the shallow one was filled with white.
            canvas.drawColor(0xFFE0A040, BlendMode::source);
            canvas.drawColor(0x803060F0, static_cast<BlendMode>(mode));
        }
        PaletteColor color = FullRgb565ToBgr(*shallow->row16(0));
        EXPECT_NEAR(color.red, deep->pixels[0], 9) << mode;
        EXPECT_NEAR(color.green, deep->pixels[1], 5) << mode;
        EXPECT_NEAR(color.blue, deep->pixels[2], 9) << mode;
    }
}

// A negative width starts at the right edge and runs left: {10, 0, -10, 6} covers columns 9 down
// to 0. One such side mirrors the picture, two cancel out. In the last case only column 9 of the
// 50 requested exists, and it is stretched over all 20 columns.
TEST(RasterBlitter, MirrorsWhenOneSideLeadsBack) {
    PixelBlockPtr source = RandomPicture(10, 6, 16);
    auto drawn = [&](BlitRect to, BlitRect from) {
        PixelBlockPtr page = WhitePage(20, 6);
        RasterBlitter blitter;
        EXPECT_TRUE(blitter.attachDib(page));
        EXPECT_TRUE(blitter.stretchClamped(to, source, from));
        return page;
    };
    auto inOrder = [&](int32_t x, int32_t y) { return x < 10 ? PixelAt(*source, x, y) : 0xFFFF; };
    auto reversed = [&](int32_t x, int32_t y) { return x < 10 ? PixelAt(*source, 9 - x, y) : 0xFFFF; };
    EXPECT_TRUE(HasPixels(*drawn({10, 0, -10, 6}, {0, 0, 10, 6}), reversed));
    EXPECT_TRUE(HasPixels(*drawn({0, 0, 10, 6}, {10, 0, -10, 6}), reversed));
    EXPECT_TRUE(HasPixels(*drawn({10, 0, -10, 6}, {10, 0, -10, 6}), inOrder));

    // What the source lacks is left out, and the rest takes all the room.
    EXPECT_TRUE(HasPixels(*drawn({0, 0, 20, 6}, {9, 0, 50, 6}),
                          [&](int32_t, int32_t y) { return PixelAt(*source, 9, y); }));
}

TEST(RasterBlitter, TakesMasksClipsAndTiles) {
    EXPECT_FALSE(RasterBlitter::supports(8, false));
    EXPECT_TRUE(RasterBlitter::supports(8, true));
    EXPECT_FALSE(RasterBlitter::supports(24, false));

    PixelBlockPtr source = RandomPicture(8, 8, 8), mask = DibCreateMask(8, 8, MaskFill::opaque),
                  page = WhitePage(8, 8);
    // Clears columns 0 to 2 of the mask, so nothing is copied there.
    DibFillRect(*mask, 0, 0, 3, 8, 0, 0);
    RasterBlitter blitter;
    blitter.attachDib(page);
    // With no clip before it, the subtraction takes the top four rows from the whole page.
    // Together with the mask this leaves columns 3 to 7 of rows 4 to 7 to draw on.
    blitter.addClip({{0, 0, 8, 4}, ClipOperation::subtract});
    // An 8-bit source is taken only along with a mask, as supports() told above. The pixel check
    // below also shows that the refused call left the masked and clipped parts white.
    EXPECT_FALSE(blitter.copy(0, 0, source, {0, 0, 8, 8}));
    EXPECT_TRUE(blitter.copy(0, 0, source, {0, 0, 8, 8}, mask));
    EXPECT_TRUE(HasPixels(*page, [&](int32_t x, int32_t y) {
        PaletteColor c = source->palette[PixelAt(*source, x, y)];
        return x < 3 || y < 4 ? 0xFFFF : NearestRgb565(c.red, c.green, c.blue);
    }));

    // Neither side of the 10 by 9 floor is a multiple of the 3 by 2 tile, so the last column and
    // the last row come from tiles that are cut off.
    PixelBlockPtr tile = RandomPicture(3, 2, 16), floor = WhitePage(10, 9);
    RasterBlitter tiler;
    tiler.attachDib(floor);
    EXPECT_TRUE(tiler.fillWithBitmap(tile));
    EXPECT_TRUE(HasPixels(*floor, [&](int32_t x, int32_t y) { return PixelAt(*tile, x % 3, y % 2); }));
    VxRect outside(50, 50, 60, 60);
    EXPECT_FALSE(tiler.fillWithBitmap(tile, &outside));
}

// ---- Typefaces

// The fonts have curves of different kinds.
TEST(Typeface, DrawsWhatTheFontLibraryDraws) {
    for (const std::string path : {"/usr/share/fonts/truetype/liberation2/LiberationSerif-Italic.ttf",
                                   "/usr/share/fonts/opentype/urw-base35/C059-Italic.otf"}) {
        const std::string file = ReadTestFile(path);
        HeapBlock bytes = HeapBlock::uninitialised(file.size());
        std::ranges::copy(file, bytes.data());
        const auto typeface = Typeface::fromMemory(SharedBytes(std::move(bytes)));
        ASSERT_TRUE(typeface) << path;
        EXPECT_TRUE(typeface->isItalic());
        // Glyph 0 stands for a character the font does not have, here a Chinese one.
        EXPECT_EQ(typeface->glyphOf(U'\u4E2D'), 0u);

        constexpr int32_t kSize = 200;
        const uint32_t glyph = typeface->glyphOf(U'&');
        const PixelBlockPtr page = WhitePage(kSize + 100, kSize + 100);
        Canvas canvas(page);
        // The matrix makes one em 200 pixels, moves the letter 50 to the right and puts its
        // baseline at y = 200. The loop below adds the same 50 to its columns and reads rows
        // straight from letter->top, so changing either shift alone would compare different
        // places.
        DrawGlyph(canvas, *typeface, glyph, {kSize, 0, 50, 0, kSize, kSize}, Fill(0xFF000000));

        const auto face = FontManager::get().freeType()->openFile(path);
        const auto letter = face->render(glyph, {.pixelSize = kSize});
        ASSERT_TRUE(letter);
        double difference = 0;
        for (int32_t y = 0; y < letter->rows; ++y) {
            for (int32_t x = 0; x < letter->width; ++x) {
                const int32_t coverage = letter->pixels()[y * letter->width + x];
                const PaletteColor drawn =
                    FullRgb565ToBgr(page->row16(letter->top + y)[50 + letter->left + x]);
                // Black on white leaves 255 minus the coverage, and green is used because it has
                // the most bits. The sum is divided by the size of the letter, so single edge
                // pixels may differ while the mean must stay below 1 of 255.
                difference += std::abs(255 - drawn.green - coverage);
            }
        }
        EXPECT_LT(difference / letter->size(), 1) << path;
    }
}

TEST(Typeface, IsNotMadeFromAnythingElse) {
    EXPECT_FALSE(Typeface::fromFile("/no/such/font.ttf"));
    // The file holds a single font, so there is none with the index 1.
    EXPECT_FALSE(Typeface::fromFile("/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf", 1));
    EXPECT_FALSE(Typeface::fromMemory({}));
}

}  // namespace
}  // namespace kx
