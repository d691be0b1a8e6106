#include "engine/xwp/page/shared_tables.h"

#include <algorithm>
#include <deque>
#include <vector>

#include "engine/xwp/cells/cell_texts.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/edit/page_text.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

namespace {

CTable* TableAt(const CWpDocument& document, const CLine& line) {
    const CFrame* frame = line.getFirstChar()->getAnchoredFrame(&document);
    return frame ? frame->getTable() : nullptr;
}

int32_t PageOf(const CTableCell& piece) { return piece.getTable()->getPage()->m_nPageNumber; }

const CTableCell& LastPieceOf(const CTableCell& cell) {
    const CTableCell* last = &cell;
    while (const CTableCell* next = last->getNextPiece()) last = next;
    return *last;
}

// Of a table, from the top edge of one to the bottom edge of another.
struct Rows {
    int32_t top = 0;
    int32_t bottom = 0;

    bool contain(const VxRect& cell) const { return cell.top >= top && cell.bottom <= bottom; }
};

// What texts have on some pages. It is named by what outlives a layout, since each deletion causes one.
class ContentOfPages {
public:
    ContentOfPages(CWpDocument& document, int32_t first, int32_t last)
        : m_document(document), m_first(first), m_last(last) {}

    // The lines of one text from the first to the last that is there.
    void add(CLine* top, CLine* end) {
        if (!top || !end) return;
        if (isBetweenTableParts({top, 0})) {
            addTable(*TableAt(m_document, *top));
            while (top != end && isBetweenTableParts({top, top->getCharCount()})) top = top->getNextLine();
            if (top == end) return;
            top = top->getNextLine();
        }
        CLocation behind(end, end->getCharCount());
        if (isBetweenTableParts(behind)) {
            while (isBetweenTableParts({end, 0})) end = end->getPrevLine();
            addTable(*TableAt(m_document, *end));
            behind = {end, 0};
        } else if (!end->getNextLine()) {
            --behind.index;  // a text ends with a paragraph
        }
        if (!behind.isSamePosition({top, 0})) m_texts.emplace_back(CLocation(top, 0), behind);
    }

    bool remove() {
        bool isChanged = false;
        layOutTextTogether(m_document, [&] {
            for (const Text& text : m_texts)
                isChanged |= deleteRange(m_document, {text.start, text.end}).isValid();
        });
        for (const auto& [first, last] : m_rows) {
            m_document.m_TableSelection->select(CellOf(m_document, first), CellOf(m_document, last),
                                                CTableSelection::Shape::rows);
            isChanged |= deleteRowsOrColumns(m_document, Band::rows);
            m_document.m_TableSelection->leaveCellSelection();
        }
        return isChanged;
    }

private:
    struct Text {
        Text(const CLocation& from, const CLocation& to) : start(from), end(to) {}
        TrackedPlace start, end;
    };
    struct RowsToDelete {
        int32_t first = 0;  // the id of a cell in the first row, and of one in the last
        int32_t last = 0;
    };

    bool isThere(const CTableCell& piece) const {
        return PageOf(piece) >= m_first && PageOf(piece) <= m_last;
    }

    // Of a table that goes on beyond the pages, whole rows go, and of others the lines that their cells have
    // there. Heading rows stay with those below them, where they are seen, too.
    void addTable(CTable& table) {
        const TableGrid grid(table);
        const std::vector<GridRow> rows = GetGridRows(grid.getCells(), false);
        const bool goesOn = PageOf(*GetLastTablePart(table).getFirstCell()) > m_last;
        const size_t headings = goesOn ? std::clamp<size_t>(table.m_nHeaderRows, 0, rows.size()) : 0;
        Rows whole;
        for (size_t i = headings; i < rows.size(); ++i) {
            const Rows row{rows[i].top, i + 1 < rows.size() ? rows[i + 1].top : grid.getBounds().bottom};
            const bool isWhole = std::ranges::all_of(rows[i].cells, [&](const GridCell& at) {
                return (at.rect.top < row.top || isThere(*at.cell)) &&
                       (at.rect.bottom > row.bottom || isThere(LastPieceOf(*at.cell)));
            });
            if (!isWhole) continue;
            if (whole.bottom == 0) whole.top = row.top;
            whole.bottom = row.bottom;
        }
        if (whole.bottom > 0) addRows(grid, whole);
        for (size_t i = headings; i < rows.size(); ++i) {
            for (const GridCell& at : rows[i].cells) {
                const bool isMerged = i + 1 < rows.size() && at.rect.bottom > rows[i + 1].top;
                if (at.rect.top == rows[i].top && !whole.contain(at.rect)) addCell(*at.cell, isMerged);
            }
        }
    }

    void addRows(const TableGrid& grid, const Rows& rows) {
        RowsToDelete found;
        for (const GridCell& at : grid.getCells()) {
            if (at.rect.top == rows.top && rows.contain(at.rect)) found.first = GetCellId(*at.cell);
            if (at.rect.bottom == rows.bottom && rows.contain(at.rect)) found.last = GetCellId(*at.cell);
        }
        if (found.first != 0 && found.last != 0) m_rows.push_back(found);
    }

    // The text of a merged cell belongs to rows that stay, unless it runs on itself.
    void addCell(const CTableCell& cell, bool isMerged) {
        CLine *top = nullptr, *end = nullptr;
        for (const CTableCell* piece = &cell; piece; piece = piece->getNextPiece()) {
            if (!isThere(*piece) || !piece->getFrame()->getFirstLine()) continue;
            if (!top) top = piece->getFrame()->getFirstLine();
            end = piece->getFrame()->getLastLine();
        }
        const bool isWhole = top && !top->getPrevLine() && !end->getNextLine();
        if (!isMerged || !isWhole) add(top, end);
    }

    CWpDocument& m_document;
    int32_t m_first, m_last;
    std::deque<Text> m_texts;
    std::vector<RowsToDelete> m_rows;
};

}  // namespace

bool deletePagesOfSharedTables(CWpDocument& document, int32_t first, int32_t last) {
    const CPageList& pages = document.getActivePages();
    const UndoGroup step(document);
    ContentOfPages content(document, first, last);
    content.add(pages.getPage(first)->getFirstLine(), BeforeEndnotes(pages.getPage(last)->getLastLine()));
    return content.remove();
}

}  // namespace kx
