/*
 * Turns VML elements of a page into frames of the document. A shape's tag, or the number or path
 * of its type, decides whether it becomes a group, a picture, a preset or freeform shape, a line,
 * an arc or a polygon; fill, stroke, shadow, text box and rotation are then applied to the result.
 * A coordinate system is handed down with each call, and a group makes a new one for its members
 * and builds them by recursion. The finished outermost frame is placed by its style and given to
 * the story. Apart from that, the tree can be measured beforehand for how far positioned content
 * extends left of and above its origin.
 */
#include "engine/html/convert/vml_shapes.h"

#include <cmath>
#include <numbers>

#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/html/convert/boxes.h"
#include "engine/html/convert/pictures.h"
#include "engine/html/text/ascii.h"
#include "engine/html/text/vml_names.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/office/common/gradient_direction.h"
#include "engine/ooxml/vml/geometry.h"
#include "engine/ooxml/vml/style.h"
#include "engine/shape/geometry/custom_geometry.h"
#include "engine/shape/preset/preset_adjust.h"
#include "engine/shape/text_effect/text_outline.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"

namespace kx::html {

namespace {

// The coordinate system of numbers without a unit: pixels on the page, or the units of a group.
struct Space {
    VxPoint origin;  // twips
    // Twips for one plain number. These values are for the page itself; a group sets both from its
    // own size and its number of units.
    double scaleX = kTwipsPerPixel;
    double scaleY = kTwipsPerPixel;

    // The scale applies to plain numbers alone: in a group with a scale of 2.5, "40" gives 100
    // twips, but "40pt" gives 800 at any scale. A missing length counts as 0, so half a pair still
    // gives a point.
    VxPoint cssLengthToTwips(const CssComputedValues::Length& x, const CssComputedValues::Length& y) const {
        const auto scaled = [](const CssComputedValues::Length& length, double scale) {
            if (!length) return 0;
            return length->kind == CssLength::Kind::number
                       ? ClampTwips(length->value * scale)
                       : length->cssLengthToTwips(Format::kBaseFontSize, 0);
        };
        return {scaled(x, scaleX), scaled(y, scaleY)};
    }

    // "10pt,20pt 30pt,40pt"
    std::vector<VxPoint> pointsOf(std::string_view text) const {
        // Commas, spaces and line breaks all separate alike, so the pairs are formed by counting
        // and not by the punctuation between them.
        const std::vector<std::string_view> numbers = Split(text, ", \r\n");
        std::vector<VxPoint> points;
        // Stops before a last number that has no partner, and does nothing for an empty list.
        for (size_t i = 0; i + 1 < numbers.size(); i += 2)
            points.push_back(cssLengthToTwips(makeCssLength(numbers[i]), makeCssLength(numbers[i + 1])) +=
                             origin);
        return points;
    }

