#include "engine/ooxml/docx_reader/table_build.h"

#include <algorithm>
#include <map>

#include "engine/ooxml/docx_reader/drawing/anchor.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/docx_reader/table_grid.h"
#include "engine/ooxml/docx_reader/table_reader.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"

namespace kx::docx {

namespace {

using Border = std::optional<DocxBorder>;

// Until the layout gives rows their heights, these only tell which cells span which rows.
constexpr int32_t kNominalRowHeight = 240;
constexpr FrameInsets kCellMargins{99, 0, 99, 0};

// A cell of the model, with the rows that it covers.
struct PlacedCell {
    const DocxTableRow* row;
    const DocxTableCell* source;
    const DocxTableCell* lastSource;  // the lowest that is merged into it
    size_t firstRow;
    size_t endRow;
    CTableCell* cell;
    const PlacedCell* above = nullptr;  // the neighbours with which it shares a whole side
    const PlacedCell* below = nullptr;
    const PlacedCell* before = nullptr;
    const PlacedCell* behind = nullptr;

    bool isFiller() const { return cell->m_bFiller; }
};

void ApplyShading(const DocxShading& shading, CFrame& frame) {
    if (shading.isClear) return;
    setCellShading(frame, shading.color);
    if (!shading.pattern) return;
    CFillAttr& fill = frame.m_pShapeAttr->m_Fill;
    fill.kind = FillKind::pattern;
    fill.pattern = *shading.pattern;
    fill.backColor = shading.backColor;
}

// The border between two cells: what one of them says for itself wins over the table's, and a line over none.
CBorderLine SharedBorder(const Border& own, const Border* neighbours, const Border& tables) {
    const Border& other = neighbours ? *neighbours : Border();
    auto weight = [](const Border& border) { return !border ? -2 : border->isVisible ? border->width : -1; };
    const Border& stated = weight(other) > weight(own) ? other : own;
    return ConvertBorder((stated ? stated : tables).value_or(DocxBorder()));
}

class TableBuilder {
public:
    TableBuilder(DocxModel& model, DocxTable& source, CTable& table, int32_t available)
        : m_model(model), m_source(source), m_table(table), m_edges(ComputeColumnEdges(source, available)) {}

    // Answers the table's estimated height.
    int64_t build() {
        int64_t height = 0;
        for (DocxTableRow& row : m_source.rows) height += addRow(row);
        for (const PlacedCell& placed : m_cells) convertCellBorders(placed);
        m_table.fitFrameToCells();
        return height;
    }

private:
    int64_t addRow(DocxTableRow& row) {
        const bool addsCells = !std::ranges::all_of(row.cells, [&](auto& cell) { return findMerged(cell); });
        if (addsCells) m_table.append(std::make_unique<CTableRow>());
        const auto endRow = static_cast<size_t>(m_table.getRowCount());

        std::map<size_t, PlacedCell*> reaching;
        PlacedCell* before = nullptr;
        int64_t height = minimumHeight(row);
        for (DocxTableCell& source : row.cells) {
            PlacedCell* placed = findMerged(source);
            if (placed) {
                merge(*placed, row, source, endRow);
            } else {
                placed = &addCell(row, source, endRow);
                if (before && before->firstRow == placed->firstRow)
                    before->behind = placed, placed->before = before;
            }
            reaching[source.firstColumn] = before = placed;
            if (row.props.hasExactHeight != true) height = std::max(height, source.estimatedHeight);
        }
        m_reaching = std::move(reaching);
        return height;
    }

    int32_t minimumHeight(const DocxTableRow& row) const {
        const VxRect area = m_model.sections.textArea();
        return std::min(row.props.height.value_or(0), area.bottom - area.top);
    }

    // The cell above with the same columns.
    PlacedCell* findAbove(const DocxTableCell& source) const {
        const auto found = m_reaching.find(source.firstColumn);
        return found != m_reaching.end() && found->second->source->endColumn() == source.endColumn()
                   ? found->second
                   : nullptr;
    }

    PlacedCell* findMerged(const DocxTableCell& source) const {
        PlacedCell* above =
            source.props.vMerge == DocxCellProps::Merge::continuation ? findAbove(source) : nullptr;
        return above && above->source->props.vMerge != DocxCellProps::Merge::none ? above : nullptr;
    }

    void merge(PlacedCell& placed, const DocxTableRow& row, DocxTableCell& source, size_t endRow) {
        placed.lastSource = &source;
        placed.endRow = endRow;
        placed.cell->setBottom(rowEdge(endRow));
        placed.cell->m_nMinHeight = WrapAdd(placed.cell->m_nMinHeight, minimumHeight(row));
        placed.cell->m_bExactHeight &= row.props.hasExactHeight == true;
        if (source.hasContent) placed.cell->getFrame()->getLineList()->appendAll(*source.body);
    }

    PlacedCell& addCell(const DocxTableRow& row, DocxTableCell& source, size_t endRow) {
        const VxRect rect(m_edges[source.firstColumn], rowEdge(endRow - 1), m_edges[source.endColumn()],
                          rowEdge(endRow));
        CTableCell& cell = *m_table.getLastRow()->appendCell(
            std::make_unique<CTableCell>(createCellFrame(m_model.document, nullptr, rect)));
        cell.m_nMinHeight = minimumHeight(row);
        cell.m_bExactHeight = row.props.hasExactHeight == true;
        cell.m_bKeepWhole = row.props.cantSplit == true;
        cell.m_bFiller = !source.body;
        if (source.body) cell.getFrame()->setLineList(std::move(source.body));
        initFrameText(m_model.document, *cell.getFrame());
        formatCell(row, source.props, *cell.getFrame());

        PlacedCell& placed =
            m_cells.emplace_back(PlacedCell{&row, &source, &source, endRow - 1, endRow, &cell});
        if (PlacedCell* above = findAbove(source)) above->below = &placed, placed.above = above;
        return placed;
    }

