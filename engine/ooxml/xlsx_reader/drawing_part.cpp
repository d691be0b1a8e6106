/*
 * Reads the drawing part of a sheet and appends the objects it describes to the sheet's drawing
 * list. Events fill m_anchor until the anchor ends; then its shape tree is walked from the top,
 * with groups handing their transform, id and visibility down to their members. The other shapes
 * become pictures, outlines, text effects or charts, and m_source records each object added
 * together with its id in the file. Embedded objects take a separate path, which builds a picture
 * from the VML drawing.
 */
#include "engine/ooxml/xlsx_reader/drawing_part.h"

#include "engine/common/stream/local_path.h"
#include "engine/common/task/task.h"
#include "engine/ooxml/chart_reader/chart_reader.h"
#include "engine/ooxml/drawing/custom_geometry.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/xlsx_reader/shape_looks.h"
#include "engine/ooxml/xlsx_reader/sheet_part.h"
#include "engine/ooxml/xlsx_reader/xlsx_reader.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/freeform.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/preset_forms.h"
#include "engine/sheet/shapes/shape_factory.h"
#include "engine/sheet/shapes/wordart.h"

namespace kx::xlsx {

using namespace sheet;
using Shape = dml::ShapeTreeElementHandler;

namespace {

// Kept in data1, which child elements inherit: the marker that a column, row or offset belongs to.
enum Within : intptr_t { kElsewhere, kFrom, kTo };
// Kept in data2, so that an anchor nested in an AlternateContent is not begun a second time.
enum Level : intptr_t { kTopLevel, kWithinAnchor, kAmongAnchors };  // the last one in alternatives

constexpr Named<Placement> kPlacements[] = {
    {"twoCell", Placement::moveAndSize}, {"oneCell", Placement::move}, {"absolute", Placement::free}};

// The size, in twips, of a chart that fills a chart sheet, if the file does not state it.
constexpr VxPoint kChartSheetSize{14660, 9572};

// Missing and negative lengths both become 0, so a caller cannot tell them from a stated 0.
VxPoint ReadTwipsPair(const AttributeReader& attributes, std::string_view x, std::string_view y) {
    return {std::max(dml::ReadTwips(attributes, x).value_or(0), 0),
            std::max(dml::ReadTwips(attributes, y).value_or(0), 0)};
}

ShapePose PoseOf(dml::TransformPair corner, dml::TransformPair size, const dml::ShapeTransform& turn = {}) {
    const auto real = [](int64_t length) { return static_cast<double>(length); };
    return ShapePose::fromDrawingMl(real(corner.x), real(corner.y), real(size.x), real(size.y), turn.rot,
                                    turn.flipH, turn.flipV);
}

// The link stays empty when the shape has no hyperlink or its target is empty. A target of
// "#Data!B2" stays within the workbook and gives the location "Data!B2"; any other target is
// handled as an address.
xlsHyperlink LinkOf(const dml::NonVisualProperties& shape, OpcPackage& package) {
    xlsHyperlink link;
    const std::string target = shape.hyperlink ? shape.hyperlink->target(package) : "";
    if (target.empty()) return link;
    if (target.starts_with('#')) {
        link.kind = xlsHyperlink::kLocationOnly;
        link.location = Utf8ToRefString(DecodePercents(target.substr(1)));
    } else {
        SetAddress(link, target);
    }
    link.tooltip = RefString(shape.hyperlink->tooltip);
    return link;
}

}  // namespace

// ---- Anchors

void XlsxDrawingReader::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    // An AlternateContent outside the anchors stands for the anchor in it, so m_source is told
    // here, at whichever of the two comes first. After that data2 is no longer kTopLevel, and the
    // inner anchor does not count again.
    if (event.data2 == kTopLevel && (name.ends_with("Anchor") || name == "AlternateContent")) {
        m_source.beginAnchor();
        event.data2 = name == "AlternateContent" ? kAmongAnchors : kWithinAnchor;
    }
    if (name.ends_with("Anchor")) {
        // The whole struct is assigned anew, so no position, size or flag of the anchor before can
        // leak into this one.
        m_anchor = {.placement = name == "oneCellAnchor"    ? Placement::move
                                 : name == "absoluteAnchor" ? Placement::free
                                                            : Placement::moveAndSize};
        attributes.update("editAs", kPlacements, m_anchor.placement);
        event.wantEnd = true;
    } else if (name == "from" || name == "to") {
        event.data1 = name == "from" ? kFrom : kTo;
    } else if (name == "pos") {
        m_anchor.position = ReadTwipsPair(attributes, "x", "y");
    } else if (name == "ext") {
        m_anchor.size = ReadTwipsPair(attributes, "cx", "cy");
        // A size of 0 by 0 is also what ReadTwipsPair returns when both lengths are missing, so
        // the two cases share the default.
        if (m_anchor.size == VxPoint() && m_sheet.sheetKind == SheetKind::chartSheet)
            m_anchor.size = kChartSheetSize;
    } else if (name == "clientData") {
        SetIfGiven(m_anchor.locked, attributes.flag("fLocksWithSheet"));
        SetIfGiven(m_anchor.printable, attributes.flag("fPrintsWithSheet"));
    } else if (std::unique_ptr<Shape> shape = dml::createShape(event)) {
        m_anchor.shape = std::move(shape);
    } else if (event.data2 != kWithinAnchor || name != "Choice" || attributes.text("Requires") != "a14") {
        // Controls, slicers and ink, of which at most a likeness is shown. Some programs write text with a
        // formula without one.
        FollowFallback(event);
    }
}