    // Margins move the corner just as left and top do: "left:10pt;margin-left:5pt" begins 300
    // twips right of the origin. A negative width or height becomes 0, so right and bottom never
    // lie before left and top.
    VxRect boxOf(const CssComputedValues& css) const {
        VxPoint corner = cssLengthToTwips(css.left, css.top);
        (corner += cssLengthToTwips(css.margin[kLeft], css.margin[kTop])) += origin;
        const VxPoint size = cssLengthToTwips(css.width, css.height);
        return {corner.x, corner.y, corner.x + std::max(size.x, 0), corner.y + std::max(size.y, 0)};
    }
};

// With a scale of 1 and no origin, plain numbers come out unchanged: "1000,500" is (1000, 500).
// Numbers with a unit come out in twips, so this serves coordinate systems and shadow offsets
// alike. Fewer than two numbers give the usual pair; those after the first two are ignored.
VxPoint ParsePair(std::string_view text, VxPoint usual) {
    const std::vector<VxPoint> points = Space{{}, 1, 1}.pointsOf(text);
    return points.empty() ? usual : points.front();
}

// Looks at direct children and takes the first match, so the fill of a group's member is not found
// for the group. The result belongs to the tree.
const HtmlElement* FindChild(const HtmlElement& shape, Tag tag) {
    const auto found =
        std::ranges::find_if(shape.children, [&](const auto& child) { return child->is(tag); });
    return found == shape.children.end() ? nullptr : found->get();
}

// ---- Colours, lines and text effects

bool IsOff(std::string_view value) { return value == "f" || value == "false"; }

// Office adds the index in its palette: "red [3204]".
std::optional<uint32_t> ParseColor(std::string_view text) { return parseHtmlColor(TakeUpTo(text, " ")); }

// Leaves the opacity alone if there is none to read. It is clamped before the cast, as a value
// above 1 would wrap around in 8 bits; 0.5 gives 127.5, rounded to 128.
void ApplyOpacity(const Attributes& attributes, uint8_t& opacity) {
    if (const std::optional<double> given = vml::ParseVmlFraction(attributes["opacity"]))
        opacity = static_cast<uint8_t>(std::lround(std::clamp(*given, 0.0, 1.0) * UINT8_MAX));
}

// Here "end" is the start of the attribute names: "startarrow" is also looked up as
// "startarrowwidth" and "startarrowlength". An unknown or missing type gives a default arrowhead,
// whatever size is stated.
Arrowhead ParseArrowhead(const Attributes& stroke, const std::string& end) {
    const std::optional<uint8_t> type = FindKeyword(kArrowheads, stroke[end]);
    if (!type) return {};
    // A missing or unknown name counts as the middle one of the three.
    const auto placeIn = [](std::span<const std::string_view, 3> names, std::string_view name) {
        const auto found = std::ranges::find(names, name);
        return static_cast<int>(found == names.end() ? 1 : found - names.begin());
    };
    const int width = placeIn(kArrowheadWidths, stroke[end + "width"]);
    const int length = placeIn(kArrowheadLengths, stroke[end + "length"]);
    // Numbers the nine sizes from 1 to 9, three lengths for each width. With neither stated it is
    // 1 + 3 * 1 + 1 = 5; the last width with the first length is 1 + 3 * 2 + 0 = 7.
    return {static_cast<ArrowheadType>(*type), static_cast<uint8_t>(1 + 3 * width + length)};
}

// A line of style 0 is left as it is, because a dash style in the stroke element would otherwise
// give it another style. Unknown dash and compound names keep what is set, while both arrowheads
// are replaced in any case.
void ApplyStroke(const Attributes& stroke, CStrokeAttr& line) {
    if (line.style == 0) return;
    line.style = FindKeyword(kDashStyles, stroke["dashstyle"]).value_or(line.style);
    line.kind = FindKeyword(kCompoundLines, stroke["linestyle"]).value_or(line.kind);
    line.start = ParseArrowhead(stroke, "startarrow");
    line.end = ParseArrowhead(stroke, "endarrow");
    ApplyOpacity(stroke, line.opacity);
}

// Colour and opacity are taken even from a shadow that is not on; the offset needs an "on" that
// begins with "t". An offset of "3pt,3pt" becomes 60 twips each way.
void ApplyShadow(const Attributes& attributes, CShapeAttr& shadow) {
    constexpr int32_t kUsualOffset = 40;
    shadow.color = ParseColor(attributes["color"]).value_or(shadow.color);
    if (attributes["on"].starts_with('t'))
        shadow.offset = ParsePair(attributes["offset"], {kUsualOffset, kUsualOffset});
    ApplyOpacity(attributes, shadow.opacity);
}

// Refines a fill that is there and does not create one, so a shape without a fill stays without.
// Opacity and second colour apply to every kind of fill, and therefore come before the choice of
// pattern or gradient.
void ApplyFill(const Attributes& attributes, CFillAttr& fill) {
    if (fill.kind == FillKind::none) return;
    ApplyOpacity(attributes, fill.opacity);
    fill.backColor = ParseColor(attributes["color2"]).value_or(fill.backColor);
    // Patterns are told apart by their title and numbered from 1 in the order of the names. An
    // unknown title leaves the kind of fill as it was.
    const auto pattern = std::ranges::find(kPatternNames, attributes["o:title"]);
    if (attributes["type"] == "pattern" && pattern != std::end(kPatternNames))
        fill.setPattern(static_cast<int32_t>(pattern - kPatternNames) + 1);
    if (attributes["type"] != "gradient") return;
    const GradientDirection direction = GradientDirection::nearest(ParseDecimal(attributes["angle"]));
    Gradient stated{direction.angle, ParseDecimal(attributes["focus"])};
    // A gradient that runs the opposite way is the same as one with its colours swapped, so focus
    // 0 becomes 100 and 100 becomes 0. One with its focus at 50 stays as stated.
    if (direction.isReversed && stated.focus % 100 == 0) stated.focus = 100 - stated.focus;
    // If nothing matches, the search ends at the size of the table, and the remainder turns that
    // into 0, the first style.
    const auto style = (std::ranges::find(kGradients, stated) - kGradients) % std::ssize(kGradients);
    fill.kind = FillKind::gradient;
    // A stated number counts before the style that was found, and neither may exceed 25.
    fill.gradientStyle =
        std::min(ParseCount(attributes["b:gradid"]).value_or(static_cast<int32_t>(style)), 25);
}

// Sets the text of a text effect, in the colour of the shape.
void ApplyTextPath(const Attributes& attributes, CPresetShape& shape) {
    // The fill must already have its colour, since that is copied below and does not follow later
    // changes.
    const auto style = std::make_unique<CssComputedValues>();
    style->parseDeclarations(attributes["style"]);
    TextPathProperties& path = shape.m_TextPath.emplace();
    path.text = Utf8ToRefString(attributes["string"]);
    path.fontName = Utf8ToRefString(style->fontFamily.value_or(""));
    path.alignment = static_cast<int32_t>(EffectAlignment::centre);
    // From twips to whole points: 36pt is 720 twips and gives 36, while 10.5pt is 210 twips and
    // gives 10. Without a stated size the default remains.
    if (style->fontSize) path.fontSize = style->fontSize->cssLengthToTwips(Format::kBaseFontSize, 0) / 20;
    path.isBold = style->bold == true;
    path.isItalic = style->italic == true;
    path.color = shape.m_Fill.color;
}

// The order matters: the attributes of the shape first set up a fill and an outline, then the
// child elements refine them, and the text effect comes last because it copies the colour of the
// fill. A shape that states nothing is filled white and has an outline; a line gets no fill.
void ApplyLooks(const HtmlElement& shape, CDrawObject& object) {
    const Attributes& attributes = shape.attributes;
    if (!shape.is(Tag::vLine) && !IsOff(attributes["filled"]))
        SetFill(object, ParseColor(attributes["fillcolor"]).value_or(kWhite));
    if (!IsOff(attributes["stroked"])) {
        // The width is kept between one pixel and 1440 twips, which is an inch.
        SetOutline(object, {BorderStyle::solid,
                            std::clamp(lengthTextToTwips(attributes["strokeweight"]), kTwipsPerPixel, 1440),
                            ParseColor(attributes["strokecolor"])});
    }
    if (const HtmlElement* stroke = FindChild(shape, Tag::vStroke))
        ApplyStroke(stroke->attributes, object.m_Stroke);
    if (const HtmlElement* fill = FindChild(shape, Tag::vFill)) ApplyFill(fill->attributes, object.m_Fill);
    if (const HtmlElement* shadow = FindChild(shape, Tag::vShadow))
        ApplyShadow(shadow->attributes, object.getShapeAttr());
    if (auto* preset = dynamic_cast<CPresetShape*>(&object); preset && preset->isTextEffect())
        if (const HtmlElement* path = FindChild(shape, Tag::vTextpath))
            ApplyTextPath(path->attributes, *preset);
}

// Expects the frame to have its size already: unless the style asks for fitting, a frame with a
// height keeps it, and one without a height keeps its fitting rule.
void ApplyTextBox(const Attributes& attributes, CFrame& frame) {
    const std::string_view style = attributes["style"];
    const size_t fits = style.find(kFitShapeToText);
    const bool isFitted = fits != style.npos && style.substr(fits + kFitShapeToText.size()).starts_with(":t");
    if (!isFitted && frame.getHeight() > 0) frame.m_Fit.rule = Autofit::none;
    // The usual insets, about 2 mm at the sides and 0.6 mm above and below.
    frame.m_rcTextInset = {113, 36, 113, 36};
    FrameInsets& sides = frame.m_rcTextInset;
    // Each turn takes one part off the front, in the order left, top, right, bottom. A part that
    // is not a length keeps the usual inset: "10pt,,5pt" gives 200, 36, 100 and 36.
    std::string_view insets = attributes["inset"];
    for (int32_t* side : {&sides.left, &sides.top, &sides.right, &sides.bottom})
        if (const auto inset = makeCssLength(Trimmed(TakeUpTo(insets, ","))))
            *side = std::clamp(inset->cssLengthToTwips(Format::kBaseFontSize, 0), 0, int32_t{INT16_MAX});
}

// ---- Outlines

// Whether a path is one line of corners or of curves, or an arc: the drawings of which people move the
// points.
bool IsOneLine(std::string_view path) {
    // Only the letters count, and only small ones, so the path must be in lower case.
    // "m0,0l100,0,50,50xe" becomes "mlxe".
    std::string commands;
    for (const char letter : path)
        if (letter >= 'a' && letter <= 'z') commands += letter;
    constexpr std::string_view kForms[] = {"ml", "mc", "mqx", "mqy", "ar", "arl"};
    // The form ends at the first "x" or "e". In a path that begins with "mq" the "x" is part of
    // the command "qx", so there only "e" ends it. A path with neither is taken to its end.
    const size_t end =
        std::min(commands.find_first_of(commands.starts_with("mq") ? "e" : "xe"), commands.size());
    // Nothing but closing commands may follow: "mlxe" is one line, but "mlxmle" begins a second
    // one and fails.
    return std::ranges::count(kForms, std::string_view(commands).substr(0, end)) &&
           commands.find_first_not_of("xe", end) == commands.npos;
}

// Holds references to the node and its document, so it must not outlive them. The node belongs to
// the outermost shape, and its format is used for the text of all members of a group.
class ShapeBuilder {
public:
    explicit ShapeBuilder(const Node& node) : m_node(node), m_document(node.document()) {}

