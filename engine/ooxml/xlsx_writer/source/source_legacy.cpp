/*
 * Takes over what is still in use of the VML part that a worksheet's "legacyDrawing" leads to. The
 * constructor does the reading: it first learns which objects were deleted or moved, and with that
 * knowledge sorts the part into shape types, kept shapes and comment boxes. The other public
 * methods change nothing and answer from what was collected, for the worksheet's lists as well as
 * for the new VML part. The boxes are views into m_document, which therefore has to stay unchanged
 * as long as they are used.
 */
#include "engine/ooxml/xlsx_writer/source/source_legacy.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/values.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

// Some programs leave line breaks open, as in HTML.
std::string ReadVml(const OpcPackage& package, const std::string& part) {
    constexpr std::string_view kBreak = "<br>";
    std::string text = ReadSourcePart(package, part);
    // The search goes on from the start of the replacement, which cannot match again because
    // "<br/>" does not contain "<br>".
    for (size_t at = 0; (at = text.find(kBreak, at)) != text.npos;) text.replace(at, kBreak.size(), "<br/>");
    return text;
}

// "_x0000_s1025" is known as 1025 elsewhere.
std::string IdOf(XmlSource shape) {
    constexpr std::string_view kPrefix = "_x0000_s";
    // "o:spid" goes before "id", and a shape with neither has an empty id. An id without the
    // prefix is returned as it stands.
    const std::string id = AttributeText(shape, "o:spid").value_or(AttributeText(shape, "id").value_or(""));
    return id.starts_with(kPrefix) ? id.substr(kPrefix.size()) : id;
}

// ECMA-376 20.5.2.5, with the offsets in EMU.
std::string WithCorner(XmlSource marker, const xlsSheet& sheet, CellPosition cell, VxPoint offset) {
    // `units` make up the whole size of the column or row, so a `fraction` of half as many gives
    // half its size in EMU. Multiplying before dividing keeps the precision.
    const auto emu = [](const xlsSegmentList& runs, int32_t index, int32_t fraction, int32_t units) {
        return std::to_string(drawingml::ToEmu(runs.seek(index).size) * fraction / units);
    };
    return marker.withChildren([&](XmlSource child) {
        const std::string_view name = child.name();
        // Whatever is not "col", "row" or "colOff" is taken for the row's offset, so a marker must
        // have no other children.
        return child.withContent(name == "col"   ? std::to_string(cell.col)
                                 : name == "row" ? std::to_string(cell.row)
                                 : name == "colOff"
                                     ? emu(sheet.colRuns, cell.col, offset.x, xlsClientAnchor::kColumnUnits)
                                     : emu(sheet.rowRuns, cell.row, offset.y, xlsClientAnchor::kRowUnits));
    });
}

}  // namespace

SourceLegacyShapes::SourceLegacyShapes(SourceParts* source, const xlsSheet& sheet, XmlSource worksheet)
    : m_source(source), m_sheet(source ? source->cells().find(sheet) : nullptr) {
    const std::optional<std::string> id = AttributeText(worksheet.child("legacyDrawing"), "r:id");
    // Everything stays empty then, and copyLinks and addTo do nothing.
    if (!m_sheet || !id) return;
    OpcPackage& package = *source->file().package;
    m_part = package.findPart(m_sheet->part, {{"vmlDrawing", *id}});
    if (!package.hasItem(m_part)) return;
    // Must come before readShapes, which drops and moves shapes by the ids that are collected
    // here.
    readPreviews(sheet);
    try {
        m_document = ReadVml(package, m_part);
        readShapes(XmlSource::RootOf(m_document));
    } catch (const DamagedData&) {
        NoteCaughtError("save");
        source->noteLoss();
        // Shapes read before the damage go as well, which makes isEmpty() true.
        m_shapes.clear();
    }
}

void SourceLegacyShapes::readPreviews(const xlsSheet& sheet) {
    const auto drawing = m_source->file().drawings.find(&sheet);
    if (drawing == m_source->file().drawings.end()) return;
    for (const auto& [object, serial, before, id] : drawing->second.previews()) {
        // The object may be gone, so its serial is asked for before the pointer is followed.
        if (!SourceDrawing::exists(serial, sheet)) {
            m_deleted.insert(id);
            continue;
        }
        m_previews.insert(object);
        // An anchor that reads the same still counts as moved once cells have shifted. The shape
        // then gets the object's anchor of today instead of the box in the file.
        if (object->anchor != before || !m_source->cells().areInPlace()) m_moved[id] = object->anchor;
    }
}

