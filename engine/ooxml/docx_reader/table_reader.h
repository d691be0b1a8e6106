// One w:tbl as it is read: rows of cells, each with its properties and its story. Merged cells are only noted
// here; table_build.h makes the model's table. Deleted rows are left out.
//
// A save has them again, and content controls around rows and cells, by marks in the cells
// (office/word/file_marks.h).
#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "engine/office/word/file_marks.h"
#include "engine/ooxml/docx_reader/parts/styles.h"
#include "engine/ooxml/docx_reader/story.h"

namespace kx::docx {

struct DocxTableCell {
    size_t firstColumn = 0;           // of the grid
    DocxCellProps props;              // with those of the table's style
    std::unique_ptr<CLineList> body;  // null for one that only fills the row
    int64_t estimatedHeight = 0;
    bool hasContent = false;

    size_t endColumn() const { return firstColumn + static_cast<size_t>(props.gridSpan); }
};

struct DocxTableRow {
    DocxRowProps props;
    DocxTableProps exceptions;  // to those of the table
    std::vector<DocxTableCell> cells;
    std::string deletedCells;  // their markup, of a row that is deleted

    size_t endColumn() const { return cells.empty() ? 0 : cells.back().endColumn(); }
};

class DocxTable : public ElementHandler {
public:
    DocxTable(DocxModel& model, const StoryContext& context);
    ~DocxTable() override;

    // With those of its style.
    const DocxTableProps& props();
    std::vector<int32_t> grid;  // the widths of its columns, which may be missing or 0
    std::deque<DocxTableRow> rows;
    // What the file has around it goes to the start of its first cell.
    void carryMark(const CTextChar& mark) { m_marks.add(mark); }
    // Those of bookmarks that are between its cells, and behind the last.
    CTextCharArray takeMarks() { return std::exchange(m_marks, {}); }
    // When its element has ended, and before it is built. Answers the markup of a table whose rows are all
    // deleted; else nothing.
    std::string finish();

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    class CellReader;
    // Around whole rows, or around cells of the last row.
    struct Control {
        std::string properties;
        bool holdsRows;
        size_t first;
    };

    void startControl(ElementEvent& event);
    void finishControl();
    void startRowChild(std::string_view name, ElementEvent& event);
    void finishRow();
    CTextChar newMark(word::FileMark mark, BookmarkSubKind end = kBookmarkStart);
    // Nothing for a mark without content.
    void markRow(DocxTableRow& row, word::FileMark mark, BookmarkSubKind end = kBookmarkStart);
    void addFiller(int32_t columns);

    DocxModel& m_model;
    const StoryContext& m_context;
    DocxTableProps m_own;
    std::optional<DocxTableProps> m_props;
    const DocxStyle* m_style = nullptr;
    bool m_inRow = false;
    CTextCharArray m_marks;
    std::string m_deletedRows;  // the markup of those since the last other row
    std::string m_controlProperties;
    std::vector<Control> m_controls;  // that are open, the innermost last
    std::unique_ptr<CellReader> m_cell;
};

}  // namespace kx::docx
