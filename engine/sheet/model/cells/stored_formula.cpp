/*
 * Edits formulas as text, without compiling them. A pass reads the string from left to right,
 * rewrites a reference or sheet name where one starts, and otherwise copies a token as it was
 * written. RewriteReferences does this for cells and RewriteSheetRuns for sheet names; FollowCells
 * builds on the first for cells that moved. RewriteAll carries a rewrite to the cells and defined
 * names of a workbook. Some tokens are told apart by the character before them, so they have to be
 * consumed whole and in order.
 */
#include "engine/sheet/model/cells/stored_formula.h"

#include "engine/common/text/characters.h"
#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/formula/moved_cells.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/text/reference_text.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {

namespace {

bool IsWordChar(char16_t unit) {
    return isIdentifierChar(unit) || unit == '.' || unit == '\\' || unit == '$';
}

// Reads on after the opening quote. A doubled quote stands for one in the text.
xlsStringBuffer ReadQuoted(xlsString& text, char16_t quote) {
    // accept takes a quote, and if a second one follows, next adds that one: 'It''s' gives It's. A
    // lone quote ends the loop. Without a closing quote the rest of the text is taken.
    xlsStringBuffer content;
    while (!text.atEnd() && (!text.accept(quote) || text.peekIs(quote))) content += text.next();
    return content;
}

void SkipBrackets(xlsString& text) {
    // Starts at 1 because the caller has taken the first bracket. For "[[a],[b]]" the depth goes
    // 2, 1, 2, 1, 0, so the inner brackets do not end it.
    for (int depth = 1; depth > 0 && !text.atEnd();) {
        char16_t unit = text.next();
        depth += (unit == '[') - (unit == ']');
    }
}

// Skips a string, an error value, an expression in brackets, a word, or one other character.
void SkipToken(xlsString& text) {
    // Error values come first: split up, #REF! would leave REF! to be read as the name of a sheet.
    // At least one character is taken in each case, which keeps the callers' loops moving.
    if (const std::optional<CellError> error = parseErrorText(text.restText())) {
        text.skip(ErrorText(*error).size());
    } else if (const char16_t unit = text.next(); unit == '"' || unit == '\'') {
        ReadQuoted(text, unit);
    } else if (unit == '[') {
        SkipBrackets(text);
    } else if (IsWordChar(unit)) {
        while (IsWordChar(text.peek())) text.advance();
    }
}

std::optional<TextReference> ReadReference(xlsString& text) {
    // Reading is done on a copy, and `text` moves on only when a reference was found. After
    // nullopt the caller can still skip the token from its start.
    xlsString ahead = text;
    const char16_t before = text.charAt(-1);
    TextReference reference;
    if (ahead.accept('\'')) {
        reference.sheet = ReadQuoted(ahead, '\'');
    } else {
        while (IsWordChar(ahead.peek())) reference.sheet += ahead.next();
    }
    if (ahead.accept('!')) {
        // The book in [Book]Sheet1!A1 and the first sheet in Jan:Mar!A1 were skipped as tokens
        // before, so the character in front tells of them. In quotes they are part of the name.
        reference.isElsewhere =
            before == ']' || before == ':' || reference.sheet.find_first_of(u"[:") != reference.sheet.npos;
    } else {
        reference.isElsewhere = before == '!';
        reference.sheet.clear();
        ahead = text;
    }
    std::optional<xlsRefParse> cells = parseReference(ahead);
    // Looks like a cell but is none: LOG10( is a function, A1:B2!C3 begins with two sheets, and
    // Tab1[ is a table.
    if (!cells || ahead.peekIs('(') || ahead.peekIs('!') || ahead.peekIs('[')) return std::nullopt;
    if (cells->range.firstCol >= kLargeGridColumns) return std::nullopt;  // a name such as XYZ12
    reference.cells = *cells;
    if (cells->isRange) ExtendToOurGrid(reference.cells.range);
    text = ahead;
    return reference;
}

// Handles the corner of a reference in a name; see kFarthestBack. What is no cell is returned as it is.
xlsStringBuffer CornerForOurGrid(std::u16string_view token) {
    xlsString text(token);
    const bool isColumnAbsolute = text.accept('$');
    int32_t column = 0;
    // Letters count in base 26 from A = 1, so AB is 1 * 26 + 2 = 28. The loop ends once the column
    // is too large, which keeps a long word from overflowing it.
    while (IsAsciiLetter(text.peek()) && column <= kLargeGridColumns)
        column = column * 26 + ToUpperChar(text.next()) - 'A' + 1;
    const bool isRowAbsolute = text.accept('$');
    const std::optional<int32_t> number =
        IsAsciiDigit(text.peek()) ? text.parseIntInRange(1, kLargeGridRows) : std::nullopt;
    if (column == 0 || column > kLargeGridColumns || !number || !text.atEnd()) return xlsStringBuffer(token);

    CellPosition cell{*number - 1, column - 1};
    // A relative corner near the far edge stands for a way back and keeps its distance from that
    // edge: row kLargeGridRows - 1 becomes kRowCount - 1. Absolute parts stay, as they name a
    // fixed row or column.
    if (!isRowAbsolute && cell.row >= kLargeGridRows - kFarthestBack) cell.row -= kLargeGridRows - kRowCount;
    if (!isColumnAbsolute && cell.col >= kLargeGridColumns - kFarthestBack)
        cell.col += kColumnCount - kLargeGridColumns;
    xlsStringBuffer out;
    AppendCellRefA1(out, cell, {isRowAbsolute, isColumnAbsolute});
    return out;
}

void AppendCells(xlsStringBuffer& out, const TextReference& reference) {
    const xlsRefParse& cells = reference.cells;
    xlsCellRange range = cells.range;
    // The rows beyond our grid belong to a range that reaches our last row. If a change has pulled
    // its end up, they are dropped.
    const int32_t rowsBelow = range.lastRow == kLastRow ? cells.rowsBelow : 0;
    auto appendLines = [&](auto append, int32_t first, bool firstAbsolute, int32_t last, bool lastAbsolute) {
        append(out.append(firstAbsolute, '$'), first);
        append(out.append(1, ':').append(lastAbsolute, '$'), last);
    };
    if (range.isInvalid()) {
        out += u"#REF!";
    } else if (range.spansAllColumns()) {
        appendLines(AppendRowNumber, range.firstRow, cells.first.row, range.lastRow + rowsBelow,
                    cells.last.row);
    } else if (range.spansAllRows() && rowsBelow == 0) {
        appendLines(AppendColumnLetters, range.firstCol, cells.first.column, WrittenLastColumn(range),
                    cells.last.column);
    } else {
        range.lastCol = WrittenLastColumn(range);
        range.lastRow += rowsBelow;
        AppendRangeRefA1(out, range, cells.first, cells.last, cells.isRange);
    }
}

// The sheets named before a "!": one, or the first and last of a run.
struct SheetRun {
    const xlsSheet* first;
    const xlsSheet* last;
};
// Returns the new text for them, with its "!"; nothing to keep the old text.
using RewriteSheets = std::function<std::optional<xlsStringBuffer>(SheetRun)>;

std::optional<SheetRun> ReadSheetRun(xlsString& text, const xlsWorkbook& workbook) {
    xlsString ahead = text;
    xlsStringBuffer names;
    if (ahead.accept('\'')) {
        names = ReadQuoted(ahead, '\'');
    } else {
        while (IsWordChar(ahead.peek()) || ahead.peekIs(':')) names += ahead.next();
    }
    if (!ahead.accept('!')) return std::nullopt;
    const size_t colon = names.find(':');
    const xlsSheet* first = workbook.findSheet(names.substr(0, colon));
    const xlsSheet* last = colon == names.npos ? first : workbook.findSheet(names.substr(colon + 1));
    if (!first || !last) return std::nullopt;
    text = ahead;
    // The run may be written from right to left; Mar:Jan is turned round, so that callers can rely
    // on `first` not coming after `last`.
    return first->index() <= last->index() ? SheetRun{first, last} : SheetRun{last, first};
}

xlsStringBuffer SheetRunText(std::u16string_view first, std::u16string_view last) {
    const bool quoted = needsQuotes(first) || needsQuotes(last);
    xlsStringBuffer text(quoted, '\'');
    appendQuotedName(text, first);
    if (last != first) appendQuotedName(text += ':', last);
    return text.append(quoted, '\'') += '!';
}

RefString RewriteSheetRuns(std::u16string_view formula, const xlsWorkbook& workbook,
                           const RewriteSheets& rewrite) {
    xlsStringBuffer out;
    for (xlsString text(formula); !text.atEnd();) {
        const size_t start = text.pos();
        const bool isInOtherBook = text.charAt(-1) == ']';
        std::optional<xlsStringBuffer> rewritten;
        // After "]" the names are sheets of another book. They are passed over, or a sheet of the
        // same name here would be taken for them.
        if (isInOtherBook && IsWordChar(text.peek())) {
            while (IsWordChar(text.peek()) || text.peekIs(':')) text.advance();
        } else if (const std::optional<SheetRun> run = ReadSheetRun(text, workbook)) {
            rewritten = rewrite(*run);
        } else {
            SkipToken(text);
        }
        out += rewritten ? *rewritten : formula.substr(start, text.pos() - start);
    }
    return RefString(out);
}

using PlaceOf = std::function<std::optional<ReferenceChange::Place>(xlsSheet&, const xlsCellRange&)>;

// For a formula that was on one sheet and is on another now, or on the same. Both are null for a name.
RefString FollowCells(std::u16string_view formula, const xlsWorkbook& workbook, xlsSheet* before,
                      const xlsSheet* after, const PlaceOf& placeOf) {
    return RewriteReferences(formula, [&](TextReference& reference) {
        // A reference without a sheet is on `before`. That is null for a defined name, whose
        // references without a sheet therefore stay as they are.
        xlsSheet* sheet = reference.sheet.empty() ? before : workbook.findSheet(reference.sheet);
        if (!sheet || reference.isElsewhere) return;
        const std::optional<ReferenceChange::Place> place = placeOf(*sheet, reference.cells.range);
        xlsCellRange& range = reference.cells.range;
        range = place ? place->range : xlsCellRange::unset();
        if (place && IsEmptyLikeLastColumn(*place->sheet, range))
            range.firstCol = range.lastCol = kLargeGridColumns - 1;
        // A sheet is named only where the text would now mean another one. When a formula goes
        // from Jan to Mar, a reference to cells left on Jan becomes Jan!A1, while cells now on Mar
        // need no name.
        if (place && place->sheet != (reference.sheet.empty() ? after : sheet))
            reference.sheet = place->sheet->name().view();
    });
}

// `rewrite` gets a formula and its cells, or null.
void RewriteAll(xlsWorkbook& workbook, AdjustRecorder* recorder,
                const std::function<RefString(std::u16string_view, const ReferenceChange::Place*)>& rewrite) {
    for (const auto& sheet : workbook.sheets()) {
        sheet->cells.forEachCell(xlsCellRange::wholeSheet(), [&](int32_t row, int32_t col, xlsCell& cell) {
            const StoredFormula* stored = cell.storedFormula();
            if (!stored) return;
            std::optional<xlsCellRange> block = stored->arrayBlock;
            // The block is laid where its cell is now: C3:D4 found at C5 becomes C5:D6.
            if (block) block->offset(row - block->firstRow, col - block->firstCol);
            const ReferenceChange::Place own{sheet.get(), block.value_or(xlsCellRange(row, col))};
            const RefString text = rewrite(stored->text.view(), &own);
            if (text == stored->text && block == stored->arrayBlock) return;
            // Comes before the new formula is set, while the cell still has the old one to record.
            if (recorder) recorder->cellWillChange(*sheet, row, col, nullptr);
            cell.setStoredFormula({text, block});
        });
    }
    for (int32_t i = 0; i < workbook.getNameCount(); ++i) {
        xlsDefinedName& name = *workbook.getName(i);
        const RefString text = rewrite(name.formulaText.view(), nullptr);
        if (recorder && text != name.formulaText) recorder->nameWillChange(name, name.getFormula());
        name.formulaText = text;
    }
}

}  // namespace

