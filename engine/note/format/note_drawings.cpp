/*
 * Passes a frame's drawn figure, cast to a type that ListFields knows, to one field visitor, so
 * that reading and writing choose the type in the same way, and handles the optional shape
 * attributes beside it.
 */
#include "engine/note/format/note_drawings.h"

#include "engine/note/format/exact_values.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"

namespace kx::note {

namespace {

// Calls `visit` with the figure of a drawing frame, as its actual type.
template <typename Visit>
void WithFigure(const CFrame& frame, Visit visit) {
    // A frame without a draw object matches none of these casts, so `visit` is not called and no
    // tv:figure is written.
    const auto visitAs = [&]<typename Figure>(std::type_identity<Figure>) {
        if (auto* figure = dynamic_cast<Figure*>(frame.getDrawObject())) visit(*figure);
    };
    visitAs(std::type_identity<CLineObject>());
    visitAs(std::type_identity<CRectObject>());
    visitAs(std::type_identity<CPolygonObject>());
    visitAs(std::type_identity<CQuarterArcObject>());
    visitAs(std::type_identity<CAngleArcObject>());
    // ListFields has no overload for an ellipse, so only its CDrawAttr part is visited.
    if (auto* ellipse = dynamic_cast<CEllipseObject*>(frame.getDrawObject()))
        visit(static_cast<CDrawAttr&>(*ellipse));
}

}  // namespace

void ReadDrawings(Element record, CFrame& frame) {
    WithFigure(frame, [&](auto& figure) { ReadFields(record["tv:figure"], figure); });
    // The element's presence alone creates the shape, which is why WriteDrawings adds tv:shape
    // even when no field differs from its default.
    if (const Element shape = record["tv:shape"])
        ReadFields(shape, *(frame.m_pShapeAttr = std::make_unique<CPresetShape>()));
}

void WriteDrawings(XmlElementNode& record, const CFrame& frame) {
    WithFigure(frame, [&](const auto& figure) { WriteFields(record.addChildElement("tv:figure"), figure); });
    if (frame.m_pShapeAttr) WriteFields(record.addChildElement("tv:shape"), *frame.m_pShapeAttr);
}

}  // namespace kx::note
