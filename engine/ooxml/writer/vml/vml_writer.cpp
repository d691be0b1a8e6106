/*
 * Turns a frame, and the members of a group below it, into VML elements under a given parent.
 * VmlWriter::writeShape starts a ShapeWriter for the outermost frame, which fixes pose, box and
 * size on construction, then writes a group, a picture or a figure; a group starts a further
 * ShapeWriter for each drawing among its members. They share the VmlWriter, with its set of types
 * already defined and its host, which supplies picture relationships, layers, alignments and the
 * text. The dialect, for notes or for word processing, changes units, ids and style words along
 * the way.
 */
#include "engine/ooxml/writer/vml/vml_writer.h"

#include <algorithm>

#include "engine/common/lengths.h"
#include "engine/common/numbers.h"
#include "engine/common/task/task.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/frames/placement_words.h"
#include "engine/ooxml/writer/vml/paint_writer.h"
#include "engine/ooxml/writer/vml/shape_form.h"
#include "engine/ooxml/writer/vml/values.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/frame/group_geometry.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/frame/text_room.h"
#include "engine/xwp/model/line.h"

namespace kx::vml {
namespace {

constexpr int64_t kFirstZIndex = 251624960;

// Other frames get no element: writeShape returns null for them, and writeGroup skips them.
bool IsDrawing(const CFrame& frame) {
    return frame.m_nType == FrameType::group || IsDrawingFrame(frame.m_nType) || IsTextFrame(frame.m_nType);
}

// A frame whose only line holds a single character or none counts as empty.
bool HasText(const CFrame& frame) {
    const CLine* first = frame.getFirstLine();
    return first && (first != frame.getLastLine() || first->getCharCount() > 1);
}

// Names for HorzRelative and VertRelative.
const char* BaseName(HorzRelative base, Dialect dialect) {
    // Indexed by the value of the enum, so the order must follow it. The third and the last value
    // share a word here, while notes tell paragraph and column apart.
    constexpr const char* kNames[] = {"page", "margin", "text", "char", "text"};
    constexpr const char* kNoteNames[] = {"page", "margin", "paragraph", "line", "column"};
    return (dialect == Dialect::note ? kNoteNames : kNames)[static_cast<size_t>(base)];
}

const char* BaseName(VertRelative base, Dialect dialect) {
    // Here the last value becomes "margin", where notes write "column".
    constexpr const char* kNames[] = {"page", "margin", "text", "line", "margin"};
    constexpr const char* kNoteNames[] = {"page", "margin", "paragraph", "line", "column"};
    return (dialect == Dialect::note ? kNoteNames : kNames)[static_cast<size_t>(base)];
}

std::string AlignmentStyle(const char* axis, const std::optional<word::AxisPlacement>& place,
                           std::span<const char* const> names, std::span<const char* const> bases) {
    if (!place) return {};
    // The name serves twice: centred across the page gives
    // ";mso-position-horizontal:center;mso-position-horizontal-relative:page". A place that is
    // present must also have its alignment set, as that is read unchecked.
    const std::string property = std::string(";mso-position-") + axis;
    return property + ':' + names[static_cast<size_t>(*place->alignment)] + property +
           "-relative:" + bases[static_cast<size_t>(place->base)];
}

std::string AlignmentStyle(const word::AlignedFrames::Alignments& aligned) {
    // Indexed by Alignment and by Base.
    constexpr const char* kSides[] = {"left", "center", "right"};
    // The same index means left across and top down, so one enum serves both axes.
    constexpr const char* kEnds[] = {"top", "center", "bottom"};
    constexpr const char* kAcross[] = {"margin",           "page", "text", "char", "left-margin-area",
                                       "right-margin-area"};
    constexpr const char* kDown[] = {
        "margin", "page", "text", "line", "top-margin-area", "bottom-margin-area"};
    return AlignmentStyle("horizontal", aligned.horizontal, kSides, kAcross) +
           AlignmentStyle("vertical", aligned.vertical, kEnds, kDown);
}

bool IsLine(const CFrame& frame) {
    return frame.m_nType == FrameType::line || (frame.m_pShapeAttr && frame.m_pShapeAttr->isLine());
}

// Whether the members can be written upright, within a group that is turned. Some programs turn it only by
// what its first member lacks to that angle, and notes have no angles of groups: there the members have those
// that they have on the page.
bool TurnsAsOne(const CFrame& group, Dialect dialect) {
    // Call this only for a frame with a list of children, which is not checked here; an empty list
    // gives false through first.
    const CFrameList& members = *group.getChildren();
    const auto isTurned = [](const CFrame& member) { return getPoseInGroup(member).degrees != 0; };
    const CFrame* first = members.getFirst();
    // Later members may be turned on their own if they are no groups. A nested group must be
    // unturned and itself pass this test, so one failing group deep inside makes the whole tree
    // fall back to poses on the page.
    return dialect == Dialect::wordprocessing && first && !isTurned(*first) && !IsLine(*first) &&
           std::ranges::none_of(members, [&](const CFrame& member) {
               return member.getChildren() && (isTurned(member) || !TurnsAsOne(member, dialect));
           });
}

// A group's own angle is not used while it has members: each of them brings its position on the
// page and its full rotation. An empty group counts as a plain box.
VxRect TurnedBounds(const CFrame& frame) {
    const CFrame* member = frame.getChildren() ? frame.getChildren()->getFirst() : nullptr;
    if (!member) return GetRotatedBounds(GetUprightBox(frame), frame.getRotation());
    // The union starts from the first member, not from an empty rectangle, which could pull the
    // point 0,0 into the bounds.
    VxRect bounds = TurnedBounds(*member);
    while ((member = member->getNextInList())) bounds.unite(TurnedBounds(*member));
    return bounds;
}

// A group without an angle needs the room that its turned members take, and no more: that would be taken for
// room around them.
ShapePose PoseOnPage(const CFrame& frame, Dialect dialect) {
    if (frame.getChildren() && frame.getRotation() != 0 && dialect == Dialect::wordprocessing)
        return ShapePose::ofBox(TurnedBounds(frame));
    // Reached by single frames, by unturned groups and by groups in notes. Only the frames without
    // children take over their angle, since the members of these groups are written with their
    // own.
    ShapePose pose = ShapePose::ofBox(GetUprightBox(frame));
    if (!frame.getChildren()) pose.degrees = frame.getRotation();
    return pose;
}

std::string RotationStyle(int32_t degrees) {
    return degrees == 0 ? "" : ";rotation:" + std::to_string(degrees);
}

}  // namespace

// An empty id means that no picture could be loaded; callers then write the shape without it.
std::string WriterHost::addImageRelationship(CPictureFrame& frame) {
    const std::optional<ExportedPicture> picture = LoadPictureObject(frame);
    return picture ? addImageRelationship(frame, *picture) : std::string();
}

int32_t WriterHost::getLayer(const CFrame& frame) const { return frame.getZOrderIndex(); }

// Writes one frame. The members of a group have page coordinates, which are also the coordinates of the
// group, turned back with it.
class ShapeWriter {
public:
    // `top` is the parent of the outermost shape, `group` writes that around this one.
    ShapeWriter(VmlWriter& writer, CFrame& frame, XmlElementNode& top, const ShapeWriter* group)
        : m_writer(writer),
          m_top(top),
          m_dialect(writer.m_dialect),
          m_frame(frame),
          m_object(frame.m_pShapeAttr ? frame.m_pShapeAttr.get() : frame.getDrawObject()),
          m_isMember(group != nullptr),
          m_turnsAsOne(group ? group->m_turnsAsOne : frame.getChildren() && TurnsAsOne(frame, m_dialect)),
          m_pose(m_turnsAsOne ? getPoseInGroup(frame) : PoseOnPage(frame, m_dialect)),
          m_box(m_pose.rect()),
          m_size(std::max(WrapSub(m_box.right, m_box.left), 0),
                 std::max(WrapSub(m_box.bottom, m_box.top), 0)) {}

