/*
 * Draws a glyph by painting a cached coverage image of it at a whole-pixel offset.
 * GlyphRaster::draw drops glyphs outside the clip and passes coloured or very large ones to
 * DrawUnkept, which caches no image of them. For the others it rounds the origin, looks up glyph,
 * matrix and phase in m_images, and has CoverageOf render what is missing. A Type 3 drawing is
 * itself a display list, so rendering it may come back into the same cache through DrawItems.
 */
#include "engine/pdf4/items/glyph_raster.h"

#include <algorithm>
#include <cmath>

#include "engine/image/bitmap/pixel_copy.h"

namespace kx::pdf {

namespace {

constexpr int32_t kPhases = 4;        // subpixel positions of an origin in each direction
constexpr double kLargestKept = 128;  // pixels
constexpr size_t kBudget = 1 << 20;   // bytes
constexpr double kMatrixSteps = 256;  // to a pixel; sizes that differ by less share their pixels

// Rasterises a Type 3 drawing as opacities. It is rendered larger and scaled down, because pictures and lines
// snap to whole pixels.
Coverage CoverageOfDrawing(const PdfGlyph& shape, CanvasMatrix matrix, const VxRect& area,
                           int32_t oversampling, GlyphRaster& glyphs) {
    if (!HasInside(area)) return {};
    Coverage coverage(area);
    Canvas large(
        NewTransparentPixels(coverage.width() * oversampling, (area.bottom - area.top) * oversampling));
    matrix.postTranslate(-area.left, -area.top);
    matrix.postScale(oversampling, oversampling);
    DrawItems(shape.drawing(), {large, Concat(matrix, shape.drawingToEm()), glyphs});
    for (int32_t y = 0; y < area.bottom - area.top; ++y) {
        for (int32_t x = 0; x < coverage.width(); ++x) {
            // With an oversampling of 4, a pixel becomes the mean of 16 opacities.
            int32_t sum = 0;
            for (int32_t row = y * oversampling; row < (y + 1) * oversampling; ++row) {
                const auto* pixels = reinterpret_cast<const CanvasColor*>(large.target()->row(row));
                for (int32_t i = 0; i < oversampling; ++i) sum += pixels[x * oversampling + i].opacity;
            }
            *coverage.at(area.left + x, area.top + y) =
                static_cast<uint8_t>(sum / (oversampling * oversampling));
        }
    }
    return coverage;
}

// The sides of a page are whole pixels, so its two scales differ a little.
bool IsUprightAndEven(const CanvasMatrix& matrix) {
    constexpr double kUnseen = 0.01;
    // The comparison also fails if matrix[4] is zero or negative, so mirrored glyphs do not get to
    // the rasteriser.
    return matrix[1] == 0 && matrix[3] == 0 && std::fabs(matrix[0] - matrix[4]) < matrix[4] * kUnseen;
}

Coverage CoverageOf(const PdfGlyph& shape, const CanvasMatrix& matrix, const RenderContext& context) {
    constexpr int32_t kOversampling = 4;
    // A horizontal shift is enough here, because draw() rounds the origin to a whole pixel
    // vertically when matrix[3] is 0.
    if (shape.rasteriser() && IsUprightAndEven(matrix)) return shape.rasteriser()(matrix[4], matrix[2]);
    const VxRect area = TouchedPixels(matrix.mapRect(shape.box()));
    return shape.outline().isEmpty() ? CoverageOfDrawing(shape, matrix, area, kOversampling, context.glyphs)
                                     : context.canvas.coverageOf(shape.outline(), matrix, area);
}

void DrawUnkept(const PdfGlyph& shape, const CanvasMatrix& matrix, const CanvasPaint& paint,
                const RenderContext& context) {
    Canvas& canvas = context.canvas;
    if (!shape.takesColour()) {
        DrawItems(shape.drawing(), context.with(Concat(matrix, shape.drawingToEm())));
    } else if (shape.outline().isEmpty()) {
        // A glyph drawn this way may be far larger than the canvas, so its visible part alone is
        // rendered, without oversampling.
        const VxRect area = context.with(matrix).visiblePixels(shape.box());
        canvas.drawCoverage(CoverageOfDrawing(shape, matrix, area, 1, context.glyphs), {}, paint);
    } else {
        const CanvasSave saved(canvas);
        canvas.setMatrix(matrix);
        canvas.drawPath(shape.outline(), paint);
    }
}

}  // namespace

size_t GlyphRaster::KeyHash::operator()(const Key& key) const {
    // Phases are 0 to 3, so glyph and phase pack without overlap: glyph 5 at phase (1, 2) gives (5
    // * 4 + 1) * 4 + 2 = 86.
    uint64_t hash = (key.shape * kPhases + key.phase.x) * kPhases + key.phase.y;
    for (const int32_t value : key.matrix) hash = hash * 1000003 + static_cast<uint32_t>(value);
    return hash;
}

void GlyphRaster::draw(const PdfGlyph& shape, const CanvasMatrix& matrix, const CanvasPaint& paint,
                       const RenderContext& context) {
    const CanvasRect& box = shape.box();
    // An upper bound on how far the glyph extends from its origin along either axis, even when
    // rotated: a farthest edge of 0.9 em at 20 pixels to the em gives 18.
    const double reach =
        std::max({-box.left, -box.top, box.right, box.bottom}) *
        std::max(std::fabs(matrix[0]) + std::fabs(matrix[1]), std::fabs(matrix[3]) + std::fabs(matrix[4]));
    const VxRect& clip = context.canvas.clipBounds();
    const double x = matrix[2], y = matrix[5], margin = reach + 1;
    // Written as a negation, so that a position that is not a number also ends the call.
    if (!(x + margin > clip.left && x - margin < clip.right && y + margin > clip.top &&
          y - margin < clip.bottom))
        return;
    if (!shape.takesColour() || reach > kLargestKept) return DrawUnkept(shape, matrix, paint, context);

    // A horizontal baseline is rounded to a whole pixel, so that the horizontal strokes of a line look alike.
    constexpr double kHalf = 0.499;
    // For x = 10.3 this is 41, which is phase 1 in pixel 10. For x = -0.3 it is -1, and the mask
    // below makes that phase 3 in pixel -1.
    const int32_t quarterX = ToInt(std::floor(x * kPhases + kHalf));
    const int32_t quarterY =
        matrix[3] == 0 ? ToInt(std::floor(y + kHalf)) * kPhases : ToInt(std::floor(y * kPhases + kHalf));
    const auto steps = [&](int index) { return ToInt(matrix[index] * kMatrixSteps); };
    // The serial number identifies the glyph, not its address, which another glyph may get while
    // the old images are still cached.
    const Key key{shape.serial(),
                  {steps(0), steps(1), steps(3), steps(4)},
                  {quarterX & (kPhases - 1), quarterY & (kPhases - 1)}};
    auto image = m_images.find(key);
    if (image == m_images.end()) {
        const CanvasMatrix atOrigin(matrix[0], matrix[1], double(key.phase.x) / kPhases, matrix[3], matrix[4],
                                    double(key.phase.y) / kPhases);
        // Rendered before the cache is changed here, because a Type 3 drawing may add or clear
        // entries through nested calls.
        Coverage coverage = CoverageOf(shape, atOrigin, context);
        // Tested before adding, so the last image may take the total over the budget; the next
        // miss then empties the whole cache.
        if (m_bytes > kBudget) {
            m_images.clear();
            m_bytes = 0;
        }
        m_bytes += coverage.values.size() + sizeof *image;
        image = m_images.emplace(key, std::move(coverage)).first;
    }
    const VxPoint origin((quarterX - key.phase.x) / kPhases, (quarterY - key.phase.y) / kPhases);
    context.canvas.drawCoverage(image->second, origin, paint);
}

}  // namespace kx::pdf
