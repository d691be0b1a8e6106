/*
 * Reads the bracketed part of table references, resolves it to cells and writes such references
 * again. ReadTableItems splits the text into items, FindTableCells turns these into a range with
 * the rows and columns that they stand for, and AppendTableReference spells that result out.
 * WithTablesOfToday works on the text of a whole formula instead: it copies what is no table
 * reference, and uses the offsets kept in the items to exchange names in place, or writes plain
 * cells. The offsets count from the start of the scanned text, so items and text belong together.
 */
#include "engine/sheet/formula/table_reference.h"

#include <algorithm>

#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {

namespace {

constexpr std::u16string_view kBetweenItems = u" ,:";
constexpr std::u16string_view kOwnRow = u"#This Row";

struct Keyword {
    std::u16string_view text;
    TableRows rows;
};
// AppendTableReference writes the keywords of a combination in this order, so headings come before
// data and data before totals.
constexpr Keyword kKeywords[] = {{u"#All", TableRows::all},
                                 {u"#Headers", TableRows::headings},
                                 {u"#Data", TableRows::data},
                                 {u"#Totals", TableRows::totals},
                                 {kOwnRow, TableRows::own}};

bool IsWordChar(char16_t unit) { return isIdentifierChar(unit) || unit == '.' || unit == '\\'; }

// Up to the closing bracket. An apostrophe takes the next character as it is.
TableItem ReadItem(xlsString& text) {
    // The caller has consumed the opening bracket. An escaped "'#" starts with the apostrophe, so
    // "'#Items" is a column named "#Items" and no keyword.
    TableItem item{.isKeyword = text.peekIs('#'), .start = text.pos()};
    while (!text.atEnd() && !text.peekIs(']')) {
        // Dropping the apostrophe here and taking the next character unseen lets "a']b" be read as
        // "a]b" instead of ending at the first bracket.
        text.accept('\'');
        if (!text.atEnd()) item.text += text.next();
    }
    // Start and end enclose the raw text with its apostrophes, which can be longer than the
    // unescaped `text`.
    item.end = text.pos();
    text.accept(']');
    return item;
}

// Some programs write "[[#This Row],Price]".
TableItem ReadItemWithoutBrackets(xlsString& text) {
    // The character that ends the name is left for ReadTableItems. That function calls this one
    // only on a character that is no bracket or separator, so at least one is consumed and its
    // loop moves on.
    TableItem item{.start = text.pos(), .hasBrackets = false};
    while (!text.atEnd() && !text.peekIs(']') && !text.peekIs(',') && !text.peekIs(':'))
        item.text += text.next();
    item.end = text.pos();
    return item;
}

std::optional<int32_t> IndexOf(std::span<const RefString> names, std::u16string_view name) {
    const auto found = std::ranges::find_if(
        names, [&](const RefString& each) { return equalsIgnoreCase(each.view(), name); });
    return found == names.end() ? std::nullopt : std::optional(static_cast<int32_t>(found - names.begin()));
}

// Also by the name that it has in the file, whose other sheets may be read when the heading is another one.
std::optional<int32_t> ColumnOf(const PlacedTable& table, std::span<const RefString> names,
                                std::u16string_view name) {
    // A heading of today wins over a name from the file, even if the two belong to different
    // columns.
    if (const std::optional<int32_t> column = IndexOf(names, name)) return column;
    std::vector<RefString> before;
    for (const xlsTable::Column& column : table.table->columns) before.push_back(column.name);
    return IndexOf(before, name);
}

void AppendColumnName(xlsStringBuffer& out, std::u16string_view name) {
    // ReadItem undoes this: "Tax [%]" is written "Tax '[%']" and read back as it was.
    constexpr std::u16string_view kEscaped = u"[]#'@";
    for (const char16_t unit : name) {
        if (kEscaped.find(unit) != kEscaped.npos) out += '\'';
        out += unit;
    }
}

void AppendItem(xlsStringBuffer& out, std::u16string_view name) {
    out += '[';
    AppendColumnName(out, name);
    out += ']';
}

// Stands on the opening quote. A doubled quote inside a literal ends this call and starts the next
// one, so the caller copies "a""b" in two pieces with the same result. A literal without an end
// reaches to the end of the text.
void SkipQuoted(xlsString& text) {
    const char16_t quote = text.next();
    while (!text.atEnd() && text.next() != quote) {
    }
}

// A reference as it was written, with other names where they have changed.
void AppendWithNames(xlsStringBuffer& out, std::u16string_view reference, size_t start,
                     std::span<const TableItem> items, const PlacedTable& table, std::u16string_view name) {
    const std::vector<RefString> names = columnNames(*table.sheet, *table.table);
    // A reference without a table name, such as "[@Price]", stays without one.
    xlsStringBuffer today(name.empty() ? name : table.table->name.view());
    // Counts the characters of `reference` that are already dealt with; the old table name is the
    // first of them.
    size_t done = name.size();
    for (const TableItem& item : items) {
        if (item.isKeyword) continue;
        const std::optional<int32_t> column = ColumnOf(table, names, item.text);
        // Returns before `today` is appended, so one lost column turns the whole reference into
        // #REF! rather than a part of it.
        if (!column) {
            out += ErrorText(CellError::Ref);
            return;
        }
        const RefString& nameToday = names[static_cast<size_t>(*column)];
        if (nameToday == std::u16string_view(item.text)) continue;
        // Item offsets count from the start of the formula, `done` from the start of the
        // reference. In "1+Sales[Price]" start is 2, done is 5 and the item starts at 8, so 8 - 2
        // - 5 = 1 character is copied, the bracket. The item ends at 13, done becomes 11, and the
        // final "]" is left for the end.
        today += reference.substr(done, item.start - start - done);
        // The new name may contain blanks or commas, which would end or split an item without
        // brackets.
        if (!item.hasBrackets) today += '[';
        AppendColumnName(today, nameToday.view());
        if (!item.hasBrackets) today += ']';
        done = item.end - start;
    }
    out += today += reference.substr(done);
}

void AppendCellsOf(xlsStringBuffer& out, const PlacedTable& table, std::span<const TableItem> items,
                   const FormulaSite& site) {
    const std::optional<TableCells> cells =
        table ? FindTableCells(table, items, site.sheet ? std::optional(site.row) : std::nullopt)
              : std::nullopt;
    // The row stays relative for the formula's own row, so that the reference still means the own
    // row when the formula is copied down.
    const Absolute fixed{.row = cells && cells->part.rows != TableRows::own, .column = true};
    if (cells)
        AppendSheetRangeRef(out, table.sheet->name().view(), cells->range, fixed, fixed);
    else
        out += ErrorText(CellError::Ref);
}

}  // namespace

