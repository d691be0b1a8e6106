/*
 * Replaces the items of a sheet page by a list that fits one column. The pictures are first sorted
 * by position, then SheetRebuild moves the items one by one from the page to its result: short
 * texts are joined with what follows, tables are kept and followed by a text line for each visible
 * row with text, and pictures are put between those rows. Items that are not moved to the result
 * are destroyed.
 */
#include "engine/viewer/reflow/sheet_rows.h"

#include <algorithm>
#include <utility>

#include "engine/common/text/scripts.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/memo/memo_table.h"

namespace kx {

namespace {

using Items = std::vector<std::unique_ptr<MemoElement>>;

// A text shorter than this takes in the next one: 19 characters still do, 20 do not.
constexpr size_t kShortText = 20;

void Append(MemoText& target, const MemoText& source) {
    // A text may have fewer marks than characters. They are filled up first, so that each appended
    // mark has the same index as its character.
    target.m_Marks.resize(target.m_Text.size());
    for (size_t i = 0; i < source.m_Text.size(); ++i) {
        // Zero characters are dropped together with their marks, which is why the two are added in
        // step.
        if (source.m_Text[i] == 0) continue;
        target.m_Text += source.m_Text[i];
        target.m_Marks.push_back(source.getMark(i));
    }
}

// Joins all parts to one. Returns false if there are none.
template <typename Part>
bool JoinParts(std::vector<Part>& parts) {
    if (parts.empty()) return false;
    for (size_t i = 1; i < parts.size(); ++i) Append(parts[0], parts[i]);
    parts.resize(1);
    return true;
}

// Appends the text, separated by a space.
template <typename Part>
void AppendParts(std::vector<Part>& target, const std::vector<Part>& source) {
    // The target must have a first part, which takes all the text: "Total" and "42" become "Total
    // 42". Empty parts are skipped, so they leave no double spaces.
    for (const Part& part : source) {
        if (part.m_Text.empty()) continue;
        Append(target[0], {.m_Text = u" "});
        Append(target[0], part);
    }
}

// Serves for one call of collectSheetPageItems(), which empties the page's list and gives the
// result away.
class SheetRebuild {
public:
    SheetRebuild(MemoPage& page, bool withPictures) : m_page(page), m_withPictures(withPictures) {}

    Items collectSheetPageItems();

private:
    MemoShape* pictureAt(size_t index) const;
    void takeText(std::unique_ptr<MemoElement> item);
    void takePlacedText(std::unique_ptr<MemoElement> item);
    void splitTableRows(std::unique_ptr<MemoElement> item);
    void takeAnchoredPictures(int32_t bottom);

