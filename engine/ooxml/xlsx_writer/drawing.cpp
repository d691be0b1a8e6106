// ECMA-376 20.5: the drawing objects of a sheet, each in an anchor of its own.
#include "engine/common/task/task.h"
#include "engine/ooxml/drawing/text_body.h"
#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/ooxml/writer/drawingml/shape_tree.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/source/source_anchors.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/shape/preset/preset_dispatch.h"
#include "engine/shape/preset/preset_names.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/preset_forms.h"
#include "engine/sheet/shapes/shape_draw.h"
#include "engine/sheet/shapes/wordart.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

// By TextAlignX.
constexpr const char* kAlignments[] = {"l", "ctr", "r", "just"};

// Makes a name from the kind and the object's number, so an unnamed rectangle with objectId 7
// becomes "Rectangle 7". Lines are told by their object type instead of their kind, and what no
// test catches is an "AutoShape".
RefString DefaultNameOf(const xlsShapeBase& object) {
    const char* kind = object.kind == kEllipseShape              ? "Oval "
                       : object.getObjType() == ObjectType::line ? "Line "
                       : object.kind == kRectangleShape          ? "Rectangle "
                       : object.kind == kPictureShape            ? "Picture "
                       : object.kind == kChartShape              ? "Chart "
                       : IsTextEffectShapeType(object.kind)      ? "WordArt "
                                                                 : "AutoShape ";
    return RefString((kind + std::to_string(object.objectId)).c_str());
}

// Gathers what identifies an object in the drawing. The name is a required attribute there, so an
// empty one is replaced by a default. The link is the id of a relationship that already exists, or
// empty for none.
drawingml::DmlNonVisualProps buildNonVisualProps(const xlsShapeBase& object, const std::string& link) {
    return {.id = static_cast<uint32_t>(object.objectId),
            .name = std::u16string((object.name.isEmpty() ? DefaultNameOf(object) : object.name).view()),
            .description = std::u16string(object.altText.view()),
            .hyperlinkId = link,
            .isHidden = !object.visible,
            .isTextBox = object.kind == kTextBoxShape};
}

// ---- Text

// A line feed begins the next paragraph.
void AppendText(drawingml::DmlTextBody& body, std::u16string_view text,
                const drawingml::DmlRunProps& properties) {
    // The body must already have a paragraph, since runs are added to the last one. "one\ntwo"
    // puts "one" there, opens a new paragraph and puts "two" into that. Text that ends in a line
    // feed leaves an empty paragraph at the end, which a following call would go on filling.
    while (!text.empty()) {
        // Without another line feed, end is the size of the text, and the function returns below
        // without opening a paragraph.
        const size_t end = std::min(text.find(u'\n'), text.size());
        std::u16string piece(text.substr(0, end));
        // Carriage returns are dropped, so a CR LF pair makes a single break.
        std::erase(piece, u'\r');
        // An empty piece adds no run, but its line feed still opens a paragraph, so blank lines
        // survive.
        if (!piece.empty()) body.paragraphs.back().runs.push_back({properties, std::move(piece)});
        if (end == text.size()) return;
        // A paragraph without runs has no other place for its font, and its height would follow
        // the reader's default.
        body.paragraphs.back().endParaRunProps = properties;
        body.paragraphs.emplace_back();
        text.remove_prefix(end + 1);
    }
}

// Turns the text and its formatting runs into paragraphs. The two are cut at different places,
// runs at a change of font and paragraphs at line feeds, so the runs are appended one after the
// other and AppendText splits each of them again.
drawingml::DmlTextBody buildTextBody(const xlsShapeBase& object) {
    const ShapeText& text = object.text;
    const xlsWorkbook& workbook = object.sheet().workbook();
    const auto [left, top, right, bottom] = text.insets;
    drawingml::DmlTextBody body{{.insets = VxRect(left, top, right, bottom),
                                 .wraps = text.wrap,
                                 .vertical = text.rotation % 180 == 0 ? ""
                                             : text.rotation == 90    ? "vert"
                                                                      : "vert270",
                                 .anchor = static_cast<drawingml::Anchor>(text.vertical)}};
    // Quarter turns are expressed by the vertical attribute above. Half a turn has no value there,
    // so the body itself is rotated.
    if (text.rotation == 180) body.bodyProps.rotation = text.rotation;
    body.paragraphs.emplace_back();
    RichRun current;
    // Appends the text from the start of the current run up to end, in that run's font. The second
    // substr throws if it starts past the shortened view, so the start is limited to the length of
    // the text and callers must pass an end that is not below current.start.
    const auto appendUpTo = [&](size_t end) {
        AppendText(
            body, text.text.view().substr(0, end).substr(std::min<size_t>(current.start, text.text.length())),
            RunPropertiesOf(workbook.fonts[current.font], workbook.palette));
    };
    // A run is written only when the next one shows where it ends. With runs at 4 and 7 in a text
    // of 10, the loop appends 0 to 4 in the initial font and 4 to 7 in the first run's; the call
    // after it appends 7 to 10. The maximum keeps end from falling below the current start.
    for (const RichRun& next : text.textRuns) {
        appendUpTo(std::max(next.start, current.start));
        current = next;
    }
    // The last run has no successor to end it. Without any runs, the whole text goes out here.
    appendUpTo(text.text.length());
    // Alignment is set by paragraph number, so it has to wait until AppendText has made all the
    // paragraphs.
    for (size_t index = 0; drawingml::DmlParagraph & paragraph : body.paragraphs)
        paragraph.paraProps = {.align = kAlignments[static_cast<size_t>(text.alignmentOf(index++))]};
    return body;
}

