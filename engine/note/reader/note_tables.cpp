/*
 * Builds a table frame from rows and cells. TableReader does all its work in its constructor: it
 * turns the grid widths into running edges, then goes down the rows and gives each cell its
 * rectangle from these edges and a provisional row height. Cells that continue a vertical merge
 * extend the cell above instead of becoming new ones. ReadTable creates the frame before this, and
 * afterwards sets the table's own values from its record or its properties, fits the frame to the
 * cells and mirrors them.
 */
#include "engine/note/reader/note_tables.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/note/format/exact_values.h"
#include "engine/note/format/note_values.h"
#include "engine/note/reader/note_objects.h"
#include "engine/note/reader/note_reader.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/text_direction.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"

namespace kx::note {

namespace {

// Advanced holds edges at this limit, 268435456, which keeps long sums of widths or heights from
// running out of int32_t.
constexpr int32_t kFarthestEdge = 1 << 28;
constexpr int32_t kMostColumns = 1 << 14;
constexpr int32_t kNominalRowHeight = 240;  // until the layout calculates the height of the row
constexpr FrameInsets kCellMargins{99, 0, 99, 0};

// clang-format off
constexpr Named<int32_t FrameInsets::*> kMargins[] = {
    {"tv:left", &FrameInsets::left}, {"tv:top", &FrameInsets::top}, {"tv:right", &FrameInsets::right},
    {"tv:bottom", &FrameInsets::bottom}};
constexpr Named<TextAnchor> kVerticalAlignments[] = {{"center", TextAnchor::middle}, {"bottom", TextAnchor::bottom}};
constexpr Named<uint8_t> kTextDirections[] = {
    {"lrTbV", kHorizontalTurned}, {"tbRlV", kVerticalEastAsian}, {"tbRl", kTopToBottom}, {"btLr", kBottomToTop}};
constexpr Named<HorzRelative> kHorizontalAnchors[] = {{"page", HorzRelative::page}, {"margin", HorzRelative::margin}};
constexpr Named<VertRelative> kVerticalAnchors[] = {{"page", VertRelative::page}, {"text", VertRelative::paragraph}};
// clang-format on

int32_t Advanced(int32_t edge, int32_t length) { return std::min(edge + length, kFarthestEdge); }

// Margins are given as attributes, or as children with a width.
void ReadMargins(Element element, FrameInsets& margins) {
    // The child is read second and wins if both are given.
    for (const auto& [name, side] : kMargins) {
        SetIfGiven(margins.*side, element.length(name));
        SetIfGiven(margins.*side, element[name].length("tv:w"));
    }
}

void ReadPosition(Element position, CFrame& frame) {
    // Without a position element the table stands in the text, and the position and wrapping
    // fields are left as they are.
    frame.m_nInlineMode = position ? CFrame::kFloating : CFrame::kInline;
    if (!position) return;
    const auto length = [&](std::string_view name) { return position.length(name).value_or(0); };
    frame.m_nHorzRelative =
        position.choice(kHorizontalAnchors, "tv:horzAnchor").value_or(HorzRelative::column);
    frame.m_nVertRelative = position.choice(kVerticalAnchors, "tv:vertAnchor").value_or(VertRelative::margin);
    frame.m_nPosX = length("tv:tblpX");
    frame.m_nPosY = length("tv:tblpY");
    frame.m_nWrapMode = WrapMode::square;
    frame.m_rcWrapDist = {length("tv:leftFromText"), length("tv:topFromText"), length("tv:rightFromText"),
                          length("tv:bottomFromText")};
}

void ReadCellShading(Element element, CFrame& frame) {
    const ParaShading shading = paraShading(element);
    setCellShading(frame, shading.shadeColor);
    // The default pattern needs no more than the colour set above. Another one goes into the shape
    // attributes, which may still be missing.
    if (shading.shadePattern == ParaShading().shadePattern || !frame.m_pShapeAttr) return;
    CFillAttr& fill = frame.m_pShapeAttr->m_Fill;
    fill.kind = FillKind::pattern;
    fill.pattern = shading.shadePattern;
    fill.backColor = shading.shadeBackColor;
}

class TableReader {
public:
    TableReader(TvkDocumentReader& reader, const StoryContext& context, Element element, CTable& table)
        : m_reader(reader),
          m_context(context.inner()),
          m_properties(element["tv:tblPr"]),
          m_hasRecords(element[kFrameRecord]),
          m_table(table),
          m_edges{table.getRect().left},
          m_bottom(table.getRect().top) {
        // Turns widths into running edges: 100 and 200 from a left of 0 give 0, 100 and 300. A
        // column without a usable width counts as 1.
        for (Element column : element["tv:tblGrid"].children("tv:gridCol"))
            m_edges.push_back(Advanced(m_edges.back(), column.number("tv:w", 1, kLongestLength).value_or(1)));
        std::vector<Element> rows;
        for (Element row : element.children("tv:tr")) {
            // Deleted rows are dropped before any row is read, so that the last one left gets the
            // outer bottom border.
            if (!row["tv:trPr"]["tv:del"]) rows.push_back(row);
        }
        for (const Element& row : rows) readRow(row, &row == &rows.back());
    }

private:
    struct Row {
        Element element;
        Element properties;
        int32_t top;
        bool isLast;
    };

