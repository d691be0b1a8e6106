// Pictures, charts and shapes in the text (ECMA-376 17.3.3.9, 17.3.3.19, 20.4).
#include <sstream>

#include "engine/common/errors.h"
#include "engine/common/text/utf8.h"
#include "engine/office/word/file_marks.h"
#include "engine/ooxml/chart_reader/embedded_chart.h"
#include "engine/ooxml/frames/placement_words.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ooxml/writer/chart_frame.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/ooxml/writer/drawingml/shape_tree.h"
#include "engine/ooxml/writer/theme_writer.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx::docx_writer {
namespace {

using namespace drawingml;

// What stands beside others at a side of the column would lie over them in programs that let all VML overlap.
bool NeedsDrawingMl(const CFrame& frame) {
    // The frame must have a drawing object. Any one trait is enough: an opacity of 254 instead of
    // 255, for example, already rules out VML. A fill of kind picture does not count as a fill
    // behind the picture.
    const CDrawObject& object = *frame.getDrawObject();
    const bool hasFillBehind = object.m_Fill.isVisible() && object.m_Fill.kind != FillKind::picture;
    return frame.getPictureAttr() != ImageAttributes() || object.m_bFlipH || object.m_bFlipV ||
           frame.m_pShapeAttr || object.m_Stroke.isVisible() || hasFillBehind ||
           object.m_Fill.opacity != 255 || object.m_nRotation != 0 || SideOfColumn(frame);
}

VxRect BoxOf(const CFrame& frame) {
    VxRect box = GetUprightBox(frame);
    // With the corner at zero, right and bottom are the width and height, which ExtentOf relies
    // on. A box from (100, 200) to (400, 600) becomes (0, 0) to (300, 400).
    box.moveTo({0, 0});
    return box;
}

void AddDistances(XmlElementNode& element, const FrameInsets& distance) {
    // These attributes are unsigned, so negative distances become 0. The upper limit of 32767
    // twips gives 20,807,045 EMU, at 635 to the twip.
    for (auto [name, twips] : {std::pair("distT", distance.top),
                               {"distB", distance.bottom},
                               {"distL", distance.left},
                               {"distR", distance.right}})
        element.addIntAttribute(name, ToEmu(std::clamp<int32_t>(twips, 0, INT16_MAX)));
}

// The room that an object in the text has around itself.
void AddEffects(XmlElementNode& place, const FrameInsets& room) {
    if (room == FrameInsets()) return;
    XmlElementNode& effects = place.addChildElement("wp:effectExtent");
    for (auto [name, twips] :
         {std::pair("l", room.left), {"t", room.top}, {"r", room.right}, {"b", room.bottom}})
        effects.addIntAttribute(name, ToEmu(std::clamp<int32_t>(twips, 0, INT16_MAX)));
}

void AddPosition(XmlElementNode& anchor, std::string_view axis, const char* base, int32_t offset) {
    // The offset is a 32-bit number in the file. At 635 EMU to the twip the limit is 3,381,864
    // twips, or 2,147,483,640 EMU; one twip more would overflow.
    constexpr int32_t kFarthest = INT32_MAX / ToEmu(1);
    anchor.addChildElement(axis)
        .addAttribute("relativeFrom", base)
        .addChildElement("wp:posOffset")
        .addText(std::to_string(ToEmu(std::clamp(offset, -kFarthest, kFarthest))));
}

void AddAlignment(XmlElementNode& anchor, std::string_view axis, const char* base, const char* alignment) {
    // The schema allows either an alignment or an offset on an axis, so a caller uses this or
    // AddPosition, not both.
    anchor.addChildElement(axis)
        .addAttribute("relativeFrom", base)
        .addChildElement("wp:align")
        .addText(std::string(alignment));
}

// It has a meaning within tables only. Elsewhere some programs place charts too low with it. What has no
// anchor in the text has its place on the page, whatever is written there.
bool IsLaidOutInCell(const CFrame& frame, GraphicKind kind) {
    const CLine* anchor = frame.m_pAnchorLine;
    const bool isInCell = anchor && anchor->getFrame()->m_nType == FrameType::cell;
    // In a cell the answer is that of FollowsText, for charts too. Elsewhere it is true for
    // whatever has an anchor line and is not a chart; without an anchor line it is false.
    return isInCell ? FollowsText(frame) : anchor && kind != GraphicKind::chart;
}

XmlElementNode& writeAnchor(PartWriter& part, XmlElementNode& drawing, const CFrame& frame,
                            GraphicKind kind) {
    XmlElementNode& anchor = drawing.addChildElement("wp:anchor");
    AddDistances(anchor, frame.m_rcWrapDist);
    // The height comes from the stack that numbers all floating drawings together, so that new
    // ones fit between those whose numbers the file keeps.
    anchor.addAttribute("simplePos", "0")
        .addIntAttribute("relativeHeight", part.save.stackOf(frame).heightOf(frame));
    anchor.addIntAttribute("behindDoc", frame.m_bBehindText).addAttribute("locked", "0");
    anchor.addAttribute("layoutInCell", IsLaidOutInCell(frame, kind) ? "1" : "0")
        .addAttribute("allowOverlap", SideOfColumn(frame) ? "0" : "1");
    // The schema demands this element even though simplePos="0" tells readers to ignore it. It
    // must stand before the two positions.
    anchor.addChildElement("wp:simplePos").addAttribute("x", "0").addAttribute("y", "0");
    WritePositions(anchor, frame, word::AlignedFrames::find(part.save.document, frame));
    return anchor;
}

DmlNonVisualProps writeDocPr(PartWriter& part, const CFrame& frame, std::string_view kind) {
    // The counter belongs to the save, not to the part, so drawings in the body, headers and notes
    // do not share an id. The name repeats it, as in "Picture 7".
    const auto id = static_cast<uint32_t>(part.save.drawingIds.take());
    DmlNonVisualProps identity{.id = id,
                               .name = Utf8ToUtf16(std::string(kind) + ' ' + std::to_string(id)),
                               .description = std::u16string(frame.m_strTag.view())};
    // Relationship ids hold within one part only, so the address is related through the part that
    // the drawing is written to.
    if (const CHyperlink* link = FindFrameLink(part.save.document, frame))
        identity.hyperlinkId = part.relateAddress(part.addressOf(*link));
    return identity;
}

// Returns the "a:graphicData".
XmlElementNode& WriteDrawing(PartWriter& part, XmlElementNode& run, const CFrame& frame,
                             const DmlNonVisualProps& identity, GraphicKind kind) {
    XmlElementNode& drawing = run.addChildElement("w:drawing");
    // The children below follow the order of the schema: positions, extent, effects, wrapping,
    // properties, graphic. Moving one of these calls can make the file unreadable for strict
    // readers.
    XmlElementNode& place =
        frame.isInline() ? drawing.addChildElement("wp:inline") : writeAnchor(part, drawing, frame, kind);
    // An object in the line has no text flowing around it, so its distances are written as 0 and
    // its room goes into the effect extent below.
    if (frame.isInline()) AddDistances(place, {});
    const auto [width, height] = ExtentOf(frame);
    place.addChildElement("wp:extent").addIntAttribute("cx", width).addIntAttribute("cy", height);
    if (frame.isInline()) AddEffects(place, frame.m_rcWrapDist);
    // Only square wrapping has a side. Of the other modes, none becomes wrapNone, and whatever
    // else there is becomes wrapTopAndBottom.
    if (!frame.isInline() && frame.m_nWrapMode == WrapMode::square)
        place.addChildElement("wp:wrapSquare")
            .addAttribute("wrapText", NameOfValue(word::kWrapSides, frame.m_nWrapSide));
    else if (!frame.isInline())
        place.addChildElement(frame.m_nWrapMode == WrapMode::none ? "wp:wrapNone" : "wp:wrapTopAndBottom");
    WriteDrawingProps(place, "wp:docPr", identity);
    place.addChildElement("wp:cNvGraphicFramePr")
        .addChildElement("a:graphicFrameLocks")
        .addNamespace("xmlns:a")
        .addAttribute("noChangeAspect", "1");
    return writeGraphic(place, kind);
}

XmlElementNode* FindElement(XmlElementNode& parent, std::string_view name) {
    // Goes depth first in document order and does not test the parent itself. The result still
    // belongs to the tree.
    for (const auto& child : parent.children()) {
        if (child->name() == name) return child.get();
        if (XmlElementNode* found = FindElement(*child, name)) return found;
    }
    return nullptr;
}

// Without a stored picture it refers to its address, if it has one.
void WritePicture(PartWriter& part, XmlElementNode& run, const CPictureFrame& frame,
                  const std::optional<ExportedPicture>& stored) {
    const CDrawObject& object = *frame.getDrawObject();
    const VxRect box = BoxOf(frame);
    // Braced lists are evaluated from left to right, so the drawing takes its id before the
    // picture is related. Without stored data the relationship id stays empty.
    DmlPictureContent picture{
        writeDocPr(part, frame, "Picture"),
        {stored ? part.relatePicture(*stored) : "", frame.getPictureAttr(), object.m_Fill.opacity}};
    // The box is the upright one, so the turn and the flips have to be given along with it.
    picture.shapeProps.transform =
        Transform::ofTurnedFirst(box, object.m_nRotation, object.m_bFlipH, object.m_bFlipV);
    picture.shapeProps.line = object.m_Stroke;
    if (frame.m_pShapeAttr) picture.shapeProps.geometry = frame.m_pShapeAttr->toShapeItem(box).geometry;
    if (object.hasShadow()) picture.shapeProps.shadow = DmlOuterShadow::of(object.m_Shadow->toShapeShadow());
    // It shows through the clear parts of the picture.
    if (object.m_Fill.isVisible() && object.m_Fill.kind != FillKind::picture)
        picture.shapeProps.fill = ToFill(object.m_Fill.toShapeFill());
    // The same properties go to the drawing and to the picture within it, so both carry one id and
    // one name.
    XmlElementNode& graphic = WriteDrawing(part, run, frame, picture.nvPicProps, GraphicKind::picture);
    DrawingMLWriter(Vocabulary::wordprocessing).writePicture(graphic, picture);
    const std::u16string address = stored ? u"" : NetworkAddressOf(frame);
    // The "a:blip" exists only after writePicture has filled the graphic. It is looked up just
    // when there is an address, that is, when no data are stored.
    if (XmlElementNode* blip = address.empty() ? nullptr : FindElement(graphic, "a:blip"))
        blip->addNamespace("xmlns:r").addAttribute("r:link",
                                                   part.relateAddress(Utf16ToUtf8(address), "image"));
}

// Copies the parts of a chart together with the workbook that has its data. False for other pictures and
// damaged charts.
bool WriteChart(PartWriter& part, XmlElementNode& run, const CPictureFrame& frame) try {
    const auto* chart = dynamic_cast<const OpcChartSource*>(frame.getPictureSource());
    const std::string name = chart ? chart->chartPart() : "";
    // Returning here leaves the run as it was, so the caller can go on with the same run as an
    // object or a picture.
    if (!chart || !chart->getPackage()->hasItem(name)) return false;
    // Only the first package with a main document is kept; charts from later ones do not replace
    // it.
    if (!part.save.chartSource && chart->getPackage()->hasMainDocument())
        part.save.chartSource = chart->getPackage();
    // An empty result means that the look is unchanged and the part is copied as it is. The
    // reading and copying of the chart come before WriteDrawing, so that damage found there leaves
    // no half-written drawing in the run.
    const std::string changed = ChartPartWithLook(*chart->getPackage(), name, LookOfChartFrame(frame));
    const std::string stem = "word/charts/chart";
    const std::string copy = changed.empty()
                                 ? part.save.pkg.copyPart(*chart->getPackage(), name, stem)
                                 : part.save.pkg.copyPart(*chart->getPackage(), name, stem, changed);
    // Stays as constructed when the save has no source for a theme. It is passed on with the
    // surroundings that the chart came from.
    dml::DmlTheme theme;
    if (OpcPackage* source = part.save.themeSource()) source->parseMainChild({&theme}, "theme");
    KeepThemeOfChart(part.save.pkg, copy, chart->chart().surroundings, theme);
    WriteChartReference(WriteDrawing(part, run, frame, writeDocPr(part, frame, "Chart"), GraphicKind::chart),
                        part.addRelationship("chart", copy));
    return true;
} catch (const DamagedData&) {
    NoteCaughtError("damaged chart");
    return false;
}

// The relationship must be one of the part that the object is written to. An empty aspect is
// written as "Content".
struct ObjectReference {
    std::string programId;
    std::string aspect;
    std::string relationshipId;
    bool isLink = false;
};

// ECMA-376 17.3.3.19: the picture, followed by the object.
void AddObject(PartWriter& part, XmlElementNode& run, CFrame& frame, const ObjectReference& object) {
    XmlElementNode& element = run.addChildElement("w:object");
    // The shape has to come first, since the object refers to it by the id that writeVml gave it.
    // The result is used without a test, so the frame must be one that yields a shape.
    XmlElementNode& shape = *part.writeVml(element, frame);
    shape.addAttribute("o:ole", "");
    element.addChildElement("o:OLEObject")
        .addAttribute("Type", object.isLink ? "Link" : "Embed")
        .addAttribute("ProgID", object.programId)
        .addAttribute("ShapeID", *shape.findAttribute("id"))
        .addAttribute("DrawAspect", object.aspect.empty() ? "Content" : object.aspect)
        .addAttribute("ObjectID", "_" + std::to_string(frame.getId()))
        .addAttribute("r:id", object.relationshipId);
}

// Writes an embedded object, whose data are copied unchanged.
bool WriteObject(PartWriter& part, XmlElementNode& run, CPictureFrame& frame) {
    const auto* preview = dynamic_cast<const OpcImageSource*>(frame.getPictureSource());
    const EmbeddedObject* object = preview ? preview->object() : nullptr;
    if (!object) return false;
    OpcPackage& source = *preview->getPackage();
    // The id is looked up among the links of the part where the object stood, which need not be
    // the main part.
    const OpcRelationship* link = source.relationshipsOf(object->part).findById(object->id);
    // A target outside the package cannot be checked and is accepted; one inside must be there.
    // Nothing has been written yet, so the caller can still save the preview as a plain picture.
    if (!link || !(link->isExternal || source.hasItem(link->target))) return false;

    // Embedded office documents have the type "package". Every other type is written as
    // "oleObject".
    const std::string kind = link->type.ends_with("/package") ? "package" : "oleObject";
    // A linked object keeps only its address, while an embedded one has its part copied into this
    // package.
    const std::string id =
        link->isExternal ? part.relateAddress(link->target, kind)
                         : part.addRelationship(
                               kind, part.save.pkg.copyPart(source, link->target, "word/embeddings/object"));
    AddObject(part, run, frame, {object->programId, object->aspect, id, link->isExternal});
    return true;
}

// Readers make the line high enough for the font of the drawing's run, too. Formulas are often lowered in it,
// and the words that are seen in place of a missing picture have its look.
XmlElementNode& AddDrawingRun(const PartWriter& part, XmlElementNode& parent, CFrame& frame) {
    XmlElementNode& run = parent.addChildElement("w:r");
    XmlElementNode& properties = run.addChildElement("w:rPr");
    // Null for a frame without an anchor line, whose run then gets no raise or size.
    const CTextChar* mark =
        frame.m_pAnchorLine ? frame.m_pAnchorLine->getChar(frame.m_nAnchorIndex) : nullptr;
    const CPictureFrame* picture = mark ? AsPictureFrame(&frame) : nullptr;
    // Words need the full formatting of their character. For a drawing, only its raise and size
    // matter to the line, so the rest is left out below.
    if (picture && picture->showsWords()) {
        writeRunProperties(properties, part.save.document, part.save.document.getCharAttr(*mark),
                           Toggles::all);
        return run;
    }
    // The schema fixes the order here as well: noProof, then the raise, then the size.
    properties.addChildElement("w:noProof");
    if (!mark) return run;
    const CCharAttr& look = part.save.document.getCharAttr(*mark);
    if (look.verticalOffset != 0) WriteRaise(properties, look);
    AddSize(properties, look.size);
    return run;
}

}  // namespace

