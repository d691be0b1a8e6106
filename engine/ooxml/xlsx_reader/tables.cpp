#include "engine/ooxml/xlsx_reader/tables.h"

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/filter_elements.h"
#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/text/reference_text.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::xlsx {

using namespace sheet;

namespace {

class TableHandler : public ElementHandler {
public:
    explicit TableHandler(XlsxTable& table) : m_table(table) {}

    void startElement(ElementEvent& event) override {
        constexpr intptr_t kWithinFilter = 1;
        const std::string_view name = XmlLocalName(event.name);
        const AttributeReader attributes(event);
        const std::optional<xlsCellRange> range = ParseRangeName(attributes.text("ref"));
        if (event.data1 == kWithinFilter) {
            m_table.isFilterShown &= attributes.text("uri") != kFilterNotShownExtension;
            ReadFilterElement(event, *m_table.filter);
        } else if (name == "table" && range) {
            m_table.name = Utf8ToEngineString(attributes.text("displayName"));
            m_table.range = *range;
            SetIfGiven(m_table.headerRows, attributes.number("headerRowCount", 0, 1));
            SetIfGiven(m_table.totalRows, attributes.number("totalsRowCount", 0, 1));
        } else if (name == "autoFilter" && range) {
            m_table.filter = xlsAutoFilter{.filterRange = *range};
            // Some programs include the totals, which must be neither hidden nor sorted.
            m_table.filter->filterRange.lastRow =
                std::clamp(m_table.range.lastRow - m_table.totalRows, range->firstRow, range->lastRow);
            event.data1 = kWithinFilter;
        } else if (name == "tableColumn") {
            m_table.columns.push_back(Utf8ToEngineString(attributes.text("name")));
        } else if (name == "extLst") {
            event.skip = true;
        }
    }

private:
    XlsxTable& m_table;
};

bool IsSameName(std::u16string_view a, std::u16string_view b) {
    return a.size() == b.size() && RefString(a).toUpper() == RefString(b).toUpper();
}

bool IsWordChar(char16_t unit) { return isIdentifierChar(unit) || unit == '.' || unit == '\\'; }

// A keyword such as "#Totals", or the name of a column.
struct Item {
    xlsStringBuffer text;
    bool isKeyword = false;
    // Where it stands in the formula, without brackets of its own.
    size_t start = 0, end = 0;
    bool hasBrackets = true;
};

// Up to the closing bracket. An apostrophe takes the next character as it is.
Item ReadItem(xlsString& text) {
    Item item{.isKeyword = text.peekIs('#'), .start = text.pos()};
    while (!text.atEnd() && !text.peekIs(']')) {
        text.accept('\'');
        if (!text.atEnd()) item.text += text.next();
    }
    item.end = text.pos();
    text.accept(']');
    return item;
}

constexpr std::u16string_view kBetweenItems = u" ,:";

// Some programs write "[[#This Row],Price]".
Item ReadItemWithoutBrackets(xlsString& text) {
    Item item{.start = text.pos(), .hasBrackets = false};
    while (!text.atEnd() && !text.peekIs(']') && !text.peekIs(',') && !text.peekIs(':'))
        item.text += text.next();
    item.end = text.pos();
    return item;
}

// From behind the opening bracket of "[Price]" or of "[[#This Row],[Price]:[Tax]]".
std::vector<Item> ReadItems(xlsString& text) {
    std::vector<Item> items;
    if (!text.peekIs('[') && !(text.peekIs(' ') && text.charAt(1) == '[')) {
        if (Item only = ReadItem(text); !only.text.empty()) items.push_back(std::move(only));
        return items;
    }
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

struct TableCells {
    xlsCellRange range;
    bool isOwnRow = false;
};

std::optional<TableCells> CellsOf(const XlsxTable& table, std::span<const Item> items,
                                  std::optional<int32_t> ownRow) {
    const auto [top, left, bottom, right] = table.range;
    const xlsCellRange data(top + table.headerRows, left, bottom - table.totalRows, right);
    // A name has its relative references from the first row on, wherever the table is.
    const int32_t row =
        data.contains(ownRow.value_or(data.firstRow), left) ? ownRow.value_or(data.firstRow) : -1;
    const std::pair<std::u16string_view, xlsCellRange> bands[] = {
        {u"#All", table.range},
        {u"#Data", data},
        {u"#Headers", {top, left, data.firstRow - 1, right}},
        {u"#Totals", {data.lastRow + 1, left, bottom, right}},
        {u"#This Row", {row, left, row, right}},
    };

    std::optional<xlsCellRange> rows, columns;
    bool isOwnRow = false;
    for (const Item& item : items) {
        if (item.isKeyword) {
            const auto band =
                std::ranges::find_if(bands, [&](auto& each) { return IsSameName(each.first, item.text); });
            if (band == std::end(bands)) return {};
            isOwnRow = band + 1 == std::end(bands);
            if (!band->second.isInvalid()) rows = band->second.united(rows.value_or(band->second));
        } else {
            const auto found = std::ranges::find_if(
                table.columns, [&](auto& each) { return IsSameName(each.view(), item.text); });
            if (found == table.columns.end()) return {};
            const int32_t col = left + static_cast<int32_t>(found - table.columns.begin());
            const xlsCellRange column(top, col, bottom, col);
            columns = column.united(columns.value_or(column));
        }
    }
    if (!rows && std::ranges::any_of(items, &Item::isKeyword)) return {};
    std::optional<xlsCellRange> cells = rows.value_or(data).intersect(columns.value_or(table.range));
    if (!cells) return {};
    if (isOwnRow && !ownRow) cells->firstRow = cells->lastRow = 0;
    return TableCells{*cells, isOwnRow};
}

void AppendColumnName(xlsStringBuffer& out, std::u16string_view name) {
    constexpr std::u16string_view kEscaped = u"[]#'";
    for (const char16_t unit : name) {
        if (kEscaped.find(unit) != kEscaped.npos) out += '\'';
        out += unit;
    }
}

void SkipQuoted(xlsString& text) {
    const char16_t quote = text.next();
    while (!text.atEnd() && text.next() != quote) {
    }
}

}  // namespace

void XlsxTables::readTablesOf(const xlsSheet& sheet, OpcPackage& package, const std::string& sheetPart) {
    for (const std::string& part : package.findParts(sheetPart, "table")) {
        XlsxTable table{&sheet};
        TableHandler handler(table);
        if (package.parseItem(part, {&handler}) && !table.name.isEmpty())
            m_tables.push_back(std::move(table));
    }
}

const XlsxTable* XlsxTables::find(std::u16string_view name, const xlsSheet* sheet, CellPosition cell) const {
    const auto found = std::ranges::find_if(m_tables, [&](const XlsxTable& table) {
        return name.empty() ? table.sheet == sheet && table.range.contains(cell)
                            : IsSameName(table.name.view(), name);
    });
    return found == m_tables.end() ? nullptr : &*found;
}

template <typename Replace>
RefString XlsxTables::replaceReferences(const RefString& formula, const xlsSheet* sheet, CellPosition cell,
                                        Replace replace) const {
    if (m_tables.empty()) return formula;
    xlsStringBuffer out;
    for (xlsString text(formula.view()); !text.atEnd();) {
        const size_t start = text.pos();
        const auto soFar = [&] { return formula.view().substr(start, text.pos() - start); };
        if (!IsWordChar(text.peek()) && !text.peekIs('[')) {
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
        const XlsxTable* table = isElsewhere ? nullptr : find(soFar(), sheet, cell);
        const std::vector<Item> items = text.accept('[') ? ReadItems(text) : std::vector<Item>();
        const bool goesOn = text.peekIs('!') || text.peekIs('(') || IsWordChar(text.peek());
        const std::optional<xlsStringBuffer> other =
            table && !goesOn ? replace(*table, items, soFar()) : std::nullopt;
        out += other ? std::u16string_view(*other) : soFar();
    }
    return RefString(out);
}

RefString XlsxTables::resolveReferences(const RefString& formula, const xlsSheet* sheet,
                                        CellPosition cell) const {
    const auto resolve = [&](const XlsxTable& table, const std::vector<Item>& items,
                             std::u16string_view) -> std::optional<xlsStringBuffer> {
        const std::optional<TableCells> cells =
            CellsOf(table, items, sheet ? std::optional(cell.row) : std::nullopt);
        if (!cells) return std::nullopt;
        xlsStringBuffer out;
        if (table.sheet != sheet) {
            AppendSheetName(out, table.sheet->name().view());
            out += '!';
        }
        const Absolute fixed{.row = !cells->isOwnRow, .column = true};
        AppendRangeRefA1(out, cells->range, fixed, fixed);
        return out;
    };
    return replaceReferences(formula, sheet, cell, resolve);
}

RefString XlsxTables::renameColumns(const RefString& formula, const xlsSheet* sheet,
                                    CellPosition cell) const {
    const auto rename = [&](const XlsxTable& table, const std::vector<Item>& items,
                            std::u16string_view reference) -> std::optional<xlsStringBuffer> {
        xlsStringBuffer out;
        const size_t start = static_cast<size_t>(reference.data() - formula.view().data());
        size_t done = start;
        for (const Item& item : items) {
            const auto former = std::ranges::find_if(
                table.formerColumns, [&](auto& each) { return IsSameName(each.view(), item.text); });
            if (item.isKeyword || former == table.formerColumns.end()) continue;
            const RefString& name = table.columns[static_cast<size_t>(former - table.formerColumns.begin())];
            if (name == *former) continue;
            out += formula.view().substr(done, item.start - done);
            if (!item.hasBrackets) out += '[';
            AppendColumnName(out, name.view());
            if (!item.hasBrackets) out += ']';
            done = item.end;
        }
        return out += formula.view().substr(done, start + reference.size() - done);
    };
    return replaceReferences(formula, sheet, cell, rename);
}

std::optional<xlsAutoFilter> XlsxTables::filterOn(const xlsSheet& sheet) const {
    const auto found = std::ranges::find_if(m_tables, [&](const XlsxTable& table) {
        return table.sheet == &sheet && table.filter && table.isFilterShown;
    });
    return found == m_tables.end() ? std::nullopt : found->filter;
}

}  // namespace kx::xlsx