    void readRow(Element element, bool isLast) {
        const Row row{element, element["tv:trPr"], m_bottom, isLast};
        const int32_t height = row.properties["tv:trHeight"].length().value_or(0);
        // Moved on before the cells are read, since they span from row.top, the old value, to the
        // new m_bottom.
        m_bottom = Advanced(m_bottom, height > 0 ? height : kNominalRowHeight);
        auto cells = std::make_unique<CTableRow>();
        std::map<size_t, CTableCell*> merging;
        size_t column = row.properties["tv:gridBefore"].number(Element::kValue, 0, kMostColumns).value_or(0);
        for (Element cell : element.children("tv:tc")) {
            const Element properties = cell["tv:tcPr"], merge = properties["tv:vMerge"];
            column += properties["tv:gridBefore"].number(Element::kValue, 0, kMostColumns).value_or(0);
            // A cell lies between m_edges[column] and m_edges[end]. After a tv:gridBefore of 1, a
            // span of 2 gives 1 and 3, and the next cell starts at 3.
            const size_t end =
                column + properties["tv:gridSpan"].number(Element::kValue, 1, kMostColumns).value_or(1);
            extendGrid(end,
                       properties["tv:tcW"].number("tv:w", 1, kLongestLength).value_or(kNominalRowHeight));

            const auto above = merge && merge.text() != "restart" ? m_merging.find(column) : m_merging.end();
            CTableCell* made = nullptr;
            // The right edges must match too. A continuing cell with another width, or with no
            // merged cell in the row just above, becomes a cell of its own.
            if (above != m_merging.end() && above->second->getRight() == m_edges[end]) {
                extendDown(*(made = above->second), cell, height);
            } else {
                made = cells->appendCell(readCell(row, cell, column, end));
            }
            // Recorded for continuing cells as well, so that a merge can run on through further
            // rows.
            if (merge) merging[column] = made;
            column = end;
        }
        m_merging = std::move(merging);
        // A row whose cells all continue others adds no CTableRow, but its height already counts
        // in m_bottom and so in the extended cells.
        if (cells->isEmpty()) return;
        // Counts only header rows that follow each other from the top: header, header, plain,
        // header gives 2.
        if (row.properties["tv:tblHeader"] && m_table.m_nHeaderRows == m_table.getRowCount())
            ++m_table.m_nHeaderRows;
        m_table.append(std::move(cells));
    }

    void extendGrid(size_t edge, int32_t width) {
        if (edge > kMostColumns) throw DamagedData("a table with too many columns");
        // Columns that are skipped get a width of 1 and the last one gets the cell's width. With
        // edges 0 and 100, a call for edge 3 and width 200 adds 101 and 301.
        while (m_edges.size() <= edge)
            m_edges.push_back(Advanced(m_edges.back(), m_edges.size() == edge ? width : 1));
    }

    void extendDown(CTableCell& cell, Element covered, int32_t height) {
        cell.setBottom(m_bottom);
        // Without records the row heights add up over a merge, so 300 and 400 give 700.
        if (!m_hasRecords) cell.m_nMinHeight = Advanced(cell.m_nMinHeight, std::max(height, 0));
        if (!covered["tv:l"]) return;
        const std::unique_ptr<CLineList> text = Story::readText(m_reader, m_context, covered);
        // An empty text still has one line with one character; appending it would add a blank line
        // to the merged cell.
        const bool isEmpty = text->getCount() == 1 && text->getFirst()->getCharCount() == 1;
        if (!isEmpty) cell.getFrame()->getLineList()->appendAll(*text);
    }

    std::unique_ptr<CTableCell> readCell(const Row& row, Element element, size_t column, size_t end) {
        const Element properties = element["tv:tcPr"], record = properties[kFrameRecord];
        auto cell =
            std::make_unique<CTableCell>(ReadFrameRecord(m_reader, m_context, record, FrameType::cell));
        CFrame& frame = *cell->getFrame();
        // Set for cells with a record as well, since the grid and the rows decide the position.
        frame.m_rcFrame = {m_edges[column], row.top, m_edges[end], m_bottom};
        frame.setLineList(Story::readText(m_reader, m_context, element));
        if (record) {
            ReadNamedValues(record, frame);
            ReadFields(record, static_cast<CellProperties&>(*cell));
        } else {
            readCellProperties(row, properties, *cell);
            // The grid may reach further than this row, so the right side is an outer one only if
            // the cell ends at the last edge.
            readCellBorders(row, properties["tv:tcBorders"], column == 0, end + 1 == m_edges.size(), *cell);
        }
        return cell;
    }

