/*
 * Keeps a copy of the selected cells or objects and writes it back on paste. Copy and cut both go
 * through take, which fills the cell block, a private sheet with clones of the objects, and the
 * text for the app. Objects on that sheet are placed relative to the corner of what was copied, so
 * a paste just adds the corner of its target. Cut cells are also held in m_cut, and the first full
 * paste moves them instead of copying.
 */
#include "engine/sheet/edit/clipboard.h"

#include "engine/common/text/utf8.h"
#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/new_lines.h"
#include "engine/sheet/edit/object_edits.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/text/reference_text.h"
#include "engine/sheet/view/sheet_painter.h"

namespace kx::sheet {

namespace {

// So that a pasted object does not hide its original.
constexpr int32_t kPasteOffset = 180;  // twips

xlsCellRange SelectedCells(const xlsSheet& sheet) {
    return shownRangeOf(sheet, sheet.window.selection().activeRange());
}

// Our rows are longer than those of files, which would lose what is repeated behind their last column.
int32_t LastColumnOfCopies(const xlsWorkbook& workbook, const xlsCellRange& selected, int32_t eachWidth) {
    const int32_t columns = columnsOfFile(workbook);
    if (!selected.spansAllColumns() || eachWidth >= columns) return selected.lastCol;
    // With 256 columns and a copy 3 wide, 256 % 3 is 1, so the last index is 254 and 85 whole
    // copies fit.
    return columns - columns % eachWidth - 1;
}

bool canCopyCells(const xlsSelection& selection) {
    return !selection.shapes().empty() || selection.ranges().size() == 1;
}

// Other programs change the line ends of what passes through them.
std::string WithPlainLineEnds(std::string_view text) {
    // For a text of nothing but line ends the search gives npos, and npos + 1 is 0, so the result
    // is empty.
    std::string plain(text.substr(0, text.find_last_not_of("\r\n") + 1));
    std::erase(plain, '\r');
    return plain;
}

// The top left corner of the box around all of them, in twips.
VxPoint selectedShapesOrigin(const xlsSelection& selection) {
    VxPoint origin(INT32_MAX, INT32_MAX);
    for (const xlsShapeBase* object : selection.shapes()) {
        const SheetRect box = anchorToTwips(object->sheet(), object->anchor);
        origin = {std::min(origin.x, box.x), std::min(origin.y, box.y)};
    }
    return origin;
}

VxPoint CornerOf(const xlsSheet& sheet, CellPosition cell) {
    ShapeAnchor anchor;
    anchor.setCorners({xlsCellRange(cell)});
    const SheetRect box = anchorToTwips(sheet, anchor);
    return {box.x, box.y};
}

// It keeps its size, whatever the rows and columns of the target are.
std::unique_ptr<xlsShapeBase> cloneShape(const xlsShapeBase& shape, xlsSheet& target, VxPoint offset) {
    xlsEditContext context(shape.sheet(), target);
    std::unique_ptr<xlsShapeBase> clone = shape.clone(context);
    SheetRect box = anchorToTwips(shape.sheet(), shape.anchor);
    box.offset(offset.x, offset.y);
    static_cast<xlsClientAnchor&>(clone->anchor) = twipsToAnchor(target, box);
    // The ids belong to the original, and both can be on the same sheet.
    clone->objectId = clone->groupId = 0;
    return clone;
}

}  // namespace

void SheetClipboard::releaseClipboardState() { *this = {}; }

// m_source and m_cut stay null, which is what makes isConverted true for anything held, and
// holdsCutCells false.
SheetClipboard SheetClipboard::convertedFor(xlsSheet& target, const xlsSheet& home) const {
    SheetClipboard converted;
    converted.m_lastCopiedText = m_lastCopiedText;
    converted.m_hiddenRows = m_hiddenRows;
    converted.m_hiddenColumns = m_hiddenColumns;
    if (m_cells) converted.m_cells = m_cells->convertedFor(target, home);
    if (!m_objects) return converted;
    converted.m_objects = std::make_unique<xlsSheet>(target.workbook());
    for (const auto& object : xlsDrawingList::objectsOf(*m_objects)) {
        xlsDrawingList::of(*converted.m_objects).append(cloneShape(*object, *converted.m_objects, {}));
    }
    return converted;
}

void SheetClipboard::forEachObject(const std::function<void(const xlsShapeBase&)>& visit) const {
    if (!m_objects) return;
    for (const auto& object : xlsDrawingList::objectsOf(*m_objects)) visit(*object);
}

// An empty text matches whatever is held. Otherwise "a\nb" and "a\r\nb\r\n" count as the same
// text.
bool SheetClipboard::isOwn(std::string_view text) const {
    return !isEmpty() && (text.empty() || WithPlainLineEnds(text) == WithPlainLineEnds(m_lastCopiedText));
}

bool SheetClipboard::copy(xlsSheet& sheet) { return take(sheet, Rows::seen); }

bool SheetClipboard::take(xlsSheet& sheet, Rows rows) {
    const xlsSelection& selection = sheet.window.selection();
    if (!canCopyCells(selection)) return false;
    // After the check, so that a refused selection leaves the earlier copy in place.
    releaseClipboardState();
    m_source = &sheet;
    sheet.workbook().recalculateIfAutomatic();
    if (!selection.shapes().empty()) {
        // Collected in the order of the sheet's drawing list, not of the selection, so that the
        // clones keep the order of the originals.
        std::vector<xlsShapeBase*> selected;
        for (const auto& object : xlsDrawingList::objectsOf(sheet))
            if (selection.containsShape(*object)) selected.push_back(object.get());
        copyShapesToSheet(selected, selectedShapesOrigin(selection));
        const xlsShapeBase& first = *selection.shapes().front();
        m_lastCopiedText =
            first.name.isEmpty() ? "Shape " + std::to_string(first.objectId) : Utf16ToUtf8(first.name);
        return true;
    }
    const xlsCellRange range = SelectedCells(sheet);
    if (const std::vector<xlsShapeBase*> objects = ObjectsOn(sheet, range); !objects.empty())
        copyShapesToSheet(objects, CornerOf(sheet, range.topLeft()));
    m_cells = rows == Rows::seen ? CellBlock::ofSeenRows(sheet, range) : CellBlock(sheet, range);
    m_lastCopiedText.clear();
    const bool quotes = !isOneCell(sheet, range);
    // Counts through the parts, not the sheet's rows: if the filter shows rows 3 to 4 and 7 to 8,
    // a hidden row 7 is noted as 2. The numbers have to rise, as wasRowHidden does a binary search
    // in them.
    for (int32_t copied = 0; const xlsCellRange& part :
                             rows == Rows::seen ? rowsShownByFilter(sheet, range) : std::vector{range}) {
        m_lastCopiedText += Utf16ToUtf8(getRangeText(sheet, part, {.quotes = quotes}));
        for (int32_t row = part.firstRow; row <= part.lastRow; ++row, ++copied)
            if (sheet.isRowHidden(row)) m_hiddenRows.push_back(copied);
    }
    for (int32_t column = range.firstCol; column <= range.lastCol; ++column)
        if (sheet.isColumnHidden(column)) m_hiddenColumns.push_back(column - range.firstCol);
    std::erase(m_lastCopiedText, '\0');
    return true;
}

// Needs at least one object. A shape at 1500, 900 with the origin at 1200, 600 is kept at 300,
// 300.
void SheetClipboard::copyShapesToSheet(std::span<xlsShapeBase* const> objects, VxPoint origin) {
    m_objects = std::make_unique<xlsSheet>(objects.front()->sheet().workbook());
    for (const xlsShapeBase* object : objects)
        xlsDrawingList::of(*m_objects).append(cloneShape(*object, *m_objects, {-origin.x, -origin.y}));
}

// Tests the cells before take, so that a refused cut keeps what was held. Rows::all is needed
// because the rows that a filter hides are cut too. The loop over the selected shapes ends because
// removeObject also takes them out of the selection.
bool SheetClipboard::cut(xlsSheet& sheet, xlsSSUndoableEdit& edit) {
    const xlsSelection& selection = sheet.window.selection();
    const bool cutsCells = selection.shapes().empty();
    if ((cutsCells && checkRange(sheet, SelectedCells(sheet)) != RangeVerdict::allowed) ||
        !take(sheet, Rows::all))
        return false;
    while (!selection.shapes().empty()) removeObject(*selection.shapes().front(), edit);
    // Objects alone need no m_cut: they are gone from the sheet, and a paste inserts clones of
    // those that take has kept.
    if (!cutsCells) return true;
    std::vector<HeldObject> objects;
    // Asked for in the same way as in take, as placeObjects pairs the clones and the objects put
    // back by index.
    for (xlsShapeBase* object : ObjectsOn(sheet, m_cells->range()))
        objects.push_back(removeObject(*object, edit, ObjectRole::companion));
    cutBlock(sheet, m_cells->range(), edit);
    m_cut = std::make_unique<CutCells>(sheet, m_cells->range(), std::move(objects), edit);
    return true;
}

bool SheetClipboard::paste(xlsSheet& sheet, CopyMode mode, xlsSSUndoableEdit& edit) const {
    return hasObjects() ? pasteShapes(sheet, edit) : m_cells && pasteCells(sheet, mode, edit);
}

bool SheetClipboard::pasteCells(xlsSheet& sheet, CopyMode mode, xlsSSUndoableEdit& edit) const {
    xlsSelection& selection = sheet.window.selection();
    if (selection.ranges().size() != 1 || !selection.shapes().empty() ||
        sheet.sheetKind == SheetKind::chartSheet)
        return false;
    const xlsCellRange selected = SelectedCells(sheet), source = m_cells->range();
    const xlsCellRange* merged = sheet.findMergedRange(selected.firstRow, selected.firstCol);
    const bool isOneBlock = merged && *merged == selected;
    // Pasting in another mode, such as contents, copies the cut cells and leaves the move for a
    // later paste.
    const std::optional<CutFrom> cutFrom =
        mode == CopyMode::everything && holdsCutCells() ? std::optional(m_cut->from()) : std::nullopt;

    xlsCellRange target = m_cells->placedAt(selected.topLeft());
    std::vector<xlsCellRange> parts{target};
    // Cut cells, and a merged block that is the whole selection, take one copy. Otherwise the copy
    // is repeated where its size divides the selection: 2 columns fill 6, but in 5 they stay 2.
    if (!cutFrom && !isOneBlock && !target.isInvalid()) {
        if (selected.getColCount() % source.getColCount() == 0)
            target.lastCol = LastColumnOfCopies(sheet.workbook(), selected, source.getColCount());
        parts = rowsShownByFilter(sheet, {target.topLeft(), {selected.lastRow, target.lastCol}});
        // Rows are counted without the filtered ones. Two copied rows fill six shown rows three
        // times; with five shown rows a remainder is left, and the target goes back to the size of
        // one copy.
        if (countRows(parts) % source.getRowCount() != 0) {
            // Whole columns end with their last cell if rows between are left out.
            if (target.spansAllRows() && !rowsHiddenByFilter(sheet, target).empty())
                target.lastRow = std::max(m_cells->lastUsedRow(), sheet.cells.getLastUsedRow());
            parts = rowsShownFrom(sheet, target);
        }
        target = parts.front().united(parts.back());
    }
    // The last point at which the paste can be refused: nothing on the sheet has been changed yet.
    if (cutFrom ? !m_cells->fitsWhole(*cutFrom, sheet, target) : !m_cells->fits(sheet, target)) return false;
    // A single cell pasted into a merged block leaves the block merged.
    if (isOneBlock && source.isSingleCell() && !cutFrom) mode = CopyMode::contents;
    // Has to see the sheet before the paste writes to it; join comes when the cells are there.
    const NewLines lines(sheet, target);
    std::vector<xlsShapeBase*> objects;
    if (cutFrom) {
        // On another sheet nothing is put back, and placeObjects inserts clones instead.
        if (&cutFrom->sheet == &sheet) objects = m_cut->putBackObjects(edit);
        m_cells->moveTo(*cutFrom, sheet, target.topLeft(), edit);
        m_cut->notePasted(edit);
    } else {
        m_cells->pasteInto(sheet, parts, mode, edit);
    }
    lines.join(sheet, edit);
    // A copy pasted onto itself would otherwise double its objects.
    if (mode == CopyMode::everything && m_objects && (cutFrom || !hasCopiedObjects(sheet, target.topLeft())))
        placeObjects(sheet, target.topLeft(), objects, edit);
    selection.select(target.topLeft(), target.bottomRight(), target.topLeft());
    return true;
}

bool SheetClipboard::hasCopiedObjects(const xlsSheet& sheet, CellPosition first) const {
    return m_source == &sheet && first == m_cells->range().topLeft() &&
           ObjectsOn(sheet, m_cells->range()).size() >= xlsDrawingList::objectsOf(*m_objects).size();
}

// With three kept objects and two put back, the first two get a new anchor and the third is
// inserted. The clone is made in both cases, as it works out the anchor for this sheet.
void SheetClipboard::placeObjects(xlsSheet& sheet, CellPosition first, std::span<xlsShapeBase* const> back,
                                  xlsSSUndoableEdit& edit) const {
    const VxPoint corner = CornerOf(sheet, first);
    for (size_t index = 0; const auto& object : xlsDrawingList::objectsOf(*m_objects)) {
        std::unique_ptr<xlsShapeBase> placed = cloneShape(*object, sheet, corner);
        if (index >= back.size()) {
            insertObject(std::move(placed), edit, ObjectRole::companion);
            continue;
        }
        // Before the anchor changes, so that undo can get the old place.
        edit.shapeWillMove(*back[index]);
        back[index++]->anchor = placed->anchor;
    }
}

// With shapes selected, the paste goes 180 twips right of and below the corner of their box: 1500,
// 900 becomes 1680, 1080. Otherwise it starts at the corner of the active cell.
bool SheetClipboard::pasteShapes(xlsSheet& sheet, xlsSSUndoableEdit& edit) const {
    xlsSelection& selection = sheet.window.selection();
    VxPoint origin = CornerOf(sheet, selection.activeCell());
    if (!selection.shapes().empty()) {
        origin = selectedShapesOrigin(selection);
        origin = {origin.x + kPasteOffset, origin.y + kPasteOffset};
    }
    selection.clearShapes();
    return std::ranges::all_of(xlsDrawingList::objectsOf(*m_objects), [&](const auto& object) {
        return insertObject(cloneShape(*object, sheet, origin), edit) != nullptr;
    });
}

}  // namespace kx::sheet
