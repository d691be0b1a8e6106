// The list of sheets of a workbook.
#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/model/sheet_list_copy.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

// Null when nothing is recorded.
std::shared_ptr<SheetListCopy> CopyForUndo(xlsWorkbook& workbook, AdjustRecorder* recorder) {
    return recorder ? std::make_shared<SheetListCopy>(workbook) : nullptr;
}

void Record(std::shared_ptr<SheetListCopy> before, xlsWorkbook& workbook, AdjustRecorder* recorder) {
    // The lambda's share of the copy keeps it, and the sheets it holds, alive as long as the
    // recorder has the step. Sheet 0 exists, as no caller leaves the list empty.
    if (before) recorder->willChange(*workbook.getSheet(0), [before] { before->exchange(); });
}

}  // namespace

xlsSheet* xlsWorkbook::findSheet(std::u16string_view name) const {
    for (const auto& sheet : m_sheets) {
        if (equalsIgnoreCase(sheet->name().view(), name)) return sheet.get();
    }
    return nullptr;
}

std::vector<int32_t> xlsWorkbook::visibleSheets() const {
    std::vector<int32_t> indexes;
    for (const auto& sheet : m_sheets) {
        if (!sheet->isHidden()) indexes.push_back(sheet->index());
    }
    return indexes;
}

std::unique_ptr<xlsSheet> xlsWorkbook::createSheet(int32_t index) {
    auto sheet = std::make_unique<xlsSheet>(*this);
    int32_t number = index;
    // Starts at index + 1: at index 2, with Sheet3 taken in any case of letters, the name becomes
    // Sheet4.
    do {
        sheet->m_name = RefString("Sheet") + RefString::number(++number);
    } while (findSheet(sheet->m_name.view()));
    sheet->m_index = index;
    // While a file is read, the formats are not there yet.
    if (m_notifies) giveHeadingsTheirFormat(*sheet);
    return sheet;
}

void xlsWorkbook::giveHeadingsTheirFormat(xlsSheet& sheet) {
    if (sheet.headingXF[xlsSheet::kCornerBox] != kDefaultXF) return;
    sheet.headingXF.fill(addXF({.font = kHeadingFont,
                                .parentStyle = xlsXF::kNoParent,
                                .horizontalAlign = HorizontalAlign::center,
                                .verticalAlign = VerticalAlign::center,
                                .usedFont = true,
                                .usedFill = true}));
}

xlsSheet& xlsWorkbook::addSheet() {
    if (sheetCount() == kMaxSheets) throw DamagedData("too many sheets");
    xlsSheet& sheet = *m_sheets.emplace_back(createSheet(sheetCount()));
    announceSheets(kSheetsInserted);
    return sheet;
}

bool xlsWorkbook::insertSheets(int32_t index, int32_t count, AdjustRecorder* recorder) {
    if (index < 0 || index > sheetCount() || count < 1 || count > kMaxSheets - sheetCount()) return false;
    // Sheets that are not read yet refer to others by their old numbers.
    loadAllSheets();
    // The result of loadAllSheets does not matter, since a damaged sheet counts as loaded; what
    // stops the change is one that cannot be read now.
    if (!allSheetsLoaded()) return false;
    auto before = CopyForUndo(*this, recorder);
    for (int32_t at = index; at < index + count; ++at)
        m_sheets.insert(m_sheets.begin() + at, createSheet(at));
    followSheets([&](int32_t old) { return old < index ? old : old + count; });
    if (m_engine) m_engine->insertSheetRange(*this, index, count);
    Record(std::move(before), *this, recorder);
    announceSheets(kSheetsInserted);
    return true;
}

bool xlsWorkbook::deleteSheets(int32_t index, int32_t count, AdjustRecorder* recorder) {
    if (index < 0 || count < 1 || count >= sheetCount() || index > sheetCount() - count) return false;
    loadAllSheets();
    if (!allSheetsLoaded()) return false;
    // Must run while the sheets still have their old indexes, by which the range is given.
    RewriteStoredFormulas(*this, RemovingSheets(*this, index, index + count - 1), recorder);
    auto before = CopyForUndo(*this, recorder);
    for (int32_t at = index; at < index + count; ++at) sheetLeaves(*m_sheets[at]);
    const auto first = m_sheets.begin() + index;
    // With a recorder the copy takes over the sheets, so they keep their addresses for undo;
    // otherwise erase destroys them.
    for (auto sheet = first; before && sheet < first + count; ++sheet) before->hold(std::move(*sheet));
    m_sheets.erase(first, first + count);
    followSheets([&](int32_t old) { return old < index ? old : old < index + count ? -1 : old - count; });
    if (m_engine) m_engine->removeSheetRange(*this, index, index + count - 1);
    Record(std::move(before), *this, recorder);
    announceSheets(kSheetsDeleted);
    return true;
}

