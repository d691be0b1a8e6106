/*
 * Matches a wildcard pattern against cells and rewrites their entry text. find walks the stored
 * rows and asks matchCell about each cell; depending on the options, that tries the entry text or
 * the shown and typed forms. replaceCurrent works on the entry text whatever the options are, and
 * enters the result as if it had been typed, so it can refuse a cell that find returned.
 * replaceAll alternates the two.
 */
#include "engine/sheet/edit/find_replace.h"

#include "engine/common/task/task.h"
#include "engine/common/text/from_chars.h"
#include "engine/common/text/search_form.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/edit/cell_entry.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/cells/typed_value.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {

namespace {

// Entered again, such a number would turn into a text.
bool IsBeyondNumbers(std::u16string_view text) {
    const std::string digits = Utf16ToUtf8(text);
    const char* end = digits.data() + digits.size();
    double number = 0;
    const std::from_chars_result read = FromChars(digits.data(), end, number);
    // The number must take up the whole text: "1e999" is beyond numbers, "1e999x" is just a text.
    return read.ptr == end && read.ec == std::errc::result_out_of_range;
}

// "1:30:00 PM" as "13:30:00"; any other text as it is.
RefString In24Hours(const RefString& entry) {
    const std::u16string_view text = entry.view();
    const bool isAfternoon = text.ends_with(u" PM");
    // Without a space before the colon, rfind gives npos, and adding 1 wraps it to 0, the start of
    // the text. After a date, the hour starts behind the space.
    const size_t colon = text.find(':'), first = text.rfind(' ', colon) + 1;
    if (colon == text.npos || (!isAfternoon && !text.ends_with(u" AM"))) return entry;
    xlsString digits(text.substr(first, colon - first));
    // The remainder turns hour 12 into 0 before the afternoon is added: "12:05:00 AM" becomes
    // "0:05:00", and "12:05:00 PM" stays at 12.
    const int32_t hour = digits.parseInt().value_or(0) % 12 + (isAfternoon ? 12 : 0);
    xlsStringBuffer seen(text.substr(0, first));
    appendInt(seen, hour);
    return RefString(seen.append(text.substr(colon, text.size() - 3 - colon)));
}

xlsStringBuffer ShownText(const xlsWorkbook& workbook, const xlsCell& cell) {
    xlsFormattedText shown;
    formatCell(workbook, cell, shown);
    return shown.text;
}

// An entry with hours as the cell shows them.
RefString WithHoursOf(const xlsWorkbook& workbook, const xlsCell& cell, const RefString& entry) {
    // The final M is a cheap test for AM or PM. If the shown text has no M, the cell shows 24
    // hours, and the entry is converted to agree with what the user sees.
    const bool hasHours = cell.value().isNumber() && entry.view().ends_with('M');
    return hasHours && ShownText(workbook, cell).find('M') == xlsStringBuffer::npos ? In24Hours(entry)
                                                                                    : entry;
}

// What is searched for a replacement.
RefString SearchedText(xlsSheet& sheet, CellPosition at) {
    const RefString entry = getEditText(sheet, at.row, at.col);
    const xlsCell* cell = sheet.getCell(at.row, at.col);
    return cell ? WithHoursOf(sheet.workbook(), *cell, entry) : entry;
}

struct Entry {
    // Must stay declared before markLength, whose initialiser reads it.
    RefString whole;
    size_t markLength = 0;  // of the apostrophe that makes it a text

    Entry(xlsSheet& sheet, CellPosition at)
        : whole(SearchedText(sheet, at)), markLength(whole.view().starts_with('\'')) {}

    // Both views point into `whole` and are valid only as long as the Entry lives.
    std::u16string_view mark() const { return whole.view().substr(0, markLength); }
    std::u16string_view text() const { return whole.view().substr(markLength); }
};

}  // namespace

std::optional<WildcardMatch> xlsFindContext::match(std::u16string_view text, size_t from) const {
    const CharacterForm form = m_options.matchCase ? [](char16_t unit) { return ToSearchForm(unit, true); }
                                                   : [](char16_t unit) { return ToSearchForm(unit, false); };
    const std::optional<WildcardMatch> found = findWildcard(text, from, m_text.view(), form);
    if (!found || !m_options.wholeCell) return found;
    // A match of the whole cell can only begin at 0, so a replacement happens at most once in it.
    if (from > 0 || !wildcardMatch(m_text.view(), text, form)) return {};
    // The match found above may be shorter than the text, as for "a*", so its length is set to the
    // full text.
    return WildcardMatch{0, text.size()};
}

