// The 2D canvas that a phone's graphics library has and a desktop lacks: transforms, shaders, stroked and filled
// paths, clips of any shape, and blend modes.
//
// A canvas draws into a pixel block of 16 or 32 bits. Its matrix and clip can be saved and restored.
#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"
#include "platform/canvas/canvas_matrix.h"
#include "platform/canvas/canvas_paint.h"
#include "platform/canvas/canvas_path.h"

namespace kx {

// What a new area does to the clip.
enum class ClipOperation : uint8_t { unite, intersect, exclusiveOr, subtract, replace };

// How much of each pixel of a rectangle is covered, in packed rows.
struct Coverage {
    VxRect area{0, 0, 0, 0};  // ends before its right and bottom
    std::vector<uint8_t> values;

    Coverage() = default;
    explicit Coverage(const VxRect& pixels);  // none of it
    int32_t width() const { return area.right - area.left; }
    // From this pixel on; it lies in the area.
    const uint8_t* at(int32_t x, int32_t y) const {
        return values.data() + ptrdiff_t{y - area.top} * width() + (x - area.left);
    }
    uint8_t* at(int32_t x, int32_t y) { return const_cast<uint8_t*>(std::as_const(*this).at(x, y)); }
};

// Every pixel that the rectangle touches.
VxRect TouchedPixels(const CanvasRect& rect);

class Canvas {
public:
    explicit Canvas(PixelBlockPtr target);
    ~Canvas();
    Canvas(Canvas&&) noexcept;
    Canvas& operator=(Canvas&&) noexcept;

    const PixelBlockPtr& target() const { return m_target; }

    int32_t save();  // answers what restoreToCount needs to come back here
    void restore();
    void restoreToCount(int32_t count);

    const CanvasMatrix& matrix() const { return state().matrix; }
    void setMatrix(const CanvasMatrix& matrix) { state().matrix = matrix; }
    void concat(const CanvasMatrix& matrix) { state().matrix.preConcat(matrix); }
    void translate(double dx, double dy) { concat({1, 0, dx, 0, 1, dy}); }
    void scale(double sx, double sy) { concat({sx, 0, 0, 0, sy, 0}); }
    void skew(double sx, double sy) { concat({1, sx, 0, sy, 1, 0}); }
    void rotate(double degrees);

    // Rectangles that stay level clip at whole pixels, everything else softly.
    void clipRect(const CanvasRect& rect, ClipOperation operation = ClipOperation::intersect);
    void clipPath(const CanvasPath& path, ClipOperation operation = ClipOperation::intersect);
    // Narrows the clip to what a stroke along the path would cover.
    void clipStroke(const CanvasPath& path, const CanvasPaint& stroke);
    // The same in pixels of the target, whatever the matrix.
    void clipPixels(const VxRect& pixels);
    void clipCoverage(const Coverage& coverage) { combineClip(coverage, ClipOperation::intersect); }
    // No drawing leaves these pixels; ends before its right and bottom.
    const VxRect& clipBounds() const { return state().clip; }

    // Fills all of the clip.
    void drawColor(uint32_t color, BlendMode mode = BlendMode::sourceOver);
    void drawRect(const CanvasRect& rect, const CanvasPaint& paint);
    void drawLine(CanvasPoint from, CanvasPoint to, const CanvasPaint& paint);
    void drawPath(const CanvasPath& path, const CanvasPaint& paint);
    // Draws a part of the bitmap into a rectangle, or the whole where the matrix puts it. Of the paint count
    // opacity, mode and filter, and for masks the colour. The canvas's own pixels can be drawn too.
    void drawBitmapRect(const PixelBlockPtr& bitmap, const VxRect& part, const CanvasRect& rect,
                        const CanvasPaint& paint = {});
    void drawBitmap(const PixelBlockPtr& bitmap, const CanvasMatrix& matrix, const CanvasPaint& paint = {});

    // ---- In pixels of the target, whatever the matrix
    // Paints through a coverage that is moved by `shift`.
    void drawCoverage(const Coverage& coverage, VxPoint shift, const CanvasPaint& paint);
    // Copies 32-bit pixels to a place, with the opacity and mode of the paint.
    void drawLayer(const PixelBlock& layer, VxPoint corner, const CanvasPaint& paint);
    // What filling the path would cover of these pixels, which may lie anywhere: for glyphs that are drawn
    // often.
    Coverage coverageOf(const CanvasPath& path, const CanvasMatrix& matrix, const VxRect& pixels);

private:
    class SpanPainter;
    struct Scratch;
    struct State {
        CanvasMatrix matrix;
        VxRect clip;
        std::shared_ptr<const Coverage> clipMask;  // holds all of `clip`; null when the clip is its rectangle
    };

    State& state() { return m_states.back(); }
    const State& state() const { return m_states.back(); }
    Coverage rasterize(const CanvasPath& path, CanvasMatrix matrix, const CanvasPaint* stroke,
                       const VxRect& pixels);
    void combineClip(const Coverage& area, ClipOperation operation);
    void drawOutline(const CanvasPath& path, const CanvasPaint& paint, bool stroke);

    PixelBlockPtr m_target;
    std::vector<State> m_states;
    std::unique_ptr<Scratch> m_scratch;
};

// Brings the matrix and clip of a canvas back when it ends.
class CanvasSave {
public:
    explicit CanvasSave(Canvas& canvas) : m_canvas(canvas), m_count(canvas.save()) {}
    ~CanvasSave() { m_canvas.restoreToCount(m_count); }
    CanvasSave(const CanvasSave&) = delete;
    CanvasSave& operator=(const CanvasSave&) = delete;

private:
    Canvas& m_canvas;
    int32_t m_count;
};

}  // namespace kx