    // At its position in the coordinate system. Null for an element without an outline.
    std::unique_ptr<CFrame> build(const HtmlElement& shape, const Space& space) {
        // Also reached for each member of a group, so members keep their own alternative text.
        std::unique_ptr<CFrame> frame = buildForm(shape, space);
        if (frame) frame->m_strTag = Utf8ToRefString(shape.attributes["alt"]);
        return frame;
    }

private:
    // A group is decided before a picture, even if it has image data as a child. Pictures are
    // turned but get neither the fill nor the outline of the shape; those are for drawings.
    std::unique_ptr<CFrame> buildForm(const HtmlElement& shape, const Space& space) {
        const VxRect box = space.boxOf(m_node.converter.styleOf(shape));
        const HtmlElement* image = shape.is(Tag::vImage) ? &shape : FindChild(shape, Tag::vImagedata);
        if (shape.is(Tag::vGroup)) return placed(buildGroup(shape, box), box);
        if (image) {
            const auto& picture = getOrCreateHtmlPicture(m_node.converter, image->attributes["src"]);
            std::unique_ptr<CFrame> frame = newPictureFrame(m_document, picture, SizeOf(box));
            TurnByStyle(*frame->getDrawObject(), m_node.converter.styleOf(shape));
            return placed(std::move(frame), box);
        }
        std::unique_ptr<CFrame> frame = buildDrawing(shape, space, box);
        if (!frame) return nullptr;
        ApplyLooks(shape, *frame->getDrawObject());
        TurnByStyle(*frame->getDrawObject(), m_node.converter.styleOf(shape));
        // Comes last, because it depends on the fill set above and makes its new frame from the
        // finished one.
        return withFillPicture(std::move(frame), shape);
    }