// With an empty name and no sheet in the site, the result holds no table, which callers have to
// check.
PlacedTable TableNamed(std::u16string_view name, const FormulaSite& site) {
    if (!name.empty()) return findTable(*site.workbook, name);
    return {site.sheet, site.sheet ? findTableAround(*site.sheet, {site.row, site.column}) : nullptr};
}

std::vector<TableItem> ReadTableItems(xlsString& text) {
    std::vector<TableItem> items;
    const bool isOwnRow = text.accept('@');
    // The offsets stay 0 here, which does no harm because AppendWithNames passes over keywords.
    if (isOwnRow) items.push_back({.text = xlsStringBuffer(kOwnRow), .isKeyword = true});
    // Without inner brackets the content is one item, as in "Price", "#Totals" or "@Price", and
    // ReadItem takes the closing bracket too. "Sales[]" gives no items, which FindTableCells takes
    // as the data of all columns.
    if (!text.peekIs('[') && !(text.peekIs(' ') && text.charAt(1) == '[')) {
        if (TableItem only = ReadItem(text); !only.text.empty()) items.push_back(std::move(only));
        return items;
    }
    // Ends behind the outer bracket. A colon is skipped like a comma, since FindTableCells spans
    // the columns from the first to the last in either case.
    while (!text.atEnd() && !text.accept(']')) {
        if (text.accept('['))
            items.push_back(ReadItem(text));
        else if (kBetweenItems.find(text.peek()) != kBetweenItems.npos)
            text.advance();
        else
            items.push_back(ReadItemWithoutBrackets(text));
    }
    return items;
}

std::optional<TableCells> FindTableCells(const PlacedTable& placed, std::span<const TableItem> items,
                                         std::optional<int32_t> ownRow) {
    // The table and its sheet are dereferenced unchecked, so the caller must have found a table.
    const xlsTable& table = *placed.table;
    const std::vector<RefString> names = columnNames(*placed.sheet, table);
    TablePart part{.table = table.id};
    std::optional<xlsCellRange> columns;
    for (const TableItem& item : items) {
        if (item.isKeyword) {
            const auto keyword = std::ranges::find_if(
                kKeywords, [&](const Keyword& each) { return equalsIgnoreCase(each.text, item.text); });
            if (keyword == std::end(kKeywords)) return std::nullopt;
            // Keywords add up: "[#Headers],[#Data]" gives the rows of both.
            part.rows = part.rows | keyword->rows;
        } else {
            const std::optional<int32_t> index = ColumnOf(placed, names, item.text);
            if (!index) return std::nullopt;
            const int32_t col = table.range.firstCol + *index;
            const xlsCellRange column(table.range.firstRow, col, table.range.lastRow, col);
            // Grows to the rectangle around the columns, in whichever order they are named. In a
            // table that starts at column 3, the items with index 3 and 1 give columns 4 to 6.
            columns = column.united(columns.value_or(column));
        }
    }
    if (part.rows == TableRows::none) part.rows = TableRows::data;
    part.hasColumns = columns.has_value();
    // A defined name has no row of its own, so the first data row is used until the columns are
    // cut out.
    std::optional<xlsCellRange> cells = table.rows(part.rows, ownRow.value_or(table.dataRows().firstRow));
    if (cells && columns) cells = cells->intersect(*columns);
    if (!cells) return std::nullopt;
    // Must follow the intersection: for a table in rows 4 to 9, row 0 would have no cells in
    // common with its columns.
    if (part.rows == TableRows::own && !ownRow) cells->firstRow = cells->lastRow = 0;
    return TableCells{part, *cells};
}