    XmlElementNode& write(XmlElementNode& parent) {
        // Only a rectangular picture frame becomes a picture element. One of another type goes
        // through writeFigure, where fillShapeStyle makes the picture its fill.
        const bool isPicture = m_frame.m_bPictureFrame && m_frame.m_nType == FrameType::rectangle;
        XmlElementNode& element = m_frame.getChildren() ? writeGroup(parent)
                                  : isPicture           ? writePicture(parent)
                                                        : writeFigure(parent);
        // Text flows around the outermost shape as a whole, so members get no wrap. The host's
        // finishShape comes last and sees the element with its children; for a group, that is
        // after it has run for the members.
        if (!m_isMember) writeWrap(element);
        m_writer.m_host.finishShape(m_frame, element);
        return element;
    }

private:
    // It is appended last, after the types that its members define.
    XmlElementNode& writeGroup(XmlElementNode& parent) {
        auto group = std::make_unique<XmlElementNode>("v:group");
        // The corner from which the members' left and top count. In a group that turns as one,
        // m_box comes from getPoseInGroup, so the group's own upright box is taken instead.
        const VxPoint origin = (m_turnsAsOne ? GetUprightBox(m_frame) : m_box).topLeft();
        // The empty form has no effect, as turnStyle returns for a group before it reads the
        // flips.
        identify(*group, {}).addAttribute("coordorigin", PairText(origin.x, origin.y));
        // One unit of the group is one twip, so members need no scaling: a group 1440 twips wide
        // has 1440 units across and, on the page, a width of 72pt.
        addCoordinateSize(*group);
        for (CFrame& member : *m_frame.getChildren()) {
            // Passing this hands down the decision on turning, and marks the new shape as a
            // member, which changes its units and leaves out its wrap.
            if (IsDrawing(member)) ShapeWriter(m_writer, member, m_top, this).write(*group);
            YieldToNextTask();
        }
        return parent.appendChild(std::move(group));
    }

