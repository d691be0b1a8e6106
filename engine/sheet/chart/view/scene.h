// A chart that is laid out: its figures in the order in which they are drawn, each with the item that it
// belongs to. Drawing and hit testing read the same list, so what is hit at a point is what was drawn there
// last. A scene refers to nothing of the chart.
#pragma once

#include <optional>

#include "engine/sheet/chart/model/frame_format.h"
#include "engine/sheet/chart/view/text_block.h"

namespace kx::chart {

// Names an element of the model, so that it outlives a layout.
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

    // ---- Building. Fills and lines are taken as they are, automatic or not. What is invisible can be hit.

    // With the shadow, if it has one.
    void addRect(const xlsChartItem& item, const xlsChartFrameFormat& look, const SheetRect& rect);
    void addEllipse(const xlsChartItem& item, const xlsChartFrameFormat& look, const SheetRect& rect,
                    bool shaded = false);
    void addPolygon(const xlsChartItem& item, const xlsChartFrameFormat& look, std::span<const Point> corners,
                    int32_t shade = 0);
    // A polygon that has neighbours. Without an outline it is made a little larger, or the background would
    // show through between their soft edges.
    void addFace(const xlsChartItem& item, const xlsChartFrameFormat& look, std::span<const Point> corners,
                 int32_t shade = 0);
    // Nothing is added for an invisible line.
    void addPolyline(const xlsChartItem& item, const xlsLineAttr& line, std::span<const Point> points);
    // Upright and level ones lie on whole pixels.
    void addLine(const xlsChartItem& item, const xlsLineAttr& line, Point from, Point to);
    void addText(const xlsChartItem& item, TextBlock text, Point centre);

    // What is added while it lives shows only within the rectangle. A scene has one such rectangle.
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

    // ---- Using

    // From the painter's origin. Changes its attributes and font.
    void draw(Painter& painter) const;
    // Of kind `none` beside all figures.
    xlsChartItem hitTest(Point point) const;
    // Around all figures of the item; nothing if it has none.
    std::optional<SheetRect> boundsOf(const xlsChartItem& item) const;

    // Of the texts that are level or upright.
    std::vector<SheetRect> textBoxes() const;

    const std::vector<Figure>& figures() const { return m_figures; }
    // Of polygons and polylines.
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

}  // namespace kx::chart
