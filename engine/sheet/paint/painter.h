// The drawing context of sheets, their shapes and their charts: a RasterPainter with a zoom, an origin, the
// workbook's colours, and a current line, fill and font.
//
//     Painter painter(canvas, workbook, dpi, zoom);
//     painter.fillAttr.set(xlsFillAttr::kSolid, color);
//     painter.drawRect({10, 10, 80, 20});
//
// A painter is cheap: create one for each paint. Coordinates are pixels from its origin; clips are pixels of
// the canvas. Each operation restores the canvas's pen and brush, also when it throws. Text in rectangles is
// in text_box.h and rich_text.h.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/image/font/text_measure.h"
#include "engine/paint/tool_selection.h"
#include "engine/sheet/paint/attributes.h"
#include "engine/sheet/paint/sheet_rect.h"
#include "engine/sheet/style/font.h"

namespace kx {
class EngineBitmap;
class RasterPainter;
}  // namespace kx

namespace kx::sheet {

class xlsWorkbook;
struct xlsFill;

class Painter {
public:
    using Points = std::span<const VxPoint>;

    // Canvas and workbook must outlive it. To measure text, a canvas without a bitmap is enough.
    Painter(RasterPainter& canvas, const xlsWorkbook& workbook, int32_t dpi, int32_t zoom = 100);
    ~Painter();
    Painter(const Painter&) = delete;
    Painter& operator=(const Painter&) = delete;

    RasterPainter& canvas;
    const xlsWorkbook& workbook;

    // ---- Drawing attributes
    xlsLineAttr lineAttr;
    xlsFillAttr fillAttr;
    ColorValue textColor = kAutomaticForeground;
    // Darkens pen and brush of the next drawing by this percentage; 0 for not at all.
    int32_t pendingShade = 0;
    // For the next gradient: the edges that it shares with other pieces of the same shape.
    std::optional<GradientSpan> pendingSpan;
    void resetAttributes();
    // Returns the colour in the form that the canvas takes: 0xBBGGRR.
    uint32_t colorRef(ColorValue color) const;

    // For drawing directly on the canvas: during its lifetime, the canvas has the pen and brush of the
    // attributes.
    class PenAndBrush {
    public:
        explicit PenAndBrush(Painter& painter);
        PenAndBrush(Painter& painter, RasterBrush ownBrush);

        RasterPen pen;
        RasterBrush brush;

    private:
        PenSelection m_penSelection;
        BrushSelection m_brushSelection;
    };
    [[nodiscard]] PenAndBrush applyPenAndBrush() { return PenAndBrush(*this); }

    // ---- Scale and place
    int32_t zoom() const { return m_zoom; }
    int32_t resolution() const { return m_dpi; }
    void setZoom(int32_t zoom);
    int32_t twipToPixel(int32_t twips) const;
    int32_t pixelToTwip(int32_t pixels) const;

    VxPoint origin;  // on the canvas
    // Moves what is drawn from now on by -dx, -dy.
    void offsetWindow(int32_t dx, int32_t dy);
    VxPoint toCanvas(VxPoint point) const { return point += origin; }
    VxRect toCanvas(const SheetRect& rect) const;

    // During its lifetime, drawing is clipped to the intersection of this rectangle and the previous clip.
    // The canvas does not support an empty clip: draw nothing when isEmpty().
    class Clip {
    public:
        Clip(Painter& painter, const VxRect& rect);
        ~Clip();
        Clip(const Clip&) = delete;
        Clip& operator=(const Clip&) = delete;

        bool isEmpty() const { return m_isEmpty; }

    private:
        RasterPainter& m_canvas;
        VxRect m_before;
        bool m_isEmpty;
    };
    // The present clip.
    VxRect getCanvasClip() const;

    // ---- Areas. `draw` fills and outlines, as far as the attributes are visible.
    void drawRect(const SheetRect& rect);
    void frameRect(const SheetRect& rect);
    void fillRect(const SheetRect& rect);
    void ellipse(const SheetRect& rect);
    void fillEllipse(const SheetRect& rect);
    // A ball in the fill's fore colour, with a highlight.
    void drawShadedEllipse(const SheetRect& rect);
    void polygon(Points points);
    void fillPolygon(Points points);
    // Without `close` the outline does not return to the first point.
    void drawPolygon16(Points points, bool close);

    // ---- Areas that ignore the attributes
    void fillCellRect(const SheetRect& rect, const xlsFill& fill);
    void fillSolidRect(const SheetRect& rect, ColorValue color, uint8_t opacity = 255);
    // Each rectangle as far as it lies within the bounds.
    void fillListOverlaps(std::span<const VxRect> rects, const SheetRect& bounds, ColorValue color,
                          uint8_t opacity = 255);
    void fillGradientRect(const SheetRect& rect, ColorValue from, ColorValue to, bool sideways);
    // A button.
    void drawBevel(const SheetRect& rect, bool pressed);

    // ---- Lines
    void line(VxPoint from, VxPoint to);
    void moveTo(VxPoint point) { m_currentPoint = point; }
    void lineTo(VxPoint point);
    void polyline(Points points);
    // See splinePoints.
    void drawSpline(Points points, int32_t steps, double tension);

    // ---- The font. Superscripts and subscripts are smaller than their font says. All sizes are pixels.
    void setFont(const xlsFont& font);
    const xlsFont& font() const { return m_font; }
    const CTextMeasure& textMeasure() const { return m_measure; }
    int32_t fontHeight() const { return m_fontHeight; }
    int32_t fontAscent() const { return m_fontAscent; }
    int32_t fontDescent() const { return m_fontDescent; }
    int32_t charWidth(char16_t unit) const;
    int32_t measureText(std::u16string_view text) const;

    // ---- Runs of text, in the order in which they are seen, from their top left corner
    void textOut(std::u16string_view text, VxPoint at);
    // With the font's underline and strike-out, raised or lowered as it says.
    void drawTextScript(std::u16string_view text, VxPoint at);
    // The same, turned clockwise by `degrees` about `centre`, else about its own start.
    void drawTextAngle(std::u16string_view text, VxPoint at, int32_t degrees,
                       std::optional<VxPoint> centre = {});

private:
    RasterPen makePen(int32_t shade) const;
    RasterBrush makeBrush();
    const EngineBitmap* fillPicture();
    void fillWith(const SheetRect& rect, RasterBrush brush);
    std::vector<VxPoint> toCanvas(Points points) const;
    void realizeFont();
    void decorate(std::u16string_view text, VxPoint at, int32_t degrees, VxPoint centre);

    int32_t m_dpi;
    int32_t m_zoom;
    VxPoint m_currentPoint;

    xlsFont m_font;
    CTextMeasure m_measure;
    int32_t m_fontHeight = 0;
    int32_t m_fontAscent = 0;
    int32_t m_fontDescent = 0;

    // The picture fill that was decoded last: the bars of a series all have the same.
    int32_t m_pictureIndex = -1;
    std::unique_ptr<EngineBitmap> m_picture;
};

// A cardinal spline through the points, in `steps` pieces from each to the next. It is smooth all round when
// the last point is the first.
std::vector<VxPoint> splinePoints(Painter::Points points, int32_t steps, double tension);

// Counter-clockwise on the screen.
VxPoint rotatePoint(VxPoint point, VxPoint centre, double radians);

}  // namespace kx::sheet