    // Gives back the same frame unless there is a visible fill of type "tile" or "frame" whose
    // picture can be shown. So a picture that fails to load leaves the plain fill in place.
    std::unique_ptr<CFrame> withFillPicture(std::unique_ptr<CFrame> frame, const HtmlElement& shape) const {
        const HtmlElement* fill = FindChild(shape, Tag::vFill);
        if (!fill || !frame->m_pShapeAttr || !frame->m_pShapeAttr->m_Fill.isVisible()) return frame;
        const bool isTiled = fill->attributes["type"] == "tile";
        if (!isTiled && fill->attributes["type"] != "frame") return frame;
        const auto& picture = getOrCreateHtmlPicture(m_node.converter, fill->attributes["src"]);
        if (!picture.isShown) return frame;
        // Frames are anchored in these lines, so the lines are moved and not copied.
        std::unique_ptr<CLineList> text = frame->takeLineList();
        // The text has been taken out by now and is given to the new frame afterwards; the old
        // frame ends with this function.
        auto filled = std::make_unique<CPictureFrame>(*frame);
        filled->setLineList(std::move(text));
        filled->setImage(picture.image);
        filled->m_pShapeAttr->m_Fill.kind = FillKind::picture;
        if (isTiled) filled->m_Tiles.emplace();
        return filled;
    }

    // Frames that were created without a size, such as the arcs, get their rectangle here.
    static std::unique_ptr<CFrame> placed(std::unique_ptr<CFrame> frame, const VxRect& box) {
        frame->setRect(box);
        return frame;
    }