void XlsxDrawingReader::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name.ends_with("Anchor")) {
        // An anchor without a shape adds nothing. The grid is built once and lent by pointer to
        // the whole walk through the shape tree, so it has to outlive addShape.
        if (m_anchor.shape) {
            const AnchorGrid grid(m_sheet, placeOfAnchor());
            m_source.setPlace(m_sheet, placeOfAnchor());
            addShape(*m_anchor.shape, {.grid = &grid});
        }
        m_anchor.shape.reset();
        return YieldToNextTask();
    }
    // Past this point only the children of "from" and "to" matter. Text that gives no number
    // counts as 0, the first column or row or no offset.
    if (event.data1 == kElsewhere) return;
    AnchorMarker& marker = event.data1 == kFrom ? m_anchor.from : m_anchor.to;
    const auto twips = [&] { return EmuToTwips(ParseBounded(event.text, 0).value_or(0)); };
    if (name == "col") marker.cell.col = ParseBounded(event.text, 0, kLastColumn).value_or(0);
    if (name == "row") marker.cell.row = ParseBounded(event.text, 0, kLastRow).value_or(0);
    if (name == "colOff") marker.offset.x = twips();
    if (name == "rowOff") marker.offset.y = twips();
}

// The corners first come from the two markers, then a stated position replaces them. cornersOf
// runs last because it works on the anchor with its placement, size and any such position already
// in it.
ShapeAnchor XlsxDrawingReader::placeOfAnchor() const {
    ShapeAnchor anchor{AnchorBetween(m_sheet, m_anchor.from, m_anchor.to), m_anchor.placement, m_anchor.size};
    if (m_anchor.position)
        anchor.setCorners(twipsToAnchor(m_sheet, {m_anchor.position->x, m_anchor.position->y}));
    anchor.setCorners(cornersOf(m_sheet, anchor));
    return anchor;
}

// ---- Shapes

