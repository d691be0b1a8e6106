// The 2D drawing surface that a phone's graphics library gives and a desktop does not: rotated and shaded
// drawing, stroked and filled outlines, clips of any form, and modes of mixing.
//
// A canvas draws into a pixel block of 16 or 32 bits. Its matrix and clip can be saved and restored.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"
#include "platform/canvas/canvas_matrix.h"
#include "platform/canvas/canvas_paint.h"
#include "platform/canvas/canvas_path.h"

namespace kx {

// What a new area does to the clip.
enum class ClipOperation : uint8_t { unite, intersect, exclusiveOr, subtract, replace };

class Canvas {
public:
    explicit Canvas(PixelBlockPtr target);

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

private:
    struct State {
        CanvasMatrix matrix;
        VxRect clip;
        PixelBlockPtr clipMask;  // as large as the target; null when the clip is its rectangle
    };

    State& state() { return m_states.back(); }
    const State& state() const { return m_states.back(); }
    void combineClip(const PixelBlock& area, ClipOperation operation);
    void drawOutline(const CanvasPath& path, const CanvasPaint& paint, bool stroke);

    PixelBlockPtr m_target;
    std::vector<State> m_states;
};

}  // namespace kx