    MemoPage& m_page;
    bool m_withPictures;
    Items m_result;
    // The last of their kinds in the result.
    MemoTextBlock* m_lastBlock = nullptr;
    // Both pointers refer to objects owned by m_result. They stay valid while that vector grows,
    // since only the owning pointers are moved.
    MemoPlacedText* m_lastPlaced = nullptr;
    // This index only goes forward, also from one table to the next, so no picture is looked at
    // again once it is passed.
    size_t m_nextPicture = 0;
};

// Returns null for an item that was already moved out, as its place in the list is then empty.
MemoShape* SheetRebuild::pictureAt(size_t index) const {
    auto* shape = m_page.m_Items[index] ? m_page.m_Items[index]->as<MemoShape>() : nullptr;
    return shape && shape->isPicture() ? shape : nullptr;
}

void SheetRebuild::takeText(std::unique_ptr<MemoElement> item) {
    auto* block = item->as<MemoTextBlock>();
    const std::u16string before = m_lastBlock ? m_lastBlock->getText() : std::u16string();
    // Right-to-left text is not joined, and a no-break space at the end of the last text keeps it
    // apart from the next. The last text may also be the line of a table row, so a short row can
    // take in the text behind its table.
    const bool joins = m_lastBlock && !block->hasRightToLeft() && !m_lastBlock->hasRightToLeft() &&
                       before.size() < kShortText && !before.ends_with(kNoBreakSpace);
    if (joins) {
        AppendParts(m_lastBlock->m_Paragraphs, block->m_Paragraphs);
    } else if (JoinParts(block->m_Paragraphs)) {
        // A block without paragraphs is dropped and does not become the last block, so the block
        // that others join has a first paragraph.
        m_lastBlock = block;
        m_result.push_back(std::move(item));
    }
}

void SheetRebuild::takePlacedText(std::unique_ptr<MemoElement> item) {
    auto* placed = item->as<MemoPlacedText>();
    // Placed texts are joined by length alone, and among themselves: the last text block plays no
    // part here.
    if (m_lastPlaced && m_lastPlaced->getTextLength() < kShortText) {
        AppendParts(m_lastPlaced->m_Lines, placed->m_Lines);
    } else if (JoinParts(placed->m_Lines)) {
        m_lastPlaced = placed;
        m_result.push_back(std::move(item));
    }
}

void SheetRebuild::takeAnchoredPictures(int32_t bottom) {
    for (; m_nextPicture < m_page.m_Items.size(); ++m_nextPicture) {
        const MemoShape* picture = pictureAt(m_nextPicture);
        if (!picture) continue;
        // Stopping at the first picture that is too low relies on the sorting by y. The index
        // stays on that picture, so the next call starts with it.
        if (picture->m_Rect.y >= bottom) return;
        m_result.push_back(std::move(m_page.m_Items[m_nextPicture]));
    }
}

void SheetRebuild::splitTableRows(std::unique_ptr<MemoElement> item) {
    // The reference stays good after the item is moved into the result, because the object itself
    // does not move.
    const auto& table = *item->as<MemoItem>();
    m_result.push_back(std::move(item));
    int32_t top = 0;
    for (size_t row = 0; row < table.m_Rows.size(); ++row) {
        const MemoBand* band = table.findBand(static_cast<int32_t>(row), MemoAxis::rows);
        // A hidden row is skipped before its height is added, so it does not push down the rows
        // below.
        if (band && band->m_bHidden) continue;
        std::u16string text;
        for (size_t column = 0; column < table.m_Rows[row].m_Cells.size(); ++column) {
            const MemoCell* cell = table.m_Rows[row].getCell(column);
            const MemoBand* columns = table.findBand(static_cast<int32_t>(column), MemoAxis::columns);
            if (cell && !cell->m_Text.empty() && !(columns && columns->m_bHidden))
                text += cell->m_Text + u' ';
        }
        if (!text.empty()) {
            // Takes the pictures that begin above this row. With rows 300 high, the third has its
            // top at 600: a picture at 599 goes before its text, one at 600 waits. Pictures beside
            // the last row are left to the loop in collectSheetPageItems().
            if (m_withPictures) takeAnchoredPictures(top);
            auto line = std::make_unique<MemoTextBlock>();
            line->addParagraph(std::move(text));
            m_lastBlock = line.get();
            m_result.push_back(std::move(line));
        }
        // Rows without text still count with their height, so the pictures beside them come before
        // the next row that has text.
        top += band ? band->m_nSize : table.m_nDefaultRowHeight;
    }
}

Items SheetRebuild::collectSheetPageItems() {
    // This must come first, as takeAnchoredPictures() needs the pictures in order from top to
    // bottom.
    SortCanvasShapes(m_page);
    for (size_t i = 0; i < m_page.m_Items.size(); ++i) {
        // Places are empty where a table before them has already taken the picture.
        if (!m_page.m_Items[i]) continue;
        // This is asked before the item is moved out, since pictureAt() looks into the list and
        // would find nothing afterwards.
        const bool isShownPicture = m_withPictures && pictureAt(i);
        std::unique_ptr<MemoElement> item = std::move(m_page.m_Items[i]);
        switch (item->getKind()) {
            case MemoKind::textBlock:
                takeText(std::move(item));
                break;
            case MemoKind::placedText:
                takePlacedText(std::move(item));
                break;
            case MemoKind::table:
                splitTableRows(std::move(item));
                break;
            case MemoKind::label:
                m_result.push_back(std::move(item));
                break;
            case MemoKind::picture:
            case MemoKind::pictureRef:
                if (m_withPictures) m_result.push_back(std::move(item));
                break;
            default:
                if (isShownPicture) m_result.push_back(std::move(item));
        }
    }
    return std::move(m_result);
}

}  // namespace

void SortCanvasShapes(MemoPage& page) {
    const auto isPicture = [](const std::unique_ptr<MemoElement>& item) {
        // The list must have no empty places here, as the item is used without a check.
        const auto* shape = item->as<MemoShape>();
        return shape && shape->isPicture();
    };
    std::vector<size_t> places;
    Items pictures;
    for (size_t i = 0; i < page.m_Items.size(); ++i) {
        if (!isPicture(page.m_Items[i])) continue;
        places.push_back(i);
        pictures.push_back(std::move(page.m_Items[i]));
    }
    std::ranges::stable_sort(pictures, {}, [](const std::unique_ptr<MemoElement>& picture) {
        return std::pair(picture->m_Rect.y, picture->m_Rect.x);
    });
    // The sorted pictures go back into the places that pictures had before. If those are 1 and 4,
    // with pictures at heights 900 and 100, place 1 gets the one at 100. Until then these places
    // are empty.
    for (size_t i = 0; i < places.size(); ++i) page.m_Items[places[i]] = std::move(pictures[i]);
}

void RebuildSheetPageItems(MemoPage& page, bool withPictures) {
    page.m_Items = SheetRebuild(page, withPictures).collectSheetPageItems();
    // The display order belonged to the old items. The flag below keeps ReflowCurrentPage from
    // rebuilding the page again.
    page.m_DisplayOrder.clear();
    page.m_bReflowRebuilt = true;
}

}  // namespace kx
