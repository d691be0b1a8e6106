// The VML drawing of a sheet in the XLSX file: its form controls and embedded objects, which the worksheet
// lists by the ids of their shapes, and the boxes of its comments.
#pragma once

#include <map>
#include <set>
#include <string>

#include "engine/ooxml/xlsx_writer/source/source_parts.h"
#include "engine/sheet/shapes/shape_anchor.h"

namespace kx::xlsx::writer {

class SourceLegacyShapes {
public:
    // `source` may be null. `worksheet` is the root of the sheet's part in the file.
    SourceLegacyShapes(SourceParts* source, const sheet::xlsSheet& sheet, XmlSource worksheet);

    // Without controls and objects.
    bool isEmpty() const { return m_shapes.empty(); }
    // The text box of the comment that this cell had in the file; without text when there was none.
    XmlSource boxAt(sheet::CellPosition cell) const;
    // Whether the object only shows an embedded one, and is not saved itself.
    bool isPreview(const sheet::xlsShapeBase& object) const;
    // Whether an anchor of the sheet's drawing stands for one that the user has deleted.
    bool showsDeleted(std::string_view anchor) const;
    // An element of the worksheet that lists some of them, without those that the user has deleted.
    std::string listToday(XmlSource list) const;

    // For the VML part in the output: its links, before it gets any others, and its content.
    void copyLinks(const std::string& part) const;
    void addTo(XmlElementNode& root) const;
    // Shapes have ids in blocks of 1,024. These are taken.
    const std::set<int32_t>& idBlocks() const { return m_idBlocks; }

private:
    void readPreviews(const sheet::xlsSheet& sheet);
    void readShapes(XmlSource vml);
    std::string shapeToday(XmlSource shape, const std::string& id) const;
    std::string boxToday(std::string_view box) const;

    SourceParts* m_source;
    const sheet::SourceSheet* m_sheet = nullptr;
    std::string m_part;
    std::string m_document;
    std::string m_types;  // that shapes and boxes are based on
    std::string m_shapes;
    std::map<sheet::CellPosition, XmlSource> m_boxes;
    std::set<const sheet::xlsShapeBase*> m_previews;
    // The ids of the shapes that the user has deleted.
    std::set<std::string, std::less<>> m_deleted;
    std::map<std::string, sheet::ShapeAnchor, std::less<>> m_moved;
    std::set<int32_t> m_idBlocks;
};

}  // namespace kx::xlsx::writer