// The letters take the object's fill, line and shadow, and leave a bare rectangle.
void MakeTextEffect(drawingml::DmlShape& shape, const xlsShapeWordArt& wordArt) {
    drawingml::DmlShapeProps& looks = shape.shapeProps;
    // Fill, line and shadow are moved out of the shape and not copied; otherwise the rectangle
    // behind the letters would be painted as well.
    drawingml::DmlRunProps run = RunPropertiesOf(wordArt.font(), wordArt.sheet().workbook().palette);
    run.fill = std::exchange(looks.fill, drawingml::NoFill());
    run.outline = std::exchange(looks.line, ShapeLineFormat());
    run.shadow = std::exchange(looks.shadow, {});
    looks.geometry.emplace(kRectangleShape);

    drawingml::DmlTextBody& body = shape.textBody.emplace();
    // The form of the WordArt lives on as the warp of its text, since the geometry is now a plain
    // rectangle. Wrapping is off, so lines break only at the line feeds in the text.
    body.bodyProps = {.wraps = false,
                      .vertical = wordArt.effect.mode != 0 ? "wordArtVert" : "",
                      .warpPreset = std::string(dml::WarpNameOfType(wordArt.kind))};
    body.paragraphs.emplace_back();
    AppendText(body, wordArt.effect.text, run);
    for (drawingml::DmlParagraph& paragraph : body.paragraphs)
        paragraph.paraProps = {.align = kAlignments[static_cast<size_t>(wordArt.alignment())]};
}

// ---- Outlines

// Whether a preset of DrawingML is read as this very type, and looks the same. The arc of that name lies
// otherwise in its frame.
bool HasPresetName(const ShapeGeometry& geometry) {
    // Where this returns false, writeAnchoredObject replaces the geometry by a freeform. A text
    // box passes without a preset name of its own, but like the others it must still be found by
    // FindNamedPreset for its size and adjustments.
    const int32_t type = geometry.type();
    if (!geometry.isPreset() || (type == kArcShape && !geometry.adjusts().inDrawingUnits)) return false;
    return (type == kTextBoxShape || !presetNameFromType(type).empty()) &&
           FindNamedPreset(type, geometry.width(), geometry.height(), geometry.adjusts());
}

// Keeps the outline as it is drawn now, together with the size it was drawn for. The type and its
// adjustments are lost in this, which is why AddTypeGuides records them afterwards.
ShapeGeometry AsFreeform(const ShapeGeometry& geometry) {
    ShapeGeometry freeform(kFreeformShape);
    freeform.setSize(geometry.width(), geometry.height());
    freeform.setOutline(geometry.outline());
    return freeform;
}

// Goes down one level per name, taking the first child of that name, and returns null as soon as
// one is missing. The element passed in must not be null.
XmlElementNode* FindDescendant(XmlElementNode* element, std::initializer_list<std::string_view> path) {
    for (const std::string_view name : path) {
        const auto found = std::ranges::find(element->children(), name, &XmlElementNode::name);
        if (found == element->children().end()) return nullptr;
        element = found->get();
    }
    return element;
}

// Both the object's properties and its identity among these come first.
void AddLinkTip(XmlElementNode& element, const xlsHyperlink& link) {
    XmlElementNode& identity = *element.children().front()->children().front();
    // An object without a link has no such element, and its tip is dropped. The tip is added to
    // the finished element because the non-visual properties carry only the link's relationship
    // id.
    XmlElementNode* click = FindDescendant(&identity, {"a:hlinkClick"});
    if (click && !link.tooltip.isEmpty()) click->addAttribute("tooltip", EscapedText(link.tooltip));
}