    // Members are laid out in the same twips as the group, not relative to its corner, which also
    // makes groups within groups work.
    std::unique_ptr<CFrame> buildGroup(const HtmlElement& group, const VxRect& box) {
        const VxPoint units = ParsePair(group.attributes["coordsize"], {1000, 1000});
        const VxPoint first = ParsePair(group.attributes["coordorigin"], {0, 0});
        // Twips for each unit: a box 2000 twips wide with 1000 units has a scale of 2. A group
        // with 0 units gets a scale of 0 instead of a division by zero.
        Space space{box.topLeft(), DivOrZero<double>(SizeOf(box).x, units.x),
                    DivOrZero<double>(SizeOf(box).y, units.y)};
        // Moves the origin so that the first coordinate falls on the corner of the box. With a
        // scale of 2 and a first x of 50, a member at 100 begins 200 - 100 = 100 twips from the
        // left edge.
        space.origin -= {ClampTwips(first.x * space.scaleX), ClampTwips(first.y * space.scaleY)};
        std::unique_ptr<CFrame> frame = CreateFrame(m_document, FrameType::group, SizeOf(box));
        for (const std::unique_ptr<HtmlElement>& child : group.children) {
            // Skips children that are not shapes, and shapes for which nothing could be built; the
            // rest of the group is kept.
            std::unique_ptr<CFrame> member = IsVmlShape(child->tag) ? build(*child, space) : nullptr;
            if (!member) continue;
            AnchorTextByStyle(*member, m_node.converter.styleOf(*child));
            frame->getChildren()->append(std::move(member))->m_nInlineMode = CFrame::kFloating;
        }
        return frame;
    }

    // Elements with points of their own ignore the box. For the general shape, a number of a
    // preset counts before a path, and without either it is a rectangle.
    std::unique_ptr<CFrame> buildDrawing(const HtmlElement& shape, const Space& space, const VxRect& box) {
        const Attributes& attributes = shape.attributes;
        // The "l" stands for the commands that a list of points lacks: straight edges and not
        // closed.
        if (shape.is(Tag::vPolyline)) return buildPolygon(space.pointsOf(attributes["points"]), "l");
        if (shape.is(Tag::vLine))
            return buildLine(
                space.pointsOf(std::string(attributes["from"]).append(" ").append(attributes["to"])));
        if (!shape.is(Tag::vShape)) {
            const auto kind = shape.is(Tag::vOval)        ? CPresetShape::kEllipse
                              : shape.is(Tag::vRoundrect) ? CPresetShape::kRoundRectangle
                                                          : CPresetShape::kRectangle;
            return buildPreset(shape, kind, box);
        }
        const Attributes type = formOf(attributes);
        const std::optional<int32_t> kind = ParseCount(type["o:spt"]);
        const std::string path = Lowered(type["path"]);
        if (kind || path.empty()) return buildPreset(shape, kind.value_or(CPresetShape::kRectangle), box);
        // A shape with text needs a form that can hold it, so it never becomes a plain outline.
        // Without text, a simple line stays a drawing whose points can be moved, and a path that
        // is not recognised is still drawn from its numbers.
        const bool isPlain = !FindChild(shape, Tag::vTextbox) && (IsOneLine(path) || !vml::IsVmlPath(path));
        return isPlain ? buildPath(path, type, box) : buildFreeform(shape, type, box);
    }

    // Starts as a preset to get the text, insets and adjustments, then exchanges the geometry.
    // Outline and text rectangle must be worked out again after that, as the first time was
    // without this path.
    std::unique_ptr<CFrame> buildFreeform(const HtmlElement& shape, const Attributes& type,
                                          const VxRect& box) {
        std::unique_ptr<CFrame> frame = buildPreset(shape, CPresetShape::kFreeform, box);
        CPresetShape& form = *frame->m_pShapeAttr;
        form.m_nKind = CPresetShape::kFreeform;
        form.m_Geometry = std::shared_ptr<const CustomGeometry>(
            vml::ConvertVmlGeometry(Lowered(type["path"]), {}, ParsePair(type["coordorigin"], {0, 0}),
                                    ParsePair(type["coordsize"], {1000, 1000})));
        form.rebuildGeometry(box);
        frame->updateTextRect();
        return frame;
    }