    XmlElementNode& writePicture(XmlElementNode& parent) {
        XmlElementNode& shape =
            addShape(parent, {.kind = ShapeForm::Kind::typed, .shapeType = CPresetShape::kPictureFrame});
        // The picture frame type is defined with stroked="f", so a visible outline has to be
        // switched on for the shape itself.
        if (m_object && m_object->m_Stroke.isVisible())
            WriteStroke(shape.addAttribute("stroked", "t"), m_object->m_Stroke, m_dialect);
        // AsPictureFrame can be dereferenced because write comes here only for picture frames.
        // Without a drawing object, the picture gets the full opacity of 255.
        if (const std::string id = m_writer.m_host.addImageRelationship(*AsPictureFrame(&m_frame));
            !id.empty())
            WritePictureData(shape, id, m_frame.getPictureAttr(), m_object ? m_object->m_Fill.opacity : 255,
                             m_dialect);
        if (m_object && m_object->hasShadow()) WriteShadow(shape, *m_object->m_Shadow, m_dialect);
        return shape;
    }

    XmlElementNode& writeFigure(XmlElementNode& parent) {
        const bool hasText = HasText(m_frame);
        // The form depends on the size and, for a box, on whether there is text: with text it
        // becomes the text box type, otherwise a plain rectangle.
        const ShapeForm form = FindShapeForm(m_frame, m_size, hasText);
        XmlElementNode& shape = addShape(parent, form);
        fillShapeStyle(shape);
        if (const CPresetShape* preset = m_frame.m_pShapeAttr.get()) {
            WriteExtrusion(shape, *preset);
            if (preset->m_TextPath) WriteTextPath(shape, *preset->m_TextPath);
        }
        // This can hold where hasText does not: for word processing, an empty frame with a format
        // for later text still gets its text box.
        if (takesText()) writeTextBox(shape, form);
        return shape;
    }

