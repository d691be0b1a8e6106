#include "engine/ooxml/writer/pptx/slide_shapes.h"

#include <algorithm>

#include "engine/common/utf8.h"
#include "engine/common/xml_writer.h"
#include "engine/ooxml/drawing/text_warp.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/writer/picture_part.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/export/table_grid.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/field_list.h"

namespace kx::pptx {

namespace {

using namespace drawingml;

// By PlaceholderType; null for those that are written as plain shapes.
// clang-format off
constexpr const char* kPlaceholderNames[] = {
    nullptr, "title", "body", "ctrTitle", "subTitle", nullptr, "body", "dt", "sldNum", "ftr", nullptr, nullptr,
    "body", "title", "body", "ctrTitle", "subTitle", "title", "body", "", "chart", "tbl", "clipArt", "dgm",
    "media", "pic", ""};
// clang-format on

std::optional<Placeholder> PlaceholderOf(const CFrame& frame) {
    const auto type = static_cast<size_t>(frame.m_nPlaceholderType);
    if (type >= std::size(kPlaceholderNames) || !kPlaceholderNames[type] || frame.getChildren())
        return std::nullopt;
    const std::string name = kPlaceholderNames[type];
    const bool isTitle = name == "title" || name == "ctrTitle";
    return Placeholder{.type = name,
                       .index = isTitle ? 0 : static_cast<uint32_t>(std::max(frame.m_nPlaceholderIndex, 1))};
}

Transform TransformOf(const CFrame& frame) {
    const CDrawObject* object = frame.getDrawObject();
    if (!object) return {frame.m_rcFrame};
    return Transform::ofTurnedFirst(GetUprightBox(frame), object->m_nRotation, object->m_bFlipH,
                                    object->m_bFlipV);
}

bool HasText(const TextBody& body) {
    return std::ranges::any_of(body.paragraphs, [](const TextParagraph& each) { return !each.runs.empty(); });
}

// A frame counts its insets from its box, DrawingML from the text rectangle of the shape's form.
void TakeFormOffInsets(const ShapeGeometry& form, const VxRect& box, VxRect& insets) {
    const ShapeRect& room = form.outline().text;
    auto less = [](int32_t inset, double taken) { return std::max(ToInt(inset - taken + 0.5), 0); };
    insets = {less(insets.left, room.left), less(insets.top, room.top),
              less(insets.right, 1.0 * box.right - box.left - room.right),
              less(insets.bottom, 1.0 * box.bottom - box.top - room.bottom)};
}

// Its fill and line are those of its letters.
void MakeWarpedText(const CPresetShape& preset, Shape& shape) {
    const TextPathProperties& path = *preset.m_TextPath;
    RunProperties look{.size = std::clamp(path.fontSize, 1, 4000) * 20,
                       .bold = path.isBold,
                       .italic = path.isItalic,
                       .outline = std::exchange(shape.properties.line, ShapeLine()),
                       .fill = std::exchange(shape.properties.fill, NoFill()),
                       .shadow = std::exchange(shape.properties.shadow, std::nullopt),
                       .latinFont = std::u16string(path.fontName.view())};
    shape.properties.geometry.emplace(CPresetShape::kRectangle);
    shape.text =
        TextBody{.properties = {.wraps = false, .warp = std::string(dml::TextWarpName(preset.m_nKind))},
                 .paragraphs = {{.runs = {{std::move(look), std::u16string(path.text.view())}}}}};
}

std::optional<ShapeLine> LineOf(const std::optional<CBorderLine>& border) {
    if (!border) return std::nullopt;
    return ShapeLine{.style = border->dashStyle,
                     .kind = border->compoundKind,
                     .color = border->color,
                     .width = border->width};
}

}  // namespace

std::vector<CFrame*> FramesToWrite(CWpDocument& document, const CPage& page) {
    std::vector<CFrame*> frames;
    for (CFrame& frame : page.getDocFrameList(document))
        if (frame.m_pPage == &page) frames.push_back(&frame);
    // The rows of a table are as high as their text.
    for (CFrame* frame : frames)
        if (!frame->getLineList()) layoutFrameContent(document, *frame);
    return frames;
}

NonVisualProperties SlideShapeWriter::identify(const CFrame& frame) {
    uint32_t id = frame.m_nShapeId;
    while (!takenIds.insert(id).second) id = ++lastId;
    idOfFrame.emplace(frame.m_nOrderId, id);
    NonVisualProperties identity{.id = id,
                                 .name = Utf8ToUtf16("Shape " + std::to_string(id)),
                                 .isHidden = !frame.m_bVisible,
                                 .placeholder = PlaceholderOf(frame)};
    const CField* field =
        frame.m_bHasHyperlink ? m_package.document.m_FieldList->findFrameHyperlink(frame.getId()) : nullptr;
    if (const auto* link = dynamic_cast<const CHyperlink*>(field))
        identity.hyperlinkId = relateLink(link->m_strTarget.view());
    return identity;
}

std::string SlideShapeWriter::relateLink(std::u16string_view target) {
    if (m_part.empty() || target.empty()) return Utf16ToUtf8(target);
    return m_package.writer.relateExternal(m_part, OfficeRelationshipType("hyperlink"), Utf16ToUtf8(target));
}

std::string SlideShapeWriter::relatePicture(CFrame& frame) {
    CPictureFrame* source = AsPictureFrame(&frame);
    const auto picture = source ? LoadPictureObject(*source, PictureStore::package) : std::nullopt;
    if (!picture) return {};
    std::string name;
    for (uint8_t byte : picture->id) name += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
    if (m_part.empty()) return name;
    return RelatePicture(m_package.writer, m_part, "ppt/media/" + m_package.freshPrefix + name,
                         picture->bytes.span());
}

Fill SlideShapeWriter::fillOf(CFrame& frame) {
    const CFillAttr fill = GetVisibleLook(frame).m_Fill;
    if (CPictureFrame* picture = AsPictureFrame(&frame))
        if (std::string id = relatePicture(frame); !id.empty())
            return PictureFill{std::move(id), frame.getPictureAttr(), fill.opacity, picture->m_bTiled};
    return ToFill(fill.toShapeFill());
}

void SlideShapeWriter::writeBackground(XmlElementNode& parent, const CPage& page) {
    for (CFrame& frame : *page.m_pPageFrames) {
        if (!frame.m_bBehindText) continue;
        XmlElementNode& properties = parent.addChildElement("p:bg").addChildElement("p:bgPr");
        WriteFill(properties, fillOf(frame));
        properties.addChildElement("a:effectLst");
        return;
    }
}

void SlideShapeWriter::writeFrame(XmlElementNode& parent, CFrame& frame) {
    if (frame.getTable()) return writeTable(parent, frame);
    if (CFrameList* members = frame.getChildren()) {
        // Its members stand where they are seen.
        XmlElementNode& group =
            m_writer.writeGroup(parent, identify(frame), TransformOf(frame), GetUprightBox(frame));
        for (CFrame& member : *members) writeFrame(group, member);
    } else if (AsPictureFrame(&frame) && !frame.getLineList()) {
        writePicture(parent, frame);
    } else {
        writeShape(parent, frame);
    }
}

void SlideShapeWriter::writeShape(XmlElementNode& parent, CFrame& frame) {
    const VxRect box = GetUprightBox(frame);
    const CDrawObject* object = frame.getDrawObject();
    const auto* preset = dynamic_cast<const CPresetShape*>(object);
    Shape shape{identify(frame)};
    if (object && !preset) {
        shape.properties.transform = TransformOf(frame);
        XmlElementNode& properties = *m_writer.writeShape(parent, shape).children().at(1);
        const VxPoint size(WrapSub(box.right, box.left), WrapSub(box.bottom, box.top));
        WriteCustomGeometry(properties, GetFigureOutline(*object, size), size);
        WriteFill(properties, fillOf(frame));
        return WriteLine(properties, GetVisibleLook(frame).m_Stroke);
    }
    if (preset) shape.properties = ShapeProperties::of(preset->toShapeItem(box));
    if (!preset || preset->m_nKind == CPresetShape::kPlainBox)
        shape.properties.geometry.emplace(CPresetShape::kRectangle);
    shape.properties.transform = TransformOf(frame);
    shape.properties.fill = fillOf(frame);
    shape.identity.isTextBox =
        !shape.identity.placeholder && preset && preset->m_nKind == CPresetShape::kTextBox;
    if (preset && preset->isTextEffect() && preset->m_TextPath) {
        MakeWarpedText(*preset, shape);
    } else if (TextBody text = textOf(frame);
               HasText(text) || (frame.getLineList() && !(preset && preset->isLine()))) {
        if (preset) TakeFormOffInsets(preset->toShapeItem(box).geometry, box, *text.properties.insets);
        shape.text = std::move(text);
    }
    m_writer.writeShape(parent, shape);
}

void SlideShapeWriter::writePicture(XmlElementNode& parent, CFrame& frame) {
    const VxRect box = GetUprightBox(frame);
    const auto* chart = dynamic_cast<const OpcChartSource*>(AsPictureFrame(&frame)->getPictureSource());
    if (chart && chart->getPackage()->hasItem(chart->chartPart())) {
        std::string id = chart->chartPart();
        if (!m_part.empty())
            id = m_package.writer.relate(
                m_part, OfficeRelationshipType("chart"),
                m_package.writer.copyPart(*chart->getPackage(), id,
                                          "ppt/charts/" + m_package.freshPrefix + "chart"));
        return WriteChartReference(
            m_writer.writeGraphicFrame(parent, identify(frame), box, GraphicKind::chart), id);
    }
    const Fill fill = fillOf(frame);
    if (!std::holds_alternative<PictureFill>(fill)) return writeShape(parent, frame);
    Picture picture{identify(frame), std::get<PictureFill>(fill)};
    picture.properties.transform = TransformOf(frame);
    const CDrawAttr look = GetVisibleLook(frame);
    picture.properties.line = look.m_Stroke;
    if (frame.m_pShapeAttr) picture.properties.geometry = frame.m_pShapeAttr->toShapeItem(box).geometry;
    if (look.hasShadow())
        picture.properties.shadow = {{look.m_Shadow->color, look.m_Shadow->opacity}, look.m_Shadow->offset};
    m_writer.writePicture(parent, picture);
}

void SlideShapeWriter::writeTable(XmlElementNode& parent, CFrame& frame) {
    const TableCellGrid grid = BuildTableCellGrid(*frame.getTable());
    Table table;
    for (size_t i = 1; i < grid.columnBounds.size(); ++i)
        table.columnWidths.push_back(grid.columnBounds[i] - grid.columnBounds[i - 1]);
    for (const TableGridRow& source : grid.rows) {
        TableRow& row = table.rows.emplace_back(TableRow{source.height});
        for (const TableGridCell& place : source.cells) {
            TableCell cell{.columnSpan = place.columnSpan, .isCoveredFromAbove = place.isContinuation};
            if (place.cell && !place.isContinuation) {
                cell.rowSpan = place.rowSpan;
                cell.text = textOf(*place.cell->getFrame());
                cell.fill = fillOf(*place.cell->getFrame());
                cell.left = LineOf(place.cell->m_Borders.left);
                cell.top = LineOf(place.cell->m_Borders.top);
                cell.right = LineOf(place.cell->m_Borders.right);
                cell.bottom = LineOf(place.cell->m_Borders.bottom);
                cell.downDiagonal = LineOf(place.cell->m_Diagonals.down);
                cell.upDiagonal = LineOf(place.cell->m_Diagonals.up);
            }
            row.cells.push_back(std::move(cell));
            for (int32_t i = 1; i < place.columnSpan; ++i)
                row.cells.push_back({.isCoveredFromLeft = true, .isCoveredFromAbove = place.isContinuation});
        }
    }
    WriteTable(m_writer.writeGraphicFrame(parent, identify(frame), frame.m_rcFrame, GraphicKind::table),
               table);
}

}  // namespace kx::pptx
