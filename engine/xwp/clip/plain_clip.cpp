#include "engine/xwp/clip/plain_clip.h"

#include <algorithm>
#include <vector>

#include "engine/xwp/compose/plain_characters.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

static void AppendPlainText(const CWpDocument& document, const CTextCharArray& cells, std::u16string& text,
                            bool inCell);
static void AppendPlainText(const CWpDocument& document, const CFrame& frame, std::u16string& text,
                            bool inCell);

namespace {

// Where a cell begins, counted from the table's first edge.
int32_t StartOf(const CTable& table, const CTableCell& cell) {
    int32_t left = cell.getLeft(), right = 0;
    table.getMirroredCellX(cell, left, right);
    return WrapSub(left, table.getRect().left);
}

// Where the columns begin. Edges that nearly meet are those of one column.
std::vector<int32_t> ColumnStarts(const CTable& table) {
    constexpr int32_t kSameEdge = 144;  // a tenth of an inch
    std::vector<int32_t> starts;
    for (const CTableCell* cell : table.getCells()) starts.push_back(StartOf(table, *cell));
    std::ranges::sort(starts);
    std::vector<int32_t> columns;
    for (const int32_t start : starts)
        if (columns.empty() || WrapSub(start, columns.back()) > kSameEdge) columns.push_back(start);
    return columns;
}

}  // namespace

// Places that a merged cell covers are empty, so that all others stay in their columns.
static void AppendTable(const CWpDocument& document, const CTable& table, std::u16string& text) {
    const std::vector<int32_t> columns = ColumnStarts(table);
    for (const CTableRow& row : table) {
        if (&row != table.getFirst()) text += u"\r\n";
        ptrdiff_t written = 0;
        for (const CTableCell& cell : row) {
            const ptrdiff_t column =
                std::ranges::upper_bound(columns, StartOf(table, cell)) - columns.begin() - 1;
            const ptrdiff_t least = &cell == row.getFirst() ? 0 : 1;
            const ptrdiff_t tabs = std::max(column - written, least);
            text.append(static_cast<size_t>(tabs), u'\t');
            written += tabs;
            AppendPlainText(document, *cell.getFrame(), text, true);
            // Its paragraphs are separated, not ended, by a blank.
            if (text.ends_with(u' ')) text.pop_back();
        }
    }
}

static void AppendPlainText(const CWpDocument& document, const CFrame& frame, std::u16string& text,
                            bool inCell) {
    if (const CTable* table = frame.getTable(); table && !inCell) AppendTable(document, *table, text);
    for (const CLine* line = frame.getFirstLine(); line; line = line->getNextInList()) {
        AppendPlainText(document, line->m_Chars, text, inCell);
    }
}

static void AppendPlainText(const CWpDocument& document, const CTextCharArray& cells, std::u16string& text,
                            bool inCell) {
    PlainCharacters characters(document);
    for (const CTextChar& cell : cells) {
        if (IsDeleted(cell)) continue;
        const CFrame* frame = cell.getAnchoredFrame(&document);
        if (frame && frame->getTable() && inCell) {
            for (const CFrame* held : frame->getTable()->getCellFrames())
                AppendPlainText(document, *held, text, true);
        } else if (frame && frame->getTable()) {
            AppendPlainText(document, *frame, text, false);
        } else if (IsLineEndChar(cell)) {
            text += inCell ? u" " : u"\r\n";
        } else if (frame || cell.getKind() == CharKind::note) {
            text += u' ';
        } else {
            text += characters.read(nullptr, cell);
        }
    }
}

std::u16string toPlainClip(const CWpDocument& document, const CTextCharArray& cells) {
    std::u16string text;
    AppendPlainText(document, cells, text, false);
    return text;
}

std::u16string toPlainClip(const CWpDocument& document, const CFrame& frame) {
    std::u16string text;
    AppendPlainText(document, frame, text, false);
    return text;
}

}  // namespace kx