void XlsxDrawingReader::addShape(const Shape& shape, const Surroundings& around) {
    const dml::ShapeTransform& transform = shape.getTransform();
    const ShapeAnchor anchor = placeOfAnchor();
    const dml::TransformPair offset = transform.offset.value_or(VxPoint()),
                             extent = transform.extent.value_or(VxPoint());
    // For a shape outside any group the anchor decides the frame, and the transform in the file
    // adds only the rotation and the flips. A member of a group has no anchor of its own, so its
    // offset and extent count, in the coordinates of that group.
    const SheetRect frame = swapIfQuarterTurn(anchorToTwips(*around.grid, anchor), transform.rot);
    const ShapePose pose = around.group ? PoseOf(offset, extent, transform)
                                        : PoseOf({frame.x, frame.y}, {frame.width, frame.height}, transform);
    // apply takes the pose out of the group's coordinates, and memberOnSheet then places it with
    // the help of the centre of the outermost group.
    const ShapePose onSheet =
        around.group ? memberOnSheet(m_sheet, around.centre, around.group->apply(pose)) : pose;
    Surroundings within = around;
    // Hiding is inherited: once a group is hidden, no member below it can become visible again.
    within.visible &= !shape.isHidden();

    if (const auto* group = shape.as<dml::GroupShapeHandler>()) {
        // Maps the child coordinates onto the group's pose, chained to the group around it. A
        // group 200 wide with a child extent of 400 shows its members at half their width. Without
        // child values the group's own offset and extent are used.
        const GroupTransform own(
            pose, PoseOf(transform.childOffset.value_or(offset), transform.childExtent.value_or(extent)),
            around.group);
        // The pointer refers to a local, so it holds only during the loop below; nothing may keep
        // it after this call.
        within.group = &own;
        // Only the outermost group takes a new id and sets the centre. Nested groups pass both on,
        // so leaves at any depth share them.
        if (!around.group) {
            within.groupId = ++m_groupCount;
            within.centre = pose.x;
        }
        for (const auto& child : group->children) addShape(*child, within);
        return;
    }
    const auto* graphicFrame = shape.as<dml::GraphicFrameHandler>();
    // Diagrams branch off before createShape, because one frame turns into many shapes, which come
    // back through addShape.
    if (const auto* diagram =
            graphicFrame ? std::get_if<dml::DiagramGraphic>(&graphicFrame->graphic) : nullptr)
        return addDiagram(*diagram, onSheet, within);

    std::vector<std::unique_ptr<xlsShapeBase>> objects = createShape(shape);
    // A shape with bent text may yield two objects, and both get the same id, name, link and
    // place.
    for (std::unique_ptr<xlsShapeBase>& object : objects) {
        object->anchor = anchor;
        object->frameFromRecord(onSheet, *around.grid);
        // Outside a group the anchor from the file is set again, so the object keeps its stated
        // cells and offsets whatever frameFromRecord made of them. A member of a group keeps the
        // anchor that frameFromRecord leaves, since the one in the file belongs to the whole
        // group.
        if (!around.group) object->anchor = anchor;
        object->objectId = static_cast<int32_t>(shape.nonVisual.id);
        object->name = RefString(shape.nonVisual.name);
        object->altText = RefString(shape.nonVisual.descr);
        object->link = LinkOf(shape.nonVisual, *m_file.package);
        object->groupId = around.groupId;
        object->visible = within.visible;
        object->locked = m_anchor.locked;
        object->printable = m_anchor.printable;
        append(std::move(object));
    }
}

void XlsxDrawingReader::append(std::unique_ptr<xlsShapeBase> object) {
    // Read before the move, after which object is null. When the list returns no object, the
    // workbook is marked as having skipped content.
    const int32_t fileId = object->objectId;
    if (const xlsShapeBase* added = xlsDrawingList::of(m_sheet).append(std::move(object)))
        m_source.add(*added, fileId);
    else
        m_file.hasSkippedContent = true;
}

void XlsxDrawingReader::addDiagram(const dml::DiagramGraphic& diagram, const ShapePose& pose,
                                   Surroundings around) {
    // The diagram is laid out in a box at the origin that is as large as its pose. For a pose of
    // 3000 by 2000 twips the box is 3000 by 2000 too, so the group only moves and turns the shapes
    // and does not scale them.
    const VxRect box({0, 0}, VxPoint::fromDoubles(pose.width, pose.height));
    // No parent group is given, because the pose already refers to the sheet; chaining the outer
    // groups would apply them twice.
    const GroupTransform group(pose, PoseOf({}, {box.right, box.bottom}), nullptr);
    around.group = &group;
    around.centre = pose.x;
    around.groupId = ++m_groupCount;
    for (const auto& shape : dml::loadDiagram(*m_file.package, diagram, box, &m_file.theme)) {
        // Graphic frames at the top of a diagram are left out, which keeps it from leading
        // straight into another diagram.
        if (shape->kind() != Shape::Kind::graphicFrame) addShape(*shape, around);
    }
}

// Gives null when the chart part cannot be read, and the frame then adds no object. Pictures
// inside the chart get their index from the same pictureIndexOf that loadPicture uses.
std::unique_ptr<xlsShapeBase> XlsxDrawingReader::createChart(const dml::ChartGraphic& graphic) {
    const chart::ChartPart part{*m_file.package,
                                m_file.package->findPart(graphic.partName, {{"chart", graphic.chartRelId}}),
                                {m_file.theme},
                                chart::ChartHome::workbook,
                                std::bind_front(&XlsxWorkbook::pictureIndexOf, &m_file)};
    auto object = std::make_unique<chart::xlsChartObject>(m_sheet);
    return ReadChartPart(part, *object) ? std::move(object) : nullptr;
}

