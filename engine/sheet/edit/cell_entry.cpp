/*
 * Turns typed text into the content of a cell: a number with a fitting format, a text, a formula,
 * or an array formula over a block. enterCellText first puts the old state into the undo record
 * and adapts the cell's links, which needs the old text, then clears the cell, sets a formula or
 * hands the text to EnterValue. That one writes what cellFromText makes of the text, checks the
 * validation rule on the cell as written, and puts the old cell back if the entry is refused. Both
 * enterCellText and enterArrayFormula return false when the entry is not accepted.
 */
#include "engine/sheet/edit/cell_entry.h"

#include <algorithm>

#include "engine/common/text/scripts.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/edit/edited_rows.h"
#include "engine/sheet/edit/format_codes.h"
#include "engine/sheet/edit/new_lines.h"
#include "engine/sheet/edit/room_for_numbers.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/formula/numeric.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/cells/typed_value.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

// The limit for a listener that keeps asking for another attempt.
constexpr int32_t kMostValidations = 16;
// Counted in cells. A block of exactly this size, such as 1024 rows by 1024 columns, is still
// accepted.
constexpr int64_t kLargestArray = 1 << 20;

// Whether the cell's own format shows all that was typed in the form of the suggested one.
bool ShowsAllOf(const xlsNumberFormat& suggested, const xlsNumberFormat& own) {
    // Unless both formats show a date or time, category and currency decide. Decimals do not count
    // here; FormatForTyped compares them on the number itself.
    if (!own.hasDateOrTime() || !suggested.hasDateOrTime()) {
        const SheetFormatEvent shown = describeFormat(own), typed = describeFormat(suggested);
        return shown.category == typed.category && shown.currency == typed.currency;
    }
    const auto isDuration = [](const xlsNumberFormat& format) {
        return format.sections().front().elapsedUnit != xlsFormatSection::ElapsedUnit::none;
    };
    // The cell's format may show a time that was not typed, so a plain date keeps a date-and-time
    // format, while "14:30" in a date-only cell takes the suggested one. An elapsed time is not
    // left to a clock format.
    return own.hasDate() == suggested.hasDate() && (own.hasTime() || !suggested.hasTime()) &&
           (isDuration(own) || !isDuration(suggested));
}

// The index of the format for a number that was typed with a sign of its kind: "$5.50", "7.5%", "14:30". The
// cell keeps its own if that shows it, and gets decimals where only these are missing.
uint16_t FormatForTyped(xlsWorkbook& workbook, uint16_t own, int32_t suggested, double number) {
    const xlsNumberFormat& ownFormat = workbook.getNumFormat(own);
    const xlsNumberFormat& suggestedFormat = workbook.getNumFormat(suggested);
    if (!ShowsAllOf(suggestedFormat, ownFormat)) return static_cast<uint16_t>(suggested);
    // 5.5 in a cell that shows whole dollars rounds differently than with two decimals, so the
    // cell's format gets decimals; 5 is equal in both, and "$5" stays. Dates and times skip this,
    // as ShowsAllOf has compared their parts.
    const bool isShown =
        ownFormat.hasDateOrTime() ||
        xlsCompareDoubles(ownFormat.roundToDisplayed(number), suggestedFormat.roundToDisplayed(number)) == 0;
    return isShown ? own : workbook.addNumFormat(ownFormat.withDecimals());
}

// The format that a number would have brought along with decimals and a sign, for one without a sign in a
// cell whose format came from typing: "5.5" over "$5" is "$5.50". A format that somebody chose may round.
std::optional<int32_t> PreciseFormOf(uint16_t own) {
    constexpr std::pair<InputKind, InputKind> kinds[] = {
        {InputKind::currency, InputKind::currencyWithDecimals},
        {InputKind::percent, InputKind::percentWithDecimals}};
    for (const auto& [whole, precise] : kinds)
        if (own == BuiltInFormatOfInputKind(whole)) return BuiltInFormatOfInputKind(precise);
    return {};
}

// The format that the form of the text asks for: of a date, a percentage, an amount in any currency.
std::optional<int32_t> SuggestedFormat(xlsWorkbook& workbook, const TypedValue& typed,
                                       std::u16string_view text) {
    // A suggestion that came with the value wins. Only a number without one has its text examined
    // for an amount, and a format found that way is added to the workbook.
    if (typed.suggestedFormat || !typed.value.isNumber()) return typed.suggestedFormat;
    const std::optional<xlsStringBuffer> code = codeOfAmount(withUsualSigns(text));
    const std::optional<xlsNumberFormat> format = code ? xlsNumberFormat::parse(*code) : std::nullopt;
    return format ? std::optional<int32_t>(workbook.addNumFormat(*format)) : std::nullopt;
}

