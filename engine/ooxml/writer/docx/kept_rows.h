// Writes tracked changes of a table, and elements around its rows and cells, using the marks in the first
// lines of the cells (office/word/file_marks.h).
#pragma once

#include <set>
#include <span>
#include <utility>
#include <vector>

#include "engine/office/word/table_marks.h"

namespace kx {
class XmlElementNode;
}

namespace kx::docx_writer {

class PartWriter;

class TableMarks {
public:
    TableMarks(PartWriter& part, const TableCellGrid& grid);

    // Adds the changes of one kind in these cells after the other properties.
    void addChanges(XmlElementNode& properties, word::FileMark::Kind kind,
                    std::span<const TableGridCell> cells) const;

    // Writes the elements around rows or cells, while these are written one after the other.
    class Elements {
    public:
        Elements(TableMarks& marks, word::FileMark::Kind kind, XmlElementNode& outer)
            : m_marks(marks), m_kind(kind), m_outer(outer) {}

        // To be called before and after a row, with its cells, or a single cell.
        void start(std::span<const TableGridCell> cells);
        void end(std::span<const TableGridCell> cells);
        XmlElementNode& parent() { return m_open.empty() ? m_outer : *m_open.back().second; }

    private:
        void addDeletedRows(const word::FileMark& mark);

        TableMarks& m_marks;
        word::FileMark::Kind m_kind;
        XmlElementNode& m_outer;
        std::vector<std::pair<int32_t, XmlElementNode*>> m_open;  // with their marks, the outermost first
    };

private:
    std::vector<word::TableMark> marksIn(std::span<const TableGridCell> cells) const;

    PartWriter& m_part;
    std::set<int32_t>
        m_ended;  // marks with an end; without one, an element would include everything that follows
};

}  // namespace kx::docx_writer