    // The attributes of the shape's type, or else its own. An outline of its own counts before that of the
    // type.
    Attributes formOf(const Attributes& shape) const {
        // The shape's own outline goes in before anything of its type. The coordinate size and
        // origin go with the path, since its numbers mean nothing without them.
        Attributes form;
        for (const char* name : {"path", "coordsize", "coordorigin"})
            if (shape.has(name)) form.storeAttributeValue(name, std::string(shape[name]));
        const std::vector<Attributes>& types = m_node.converter.root().shapeTypes;
        // A type is referred to with a leading "#": "#box" finds the one with the id "box". If
        // there is none, the shape serves as its own type.
        const auto type = std::ranges::find_if(
            types, [&](const Attributes& each) { return each["id"] == Trimmed(shape["type"], "#"); });
        for (const auto& [name, value] : (type == types.end() ? shape : *type).pairs())
            form.storeAttributeValue(name, value);
        return form;
    }

    // The frame is made as a text box first, and its attributes are copied into the preset before
    // that takes their place. If there is no such preset, the text box remains as it is.
    std::unique_ptr<CFrame> buildPreset(const HtmlElement& shape, int32_t kind, const VxRect& box) {
        std::unique_ptr<CFrame> frame = CreateTextBox(m_document, SizeOf(box), textOf(shape, SizeOf(box).x));
        if (const HtmlElement* text = FindChild(shape, Tag::vTextbox)) ApplyTextBox(text->attributes, *frame);
        if (std::unique_ptr<CPresetShape> preset = CPresetShape::create(kind, box)) {
            preset->copyAttributes(*frame->m_pShapeAttr);
            std::string_view values = shape.attributes["adj"];
            // An empty place leaves that adjustment unset: "10800,,5400" sets the first and the
            // third.
            for (std::optional<int32_t>& value : preset->m_AdjustValues)
                if (const std::string_view text = TakeUpTo(values, ","); !text.empty())
                    value = ParseDecimal(text);
            // Read after the list above, so a corner size replaces its first value. One that
            // cannot be read counts as 0, which is a square corner.
            if (const std::string_view corner = shape.attributes["arcsize"]; !corner.empty())
                preset->m_AdjustValues[0] =
                    ToInt(std::round(vml::ParseVmlFraction(corner).value_or(0) * kBinarySquare));
            // Must follow the adjustments, as the outline depends on them, and the text rectangle
            // on the outline.
            preset->rebuildGeometry(box);
            frame->m_pShapeAttr = std::move(preset);
            frame->updateTextRect();
        }
        return placed(std::move(frame), box);
    }

    // Works on a copy of the format, so that entering the frame does not change that of the text
    // around it. Null means that the shape has no text.
    std::unique_ptr<CLineList> textOf(const HtmlElement& shape, int32_t width) {
        const HtmlElement* text = FindChild(shape, Tag::vTextbox);
        if (!text) return nullptr;
        const auto format = std::make_unique<Format>(m_node.format);
        format->enterFrame(width);
        return m_node.converter.writeFrameText(*text, *format, Story::Gaps::kept);
    }

    // Uses the numbers of the path as the corners of one polygon.
    std::unique_ptr<CFrame> buildPath(const std::string& path, const Attributes& type, const VxRect& box) {
        const auto geometry = vml::ConvertVmlGeometry(path, {}, {}, {});
        std::vector<VxPoint> points;
        for (const ShapeVertex& vertex : geometry->vertices)
            points.emplace_back(ClampTwips(vertex.x.value), ClampTwips(vertex.y.value));
        // Two points are the start and end of a single quarter; a path with more of them is drawn
        // as a polygon.
        const bool isQuarter = path.find("qx") != path.npos || path.find("qy") != path.npos;
        std::unique_ptr<CFrame> frame = isQuarter && points.size() == 2 ? buildQuarterArc(path, points)
                                        : path.starts_with("ar") && points.size() >= 4
                                            ? buildPie(points)
                                            : buildPolygon(std::move(points), path);
        if (!frame) return nullptr;
        // The rectangle of a polygon is still in the units of the path here and has to be mapped
        // into the box. Arcs were made without a size and cover the whole box.
        const bool isPolygon = frame->m_nType == FrameType::polygon;
        const VxRect part = isPolygon ? PartOf(box, frame->m_rcFrame, type) : box;
        return placed(std::move(frame), part);
    }