// Decides each axis by itself, so a frame may be aligned across and have an offset down. An entry
// in `aligned` must hold an alignment, as it is read without a test.
void WritePositions(XmlElementNode& anchor, const CFrame& frame,
                    const word::AlignedFrames::Alignments& aligned) {
    // Indexed by HorzRelative and VertRelative.
    constexpr const char* kHorizontal[] = {"page", "margin", "column", "character", "column"};
    // The enumerators serve directly as indexes into these tables. A new one needs its entry at
    // the same place, or the lookup reads past the end.
    constexpr const char* kVertical[] = {"page", "margin", "paragraph", "line", "margin"};
    // By AxisPlacement::Base and Alignment.
    constexpr const char* kAcross[] = {"margin", "page", "column", "character", "leftMargin", "rightMargin"};
    constexpr const char* kDown[] = {"margin", "page", "paragraph", "line", "topMargin", "bottomMargin"};
    constexpr const char* kSides[] = {"left", "center", "right"};
    constexpr const char* kEnds[] = {"top", "center", "bottom"};
    const FloatingPlace place = GetFloatingPlace(frame);
    const char* const horizontal = kHorizontal[static_cast<size_t>(place.horizontal)];
    // A known alignment goes first, then a side of the column, and only then the offset. Writing
    // the offset for an aligned frame would fix it in place when the margins or the page change.
    if (const auto& across = aligned.horizontal)
        AddAlignment(anchor, "wp:positionH", kAcross[static_cast<size_t>(across->base)],
                     kSides[static_cast<size_t>(*across->alignment)]);
    else if (const char* side = SideOfColumn(frame))
        AddAlignment(anchor, "wp:positionH", horizontal, side);
    else
        AddPosition(anchor, "wp:positionH", horizontal, place.offset.x);
    // There is no counterpart to SideOfColumn on this axis, so without an alignment the offset is
    // used.
    if (const auto& down = aligned.vertical)
        AddAlignment(anchor, "wp:positionV", kDown[static_cast<size_t>(down->base)],
                     kEnds[static_cast<size_t>(*down->alignment)]);
    else
        AddPosition(anchor, "wp:positionV", kVertical[static_cast<size_t>(place.vertical)], place.offset.y);
}

