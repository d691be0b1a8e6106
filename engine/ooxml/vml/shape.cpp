/*
 * Builds a tree of shape records from the stream of XML element events. CreateShape recognises an
 * element, and the constructor first copies the referenced shape type and then lays the element's
 * own attributes over it. Child elements arrive at startElement, which refines the record, starts
 * a member of a group or hands the text box to another handler. At the end of an element
 * FinishShape files a shape type in the shared context, so a type must be complete before a shape
 * that refers to it begins. Geometry stays in the group's own coordinates until mapChild converts
 * it.
 */
#include "engine/ooxml/vml/shape.h"

#include <algorithm>
#include <cmath>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/ooxml/frames/placement_words.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/vml/geometry.h"
#include "engine/shape/geometry/shape_item.h"

namespace kx::vml {

namespace {

using Kind = Shape::Kind;

// A group at this depth creates no members; shapes inside it fall through to the skipping branch
// of startElement.
constexpr int kDeepestGroup = 32;
// CreatePresetShape copies the whole list into m_AdjustValues, so this limit must not exceed the
// room there.
constexpr size_t kMostAdjustValues = 10;

// clang-format off
constexpr Named<Kind> kElements[] = {
    {"shape", Kind::shape}, {"image", Kind::shape}, {"rect", Kind::rect}, {"roundrect", Kind::roundRect},
    {"oval", Kind::oval}, {"line", Kind::line}, {"polyline", Kind::polyline}, {"group", Kind::group},
    {"curve", Kind::curve}, {"arc", Kind::arc},
    {"shapetype", Kind::shapeType}, {"background", Kind::background}};
// clang-format on

void ReadPair(std::string_view text, VxPoint& pair) {
    // A number that is missing or does not parse keeps the value that the pair had, such as that
    // of the shape type.
    SetIfGiven(pair.x, ParseBounded(TakeField(text, ", ")));
    SetIfGiven(pair.y, ParseBounded(TakeField(text, ", ")));
}

std::string PairText(VxPoint pair) { return std::to_string(pair.x) + "," + std::to_string(pair.y); }

// "_x0000_s1028" has 1028.
int32_t NumberAtEnd(std::string_view text) {
    // If the text has digits only, the search returns npos, and npos + 1 wraps to 0, so the whole
    // text is parsed. Without digits at the end the rest is empty and the result is 0.
    return ParseBounded(text.substr(text.find_last_not_of("0123456789") + 1)).value_or(0);
}

// Any other word, "tight" and "through" included, gives square wrapping.
WrapMode WrapOf(std::string_view type) {
    return type == "topAndBottom" ? WrapMode::topAndBottom
           : type == "none"       ? WrapMode::none
                                  : WrapMode::square;
}

}  // namespace

Shape::Shape(Context& context, Kind shapeKind, const ElementEvent& event, int depth)
    : kind(shapeKind),
      part(event.partName),
      textInsets(context.textInsets),
      m_context(context),
      m_depth(depth) {
    const AttributeReader attributes(event);
    // Must precede readAttributes, since copying the type overwrites the template fields that the
    // element's own attributes then refine.
    takeType(attributes.text("type"));
    readAttributes(attributes);
}

// A type's id contains its number, so the outline is known even if the type is missing in the file.
void Shape::takeType(std::string_view reference) {
    if (reference.starts_with('#')) reference.remove_prefix(1);
    if (reference.empty()) return;
    // Only the ShapeTemplate part is assigned, so the id, the style and the other fields of the
    // shape itself are not touched. It is a copy; changes to the shape do not reach the type.
    if (auto known = m_context.shapeTypes.find(std::string(reference)); known != m_context.shapeTypes.end())
        static_cast<ShapeTemplate&>(*this) = known->second;
    else if (NumberAtEnd(reference) == kPictureFrameType)
        stroke.on = fill.on = false;
    // Turns "_x0000_t202" into 202. This also serves a known type that states no number, and o:spt
    // can still replace the result in readAttributes.
    if (shapeType == kNoType && reference.starts_with("_x0000_t")) shapeType = NumberAtEnd(reference);
}

void Shape::readAttributes(const AttributeReader& attributes) {
    id = attributes.text("id");
    spid = attributes.text("o:spid");
    href = attributes.text("href");
    altText = attributes.wideText("alt");
    // In a group, bare numbers are read as twips so that they pass unchanged as group coordinates.
    style.parseStyle(attributes.text("style"), lengthUnit());
    SetIfGiven(allowOverlap, attributes.flag("o:allowoverlap"));
    SetIfGiven(isLaidOutInCell, attributes.flag("o:allowincell"));
    ruleShare = std::clamp(attributes.number("o:hrpct", 0).value_or(0), 0, 1000);

    SetIfGiven(fill.on, attributes.flag("filled"));
    SetIfGiven(fill.color, attributes.find("fillcolor"));
    // Kept apart from stroke.on, so that startElement can restore it after a stroke element has
    // been read.
    m_isStroked = attributes.flag("stroked");
    SetIfGiven(stroke.on, m_isStroked);
    SetIfGiven(stroke.color, attributes.find("strokecolor"));
    stroke.readWeight(attributes.text("strokeweight"), m_context.attributeUnit);

    SetIfGiven(shapeType, attributes.number("o:spt", 0));
    ReadPair(attributes.text("coordorigin"), coordOrigin);
    ReadPair(attributes.text("coordsize"), coordSize);
    const std::string_view own = attributes.text("path");
    // For other kinds the path attribute is ignored. The flag is about the element itself and
    // stays false for a path that came with the type.
    hasOwnPath = (kind == Kind::shape || kind == Kind::shapeType) && IsVmlPath(own);
    if (hasOwnPath) path = own;
    std::string_view values = attributes.text("adj");
    for (size_t i = 0; !values.empty() && i < kMostAdjustValues; ++i) {
        // The list grows only past its inherited length. In "10800,,5400" the second field keeps
        // its inherited value, or stays empty if there was none.
        if (i == adjust.size()) adjust.emplace_back();
        SetIfGiven(adjust[i], ParseBounded(TakeField(values, ",")));
    }
    SetIfGiven(arcSize, ParseVmlFraction(attributes.text("arcsize")));

    readPoints(attributes.text("points"));
    if (kind == Kind::arc) readArc(attributes);
    if (kind != Kind::line && kind != Kind::curve) return;
    for (std::string_view point : {"from", "control1", "control2", "to"}) {
        if (kind == Kind::line && point.starts_with("control")) continue;
        const std::string_view pair = attributes.text(point);
        // A missing point becomes "0", which readPoints turns into the point 0,0. A line thus has
        // at least two points and a curve at least four, which ConvertVmlTurn and the path below
        // rely on.
        readPoints(pair.empty() ? "0" : pair);
    }
    if (kind != Kind::curve) return;
    std::string drawn;
    // Writes the points as one Bézier segment, for example "m0,0c10,0,20,10,20,20e". The first
    // point follows "m", the second "c", and the rest are joined by commas.
    for (const VxPoint& point : points)
        drawn += (drawn.empty() ? "m" : &point == &points[1] ? "c" : ",") + PairText(point);
    setOwnPath(drawn + "e", BoundingRectOfPoints(points));
}

void Shape::setOwnPath(std::string drawn, const VxRect& coordinates) {
    hasOwnPath = true;
    path = std::move(drawn);
    coordOrigin = {coordinates.left, coordinates.top};
    // A horizontal or vertical curve has an extent of 0, so at least 1 is used to keep the
    // coordinate size usable as a divisor.
    coordSize = {std::max(coordinates.width(), 1), std::max(coordinates.height(), 1)};
}

// A part of the ellipse in its box, clockwise, with the angles from the top. The fill reaches to the centre.
void Shape::readArc(const AttributeReader& attributes) {
    constexpr int32_t kRadius = 10800;
    std::string arc = "wr0,0," + PairText({2 * kRadius, 2 * kRadius});
    // The usual angles run from the top, at 10800,0, to the right, at 21600,10800.
    for (const auto& [name, usual] : {std::pair("startangle", 0), {"endangle", 90}}) {
        const double angle = DegToRad(attributes.number(name).value_or(usual));
        arc += "," + PairText(VxPoint::fromDoubles(kRadius * (1 + std::sin(angle)),
                                                   kRadius * (1 - std::cos(angle))));
    }
    // The arc is drawn twice: first without a fill, as the visible line, then with lines to the
    // centre and without a stroke, as the filled sector.
    setOwnPath(arc + "nfe" + arc + "l" + PairText({kRadius, kRadius}) + "nsxe",
               {0, 0, 2 * kRadius, 2 * kRadius});
}

// Appends to the points already there. A number that does not parse counts as 0, so later pairs
// stay aligned, and an odd last number gets 0 as its y.
void Shape::readPoints(std::string_view list) {
    auto take = [&] {
        return ParseLength(TakeField(list, ", "), lengthUnit(), LengthUnit::twip).value_or(0);
    };
    while (!list.empty()) {
        // Taken in a statement of its own, because the order in which arguments are evaluated is
        // not fixed and x comes first in the list.
        const double x = take();
        points.push_back(VxPoint::fromDoubles(x, take()));
    }
}

VxRect Shape::box() const {
    // Margins apply only outside groups.
    const double left = style.left + (m_depth > 0 ? 0 : style.marginLeft);
    const double top = style.top + (m_depth > 0 ? 0 : style.marginTop);
    // Lengths in points with two decimals are whole twips, except for floating-point errors.
    auto nearest = [](double x, double y) {
        return VxPoint::fromDoubles(RoundHalfAwayD(x), RoundHalfAwayD(y));
    };
    VxRect bounds = points.empty() ? VxRect(0, 0, 0, 0) : BoundingRectOfPoints(points);
    // A polyline may state its place, and the size of the box that its points begin in.
    const bool hasBox = kind == Kind::polyline && (style.width > 0 || style.height > 0);
    // The points give both size and place here, so the style's position only shifts them.
    if (!points.empty() && !hasBox) return bounds.offsetBy(ToInt(left), ToInt(top));
    const double width = style.width > 0 ? style.width : bounds.width();
    const double height = style.height > 0 ? style.height : bounds.height();
    // The far corner is rounded as a sum rather than the size by itself, so two boxes that meet at
    // an edge round it alike.
    return {nearest(left, top), nearest(left + width, top + height)};
}

// With a box from 1000 to 3000 and a coordinate width of 4000 from origin 0, the scale is 0.5 and
// a member's left of 400 lands at 1200. The corners are sorted afterwards because a negative
// coordinate size swaps them.
VxRect Shape::mapChild(const VxRect& own, const Shape& member) const {
    const double scaleX = coordSize.x != 0 ? (1.0 * own.right - own.left) / coordSize.x : 1;
    const double scaleY = coordSize.y != 0 ? (1.0 * own.bottom - own.top) / coordSize.y : 1;
    auto map = [&](double x, double y) {
        return VxPoint::fromDoubles(own.left + (x - coordOrigin.x) * scaleX,
                                    own.top + (y - coordOrigin.y) * scaleY);
    };
    const VxRect inner = member.box();
    VxRect mapped(map(inner.left, inner.top), map(inner.right, inner.bottom));
    SortCorners(mapped.left, mapped.top, mapped.right, mapped.bottom);
    return mapped;
}

int32_t Shape::shapeNumber() const { return NumberAtEnd(spid.empty() ? id : spid); }

void Shape::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (kind == Kind::group && m_depth < kDeepestGroup) {
        // CreateShape returns null for elements that are not shapes, and a group's own properties
        // then go on to the tests below.
        if (std::unique_ptr<Shape> member = CreateShape(m_context, event, m_depth + 1))
            return members.push_back(std::move(member));
    }
    // Compared by its full name and before "fill", because both elements have the same local name.
    if (event.name == "o:fill") {
        fill.extendedType = attributes.text("type");
    } else if (name == "fill") {
        fill.readAttributes(attributes);
    } else if (name == "stroke") {
        stroke.readAttributes(attributes, m_context.attributeUnit);
        // The shape's stroked attribute wins over the `on` just read.
        SetIfGiven(stroke.on, m_isStroked);
    } else if (name == "shadow") {
        // Percentages in the offsets refer to the size in the style, which the constructor has
        // already parsed.
        shadow.readAttributes(attributes, style.width, style.height);
    } else if (name == "imagedata") {
        (imageData ? *imageData : imageData.emplace()).readAttributes(attributes);
    } else if (name == "extrusion") {
        extrusion = ReadVmlExtrusion(attributes);
    } else if (name == "textpath") {
        textPath = attributes.wideText("string");
        style.parseStyle(attributes.text("style"), lengthUnit());
    } else if (name == "textbox") {
        readTextBox(event);
    } else if (name == "formulas") {
        // A formulas element replaces the inherited list; its "f" children then arrive here one by
        // one and are appended in order.
        formulas.clear();
    } else if (name == "f") {
        formulas.emplace_back(attributes.text("eqn"));
    } else if (name == "wrap") {
        if (std::optional<std::string_view> type = attributes.find("type")) wrap = WrapOf(*type);
        wrapSide = attributes.choice("side", word::kVmlWrapSides).value_or(WrapSide::both);
    } else {
        anchorLock |= name == "anchorlock";
        // Skips unknown elements with their content, and the anchor lock, whose presence alone is
        // enough.
        event.skip = true;
    }
}

