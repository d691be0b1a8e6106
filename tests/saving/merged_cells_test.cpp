// Rows and columns come and go at every place of tables with merged cells, and nothing else changes. KX_FILES
// names other documents, or a folder of them, and KX_CELLS the most places that are tried in a table.
#include <gtest/gtest.h>

#include <fstream>
#include <functional>
#include <iostream>
#include <map>

#include "engine/common/text/utf8.h"
#include "engine/xwp/cells/cell_texts.h"
#include "engine/xwp/cells/copied_cells.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "tests/saving/random_runs.h"
#include "tests/saving/save_loss.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// Five rows of four columns, with merges that overlap in part. North covers rows 2 to 4 and d3
// rows 4 to 5, so row 4 cuts through both, and c2 hides the edge between columns 3 and 4. That
// makes twelve cells, which the default KX_CELLS of 12 tries one by one.
constexpr const char* kTable =
    "<table border=1><tr><td colspan=4>title<tr><td rowspan=3>north<td>b1<td>c1<td>d1<tr><td>b2<td "
    "colspan=2>c2<tr><td>b3<td>c3<td rowspan=2>d3<tr><td>south<td colspan=2>b4</table>";

struct Seen {
    VxRect rect;
    std::string text;
};
using Picture = std::map<int32_t, Seen>;  // by the ids of the cells
using Choice = std::function<bool(const Seen&)>;

// An anchor counts as '@', so losing an anchored object shows up as a change of text. List labels
// and other special characters are left out of the comparison.
std::string TextIn(CWpDocument& document, int32_t cell) {
    std::u16string text;
    for (const CTextChar& each : copyCells(TextOf(document, cell)).cells)
        if (each.getKind() == CharKind::anchor)
            text += u'@';
        else if (IsPlainTextCharacter(each) && !IsListLabelChar(each))
            text += static_cast<char16_t>(each.code);
    return Utf16ToUtf8(text);
}

// Gap cells are skipped, so they may come and go without failing a comparison.
Picture PictureOf(CWpDocument& document, int32_t table) {
    Picture picture;
    const TableGrid grid(*document.findFrameById(table)->getTable());
    for (const auto& [cell, rect] : grid.getCells())
        if (const int32_t id = cell->getFrame()->getId(); !isGap(*cell))
            picture[id] = {rect, TextIn(document, id)};
    return picture;
}

// A table with a previous part is passed over, as are tables in headers, so a table split into
// parts is listed once, by its first part.
std::vector<int32_t> TablesWithMergedCells(const CWpDocument& document) {
    std::vector<int32_t> tables;
    for (const CFrame& frame : document.m_Frames) {
        CTable* table = frame.getTable();
        if (!table || GetPrevTablePart(*table) || isInHeader(frame)) continue;
        const TableGrid grid(*table);
        const CellBlock all(grid, grid.getBounds());
        // The comparison is strict, because a cell's own borders are edges too. A cell from 0 to
        // 200 is crossed by an edge at 100 but not by those at 0 and 200.
        const auto crosses = [](const std::vector<int32_t>& edges, int32_t start, int32_t end) {
            return std::ranges::any_of(edges, [=](int32_t edge) { return edge > start && edge < end; });
        };
        if (std::ranges::any_of(grid.getCells(), [&](const GridCell& at) {
                return crosses(all.getColumnEdges(), at.rect.left, at.rect.right) ||
                       crosses(all.getRowEdges(), at.rect.top, at.rect.bottom);
            }))
            tables.push_back(frame.getId());
    }
    return tables;
}

// Runs each command on one table and takes it back at once, so that all of them start from the
// same state. Cells are kept as ids and looked up again for each selection, which relies on undo
// bringing back the same ids.
class TableEditor {
public:
    TableEditor(CWpDocument& document, int32_t table) : m_document(document), m_table(table) {}

    // With what is selected between two cells.
    void editAt(int32_t cell, int32_t focus) {
        using Shape = CTableSelection::Shape;
        m_cell = cell;
        m_focus = focus;
        m_before = PictureOf(m_document, m_table);
        // The rectangle spanned by both cells decides which rows or columns a command is meant to
        // reach.
        VxRect own = m_before.at(cell).rect;
        own.unite(m_before.at(focus).rect);
        const Choice none = [](const Seen&) { return false; };
        const auto copyAndPaste = [&] { return copySelection(m_document) && PasteClipboard(m_document); };
        // Inserting works from the caret alone, so the focus cell plays no part here. New cells
        // have ids that are not in m_before, and expect doesn't look at them.
        for (const InsertSide side :
             {InsertSide::left, InsertSide::right, InsertSide::above, InsertSide::below}) {
            placeCaretAtCellStart(m_document, cell);
            expect("insert", none, none, [&] { return insertRowsOrColumns(m_document, side); });
        }
        select(Shape::block);
        expect("paste over itself", none, none, copyAndPaste);
        for (const bool isRows : {true, false}) {
            SCOPED_TRACE(isRows ? "rows" : "columns");
            const Shape shape = isRows ? Shape::rows : Shape::columns;
            // A cell is meant only if it lies wholly within the selected rows or columns. With b2
            // selected by rows, b2 and c2 go, but north reaches beyond that row on both sides and
            // must stay with its text.
            const Choice isMeant = [&](const Seen& at) {
                return isRows ? at.rect.top >= own.top && at.rect.bottom <= own.bottom
                              : at.rect.left >= own.left && at.rect.right <= own.right;
            };
            // With title selected, the columns take in every cell, so deleting them would leave
            // nothing to compare. The other commands for that direction are skipped as well.
            if (std::ranges::all_of(m_before, [&](const auto& each) { return isMeant(each.second); }))
                continue;
            select(shape);
            expect("delete", isMeant, none,
                   [&] { return deleteRowsOrColumns(m_document, isRows ? Band::rows : Band::columns); });
            select(shape);
            expect("empty", none, isMeant, [&] { return clearCellTexts(m_document); });
            select(shape);
            // Cutting rows removes their cells, while cutting columns keeps the cells and only
            // empties them.
            expect("cut", isRows ? isMeant : none, isRows ? none : isMeant,
                   [&] { return copySelection(m_document) && deleteCutCells(m_document); });
            select(shape);
            expect("paste over itself", none, none, copyAndPaste);
            select(shape);
            expect("paste beside itself", none, none, [&] {
                // The copy has to come first, since placing the caret gives up the selection.
                const bool isCopied = copySelection(m_document);
                placeCaretAtCellStart(m_document, cell);
                return isCopied && PasteClipboard(m_document);
            });
        }
    }