    XmlElementNode& addShape(XmlElementNode& parent, const ShapeForm& form) {
        switch (form.kind) {
            case ShapeForm::Kind::rect:
                return addElement(parent, "v:rect", form);
            case ShapeForm::Kind::oval:
                return addElement(parent, "v:oval", form);
            case ShapeForm::Kind::roundRect:
                return addElement(parent, "v:roundrect", form)
                    .addAttribute("arcsize", FractionText(form.arcSize));
            case ShapeForm::Kind::freeform:
                // The path is in twips of this size, so coordsize must state the same size for the
                // outline to fit its box.
                return addCoordinateSize(addElement(parent, "v:shape", form))
                    .addAttribute("path", form.pathAttribute);
            case ShapeForm::Kind::typed:
                break;
        }
        // The type is defined before the shape is added, so that it stands ahead of the shape that
        // refers to it.
        const std::string type = defineType(parent, form);
        XmlElementNode& shape = addElement(parent, "v:shape", form).addAttribute("type", '#' + type);
        return form.adjust.empty() ? shape : shape.addAttribute("adj", form.adjust);
    }

    // The paths of the types have no formulas, so a shape with adjust values gets a separate type. In notes
    // it has the usual id, from which older readers take the kind of the shape.
    std::string defineType(XmlElementNode& parent, const ShapeForm& form) {
        // A type with its own path belongs to one shape and takes its id from the frame, such as
        // "_x0000_m7" for frame 7. A shared one takes it from the type, such as "_x0000_t32" for a
        // straight connector.
        const bool isOwn = !form.pathAttribute.empty();
        const std::string id = isOwn && m_dialect == Dialect::wordprocessing
                                   ? "_x0000_m" + std::to_string(m_frame.getId())
                                   : "_x0000_t" + std::to_string(form.shapeType);
        // Only shared types enter the set, and only the first use writes the definition. An own
        // type is tested first and leaves the set alone, so a later shape with the default outline
        // still gets the shared definition.
        if (!isOwn && !m_writer.m_definedTypes.insert(form.shapeType).second) return id;
        // Some readers support a type only within the group that defines it.
        WriteShapeType(m_dialect == Dialect::note ? parent : m_top, id, form, m_size);
        return id;
    }

    XmlElementNode& addElement(XmlElementNode& parent, std::string_view name, const ShapeForm& form) const {
        return identify(parent.addChildElement(name), form);
    }

    XmlElementNode& identify(XmlElementNode& element, const ShapeForm& form) const {
        if (!m_frame.m_strTag.isEmpty()) element.addAttribute("alt", m_frame.m_strTag);
        // What has its place on the page keeps that, even if it goes with a cell of a table.
        const CLine* anchor = m_frame.m_pAnchorLine;
        // True for a floating outermost frame without an anchor line, or with its anchor in a
        // table cell while it does not follow the text.
        const bool isLoose =
            !m_isMember && !m_frame.isInline() &&
            (!anchor || (anchor->getFrame()->m_nType == FrameType::cell && !FollowsText(m_frame)));
        if (isLoose && m_dialect == Dialect::wordprocessing) element.addAttribute("o:allowincell", "f");
        // Each part after placeStyle brings its own leading semicolon or is empty; WrapStyle and
        // anchorStyle have none, so theirs are added here. A new part must keep to this, or two
        // properties run together.
        return element.addAttribute("id", "_x0000_s" + std::to_string(m_frame.getId()))
            .addAttribute("style", placeStyle() + turnStyle(form) + layerStyle() +
                                       (takesText() ? ';' + WrapStyle(m_frame) + ';' + anchorStyle() : "") +
                                       visibilityStyle());
    }

    XmlElementNode& addCoordinateSize(XmlElementNode& element) const {
        // A flat shape still needs a coordinate space: a horizontal line of 1440 by 0 twips gets
        // "1440,1".
        return element.addAttribute("coordsize", PairText(std::max(m_size.x, 1), std::max(m_size.y, 1)));
    }

    // ---- The style

