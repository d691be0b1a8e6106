// The 2D canvas that a phone's graphics library has and a desktop lacks: transforms, shaders, stroked and
// filled paths, clips of any shape, and blend modes.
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

// How a new area is combined with the clip.
enum class ClipOperation : uint8_t { unite, intersect, exclusiveOr, subtract, replace };

// The coverage of each pixel of a rectangle, in packed rows.
struct Coverage {
    VxRect area{0, 0, 0, 0};  // ends before its right and bottom
    std::vector<uint8_t> values;

    Coverage() = default;
    explicit Coverage(const VxRect& pixels);  // none of it
    int32_t width() const { return area.right - area.left; }
    // The coverage from this pixel on, which must be in the area.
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

    int32_t save();  // returns the argument for restoreToCount
    void restore();
    void restoreToCount(int32_t count);

    const CanvasMatrix& matrix() const { return state().matrix; }
    void setMatrix(const CanvasMatrix& matrix) { state().matrix = matrix; }
    void concat(const CanvasMatrix& matrix) { state().matrix.preConcat(matrix); }
    void translate(double dx, double dy) { concat({1, 0, dx, 0, 1, dy}); }
    void scale(double sx, double sy) { concat({sx, 0, 0, 0, sy, 0}); }
    void skew(double sx, double sy) { concat({1, sx, 0, sy, 1, 0}); }
    void rotate(double degrees);

    // Axis-aligned rectangles clip at whole pixels, all other shapes with antialiasing.
    void clipRect(const CanvasRect& rect, ClipOperation operation = ClipOperation::intersect);
    void clipPath(const CanvasPath& path, ClipOperation operation = ClipOperation::intersect);
    // Intersects the clip with the area of a stroke along the path.
    void clipStroke(const CanvasPath& path, const CanvasPaint& stroke);
    // The same in pixels of the target, independent of the matrix.
    void clipPixels(const VxRect& pixels);
    void clipCoverage(const Coverage& coverage) { combineClip(coverage, ClipOperation::intersect); }
    // The bounding rectangle of the clip, which excludes its right and bottom edges.
    const VxRect& clipBounds() const { return state().clip; }

    // Fills the whole clip.
    void drawColor(uint32_t color, BlendMode mode = BlendMode::sourceOver);
    void drawRect(const CanvasRect& rect, const CanvasPaint& paint);
    void drawLine(CanvasPoint from, CanvasPoint to, const CanvasPaint& paint);
    void drawPath(const CanvasPath& path, const CanvasPaint& paint);
    // Draw a part of the bitmap into a rectangle, or the whole bitmap at the position given by the matrix.
    // They use the opacity, mode and filter of the paint, and for masks the colour. The bitmap may be the
    // canvas's own target.
    void drawBitmapRect(const PixelBlockPtr& bitmap, const VxRect& part, const CanvasRect& rect,
                        const CanvasPaint& paint = {});
    void drawBitmap(const PixelBlockPtr& bitmap, const CanvasMatrix& matrix, const CanvasPaint& paint = {});

    // ---- In pixels of the target, independent of the matrix
    // Paints through a coverage that is moved by `shift`.
    void drawCoverage(const Coverage& coverage, VxPoint shift, const CanvasPaint& paint);
    // Copies 32-bit pixels to a place, with the opacity and mode of the paint.
    void drawLayer(const PixelBlock& layer, VxPoint corner, const CanvasPaint& paint);
    // Computes the coverage of a filled path for these pixels, independent of the canvas: for caching glyphs.
    Coverage coverageOf(const CanvasPath& path, const CanvasMatrix& matrix, const VxRect& pixels);

private:
    class SpanPainter;
    struct Scratch;
    struct State {
        CanvasMatrix matrix;
        VxRect clip;
        std::shared_ptr<const Coverage> clipMask;  // covers the whole `clip`; null if the clip is a rectangle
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

// Restores the matrix and clip of a canvas in the destructor.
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