// Records the type and adjustments of an object whose geometry was written as a custom one. A
// named preset has no a:custGeom, so the search finds nothing and returns; a real freeform has no
// other type to record.
void AddTypeGuides(XmlElementNode& shape, const ShapeProperties& object) {
    XmlElementNode* guides = FindDescendant(&shape, {"xdr:spPr", "a:custGeom", "a:avLst"});
    if (!guides || object.kind == kFreeformShape) return;
    const auto add = [&](const std::string& name, int32_t value) {
        guides->addChildElement("a:gd")
            .addAttribute("name", name)
            .addAttribute("fmla", "val " + std::to_string(value));
    };
    add(kShapeTypeGuide, object.kind);
    // Adjustments that are not set are skipped, but each keeps its index in its name. With the
    // first unset and the second 5400, only the guide for index 1 is written, as "val 5400".
    for (size_t index = 0; index < object.adjusts.values.size(); ++index) {
        if (object.adjusts.values[index]) add(AdjustGuideName(index), *object.adjusts.values[index]);
    }
}

// ---- The part

class DrawingPartWriter : private DrawingElements {
public:
    // The save state, the sheet and the legacy shapes are held by reference and must outlive the
    // writer, while the source anchors are moved in and belong to it.
    DrawingPartWriter(XlsxWriter& save, const xlsSheet& sheet, std::string part, SourceAnchors source,
                      const SourceLegacyShapes& legacyShapes)
        : m_save(save),
          m_sheet(sheet),
          m_part(std::move(part)),
          m_source(std::move(source)),
          m_legacyShapes(legacyShapes) {}

    // Goes through the objects in the order of the sheet's list. Those that the source holds are
    // copied from it, the others are written anew, and what is left of the source follows at the
    // end.
    void write() {
        XmlWriter xml(m_save.packageWriter.openPart(m_part, OfficeContentType("drawing+xml")), "xdr:wsDr");
        xml.root().addNamespace("xmlns:xdr").addNamespace("xmlns:a");
        // The source receives this writer itself, whose elementOf and linkChart build the XML of
        // an object and link a changed chart. This comes before the loop, which takes pieces out
        // of the source.
        m_source.takeChanges(*this);
        m_source.addNamespaces(xml.root());
        for (const auto& own : xlsDrawingList::objectsOf(m_sheet)) {
            // Previews stand for shapes of the legacy drawing, and writeDrawing leaves them out by
            // the same test when it decides whether a part is needed.
            if (m_legacyShapes.isPreview(*own)) continue;
            if (m_source.hold(*own)) {
                // An anchor is built only for an object that has moved; otherwise the place stays
                // empty.
                const std::optional<ShapeAnchor> moved = m_source.newPlaceOf(*own);
                const std::string place =
                    moved ? ElementText([&](XmlElementNode& root) { writeAnchor(root, *moved); }) : "";
                AddSource(xml.root(), m_source.takeUpTo(*own, place));
                continue;
            }
            // The converted object, if there is one, replaces the sheet's own for the rest of this
            // pass. The pointer has to stay in scope as long as the reference to it is used.
            const std::unique_ptr<xlsShapeBase> converted = asDrawingPreset(*own);
            const xlsShapeBase& object = converted ? *converted : *own;
            XmlElementNode& anchor = writeAnchor(xml.root(), object.anchor);
            const auto* chart = chart::xlsChartObject::of(&object);
            // Both relationships are made before the object is written, since its element needs
            // their ids. For a chart this writes the whole chart part first.
            writeAnchoredObject(
                anchor, object,
                {relateLink(object.link), chart ? writeChartPart(m_save, *chart, m_part) : ""});
            // The object is the last child of its anchor only until the client data is added, so
            // this has to come before it.
            AddLinkTip(*anchor.children().back(), object.link);
            XmlElementNode& data = anchor.addChildElement("xdr:clientData");
            // Both attributes are true by default, so only an unlocked or unprintable object needs
            // one.
            if (!object.locked) data.addAttribute("fLocksWithSheet", "0");
            if (!object.printable) data.addAttribute("fPrintsWithSheet", "0");
            xml.flush(xml.root());
            YieldToNextTask();
        }
        // Has to follow the loop, which takes the source piece by piece up to each object that it
        // holds.
        AddSource(xml.root(), m_source.takeRest());
        xml.write();
    }

private:
    // The ids of relationships; empty for none.
    struct LinksOfObject {
        std::string click;
        std::string chart;
    };