// How much of a text is left at both ends after it was edited. Nothing if that is less than half of it: then
// it was typed anew.
struct KeptText {
    size_t start;
    size_t end;
};
std::optional<KeptText> KeptOf(std::u16string_view before, std::u16string_view after) {
    // "abcdef" edited to "abXdef" keeps 2 in front and 3 behind; 2 * 5 is not below 6, so it
    // counts as edited. With "abXYZ" only 2 are left, and 4 is below 6: typed anew. The backward
    // search stops at the kept start, so the two parts cannot overlap: "aa" to "aaa" gives 2 and
    // 0.
    const size_t start = std::ranges::mismatch(before, after).in1 - before.begin();
    const auto end =
        std::mismatch(before.rbegin(), before.rend() - start, after.rbegin(), after.rend() - start);
    size_t kept = end.first - before.rbegin();
    // The kept end must not begin with the second half of a surrogate pair, or a font could start
    // in the middle of a character.
    if (kept > 0 && IsLowSurrogate(after[after.size() - kept])) --kept;
    return 2 * (start + kept) < before.size() ? std::nullopt : std::optional(KeptText{start, kept});
}

// The fonts of a text that was edited. What stands in place of other text has the font in which that began.
RichRuns FontsAfterEdit(std::span<const RichRun> fonts, std::u16string_view before,
                        std::u16string_view after) {
    const std::optional<KeptText> kept = KeptOf(before, after);
    if (!kept) return nullptr;
    const size_t start = kept->start, oldEnd = before.size() - kept->end, newEnd = after.size() - kept->end;
    std::vector<RichRun> changed;
    for (const RichRun& run : fonts) {
        // From "abcdef" to "abXYdef", start is 2, oldEnd 3 and newEnd 4: a run at 2 stays and
        // covers "XY", and one at 4 moves to 5. Where text was only inserted, start equals oldEnd,
        // so a run that began there moves behind the insertion, which takes the font before it.
        const bool stays = run.start < start || (run.start == start && start < oldEnd);
        const size_t place = stays ? run.start : std::max<size_t>(run.start, oldEnd) - oldEnd + newEnd;
        if (place >= after.size()) break;
        // Runs that began within the replaced text all land on newEnd. The last one wins, since
        // its font was in force where the kept end begins.
        if (!changed.empty() && changed.back().start == place) changed.pop_back();
        changed.push_back({static_cast<uint16_t>(place), run.font});
    }
    return changed.empty() ? nullptr : std::make_shared<const std::vector<RichRun>>(std::move(changed));
}

void KeepFonts(const xlsCell& old, xlsCell& entered) {
    if (old.richRuns().empty() || !entered.value().isText()) return;
    const RefString text = entered.value().getText();
    entered.setRichText(text, FontsAfterEdit(old.richRuns(), old.value().getText().view(), text.view()));
}

// Whether the link stands for the text still. One that shows its own address leads to a new one.
bool FollowText(xlsHyperlink& link, std::u16string_view before, std::u16string_view after) {
    constexpr std::u16string_view kMail = u"mailto:";
    const std::u16string_view address = link.address.view();
    const bool isMail = address.starts_with(kMail);
    if (before.empty()) return false;
    // A link with a caption of its own survives as long as the caption counts as edited. Below
    // this line the text was the address itself, so the new text must look like an address too.
    if (address.substr(isMail ? kMail.size() : 0) != before) return KeptOf(before, after).has_value();
    if (after.find(' ') != after.npos || after.find(isMail ? '@' : '.') == after.npos) return false;
    link.address = RefString(xlsStringBuffer(isMail ? kMail : u"") + xlsStringBuffer(after));
    return true;
}

// Has to run before the new content is entered, because it reads the old text from the sheet.
// Links that reach beyond the cell, or beyond its merged block, are left alone; one that no longer
// fits the text, or whose cell is emptied, is removed.
void FollowText(xlsSheet& sheet, CellPosition at, std::u16string_view after, xlsSSUndoableEdit& edit) {
    const xlsCellRange cell = sheet.merged.enclose(xlsCellRange(at));
    const auto isOwn = [&](const xlsHyperlink& link) { return cell.containsRange(link.range); };
    if (std::ranges::none_of(sheet.hyperlinks, isOwn)) return;
    const RefString before = getEditText(sheet, at.row, at.col);
    edit.rememberValue(sheet, sheet.hyperlinks);
    for (xlsHyperlink& link : sheet.hyperlinks)
        if (isOwn(link) && (after.empty() || !FollowText(link, before.view(), after)))
            link.range = xlsCellRange::unset();
    std::erase_if(sheet.hyperlinks, [](const xlsHyperlink& link) { return link.range.isInvalid(); });
}