RefString RewriteReferences(std::u16string_view formula, const std::function<void(TextReference&)>& rewrite) {
    xlsStringBuffer out;
    for (xlsString text(formula); !text.atEnd();) {
        size_t start = text.pos();
        if (std::optional<TextReference> old = ReadReference(text)) {
            TextReference now = *old;
            rewrite(now);
            // A range that starts past the columns of XLSX cannot be written in it and becomes
            // #REF!; one that has grown past them is cut at the last.
            if (now.cells.range.firstCol >= kLargeGridColumns) now.cells.range = xlsCellRange::unset();
            if (now.cells.range.lastCol >= kLargeGridColumns && old->cells.range.lastCol < kLargeGridColumns)
                now.cells.range.lastCol = kLargeGridColumns - 1;
            // Just the sheet, the range and the rows below it are compared. A `rewrite` that
            // changes nothing but absolute marks has no effect.
            if (now.sheet != old->sheet || now.cells.range != old->cells.range ||
                now.cells.rowsBelow != old->cells.rowsBelow) {
                if (!now.sheet.empty()) AppendSheetName(out, now.sheet);
                out.append(!now.sheet.empty(), '!');
                AppendCells(out, now);
                continue;
            }
        } else {
            SkipToken(text);
        }
        out += formula.substr(start, text.pos() - start);
    }
    return RefString(out);
}