    // Converts the object just as write() does, so both ways give the same element. No link or
    // chart id is passed on.
    std::string elementOf(const xlsShapeBase& object) override {
        const std::unique_ptr<xlsShapeBase> converted = asDrawingPreset(object);
        return ElementText(
            [&](XmlElementNode& root) { writeAnchoredObject(root, converted ? *converted : object, {}); });
    }
    std::string linkChart(const chart::xlsChartObject& chart, const chart::xlsChartObject& asRead,
                          const std::string& sourcePart) override {
        return WriteChangedChart(m_save, chart, asRead, sourcePart, m_part);
    }

    void writeMarker(XmlElementNode& marker, CellPosition cell, VxPoint offset) const {
        const auto add = [&](const std::string& name, const xlsSegmentList& runs, int32_t index,
                             int32_t fraction, int32_t units) {
            marker.addChildElement(name).addText(std::to_string(index));
            // The share is multiplied before it is divided, as dividing first would give zero for
            // any offset within the cell. Half of a column of 960 twips, or 609600 EMU, gives
            // 304800.
            marker.addChildElement(name + "Off")
                .addText(std::to_string(drawingml::ToEmu(runs.seek(index).size) * fraction / units));
        };
        add("xdr:col", m_sheet.colRuns, cell.col, offset.x, xlsClientAnchor::kColumnUnits);
        add("xdr:row", m_sheet.rowRuns, cell.row, offset.y, xlsClientAnchor::kRowUnits);
    }

    // Picks one of three anchors. A chart sheet has no cells to hold on to, so its object gets an
    // absolute one, as does a free object with a size of its own. Any other object with a size
    // hangs on one cell, and one without a size is stretched between two.
    XmlElementNode& writeAnchor(XmlElementNode& root, const ShapeAnchor& place) const {
        const bool fillsSheet = chart::xlsChartObject::ofChartSheet(m_sheet);
        if (fillsSheet || (place.size && place.placement == Placement::free)) {
            const SheetRect box = anchorToTwips(m_sheet, place);
            XmlElementNode& anchor = root.addChildElement("xdr:absoluteAnchor");
            anchor.addChildElement("xdr:pos")
                .addIntAttribute("x", drawingml::ToEmu(box.x))
                .addIntAttribute("y", drawingml::ToEmu(box.y));
            anchor.addChildElement("xdr:ext")
                .addIntAttribute("cx", drawingml::ToEmu(box.width))
                .addIntAttribute("cy", drawingml::ToEmu(box.height));
            return anchor;
        }
        XmlElementNode& anchor = root.addChildElement(place.size ? "xdr:oneCellAnchor" : "xdr:twoCellAnchor");
        writeMarker(anchor.addChildElement("xdr:from"), place.topLeft(), {place.dx1, place.dy1});
        if (place.size) {
            anchor.addChildElement("xdr:ext")
                .addIntAttribute("cx", drawingml::ToEmu(place.size->x))
                .addIntAttribute("cy", drawingml::ToEmu(place.size->y));
            return anchor;
        }
        // Moving and sizing with the cells is the default of a two-cell anchor, so only the other
        // placements are named. A free object without a size ends up here too, as "absolute".
        if (place.placement != Placement::moveAndSize)
            anchor.addAttribute("editAs", place.placement == Placement::move ? "oneCell" : "absolute");
        writeMarker(anchor.addChildElement("xdr:to"), place.bottomRight(), {place.dx2, place.dy2});
        return anchor;
    }

    // Relates each picture to this part once and hands out the same id after that. The index -1,
    // which stands for a fill without a picture, takes the same path.
    std::string imageRelationshipId(int32_t pictureIndex) {
        const auto [known, isNew] = m_pictureIds.try_emplace(pictureIndex);
        if (isNew) known->second = m_save.relatePicture(m_part, pictureIndex);
        return known->second;
    }

    // Returns an empty id when there is nothing to link to. A mere location becomes a target that
    // starts with '#'; with both, "book.xlsx" and "Sheet2!A1" are joined to "book.xlsx#Sheet2!A1".
    // The link is taken by value because its address is changed here.
    std::string relateLink(xlsHyperlink link) {
        if (link.address.isEmpty() && link.location.isEmpty()) return {};
        if (link.address.isEmpty())
            return m_save.packageWriter.relate(m_part, OfficeRelationshipType("hyperlink"),
                                               '#' + Utf16ToUtf8(link.location));
        if (!link.location.isEmpty()) link.address += RefString("#") + link.location;
        return m_save.relateAddress(m_part, link);
    }