// The message for the user when the cell's value violates the rule; nothing when it satisfies it.
std::optional<xlsStringBuffer> Objection(xlsSheet& sheet, CellPosition at, const xlsValidationRule& rule) {
    const FormulaSite site(sheet, at.row, at.col);
    const xlsOperand result = sheet.workbook().getFormulaEngine().evaluateFormula(*rule.formula, site);
    if (result.isTrue()) return {};
    // The rule's formula can supply the message itself by resulting in a text. Otherwise the
    // rule's fixed text is used, and if that is empty, one that quotes the formula.
    const RefString& message = result.isText() ? result.getText() : rule.text;
    if (!message.isEmpty()) return xlsStringBuffer(message.view());
    return u"Validation rule " + xlsStringBuffer(formulaToText(*rule.formula, site).view()) + u" failed.";
}

bool EnterValue(xlsSheet& sheet, CellPosition at, xlsStringBuffer text, const xlsValidationRule& rule) {
    xlsWorkbook& workbook = sheet.workbook();
    // Read once before the first attempt, so that each attempt starts from the original format and
    // not from one that an earlier attempt brought along.
    const XFIndex format = sheet.getXFIndexAt(at.row, at.col);
    const xlsCell* existing = sheet.getCell(at.row, at.col);
    const std::optional<xlsCell> old = existing ? std::optional(*existing) : std::nullopt;
    const bool hadFormula = old && old->hasFormula();

    bool checks = rule.formula != nullptr;
    for (int32_t pass = 0; pass < kMostValidations; ++pass) {
        // A leading apostrophe does not count, as cellFromText strips it.
        if (std::ssize(text) - text.starts_with('\'') > xlsCell::kMaxTextLength) break;
        xlsCell& entered = sheet.createCellAt(at.row, at.col) = cellFromText(workbook, format, text);
        if (old) KeepFonts(*old, entered);
        if (hadFormula)
            workbook.markChanged();
        else
            workbook.markForRecalculation();
        // The cell is already written here, so a rule that refers to it sees the new value. Either
        // accepting verdict leads to another pass: after enterUnchecked that pass writes the cell
        // and returns without consulting the rule.
        std::optional<xlsStringBuffer> message = checks ? Objection(sheet, at, rule) : std::nullopt;
        if (!message) return true;
        const ValidationVerdict verdict = workbook.validateEntry(sheet, at, text, *message);
        if (verdict < ValidationVerdict::enterUnchecked) break;
        checks = verdict == ValidationVerdict::enterAndCheckAgain;
    }
    // Also reached when the attempts are used up. A cell that did not exist before is removed
    // again, not left behind empty.
    if (old)
        sheet.createCellAt(at.row, at.col) = *old;
    else
        sheet.cells.removeCells(xlsCellRange(at));
    return false;
}

// The text must not be empty: its first character is taken for the equals sign and dropped. The
// second attempt, with the usual signs, is made only if the text fails as it stands.
bool EnterFormula(xlsSheet& sheet, CellPosition at, std::u16string_view text, const ParseOptions& options) {
    if (!sheet.setFormula(at.row, at.col, text.substr(1), options) &&
        !sheet.setFormula(at.row, at.col, formulaWithUsualSigns(text.substr(1)), options))
        return false;
    if (sheet.getCellOrEmptyXF(at.row, at.col).quotePrefix)
        sheet.changeFormats(xlsCellRange(at), [](xlsXF& xf) { xf.quotePrefix = false; });
    // Also in a workbook with manual calculation.
    sheet.workbook().getFormulaEngine().calculateCell(sheet, at.row, at.col);
    sheet.applyAutoDateFormat(at.row, at.col);
    return true;
}

// What other programs copied often has two characters for a line end.
std::u16string WithLineFeeds(std::u16string_view text) {
    // "a\r\nb\rc" becomes "a\nb\nc": a carriage return before a line feed is dropped, a lone one
    // is replaced.
    std::u16string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != u'\r')
            plain += text[i];
        else if (i + 1 == text.size() || text[i + 1] != u'\n')
            plain += u'\n';
    }
    return plain;
}

}  // namespace