std::pair<int64_t, int64_t> ExtentOf(const CFrame& frame) {
    const VxRect box = BoxOf(frame);
    // An extent cannot be negative, so an inverted box gets 0. A width of 1440 twips, one inch,
    // gives 914,400 EMU.
    return {ToEmu(std::max(box.right, 0)), ToEmu(std::max(box.bottom, 0))};
}

bool WriteFileObject(PartWriter& part, XmlElementNode& parent, CFrame& frame, const word::FileMark& object) {
    // The marks of the file are used only for a picture frame in the line, and must be there in
    // that case. For other frames the data stay null and the function returns before it adds a
    // run.
    const std::shared_ptr<CStream> data =
        AsPictureFrame(&frame) && frame.isInline() ? part.save.fileMarks->openObject(object) : nullptr;
    if (!data) return false;
    OpcWriter& package = part.save.pkg;
    std::string name;
    // The empty name makes the loop run at least once. If oleObject1.bin and oleObject2.bin are
    // taken, it ends with oleObject3.bin.
    for (int32_t number = 1; name.empty() || package.hasPart(name); ++number)
        name = "word/embeddings/oleObject" + std::to_string(number) + ".bin";
    package.openPart(name, OfficeContentType("oleObject")).copyFrom(*data, data->getSize());
    // After the name of the field.
    std::istringstream instruction(object.content);
    std::string programId;
    // The second read overwrites the first: "EMBED Equation.3" leaves "Equation.3".
    instruction >> programId >> programId;
    AddObject(part, AddDrawingRun(part, parent, frame), frame,
              {programId, {}, part.addRelationship("oleObject", name)});
    return true;
}

