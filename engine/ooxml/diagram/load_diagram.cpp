// Converts a diagram to shapes. Newer files contain the shapes of the last layout; otherwise the diagram is
// laid out from its data.
#include <cstdlib>

#include "engine/common/errors.h"
#include "engine/ooxml/diagram/draw.h"
#include "engine/ooxml/diagram/evaluate.h"
#include "engine/ooxml/diagram/place.h"
#include "engine/ooxml/drawing/graphic_frame.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/package.h"

namespace kx::dml {

namespace {

class StoredDrawing : public ElementHandler {
public:
    GroupShapeHandler tree;

    void startElement(ElementEvent& event) override {
        // Only the shape tree is of interest; its children go to the group, from which
        // ReadStoredShapes takes them.
        if (XmlLocalName(event.name) == "spTree") HandChildrenTo(tree, event);
    }
};

// Whether the text is approximately at its default position in the shape.
bool HasTextInPlace(const ShapeHandler& shape) {
    // Text with a rotation of its own needs a separate box, however well the edges agree.
    if (shape.txXfrm->rot != 0) return false;
    const VxRect box = shape.getTransform().rect(), text = shape.txXfrm->rect();
    auto isNear = [](int64_t a, int64_t b, int64_t from, int64_t to) {
        // Allows a twentieth of the side without dividing: for a width of 2000 an edge may be off
        // by 100. A side of zero length demands equality.
        return std::abs(a - b) * 20 <= to - from;
    };
    return isNear(box.left, text.left, box.left, box.right) &&
           isNear(box.right, text.right, box.left, box.right) &&
           isNear(box.top, text.top, box.top, box.bottom) &&
           isNear(box.bottom, text.bottom, box.top, box.bottom);
}

DiagramShapes ReadStoredShapes(OpcPackage& package, const DiagramGraphic& diagram, const std::string& relId) {
    const OpcRelationship* link = package.relationshipsOf(diagram.partName).findById(relId);
    StoredDrawing drawing;
    // An empty result makes loadDiagram lay out the diagram itself.
    if (!link || !package.parseItem(link->target, {&drawing})) return {};
    DiagramShapes shapes;
    for (auto& object : drawing.tree.children) {
        auto* shape = shapes.emplace_back(std::move(object))->as<ShapeHandler>();
        if (!shape || !shape->txBody || !shape->txXfrm || HasTextInPlace(*shape)) continue;
        // Taking the text out keeps it from being shown twice, in the shape and in the new box.
        // The exchange also leaves the optional empty, which a plain move would not.
        std::optional<TextBodyHandler> text = std::exchange(shape->txBody, std::nullopt);
        // The separate box does not turn with the shape, so the shape's rotation is added to that
        // of the text.
        shape->txXfrm->rot = NormalDegrees(shape->txXfrm->rot + shape->getTransform().rot);
        if (!text->plainText().empty())
            shapes.push_back(MakeTextOnlyShape(*shape->txXfrm, std::move(*text), shape->style));
    }
    return shapes;
}

DiagramShapes LayOutShapes(OpcPackage& package, const DiagramGraphic& diagram, DiagramDataModel& data,
                           const VxRect& box, const DmlTheme& theme) {
    DiagramLayoutDef layout;
    DiagramStyleDef styles;
    // All three parts are required. Styles and colours are read into the same object, one after
    // the other.
    if (!package.parseRelatedPart({&layout}, diagram.partName, "diagramLayout", diagram.layoutRelId) ||
        !package.parseRelatedPart({&styles}, diagram.partName, "diagramQuickStyle", diagram.styleRelId) ||
        !package.parseRelatedPart({&styles}, diagram.partName, "diagramColors", diagram.colorsRelId))
        return {};
    data.connect();
    try {
        // One budget covers both evaluation and layout, so it limits their sum.
        WorkBudget budget;
        const std::unique_ptr<DiagramNode> root = EvaluateLayout(layout, data, budget);
        if (!root) return {};
        // Twips become millimetres: 5669 of them are about 100 mm.
        layoutDiagram(*root, {box.width() / kTwipsOfMillimetre, box.height() / kTwipsOfMillimetre}, theme,
                      budget);
        return drawDiagram(*root, styles, theme.colorScheme.mappedContext());
    } catch (const DamagedData&) {
        // Damaged data costs only this diagram; other exceptions pass through.
        return {};
    }
}

void MoveBy(ShapeTreeElementHandler& shape, VxPoint distance) {
    // A shape without an offset stays as it is, but the children of a group are still visited.
    if (auto& offset = shape.spPr.transform.offset) offset = {offset->x + distance.x, offset->y + distance.y};
    if (auto* group = shape.as<GroupShapeHandler>())
        for (const auto& child : group->children) MoveBy(*child, distance);
}

std::unique_ptr<ShapeHandler> MakeBackground(const ShapePropertiesHandler& look, const VxRect& box) {
    auto shape = std::make_unique<ShapeHandler>();
    shape->spPr = look;
    shape->spPr.setPresetGeometry("rect");
    constexpr auto kEmuOfTwip = static_cast<double>(LengthUnit::twip);
    // The corner is zero because loadDiagram later shifts the background together with the other
    // shapes. The extent goes from twips to EMU, so 1440 becomes 914400.
    shape->spPr.transform.offset = VxPoint();
    shape->spPr.transform.extent = VxPoint::fromDoubles(box.width() * kEmuOfTwip, box.height() * kEmuOfTwip);
    return shape;
}

}  // namespace

DiagramShapes loadDiagram(OpcPackage& package, const DiagramGraphic& diagram, const VxRect& box,
                          const DmlTheme* theme) {
    static const DmlTheme kNoTheme;
    DiagramDataModel data;
    if (!package.parseRelatedPart({&data}, diagram.partName, "diagramData", diagram.dataRelId)) return {};
    DiagramShapes shapes = ReadStoredShapes(package, diagram, data.drawingRelId);
    if (shapes.empty()) shapes = LayOutShapes(package, diagram, data, box, theme ? *theme : kNoTheme);
    // Without shapes no background is added, so a failure stays an empty result. It goes first
    // because the list runs from back to front.
    if (!shapes.empty() && (data.background.fill || data.background.line))
        shapes.insert(shapes.begin(), MakeBackground(data.background, box));
    for (const auto& shape : shapes) {
        // The shapes arrive in EMU and unplaced, while the corner of the box is in twips, so the
        // shift has to follow place().
        shape->place();
        MoveBy(*shape, box.topLeft());
    }
    return shapes;
}

}  // namespace kx::dml