    std::string placeStyle() const {
        // Members are placed in the units of the group, hence bare numbers; the outermost shape is
        // measured in points.
        if (m_isMember)
            return "position:absolute;left:" + std::to_string(m_box.left) +
                   ";top:" + std::to_string(m_box.top) + ";width:" + std::to_string(m_size.x) +
                   ";height:" + std::to_string(m_size.y);
        const std::string size = "width:" + PointsText(m_size.x) + ";height:" + PointsText(m_size.y);
        if (m_frame.isInline()) return m_dialect == Dialect::note ? "position:static;" + size : size;
        VxPoint offset = GetFloatingPlace(m_frame).offset;
        // The right-hand assignment runs first, on a temporary. It gives the distance from the
        // upright box to the box written, which is then added: with an offset of 1440 and turned
        // bounds starting 100 twips further left, 1340 remain, or 67pt.
        offset += m_box.topLeft() -= GetUprightBox(m_frame).topLeft();
        return "position:absolute;left:0;margin-left:" + PointsText(offset.x) +
               ";margin-top:" + PointsText(offset.y) + ';' + size;
    }

    // Where the form itself has just one flip, the angle changes its sense: 30 degrees become 330,
    // and the modulo brings 360 back to 0.
    std::string turnStyle(const ShapeForm& form) const {
        if (m_frame.getChildren()) return RotationStyle(m_pose.degrees);
        if (!m_object) return {};
        // Flips come from the frame's own drawing object if it has one, even where the form was
        // found from the preset.
        const CDrawObject& turned = *(m_frame.getDrawObject() ? m_frame.getDrawObject() : m_object);
        // The form's flips say how its outline must be mirrored to look like the object. A flip on
        // both sides cancels out, so only a difference is written.
        const bool flipH = turned.m_bFlipH != form.flipH, flipV = turned.m_bFlipV != form.flipV;
        std::string style;
        if (m_dialect == Dialect::note)
            style = std::string(flipH ? ";flipX" : "") + (flipV ? ";flipY" : "");
        else if (flipH || flipV)
            style = std::string(";flip:") + (flipH && flipV ? "x y" : flipH ? "x" : "y");
        // For a line, flips are applied before the rotation.
        return style +
               RotationStyle(form.flipH != form.flipV ? (360 - m_pose.degrees) % 360 : m_pose.degrees);
    }

    std::string layerStyle() const {
        const bool isNote = m_dialect == Dialect::note;
        if (!isNote && m_isMember) return {};
        // Without these, other programs keep the usual distance from the text beside it.
        if (!isNote && m_frame.isInline()) return ";mso-wrap-distance-left:0;mso-wrap-distance-right:0";
        // Notes start their layers at a high base and number members too; on the page, members
        // have already returned without a layer.
        const int64_t base = isNote ? kFirstZIndex : 0;
        std::string style = isNote && m_frame.m_bBehindText ? ";underBasic" : "";
        style += ";z-index:" + std::to_string(base + m_writer.m_host.getLayer(m_frame));
        // From here on the style concerns only floating outermost shapes: their distance from the
        // text and what their position refers to.
        if (m_isMember || m_frame.isInline()) return style;
        const FrameInsets& distance = m_frame.m_rcWrapDist;
        for (auto [side, twips] : {std::pair("left", distance.left),
                                   {"top", distance.top},
                                   {"right", distance.right},
                                   {"bottom", distance.bottom}})
            style += std::string(";mso-wrap-distance-") + side + ':' + PointsText(twips);
        const FloatingPlace place = GetFloatingPlace(m_frame);
        if (const char* side = isNote ? nullptr : SideOfColumn(m_frame))
            style += std::string(";mso-position-horizontal:") + side;
        const word::AlignedFrames::Alignments aligned = m_writer.m_host.alignmentsOf(m_frame);
        // AlignmentStyle writes the relative property itself for an aligned axis. The base of the
        // floating place is therefore added only for an axis without alignment, so that the
        // property does not appear twice.
        if (!aligned.horizontal)
            style +=
                std::string(";mso-position-horizontal-relative:") + BaseName(place.horizontal, m_dialect);
        if (!aligned.vertical)
            style += std::string(";mso-position-vertical-relative:") + BaseName(place.vertical, m_dialect);
        return style + AlignmentStyle(aligned);
    }

