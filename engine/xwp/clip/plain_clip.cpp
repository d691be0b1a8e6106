/*
 * Writes document content as plain text in one pass, with tabs between table cells and line breaks
 * between rows. For a sheet, each cell becomes one field, placed by where it begins; otherwise one
 * tab parts the cells of a row and spaces part their paragraphs. Runs of characters and frames
 * call each other down through tables, and a flag tells them that they are already in a cell,
 * where a further table is reduced to its text. Everything is appended to one string, which the
 * entry points hand out.
 */
#include "engine/xwp/clip/plain_clip.h"

#include <algorithm>
#include <vector>

#include "engine/common/text/tabbed_text.h"
#include "engine/xwp/compose/plain_characters.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

namespace {

// Where a cell begins, counted from the table's first edge.
int32_t StartOf(const CTable& table, const CTableCell& cell) {
    // The call takes both edges, but only the left one is used afterwards.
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
    // The distance is measured from the last column kept, not from the previous edge: 0, 100 and
    // 200 give columns at 0 and 200. So a chain of small steps does not run together into one
    // column.
    std::vector<int32_t> columns;
    for (const int32_t start : starts)
        if (columns.empty() || WrapSub(start, columns.back()) > kSameEdge) columns.push_back(start);
    return columns;
}

// A number between empty paragraphs is a number in the workbook, too.
std::u16string_view WithoutEmptyEnds(std::u16string_view text) {
    // Only whole empty lines at the ends go: "\n 5 \n" becomes " 5 " with both spaces. Empty lines
    // between others stay. The result is a view into the text passed in and must not outlive it.
    constexpr std::u16string_view kEmpty = u" \n";
    const size_t first = text.find_first_not_of(kEmpty);
    if (first == text.npos) return {};
    text = text.substr(0, text.find(u'\n', text.find_last_not_of(kEmpty)));
    const size_t before = text.rfind(u'\n', first);
    return before == text.npos ? text : text.substr(before + 1);
}

class PlainClip {
public:
    PlainClip(const CWpDocument& document, ClipTabs tabs) : m_document(document), m_tabs(tabs) {}

    void add(const CTextCharArray& cells, bool inCell = false) {
        PlainCharacters characters(m_document);
        for (const CTextChar& cell : cells) {
            if (IsDeleted(m_document, cell)) continue;
            const CFrame* frame = cell.getAnchoredFrame(&m_document);
            if (frame && frame->getTable() && inCell) {
                // Tabs and row breaks of an inner table would be taken for those of the outer one,
                // so only the text of its cells is added.
                for (const CFrame* held : frame->getTable()->getCellFrames()) add(*held, true);
            } else if (frame && frame->getTable()) {
                add(*frame);
            } else if (IsLineEndChar(cell)) {
                // A paragraph that ends inside a cell must not look like the end of a row.
                text += !inCell ? u"\r\n" : isForSheet() ? u"\n" : u" ";
            } else if (cell.code == u'\t' && inCell && isForSheet()) {
                text += u' ';  // behind the label of an item
            } else if ((frame && frame->isInline()) || cell.getKind() == CharKind::note) {
                // An inline frame or a note leaves one space, so that the words beside it do not
                // run together.
                text += u' ';
            } else {
                text += characters.read(nullptr, cell);
            }
        }
    }
    void add(const CFrame& frame, bool inCell = false) {
        if (const CTable* table = frame.getTable(); table && !inCell) addTable(*table);
        for (const CLine* line = frame.getFirstLine(); line; line = line->getNextInList())
            add(line->m_Chars, inCell);
    }

    std::u16string text;

private:
    bool isForSheet() const { return m_tabs == ClipTabs::ofColumns; }
    void addTable(const CTable& table) {
        // Without columns the search below gives -1, so the first cell of a row gets no tab and
        // each later one gets a single tab.
        const std::vector<int32_t> columns = isForSheet() ? ColumnStarts(table) : std::vector<int32_t>();
        for (const CTableRow& row : table) {
            if (&row != table.getFirst()) text += u"\r\n";
            ptrdiff_t written = 0;
            for (const CTableCell& cell : row) {
                // With columns at 0, 1000 and 2000, cells at 0 and 2000 get no tab and then two,
                // which leaves the middle field empty.
                const ptrdiff_t column =
                    std::ranges::upper_bound(columns, StartOf(table, cell)) - columns.begin() - 1;
                // Two cells of a row may fall into the same column. The second still gets a tab,
                // or both would become one field, and the count cannot turn negative when the tabs
                // written are ahead of the column.
                const ptrdiff_t least = &cell == row.getFirst() ? 0 : 1;
                const ptrdiff_t tabs = std::max(column - written, least);
                text.append(static_cast<size_t>(tabs), u'\t');
                written += tabs;
                const size_t start = text.size();
                add(*cell.getFrame(), true);
                // The field is made from a copy of what this cell added. The copy lives until the
                // statement ends, so the view into it holds while the text is replaced.
                if (isForSheet())
                    text.replace(start, text.npos, AsField(WithoutEmptyEnds(text.substr(start))));
                else if (text.ends_with(u' '))
                    text.pop_back();  // paragraphs are separated, not ended, by it
            }
        }
    }

    const CWpDocument& m_document;
    const ClipTabs m_tabs;
};

}  // namespace

std::u16string toPlainClip(const CWpDocument& document, const CTextCharArray& cells, ClipTabs tabs) {
    PlainClip clip(document, tabs);
    clip.add(cells);
    // A member of a local object is not moved by a plain return, so without this the text would be
    // copied.
    return std::move(clip.text);
}

std::u16string toPlainClip(const CWpDocument& document, const CFrame& frame, ClipTabs tabs) {
    PlainClip clip(document, tabs);
    clip.add(frame);
    return std::move(clip.text);
}

}  // namespace kx