void ForEachNameIn(std::u16string_view formula, const std::function<void(std::u16string_view)>& visit) {
    for (xlsString text(formula); !text.atEnd();) {
        const size_t start = text.pos();
        // In SUM(Rate,Sheet1!Total) just Rate is visited: SUM comes before "(", Sheet1 before "!",
        // and Total after it. A1 would be visited too, so `visit` has to tell cells from names.
        const bool isQualified = text.charAt(-1) == '!';
        SkipToken(text);
        if (IsWordChar(formula[start]) && !isQualified && !text.peekIs('(') && !text.peekIs('!'))
            visit(formula.substr(start, text.pos() - start));
    }
}

// A range is handled corner by corner, since ":" ends a token. Words before "(" or "!" are
// functions and sheets, which may look like cells, as LOG10 does.
RefString NameForOurGrid(std::u16string_view formula) {
    xlsStringBuffer out;
    for (xlsString text(formula); !text.atEnd();) {
        const size_t start = text.pos();
        SkipToken(text);
        const std::u16string_view token = formula.substr(start, text.pos() - start);
        out += text.peekIs('(') || text.peekIs('!') ? xlsStringBuffer(token) : CornerForOurGrid(token);
    }
    return RefString(out);
}

bool IsEmptyLikeLastColumn(xlsSheet& sheet, const xlsCellRange& beyond) {
    xlsCellRange last = beyond;
    last.firstCol = last.lastCol = kLargeGridColumns - 1;
    // Both places have to be blank, since the reference then points to another column; a value in
    // either could change the result.
    return beyond.firstCol >= kLargeGridColumns && beyond.getColCount() == 1 && isRangeBlank(sheet, beyond) &&
           isRangeBlank(sheet, last);
}

