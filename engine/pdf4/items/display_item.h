// The display list of a page, recorded once and replayed at any zoom: each item has its clip and its blend
// mode.
//
// Items are measured in base units: pixels of the page at 300 dots per inch, from its top left corner. A list
// has no references to the PDF core, and is immutable once it is recorded.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "platform/canvas/canvas_paint.h"
#include "platform/canvas/canvas_path.h"

namespace kx::pdf {

struct RenderContext;
struct SoftMask;

constexpr int32_t kBaseDpi = 300;

// Colours are 0xAARRGGBB.
constexpr uint32_t kOpaque = 0xFF000000;
constexpr uint32_t kBlack = 0xFF000000;
constexpr uint32_t kWhite = 0xFFFFFFFF;

// In the units of the path that is stroked.
struct StrokeStyle {
    double width = 0;
    double miterLimit = 10;
    CanvasPaint::Cap cap = CanvasPaint::Cap::butt;
    CanvasPaint::Join join = CanvasPaint::Join::miter;
    std::vector<double> dashes;  // pairs of dash and gap
    double dashPhase = 0;

    // Sets the stroke in `paint` for drawing at this scale; no line is thinner than a pixel.
    void applyTo(CanvasPaint& paint, double scale) const;
};

// One path of a clip, linked through `outer` to those that it is intersected with.
struct ClipPath {
    std::shared_ptr<const ClipPath> outer;
    int32_t depth = 1;
    CanvasPath path;
    CanvasMatrix matrix;                // to base units
    std::optional<StrokeStyle> stroke;  // the clip is the stroke along the path, not its inside
};

constexpr CanvasRect kEverywhere{-1e9, -1e9, 1e9, 1e9};

// The area in which an item is visible.
struct ItemClip {
    CanvasRect box = kEverywhere;  // contains the paths too
    std::shared_ptr<const ClipPath> paths;
    std::shared_ptr<const SoftMask> softMask;
};

class PdfDisplayItem {
public:
    enum class Kind : uint8_t { picture = 1, textRun, path, group, mesh, tiling };

    virtual ~PdfDisplayItem() = default;
    virtual Kind kind() const = 0;
    // In bytes, for the budget of the page cache, without the data that items share.
    virtual size_t memorySize() const = 0;
    // The caller has applied the clip to the canvas: see ItemPainter.
    virtual void draw(const RenderContext& context) const = 0;

    // Null for an item of another class.
    template <typename Item>
    const Item* as() const {
        return kind() == Item::kKind ? static_cast<const Item*>(this) : nullptr;
    }

    CanvasRect box;  // contains all that the item draws
    ItemClip clip;
    uint32_t colour = kBlack;  // of pictures and groups only the opacity counts
    BlendMode blendMode = BlendMode::sourceOver;

protected:
    CanvasPaint paintIn(const RenderContext& context) const;
};

using DisplayList = std::vector<std::unique_ptr<PdfDisplayItem>>;

size_t MemorySizeOf(const DisplayList& list);
CanvasRect BoundsOf(const DisplayList& list);

// ---- Rectangles

constexpr bool HasArea(const CanvasRect& rect) { return rect.left < rect.right && rect.top < rect.bottom; }
CanvasRect Intersection(const CanvasRect& a, const CanvasRect& b);
CanvasRect Union(const CanvasRect& a, const CanvasRect& b);
constexpr CanvasRect Inflated(const CanvasRect& rect, double margin) {
    return {rect.left - margin, rect.top - margin, rect.right + margin, rect.bottom + margin};
}
constexpr CanvasRect ToCanvasRect(const VxRect& pixels) {
    return {double(pixels.left), double(pixels.top), double(pixels.right), double(pixels.bottom)};
}
// Rounds the edges to pixel boundaries, so that adjacent rectangles stay adjacent; the result is never empty.
VxRect NearestPixels(const CanvasRect& rect);

// The matrix that applies first `inner`, then `outer`.
CanvasMatrix Concat(const CanvasMatrix& outer, const CanvasMatrix& inner);

}  // namespace kx::pdf