xlsCell cellFromText(xlsWorkbook& workbook, XFIndex format, std::u16string_view text) {
    // `text` refers to this string from here on, so it has to live until the end of the function.
    const std::u16string plain = WithLineFeeds(text);
    text = plain;
    const xlsXF before = workbook.getXF(format);
    xlsXF xf = before;
    xf.quotePrefix = text.starts_with('\'');
    if (xf.quotePrefix) text.remove_prefix(1);

    const xlsNumberFormat& own = workbook.getNumFormatOfXF(xf);
    // Behind an apostrophe or in a cell with a text format, nothing is parsed: "007" stays those
    // three characters. Text that parseTyped does not recognize ends up as text too.
    const bool staysText = xf.quotePrefix || own.getCategory() == FormatCategory::text;
    TypedValue typed =
        (staysText ? std::nullopt : parseTyped(workbook, own, text)).value_or(TypedValue{RefString(text)});
    if (typed.value.isNumber()) {
        double number = typed.value.getValue();
        const std::optional<int32_t> suggested = SuggestedFormat(workbook, typed, text);
        if (suggested) xf.numberFormat = FormatForTyped(workbook, xf.numberFormat, *suggested, number);
        const std::optional<int32_t> precise = PreciseFormOf(xf.numberFormat);
        // With precision as displayed the number is rounded to what the cell shows, so adding
        // decimals would be pointless. Otherwise 5.5 typed over "$5" keeps its value and the
        // format is extended.
        if (workbook.calculation.precisionAsDisplayed)
            number = workbook.getNumFormatOfXF(xf).roundToDisplayed(number);
        else if (precise && !suggested)
            xf.numberFormat = FormatForTyped(workbook, xf.numberFormat, *precise, number);
        typed.value = number;
    }
    xf.usedNumberFormat |= xf.numberFormat != before.numberFormat;
    if (!xf.wrapText && text.find(u'\n') != text.npos) xf.wrapText = xf.usedAlignment = true;
    if (xf.readingOrder == ReadingOrder::byContext && !text.empty() && IsHebrewOrArabic(text.front()))
        xf.readingOrder = ReadingOrder::rightToLeft;

    // An unchanged format keeps its index, so ordinary entries add nothing to the workbook's
    // formats.
    xlsCell cell(xf == before ? format : workbook.addXF(xf));
    cell.setValue(std::move(typed.value));
    return cell;
}

bool enterCellText(xlsSheet& sheet, CellPosition at, std::u16string_view text, xlsSSUndoableEdit& edit) {
    const xlsCell* cell = sheet.getCell(at.row, at.col);
    const bool isPlainText = cell && cell->value().isText() && !cell->hasFormula() && !cell->storedFormula();
    // Unchanged text ends here, before anything is remembered for undo.
    if (isPlainText && (cell->value().getText() == text || getEditText(sheet, at.row, at.col) == text))
        return true;

    // Both are created before the cell changes and completed after it, by join and refit below.
    const NewLines lines(sheet, xlsCellRange(at));
    const EditedRows row(sheet, at.row, at.row);
    edit.rememberCells(sheet, xlsCellRange(at));
    FollowText(sheet, at, text, edit);
    // Fetched before the entry, since the rule is found through the cell's format, which
    // EnterValue may replace.
    const xlsValidationRule rule =
        sheet.workbook().getValidationRuleOfXF(sheet.getCellOrEmptyXF(at.row, at.col));
    const bool isFormula =
        isTypedFormula(text) && sheet.getNumberFormatCategory(at.row, at.col) != FormatCategory::text;
    // Where formulas are iterated, they may well read their own cells.
    const ParseOptions options{.refuseOwnCell = !sheet.workbook().calculation.iterate};
    // Emptying a cell does not consult the rule. Where a rule has a formula, no formula can be
    // entered: text with a plain "=" is refused, and with a wide one it is tried as ordinary text
    // and checked.
    if (text.empty()) {
        clearRange(sheet, xlsCellRange(at), ClearMode::contents);
    } else if (!isFormula || rule.formula || !EnterFormula(sheet, at, text, options)) {
        // A heading may well begin with a wide "=".
        if ((isFormula && text.starts_with('=')) || !EnterValue(sheet, at, xlsStringBuffer(text), rule))
            return false;
    }
    lines.join(sheet, edit);
    makeRoomForNumbers(sheet, xlsCellRange(at), edit);
    row.refit(edit);
    sheet.markRowsChanged(at.row, at.row);
    return true;
}

bool enterArrayFormula(xlsSheet& sheet, const xlsCellRange& block, std::u16string_view text,
                       xlsSSUndoableEdit& edit) {
    // These refusals come before rememberCells, so they leave the undo record untouched.
    if (!isTypedFormula(text) || block.cellCount() > kLargestArray ||
        !sheet.merged.intersecting(block).empty())
        return false;
    edit.rememberCells(sheet, block);
    return EnterFormula(sheet, block.topLeft(), text, {.kind = FormulaKind::Array, .arrayBlock = block});
}

// Outstanding recalculation is done first where the workbook calculates automatically, so that the
// engine answers for the current formulas.
bool closesCircle(xlsSheet& sheet, CellPosition at) {
    sheet.workbook().recalculateIfAutomatic();
    return sheet.workbook().getFormulaEngine().isInCircle(sheet, at);
}

}  // namespace kx::sheet
