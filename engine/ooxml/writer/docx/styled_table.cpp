/*
 * Finds the style of a table and works out what it gives to cells by their place. The constructor
 * resolves the style once, from the table's own properties or from the id meant for a new table,
 * and gathers its formats; roleAt then answers for single cells, so that callers can compare two
 * places.
 */
#include "engine/ooxml/writer/docx/styled_table.h"

#include "engine/common/stream/text_bytes.h"
#include "engine/common/xml/xml_reader.h"

namespace kx::docx_writer {

using docx::DocxStyle;

StyledTable::StyledTable(const docx::DocxStyleList& styles, XmlSource properties, std::string_view newStyle) {
    docx::DocxFormats own;
    CMemStream text(AsBytes(properties.text));
    if (properties) SaxParseStream(text, {&own});
    m_style =
        styles.find(properties ? own.tableProps.styleId : std::string(newStyle), DocxStyle::Type::table);
    if (m_style) {
        m_formats = m_style->formats;
        for (const auto& each : m_style->conditions)
            if (each) m_formats.applyOver(*each);
        m_props = m_style->formats.tableProps;
    }
    // Comes last, so that what the table says itself is laid over its style.
    m_props.applyOver(own.tableProps);
}

StyledTable::Role StyledTable::roleAt(const Place& place, const Size& table) const {
    Role role;
    const bool isLastRow = place.row + 1 == table.rows, isLastColumn = place.endColumn >= table.columns;
    const word::Borders& lines = m_props.borders;
    // Bits from the lowest: top, bottom, left, right. The one cell of a 1 by 1 table gets 15.
    if (lines.top || lines.left || lines.bottom || lines.right || lines.insideH || lines.insideV)
        role.edges = static_cast<uint8_t>((place.row == 0) | isLastRow << 1 | (place.column == 0) << 2 |
                                          isLastColumn << 3);
    if (!m_style) return role;
    const DocxStyle::Conditions all =
        m_style->conditionsAt(m_props, {place.row, place.column, isLastRow, isLastColumn});
    for (size_t i = 0; i < all.size(); ++i) {
        role.ofCell[i] = all[i] && m_style->conditions[i]->hasCellFormats;
        role.ofText[i] = all[i] && m_style->conditions[i]->hasTextFormats;
    }
    return role;
}

}  // namespace kx::docx_writer
