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
    if (comment && comment->text() == text) return false;
    if (!comment) comment = &comments.emplace_back(CellCommentRecord{.cell = cell});
    comment->author = kDefaultAuthor;
    comment->runs = {DefaultRun(text)};
    return true;
}

bool CellCommentList::remove(CellPosition cell) {
    return std::erase_if(comments, [&](const CellCommentRecord& comment) { return comment.cell == cell; }) >
           0;
}

}  // namespace kx::sheet