    // Where the outline lies in the box of its shape. Without a coordinate system it covers all of it.
    static VxRect PartOf(const VxRect& box, const VxRect& outline, const Attributes& type) {
        // With 1000 units across a box 2000 twips wide, an outline from 250 to 750 covers 500 to
        // 1500 twips from the left edge.
        const VxPoint units = ParsePair(type["coordsize"], {}), first = ParsePair(type["coordorigin"], {});
        if (units.x <= 0 || units.y <= 0) return box;
        const auto onPage = [&](VxPoint point) {
            return VxPoint(box.left + MulDivRound(point.x - first.x, SizeOf(box).x, units.x),
                           box.top + MulDivRound(point.y - first.y, SizeOf(box).y, units.y));
        };
        return {onPage(outline.topLeft()), onPage(outline.bottomRight())};
    }

    // A "qx" arc starts parallel to the x axis, so its corner has the same y as its start.
    std::unique_ptr<CFrame> buildQuarterArc(std::string_view path, std::span<const VxPoint> ends) {
        const bool startsLevel = path.find("qx") != path.npos;
        // The corner of the surrounding box towards which the arc bulges. It tells which quarter
        // of an ellipse this is.
        const VxPoint corner = startsLevel ? VxPoint(ends[1].x, ends[0].y) : VxPoint(ends[0].x, ends[1].y);
        const bool isRight = corner.x == std::max(ends[0].x, ends[1].x);
        const bool isTop = corner.y == std::min(ends[0].y, ends[1].y);
        std::unique_ptr<CFrame> frame = CreateFrame(m_document, FrameType::quarterArc, {});
        // Counts counterclockwise from the top right: 0, then 1 top left, 2 bottom left and 3
        // bottom right. A "qx" from (100, 0) to (0, 100) has its corner at (0, 0), which is top
        // left and gives 1.
        static_cast<CQuarterArcObject&>(*frame->getDrawObject()).m_nQuadrant = isTop ? !isRight : 2 + isRight;
        return frame;
    }

    // The points are two corners of the ellipse's box, and the start and end of the arc.
    std::unique_ptr<CFrame> buildPie(std::span<const VxPoint> points) {
        // Measures from the centre in half widths and half heights, which makes the ellipse a
        // circle. As y grows downwards on a page, it is negated to count counterclockwise. In a
        // box from (0, 0) to (200, 100), the point (100, 0) gives x = 0 and y = -1, thus 90
        // degrees. Adding 360 before the remainder keeps the result from 0 up to, but not
        // including, 360.
        const auto angleOf = [&](VxPoint point) {
            const double x =
                DivOrZero<double>(2.0 * point.x - points[0].x - points[1].x, points[1].x - points[0].x);
            const double y =
                DivOrZero<double>(2.0 * point.y - points[0].y - points[1].y, points[1].y - points[0].y);
            return std::fmod(std::atan2(-y, x) * 180 / std::numbers::pi + 360, 360);
        };
        std::unique_ptr<CFrame> frame = CreateFrame(m_document, FrameType::angleArc, {});
        auto& pie = static_cast<CAngleArcObject&>(*frame->getDrawObject());
        pie.m_fStartAngle = angleOf(points[2]);
        pie.m_fEndAngle = angleOf(points[3]);
        return frame;
    }

    // Needs at least one point; the callers make sure of two.
    static VxRect BoundsOf(std::span<const VxPoint> points) {
        const auto [left, right] = std::ranges::minmax(points, {}, &VxPoint::x);
        const auto [top, bottom] = std::ranges::minmax(points, {}, &VxPoint::y);
        return {left.x, top.y, right.x, bottom.y};
    }

    // Null without two complete points. The ends are stored relative to the box and in their
    // order, so the direction survives: from (300, 100) to (100, 200) gives (200, 0) and (0, 100).
    std::unique_ptr<CFrame> buildLine(std::span<const VxPoint> ends) {
        if (ends.size() < 2) return nullptr;
        const VxRect box = BoundsOf(ends);
        std::unique_ptr<CFrame> frame = CreateFrame(m_document, FrameType::line, SizeOf(box));
        auto& line = static_cast<CLineObject&>(*frame->getDrawObject());
        line.m_ptStart = VxPoint(ends[0]) -= box.topLeft();
        line.m_ptEnd = VxPoint(ends[1]) -= box.topLeft();
        return placed(std::move(frame), box);
    }