void Shape::endElement(ElementEvent& event) {
    // Members are added in file order, so the one that ends is the last. It is dropped if it was a
    // shape type, now filed in the context, or if it is hidden and the context does not show
    // hidden members.
    if (members.empty() || event.target != members.back().get()) return;
    const Shape& member = *members.back();
    if (!FinishShape(m_context, member) || !(member.style.visible || m_context.showsHiddenMembers))
        members.pop_back();
}

void Shape::readTextBox(ElementEvent& event) {
    const AttributeReader attributes(event);
    style.parseStyle(attributes.text("style"), lengthUnit());
    std::string_view insets = attributes.text("inset");
    // Insets use the attribute unit even in a group, as they are not group coordinates. With bare
    // EMU, "91440" gives 144 twips. Omitted sides keep the context's default.
    for (int32_t* side : {&textInsets.left, &textInsets.top, &textInsets.right, &textInsets.bottom})
        if (auto twips = ParseLength(TakeField(insets, ","), m_context.attributeUnit, LengthUnit::twip))
            *side = std::clamp(ToInt(RoundHalfAwayD(*twips)), 0, int32_t{INT16_MAX});

    // A second text box continues with the same handler.
    if (!text && kind != Kind::shapeType) text = m_context.createTextHandler(*this);
    if (text) HandChildrenTo(*text, event);
    event.skip = !text;
}

std::unique_ptr<Shape> CreateShape(Context& context, ElementEvent& event, int depth) {
    const std::optional<Kind> kind = ValueOfName(kElements, XmlLocalName(event.name));
    if (!kind) return nullptr;
    // The event refers to the shape by address, so it lives on the heap and stays in place when
    // its owner moves the pointer.
    auto shape = std::make_unique<Shape>(context, *kind, event, depth);
    HandChildrenTo(*shape, event);
    event.wantEnd = true;
    return shape;
}

bool FinishShape(Context& context, const Shape& shape) {
    if (shape.kind != Kind::shapeType) return true;
    // Done at the end, when formulas, stroke and fill from the children are complete. A later type
    // with the same id replaces the earlier one.
    context.shapeTypes[shape.id] = static_cast<const ShapeTemplate&>(shape);
    return false;
}

}  // namespace kx::vml