std::unique_ptr<xlsShapeBase> XlsxDrawingReader::loadPicture(const Shape& shape) {
    const dml::DmlBlipFill* blip = shape.getBlipFill();
    if (!blip) return nullptr;
    auto picture = std::make_unique<xlsShapeImage>(m_sheet);
    picture->pictureIndex = m_file.pictureIndexOf(blip->part, blip->relationId);
    picture->look = dml::PictureAttributesOf(*blip, {&m_file.theme.colorScheme});
    // Alpha runs from 0 to 255 and transparency from 0 to 100 the other way round: alpha 255 gives
    // 0, and alpha 51 gives 204 * 100 / 255 = 80.
    picture->look.transparency = (255 - blip->getAlpha()) * 100 / 255;
    // Only a form beyond the plain rectangle is taken over, along with its adjust values;
    // otherwise the picture keeps the form it was created with.
    if (const int32_t type = shape.spPr.presetType(); type > kRectangleShape && hasPresetGeometry(type)) {
        picture->form = type;
        picture->adjusts = shape.spPr.adjusts();
    }
    // A negative index means that there is no picture to show, so the object is dropped and
    // createShape returns an empty list.
    return picture->pictureIndex < 0 ? nullptr : std::move(picture);
}

// A preset that was written by its outline is that preset again, unless its points have been edited since.
std::unique_ptr<xlsShapeBase> XlsxDrawingReader::createCustomShape(const Shape& shape) {
    constexpr double kRounding = 2;  // twips
    const dml::PathListHandler& custom = *shape.spPr.custGeom;
    // A guide in the geometry may carry the preset's type. Without it, or with a type that stands
    // for a picture, a freeform or a text effect, the outline stays a freeform.
    const int32_t type = custom.adjustValue(kShapeTypeGuide).value_or(kFreeformShape);
    const bool isPreset = type != kPictureShape && type != kFreeformShape && !IsTextEffectShapeType(type);
    std::unique_ptr<xlsShapeBase> preset = isPreset ? ShapeFactory(type, m_sheet) : nullptr;
    auto freeform = std::make_unique<xlsShapeScribble>(m_sheet, preset ? type : kFreeformShape);
    freeform->geometry = custom.definition();
    if (!preset) return freeform;

    // Adjust values are matched by position, and a guide that is absent empties its slot. This has
    // to come before the comparison, since the adjusts shape the preset's outline.
    for (size_t index = 0; std::optional<int32_t> & value : preset->adjusts.values)
        value = custom.adjustValue(AdjustGuideName(index++));
    const auto [width, height] = shape.getTransform().extent.value_or(VxPoint()).point();
    // Both outlines are built at the same extent, so their points can be compared directly, with
    // kRounding to absorb what was lost in whole units.
    const bool isUnchanged = preset->buildOutline(width, height)
                                 .outline()
                                 .looksLike(freeform->buildOutline(width, height).outline(), kRounding);
    return isUnchanged ? std::move(preset) : std::move(freeform);
}

std::unique_ptr<xlsShapeBase> XlsxDrawingReader::createOutline(const Shape& shape) {
    if (shape.kind() == Shape::Kind::picture) return loadPicture(shape);
    if (shape.spPr.custGeom) return createCustomShape(shape);
    const int32_t type = shape.spPr.presetGeometry.value_or(kRectangleShape);
    std::unique_ptr<xlsShapeBase> preset =
        ShapeFactory(type == kRectangleShape && shape.nonVisual.isTextBox ? kTextBoxShape : type, m_sheet);
    // A preset that the factory does not make is shown as a rectangle, so its text and looks are
    // kept.
    if (!preset) preset = ShapeFactory(kRectangleShape, m_sheet);
    preset->adjusts = shape.spPr.adjusts();
    return preset;
}

// It has the format of its first run.
std::unique_ptr<xlsShapeBase> XlsxDrawingReader::createTextEffect(const dml::TextBodyHandler& body,
                                                                  const ShapeText& text) {
    // Needs a body with bodyPr and at least one run of text, because the first run is read without
    // a check. createShape calls this only for an object that has text and a bodyPr.
    auto wordArt = std::make_unique<xlsShapeWordArt>(m_sheet, body.bodyPr->warp);
    const xlsFont& font = m_file.workbook.fonts[text.textRuns.front().font];
    wordArt->setText(text.text.view(), font, text.alignmentOf(0));
    wordArt->effect.mode = body.bodyPr->vert == dml::TextDirection::wordArtVert;
    // Solid letters in the font's colour and no outline are the starting point, and the final look
    // when the run has no properties.
    wordArt->fill.set(xlsFillAttr::kSolid, font.color);
    wordArt->line.setStyle(kPenNone);

    const auto paragraph =
        std::ranges::find_if(body.paragraphs, [](const auto& one) { return !one.runs.empty(); });
    const dml::DmlRunProperties* run = paragraph->runs.front().rPr.get();
    if (!run) return wordArt;
    const dml::ThemeContext theme{m_file.theme};
    applyLooks(m_file, dml::ResolveFill(run->fill.get(), nullptr, theme),
               dml::ResolveLine(dml::OrNull(run->line), nullptr, theme),
               dml::ResolveShadow(dml::OrNull(run->effects), nullptr, theme), *wordArt);
    // applyLooks has replaced the fill with that of the run. If the run names none and has no
    // visible line either, nothing of the letters would show, so the font's colour returns. With a
    // visible line they stay hollow.
    if (!run->fill && !wordArt->line.isVisible()) wordArt->fill.set(xlsFillAttr::kSolid, font.color);
    return wordArt;
}