    static int32_t rowEdge(size_t row) { return ToInt(static_cast<double>(row) * kNominalRowHeight); }

    void formatCell(const DocxTableRow& row, const DocxCellProps& props, CFrame& frame) {
        DocxCellMargins margins = m_source.props().cellMargins;
        margins.applyOver(row.exceptions.cellMargins);
        margins.applyOver(props.margins);
        frame.m_rcTextInset = {
            margins.left.value_or(kCellMargins.left), margins.top.value_or(kCellMargins.top),
            margins.right.value_or(kCellMargins.right), margins.bottom.value_or(kCellMargins.bottom)};
        SetIfGiven(frame.m_nTextAnchor, props.vAlign);
        SetIfGiven(frame.m_nTextDirection, props.textDirection);
        frame.m_bVerticalText = props.textDirection > DocxCellProps::Direction::lrTbV;
        if (props.shading) ApplyShading(*props.shading, frame);
    }

    void convertCellBorders(const PlacedCell& placed) {
        const CBorderLine none = ConvertBorder({});
        CCellBorders& borders = placed.cell->m_Borders = {none, none, none, none};
        if (placed.isFiller()) return;

        DocxBorders table = m_source.props().borders;
        table.applyOver(placed.row->exceptions.borders);
        const DocxBorders& own = placed.source->props.borders;
        const bool isFirst =
            placed.source == &placed.row->cells.front() || (placed.before && placed.before->isFiller());
        const bool isLast =
            placed.source == &placed.row->cells.back() || (placed.behind && placed.behind->isFiller());
        const bool isLowest = placed.endRow == static_cast<size_t>(m_table.getRowCount());
        borders.left =
            SharedBorder(own.left, placed.before ? &placed.before->source->props.borders.right : nullptr,
                         isFirst ? table.left : table.insideV);
        borders.right =
            SharedBorder(own.right, placed.behind ? &placed.behind->source->props.borders.left : nullptr,
                         isLast ? table.right : table.insideV);
        borders.top =
            SharedBorder(own.top, placed.above ? &placed.above->lastSource->props.borders.bottom : nullptr,
                         placed.firstRow == 0 ? table.top : table.insideH);
        borders.bottom = SharedBorder(placed.lastSource->props.borders.bottom,
                                      placed.below ? &placed.below->source->props.borders.top : nullptr,
                                      isLowest ? table.bottom : table.insideH);
        if (m_table.m_bRightToLeft) std::swap(borders.left, borders.right);
        if (own.tr2bl && own.tr2bl->isVisible) placed.cell->m_Diagonals.up = ConvertBorder(*own.tr2bl);
        if (own.tl2br && own.tl2br->isVisible) placed.cell->m_Diagonals.down = ConvertBorder(*own.tl2br);
    }

    DocxModel& m_model;
    DocxTable& m_source;
    CTable& m_table;
    std::vector<int32_t> m_edges;
    std::deque<PlacedCell> m_cells;
    std::map<size_t, PlacedCell*>
        m_reaching;  // those that reach the end of the last row, by their first column
};

}  // namespace

BuiltTable buildTable(DocxModel& model, const StoryContext& context, DocxTable& table) {
    if (table.rows.empty()) return {};
    BuiltTable built{createTableFrame(model.document, nullptr)};
    CTable& target = *built.frame->getTable();
    target.m_bRightToLeft = table.props().bidiVisual == true;
    built.estimatedHeight = TableBuilder(model, table, target, context.width).build();
    target.mirrorCells();

    const VxRect area = model.sections.textArea();
    const std::optional<DocxTablePosition>& position = table.props().position;
    if (position && built.estimatedHeight <= area.bottom - area.top)
        ApplyAnchor(model, context, {position->placement, WrapMode::square, position->distances},
                    *built.frame);
    else
        built.frame->m_nInlineMode = CFrame::kInline;
    return built;
}

std::unique_ptr<CLine> CreateTableLine(DocxModel& model, DocxTable& table, std::unique_ptr<CFrame> frame) {
    DocxParaProps place;
    place.bidi = table.props().bidiVisual;
    if (table.props().justification <= ParaAlign::center) place.jc = table.props().justification;
    if (place.jc.value_or(ParaAlign::left) == ParaAlign::left) place.left = table.props().indent;
    place.widowControl = false;
    CParaAttr attr = model.attributes.convertParaProps(place);
    attr.lineValue = 100;

    CCharAttrPool& looks = model.document.m_CharAttrPool;
    const int32_t look = looks.findOrAdd(looks.m_Default);
    auto line = std::make_unique<CLine>();
    line->m_Chars.add(adoptAnchoredFrame(model.document, std::move(frame), look));
    line->m_Chars.add({look, kParagraphMark});
    line->m_nParaAttr = model.document.m_ParaAttrPool.findOrAdd(attr);
    line->m_bParaStart = line->m_bParaEnd = true;
    line->m_Holds.table = true;
    rebindAnchors(model.document, *line);
    return line;
}

}  // namespace kx::docx