void SourceLegacyShapes::readShapes(XmlSource vml) {
    constexpr std::string_view kBoxOfComment = "_x0000_t202";
    constexpr int32_t kIdsPerBlock = 1024, kMostId = 1 << 30;  // which leaves room for those of comments
    for (const XmlSource& shape : vml.children()) {
        if (shape.name() == "shapetype" && shape.attribute("id") != kBoxOfComment) m_types += shape.text;
        if (const XmlSource data = shape.child("ClientData"); data.attribute("ObjectType") == "Note") {
            const auto indexOf = [&](const char* name) {
                return ParseDecimal(data.child(name).characters());
            };
            // The first box for a cell stays if there are more. This comes before the test for a
            // copy, so a copied sheet has its boxes too.
            m_boxes.try_emplace({indexOf("Row"), indexOf("Column")}, shape);
            continue;
        }
        if (m_sheet->original) continue;  // a copy has no controls
        // They may lie in a group.
        std::vector<XmlSource> members = shape.descendants("shape");
        members.insert(members.begin(), shape);
        const std::string id = IdOf(shape);
        // One member with "ClientData" keeps the whole group; a shape without any is left behind.
        // Deletion goes by the id of the outermost shape.
        const bool isKept = std::ranges::any_of(
            members, [](const XmlSource& member) { return static_cast<bool>(member.child("ClientData")); });
        if (!isKept || m_deleted.contains(id)) continue;
        m_shapes += shapeToday(shape, id);
        // The members of a group take ids too. 1025 / 1024 gives block 1 and 2050 gives block 2;
        // an id that cannot be read counts as 0 and takes block 0.
        for (const XmlSource& member : members)
            m_idBlocks.insert(ParseBounded(IdOf(member), 0, kMostId).value_or(0) / kIdsPerBlock);
    }
}

// Brings the shape's box and the formulas of its control up to date. The box comes from the
// object's anchor if that has moved, and otherwise from the cells that the file names.
std::string SourceLegacyShapes::shapeToday(XmlSource shape, const std::string& id) const {
    const SourceCells& cells = m_source->cells();
    const auto moved = m_moved.find(id);
    if (moved == m_moved.end() && cells.areInPlace()) return std::string(shape.text);
    std::string text = shape.withDescendants("Anchor", [&](XmlSource anchor) {
        if (moved != m_moved.end())
            return anchor.withContent(
                BoxAnchorText(*m_sheet->sheet, cornersOf(*m_sheet->sheet, moved->second)));
        return anchor.withContent(boxToday(anchor.characters()));
    });
    // Each pass works on the result of the one before. The view of `text` stays good until the
    // assignment, as the new text is a string of its own.
    for (const char* name : {"FmlaLink", "FmlaRange", "FmlaGroup", "FmlaTxbx"})
        text = XmlSource{text}.withDescendants(name, [&](XmlSource formula) {
            const RefString before = Utf8ToEngineString(formula.characters());
            return formula.withContent(EscapedXml(EscapedText(cells.formulaToday(before.view(), m_sheet))));
        });
    return text;
}

