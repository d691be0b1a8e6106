// Reads one w:tbl: rows of cells, each with its properties and its story. Merged cells are not joined here,
// but when table_build.h creates the model's table. Deleted rows are left out.
//
// Deleted rows, and content controls around rows and cells, are saved again by means of marks in the cells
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
    DocxCellProps props;              // including those of the table's style
    std::unique_ptr<CLineList> body;  // null for a filler
    int64_t estimatedHeight = 0;
    bool hasContent = false;

    size_t endColumn() const { return firstColumn + static_cast<size_t>(props.gridSpan); }
    // Makes it cover the next one, whose text goes behind its own.
    void merge(DocxTableCell next);
};

struct DocxTableRow {
    DocxRowProps props;
    bool isLast = false;        // where the table's style needs to know
    DocxTableProps exceptions;  // to those of the table
    std::vector<DocxTableCell> cells;
    std::string deletedCells;  // their markup, if the row is deleted

    size_t endColumn() const { return cells.empty() ? 0 : cells.back().endColumn(); }
};

class DocxTable : public ElementHandler {
public:
    DocxTable(DocxModel& model, const StoryContext& context);
    ~DocxTable() override;

    // Including those of its style.
    const DocxTableProps& props();
    const DocxStyle* style() { return props(), m_style; }  // null for none
    std::vector<int32_t> grid;  // the widths of its columns, which may be missing or 0
    std::deque<DocxTableRow> rows;
    // Adds a mark that belongs around the table to the start of its first cell.
    void carryMark(const CTextChar& mark) { m_marks.add(mark); }
    // The marks of bookmarks between its cells, and after the last one.
    CTextCharArray takeMarks() { return std::exchange(m_marks, {}); }
    // For a table that damage has cut short, before finish().
    void endOpenRow();
    // To be called after its element has ended, before the table is built. Returns the markup of a table
    // whose rows are all deleted; otherwise an empty string.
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
    void finishCell();
    void finishRow();
    CTextChar newMark(word::FileMark mark, BookmarkSubKind end = kBookmarkStart);
    // Nothing for a mark without content.
    void markRow(DocxTableRow& row, word::FileMark mark, BookmarkSubKind end = kBookmarkStart);
    void addFiller(int32_t columns);
    void notePrompt(int32_t mark, const CLineList& cell);

    DocxModel& m_model;
    const StoryContext& m_context;
    DocxTableProps m_own;
    std::optional<DocxTableProps> m_props;
    const DocxStyle* m_style = nullptr;
    bool m_inRow = false;
    CTextCharArray m_marks;
    std::string m_deletedRows;  // the markup of the deleted rows since the last other row
    std::string m_controlProperties;
    std::vector<Control> m_controls;  // the open ones, the innermost last
    std::unique_ptr<CellReader> m_cell;
};

}  // namespace kx::docx
