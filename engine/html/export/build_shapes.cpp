/*
 * Turns a frame into VML, inside a conditional comment that only readers of VML take in.
 * exportShape opens the comment and hands the frame to WriteDrawing, which splits it up: groups go
 * member by member back into WriteDrawing, tables are put in the text of a plain rectangle, and
 * the rest goes to WriteShape. There, FormOf first picks the element and, where needed, a shape
 * type; attributes follow, then the child elements for picture, looks, text and wrap. The writer's
 * isInDrawing is set meanwhile, so that drawings met in the text of a shape do not open a comment
 * of their own. Attributes that equal VML's default are mostly left out.
 */
#include "engine/html/export/build_shapes.h"

#include <cmath>
#include <utility>

#include "engine/common/scoped_value.h"
#include "engine/common/text/utf8.h"
#include "engine/html/export/build_text.h"
#include "engine/html/parse/attributes.h"
#include "engine/html/text/vml_names.h"
#include "engine/image/bitmap/color_names.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/paint/gradient_rings.h"
#include "engine/shape/preset/preset_adjust.h"
#include "engine/shape/preset/preset_dispatch.h"
#include "engine/xwp/drawing/outline_geometry.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/frame/text_room.h"

namespace kx::html {

namespace {

// Width and height of the coordinate space that a shape type has by default. The fixed paths in
// FormOf spell this number out, so both must change together.
constexpr int32_t kShapeSpace = 21600;
std::string PairText(VxPoint point) { return std::to_string(point.x) + ',' + std::to_string(point.y); }

// Gives an empty view for a value that the table lacks; callers can test for this to leave the
// attribute out.
template <typename T, size_t N>
std::string_view NameIn(const Keyword<T> (&table)[N], int value) {
    const auto found = std::ranges::find(table, value, &Keyword<T>::value);
    return found == std::end(table) ? std::string_view() : found->name;
}

// ---- Shape types

// The attributes of a "v:shapetype".
struct ShapeType {
    VxPoint space{kShapeSpace, kShapeSpace};
    // Written as "o:spt" when set; without it the shape is no more than its path.
    std::optional<int32_t> preset;
    std::string path;
    // Left, top, right and bottom in the units of the space. When empty, no "v:path" is written.
    std::string textRect;
};

// The element name for a frame, and its shape type if the element is "v:shape".
struct Form {
    // A view, so it must refer to text that outlives the form, such as the literals used here.
    std::string_view element;
    std::optional<ShapeType> type{};
    // "v:roundrect" uses the first value, as its corner size; other elements write the whole list
    // as "adj".
    ShapeAdjusts adjusts{};
};

// The command letter is written once, before the second point, and holds for all that follow: an
// open line through 0,0 and 100,0 and 100,50 becomes "m0,0l100,0,100,50e". For a curve, the points
// after the first must therefore come in threes: two control points and an end.
Form PathForm(VxPoint space, std::span<const VxPoint> points, bool isCurve, bool isClosed) {
    ShapeType type{.space = space};
    for (size_t i = 0; i < points.size(); ++i)
        type.path += (i == 0 ? "m" : i > 1 ? "," : isCurve ? "c" : "l") + PairText(points[i]);
    type.path += isClosed ? "xe" : "e";
    return {"v:shape", type};
}

// Scales an outline from the size of the box to the default space. In a box 4320 wide, an x of
// 1080 becomes 1080 * 21600 / 4320 = 5400.
ShapeType TypeOf(const ShapeOutline& outline, const VxRect& box) {
    const auto scaled = [&](double x, double y) {
        // The minimum of 2 prevents a division by zero for flat shapes, such as a level line.
        const double width = std::max(WrapSub(box.right, box.left), 2);
        const double height = std::max(WrapSub(box.bottom, box.top), 2);
        return PairText(
            {ToInt(std::round(x * kShapeSpace / width)), ToInt(std::round(y * kShapeSpace / height))});
    };
    ShapeType type;
    type.textRect =
        scaled(outline.text.left, outline.text.top) + ',' + scaled(outline.text.right, outline.text.bottom);
    for (const OutlinePath& path : outline.paths) {
        // One iterator runs on through all commands of the path, so the path must hold exactly the
        // points that its commands use up.
        auto point = path.points.begin();
        for (PathCommand command : path.commands) {
            // Indexed by PathCommand, so the order must match that enumeration. The number tells
            // how many points follow the letter.
            constexpr std::pair<char, int> kCommands[] = {{'m', 1}, {'l', 1}, {'c', 3}, {'x', 0}};
            const auto [letter, count] = kCommands[static_cast<size_t>(command)];
            type.path += letter;
            for (int i = 0; i < count; ++i, ++point)
                type.path += (i > 0 ? "," : "") + scaled(point->x, point->y);
        }
        // "nf" and "ns" switch off fill and stroke for one subpath. Each path ends with its own
        // "e", so that they do not spread to the next one.
        type.path.append(path.fill == PathFill::none ? "nf" : "").append(path.stroked ? "e" : "nse");
    }
    return type;
}

// Simple kinds get an element of their own. The others are written as a path that was worked out
// for the present size of the box.
Form FormOf(const CPresetShape& shape, const VxRect& box) {
    if (shape.m_nKind <= CPresetShape::kRectangle || shape.m_nKind == CPresetShape::kTextBox)
        return {"v:rect"};
    if (shape.m_nKind == CPresetShape::kEllipse) return {"v:oval"};
    const ShapeGeometry geometry = shape.toShapeItem(box).geometry;
    // VML shares the adjust values of binary documents. An outline that these cannot give is only a path.
    const std::optional<ShapeAdjusts> adjusts =
        geometry.isPreset()
            ? FindBinaryAdjusts(geometry.type(), box.width(), box.height(), geometry.adjusts())
            : std::nullopt;
    // Needs no path, as the element draws itself. Its corners come from the first adjust value,
    // see AddAdjusts.
    if (shape.m_nKind == CPresetShape::kRoundRectangle)
        return {.element = "v:roundrect", .adjusts = adjusts.value_or(ShapeAdjusts())};
    Form form{"v:shape", TypeOf(geometry.outline(), box), adjusts.value_or(ShapeAdjusts())};
    // The preset number is given only if the adjust values could be found, since a reader may
    // rebuild the shape from the two. Text effects keep their number in any case.
    if (adjusts || shape.isTextEffect()) form.type->preset = shape.m_nKind;
    return form;
}

// The first match wins: picture frames, then the class of the draw object, then the type of the
// frame. A frame without a draw object fails all the casts and ends at the last return.
Form FormOf(const CFrame& frame) {
    // Quarter ellipses between opposite corners. "qx" leaves its start horizontally and "qy"
    // vertically; thus the first one bulges to the upper right and the third to the lower left.
    constexpr std::string_view kQuadrants[] = {"m0,0qx21600,21600e", "m21600,0qx0,21600e",
                                               "m0,0qy21600,21600e", "m21600,0qy0,21600e"};
    const VxRect box(0, 0, frame.getWidth(), frame.getHeight());
    const VxPoint size(box.right, box.bottom);
    const CDrawObject* object = frame.getDrawObject();
    if (frame.m_bPictureFrame && frame.m_nType == FrameType::rectangle)
        return {"v:shape", ShapeType{.preset = CPresetShape::kPictureFrame,
                                     .path = "m0,0l21600,0,21600,21600,0,21600xe"}};
    if (const auto* preset = dynamic_cast<const CPresetShape*>(object)) return FormOf(*preset, box);
    // Here the space is the frame's own size, so the points need no scaling to 21600.
    if (const auto* polygon = dynamic_cast<const CPolygonObject*>(object))
        return PathForm(size, polygon->scaleToRect(box), polygon->m_bCurve, polygon->m_bClosed);
    // The mask keeps the index within the four paths.
    if (const auto* arc = dynamic_cast<const CQuarterArcObject*>(object))
        return {"v:shape", ShapeType{.path = std::string(kQuadrants[arc->m_nQuadrant & 3])}};
    // "ar" takes the box of the ellipse, then the points where the arc starts and ends, and moves
    // to the start by itself. The line to the middle and the closing "x" make a slice of it.
    if (const auto* pie = dynamic_cast<const CAngleArcObject*>(object)) {
        const std::string path = "ar0,0," + PairText(size) + ',' +
                                 PairText(GetEllipsePointAtAngle(box, pie->m_fStartAngle)) + ',' +
                                 PairText(GetEllipsePointAtAngle(box, pie->m_fEndAngle)) + 'l' +
                                 PairText({size.x / 2, size.y / 2}) + "xe";
        return {"v:shape", ShapeType{.space = size, .path = path}};
    }
    // The corner size is added later, by AddProportions, because it comes from the object and not
    // from adjust values.
    if (const auto* rectangle = dynamic_cast<const CRectObject*>(object);
        rectangle && rectangle->m_nRounding > 0)
        return {"v:roundrect"};
    return {frame.m_nType == FrameType::line      ? "v:line"
            : frame.m_nType == FrameType::ellipse ? "v:oval"
                                                  : "v:rect"};
}

// Must come before the shape, which refers to it as '#' and the same id.
void WriteShapeType(HtmlTextBuffer& out, const std::string& id, const ShapeType& type) {
    AttributeText attributes;
    attributes.add("id", id).add("coordsize", PairText(type.space));
    if (type.preset) attributes.add("o:spt", *type.preset);
    if (!type.path.empty()) attributes.add("path", type.path);
    // An unset preset compares unequal, so plain paths keep their fill and outline.
    if (type.preset == CPresetShape::kPictureFrame) attributes.add("filled", "f").add("stroked", "f");
    out.writeElement("v:shapetype", attributes, [&] {
        if (!type.textRect.empty())
            out.writeEmptyTag("v:path", AttributeText().add("textboxrect", type.textRect));
    });
}

// The attributes in which this frame differs from others of its shape type.
void AddProportions(const CDrawObject& object, const Placement& placement, AttributeText& attributes) {
    // A line is given by its ends and not by a box. Both are moved by the corner: in a group, with
    // the corner at 200,100, an end at 600,300 is written as "800,400".
    if (const auto* line = dynamic_cast<const CLineObject*>(&object)) {
        const auto placed = [&](VxPoint end) {
            return PairText(VxPoint(placement.lengthOf(end.x), placement.lengthOf(end.y)) +=
                            placement.corner);
        };
        attributes.add("from", placed(line->m_ptStart)).add("to", placed(line->m_ptEnd));
    } else if (const auto* rectangle = dynamic_cast<const CRectObject*>(&object)) {
        // A rounding of 50 gives 0.25.
        if (rectangle->m_nRounding > 0)
            attributes.add("arcsize", formatDecimal(rectangle->m_nRounding / 200.0));
    }
}

// Corner size for "v:roundrect", "adj" for all others.
void AddAdjusts(const Form& form, AttributeText& attributes) {
    if (form.element == "v:roundrect") {
        // The suffix "f" stands for parts of 65,536: a radius of a quarter of kBinarySquare
        // becomes "16384f".
        if (const std::optional<int32_t> radius = form.adjusts.values[0])
            attributes.add("arcsize", std::to_string(MulDivRound(*radius, 65536, kBinarySquare)) + 'f');
        return;
    }
    std::string values;
    // A missing value leaves its place empty, so that later ones keep their position: none, 5400,
    // none gives ",5400,,".
    for (const std::optional<int32_t>& value : form.adjusts.values)
        values += (value ? std::to_string(*value) : "") + ',';
    // Cuts the commas at the end, here to ",5400". If there are only commas, the search gives
    // npos, which plus 1 is 0, and the whole text is erased.
    values.erase(values.find_last_not_of(',') + 1);
    if (!values.empty()) attributes.add("adj", values);
}

// ---- Colours and lines

void AddColors(const CDrawAttr& look, AttributeText& attributes) {
    // White is the default fill of VML, so it is not written.
    if (!look.m_Fill.isVisible())
        attributes.add("filled", "f");
    else if (look.m_Fill.color != kWhite)
        attributes.add("fillcolor", colorText(look.m_Fill.color));
    const CStrokeAttr& line = look.m_Stroke;
    // Either one means that there is no line, and then colour and weight are of no use.
    if (line.kind == 0 || line.color == kNoColor) {
        attributes.add("stroked", "f");
        return;
    }
    if (line.color != 0) attributes.add("strokecolor", colorText(line.color));
    // The width is in pixels or in twips, depending on the flag. Weights of 1 and below are left
    // to the default of VML, so a very thin line still shows.
    const int32_t weight = line.pixelWidth ? line.width : twipsToPx(line.width);
    if (weight > 1) attributes.add("strokeweight", std::to_string(weight) + "px");
}

// In parts of 65,536, so that it is read as it was.
void AddOpacity(AttributeText& attributes, uint8_t opacity) {
    // 255 is opaque, the default. An opacity of 51 becomes 51 * 65536 / 255, rounded to "13107f".
    if (opacity != UINT8_MAX)
        attributes.add("opacity", std::to_string(std::lround(opacity * 65536.0 / UINT8_MAX)) + 'f');
}

void WriteStroke(HtmlTextBuffer& out, const CStrokeAttr& line) {
    AttributeText attributes;
    AddOpacity(attributes, line.opacity);
    for (const auto& [end, head] : {std::pair("startarrow", line.start), std::pair("endarrow", line.end)}) {
        if (head.type == ArrowheadType::none) continue;
        const std::string name = end;
        attributes.add(name, NameIn(kArrowheads, static_cast<int>(head.type)));
        // The sizes 1 to 9 combine three widths with three lengths. Size 6 becomes 5: width 5 / 3
        // = 1 and length 5 % 3 = 2, as indexes. Clamping keeps other values inside both tables.
        const int size = std::clamp<int>(head.size, 1, 9) - 1;
        attributes.add(name + "width", kArrowheadWidths[size / 3]);
        attributes.add(name + "length", kArrowheadLengths[size % 3]);
    }
    // Styles without a name in the tables add nothing, and the line stays solid and single.
    if (const std::string_view dashes = NameIn(kDashStyles, line.style); !dashes.empty())
        attributes.add("dashstyle", dashes);
    if (const std::string_view compound = NameIn(kCompoundLines, line.kind); !compound.empty())
        attributes.add("linestyle", compound);
    if (!attributes.text().empty()) out.writeEmptyTag("v:stroke", attributes);
}

// The picture or texture behind the text of a shape. Only a texture keeps its opacity apart.
void AddFillPicture(PageWriter& writer, CPictureFrame& frame, AttributeText& attributes) {
    // A tiled frame without picture data takes the other way too, like a frame that is not tiled.
    CPictureData* texture = frame.m_Tiles ? frame.getPictureData() : nullptr;
    const std::string address = texture ? LinkPictureData(writer, *texture) : writePictureFile(writer, frame);
    // Without an address no type is written either, so that the plain colour remains.
    if (address.empty()) return;
    attributes.add("type", texture ? "tile" : "frame").add("src", address);
    // The draw object is used unchecked: WriteShape comes here only for frames that have one.
    if (texture) AddOpacity(attributes, frame.getDrawObject()->m_Fill.opacity);
}

void AddSecondColor(const CFillAttr& fill, AttributeText& attributes) {
    if (fill.backColor != kWhite) attributes.add("color2", colorText(fill.backColor));
}

void AddGradient(const CFillAttr& fill, AttributeText& attributes) {
    // The same number is written as "b:gradid" and picks angle and focus from the table. The
    // modulo, on an unsigned value, keeps any style inside it.
    const int32_t style = StyleWithoutRings(fill.gradientStyle);
    const Gradient gradient = kGradients[static_cast<size_t>(style) % std::size(kGradients)];
    attributes.add("b:gradid", style).add("type", "gradient").add("method", "none");
    if (gradient.angle != 0) attributes.add("angle", gradient.angle);
    if (gradient.focus != 0) attributes.add("focus", std::to_string(gradient.focus) + '%');
    AddSecondColor(fill, attributes);
}

void AddPattern(PageWriter& writer, const CFillAttr& fill, AttributeText& attributes) {
    // Patterns count from 1, the table from 0. Any other number adds nothing, and the fill stays
    // plain.
    if (fill.pattern < 1 || fill.pattern > std::ssize(kPatternNames)) return;
    attributes.add("type", "pattern").add("o:title", kPatternNames[fill.pattern - 1]);
    if (const auto tile = PatternFillPicture(fill)) attributes.add("src", writer.linkPicture(*tile));
    AddSecondColor(fill, attributes);
}

void WriteFill(PageWriter& writer, CFrame& frame, const CFillAttr& fill) {
    AttributeText attributes;
    if (fill.kind == FillKind::gradient) AddGradient(fill, attributes);
    if (fill.kind == FillKind::pattern) AddPattern(writer, fill, attributes);
    // A picture in a frame without lines is no fill: WriteShape writes it as "v:imagedata", and it
    // would otherwise appear twice.
    const bool hasPicture = fill.kind == FillKind::picture && frame.getLineList();
    // A picture fill sets its own opacity, if any, in AddFillPicture. Every other visible fill
    // gets it here, gradients and patterns included.
    if (CPictureFrame* filled = hasPicture ? AsPictureFrame(&frame) : nullptr)
        AddFillPicture(writer, *filled, attributes);
    else if (fill.isVisible())
        AddOpacity(attributes, fill.opacity);
    if (!attributes.text().empty()) writer.out.writeEmptyTag("v:fill", attributes);
}

// "on" has to be written, since a text path is off by default.
void WriteTextPath(HtmlTextBuffer& out, const TextPathProperties& path) {
    StyleText style;
    if (!path.fontName.isEmpty()) style.add("font-family", Utf16ToUtf8(path.fontName));
    style.add("font-size", std::to_string(path.fontSize) + "pt");
    if (path.isBold) style.add("font-weight", "bold");
    if (path.isItalic) style.add("font-style", "italic");
    out.writeEmptyTag("v:textpath",
                      AttributeText().add("on", "t").add("string", Utf16ToUtf8(path.text)).add(style));
}

void WriteLooks(PageWriter& writer, CFrame& frame, const CDrawAttr& look) {
    WriteStroke(writer.out, look.m_Stroke);
    // m_Shadow may only be read after this check.
    if (look.hasShadow()) {
        const VxPoint offset = look.m_Shadow->offset;
        AttributeText shadow;
        shadow.add("on", "t")
            .add("color", colorText(look.m_Shadow->color))
            .add("offset", PointText(offset.x) + ',' + PointText(offset.y));
        AddOpacity(shadow, look.m_Shadow->opacity);
        writer.out.writeEmptyTag("v:shadow", shadow);
    }
    WriteFill(writer, frame, look.m_Fill);
}

// ---- Elements

void WriteWrap(HtmlTextBuffer& out, const CFrame& frame) {
    // Square wrap is the one kind that gets this element, and only for frames that are not inline.
    if (!frame.isInline() && frame.m_nWrapMode == WrapMode::square)
        out.writeEmptyTag("w:wrap", AttributeText().add("type", "square"));
}

AttributeText TextBoxAttributes(const CFrame& frame) {
    AttributeText attributes;
    if (MayFitText(frame)) attributes.add(StyleText().add(kFitShapeToText, "t"));
    std::string insets;
    const FrameInsets inset = getOwnTextInsets(frame);
    // VML expects left, top, right, bottom. Twips become points, 20 to 1: a left inset of 144 is
    // written as "7.2pt".
    for (int32_t side : {inset.left, inset.top, inset.right, inset.bottom})
        insets += (insets.empty() ? "" : ",") + formatDecimal(side / 20.0) + "pt";
    return attributes.add("inset", insets);
}

AttributeText AltText(const CFrame& frame) {
    AttributeText attributes;
    if (!frame.m_strTag.isEmpty()) attributes.add("alt", Utf16ToUtf8(frame.m_strTag));
    return attributes;
}

void WriteShape(PageWriter& writer, CFrame& frame, const Placement& placement) {
    HtmlTextBuffer& out = writer.out;
    const Form form = FormOf(frame);
    const CDrawObject* object = frame.getDrawObject();
    AttributeText attributes = AltText(frame);
    if (form.type) {
        // The id of the frame keeps shape types apart, as each "v:shape" brings its own.
        const std::string id = "_vexa" + std::to_string(frame.getId());
        WriteShapeType(out, id, *form.type);
        attributes.add("type", '#' + id);
    }
    if (object) {
        AddColors(*object, attributes);
        AddProportions(*object, placement, attributes);
        AddAdjusts(form, attributes);
    }
    out.writeElement(form.element, attributes.add(PlacementStyle(frame, placement)), [&] {
        // A frame with lines shows its picture behind the text, through WriteFill.
        if (const std::string picture = frame.getLineList() ? "" : writePictureFile(writer, frame);
            !picture.empty())
            out.writeEmptyTag("v:imagedata", AttributeText().add("src", picture));
        if (object) WriteLooks(writer, frame, *object);
        if (const auto* preset = dynamic_cast<const CPresetShape*>(object); preset && preset->m_TextPath)
            WriteTextPath(out, *preset->m_TextPath);
        // The text can hold drawings itself, which come back to exportShape while isInDrawing is
        // set.
        if (frame.getFirstLine() && !frame.isPlainTextEmpty())
            out.writeElement("v:textbox", TextBoxAttributes(frame),
                             [&] { buildParagraphElements(writer, frame.getFirstLine()); });
        WriteWrap(out, frame);
    });
}

// Needed ahead of exportGroup, as the two call each other for groups in groups.
void WriteDrawing(PageWriter& writer, CFrame& frame, const Placement& placement);

void exportGroup(PageWriter& writer, CFrame& group, const Placement& placement) {
    AttributeText attributes = AltText(group);
    attributes.add(PlacementStyle(group, placement));
    // The space of the group is its size in twips, so one unit inside it is one twip. The members'
    // placements rely on this.
    attributes.add("coordsize", PairText({group.getWidth(), group.getHeight()}));
    writer.out.writeElement("v:group", attributes.add("b:ra", WrapKeyword(group.m_nWrapMode)), [&] {
        // Used unchecked: WriteDrawing has made sure that there are children.
        for (CFrame& member : *group.getChildren()) {
            // Members are placed relative to the group that holds them, also when that group is
            // itself a member.
            const VxPoint corner = group.pointToFrame(member.m_rcFrame.topLeft());
            WriteDrawing(writer, member, {.isInline = false, .corner = corner, .isInGroup = true});
        }
        WriteWrap(writer.out, group);
    });
}

// Children are looked for first, then a table; what is left is a single shape.
void WriteDrawing(PageWriter& writer, CFrame& frame, const Placement& placement) {
    if (frame.getChildren()) return exportGroup(writer, frame, placement);
    if (!frame.getTable()) return WriteShape(writer, frame, placement);
    // In VML, tables can only be in the text of a shape.
    HtmlTextBuffer& out = writer.out;
    // The rectangle only carries the position, so it has neither fill nor outline.
    out.writeElement(
        "v:rect",
        AttributeText().add("filled", "f").add("stroked", "f").add(PlacementStyle(frame, placement)),
        [&] { out.writeElement("v:textbox", {}, [&] { exportInlineFrame(writer, frame); }); });
}

}  // namespace

void exportShape(PageWriter& writer, CFrame& frame, const Placement& placement) {
    // Must be read before the next line sets the flag, or no comment would ever be opened.
    const bool isNested = writer.isInDrawing;  // comments cannot be nested
    // Lasts until the end of the function, so that the next drawing outside opens its own comment
    // again.
    const ScopedValue inside(writer.isInDrawing, true);
    if (!isNested) writer.out.write("<!--[if gte vml 1]>");
    WriteDrawing(writer, frame, placement);
    if (!isNested) writer.out.write("<![endif]-->");
}

}  // namespace kx::html
