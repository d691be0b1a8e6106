// The device context of a metafile: its state, and the drawing functions of both players. Modes and
// alignments have the values of the formats, colours are 0x00BBGGRR.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/font/text_measure.h"
#include "engine/image/metafile/metafile_mapping.h"
#include "engine/image/metafile/metafile_objects.h"
#include "engine/paint/clip_region.h"
#include "engine/paint/raster_painter.h"
#include "engine/paint/tool_selection.h"

namespace kx {

struct MetafileState {
    MetafileMapping mapping;
    uint32_t textAlign = 0;
    uint32_t textColor = 0;
    uint32_t backgroundColor = 0xFFFFFF;
    bool hasBackground = true;       // between the lines of hatches
    bool hasTextBackground = false;  // only if the file enables it
    FillRule fillRule = FillRule::evenOdd;
    ArcDirection arcDirection = ArcDirection::counterClockwise;
    DrawMode drawMode = DrawMode::copy;
    MetafilePenObject pen;
    MetafileBrushObject brush;
    MetafileFontObject font;
    VxRect clipRect{0, 0, 0, 0};
    std::shared_ptr<ClipRegion> clip;  // shared by saved states; null without clipping
    size_t clipParts = 0;
};

// Draws on a painter, and restores its state in the destructor.
class MetafileCanvas {
public:
    // The picture, of this size by itself, fills the target.
    MetafileCanvas(RasterPainter& painter, const VxRect& target, PixelSize ownSize);
    ~MetafileCanvas();
    MetafileCanvas(const MetafileCanvas&) = delete;
    MetafileCanvas& operator=(const MetafileCanvas&) = delete;

    RasterPainter& painter;
    const VxRect target;

    const MetafileState& state() const { return m_state; }
    // The font of the state.
    const CTextMeasure& font();
    // Calls `change` with the mapping, and then updates pen, font and rotation.
    template <typename Change>
    void changeMapping(Change change) {
        change(m_state.mapping);
        updateMapping();
    }
    void setTextAlign(uint32_t align) { m_state.textAlign = align; }
    void setTextColor(uint32_t color);
    void setBackgroundColor(uint32_t color);
    void setBackgroundMode(uint32_t mode);
    void setFillMode(uint32_t mode);
    void setArcDirection(uint32_t direction);
    void setRasterOperation(uint32_t operation);

    void save();
    // Returns to a saved state: -1 is the last one, -2 the one before that, and 1 the first. Without any it
    // does nothing.
    void restore(int32_t number = -1);

    // The current position for lines and texts, in pixels.
    VxPoint position() const { return m_position; }
    void moveTo(VxPoint point);
    void lineTo(VxPoint point);
    void polylineTo(RasterPainter::Points points);
    void polyBezierTo(RasterPainter::Points points);

    // ---- Pixels
    VxPoint mapPoint(int32_t x, int32_t y) const;
    // For lengths; never negative.
    int32_t mapWidth(int32_t units) const;
    int32_t mapHeight(int32_t units) const;
    // The bounding rectangle of a box, normalised.
    VxRect mapBox(const VxRect& box) const;
    // The same for a box in pixels of the reference device.
    VxRect mapDeviceBox(const VxRect& box) const;
    // The current rotation in degrees, clockwise.
    int32_t turn() const { return m_turn; }

    // ---- The object table
    // Uses the first free entry.
    void addObject(MetafileObject object);
    void replaceObject(size_t index, MetafileObject object);
    void deleteObject(size_t index) { replaceObject(index, {}); }
    void selectObject(size_t index);
    void select(const MetafileObject& object);

    // ---- Drawing in boxes, in the units of the records
    // Calls `draw` with the unrotated box in pixels: the painter rotates the drawing about its centre.
    template <typename Draw>
    void drawInBox(const VxRect& box, Draw draw) {
        painter.state.rotation = m_turn;
        draw(uprightBox(box));
        painter.state.rotation = 0;
    }
    void drawRect(const VxRect& box);
    void drawEllipse(const VxRect& box);
    // With the width and height of the whole corner ellipse.
    void drawRoundRect(const VxRect& box, VxPoint corner);
    enum class ArcKind : uint8_t { arc, arcTo, chord, pie };
    // Draws an arc of the ellipse in the box, between the directions from its centre to two points in pixels.
    void drawArc(ArcKind kind, const VxRect& box, VxPoint start, VxPoint end);

    // ---- Clipping, in pixels
    void intersectClip(const VxRect& rect);
    void excludeClip(const VxRect& rect);
    // The rectangles must not overlap.
    void selectClipRects(std::span<const VxRect> rects, CombineMode mode);
    void clearClip();
    // Uses the recorded path.
    void selectClipPath(CombineMode mode);

private:
    void drawChord(const VxRect& ellipse, float from, float to);
    void updateMapping();
    VxRect uprightBox(const VxRect& box) const;
    // Returns a private copy of the clip region that can be changed. Null if it already has too many parts.
    ClipRegion* changeClip();
    // The same, but ready to be combined in this mode.
    ClipRegion* combineClip(CombineMode mode);
    void usePen();
    void useBrush();

    MetafileState m_state;
    std::vector<MetafileState> m_saved;
    std::vector<MetafileObject> m_objects;
    VxMatrix2D m_toPixels;
    int32_t m_turn = 0;
    VxPoint m_position;
    RasterPen m_pen;
    RasterBrush m_brush;
    CTextMeasure m_font;
    bool m_hasFont = false;    // m_font is up to date
    const int32_t m_widening;  // of letters, in percent: they are stretched with the picture

    // The painter's own
    const DrawingState m_stateBefore;
    const DrawMode m_drawModeBefore;
    const VxRect m_clipRectBefore;
    const PenSelection m_penSelection;
    const BrushSelection m_brushSelection;
    ClipRegion* const m_clipBefore;
};

}  // namespace kx