// Two corners, each a column, an offset into it, a row and an offset.
std::string SourceLegacyShapes::boxToday(std::string_view box) const {
    // In "1, 15, 2, 10, 3, 20, 6, 5" the corners are column 1, row 2 and column 3, row 6. If these
    // cells are one column further right today, the result is "2, 15, 2, 10, 4, 20, 6, 5": the
    // offsets stay.
    constexpr size_t kCorner = 4, kRow = 2;
    std::vector<int32_t> numbers;
    while (!box.empty()) {
        const std::string_view field = box.substr(0, box.find(','));
        numbers.push_back(std::abs(ParseDecimal(field)));
        // The last field has no comma behind it, so the step is limited to what is left.
        box.remove_prefix(std::min(field.size() + 1, box.size()));
    }
    // Missing numbers become 0 and surplus ones are dropped, so that the indexes below exist.
    numbers.resize(2 * kCorner);
    const auto cornerAt = [&](size_t at) {
        return CellPosition{std::min(numbers[at + kRow], kLastRow), std::min(numbers[at], kLastColumn)};
    };
    const xlsCellRange before(cornerAt(0), cornerAt(kCorner));
    // A box that makes no valid range is not looked up, but keeps its cells.
    const xlsCellRange today = before.isInvalid() ? before : m_source->cells().boxToday(*m_sheet, before);
    numbers[0] = today.firstCol, numbers[kRow] = today.firstRow;
    numbers[kCorner] = today.lastCol, numbers[kCorner + kRow] = today.lastRow;
    std::string text;
    for (const int32_t number : numbers) text += (text.empty() ? "" : ", ") + std::to_string(number);
    return text;
}

bool SourceLegacyShapes::showsDeleted(std::string_view anchor) const {
    return std::ranges::any_of(m_deleted, [&](const std::string& id) {
        // The closing quote makes the id match as a whole: without it, a deleted 102 would also be
        // found in "_x0000_s1025".
        return anchor.find("spid=\"_x0000_s" + id + '"') != anchor.npos;
    });
}

bool SourceLegacyShapes::isPreview(const xlsShapeBase& object) const {
    // If no shape is taken over, nothing else stands for the embedded object, so its picture must
    // not count as a mere preview.
    return !isEmpty() && m_previews.contains(&object);
}

std::string SourceLegacyShapes::listToday(XmlSource list) const {
    int32_t left = 0;
    const auto today = [&](XmlSource entry) -> std::string {
        // The object may be the entry itself or lie within a choice; the first one tells the id.
        // An entry without any, such as a control, has an empty id.
        std::vector<XmlSource> objects = entry.descendants("oleObject");
        if (entry.name() == "oleObject") objects.assign(1, entry);
        const std::string id = objects.empty() ? "" : AttributeText(objects[0], "shapeId").value_or("");
        if (m_deleted.contains(id)) return {};
        ++left;
        const auto moved = m_moved.find(id);
        if (moved == m_moved.end()) return ElementToday(entry, m_source->cells(), *m_sheet);
        const xlsSheet& sheet = *m_sheet->sheet;
        const xlsClientAnchor box = cornersOf(sheet, moved->second);
        const std::string text = entry.withDescendants("from", [&](XmlSource marker) {
            return WithCorner(marker, sheet, box.topLeft(), {box.dx1, box.dy1});
        });
        return XmlSource{text}.withDescendants("to", [&](XmlSource marker) {
            return WithCorner(marker, sheet, box.bottomRight(), {box.dx2, box.dy2});
        });
    };
    // The entries of "oleObjects" are judged one by one. Any other element, such as a choice
    // around the list, is kept or dropped as a whole.
    const std::string text = list.name() == "oleObjects" ? list.withChildren(today) : today(list);
    return left > 0 ? text : "";
}

XmlSource SourceLegacyShapes::boxAt(CellPosition cell) const {
    const auto found = m_boxes.find(cell);
    return found == m_boxes.end() ? XmlSource() : found->second;
}

void SourceLegacyShapes::copyLinks(const std::string& part) const {
    if (isEmpty() && m_boxes.empty()) return;
    m_source->copyLinks(m_part, part, [&](const OpcRelationship& link) {
        // With its quotes "rId1" is not found in "rId10".
        const std::string id = '"' + link.id + '"';
        return m_shapes.find(id) != m_shapes.npos || std::ranges::any_of(m_boxes, [&](const auto& box) {
                   return box.second.text.find(id) != std::string_view::npos;
               });
    });
}

void SourceLegacyShapes::addTo(XmlElementNode& root) const {
    if (isEmpty() && m_boxes.empty()) return;
    // The boxes are not written here but handed out by boxAt. They use the prefixes of this root
    // as well, so it matters even for a drawing that has nothing but boxes.
    AddNamespacesOf(XmlSource::RootOf(m_document), root);
    AddSource(root, m_types);
    AddSource(root, m_shapes);
}

}  // namespace kx::xlsx::writer
