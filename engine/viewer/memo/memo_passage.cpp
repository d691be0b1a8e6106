/*
 * Flattens a page into passages, runs of continuous text whose parts point at the page's own text
 * objects, so marks set through a passage land on the page itself. VisitPassages walks either the
 * table or the items and hands each passage to a callback as it is built. Callers find ranges in
 * the passage's text and offer them to a MemoChoice, which keeps one of them by comparing places
 * with the current match. Its select then marks that range and stores it in the search state, so
 * it has to come after all offers.
 */
#include "engine/viewer/memo/memo_passage.h"

#include <algorithm>

#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_table.h"

namespace kx {

// Indexes found in this text are resolved against the m_Text sizes by placeOf and setMarks, so a
// part's shown text must be as long as its m_Text.
std::u16string MemoPassage::text() const {
    std::u16string text;
    for (const Part& part : parts) text += part.shownText();
    return text;
}

// Steps over whole parts while the index lies behind them. With parts of 5 and 3 characters, index
// 6 becomes character 1 of the second part. The passage must have a part.
MemoPlace MemoPassage::placeOf(size_t index) const {
    auto part = parts.begin();
    // The last part is never stepped over, so an index at the very end of the passage still gives
    // a place there.
    while (part + 1 != parts.end() && index >= part->text->m_Text.size())
        index -= (part++)->text->m_Text.size();
    return {part->place.item, part->place.paragraph, static_cast<int32_t>(index)};
}

// Splits the range over the parts. With parts of 5 and 3 characters, first 3 and length 4 mark
// characters 3 and 4 of the first part, then 0 and 1 of the second.
void MemoPassage::setMarks(size_t first, size_t length, MemoMark mark) const {
    for (const Part& part : parts) {
        const size_t size = part.text->m_Text.size();
        const size_t here = first < size ? std::min(length, size - first) : 0;
        // Parts outside the range are skipped, since `first` may lie behind their end, where
        // MemoText::setMarks must not write.
        if (here > 0) part.text->setMarks(first, here, mark);
        first = first > size ? first - size : 0;
        length -= here;
    }
}

void MemoPassage::clearMarks() const {
    for (const Part& part : parts) part.text->m_Marks.clear();
}

namespace {

SignTable SignsOf(const MemoObject& document, const MemoParagraph& paragraph) {
    const MemoFontRecord* font = document.getFont(paragraph.m_nFontIndex);
    return font ? SignsOfFont(FindFontId(font->m_FaceName)) : SignTable();
}

using Visit = std::function<void(const MemoPassage&)>;

void VisitCells(MemoItem& table, const Visit& visit) {
    for (int32_t row = 0; row < std::ssize(table.m_Rows); ++row) {
        for (int32_t column = 0; column < std::ssize(table.m_Rows[row].m_Cells); ++column) {
            // Each cell is a passage of its own, so no match spans two cells. Row and column take
            // the roles of item and paragraph in the place.
            if (MemoCell* cell = table.m_Rows[row].getCell(column)) visit({{{cell, {row, column}}}});
        }
    }
}

void VisitItems(const MemoObject& document, MemoPage& page, const Visit& visit) {
    MemoPassage lines;  // of the current paragraph
    bool isInParagraph = false;
    const auto endPassage = [&] {
        if (!lines.parts.empty()) visit(lines);
        lines.parts.clear();
    };
    for (int32_t index = 0; index < std::ssize(page.m_Items); ++index) {
        MemoElement& item = page.getItem(static_cast<size_t>(index));
        int32_t line = 0;
        if (auto* block = item.as<MemoTextBlock>(); block && block->m_bSearched) {
            for (MemoParagraph& paragraph : block->m_Paragraphs)
                lines.parts.push_back({&paragraph, {index, line++}, SignsOf(document, paragraph)});
            // Outside a paragraph a block stands alone; inside one, its lines wait for the next
            // typed box.
            if (!isInParagraph) endPassage();
        } else if (auto* placed = item.as<MemoPlacedText>()) {
            for (MemoPlacedLine& text : placed->m_Lines) visit({{{&text, {index, line++}}}});
        } else if (const auto* marker = item.as<MemoTypedBox>()) {
            isInParagraph = marker->m_nType == MemoTypedBox::kParagraphStart;
            endPassage();
        }
    }
    // A paragraph that is still open at the end of the page is visited too.
    endPassage();
}

}  // namespace

std::u16string ShownText(const MemoObject& document, const MemoTextBlock& block) {
    std::u16string text;
    for (const MemoParagraph& paragraph : block.m_Paragraphs)
        text += CharactersOfSigns(SignsOf(document, paragraph), paragraph.m_Text);
    return text;
}

void VisitPassages(const MemoObject& document, MemoPage& page, bool sheetAsText, const Visit& visit) {
    const bool isSheet = document.m_Header.m_nDocKind == DocumentType::xls && !sheetAsText;
    if (!isSheet) return VisitItems(document, page, visit);
    if (MemoItem* table = page.getMainItem()) VisitCells(*table, visit);
}

int64_t SquaredDistance(const VxRect& rect, VxPoint point) {
    const auto outside = [](int64_t first, int64_t last, int64_t place) {
        // Positive on either side of the interval, 0 within it: for 10 to 20, place 25 gives 5.
        return std::max({first - place, place - last, int64_t{0}});
    };
    const int64_t dx = outside(rect.left, rect.right, point.x);
    const int64_t dy = outside(rect.top, rect.bottom, point.y);
    constexpr int64_t kFar = 1'000'000'000;  // the sum of two such squares does not overflow
    return std::min(dx, kFar) * std::min(dx, kFar) + std::min(dy, kFar) * std::min(dy, kFar);
}

// Relies on ranges arriving in reading order. With ranges at characters 2, 8 and 15 of a line and
// the current one at 8, next keeps 15 and previous keeps 2. Without a current place, forward keeps
// the first range and backward the last.
void MemoChoice::offer(const MemoPassage& passage, size_t first, size_t length) {
    const MemoPlace place = passage.placeOf(first);
    // Backward, this is the last range before the current one; forward, the first one after it.
    const bool goesBack = m_step == MemoStep::previous;
    if (goesBack ? m_current && place >= m_current : m_best || (m_current && place <= m_current)) return;
    // The passage is copied because the visited one is cleared or gone after the callback. Its
    // part pointers still refer to the page, which must not change its texts before select.
    m_best = {passage, first, length};
}

// Call it only if a range was chosen, as m_best is used unchecked.
std::u16string MemoChoice::select(MemoSearchState& state) const {
    m_best->passage.setMarks(m_best->first, m_best->length, kMemoCurrent);
    state.match = m_best->passage.placeOf(m_best->first);
    state.matchLength = static_cast<int32_t>(m_best->length);
    return m_best->passage.text().substr(m_best->first, m_best->length);
}

}  // namespace kx
