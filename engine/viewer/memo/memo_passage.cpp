#include "engine/viewer/memo/memo_passage.h"

#include <algorithm>

#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_table.h"

namespace kx {

std::u16string MemoPassage::text() const {
    std::u16string text;
    for (const MemoText* part : parts) text += part->m_Text;
    return text;
}

MemoPlace MemoPassage::placeOf(size_t index) const {
    size_t part = 0;
    while (part + 1 < parts.size() && index >= parts[part]->m_Text.size())
        index -= parts[part++]->m_Text.size();
    return {item, paragraph + static_cast<int32_t>(part), static_cast<int32_t>(index)};
}

void MemoPassage::setMarks(size_t first, size_t length, MemoMark mark) const {
    for (MemoText* part : parts) {
        const size_t size = part->m_Text.size();
        const size_t here = first < size ? std::min(length, size - first) : 0;
        if (here > 0) part->setMarks(first, here, mark);
        first = first > size ? first - size : 0;
        length -= here;
    }
}

void MemoPassage::clearMarks() const {
    for (MemoText* part : parts) part->m_Marks.clear();
}

static void VisitCells(MemoItem& table, const std::function<void(const MemoPassage&)>& visit) {
    MemoPassage passage;
    for (size_t row = 0; row < table.m_Rows.size(); ++row) {
        for (size_t column = 0; column < table.m_Rows[row].m_Cells.size(); ++column) {
            MemoCell* cell = table.m_Rows[row].getCell(column);
            if (!cell) continue;
            passage.item = static_cast<int32_t>(row);
            passage.paragraph = static_cast<int32_t>(column);
            passage.parts.assign(1, cell);
            visit(passage);
        }
    }
}

void VisitPassages(const MemoObject& document, MemoPage& page, bool sheetAsText,
                   const std::function<void(const MemoPassage&)>& visit) {
    if (document.m_Header.m_nDocKind == DocumentType::xls && !sheetAsText) {
        if (MemoItem* table = page.getMainItem()) VisitCells(*table, visit);
        return;
    }
    MemoPassage passage;
    for (size_t i = 0; i < page.m_Items.size(); ++i) {
        MemoElement& item = page.getItem(i);
        passage.item = static_cast<int32_t>(i);
        passage.paragraph = 0;
        passage.parts.clear();
        if (auto* block = item.as<MemoTextBlock>(); block && block->m_bSearched) {
            for (MemoParagraph& paragraph : block->m_Paragraphs) passage.parts.push_back(&paragraph);
            visit(passage);
        } else if (auto* placed = item.as<MemoPlacedText>()) {
            for (MemoPlacedLine& line : placed->m_Lines) {
                passage.parts.assign(1, &line);
                visit(passage);
                ++passage.paragraph;
            }
        }
    }
}

int64_t SquaredDistance(const VxRect& rect, VxPoint point) {
    const auto outside = [](int64_t first, int64_t last, int64_t place) {
        return std::max({first - place, place - last, int64_t{0}});
    };
    const int64_t dx = outside(rect.left, rect.right, point.x);
    const int64_t dy = outside(rect.top, rect.bottom, point.y);
    constexpr int64_t kFar = 1'000'000'000;  // the squares of two such numbers still add up
    return std::min(dx, kFar) * std::min(dx, kFar) + std::min(dy, kFar) * std::min(dy, kFar);
}

void MemoChoice::offer(const MemoPassage& passage, size_t first, size_t length) {
    const MemoPlace place = passage.placeOf(first);
    // Going back, the last of those before the current one wins; else the first of those behind it.
    const bool goesBack = m_step == MemoStep::previous;
    if (goesBack ? m_current && place >= m_current : m_best || (m_current && place <= m_current)) return;
    m_best = {passage, first, length};
}

std::u16string MemoChoice::select(MemoSearchState& state) const {
    m_best->passage.setMarks(m_best->first, m_best->length, kMemoCurrent);
    state.match = m_best->passage.placeOf(m_best->first);
    state.matchLength = static_cast<int32_t>(m_best->length);
    return m_best->passage.text().substr(m_best->first, m_best->length);
}

}  // namespace kx