    // Writes the object in the form its class calls for: a chart as a frame that refers to its
    // part, a picture as a picture, and the rest as a shape. The first two return early, so the
    // steps on text and geometry below see shapes only.
    void writeAnchoredObject(XmlElementNode& anchor, const xlsShapeBase& object, const LinksOfObject& links) {
        const drawingml::DrawingMLWriter writer(drawingml::Vocabulary::spreadsheet);
        if (chart::xlsChartObject::of(&object)) {
            return drawingml::WriteChartReference(
                writer.writeGraphicFrame(anchor, buildNonVisualProps(object, links.click),
                                         {object.frameInTwips().corners()}, drawingml::GraphicKind::chart),
                links.chart);
        }
        drawingml::DmlShape shape{
            buildNonVisualProps(object, links.click),
            drawingml::DmlShapeProps::of(
                toShapeItem(object, object.frameToSave()),
                imageRelationshipId(object.fill.isPicture() ? object.fill.pictureIndex : -1))};
        if (const auto* picture = dynamic_cast<const xlsShapeImage*>(&object)) {
            // A plain picture goes out without a geometry of its own. One that is cut to another
            // form gets that form, built for the same frame that is saved with it.
            shape.shapeProps.geometry.reset();
            if (picture->form != kPictureShape) {
                const SheetRect frame = object.frameToSave();
                shape.shapeProps.geometry = picture->buildForm(frame.width, frame.height);
            }
            writer.writePicture(anchor, {shape.nvProps,
                                         {imageRelationshipId(picture->pictureIndex), picture->look},
                                         shape.shapeProps});
            return;
        }
        // WordArt keeps its letters in its effect and not in the object's text, so it is tested
        // first. An object without text gets no text body at all.
        if (const auto* wordArt = dynamic_cast<const xlsShapeWordArt*>(&object))
            MakeTextEffect(shape, *wordArt);
        else if (object.hasText())
            shape.textBody = buildTextBody(object);
        // The geometry can be dereferenced because only pictures clear it, and they have returned
        // by now. The replacement must be made before writeShape, which writes what it finds here.
        if (ShapeGeometry& geometry = *shape.shapeProps.geometry; !HasPresetName(geometry))
            geometry = AsFreeform(geometry);
        // The geometry may have become a freeform, but the object still knows its real type, so
        // the guides are taken from the object.
        AddTypeGuides(writer.writeShape(anchor, shape), object);
    }

    XlsxWriter& m_save;
    const xlsSheet& m_sheet;
    std::string m_part;
    SourceAnchors m_source;
    const SourceLegacyShapes& m_legacyShapes;
    // Relationship ids by picture index. They count only within this part, so the map belongs to
    // the writer and not to the save state.
    std::unordered_map<int32_t, std::string> m_pictureIds;
};

}  // namespace

// Readers take the typeface of each character by its script.
drawingml::DmlRunProps RunPropertiesOf(const xlsFont& font, const xlsPalette& palette) {
    constexpr int32_t kRaised = 30, kLowered = -25;  // percent
    const std::u16string face(font.name.view());
    // The double flag matters only in a font that is underlined at all; without underline the
    // result is "none" whatever the flag says.
    return {.size = font.height,
            .bold = font.bold,
            .italic = font.italic,
            .strike = font.strikeout,
            .underline = !font.underline          ? "none"
                         : font.underlineIsDouble ? "dbl"
                                                  : "sng",
            .baseline = font.script == FontScript::superscript ? kRaised
                        : font.script == FontScript::subscript ? kLowered
                                                               : 0,
            .fill = drawingml::SolidFill{SwapRedBlue(palette.rgbOf(font.color))},
            .latinFont = face,
            .eastAsianFont = face,
            .complexFont = face};
}

// Writes the drawing part of a sheet and returns its relationship id, or an empty string if the
// sheet needs none.
std::string writeDrawing(XlsxWriter& save, const xlsSheet& sheet, const std::string& sheetPart,
                         const SourceLegacyShapes& legacyShapes) {
    // The number is only tried here and is claimed further down, once it is certain that a part
    // will be written. A sheet without a drawing therefore leaves no gap.
    const std::string part = "xl/drawings/drawing" + std::to_string(save.drawingCount + 1) + ".xml";
    SourceAnchors source(save.source.get(), sheet, part, legacyShapes);
    const bool hasObjects = std::ranges::any_of(xlsDrawingList::objectsOf(sheet), [&](const auto& object) {
        return !legacyShapes.isPreview(*object);
    });
    // Content kept from the source is reason enough for a part, even when the sheet has no objects
    // left to write.
    if (source.isEmpty() && !hasObjects) return {};
    ++save.drawingCount;
    DrawingPartWriter(save, sheet, part, std::move(source), legacyShapes).write();
    return save.packageWriter.relate(sheetPart, OfficeRelationshipType("drawing"), part);
}

}  // namespace kx::xlsx::writer