    int32_t edits() const { return m_edits; }

private:
    void select(CTableSelection::Shape shape) {
        m_document.m_TableSelection->select(CellOf(m_document, m_cell), CellOf(m_document, m_focus), shape);
    }

    // The choices are asked about cells as they stood before the command, because positions shift
    // once rows or columns go. It has to return void for ASSERT_TRUE to compile.
    void expect(const char* what, const Choice& goes, const Choice& isEmptied,
                const std::function<bool()>& command) {
        SCOPED_TRACE(testing::Message() << what << " at '" << m_before.at(m_cell).text << "' to '"
                                        << m_before.at(m_focus).text << "'");
        ++m_edits;
        ASSERT_TRUE(command());
        const Picture after = PictureOf(m_document, m_table);
        for (const auto& [id, seen] : m_before) {
            const auto now = after.find(id);
            // This checks both ways: a meant cell that stays fails just like another cell that
            // vanishes.
            EXPECT_EQ(now == after.end(), goes(seen)) << seen.text;
            if (now != after.end()) {
                EXPECT_EQ(now->second.text, isEmptied(seen) ? "" : seen.text);
            }
        }
        // Comparing by id says nothing about layout, so the cells left must also still fill the
        // table's bounds.
        const TableGrid grid(*m_document.findFrameById(m_table)->getTable());
        EXPECT_TRUE(CellBlock(grid, grid.getBounds()).isRectangular()) << "there is a hole";

        // A single undo has to take back the whole command, cut and paste included. The ids, texts
        // and number of cells must match again; rectangles are not compared.
        undo(m_document);
        const Picture undone = PictureOf(m_document, m_table);
        EXPECT_TRUE(std::ranges::equal(undone, m_before, [](const auto& one, const auto& other) {
            return one.first == other.first && one.second.text == other.second.text;
        }));
    }

    CWpDocument& m_document;
    const int32_t m_table;
    int32_t m_cell = 0, m_focus = 0;
    Picture m_before;
    // Counts commands tried, failed ones too: up to 15 for each editAt, or 10 when one direction
    // is skipped.
    int32_t m_edits = 0;
};

TEST(MergedCells, CommandsChangeOnlyTheRowsAndColumnsThatAreMeant) {
    const Defects defects;
    const TestFolder folder;
    // The stream is a temporary, so the file is written and closed by the end of this statement,
    // before it is opened for editing.
    std::ofstream(folder / "table.html") << kTable;
    const auto most = static_cast<size_t>(Option("KX_CELLS", 12));
    for (const std::filesystem::path& file : FilesToEdit({folder / "table.html"})) {
        std::unique_ptr<CWpDocument> document;
        try {
            document = OpenForEditing(file.string());
        } catch (const EngineError& error) {
            // A document that can't be opened is reported and passed over, so one such file in a
            // folder doesn't fail the test.
            std::cout << file.filename() << ": " << error.what() << std::endl;
            continue;
        }
        if (!IsEditable(*document)) continue;
        for (const int32_t table : TablesWithMergedCells(*document)) {
            SCOPED_TRACE(testing::Message() << file.filename() << ", table " << table);
            std::vector<int32_t> cells;
            for (const auto& [id, seen] : PictureOf(*document, table)) cells.push_back(id);
            TableEditor editor(*document, table);
            // The step spreads the tries over a large table: 48 cells with a limit of 12 give
            // every fourth cell, and a small table gets a step of at least 1. Each place is tried
            // alone and then together with the next cell by id, which for the last cell is itself
            // again.
            for (size_t at = 0; at < cells.size(); at += std::max<size_t>(cells.size() / most, 1))
                for (const size_t focus : {at, std::min(at + 1, cells.size() - 1)})
                    editor.editAt(cells[at], cells[focus]);
            if (getenv("KX_FILES"))
                std::cout << file.filename() << ": " << editor.edits() << " edits" << std::endl;
        }
    }
}

}  // namespace
}  // namespace kx