bool xlsFindContext::matchCell(xlsSheet& sheet, CellPosition at) const {
    const xlsCell* cell = sheet.getCell(at.row, at.col);
    if (!cell || !cell->hasValue()) return false;
    const xlsWorkbook& workbook = sheet.workbook();
    if (m_options.inEntries) return match(Entry(sheet, at).text(), 0) || isShownAsWhole(workbook, *cell);
    // A number is found in either form: 1234.5 shown as "1,234.50" matches both "1,234" and
    // "1234.5".
    if (match(ShownText(workbook, *cell), 0)) return true;
    if (!cell->value().isNumber()) return false;
    const RefString typed = toTypedText(workbook, workbook.getXF(cell->getXFIndex()), cell->value());
    return match(WithHoursOf(workbook, *cell, typed).view(), 0).has_value();
}

bool xlsFindContext::isShownAsWhole(const xlsWorkbook& workbook, const xlsCell& cell) const {
    // Formulas are left out, since replaceCurrent overwrites the entire entry where this returns
    // true.
    if (!cell.value().isNumber() || cell.hasFormula() || cell.storedFormula()) return false;
    const xlsStringBuffer shown = ShownText(workbook, cell);
    const std::optional<WildcardMatch> found = match(shown, 0);
    return found && found->length == shown.size();
}

std::optional<CellPosition> xlsFindContext::find(xlsSheet& sheet, std::optional<CellPosition> from) const {
    constexpr int32_t kRowsPerYield = 512;
    const bool isForward = !m_options.backwards;
    const int32_t lastRow = sheet.cells.rowCount() - 1;
    // A backward search that starts below the last stored row begins at that row and searches all
    // of it.
    int32_t row = isForward ? (from ? from->row : 0) : std::min(from ? from->row : lastRow, lastRow);
    // The loop has no bounds check of its own; it runs until getRow returns null.
    for (; const xlsRow* cells = sheet.cells.getRow(row); row += isForward ? 1 : -1) {
        std::span<const xlsCell> rest = cells->cells();
        // In the starting row, only the cells beyond `from` are left, so the same cell is not
        // returned twice.
        if (from && row == from->row)
            rest = isForward ? cells->cells(from->col + 1, kLastColumn) : cells->cells(0, from->col - 1);
        for (size_t i = 0; i < rest.size(); ++i) {
            const CellPosition at{row, rest[isForward ? i : rest.size() - 1 - i].column()};
            if (matchCell(sheet, at)) return at;
        }
        // Other tasks may run here, so no row pointer or span is used afterwards; the next row is
        // fetched anew.
        if (row % kRowsPerYield == kRowsPerYield - 1) YieldToNextTask();
    }
    return {};
}

bool xlsFindContext::replaceCurrent(xlsSheet& sheet, CellPosition cell, const RefString& replacement,
                                    xlsSSUndoableEdit& edit) const {
    const Entry entry(sheet, cell);
    const std::u16string_view old = entry.text();
    xlsStringBuffer text;
    size_t done = 0;
    // The length test stops a long replacement from growing the text much further once it is past
    // the limit.
    while (done < old.size() && text.size() <= xlsCell::kMaxTextLength) {
        std::optional<WildcardMatch> found = match(old, done);
        if (!found) break;
        // The shortest match of a star at the end is empty, but the user means the rest of the text.
        if (found->length == 0 || (m_text.view().ends_with('*') && !m_text.view().ends_with(u"~*")))
            found->length = old.size() - found->position;
        // Replacing "-" by "+" in "1-2-3" appends "1+" and moves done to 2, then appends "2+" and
        // moves it to 4; the "3" is added after the loop.
        text.append(old.substr(done, found->position - done)).append(replacement.view());
        done = found->position + found->length;
    }
    text += old.substr(done);
    const xlsCell* own = sheet.getCell(cell.row, cell.col);
    // Nothing matched in the entry "1234.5", but the search for "1,234.50" covers all that the
    // cell shows, so the replacement becomes the whole entry.
    if (text == old && own && isShownAsWhole(sheet.workbook(), *own)) text = replacement.view();
    if (text == old || isHiddenByFilter(sheet, cell.row) ||
        checkRange(sheet, xlsCellRange(cell)) != RangeVerdict::allowed)
        return false;
    // The apostrophe was kept out of the search and returns here, except for an emptied text,
    // which would otherwise leave a lone apostrophe.
    if (!text.empty()) text.insert(0, entry.mark());
    if (own && own->value().isNumber() && IsBeyondNumbers(text)) return false;
    if (own && arrayBlockOf(*own)) return enterArrayFormula(sheet, xlsCellRange(cell), text, edit);
    // "15%" without its sign is still 15 per cent, where the cell shows that.
    const RefString before = entry.whole;
    return enterCellText(sheet, cell, text, edit) && SearchedText(sheet, cell) != before;
}

int32_t xlsFindContext::replaceAll(xlsSheet& sheet, const RefString& replacement,
                                   xlsSSUndoableEdit& edit) const {
    int32_t count = 0;
    // The search goes on behind the cell just handled, so replacing "a" by "aa" does not find its
    // own result again. Refused cells add 0.
    for (auto at = find(sheet, {}); at; at = find(sheet, at))
        count += replaceCurrent(sheet, *at, replacement, edit);
    return count;
}

}  // namespace kx::sheet
