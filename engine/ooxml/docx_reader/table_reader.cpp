/*
 * Builds a table's rows and cells from the events of the XML reader. The table handles rows, grid
 * and properties itself and gives the content of a cell to a reader of its own, which passes it on
 * to a story; the end events then complete cell, row and content control. Marks found between
 * cells wait in the table until the next cell's story takes them, and the markup of deleted rows
 * waits for the next row that stays. After the last row, finish() places what is left over; a
 * table that was cut short needs endOpenRow() before that.
 */
#include "engine/ooxml/docx_reader/table_reader.h"

#include <numeric>

#include "engine/common/xml/xml_source.h"
#include "engine/office/word/table_marks.h"
#include "engine/ooxml/docx_reader/content_control.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/docx_reader/parts/tracked_change.h"
#include "engine/ooxml/docx_reader/parts/values.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/xwp/text/field_marks.h"

namespace kx::docx {

using Kind = word::FileMark::Kind;

// The story is created after the cell's properties, which determine its width and its backdrop.
class DocxTable::CellReader : public ElementHandler {
public:
    // The cell begins where the row ends so far, so a filler for gridBefore must already be in the
    // row: after a filler of 2 columns, the first cell has firstColumn 2.
    explicit CellReader(DocxTable& table) : m_table(table) {
        m_cell.firstColumn = table.rows.back().endColumn();
    }

    void startElement(ElementEvent& event) override {
        if (XmlLocalName(event.name) == "tcPr")
            HandChildrenTo(m_cell.props, event);
        else
            story().startElement(event);
    }

    void endElement(ElementEvent& event) override {
        if (m_story) m_story->endElement(event);
    }

    DocxTableCell finish() {
        // Goes through story() so that a cell without content gets one too. Elsewhere, a missing
        // body is the sign of a filler.
        m_cell.body = story().finish();
        m_cell.estimatedHeight = m_story->estimatedHeight();
        m_cell.hasContent = m_story->hasContent();
        return std::move(m_cell);
    }

private:
    Story& story() {
        if (m_story) return *m_story;
        // Comes before the width and the shading are read, since the table style may supply both.
        // Properties of the cell that arrive after this point no longer affect the story's
        // context.
        takeFormatsOfTable();
        StoryContext context = m_table.m_context.ofCell(width());
        context.tableFormats = &m_formats;
        if (const std::optional<DocxShading>& shading = m_cell.props.shading; shading && !shading->isClear)
            context.backdrop = shading->needsLightText() ? Backdrop::dark : Backdrop::light;
        m_story.emplace(m_table.m_model, context).carryMarks(m_table.takeMarks());
        return *m_story;
    }

    void takeFormatsOfTable() {
        // The call to props() also looks up m_style, so it has to precede the test of it.
        const DocxTableProps& table = m_table.props();
        if (!m_table.m_style) return;
        const size_t columns = m_table.grid.size(), end = m_cell.endColumn();
        // The row being read is the last in the list. Rows without cells are removed when they
        // end, so deleted rows do not shift the index.
        m_formats = m_table.m_style->formatsOfCell(table, {.row = m_table.rows.size() - 1,
                                                           .column = m_cell.firstColumn,
                                                           .isInLastRow = m_table.rows.back().isLast,
                                                           .isInLastColumn = columns > 0 && end >= columns});
        // Applied underneath: what the cell itself sets wins over the style.
        m_cell.props.applyUnder(m_formats.cellProps);
    }

    int32_t width() const {
        const std::vector<int32_t>& grid = m_table.grid;
        const int32_t around = m_table.m_context.width;
        // Also keeps the sum below within the grid. With a grid of 1000, 2000, 3000, a cell from
        // column 1 that spans 2 ends at 3 and is 5000 wide; one that spans 3 falls back to its own
        // width, or else to that of the surroundings.
        if (m_cell.endColumn() > grid.size())
            return m_cell.props.width ? m_cell.props.width->inTwips(around) : around;
        return std::accumulate(&grid[m_cell.firstColumn], &grid[m_cell.firstColumn] + m_cell.props.gridSpan,
                               0);
    }

