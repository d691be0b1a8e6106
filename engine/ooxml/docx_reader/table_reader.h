// One w:tbl as it is read: rows of cells, each with its properties and its story. Merged cells are only noted
// here; table_build.h makes the model's table. Deleted rows are left out.
#pragma once

#include <deque>
#include <memory>
#include <vector>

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
    // Those of bookmarks that are between its cells, and behind the last.
    CTextCharArray takeMarks() { return std::exchange(m_marks, {}); }

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    class CellReader;

    void startRowChild(std::string_view name, ElementEvent& event);
    void finishRow();
    void addFiller(int32_t columns);

    DocxModel& m_model;
    const StoryContext& m_context;
    DocxTableProps m_own;
    std::optional<DocxTableProps> m_props;
    const DocxStyle* m_style = nullptr;
    bool m_inRow = false;
    CTextCharArray m_marks;
    std::unique_ptr<CellReader> m_cell;
};

}  // namespace kx::docx
