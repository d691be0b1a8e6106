/*
 * Works out how a paragraph's end is written to a file: which attribute its mark gets, and whether
 * the text behind it would join it or begins a page by itself. The functions keep no state of
 * their own. The two that return an attribute change a copy and look it up in the document's pool,
 * which may grow, so they need a document that is not const. Questions about a table at the start
 * of a text go to one search, which skips bookmarks.
 */
#include "engine/office/word/paragraph_end.h"

#include <algorithm>

#include "engine/office/word/file_marks.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"

namespace kx::word {

static bool IsTextThatJoins(const CWpDocument& document, std::span<const Paragraph> following) {
    // A bullet stands before the paragraph's text, so such a paragraph counts as text even if a
    // table comes right behind the bullet.
    return !following.empty() && (following.front().firstLine->m_nBulletId != 0 ||
                                  !BeginsWithTable(document, following.front().getChars(document)));
}

int32_t EndAttributeInFile(CWpDocument& document, std::span<const CTextChar> paragraph,
                           std::span<const Paragraph> following) {
    const auto isShown = [&](const CTextChar& cell) {
        return cell.getKind() != CharKind::bookmark && cell.getKind() != CharKind::field &&
               !document.getCharAttr(cell).hidden;
    };
    // The last cell is read at once, so the paragraph must not be empty.
    const int32_t own = paragraph.back().attrIndex;
    CCharAttr attr = document.m_CharAttrPool.get(own);
    // A paragraph that shows nothing keeps its hidden end, since no visible text of it could run
    // into the next one. Marks of bookmarks and fields do not count as shown.
    if (!attr.hidden || std::ranges::none_of(paragraph, isShown) || !IsTextThatJoins(document, following))
        return own;
    attr.hidden = false;
    return document.m_CharAttrPool.findOrAdd(attr);
}

int32_t EndAttributeOfItem(CWpDocument& document, int32_t end, std::span<const CTextChar> item) {
    constexpr uint32_t kSizes = kMaskSizes | kMaskSizeLatin;
    constexpr uint32_t kOfEnd = kMaskBold | kMaskItalic | kMaskStrikeThrough | kMaskOutline | kMaskEmboss |
                                kMaskImprint | kMaskWidthScale | kMaskTextColor | kMaskVerticalOffset |
                                kMaskLetterSpacing | kMaskBackColor | kMaskShaded | kMaskScript;
    const auto label = std::ranges::find_if(item, IsListLabelChar);
    if (label == item.end()) return end;
    CCharAttr attr = document.m_CharAttrPool.get(end);
    // An empty item has no label and has already returned, so there is a last cell to read here.
    attr.applyMasked(document.getCharAttr(*label), IsLineEndChar(item.back()) ? kOfEnd : kOfEnd | kSizes);
    return document.m_CharAttrPool.findOrAdd(attr);
}

bool IsPageBegunByTable(const CWpDocument& document, const CFrame& table) {
    const std::vector<CFrame*> cells = table.getTable()->getCellFrames();
    // Only the first line of the first cell decides. A table without cells or lines begins no
    // page.
    const CLine* first = cells.empty() ? nullptr : cells.front()->getFirstLine();
    return first && document.m_ParaAttrPool.get(first->m_nParaAttr).pageBreakBefore;
}

// Null unless an inline table is the first thing in a text.
static const CFrame* FindTableAtStart(const CWpDocument& document, std::span<const CTextChar> text) {
    const auto first = std::ranges::find_if(
        text, [](const CTextChar& cell) { return cell.getKind() != CharKind::bookmark; });
    const CFrame* frame = first == text.end() ? nullptr : first->getAnchoredFrame(&document);
    return frame && frame->getTable() && frame->isInline() ? frame : nullptr;
}

bool IsPageBegunBy(const CWpDocument& document, std::span<const Paragraph> following) {
    if (following.empty()) return false;
    const CLine& next = *following.front().firstLine;
    if (next.m_pSection) return false;
    // The line's own attribute counts only if it holds no table. Otherwise the first cell decides,
    // and a table behind other text gives false.
    if (!next.m_Holds.table) return document.m_ParaAttrPool.get(next.m_nParaAttr).pageBreakBefore;
    const CFrame* table = FindTableAtStart(document, following.front().getChars(document));
    return table && IsPageBegunByTable(document, *table);
}

bool WouldJoinNow(const CWpDocument& document, const FileMark& end, std::span<const Paragraph> following) {
    return end.endsText && end.isDeletion() && IsTextThatJoins(document, following);
}

bool BeginsWithTable(const CWpDocument& document, std::span<const CTextChar> text) {
    return FindTableAtStart(document, text) != nullptr;
}

}  // namespace kx::word
