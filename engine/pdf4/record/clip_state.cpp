/*
 * Narrows a clip in two parts: a box that is cut down at once, and a chain of outlines with the
 * newest first. Nodes of the chain are immutable and shared, so a clip copied earlier keeps its
 * own state when this one grows.
 */
#include "engine/pdf4/record/clip_state.h"

#include "engine/pdf4/items/path_item.h"

namespace kx::pdf {

namespace {

void AddPath(ItemClip& clip, ClipPath path) {
    // Each costs a mask when the page is drawn; beyond it only their boxes clip.
    constexpr int32_t kDeepest = 128;
    path.depth = clip.paths ? clip.paths->depth + 1 : 1;
    // The callers have already reduced the box, so dropping the 129th path can only show too much,
    // not too little. Nothing shows through an empty box, so it needs no path.
    if (path.depth > kDeepest || !HasArea(clip.box)) return;
    path.outer = clip.paths;
    clip.paths = std::make_shared<const ClipPath>(std::move(path));
}

}  // namespace

void ClipToPath(ItemClip& clip, CanvasPath path, const CanvasMatrix& matrix) {
    clip.box = Intersection(clip.box, matrix.mapRect(path.bounds()));
    // A square turned by 45 degrees is kept as a path, since its box is about 1.41 times as wide
    // as the square. The bounds are taken above, before the path is moved away.
    if (!matrix.keepsRectangles() || !path.asRect())
        AddPath(clip, {.path = std::move(path), .matrix = matrix});
}

void ClipToStroke(ItemClip& clip, CanvasPath path, const CanvasMatrix& matrix, StrokeStyle stroke) {
    clip.box = Intersection(clip.box, StrokeBounds(path, matrix, stroke));
    AddPath(clip, {.path = std::move(path), .matrix = matrix, .stroke = std::move(stroke)});
}

bool IsSameClip(const ItemClip& a, const ItemClip& b) {
    // Paths are compared by address, so equal outlines that were added separately count as
    // different.
    return a.paths == b.paths && a.softMask == b.softMask && a.box.left == b.box.left &&
           a.box.top == b.box.top && a.box.right == b.box.right && a.box.bottom == b.box.bottom;
}

}  // namespace kx::pdf