RefString OffsetFormulaText(std::u16string_view text, int32_t rows, int32_t columns) {
    return RewriteReferences(text, [&](TextReference& reference) {
        auto& [range, isRange, first, last, rowsBelow] = reference.cells;
        // An area to the end of the sheet still ends there.
        const bool isToLastColumn = range.firstCol < kLastColumn && range.lastCol == kLastColumn;
        const int32_t bottom = range.lastRow + rowsBelow;
        const bool isToLastRow = range.firstRow < kLastRow && IsEndOfSheet(bottom);
        range.firstRow += first.row ? 0 : rows;
        range.firstCol += first.column ? 0 : columns;
        range.lastCol += last.column || isToLastColumn ? 0 : columns;
        range.lastRow = bottom + (last.row || isToLastRow ? 0 : rows);
        rowsBelow = isRange ? RowsBelowOurGrid(range.lastRow) : 0;
        range.lastRow -= rowsBelow;
        // With a fixed end the moving one can pass it: A1:A$5 six rows further down is A7:A$5,
        // written as A$5:A7. The marks change places with their ends.
        if (range.firstRow > range.lastRow)
            std::swap(range.firstRow, range.lastRow), std::swap(first.row, last.row);
        if (range.firstCol > range.lastCol)
            std::swap(range.firstCol, range.lastCol), std::swap(first.column, last.column);
    });
}

