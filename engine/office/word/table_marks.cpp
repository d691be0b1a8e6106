/*
 * Places and finds the bookmark characters that mark tables, rows and cells, all within the first
 * line of a cell. A reader asks for that line and inserts marks into it one by one, while a writer
 * passes the cells of a grid and gets the marks back in the order of those cells.
 */
#include "engine/office/word/table_marks.h"

#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table_parts.h"

namespace kx::word {

CLine* FindLineForMarks(CLineList& cell) {
    CLine* line = cell.getFirst();
    return line && !line->m_Holds.table ? line : nullptr;
}

void AddTableMark(CLine& line, const CTextChar& mark) {
    CTextCharArray& cells = line.m_Chars;
    // The loops have no end check, so the line must hold a character that stops them.
    int32_t at = 0;
    while (IsListLabelChar(*cells.getAt(at))) ++at;
    // An end mark goes behind the whole run of bookmarks. Adding start A, end A, start B, end B
    // gives B A A B, so the later pair encloses the earlier one.
    if (mark.getSubKind() & kBookmarkEnd)
        while (cells.getAt(at)->getKind() == CharKind::bookmark) ++at;
    cells.insertAt(at, mark);
}

std::vector<TableMark> FindTableMarks(const FileMarks* marks, std::span<const TableGridCell> cells) {
    // The results point into `marks` and into the characters of the lines, so neither may change
    // while they are in use.
    std::vector<TableMark> found;
    for (const TableGridCell& place : cells) {
        const bool hasText = marks && place.cell && !place.isContinuation;
        const CLine* line = hasText ? getCellFirstLine(*place.cell) : nullptr;
        if (!line) continue;
        for (const CTextChar& cell : line->m_Chars) {
            const FileMark* mark = cell.getKind() == CharKind::bookmark ? marks->find(cell.code) : nullptr;
            if (mark && mark->kind >= FileMark::Kind::rows)
                found.push_back(
                    {cell.code, (cell.getSubKind() & kBookmarkStart) != 0, *mark,
                     std::span<const CTextChar>(&cell + 1, std::to_address(line->m_Chars.end()))});
        }
    }
    return found;
}

}  // namespace kx::word
