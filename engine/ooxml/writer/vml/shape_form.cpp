/*
 * Picks how a frame's outline goes into VML: as a simple element, a numbered shape type or a path
 * of its own, and writes the definition that a numbered form refers to. FindShapeForm sorts by the
 * kind of drawing object and hands presets to FormOfPreset, which falls back to a path where a
 * type number cannot carry the geometry. The pathAttribute of the result is measured in the given
 * size, so WriteShapeType must get the same size.
 */
#include "engine/ooxml/writer/vml/shape_form.h"

#include <algorithm>
#include <cmath>

#include "engine/common/numbers.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/writer/vml/values.h"
#include "engine/shape/preset/preset_adjust.h"
#include "engine/shape/preset/preset_dispatch.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/drawing_outline.h"

namespace kx::vml {
namespace {

using Kind = ShapeForm::Kind;

constexpr int32_t kStraightConnector = 32;
// A left-out coordinate is 0, and r draws relative to the current point: from 0,0 to 0,21600,
// right by 21600, then to 21600,0 and closed.
constexpr const char* kBoxPath = "m,l,21600r21600,l21600,xe";
constexpr const char* kLinePath = "m,l21600,21600e";
constexpr const char* kTextLinesPath = "m,l21600,m,21600l21600,21600e";

// The commands of a path share one iterator over its points, so there must be as many points as
// they use: one for a move or a line, three for a curve, none for a close. A move to 0,0, a line
// to 100,50 and a close give "m0,0l100,50xe".
std::string PathText(const ShapeOutline& outline) {
    std::string text;
    for (const OutlinePath& path : outline.paths) {
        auto point = path.points.begin();
        auto add = [&](char command, int count) {
            for (int i = 0; i < count; ++i, ++point)
                text += (i == 0 ? command : ',') +
                        PairText(ToInt(RoundHalfAwayD(point->x)), ToInt(RoundHalfAwayD(point->y)));
        };
        for (PathCommand command : path.commands) {
            if (command == PathCommand::moveTo) add('m', 1);
            if (command == PathCommand::lineTo) add('l', 1);
            if (command == PathCommand::curveTo) add('c', 3);
            if (command == PathCommand::close) text += 'x';
        }
        if (path.fill == PathFill::none) text += "nf";
        if (!path.stroked) text += "ns";
        text += 'e';
    }
    return text;
}

ShapeForm Freeform(const ShapeOutline& outline) {
    return {.kind = Kind::freeform, .pathAttribute = PathText(outline)};
}

ShapeForm Box(bool hasText) {
    return hasText ? ShapeForm{.kind = Kind::typed, .shapeType = CPresetShape::kTextBox} : ShapeForm();
}

std::string AdjustText(const ShapeAdjusts& adjusts) {
    std::string text;
    // A missing value keeps its place by its comma, and commas at the end are cut: nothing, 5400,
    // nothing gives ",5400". Without any value, npos + 1 is 0 and the text stays empty.
    for (const std::optional<int32_t>& value : adjusts.values)
        text += (value ? std::to_string(*value) : "") + ',';
    return text.substr(0, text.find_last_not_of(',') + 1);
}

double ArcSizeOf(const CPresetShape& shape) {
    // The divisor is a double in both cases, so nothing is lost to integer division: 25000 in
    // drawing units gives 0.25.
    constexpr double kUsual = 1.0 / 6, kDrawingUnits = 100000;
    const std::optional<int32_t> radius = shape.m_AdjustValues[0];
    return radius ? *radius / (shape.m_bOoxmlAdjusts ? kDrawingUnits : kBinarySquare) : kUsual;
}

ShapeForm FormOfPreset(const CPresetShape& shape, VxPoint size, bool hasText) {
    const ShapeGeometry geometry = shape.toShapeItem({0, 0, size.x, size.y}).geometry;
    if (!geometry.isPreset()) return Freeform(geometry.outline());
    const int32_t type = geometry.type();
    switch (type) {
        case CPresetShape::kRectangle:
        case CPresetShape::kPictureFrame:
        case CPresetShape::kTextBox:
            return Box(hasText);
        case CPresetShape::kRoundRectangle:
            return {.kind = Kind::roundRect, .arcSize = ArcSizeOf(shape)};
        case CPresetShape::kEllipse:
            return {.kind = Kind::oval};
        case CPresetShape::kLine:
        case kStraightConnector:
            return {.kind = Kind::typed, .shapeType = kStraightConnector};
    }
    if (shape.isTextEffect())
        return {.kind = Kind::typed, .shapeType = type, .adjust = AdjustText(geometry.adjusts())};
    // An arc of that type fills its whole frame.
    if (type > CPresetShape::kTextBox || type == msosptArc) return Freeform(geometry.outline());
    // Without a result, the type number cannot stand for this geometry, and the outline is written
    // out instead.
    const std::optional<ShapeAdjusts> adjusts = FindBinaryAdjusts(type, size.x, size.y, geometry.adjusts());
    if (!adjusts) return Freeform(geometry.outline());
    ShapeForm form{.kind = Kind::typed, .shapeType = type, .adjust = AdjustText(*adjusts)};
    // Changed values need an outline for this shape alone. With the defaults the path stays empty,
    // and one definition of the type serves shapes of any size.
    if (!form.adjust.empty()) form.pathAttribute = PathText(geometry.outline());
    return form;
}

}  // namespace

ShapeForm FindShapeForm(const CFrame& frame, VxPoint size, bool hasText) {
    // The preset wins over the frame's own drawing object; with neither, the frame is treated as a
    // plain box.
    const CDrawObject* object = frame.m_pShapeAttr ? frame.m_pShapeAttr.get() : frame.getDrawObject();
    if (const auto* preset = dynamic_cast<const CPresetShape*>(object))
        return FormOfPreset(*preset, size, hasText);
    // A line from 100,0 to 0,50 gets flipH alone, as only x decreases.
    if (const auto* line = dynamic_cast<const CLineObject*>(object))
        return {.kind = Kind::typed,
                .shapeType = kStraightConnector,
                .flipH = line->m_ptStart.x > line->m_ptEnd.x,
                .flipV = line->m_ptStart.y > line->m_ptEnd.y};
    if (dynamic_cast<const CEllipseObject*>(object)) return {.kind = Kind::oval};
    const auto* box = dynamic_cast<const CRectObject*>(object);
    // A rounding of 100 gives 0.5, half the shorter side.
    if (box && box->m_nRounding != 0) return {.kind = Kind::roundRect, .arcSize = box->m_nRounding / 200.0};
    return box || !object ? Box(hasText) : Freeform(GetFigureOutline(*object, size));
}

void WriteShapeType(XmlElementNode& parent, const std::string& id, const ShapeForm& form, VxPoint size) {
    const int32_t type = form.shapeType;
    const VxPoint space = form.pathAttribute.empty() ? VxPoint(kBinarySquare, kBinarySquare) : size;
    XmlElementNode& element = parent.addChildElement("v:shapetype").addAttribute("id", id);
    element.addAttribute("coordsize", PairText(std::max(space.x, 1), std::max(space.y, 1)))
        .addIntAttribute("o:spt", type);
    if (type == kStraightConnector) {
        element.addAttribute("o:oned", "t").addAttribute("path", kLinePath).addAttribute("filled", "f");
        element.addChildElement("v:path").addAttribute("arrowok", "t").addAttribute("fillok", "f");
    } else if (IsTextEffectShapeType(type)) {
        element.addAttribute("path", kTextLinesPath)
            .addChildElement("v:path")
            .addAttribute("textpathok", "t");
        element.addChildElement("v:textpath").addAttribute("on", "t").addAttribute("fitshape", "t");
    } else if (type == CPresetShape::kPictureFrame) {
        element.addAttribute("path", kBoxPath).addAttribute("filled", "f").addAttribute("stroked", "f");
        element.addChildElement("v:stroke").addAttribute("joinstyle", "miter");
    } else {
        // An own path comes first, then the fixed box, then the preset drawn at the size of space.
        // That is also what coordsize states, so the two must change together.
        element.addAttribute("path", !form.pathAttribute.empty() ? form.pathAttribute
                                     : type == CPresetShape::kTextBox
                                         ? kBoxPath
                                         : PathText(loadPreset(type, space.x, space.y)));
        element.addChildElement("v:stroke").addAttribute("joinstyle", "miter");
        if (IsOpenType(type)) element.addChildElement("v:path").addAttribute("arrowok", "t");
    }
}

}  // namespace kx::vml
