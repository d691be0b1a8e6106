#include "engine/ooxml/docx_reader/table_reader.h"

#include <numeric>

#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/docx_reader/parts/values.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::docx {

// The story begins behind the cell's properties, which tell its width and its backdrop.
class DocxTable::CellReader : public ElementHandler {
public:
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
        m_cell.body = story().finish();
        m_cell.estimatedHeight = m_story->estimatedHeight();
        m_cell.hasContent = m_story->hasContent();
        return std::move(m_cell);
    }

private:
    Story& story() {
        if (m_story) return *m_story;
        takeFormatsOfTable();
        StoryContext context = m_table.m_context.ofCell(width());
        context.tableFormats = &m_formats;
        if (const std::optional<DocxShading>& shading = m_cell.props.shading; shading && !shading->isClear)
            context.backdrop = shading->needsLightText() ? Backdrop::dark : Backdrop::light;
        m_story.emplace(m_table.m_model, context).carryMarks(m_table.takeMarks());
        return *m_story;
    }

    void takeFormatsOfTable() {
        const DocxTableProps& table = m_table.props();
        if (!m_table.m_style) return;
        const size_t columns = m_table.grid.size(), end = m_cell.endColumn();
        m_formats = m_table.m_style->formatsOfCell(table, {.row = m_table.rows.size() - 1,
                                                           .column = m_cell.firstColumn,
                                                           .isInLastRow = m_table.rows.back().props.isLast,
                                                           .isInLastColumn = columns > 0 && end >= columns});
        m_cell.props.applyUnder(m_formats.cellProps);
    }

    int32_t width() const {
        const std::vector<int32_t>& grid = m_table.grid;
        const int32_t around = m_table.m_context.width;
        if (m_cell.endColumn() > grid.size())
            return m_cell.props.width ? m_cell.props.width->inTwips(around) : around;
        return std::accumulate(&grid[m_cell.firstColumn], &grid[m_cell.firstColumn] + m_cell.props.gridSpan,
                               0);
    }

    DocxTable& m_table;
    DocxTableCell m_cell;
    DocxFormats m_formats;
    std::optional<Story> m_story;
};

DocxTable::DocxTable(DocxModel& model, const StoryContext& context) : m_model(model), m_context(context) {}

DocxTable::~DocxTable() = default;

const DocxTableProps& DocxTable::props() {
    if (m_props) return *m_props;
    m_style = m_model.reader.styles.find(m_own.styleId, DocxStyle::Type::table);
    m_props = m_style ? m_style->formats.tableProps : DocxTableProps();
    m_props->applyOver(m_own);
    return *m_props;
}

// Rows and cells may be wrapped in content controls.
void DocxTable::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (m_inRow) {
        startRowChild(name, event);
    } else if (name == "tr") {
        DocxTableRow& row = rows.emplace_back();
        props();
        if (m_style) row.props.applyOver(m_style->formats.rowProps);
        m_inRow = event.wantEnd = true;
        event.data2 = true;
    } else if (name == "tblPr") {
        HandChildrenTo(m_own, event);
    } else if (name == "gridCol") {
        grid.push_back(ReadTwips(AttributeReader(event), "w:w", 0).value_or(0));
    } else if (const std::optional<CTextChar> mark = m_model.bookmarks.read(event)) {
        m_marks.add(*mark);
    } else if (!FollowFallback(event)) {
        event.skip = name.ends_with("Pr") || name == "tblGridChange";
    }
}

// The second state word marks the row's own element.
void DocxTable::startRowChild(std::string_view name, ElementEvent& event) {
    DocxTableRow& row = rows.back();
    event.data2 = false;
    if (name == "trPr") {
        HandChildrenTo(row.props, event);
    } else if (name == "tblPrEx") {
        HandChildrenTo(row.exceptions, event);
    } else if (name == "tc" && !row.props.deleted) {
        if (row.cells.empty()) addFiller(row.props.gridBefore);
        m_cell = std::make_unique<CellReader>(*this);
        HandChildrenTo(*m_cell, event);
        event.wantEnd = true;
    } else if (const std::optional<CTextChar> mark = m_model.bookmarks.read(event)) {
        m_marks.add(*mark);
    } else if (!FollowFallback(event)) {
        event.skip = name.ends_with("Pr") || name == "tc";
    }
}

void DocxTable::endElement(ElementEvent& event) {
    if (m_cell && event.target == m_cell.get())
        rows.back().cells.push_back(std::exchange(m_cell, nullptr)->finish());
    else if (event.data2)
        finishRow();
}

void DocxTable::finishRow() {
    m_inRow = false;
    if (rows.back().cells.empty())
        rows.pop_back();
    else
        addFiller(rows.back().props.gridAfter);
}

void DocxTable::addFiller(int32_t columns) {
    if (columns == 0) return;
    DocxTableCell filler{.firstColumn = rows.back().endColumn()};
    filler.props.gridSpan = columns;
    rows.back().cells.push_back(std::move(filler));
}

}  // namespace kx::docx