void XlsxDrawingReader::applyShapeProperties(const Shape& shape, xlsShapeBase& object) {
    const dml::ThemeContext theme{m_file.theme};
    const dml::ShapePropertiesHandler& own = shape.spPr;
    const dml::ShapeStyleHandler style = shape.style.value_or(dml::ShapeStyleHandler());
    // A stated noFill also overrides the fill of the style, and a line type is never filled,
    // whatever its style says.
    const dml::ResolvedFill fill = own.noFill || IsLineType(object.kind)
                                       ? dml::ResolvedFill()
                                       : dml::ResolveFill(own.fill.get(), dml::OrNull(style.fillRef), theme);
    applyLooks(m_file, fill, dml::ResolveLine(dml::OrNull(own.line), dml::OrNull(style.lnRef), theme),
               dml::ResolveShadow(dml::OrNull(own.effects), dml::OrNull(style.effectRef), theme), object);
    if (const dml::TextBodyHandler* body = shape.getTextBody())
        object.text = ShapeTextFromDrawing(m_file, *body, dml::OrNull(style.fontRef));
}

// A shape whose text is bent becomes two objects, unless nothing else is seen of it.
std::vector<std::unique_ptr<xlsShapeBase>> XlsxDrawingReader::createShape(const Shape& shape) {
    std::vector<std::unique_ptr<xlsShapeBase>> objects;
    if (const auto* frame = shape.as<dml::GraphicFrameHandler>()) {
        const auto* graphic = std::get_if<dml::ChartGraphic>(&frame->graphic);
        if (auto chart = graphic ? createChart(*graphic) : nullptr) objects.push_back(std::move(chart));
        return objects;
    }
    std::unique_ptr<xlsShapeBase> object = createOutline(shape);
    if (!object) return objects;
    applyShapeProperties(shape, *object);

    const dml::TextBodyHandler* body = shape.getTextBody();
    const bool isBent = object->hasText() && body->bodyPr && IsTextEffectShapeType(body->bodyPr->warp);
    // The exchange takes the text out of the shape, so that it is not drawn a second time inside
    // it.
    auto wordArt = isBent ? createTextEffect(*body, std::exchange(object->text, {})) : nullptr;
    // Without bent text the shape is kept even if nothing of it is visible. With it, an invisible
    // shape is dropped and the word art stands alone.
    if (!wordArt || object->fill.isVisible() || object->line.isVisible())
        objects.push_back(std::move(object));
    if (wordArt) objects.push_back(std::move(wordArt));
    return objects;
}

void XlsxDrawingReader::addObjectPreview(const std::string& sheetPart, const std::string& shapeId) {
    const std::string drawing = m_file.package->getVmlDrawingTarget(sheetPart);
    // The VML drawing knows the shape by a prefixed id: for "1025" the reader looks for
    // "_x0000_s1025".
    VmlShapeReader preview("_x0000_s" + shapeId);
    m_file.package->parseItem(drawing, {&preview});
    auto picture = std::make_unique<xlsShapeImage>(m_sheet);
    picture->pictureIndex = m_file.pictureIndexOf(drawing, preview.imageRelId);
    // Without a picture the object gets no preview, and hasSkippedContent is not touched here.
    if (picture->pictureIndex < 0) return;
    // A metafile draws no background of its own, and the cells would show through the object.
    constexpr ColorValue kPreviewBackground = ExplicitColor(0xF7F7F7);
    picture->fill.set(xlsFillAttr::kSolid, kPreviewBackground);
    picture->anchor.setCorners(AnchorOf(m_sheet, preview));
    if (const xlsShapeBase* added = xlsDrawingList::of(m_sheet).append(std::move(picture)))
        m_source.addPreview(*added, shapeId);
}

}  // namespace kx::xlsx