void writeDrawingRun(PartWriter& part, XmlElementNode& parent, CFrame& frame) {
    XmlElementNode& run = AddDrawingRun(part, parent, frame);
    // A drawing that can be kept from the file goes before all that follows, which would build it
    // anew from the frame.
    if (WriteKeptDrawing(part, run, frame)) return;
    if (CPictureFrame* picture = frame.m_nType == FrameType::rectangle && frame.getDrawObject()
                                     ? AsPictureFrame(&frame)
                                     : nullptr) {
        // Both return false without having added to the run, which makes it possible to try them
        // in turn. A chart or object written as a plain picture would lose its data.
        if (WriteChart(part, run, *picture) || WriteObject(part, run, *picture)) return;
        const bool needsDrawingMl = NeedsDrawingMl(frame);
        // The data are loaded only for pictures that need DrawingML. One that merely has an
        // address is written without them, and so as a link.
        const auto stored = needsDrawingMl ? LoadPictureObject(*picture) : std::nullopt;
        if (needsDrawingMl || !NetworkAddressOf(*picture).empty())
            return WritePicture(part, run, *picture, stored);
    }
    // Takes what is left: shapes, text boxes, and plain pictures with neither an address nor a
    // look that VML is not used for.
    part.writeVml(run.addChildElement("w:pict"), frame);
}

}  // namespace kx::docx_writer
