/*
 * Finds, steps through and edits the comments of a sheet, held in one vector whose order is also
 * the order of stepping. Lookups by cell search it from the front, and the pointer that `find`
 * gives holds only until a comment is added or removed. Box positions are kept relative to the
 * cell and made absolute again by `boxAnchor`.
 */
#include "engine/sheet/model/comments.h"

namespace kx::sheet {

namespace {

constexpr int32_t kTooltipTextColor = 81;
constexpr int32_t kSwissFamily = 2;
constexpr int32_t kHangulCharset = 129;

CellCommentRun DefaultRun(const RefString& text) {
    return {text, "Times New Roman", 9, kTooltipTextColor, kSwissFamily, kHangulCharset};
}

}  // namespace

void CellCommentRecord::placeBox(xlsClientAnchor anchor) {
    // A box without width is not taken over. `boxFromCell` stays as it was, and while it is unset
    // `boxAnchor` gives the usual box.
    if (anchor.isSingleCell() && anchor.dx1 == anchor.dx2) return;
    anchor.firstRow -= cell.row;
    anchor.lastRow -= cell.row;
    anchor.firstCol -= cell.col;
    anchor.lastCol -= cell.col;
    boxFromCell = anchor;
}

xlsClientAnchor CellCommentRecord::boxAnchor() const {
    constexpr xlsClientAnchor kUsualBox{{-1, 1, 3, 3}, 213, 154, 213, 38};
    xlsClientAnchor anchor = boxFromCell.value_or(kUsualBox);
    // Shifts one axis into 0 to `limit` and keeps its length unless that is over the limit:
    // offsets -1 to 3 from row 0 become 0 to 4.
    const auto moveInto = [](int32_t& first, int32_t& last, int32_t origin, int32_t limit) {
        const int32_t length = std::min(last - first, limit);
        first = std::clamp(first + origin, 0, limit - length);
        last = first + length;
    };
    moveInto(anchor.firstRow, anchor.lastRow, cell.row, kLastRow);
    // The box of a cell in the first 256 columns stays within them; for cells further right it may
    // reach to kLastColumn.
    moveInto(anchor.firstCol, anchor.lastCol, cell.col, cell.col <= UINT8_MAX ? UINT8_MAX : kLastColumn);
    return anchor;
}

RefString CellCommentRecord::text() const {
    RefString whole;
    for (const CellCommentRun& run : runs) whole += run.text;
    return whole;
}

CellCommentRecord* CellCommentList::find(const xlsCellRange& range) {
    auto found =
        std::ranges::find_if(comments, [&](const auto& comment) { return range.contains(comment.cell); });
    return found == comments.end() ? nullptr : &*found;
}

RefString CellCommentList::textAt(CellPosition cell) const {
    const CellCommentRecord* comment = find(xlsCellRange(cell));
    return comment ? comment->text() : RefString();
}

std::optional<CellPosition> CellCommentList::nextCell(CellPosition cell) const {
    if (comments.empty()) return std::nullopt;
    const CellCommentRecord* here = find(xlsCellRange(cell));
    // The comments lie side by side in the vector, so `here[1]` is the next one. The last has to
    // be caught first, or this would read past the end.
    return (!here || here == &comments.back() ? comments.front() : here[1]).cell;
}

std::optional<CellPosition> CellCommentList::previousCell(CellPosition cell) const {
    if (comments.empty()) return std::nullopt;
    const CellCommentRecord* here = find(xlsCellRange(cell));
    return (!here || here == &comments.front() ? comments.back() : here[-1]).cell;
}

std::vector<RefString> CellCommentList::authors() const {
    std::vector<RefString> names;
    for (const CellCommentRecord& comment : comments) {
        if (std::ranges::find(names, comment.author) == names.end()) names.push_back(comment.author);
    }
    return names;
}

bool CellCommentList::addOrReplace(CellPosition cell, const RefString& text) {
    CellCommentRecord* comment = find(xlsCellRange(cell));
    // The same text leaves author and fonts alone. Another text replaces all runs with one in the
    // default font, but box and visibility stay.
    if (comment && comment->text() == text) return false;
    if (!comment) comment = &comments.emplace_back(CellCommentRecord{.cell = cell});
    comment->author = kDefaultAuthor;
    comment->runs = {DefaultRun(text)};
    return true;
}

bool CellCommentList::remove(CellPosition cell) {
    // Removes every comment on the cell, while `find` gives only the first.
    return std::erase_if(comments, [&](const CellCommentRecord& comment) { return comment.cell == cell; }) >
           0;
}

}  // namespace kx::sheet