    DocxTable& m_table;
    DocxTableCell m_cell;
    DocxFormats m_formats;
    // Declared after m_formats, to which its context points, and therefore destroyed before it.
    std::optional<Story> m_story;
};

namespace {

// Null if the text will be moved to another row by a merge, or begins with a table.
CLine* FindLineForMarks(DocxTableCell& cell) {
    const bool hasText = cell.body && cell.props.vMerge != DocxCellProps::Merge::continuation;
    return hasText ? word::FindLineForMarks(*cell.body) : nullptr;
}

CLine* FindLineForMarks(std::span<DocxTableCell> cells) {
    for (DocxTableCell& cell : cells)
        if (CLine* line = FindLineForMarks(cell)) return line;
    return nullptr;
}

// Without elements whose names or ids may change when the document is saved.
std::string DeletedRow(const DocxTableRow& row) {
    std::string markup =
        WithoutNumbers("<w:tr><w:trPr>" + row.props.changes + "</w:trPr>" + row.deletedCells + "</w:tr>");
    for (const char* name : {"AlternateContent", "drawing", "pict", "object"})
        markup = XmlSource{markup}.withDescendants(name, [](XmlSource) { return std::string(); });
    return SelfContained(std::move(markup));
}

}  // namespace

// Spans are added even if the next cell is empty. Widths are added if both have the same unit:
// 1000 and 500 twips become 1500, but a percentage and a number of twips leave no width. The
// caller makes sure that this cell has a body.
void DocxTableCell::merge(DocxTableCell next) {
    props.gridSpan += next.props.gridSpan;
    if (props.width && next.props.width && props.width->isPercent == next.props.width->isPercent)
        props.width->value = WrapAdd(props.width->value, next.props.width->value);
    else
        props.width.reset();
    if (!next.hasContent) return;
    body->appendAll(*next.body);
    estimatedHeight += next.estimatedHeight;
    hasContent = true;
}

DocxTable::DocxTable(DocxModel& model, const StoryContext& context) : m_model(model), m_context(context) {}

DocxTable::~DocxTable() = default;

// Combined once, at the first call, with the table's own properties over those of the style. The
// first row triggers it, so whatever reaches m_own later has no effect on the result.
const DocxTableProps& DocxTable::props() {
    if (m_props) return *m_props;
    m_style = m_model.reader.styles.find(m_own.styleId, DocxStyle::Type::table);
    m_props = m_style ? m_style->formats.tableProps : DocxTableProps();
    m_props->applyOver(m_own);
    return *m_props;
}

void DocxTable::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (IsControlProperties(name) || name == "sdtContent") {
        startControl(event);
    } else if (m_inRow) {
        startRowChild(name, event);
    } else if (name == "tr") {
        DocxTableRow& row = rows.emplace_back();
        // Needed before m_style is used in the next lines.
        const std::optional<DocxTableLook>& look = props().look;
        if (m_style) row.props.applyOver(m_style->formats.rowProps);
        // The formats of the cells depend on this while they are being read, before it is known
        // whether another row follows. It is therefore looked up by the position of the row's tag.
        row.isLast = m_style && look && look->lastRow &&
                     m_model.reader.lastRows.contains(event.partName, event.reader.tagStart());
        m_inRow = event.wantEnd = true;
        event.data2 = true;
    } else if (name == "tblPr") {
        HandChildrenTo(m_own, event);
    } else if (name == "gridCol") {
        // A width of 0 marks a column as open; the calculation of the edges fills it later.
        grid.push_back(ReadTwips(AttributeReader(event), "w:w", 0).value_or(0));
    } else if (const std::optional<CTextChar> mark = m_model.bookmarks.read(event)) {
        m_marks.add(*mark);
    } else if (const CTextCharArray marks = m_context.comments->read(m_model, event); !marks.isEmpty()) {
        m_marks.append(marks);
    } else if (!FollowFallback(event)) {
        event.skip = name.ends_with("Pr") || name == "tblGridChange";
    }
}

// The second state word marks the row's own element.
void DocxTable::startRowChild(std::string_view name, ElementEvent& event) {
    DocxTableRow& row = rows.back();
    // Otherwise the end of a child would be taken for that of the row.
    event.data2 = false;
    if (name == "trPr") {
        HandChildrenTo(row.props, event);
    } else if (name == "tblPrEx") {
        HandChildrenTo(row.exceptions, event);
    } else if (name == "tc" && row.props.deleted) {
        // Cells of a deleted row are kept as markup and not read, so the row stays without cells,
        // which finishRow() relies on.
        KeepChange(event);
    } else if (name == "tc") {
        if (row.cells.empty()) addFiller(row.props.gridBefore);
        m_cell = std::make_unique<CellReader>(*this);
        HandChildrenTo(*m_cell, event);
        event.wantEnd = true;
    } else if (const std::optional<CTextChar> mark = m_model.bookmarks.read(event)) {
        m_marks.add(*mark);
    } else if (const CTextCharArray marks = m_context.comments->read(m_model, event); !marks.isEmpty()) {
        m_marks.append(marks);
    } else if (!FollowFallback(event)) {
        event.skip = name.ends_with("Pr");
    }
}

void DocxTable::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // Identified by its handler, so the next branch gets just the cells of deleted rows.
    if (m_cell && event.target == m_cell.get())
        finishCell();
    else if (name == "tc")
        rows.back().deletedCells += TakeMarkup(event.reader);
    else if (IsControlProperties(name))
        AddControlProperties(m_controlProperties, TakeMarkup(event.reader));
    else if (name == "sdtContent" && event.data1)
        finishControl();
    else if (event.data2)
        finishRow();
}

void DocxTable::endOpenRow() {
    // The cell goes first, because finishRow() removes a row that has no cells yet.
    if (m_cell) finishCell();
    if (m_inRow) finishRow();
}

void DocxTable::finishCell() {
    DocxTableCell cell = std::exchange(m_cell, nullptr)->finish();
    std::vector<DocxTableCell>& cells = rows.back().cells;
    // A cell that continues the one before is merged into it. At the start of a row or behind a
    // filler there is no text to join, and it stays a cell of its own.
    if (cell.props.continuesBefore && !cells.empty() && cells.back().body)
        cells.back().merge(std::move(cell));
    else
        cells.push_back(std::move(cell));
}