    std::string visibilityStyle() const {
        return m_frame.m_bVisible || m_dialect == Dialect::note ? "" : ";visibility:hidden";
    }

    // In notes it is in the style of the text box, for other programs in that of the shape.
    std::string flowStyle() const {
        // These words come first in the style of the text box, so each ends with its semicolon
        // instead of starting with one.
        if (!m_frame.m_bVerticalText) return "";
        if (m_dialect == Dialect::wordprocessing && m_frame.m_nTextDirection == kVerticalEastAsian)
            return "layout-flow:vertical-ideographic;";
        return m_frame.m_nTextDirection == kBottomToTop
                   ? "layout-flow:vertical;mso-layout-flow-alt:bottom-to-top;"
                   : "layout-flow:vertical;";
    }
    // Goes into the style of the shape and again into that of its text box. The array is indexed
    // by m_nTextAnchor and must keep the order of that enum.
    std::string anchorStyle() const {
        constexpr const char* kAnchors[] = {"top", "middle", "bottom"};
        return std::string("v-text-anchor:") + kAnchors[static_cast<size_t>(m_frame.m_nTextAnchor)];
    }

    // ---- Children

    // In a note, the format for later text is in the frame's own record.
    bool takesText() const {
        // Both identify and writeFigure ask this, so a figure has the text properties in its style
        // exactly when it has a text box.
        return HasText(m_frame) || (m_dialect == Dialect::wordprocessing && hasFormatForText(m_frame));
    }

    // A picture that was put into a box, such as a signature, leaves the box its fill.
    const CFillAttr* fillBehindPicture() const {
        // Null without a preset, where the preset's fill is itself the picture, and in notes.
        // Otherwise the pointer leads into the frame's preset, which must outlive the call to
        // WriteFill.
        const CPresetShape* box = m_frame.m_pShapeAttr.get();
        const bool isOwn = box && box->m_Fill.kind != FillKind::picture;
        return isOwn && m_dialect == Dialect::wordprocessing ? &box->m_Fill : nullptr;
    }

    void fillShapeStyle(XmlElementNode& shape) const {
        const CDrawAttr look = GetVisibleLook(m_frame);
        FillPicture picture;
        WriterHost& host = m_writer.m_host;
        // A picture frame comes before a pattern. If neither yields a relationship, the id stays
        // empty and WriteFill uses its fallback for the kind of fill.
        if (CPictureFrame* filled = AsPictureFrame(&m_frame))
            picture = {host.addImageRelationship(*filled), filled->m_Tiles.has_value(), fillBehindPicture()};
        else if (look.m_Fill.kind == FillKind::pattern)
            if (const auto pattern = PatternFillPicture(look.m_Fill))
                picture = {host.addImageRelationship(m_frame, *pattern)};
        WriteStroke(shape, look.m_Stroke, m_dialect);
        WriteFill(shape, look.m_Fill, picture, m_dialect);
        if (look.hasShadow()) WriteShadow(shape, *look.m_Shadow, m_dialect);
    }

