// The result of a chart's layout: its figures in drawing order, each with the item that it belongs to.
// Drawing and hit testing use the same list, so a hit test finds the topmost figure at a point. A scene has
// no references to the chart.
#pragma once

#include <optional>

#include "engine/sheet/chart/model/frame_format.h"
#include "engine/sheet/chart/view/text_block.h"

namespace kx::chart {

// Identifies an element of the model independently of a layout.
struct xlsChartItem {
    ItemKind kind = ItemKind::none;
    int32_t series = -1;
    int32_t point = -1;
    std::optional<AxisId> axis;  // of axes, gridlines and their titles
    bool isUnitsLabel = false;   // of titles

    static xlsChartItem ofAxis(ItemKind kind, AxisId id) { return {.kind = kind, .axis = id}; }
    friend bool operator==(const xlsChartItem&, const xlsChartItem&) = default;
};

class Scene {
public:
    enum class Shape : uint8_t { rect, ellipse, shadedEllipse, polygon, polyline, text };

    struct Figure {
        xlsChartItem item;
        SheetRect bounds;  // without the width of its line
        uint32_t look = 0;
        uint32_t first = 0;  // of its points; of a text, its index
        uint32_t count = 0;
        int16_t shade = 0;  // see Painter::pendingShade
        Shape shape = Shape::rect;
        bool isClipped = false;
    };

    // ---- Building. Fills and lines must be resolved; automatic ones get no defaults. Invisible figures can
    // be hit.

    // With the shadow, if it has one.
    void addRect(const xlsChartItem& item, const xlsChartFrameFormat& look, const SheetRect& rect);
    void addEllipse(const xlsChartItem& item, const xlsChartFrameFormat& look, const SheetRect& rect,
                    bool shaded = false);
    void addPolygon(const xlsChartItem& item, const xlsChartFrameFormat& look, std::span<const Point> corners,
                    int32_t shade = 0);
    // A polygon with adjacent ones. Without an outline it is made slightly larger, or the background would
    // show through between the antialiased edges.
    void addFace(const xlsChartItem& item, const xlsChartFrameFormat& look, std::span<const Point> corners,
                 int32_t shade = 0);
    // Nothing is added for an invisible line.
    void addPolyline(const xlsChartItem& item, const xlsLineAttr& line, std::span<const Point> points);
    // Vertical and horizontal lines are aligned to whole pixels.
    void addLine(const xlsChartItem& item, const xlsLineAttr& line, Point from, Point to);
    void addText(const xlsChartItem& item, TextBlock text, Point centre);

    // Figures added during its lifetime are clipped to the rectangle. A scene can have only one such
    // rectangle.
    class Clip {
    public:
        Clip(Scene& scene, const SheetRect& rect) : m_scene(scene) {
            scene.m_clip = rect, scene.m_clips = true;
        }
        ~Clip() { m_scene.m_clips = false; }
        Clip(const Clip&) = delete;

    private:
        Scene& m_scene;
    };

    // ---- Drawing and hit testing

    // Draws all figures from the painter's origin. Changes the painter's attributes and font.
    void draw(Painter& painter) const;
    // Returns an item of kind `none` where there is no figure.
    xlsChartItem hitTest(Point point) const;
    // The bounds of all figures of the item; nothing if it has none.
    std::optional<SheetRect> boundsOf(const xlsChartItem& item) const;

    // The boxes of all texts at right angles.
    std::vector<SheetRect> textBoxes() const;

    const std::vector<Figure>& figures() const { return m_figures; }
    // The points of a polygon or polyline.
    std::span<const Point> pointsOf(const Figure& figure) const {
        return std::span(m_points).subspan(figure.first, figure.count);
    }
    const xlsChartFrameFormat& lookOf(const Figure& figure) const { return m_looks[figure.look]; }
    const TextBlock& textOf(const Figure& figure) const { return m_texts[figure.first].text; }

private:
    struct PlacedText {
        TextBlock text;
        Point centre;
    };

    Figure& add(const xlsChartItem& item, Shape shape, const xlsChartFrameFormat& look,
                const SheetRect& bounds);
    Figure& add(const xlsChartItem& item, Shape shape, const xlsChartFrameFormat& look,
                std::span<const Point> points);
    void draw(Painter& painter, const Figure& figure) const;
    void drawShape(Painter& painter, const Figure& figure) const;
    bool contains(const Figure& figure, Point point) const;

    std::vector<Figure> m_figures;
    std::vector<Point> m_points;
    std::vector<xlsChartFrameFormat> m_looks;
    std::vector<PlacedText> m_texts;
    SheetRect m_clip;
    bool m_clips = false;
};

// Draws the shadow of a rectangle. The rectangle itself must be drawn afterwards.
void DrawShadow(Painter& painter, const xlsChartShadow& shadow, SheetRect rect);

}  // namespace kx::chart
