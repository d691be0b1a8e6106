/*
 * Turns a diagram tree that has been laid out into a list of shapes, from back to front. A first
 * walk collects the nodes to draw with their stacking order and counts the nodes of each style
 * label; only then can drawing start, since a style may depend on the final count. Each node gives
 * a shape, a separate text shape, or both. The author's changes replace parts of the look that
 * comes from the layout.
 */
#include "engine/ooxml/diagram/draw.h"

#include <algorithm>
#include <tuple>

#include "engine/common/numbers.h"
#include "engine/ooxml/diagram/text_fit.h"
#include "engine/ooxml/drawing/custom_geometry.h"
#include "engine/ooxml/drawing/measures.h"

namespace kx::dml {

namespace {

constexpr auto kEmuOfMillimetre = static_cast<double>(LengthUnit::millimetre);

// Adjustments of this kind are in 60000ths of a degree, the others in 100000ths: 90 for a pie
// becomes 5400000, and 0.5 for a rounded corner 50000.
bool IsAngle(std::string_view shape, int32_t index) {
    if (shape == "circularArrow" || shape == "leftCircularArrow") return index >= 2 && index <= 4;
    return index <= 2 && (shape == "pie" || shape == "blockArc" || shape == "arc" || shape == "chord");
}

// The layout has the box after rotation, DrawingML the one before it.
ShapeTransform TransformOf(const DiagramNode& node) {
    ShapeTransform transform;
    transform.offset =
        VxPoint::fromDoubles(node.box.left * kEmuOfMillimetre, node.box.top * kEmuOfMillimetre);
    transform.extent =
        VxPoint::fromDoubles(node.box.width * kEmuOfMillimetre, node.box.height * kEmuOfMillimetre);
    // A line needs no rotation or flip, as its points already have their final positions.
    if (!node.line.empty()) return transform;
    // Quarter turns of the shape exchange width and height, which is needed at 90 and 270 degrees
    // but not at 0 or 180. The other two rotations are only added below and do not affect the box.
    if (NormalDegrees(node.shape.rot) % 180 == 90) transform.turnBoxByQuarter();
    // Nodes without a presentation point use an empty set, whose angle of 0 and unset flips change
    // nothing.
    const DiagramPrSet plain, &custom = node.presPoint ? node.presPoint->prSet : plain;
    transform.rot = NormalDegrees(node.shape.rot + node.rotation + custom.custAng);
    transform.flipH = custom.custFlipHor;
    transform.flipV = custom.custFlipVert;
    return transform;
}

void DrawAsLine(const DiagramNode& node, ShapePropertiesHandler& look) {
    // The points are relative to the corner of the box: with the box at 10 mm, a point at 30 mm is
    // 20 mm into the shape.
    std::vector<VxPoint> points;
    for (DiagramPosition point : node.line)
        points.push_back(VxPoint::fromDoubles((point.x - node.box.left) * kTwipsOfMillimetre,
                                              (point.y - node.box.top) * kTwipsOfMillimetre));
    look.presetGeometry.reset();
    look.custGeom = std::make_shared<PathListHandler>();
    look.custGeom->addPolyline(points);
    // Comes after the author's look has been applied, so that a fill from there does not fill the
    // area of an open line. The line properties from there are kept, and only the ends are set.
    look.noFill = true;
    if (!look.line) look.line.emplace();
    if (node.hasArrowAtBegin()) look.line->headEnd = {DmlLineEnd::Type::arrow};
    if (node.hasArrowAtEnd()) look.line->tailEnd = {DmlLineEnd::Type::arrow};
}

// Changes by the author are stored in the presentation point, or in the point whose text the shape shows.
void ApplyCustomLook(const DiagramNode& node, ShapePropertiesHandler& look) {
    // The presentation point comes second, so its changes win over those of the data point.
    for (const DiagramPoint* point :
         {node.dataPoints.empty() ? nullptr : node.dataPoints.front(), node.presPoint}) {
        if (!point) continue;
        const ShapePropertiesHandler& custom = point->spPr;
        // Both members are copied together, so that a custom fill also removes an earlier "no
        // fill", and the other way round.
        if (custom.fill || custom.noFill)
            std::tie(look.fill, look.noFill) = std::pair(custom.fill, custom.noFill);
        if (custom.line) look.line = custom.line;
        if (custom.effects) look.effects = custom.effects;
    }
}

class Drawing {
public:
    Drawing(const DiagramStyleDef& styles, const ColorContext& colors) : m_styles(styles), m_colors(colors) {}

    // "zOrderOff" moves a shape by that number of places in the stacking order.
    void collect(const DiagramNode& node) {
        // An invisible node is still needed for its text, unless it has a partner.
        if (node.isVisible() || (node.fontSize > 0 && !node.textPartner)) {
            const int64_t offset = node.shape.zOrderOff;
            // Doubling leaves odd numbers free between the nodes. The node with index 2 and an
            // offset of -1 gets 2 * 1 - 1 = 1, between the first (0) and the second (2); index 0
            // with an offset of 1 gets 3, between the second (2) and the third (4).
            m_nodes.emplace_back(2 * (std::ssize(m_nodes) + offset) + (offset > 0) - (offset < 0), &node);
            ++m_labelCounts[labelOf(node)];
        }
        const size_t count = node.children.size();
        // The order of the walk decides both the stacking and the position among nodes of the same
        // label.
        for (size_t i = 0; i < count; ++i)
            collect(*node.children[node.definition.childrenInReverse ? count - 1 - i : i]);
    }