    // The commands decide only about closing and curves, not about the points themselves.
    std::unique_ptr<CFrame> buildPolygon(std::vector<VxPoint> points, std::string_view commands) {
        if (points.size() < 2) return nullptr;
        const VxRect box = BoundsOf(points);
        std::unique_ptr<CFrame> frame = CreateFrame(m_document, FrameType::polygon, SizeOf(box));
        auto& polygon = static_cast<CPolygonObject&>(*frame->getDrawObject());
        polygon.m_bClosed = commands.find('x') != commands.npos;
        // Curves have a start and then three points for each piece, so 4, 7 or 10 points fit. With
        // any other count the points are joined by straight lines.
        polygon.m_bCurve = commands.find('l') == commands.npos && points.size() % 3 == 1;
        for (VxPoint& point : points) point -= box.topLeft();
        polygon.m_Points = std::move(points);
        return placed(std::move(frame), box);
    }

    const Node& m_node;
    CWpDocument& m_document;
};

}  // namespace

// These become frames. Elements such as a fill, a stroke or a text box are read by the shape that
// contains them.
bool IsVmlShape(Tag tag) {
    using enum Tag;
    constexpr Tag kShapes[] = {vGroup, vImage, vLine, vOval, vPolyline, vRect, vRoundrect, vShape};
    return std::ranges::count(kShapes, tag);
}

// Where a drawing or a box with a position begins. Nothing for another element.
static std::optional<VxPoint> CornerOf(const HtmlElement& element) {
    const Attributes& attributes = element.attributes;
    const std::string ends = std::string(attributes["from"]).append(" ").append(attributes["to"]);
    const std::vector<VxPoint> points =
        Space().pointsOf(element.is(Tag::vLine) ? ends : attributes["points"]);
    // Left and top may come from different points: (30, 10) and (10, 40) give (10, 10).
    if (IsVmlShape(element.tag) && !points.empty())
        return VxPoint(std::ranges::min(points, {}, &VxPoint::x).x,
                       std::ranges::min(points, {}, &VxPoint::y).y);
    if (!IsVmlShape(element.tag) && !element.is(Tag::div)) return std::nullopt;
    // Reads the style attribute of the element itself. Without an absolute position the element
    // has no corner of its own.
    const auto style = std::make_unique<CssComputedValues>();
    style->parseDeclarations(attributes["style"]);
    return style->position == Position::absolute ? std::optional(Space().boxOf(*style).topLeft())
                                                 : std::nullopt;
}

// How far content lies left of and above the origin, as positive numbers: a corner at x = -300
// gives 300. It is never below 0, since the maximum starts there. Tables are left out with all
// that they contain.
VxPoint ReachIntoMargins(const HtmlElement& element) {
    VxPoint reach;
    for (const std::unique_ptr<HtmlElement>& child : element.children) {
        if (child->is(Tag::table)) continue;
        const std::optional<VxPoint> corner = CornerOf(*child);
        if (!corner && IsVmlShape(child->tag)) continue;  // it stands in the text, whatever its members do
        // An element with a corner counts by that alone and is not searched further; one without
        // is searched for positioned content inside it.
        const VxPoint own = corner ? VxPoint(-corner->x, -corner->y) : ReachIntoMargins(*child);
        reach = {std::max(reach.x, own.x), std::max(reach.y, own.y)};
    }
    return reach;
}

// The entry point for an outermost shape; its numbers are pixels on the page. A shape without an
// outline adds nothing to the story.
void ConvertVmlShape(const Node& shape) {
    std::unique_ptr<CFrame> frame = ShapeBuilder(shape).build(shape.element, {});
    if (!frame) return;
    PlaceByStyle(*frame, shape.css, shape.format);
    // Needs the placement above, which settles whether the frame stands in the text. A floating
    // one takes its position from the box of the shape, moved right by the margin of the text
    // around it.
    if (!frame->isInline()) {
        frame->m_nPosX = frame->m_rcFrame.left + shape.format.margin;
        frame->m_nPosY = frame->m_rcFrame.top;
    }
    // Comes after the placement by style so that the wrap element has the last word. An unknown
    // type keeps the mode that was set.
    if (const HtmlElement* wrap = FindChild(shape.element, Tag::wWrap)) {
        constexpr Keyword<WrapMode> kWraps[] = {{"square", WrapMode::square},
                                                {"topAndBottom", WrapMode::topAndBottom}};
        frame->m_nWrapMode = FindKeyword(kWraps, wrap->attributes["type"]).value_or(frame->m_nWrapMode);
    }
    shape.story.addFrame(std::move(frame), shape.pen());
}

}  // namespace kx::html
