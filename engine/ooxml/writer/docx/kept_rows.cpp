/*
 * Puts kept markup back into a table while its rows and cells are written. The constructor first
 * gathers the ids of marks that end in the grid. Then start() opens elements, the caller writes
 * its row or cell into parent(), and end() closes them again.
 */
#include "engine/ooxml/writer/docx/kept_rows.h"

#include <algorithm>

#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/writer/docx/kept_markup.h"
#include "engine/ooxml/writer/docx/save_state.h"

namespace kx::docx_writer {

using word::TableMark;
using Kind = word::FileMark::Kind;

TableMarks::TableMarks(PartWriter& part, const TableCellGrid& grid) : m_part(part) {
    for (const TableGridRow& row : grid.rows)
        for (const TableMark& mark : marksIn(row.cells))
            if (!mark.isStart) m_ended.insert(mark.id);
}

std::vector<TableMark> TableMarks::marksIn(std::span<const TableGridCell> cells) const {
    return word::FindTableMarks(m_part.save.fileMarks, cells);
}

void TableMarks::addChanges(XmlElementNode& properties, Kind kind,
                            std::span<const TableGridCell> cells) const {
    for (const TableMark& mark : marksIn(cells))
        if (mark.mark.kind == kind)
            for (std::unique_ptr<XmlElementNode>& change : AdoptMarkup(m_part, MarkupOf(mark.id, mark.mark)))
                properties.appendChild(std::move(change));
}

void TableMarks::Elements::start(std::span<const TableGridCell> cells) {
    for (const TableMark& mark : m_marks.marksIn(cells)) {
        if (!mark.isStart) continue;
        if (mark.mark.kind == Kind::deletedRows && m_kind == Kind::rows) addDeletedRows(mark.mark);
        // Deleted rows are dealt with above, as they enclose nothing and need no end.
        if (mark.mark.kind != m_kind || !m_marks.m_ended.contains(mark.id)) continue;
        auto elements = AdoptMarkup(m_marks.m_part, AsPlainControl(mark.mark.content, mark.behind));
        // If nothing could be adopted, what follows goes into the current parent, and end() will
        // not find the id.
        if (!elements.empty())
            m_open.emplace_back(mark.id, &InnermostOf(parent().appendChild(std::move(elements.front()))));
    }
}

void TableMarks::Elements::end(std::span<const TableGridCell> cells) {
    for (const TableMark& mark : m_marks.marksIn(cells)) {
        if (mark.isStart) continue;
        if (mark.mark.kind == Kind::deletedRows && m_kind == Kind::rows) addDeletedRows(mark.mark);
        // Closes the elements opened within this one too: with 5, 7 and 9 open, the end of 7
        // leaves 5. An id that is not open erases nothing.
        m_open.erase(std::ranges::find(m_open, mark.id, &decltype(m_open)::value_type::first), m_open.end());
    }
}

void TableMarks::Elements::addDeletedRows(const word::FileMark& mark) {
    // The order of the marks decides whether these rows land inside an element or behind it.
    for (std::unique_ptr<XmlElementNode>& row : AdoptMarkup(m_marks.m_part, mark.content))
        parent().appendChild(std::move(row));
}

}  // namespace kx::docx_writer
