// What the style of a table in the file says of its cells (ECMA-376 17.7.6). It applies to whatever a cell
// does not say itself, and the model has only the result: so a cell that is written must say more than the
// model, and one that has got another place in the table may not stay as the file has it.
#pragma once

#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/docx_reader/parts/styles.h"

namespace kx::docx_writer {

class StyledTable {
public:
    // A new table has no properties yet. A style that the file does not have is its default style.
    StyledTable(const docx::DocxStyleList& styles, XmlSource properties, std::string_view newStyle = {});

    // Everything that it says of some cell.
    const docx::DocxFormats& formats() const { return m_formats; }

    struct Place {
        size_t row;
        size_t column;
        size_t endColumn;
    };
    struct Size {
        size_t rows;
        size_t columns;
    };
    // What a cell gets because of its place.
    struct Role {
        docx::DocxStyle::Conditions ofCell;  // its own look
        docx::DocxStyle::Conditions ofText;
        uint8_t edges = 0;  // of the table, if they have lines of their own
        bool hasLookOf(const Role& other) const { return ofCell == other.ofCell && edges == other.edges; }
        friend bool operator==(const Role&, const Role&) = default;
    };
    Role roleAt(const Place& place, const Size& table) const;

private:
    docx::DocxTableProps m_props;
    docx::DocxFormats m_formats;
    const docx::DocxStyle* m_style;  // null for none
};

}  // namespace kx::docx_writer