void AppendTableReference(xlsStringBuffer& out, const PlacedTable& placed, const TableCells& cells,
                          const FormulaSite& site, bool isForFile) {
    const auto& [sheet, table] = placed;
    const auto& [part, range] = cells;
    const std::vector<RefString> names = columnNames(*sheet, *table);
    xlsStringBuffer columns;
    if (part.hasColumns) {
        const auto nameOf = [&](int32_t col) {
            // Needs a range within the table, as FindTableCells returns it; other columns would
            // index past the names.
            return names[static_cast<size_t>(col - table->range.firstCol)].view();
        };
        AppendItem(columns, nameOf(range.firstCol));
        if (range.lastCol > range.firstCol) AppendItem(columns += ':', nameOf(range.lastCol));
    }
    // Files get the long form "[#This Row]" from the keyword table below instead of "@".
    const bool isOwnRow = part.rows == TableRows::own && !isForFile;
    const bool isWithin = site.sheet == sheet && table->range.contains(site.row, site.column);
    if (!isOwnRow || !isWithin) out += table->name.view();
    if (isOwnRow) {
        // "[@Price]" needs no brackets of its own.
        const bool isWord = part.hasColumns && range.firstCol == range.lastCol &&
                            std::ranges::all_of(columns.substr(1, columns.size() - 2), isIdentifierChar);
        // `columns` already has brackets: "[Price]" becomes "[@Price]", "[Unit price]" becomes
        // "[@[Unit price]]", and no columns at all give "[@]".
        out += u"[@";
        out += isWord ? columns.substr(1, columns.size() - 2) : columns;
        out += ']';
        return;
    }
    xlsStringBuffer rows;
    if (part.rows == TableRows::all)
        rows = u"[#All]";
    else if (part.rows != TableRows::data)
        for (const auto& [text, each] : kKeywords)
            if (each != TableRows::all && (part.rows | each) == part.rows)
                rows.append(!rows.empty(), ',').append(u"[").append(text) += ']';
    // A single item needs no outer brackets, as in "Sales[Price]", but a span does, as in
    // "Sales[[Price]:[Tax]]". Searching for "]:[" finds only real spans, because brackets within a
    // name have an apostrophe before them.
    const bool isOne =
        rows.empty() ? columns.find(u"]:[") == columns.npos : columns.empty() && rows.find(',') == rows.npos;
    if (rows.empty() && columns.empty()) {
        out += isForFile ? u"[]" : u"";
        return;
    }
    if (isOne) {
        out += rows.empty() ? columns : rows;
        return;
    }
    // Gives, for example, "[[#Totals],[Price]:[Tax]]".
    out += '[';
    out += rows;
    out.append(!rows.empty() && !columns.empty(), ',') += columns;
    out += ']';
}

RefString WithTablesOfToday(const RefString& formula, const FormulaSite& site, bool namesTables,
                            std::u16string_view original, const PlacedTable& copy) {
    xlsStringBuffer out;
    for (xlsString text(formula.view()); !text.atEnd();) {
        const size_t start = text.pos();
        const auto soFar = [&] { return formula.view().substr(start, text.pos() - start); };
        if (!IsWordChar(text.peek()) && !text.peekIs('[')) {
            // Quoted text is copied as a whole, so that "Sales[Price]" within a string literal is
            // not taken for a reference.
            if (text.peekIs('"') || text.peekIs('\''))
                SkipQuoted(text);
            else
                text.advance();
            out += soFar();
            continue;
        }
        // What follows a "!" or a "]" lies in another workbook, and what precedes a "!" names one or a sheet.
        const bool isElsewhere = text.charAt(-1) == '!' || text.charAt(-1) == ']';
        while (IsWordChar(text.peek())) text.advance();
        const std::u16string_view name = soFar();
        const bool hasItems = text.accept('[');
        // Read even if the result is not used, because this moves the scanner behind the closing
        // bracket.
        const std::vector<TableItem> items = hasItems ? ReadTableItems(text) : std::vector<TableItem>();
        // In "[Book.xlsx]Sheet1!A1" the bracket is followed by a word, so it names a workbook and
        // no column. It is copied as it is, and the next pass sees the "]" before "Sheet1" and
        // leaves that alone too.
        const bool goesOn = text.peekIs('!') || text.peekIs('(') || IsWordChar(text.peek());
        if (!hasItems || isElsewhere || goesOn) {
            out += soFar();
            continue;
        }
        const PlacedTable table = copy && equalsIgnoreCase(name, original) ? copy : TableNamed(name, site);
        if (table && namesTables)
            AppendWithNames(out, soFar(), start, items, table, name);
        else
            AppendCellsOf(out, table ? table : findTable(*site.workbook, name, true), items, site);
    }
    return RefString(out);
}

}  // namespace kx::sheet