    DiagramShapes draw() {
        std::ranges::stable_sort(m_nodes, {}, [](const auto& entry) { return entry.first; });
        for (const auto& [order, node] : m_nodes) drawNode(*node);
        return std::move(m_shapes);
    }

private:
    // Used for counting and for drawing, so it has to give the same label for a node both times.
    static std::string labelOf(const DiagramNode& node) {
        if (node.presPoint && !node.presPoint->prSet.presStyleLbl.empty())
            return node.presPoint->prSet.presStyleLbl;
        if (!node.definition.styleLbl.empty()) return node.definition.styleLbl;
        if (!node.is(DiagramNode::Algorithm::conn)) return "node1";
        return node.line.empty() ? "sibTrans2D1" : "parChTrans1D2";
    }

    std::optional<ShapeStyleHandler> styleOf(const DiagramNode& node) {
        const std::string name = labelOf(node);
        // The number advances even if a style is given below, so that later nodes keep their
        // position. Three nodes with the same label get 0, 1 and 2 of 3, in drawing order.
        int32_t index = m_labelsDrawn[name]++, count = m_labelCounts[name];
        if (node.presPoint) {
            const DiagramPrSet& given = node.presPoint->prSet;
            if (given.style) return given.style;
            // A count of 0 means that the file has none, and the counted numbers remain.
            if (given.presStyleCnt > 0)
                std::tie(index, count) = std::pair(given.presStyleIdx, given.presStyleCnt);
        }
        if (node.point.prSet.style) return node.point.prSet.style;
        const DiagramStyleLabel* label = m_styles.findStyleLabel(name);
        return label ? std::optional(label->styleFor(index, count, m_colors)) : std::nullopt;
    }

    void drawNode(const DiagramNode& node) {
        const std::optional<ShapeStyleHandler> style = styleOf(node);
        const DiagramNode& textNode = node.textPartner ? *node.textPartner : node;
        std::optional<TextBodyHandler> text = TextOfNode(textNode);
        ShapeTransform transform = TransformOf(node);
        if (node.isVisible()) {
            auto shape = std::make_unique<ShapeHandler>();
            shape->style = style;
            shape->spPr = GeometryOfNode(node);
            shape->spPr.transform = transform;
            ApplyCustomLook(node, shape->spPr);
            if (!node.line.empty()) DrawAsLine(node, shape->spPr);
            // Text stays in its shape only if nothing is rotated and it has no partner. The
            // exchange leaves the optional empty, which a plain move would not, so that the text
            // is not drawn a second time below.
            if (transform.rot == 0 && !node.textPartner) shape->txBody = std::exchange(text, std::nullopt);
            m_shapes.push_back(std::move(shape));
        }
        if (!text) return;
        if (node.textPartner) transform = TransformOf(textNode);
        // The text turns with its shape, but is turned back by quarters until it is legible.
        if (transform.liesOnItsSide()) transform.turnBoxByQuarter();
        // Subtracts the nearest multiple of 90, which leaves a tilt of at most 45 degrees to
        // either side: 100 becomes 10, and 350 becomes -10 before it is normalised.
        transform.rot = NormalDegrees(transform.rot - (transform.rot + 45) / 90 * 90);
        m_shapes.push_back(MakeTextOnlyShape(transform, std::move(*text), style));
    }

    const DiagramStyleDef& m_styles;
    ColorContext m_colors;
    std::vector<std::pair<int64_t, const DiagramNode*>> m_nodes;
    // For files without presentation points.
    std::map<std::string, int32_t> m_labelCounts;
    std::map<std::string, int32_t> m_labelsDrawn;
    DiagramShapes m_shapes;
};

}  // namespace

ShapePropertiesHandler GeometryOfNode(const DiagramNode& node) {
    ShapePropertiesHandler form;
    // A preset geometry in the presentation point replaces that of the layout together with its
    // adjustments, since adjustments only make sense for the shape they were made for.
    if (node.presPoint && node.presPoint->spPr.presetGeometry) {
        form.presetGeometry = node.presPoint->spPr.presetGeometry;
        form.adjustValues = node.presPoint->spPr.adjustValues;
        return form;
    }
    // "conn" is no preset shape of DrawingML, so a rectangle stands in; for a node with a line,
    // `DrawAsLine` replaces it.
    form.setPresetGeometry(node.shape.type == "conn" ? "rect" : node.shape.type);
    for (const auto& [index, value] : node.shape.adj)
        form.adjustValues.push_back({"adj" + std::to_string(index),
                                     ToInt(value * (IsAngle(node.shape.type, index) ? 60000 : 100000))});
    return form;
}

std::unique_ptr<ShapeHandler> MakeTextOnlyShape(const ShapeTransform& transform, TextBodyHandler text,
                                                const std::optional<ShapeStyleHandler>& style) {
    auto shape = std::make_unique<ShapeHandler>();
    shape->spPr.setPresetGeometry("rect");
    shape->spPr.transform = transform;
    // The flips of the shape are not passed on to the text's own box.
    shape->spPr.transform.flipH = shape->spPr.transform.flipV = false;
    shape->spPr.noFill = true;
    shape->txBody = std::move(text);
    // Only the font reference is taken over, as the line, fill and effects of the style would draw
    // a second shape around the text.
    if (style) shape->style.emplace().fontRef = style->fontRef;
    return shape;
}

DiagramShapes drawDiagram(DiagramNode& root, const DiagramStyleDef& styles, const ColorContext& colors) {
    Drawing drawing(styles, colors);
    drawing.collect(root);
    return drawing.draw();
}

}  // namespace kx::dml