RefString MovedFormulaText(std::u16string_view text, const MovedCells& cells) {
    return FollowCells(
        text, cells.to.workbook(), &cells.from, &cells.to,
        [&](xlsSheet& sheet, const xlsCellRange& range) { return cells.placeOf(sheet, range); });
}

void AdjustStoredFormulas(xlsWorkbook& workbook, const ReferenceChange& change, AdjustRecorder* recorder) {
    RewriteAll(workbook, recorder, [&](std::u16string_view formula, const ReferenceChange::Place* own) {
        xlsSheet* const sheet = own ? own->sheet : nullptr;
        return FollowCells(formula, workbook, sheet, sheet, [&](xlsSheet& other, const xlsCellRange& range) {
            return change.adjustRange(other, range, own);
        });
    });
}

void RewriteStoredFormulas(xlsWorkbook& workbook, const FormulaRewrite& rewrite, AdjustRecorder* recorder) {
    RewriteAll(workbook, recorder,
               [&](std::u16string_view formula, const ReferenceChange::Place*) { return rewrite(formula); });
}

FormulaRewrite RenamingSheet(const xlsSheet& renamed, const RefString& newName) {
    // The sheet is held by reference, so it must outlive the returned function. It must also keep
    // its old name while that is used, as formulas still find it by that.
    return [&renamed, newName](std::u16string_view formula) {
        const auto nameOf = [&](const xlsSheet* sheet) {
            return (sheet == &renamed ? newName : sheet->name()).view();
        };
        return RewriteSheetRuns(formula, renamed.workbook(),
                                [&](SheetRun run) -> std::optional<xlsStringBuffer> {
                                    // A renamed sheet in the middle of a run is not written in the
                                    // formula, so the text stays.
                                    if (run.first != &renamed && run.last != &renamed) return std::nullopt;
                                    return SheetRunText(nameOf(run.first), nameOf(run.last));
                                });
    };
}

FormulaRewrite RemovingSheets(const xlsWorkbook& workbook, int32_t first, int32_t last) {
    const auto isDeleted = [=](const xlsSheet* sheet) {
        return sheet->index() >= first && sheet->index() <= last;
    };
    const RewriteSheets remove = [=, &workbook](SheetRun run) -> std::optional<xlsStringBuffer> {
        // The deleted sheets are adjacent, so with both ends gone nothing of the run is left.
        // #REF! takes the place of the names and their "!", as in #REF!A1.
        if (isDeleted(run.first) && isDeleted(run.last)) return xlsStringBuffer(ErrorText(CellError::Ref));
        // The other end lies beyond the deleted sheets, so the neighbour exists. Deleting sheets 1
        // to 2 turns a run of 2 to 4 into 3 to 4, and 0 to 1 into sheet 0 alone.
        if (isDeleted(run.first))
            run.first = workbook.getSheet(last + 1);
        else if (isDeleted(run.last))
            run.last = workbook.getSheet(first - 1);
        else
            return std::nullopt;
        return SheetRunText(run.first->name().view(), run.last->name().view());
    };
    return [remove, &workbook](std::u16string_view formula) {
        return RewriteSheetRuns(formula, workbook, remove);
    };
}

}  // namespace kx::sheet