    void readCellProperties(const Row& row, Element properties, CTableCell& cell) const {
        const Element height = row.properties["tv:trHeight"];
        if (height.text("tv:hRule") != "auto") cell.m_nMinHeight = std::max(height.length().value_or(0), 0);
        cell.m_bExactHeight = height.text("tv:hRule") == "exact";
        cell.m_bKeepWhole = bool(row.properties["tv:cantSplit"]);

        CFrame& frame = *cell.getFrame();
        // Defaults come first, then the table's margins, then the cell's; each step replaces only
        // the sides it gives.
        frame.m_rcTextInset = kCellMargins;
        ReadMargins(m_properties["tv:tblCellMar"], frame.m_rcTextInset);
        ReadMargins(properties["tv:tcMar"], frame.m_rcTextInset);
        SetIfGiven(frame.m_nTextAnchor, properties["tv:vAlign"].choice(kVerticalAlignments));
        SetIfGiven(frame.m_nTextDirection, properties["tv:textDirection"].choice(kTextDirections));
        // Relies on the numeric order of the directions: those from kVerticalEastAsian on count as
        // vertical.
        frame.m_bVerticalText = frame.m_nTextDirection >= kVerticalEastAsian;
        ReadCellShading(properties["tv:shd"], frame);
    }

    // The cell's own, else the row's, else the table's.
    void readCellBorders(const Row& row, Element own, bool isFirst, bool isLast, CTableCell& cell) const {
        const auto side = [&](std::string_view name, bool isOuter, std::string_view inner) {
            // An inner side takes the inside border of the row or table. In a row of two cells,
            // the right side of the first tries its own tv:right, then tv:insideV of the row, then
            // that of the table.
            const std::string_view shared = isOuter ? name : inner;
            for (Element border :
                 {own[name], row.element["tv:tblBorders"][shared], m_properties["tv:tblBorders"][shared]})
                if (border) return ReadBorder(border);
            return kDefaultBorder;
        };
        // m_table stays empty until the first row is appended, which happens after its cells are
        // read; this marks them as the top ones.
        cell.m_Borders = {
            side("tv:left", isFirst, "tv:insideV"), side("tv:top", m_table.isEmpty(), "tv:insideH"),
            side("tv:right", isLast, "tv:insideV"), side("tv:bottom", row.isLast, "tv:insideH")};
        if (const Element line = own["tv:tr2bl"]) cell.m_Diagonals.up = ReadBorder(line);
        if (const Element line = own["tv:tl2br"]) cell.m_Diagonals.down = ReadBorder(line);
    }

    TvkDocumentReader& m_reader;
    StoryContext m_context;
    Element m_properties;
    bool m_hasRecords;
    CTable& m_table;
    // m_edges[i] is the left edge of column i, so there is one more entry than columns. Entries
    // are added but not changed, which keeps the edges of earlier cells valid.
    std::vector<int32_t> m_edges;
    int32_t m_bottom;
    std::map<size_t, CTableCell*>
        m_merging;  // vertically merged cells that the next row may continue, by their first column
};

}  // namespace

std::unique_ptr<CFrame> ReadTable(TvkDocumentReader& reader, const StoryContext& context, Element element) {
    const Element record = element[kFrameRecord], properties = element["tv:tblPr"];
    std::unique_ptr<CFrame> frame = ReadFrameRecord(reader, context, record, FrameType::table);
    CTable& table = *frame->getTable();
    table.m_nId = reader.document.newTableId();
    TableReader(reader, context, element, table);
    if (table.isEmpty()) return nullptr;

    if (record) {
        ReadIdentity(reader, record, *frame);
        // The assignment resets the table properties except the id, so nothing set in them earlier
        // lasts beside the record's values.
        ReadFields(record, static_cast<TableProperties&>(table) = {.m_nId = table.m_nId});
    } else {
        ReadPosition(properties["tv:tblpPr"], *frame);
        table.m_bRightToLeft = bool(properties["tv:bidiVisual"]);
    }
    // The cells were laid out from left to right, and the frame is fitted to them before
    // mirrorCells runs.
    table.fitFrameToCells();
    table.mirrorCells();
    return frame;
}

}  // namespace kx::note