void DocxTable::finishRow() {
    m_inRow = false;
    DocxTableRow& row = rows.back();
    // Tested before the filler for gridAfter is added, which would make the row look occupied.
    if (row.cells.empty()) {
        if (!row.deletedCells.empty()) m_deletedRows += DeletedRow(row);
        return rows.pop_back();
    }
    addFiller(row.props.gridAfter);
    for (DocxTableCell& cell : row.cells)
        if (CLine* line = FindLineForMarks(cell); line && !cell.props.changes.empty())
            word::AddTableMark(*line, newMark({Kind::cellChange, cell.props.changes}));
    word::FileMark change{Kind::rowChange, row.props.changes};
    if (row.props.inserted) change.change = *row.props.inserted;
    markRow(row, std::move(change));
    // Deleted rows in front of this one are attached to it, and the collection starts anew.
    markRow(row, {Kind::deletedRows, std::exchange(m_deletedRows, {})});
}

// Returns markup if all rows were deleted and no line is left to carry them: a whole table with
// the grid that was read. In other cases the result is empty and the marks are in the rows.
std::string DocxTable::finish() {
    if (rows.empty() && !m_deletedRows.empty()) {
        std::string columns;
        for (const int32_t width : grid) columns += "<w:gridCol w:w=\"" + std::to_string(width) + "\"/>";
        return "<w:tbl><w:tblPr/><w:tblGrid>" + columns + "</w:tblGrid>" + m_deletedRows + "</w:tbl>";
    }
    if (rows.empty()) return {};
    markRow(rows.front(), {Kind::tableChange, m_own.changes});
    // Rows deleted behind the last one have no successor, so they go to the row before them, and
    // the end kind tells the two cases apart.
    markRow(rows.back(), {Kind::deletedRows, m_deletedRows}, kBookmarkEnd);
    return {};
}

CTextChar DocxTable::newMark(word::FileMark mark, BookmarkSubKind end) {
    return BookmarkMark(m_model.fileMarks.add(std::move(mark)), end);
}

void DocxTable::markRow(DocxTableRow& row, word::FileMark mark, BookmarkSubKind end) {
    if (mark.content.empty()) return;
    if (CLine* line = FindLineForMarks(row.cells)) word::AddTableMark(*line, newMark(std::move(mark), end));
}

// ---- Content controls around rows and cells

void DocxTable::startControl(ElementEvent& event) {
    event.data1 = event.data2 = 0;
    if (IsControlProperties(XmlLocalName(event.name))) return KeepChange(event);
    // A control without properties is not recorded. Its data1 stays 0, so its end does not take
    // another control off the stack.
    if (m_controlProperties.empty()) return;
    // Remembers the index that the next row or cell will get. Taking the properties leaves the
    // field empty for a control nested inside.
    m_controls.push_back(
        {std::exchange(m_controlProperties, {}), !m_inRow, m_inRow ? rows.back().cells.size() : rows.size()});
    event.data1 = event.wantEnd = true;
}

void DocxTable::finishControl() {
    const Control control = std::move(m_controls.back());
    m_controls.pop_back();
    // Nothing was added since the control began, for instance if it started at 2 rows and there
    // are still 2.
    if (rows.empty() || control.first >= (control.holdsRows ? rows.size() : rows.back().cells.size())) return;
    const std::span<DocxTableCell> cells = rows.back().cells;
    CLine* first =
        FindLineForMarks(control.holdsRows ? rows[control.first].cells : cells.subspan(control.first));
    CLine* last = FindLineForMarks(control.holdsRows ? cells : cells.last(1));
    // Both ends are needed, so that a start is not left without its end.
    if (!first || !last) return;
    const CTextChar start =
        newMark(ControlAround(control.holdsRows ? Kind::rows : Kind::cells, control.properties));
    if (!control.holdsRows && control.first + 1 == cells.size()) notePrompt(start.code, *cells.back().body);
    word::AddTableMark(*first, start);
    // The same code as the start is what pairs the two marks.
    word::AddTableMark(*last, BookmarkMark(start.code, kBookmarkEnd));
}

// The marks of a cell are in front of its text.
void DocxTable::notePrompt(int32_t mark, const CLineList& cell) {
    CTextCharArray text;
    for (const CLine& line : cell) text.append(line.m_Chars);
    // Drops the last character of the joined lines; the loop after it removes the marks in front.
    text.removeRange(text.getCount() - 1, 1);
    while (!text.isEmpty() && text.getAt(0)->getKind() == CharKind::bookmark) text.removeAt(0);
    NotePrompt(*m_model.fileMarks.find(mark), text);
}

// A filler is a cell without a body that takes up columns, so that the cells behind it keep their
// column numbers.
void DocxTable::addFiller(int32_t columns) {
    if (columns == 0) return;
    DocxTableCell filler{.firstColumn = rows.back().endColumn()};
    filler.props.gridSpan = columns;
    rows.back().cells.push_back(std::move(filler));
}

}  // namespace kx::docx