    void writeTextBox(XmlElementNode& shape, const ShapeForm& form) const {
        std::string style = flowStyle();
        const CPresetShape* preset = m_frame.m_pShapeAttr.get();
        if (MayFitText(m_frame)) style += "mso-fit-shape-to-text:t;";
        const bool isFreeform = form.kind == ShapeForm::Kind::freeform;
        // A freeform has no type from which a reader could take a text rectangle, so it gets the
        // frame's complete insets. The reference avoids a second copy.
        const FrameInsets own = getOwnTextInsets(m_frame), &inset = isFreeform ? m_frame.m_rcTextInset : own;
        // In notes they are whole millimetres.
        const auto text = [this](int32_t twips) {
            return m_dialect == Dialect::note ? std::to_string(TwipsToMillimetres(twips)) : PointsText(twips);
        };
        XmlElementNode& box = shape.addChildElement("v:textbox").addAttribute("style", style + anchorStyle());
        // Readers of notes know no others than those of the preset's text rectangle, which they add for the
        // type.
        if (m_dialect != Dialect::note || !preset || preset->m_rcText == preset->m_rcExtent || isFreeform)
            box.addAttribute("inset", PairText(PairText(text(inset.left), text(inset.top)),
                                               PairText(text(inset.right), text(inset.bottom))));
        // The host fills the box once its attributes are in place; what the text looks like inside
        // is left to it.
        m_writer.m_host.writeFrameText(m_frame, box);
    }

    void writeWrap(XmlElementNode& shape) const {
        // An inline shape gets the wrap type "none" with an anchor lock. A floating one with
        // WrapMode::none gets no element at all, and modes other than square are written as
        // "topAndBottom".
        if (m_frame.isInline()) {
            shape.addChildElement("w10:wrap").addAttribute("type", "none");
            shape.addChildElement("w10:anchorlock");
        } else if (m_frame.m_nWrapMode != WrapMode::none) {
            const bool isSquare = m_frame.m_nWrapMode == WrapMode::square;
            XmlElementNode& wrap = shape.addChildElement("w10:wrap");
            wrap.addAttribute("type", isSquare ? "square" : "topAndBottom");
            if (isSquare && m_frame.m_nWrapSide != WrapSide::both)
                wrap.addAttribute("side", NameOfValue(word::kVmlWrapSides, m_frame.m_nWrapSide));
        }
    }

    VmlWriter& m_writer;
    // The same for all nested writers. For word processing the types are defined here, outside any
    // group.
    XmlElementNode& m_top;
    Dialect m_dialect;
    CFrame& m_frame;
    // The preset if there is one, otherwise the frame's drawing object; it can be null, so uses
    // check it first.
    const CDrawObject* m_object;
    bool m_isMember;
    bool m_turnsAsOne;  // the outermost group
    // This and the next two are each computed from the field before, starting with m_turnsAsOne.
    // Members are initialised in the order of declaration, so that order must stay.
    ShapePose m_pose;
    VxRect m_box;
    // Never negative: a box whose right edge lies left of its left edge gets a width of 0.
    VxPoint m_size;
};

std::string WrapStyle(const CFrame& frame) {
    return BreaksNoLine(frame) ? "mso-wrap-style:none" : "mso-wrap-style:square";
}

// Unlike the style in ShapeWriter, this always takes the upright box, whatever the rotation, has
// no layer or wrap distances, and uses the page's names for the bases.
std::string PlaceStyle(const CFrame& frame) {
    const VxRect box = GetUprightBox(frame);
    const FloatingPlace place = GetFloatingPlace(frame);
    std::string style = "margin-left:" + PointsText(place.offset.x) +
                        ";margin-top:" + PointsText(place.offset.y) +
                        ";width:" + PointsText(std::max(WrapSub(box.right, box.left), 0)) +
                        ";height:" + PointsText(std::max(WrapSub(box.bottom, box.top), 0));
    if (const char* side = SideOfColumn(frame)) style += std::string(";mso-position-horizontal:") + side;
    return style +
           ";mso-position-horizontal-relative:" + BaseName(place.horizontal, Dialect::wordprocessing) +
           ";mso-position-vertical-relative:" + BaseName(place.vertical, Dialect::wordprocessing);
}

// The parent also serves as the top, so shared types land beside the outermost shape. The returned
// element is part of the parent's tree and is not to be freed by the caller.
XmlElementNode* VmlWriter::writeShape(XmlElementNode& parent, CFrame& frame) {
    return IsDrawing(frame) ? &ShapeWriter(*this, frame, parent, nullptr).write(parent) : nullptr;
}

}  // namespace kx::vml