bool xlsWorkbook::moveSheets(int32_t from, int32_t count, int32_t to, AdjustRecorder* recorder) {
    if (count < 1 || std::min(from, to) < 0 || std::max(from, to) > sheetCount() - count) return false;
    loadAllSheets();
    if (!allSheetsLoaded()) return false;
    Record(CopyForUndo(*this, recorder), *this, recorder);
    if (count > 1 && to <= from) {
        // The visible sheets are gathered at `from`.
        for (int32_t at = from, gathered = 0; at < sheetCount() && gathered < count; ++at) {
            // With from 2, count 2 and sheet 3 hidden, sheet 4 moves to 3 and the hidden one to 4.
            // Only places up to `at` change, so the scan misses none.
            if (!m_sheets[at]->isHidden()) moveBlock(at, 1, from + gathered++);
        }
    } else if (count > 1) {
        // Finds where the last sheet of the block must end up, counting tabs from `to` on. For A B
        // C D E with C hidden, from 0, count 2 and to 1, the tabs are B and D, so end is 3 and
        // `to` becomes 2.
        int32_t end = to + count - 1;
        for (int32_t at = to, tabs = 0; at < sheetCount() && tabs < count; ++at) {
            if (!m_sheets[at]->isHidden()) {
                end = at;
                ++tabs;
            }
        }
        to = end + 1 - count;
        // The hidden sheets in between are moved in front of the block.
        for (int32_t at = from; at < end && from + count < sheetCount(); ++at) {
            // In that example C moves to 0 and from becomes 1, which puts A and B at 1 and 2; the
            // last moveBlock then gives C D A B E.
            if (m_sheets[at]->isHidden()) moveBlock(at, 1, from++);
        }
    }
    // With count 3 and just one tab found, at 1, `to` would be -1.
    moveBlock(from, count, std::max(to, 0));
    announceSheets(kSheetsMoved);
    return true;
}

void xlsWorkbook::moveBlock(int32_t from, int32_t count, int32_t to) {
    if (from == to) return;
    auto first = m_sheets.begin();
    if (to < from)
        std::rotate(first + to, first + from, first + from + count);
    else
        std::rotate(first + from, first + from + count, first + to + count);
    // The others are numbered as if the block were gone, then shifted where they stand behind its
    // new place. With from 1, count 2 and to 3, old 1 and 2 become 3 and 4, and old 3 and 4 become
    // 1 and 2.
    followSheets([&](int32_t old) {
        if (old >= from && old < from + count) return old + to - from;
        int32_t withoutBlock = old < from ? old : old - count;
        return withoutBlock < to ? withoutBlock : withoutBlock + count;
    });
    if (m_engine) m_engine->moveSheetRange(*this, from, count, to);
}

bool xlsWorkbook::setSheetCount(int32_t count) {
    if (count < sheetCount()) return deleteSheets(count, sheetCount() - count);
    return count == sheetCount() || insertSheets(sheetCount(), count - sheetCount());
}

void xlsWorkbook::followSheets(const std::function<int32_t(int32_t)>& newIndexOf) {
    // The list already has its new order, so a sheet's index is its place; window and names know
    // only old indexes and need newIndexOf.
    for (int32_t index = 0; index < sheetCount(); ++index) m_sheets[index]->m_index = index;
    window.followSheets(sheetCount(), newIndexOf);
    for (const auto& name : m_names) {
        if (name->getSheet() <= xlsDefinedName::kWholeWorkbook) continue;
        // Names count sheets from 1: one on old index 2 holds 3.
        int32_t index = newIndexOf(name->getSheet() - 1);
        name->setSheet(index < 0 ? xlsDefinedName::kDeletedSheet : index + 1);
        // The name stays in the list without a formula, so the indexes of the others hold and
        // findLocalName passes it over.
        if (index < 0) {
            name->setFormula(nullptr);
            name->formulaText = RefString();
        }
    }
}

void xlsWorkbook::sheetLeaves(xlsSheet& sheet) {
    forEachListener([&](xlsWorkbookListener& listener) { listener.onSheetLeaving(sheet); });
    if (sheet.drawings) sheet.drawings->setFollowing(false);
    sheet.m_index = -1;
}

void xlsWorkbook::sheetReturns(xlsSheet& sheet) {
    if (sheet.drawings) sheet.drawings->setFollowing(true);
    forEachListener([&](xlsWorkbookListener& listener) { listener.onSheetReturned(sheet); });
}

void xlsWorkbook::announceSheets(ChangeDetail what) {
    // Comes last in each operation, since listeners may read the workbook at once: list, indexes
    // and engine must agree by then.
    markChanged();
    countChange();
    notifyRangeChanged(kSheetLayoutChanged, what, ChangedArea::everything());
}

}  // namespace kx::sheet
