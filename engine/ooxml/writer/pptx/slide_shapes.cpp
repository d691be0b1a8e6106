/*
 * Turns the frames of a slide or master into PresentationML text, as standalone XML that callers
 * can insert or compare. A frame goes to the table, group, picture or shape path, and a group
 * calls back for its members. On these paths the frame's identity, place, look and text are
 * gathered into plain structures, which the DrawingML writer then serializes. Taken ids and the
 * count of content placeholders live on in the writer object between calls, so the order of frames
 * affects the result, and the shapes of one slide should share one writer. Pictures, charts and
 * links get their relationship ids from the shared relations object.
 */
#include "engine/ooxml/writer/pptx/slide_shapes.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_source.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/drawing/text_body.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ooxml/writer/chart_frame.h"
#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/ooxml/writer/pptx/turned_group.h"
#include "engine/shape/text_effect/text_outline.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/frame/text_room.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_list.h"

namespace kx::pptx {

namespace {

using namespace drawingml;

// Indexed by PlaceholderType; null for those that are written as ordinary shapes.
// clang-format off
constexpr const char* kPlaceholderNames[] = {
    nullptr, "title", "body", "ctrTitle", "subTitle", nullptr, "body", "dt", "sldNum", "ftr", nullptr, nullptr,
    "body", "title", "body", "ctrTitle", "subTitle", "title", "body", "", "chart", "tbl", "clipArt", "dgm",
    "media", "", "pic"};
// clang-format on

std::u16string NameOf(const CFrame& frame) {
    // The numbers in these names are fixed, so shapes may share a name. What tells them apart is
    // the id from buildNonVisualProps.
    switch (frame.m_nType) {
        case FrameType::line:
            return u"Straight Connection 4";
        case FrameType::ellipse:
            return u"Oval 4";
        case FrameType::polygon:
            return u"Freeform 4";
        case FrameType::quarterArc:
            return u"Arc 4";
        case FrameType::angleArc:
            return u"Pie 4";
        default:
            return u"Rect 3";
    }
}

Transform TransformOf(const CFrame& frame) {
    const CDrawObject* object = frame.getDrawObject();
    if (!object) return {frame.m_rcFrame};
    // A line runs from the top left corner of its box unless it is mirrored.
    const auto* line = dynamic_cast<const CLineObject*>(object);
    // The comparisons work as exclusive or. A line from (100, 0) to (0, 50) with m_bFlipH unset
    // gets a horizontal flip, since its start is right of its end. With m_bFlipH set, the two
    // mirrorings cancel out and none is written.
    return Transform::ofTurnedFirst(GetUprightBox(frame), object->m_nRotation,
                                    object->m_bFlipH != (line && line->m_ptStart.x > line->m_ptEnd.x),
                                    object->m_bFlipV != (line && line->m_ptStart.y > line->m_ptEnd.y));
}

// Inlined, the setters make GCC warn, wrongly, that the geometry's cached outline is uninitialized.
[[gnu::noinline]] void RoundCorners(ShapeGeometry& geometry, const CFrame& frame, int32_t percent) {
    // A rounding of 100 gives 100 * 500 = 50000, which for DrawingML's rounded rectangle is a
    // radius of half the shorter side.
    constexpr int32_t kAdjustPerPercent = 500;  // the value is that of the radius
    geometry.setSize(frame.getWidth(), frame.getHeight());
    geometry.setDrawingUnits(true);
    geometry.setAdjust(0, percent * kAdjustPerPercent);
}

// For a drawing without a preset shape. Nothing for one with a custom outline.
std::optional<ShapeGeometry> PlainGeometryOf(const CFrame& frame, const ShapeLineFormat& line) {
    constexpr int32_t kStraightConnector = 32;
    const auto* rectangle = dynamic_cast<const CRectObject*>(frame.getDrawObject());
    std::optional<ShapeGeometry> geometry;
    if (frame.m_nType == FrameType::line) {
        geometry.emplace(line.start || line.end ? kStraightConnector : int32_t{CPresetShape::kLine});
    } else if (frame.m_nType == FrameType::ellipse) {
        geometry.emplace(CPresetShape::kEllipse);
    } else if (rectangle && rectangle->m_nRounding == 0) {
        geometry.emplace(CPresetShape::kRectangle);
    } else if (rectangle) {
        RoundCorners(geometry.emplace(CPresetShape::kRoundRectangle), frame, rectangle->m_nRounding);
    }
    // Still empty for a polygon or an arc. writeShape then asks the drawing object for its
    // outline, and falls back to a rectangle if there is none.
    return geometry;
}

std::optional<DmlOuterShadow> buildShadow(const CDrawAttr& look) {
    if (!look.hasShadow()) return std::nullopt;
    DmlOuterShadow shadow = DmlOuterShadow::of(look.m_Shadow->toShapeShadow());
    // Replaces the offset from the conversion by the one in the model.
    shadow.offset = look.m_Shadow->offset;
    return shadow;
}

// The list style that slides inherit from a master's placeholder, taken from the formats of its sample text.
std::vector<DmlParaProps> ListStyleOf(const DmlTextBody& samples) {
    std::vector<DmlParaProps> levels;
    for (const DmlParagraph& sample : samples.paragraphs) {
        // The position in the result is the level, so a sample counts only if it is the next level
        // due. Samples of levels 0, 2, 1, 1, 2 give three entries: the first 2 comes too early,
        // and the second 1 is a repetition.
        if (sample.paraProps->level != std::ssize(levels)) continue;
        levels.push_back(*sample.paraProps);
        // The character format is that of the paragraph's end, not of a run, so a sample without
        // runs serves as well.
        levels.back().defRunProps = sample.endParaRunProps;
    }
    return levels;
}

// Paragraphs alone do not count: a body of empty paragraphs has no text here.
bool HasText(const DmlTextBody& body) {
    return std::ranges::any_of(body.paragraphs, [](const DmlParagraph& each) { return !each.runs.empty(); });
}

// The letters of a text effect have the fill and line of the shape.
void buildTextEffectBody(const CPresetShape& preset, DmlShape& shape) {
    constexpr const char* kAlignments[] = {"l", "ctr", "r", "just"};
    const TextPathProperties& path = *preset.m_TextPath;
    // Line, fill and shadow are moved out of the shape, not copied, or the box around the letters
    // would be painted too. They must therefore be final before this call. The size is limited
    // before it is scaled: 36 gives 720, 0 gives 20, and 5000 gives 4000 * 20 = 80000.
    DmlRunProps look{.language = "en-US",
                     .size = std::clamp(path.fontSize, 1, 4000) * 20,
                     .bold = path.isBold,
                     .italic = path.isItalic,
                     .strike = path.isStruckOut,
                     .underline = path.isUnderlined ? "sng" : "none",
                     .outline = std::exchange(shape.shapeProps.line, ShapeLineFormat()),
                     .fill = std::exchange(shape.shapeProps.fill, NoFill()),
                     .shadow = std::exchange(shape.shapeProps.shadow, std::nullopt),
                     .latinFont = std::u16string(path.fontName.view()),
                     .otherLanguage = "ko-KR"};
    // The shape itself becomes a plain rectangle, because the form of the effect is now given by
    // the warp of its text.
    shape.shapeProps.geometry.emplace(CPresetShape::kRectangle);
    DmlTextBody& body = shape.textBody.emplace(
        DmlTextBody{{.wraps = false, .warpPreset = std::string(dml::WarpNameOfType(preset.m_nKind))}});
    // Each line of the effect becomes a paragraph with one run, all in the same look. The
    // remainder keeps an unknown alignment within the table, so 5 is read as 1, "ctr".
    for (const std::u16string_view line : LinesOfEffect(path.text.view()))
        body.paragraphs.push_back(
            {DmlParaProps{.align = kAlignments[path.alignment % std::size(kAlignments)]},
             {{look, std::u16string(line)}}});
}

}  // namespace

std::string ShapeTreeText(std::string_view shapes) {
    // The tree itself has id 1, which is why takenIds starts with 0 and 1.
    const std::string tree = ElementText([](XmlElementNode& parent) {
        DrawingMLWriter(Vocabulary::presentation).writeGroup(parent, {.id = 1}, {}, {0, 0, 0, 0}, "spTree");
    });
    // The shapes go behind the properties of the tree, which the schema wants first. They are
    // inserted as text, so they must already be well-formed.
    return XmlSource{tree}.withContent(std::string(XmlSource{tree}.content()).append(shapes));
}

VxRect BoundsOfMembers(const CFrame& group) {
    // Starts without a box, since a zero one would stretch the result to the origin. Members at
    // (10, 10, 20, 20) and (30, 5, 40, 15) give (10, 5, 40, 20). The frame must be a group, as its
    // list of children is used unchecked.
    std::optional<VxRect> all;
    for (const CFrame& member : *group.getChildren()) {
        // A nested group is measured by its members and not by its own frame. Other members count
        // with the bounds they have after rotation.
        const VxRect box = member.getChildren()
                               ? BoundsOfMembers(member)
                               : GetRotatedBounds(GetUprightBox(member), member.getRotation());
        all = !all ? box
                   : VxRect(std::min(all->left, box.left), std::min(all->top, box.top),
                            std::max(all->right, box.right), std::max(all->bottom, box.bottom));
    }
    // A group without members has nothing to measure, so its own frame has to do.
    return all.value_or(group.m_rcFrame);
}

std::string SlideShapeWriter::writeFrame(CFrame& frame) {
    return ElementText([&](XmlElementNode& parent) { writeFrame(parent, frame); });
}

std::string SlideShapeWriter::writeNewFrame(CFrame& frame) {
    std::string text = writeFrame(frame);
    // Only a group needs this step: writeFrame writes it without an angle, with the turn already
    // in the coordinates of its members.
    return frame.getChildren() ? WithOwnAngle(std::move(text), getSeenAngle(frame)) : text;
}

std::string SlideShapeWriter::writeEmptyGroup(const CFrame& group) {
    // The box still comes from the members, so they must be in the model although they are not
    // written. The group also takes an id, as with writeFrame.
    return ElementText([&](XmlElementNode& parent) { writeGroup(parent, group); });
}

std::string SlideShapeWriter::writeBackgroundFill(CFrame* background) {
    if (!background) return {};
    return ElementText([&](XmlElementNode& parent) {
        XmlElementNode& properties = parent.addChildElement("p:bg").addChildElement("p:bgPr");
        writeFill(properties, buildFill(*background));
        // The empty list says that the background has no effects. It has to follow the fill.
        properties.addChildElement("a:effectLst");
    });
}

std::string SlideShapeWriter::writeTextBody(const CFrame* frame) {
    return ElementText([&](XmlElementNode& parent) {
        WriteTextBody(parent, "p:txBody", frame ? buildTextBody(*frame) : DmlTextBody());
    });
}

std::optional<DmlPlaceholder> SlideShapeWriter::buildPlaceholder(const CFrame& frame) {
    using enum PlaceholderType;
    constexpr const char* kSizes[] = {"", "full", "half", "quarter"};
    constexpr uint32_t kDateIndex = 10, kFooterIndex = 11, kSlideNumberIndex = 12;
    // The cast lets one comparison with the table's size reject values beyond its end, and would
    // turn a negative one into a huge number that fails as well.
    const auto code = static_cast<size_t>(frame.m_nPlaceholderType);
    if (code >= std::size(kPlaceholderNames) || !kPlaceholderNames[code] || frame.getChildren())
        return std::nullopt;
    const auto type = static_cast<PlaceholderType>(code);
    DmlPlaceholder placeholder{kPlaceholderNames[code], kSizes[frame.m_nPlaceholderSize % std::size(kSizes)],
                               type == verticalTitle || type == verticalBody || type == verticalObject};
    // Titles leave before an index is chosen, so they do not use up a number of the content
    // placeholders.
    if (placeholder.type == "title" || placeholder.type == "ctrTitle") return placeholder;
    const bool isGiven = m_layout == Layout::ofSource && frame.m_nPlaceholderIndex >= 0;
    // With the standard layout, a title, a body, a chart and a footer get no index, 1, 2 and 11.
    // The counter moves only in the last case, so dates, footers and slide numbers leave no gaps.
    // With ofSource, a negative index means that none is known, and one is chosen in the same way.
    placeholder.index = isGiven               ? static_cast<uint32_t>(frame.m_nPlaceholderIndex)
                        : type == date        ? kDateIndex
                        : type == footer      ? kFooterIndex
                        : type == slideNumber ? kSlideNumberIndex
                                              : ++m_contentPlaceholders;
    return placeholder;
}

DmlNonVisualProps SlideShapeWriter::buildNonVisualProps(const CFrame& frame, std::u16string name) {
    // The first frame to ask for an id gets it. If three frames have the ids 5, 5 and 0, they are
    // written with 5, 2 and 3: the second 5 is taken, and so is 0 from the start. A later frame
    // whose own id is 2 then has to move on too.
    uint32_t id = frame.m_nShapeId;
    while (!takenIds.insert(id).second) id = ++m_lastId;
    // If an order id comes again, emplace keeps the shape id that was noted first.
    idOfFrame.emplace(frame.m_nOrderId, id);
    DmlNonVisualProps identity{.id = id,
                               .name = std::move(name),
                               .description = std::u16string(frame.m_strTag.view()),
                               .placeholder = buildPlaceholder(frame),
                               .isLocked = true};
    // The placeholders of masters are hidden by the editor, but not in the file.
    identity.isHidden = !frame.m_bVisible && !(m_layout == Layout::none && identity.placeholder);
    identity.isUserDrawn = m_layout == Layout::none && !identity.placeholder;
    const CFieldList& fields = *m_relations.document().m_FieldList;
    const CField* field = frame.m_bHasHyperlink ? fields.findFrameHyperlink(frame.getId()) : nullptr;
    // The cast gives null both for a missing field and for one of another kind, so neither makes a
    // link.
    if (const auto* link = dynamic_cast<const CHyperlink*>(field)) {
        PartRelations::Link target = m_relations.linkTo(link->m_strTarget.view());
        identity.hyperlinkId = std::move(target.id);
        identity.hyperlinkAction = std::move(target.action);
    }
    return identity;
}

Fill SlideShapeWriter::buildFill(CFrame& frame) {
    const CFillAttr fill = GetVisibleLook(frame).m_Fill;
    CPictureFrame* source = AsPictureFrame(&frame);
    if (const auto picture = source ? LoadPictureObject(*source) : std::nullopt)
        return PictureFill{m_relations.imageRelationship(*picture),
                           frame.getPictureAttr(),
                           fill.opacity,
                           source->m_Tiles,
                           "print",
                           fill.turns};
    // Also reached if the frame has a picture that cannot be loaded. writePicture recognizes this
    // by the kind of fill and writes a shape instead.
    return ToFill(fill.toShapeFill());
}

XmlElementNode& SlideShapeWriter::writeGroup(XmlElementNode& parent, const CFrame& group) {
    // Rotation and flips have already been applied to its members.
    const VxRect box = BoundsOfMembers(group);
    // The same box is the group's place and the coordinate space of its members, so their slide
    // coordinates are valid without scaling. If the two differed, the members would be moved or
    // stretched.
    return m_writer.writeGroup(parent, buildNonVisualProps(group, u"Group 5"), {box}, box);
}

void SlideShapeWriter::writeFrame(XmlElementNode& parent, CFrame& frame) {
    if (frame.getTable()) {
        const DmlNonVisualProps identity = buildNonVisualProps(frame, u"표 3");
        writeTable(m_writer.writeGraphicFrame(parent, identity, {frame.m_rcFrame}, GraphicKind::table),
                   buildTable(frame));
    } else if (CFrameList* members = frame.getChildren()) {
        XmlElementNode& group = writeGroup(parent, frame);
        // The group has taken its id before its members take theirs, so it has precedence if they
        // ask for the same one.
        for (CFrame& member : *members) writeFrame(group, member);
    } else if (AsPictureFrame(&frame) && !frame.getLineList()) {
        // A picture frame with lines of text goes to writeShape, which keeps the picture as a
        // fill, because a picture element has no place for text.
        writePicture(parent, frame);
    } else {
        writeShape(parent, frame);
    }
}

void SlideShapeWriter::writeShape(XmlElementNode& parent, CFrame& frame) {
    const VxRect box = GetUprightBox(frame);
    const CDrawObject* object = frame.getDrawObject();
    const auto* preset = dynamic_cast<const CPresetShape*>(object);
    const CDrawAttr look = GetVisibleLook(frame);
    DmlShape shape{buildNonVisualProps(frame, NameOf(frame)),
                   {TransformOf(frame), PlainGeometryOf(frame, look.m_Stroke), buildFill(frame),
                    look.m_Stroke, buildShadow(look)}};
    // Reached by polygons and arcs, for example, for which PlainGeometryOf has no preset. The
    // outline is made for the size of the upright box, since the rotation is already in the
    // transform.
    if (object && !preset && !shape.shapeProps.geometry) {
        const VxPoint size(WrapSub(box.right, box.left), WrapSub(box.bottom, box.top));
        shape.shapeProps.customGeometry = GetFigureOutline(*object, size);
    }
    if (preset && preset->m_nKind != CPresetShape::kPlainBox) {
        const DmlShapeProps drawn = DmlShapeProps::of(preset->toShapeItem(box));
        // Geometry, line and shadow of the preset replace those set above. The fill stays that of
        // buildFill, which may refer to a picture of the package.
        shape.shapeProps.geometry = drawn.geometry;
        shape.shapeProps.line = drawn.line;
        shape.shapeProps.shadow = drawn.shadow;
    }
    if (!shape.shapeProps.geometry && !shape.shapeProps.customGeometry)
        shape.shapeProps.geometry.emplace(CPresetShape::kRectangle);
    shape.nvProps.isTextBox =
        !shape.nvProps.placeholder && preset && preset->m_nKind == CPresetShape::kTextBox;
    // Has to come after the look is complete, since a text effect takes line, fill and shadow away
    // from the shape.
    addText(frame, preset, shape);
    m_writer.writeShape(parent, shape);
}

void SlideShapeWriter::addText(CFrame& frame, const CPresetShape* preset, DmlShape& shape) {
    DmlTextBody text = buildTextBody(frame);
    if (preset && preset->isTextEffect() && preset->m_TextPath) {
        buildTextEffectBody(*preset, shape);
        // What was typed over it becomes a part of it, since a shape has one text.
        if (HasText(text)) std::ranges::move(text.paragraphs, std::back_inserter(shape.textBody->paragraphs));
        // Insets, rotation and columns of the frame are not applied to a text effect.
        return;
    }
    const bool takesText = frame.getLineList() && !(preset && preset->isLine());
    // An empty text body is still written for a placeholder, and for a frame that has a list of
    // lines, unless its preset is a line. An ellipse without lines or text gets none, while text
    // found on a line is kept.
    if (!HasText(text) && !shape.nvProps.placeholder && !takesText) return;

    const FrameInsets insets = getOwnTextInsets(frame);
    text.bodyProps.insets = VxRect(insets.left, insets.top, insets.right, insets.bottom);
    if (preset) {
        if (preset->m_nTextRotation != 0) text.bodyProps.rotation = preset->m_nTextRotation;
        text.bodyProps.columns = preset->m_nTextColumns;
        text.bodyProps.columnGap = preset->m_nColumnGap;
    }
    // The paragraphs of a master's placeholder are samples that show the format of each level. The
    // style must be read from them before the body is moved into the shape.
    if (m_layout == Layout::none && shape.nvProps.placeholder) text.listStyle = ListStyleOf(text);
    shape.textBody = std::move(text);
}

void SlideShapeWriter::writePicture(XmlElementNode& parent, CFrame& frame) {
    const VxRect box = GetUprightBox(frame);
    const CPictureFrame& source = *AsPictureFrame(&frame);
    const auto* chart = dynamic_cast<const OpcChartSource*>(source.getPictureSource());
    // Without its part in the package a chart cannot be referred to, so it is then treated like
    // any other picture.
    if (chart && chart->getPackage()->hasItem(chart->chartPart())) {
        const DmlNonVisualProps identity = buildNonVisualProps(frame, u"차트 3");
        return WriteChartReference(
            m_writer.writeGraphicFrame(parent, identity, TransformOf(frame), GraphicKind::chart),
            m_relations.chartRelationship(*chart, LookOfChartFrame(frame)));
    }
    const Fill fill = buildFill(frame);
    const auto* image = std::get_if<PictureFill>(&fill);
    // This decision comes before buildNonVisualProps, since writeShape calls that itself. Called
    // twice, it would take the frame's id the first time and give the shape another one.
    if (!image) return writeShape(parent, frame);
    const std::string name = "Picture " + std::to_string(m_relations.pictureNumber(image->relationId));
    const CDrawAttr look = GetVisibleLook(frame);
    DmlPictureContent picture{
        buildNonVisualProps(frame, Utf8ToUtf16(name)),
        *image,
        {.transform = TransformOf(frame), .line = look.m_Stroke, .shadow = buildShadow(look)}};
    // It shows through the clear parts of the picture.
    const CDrawObject* object = frame.getDrawObject();
    if (object && object->m_Fill.isVisible() && object->m_Fill.kind != FillKind::picture)
        picture.shapeProps.fill = ToFill(object->m_Fill.toShapeFill());
    const std::u16string_view path = source.m_strPicturePath.view();
    // A description given by the user has precedence over the file name. For "a/b/cat.png" the
    // name is "cat.png". Without a slash, rfind returns npos, and adding 1 wraps to 0, so the
    // whole path is used.
    if (picture.nvPicProps.description.empty())
        picture.nvPicProps.description = path.substr(path.rfind(u'/') + 1);
    // Gives the picture the form of the frame's shape, if it has one, in place of the default
    // geometry.
    if (frame.m_pShapeAttr) picture.shapeProps.geometry = frame.m_pShapeAttr->toShapeItem(box).geometry;
    m_writer.writePicture(parent, picture);
}

}  // namespace kx::pptx
