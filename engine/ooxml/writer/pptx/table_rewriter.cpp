#include "engine/ooxml/writer/pptx/table_rewriter.h"

#include <algorithm>

#include "engine/common/text/text_match.h"
#include "engine/ooxml/writer/pptx/text_rewriter.h"

namespace kx::pptx {

namespace {

struct Grid {
    explicit Grid(XmlSource table)
        : columns(table.child("tblGrid").children("gridCol")), rows(table.children("tr")) {
        for (const XmlSource& row : rows) cells.push_back(row.children("tc"));
    }

    bool hasFormOf(const Grid& other) const {
        return !rows.empty() && rows.size() == other.rows.size() && columns.size() == other.columns.size() &&
               std::ranges::all_of(cells, [&](const auto& row) { return row.size() == columns.size(); });
    }

    // The text of each row, or of each column.
    std::vector<std::u32string> texts(bool ofRows) const {
        std::vector<std::u32string> all(ofRows ? rows.size() : columns.size());
        for (size_t row = 0; row < rows.size(); ++row)
            for (size_t column = 0; column < std::min(columns.size(), cells[row].size()); ++column)
                for (const XmlSource& text : cells[row][column].descendants("t"))
                    all[ofRows ? row : column].append(text.content().begin(), text.content().end());
        return all;
    }

    std::vector<XmlSource> columns, rows;
    std::vector<std::vector<XmlSource>> cells;
};

std::vector<MatchedItem> MatchLines(const Grid& before, const Grid& after, bool areRows) {
    const std::vector<std::u32string> old = before.texts(areRows), now = after.texts(areRows);
    if (old.size() != now.size()) return MatchItems(old, now);
    std::vector<MatchedItem> origins;
    for (size_t i = 0; i < now.size(); ++i) origins.push_back({i, true});
    return origins;
}

// The extensions of a row or column hold its id.
std::string WithoutIdentity(std::string line, const MatchedItem& origin) {
    return origin.isKept ? line : WithChild({line}, "extLst", "");
}

XmlSource FillOf(XmlSource cell) {
    for (const XmlSource& property : cell.child("tcPr").children())
        if (property.name().ends_with("Fill")) return property;
    return {};
}

bool IsOn(XmlSource element, std::string_view flag) {
    const std::string_view value = element.attribute(flag).value_or("0");
    return value == "1" || value == "true";
}

// Which look the table's style has for each row, or each column: that of the first, the last, or every other
// one.
class StyledLines {
public:
    static StyledLines Rows(XmlSource table) { return {table, "firstRow", "lastRow", "bandRow"}; }
    static StyledLines Columns(XmlSource table) { return {table, "firstCol", "lastCol", "bandCol"}; }

    enum class Look : uint8_t { even, odd, first, last };
    Look lookOf(size_t line, size_t count) const {
        if (m_hasFirst && line == 0) return Look::first;
        if (m_hasLast && line + 1 == count) return Look::last;
        return m_hasBands && line % 2 == 1 ? Look::odd : Look::even;
    }

private:
    StyledLines(XmlSource table, std::string_view first, std::string_view last, std::string_view bands)
        : m_hasFirst(IsOn(table.child("tblPr"), first)),
          m_hasLast(IsOn(table.child("tblPr"), last)),
          m_hasBands(IsOn(table.child("tblPr"), bands)) {}

    bool m_hasFirst, m_hasLast, m_hasBands;
};

// The cell as it would have been read in another row: without a fill of its own, it has the one that the
// style gives to every other row. If no row tells which that is, the cell has to name its own.
std::string AsInRow(size_t row, const Grid& own, const Grid& before, size_t old, size_t column,
                    XmlSource after, bool changesLook) {
    const XmlSource cell = before.cells[old][column], properties = cell.child("tcPr");
    if (FillOf(own.cells[old][column])) return std::string(cell.text);
    const std::string_view fill = FillOf(after).text;
    for (const size_t other : {old - 1, old + 1}) {
        if (other < own.rows.size() && other % 2 == row % 2 &&
            FillOf(before.cells[other][column]).text == fill && !FillOf(own.cells[other][column]))
            return WithChild(cell, "tcPr", WithChild(properties, "solidFill", fill));
    }
    const XmlSource known = FillOf(cell);
    return changesLook && known ? WithChild(cell, "tcPr", WithChild(properties, known.name(), ""))
                                : std::string(cell.text);
}

// Everything by which a cell looks differs from this one, so a change of it names all that.
std::string WithoutLook(XmlSource cell) {
    std::string text(cell.text);
    for (const std::string_view look : {"tcPr", "rPr", "endParaRPr"})
        text = XmlSource{text}.withDescendants(
            look, [](XmlSource element) { return '<' + std::string(element.qualifiedName()) + "/>"; });
    return text;
}

// Whether the row or column before this one is the same as ever.
bool HasOldNeighbour(const std::vector<MatchedItem>& lines, size_t line, size_t countBefore) {
    if (line == lines.size()) return lines.back().isKept && lines.back().index + 1 == countBefore;
    if (!lines[line].isKept) return false;
    return line == 0 ? lines[0].index == 0
                     : lines[line - 1].isKept && lines[line - 1].index + 1 == lines[line].index;
}

// One of these borders may have come from a neighbour that is elsewhere now, so the cell has to name it.
std::string WithoutBorders(std::string cell, std::string_view before, bool hasOldBefore,
                           std::string_view behind, bool hasOldBehind) {
    const XmlSource properties = XmlSource{cell}.child("tcPr"), one = properties.child(before),
                    other = properties.child(behind);
    if (!one || !other || one.withName("a:ln") == other.withName("a:ln")) return cell;
    std::string left(properties.text);
    if (!hasOldBefore) left = WithChild({left}, before, "");
    if (!hasOldBehind) left = WithChild({left}, behind, "");
    return WithChild({cell}, "tcPr", left);
}

std::string RewriteCell(XmlSource source, const Change& change) {
    const auto isCovered = [](XmlSource cell) {
        return cell.attribute("hMerge") || cell.attribute("vMerge");
    };
    if (change.isNone()) return std::string(source.text);
    if (isCovered(change.before) != isCovered(change.after)) return std::string(change.after.text);
    const std::string cell = MergeElement(source, change, "txBody tcPr");
    const std::string looked = WithMergedChild({cell}, "tcPr", change);
    const Change text = change.child("txBody");
    if (text.isNone()) return looked;
    const XmlSource box = XmlSource{looked}.child("tcPr");
    const bool isBlockCentred = IsOn(box, "anchorCtr");
    const std::string plain =
        isBlockCentred ? WithChild({looked}, "tcPr", box.withAttribute("anchorCtr", "0")) : looked;
    return WithChild(
        {plain}, "txBody",
        RewriteText(source.child("txBody"), text, TextChanges::all, {.isBlockCentred = isBlockCentred}).body);
}

}  // namespace

std::string RewriteTable(XmlSource source, const Change& change) {
    const Grid own(source), before(change.before), after(change.after);
    const std::string properties(source.child("tblPr").text);
    // The model's grid only has lines at which a cell ends, so it may differ from the file's.
    if (!own.hasFormOf(before) || !before.hasFormOf(own) || !after.hasFormOf(after) || own.columns.empty())
        return Replaced(change.after.text, change.after.child("tblPr").text, properties);

    const std::vector<MatchedItem> rows = MatchLines(before, after, true),
                                   columns = MatchLines(before, after, false);
    const StyledLines styledRows = StyledLines::Rows(source), styledColumns = StyledLines::Columns(source);
    std::string grid, content;
    for (size_t x = 0; x < columns.size(); ++x) {
        const size_t old = columns[x].index;
        grid += WithoutIdentity(MergeElement(own.columns[old], {before.columns[old], after.columns[x]}),
                                columns[x]);
    }
    for (size_t y = 0; y < rows.size(); ++y) {
        const size_t old = rows[y].index;
        const bool changesLook = styledRows.lookOf(y, rows.size()) != styledRows.lookOf(old, own.rows.size());
        std::string cells;
        for (size_t x = 0; x < columns.size(); ++x) {
            const size_t column = columns[x].index;
            // Its style may give it another look here, so it has to name its own.
            const bool isRestyled =
                styledColumns.lookOf(x, columns.size()) != styledColumns.lookOf(column, own.columns.size());
            std::string cell = isRestyled
                                   ? WithoutLook(before.cells[old][column])
                                   : AsInRow(y, own, before, old, column, after.cells[y][x], changesLook);
            cell = WithoutBorders(cell, "lnL", HasOldNeighbour(columns, x, own.columns.size()), "lnR",
                                  HasOldNeighbour(columns, x + 1, own.columns.size()));
            cell = WithoutBorders(cell, "lnT", HasOldNeighbour(rows, y, own.rows.size()), "lnB",
                                  HasOldNeighbour(rows, y + 1, own.rows.size()));
            cells += RewriteCell(own.cells[old][column], {{cell}, after.cells[y][x]});
        }
        const std::string row = own.rows[old].withContent(cells.append(own.rows[old].child("extLst").text));
        content += WithoutIdentity(MergeElement({row}, {before.rows[old], after.rows[y]}), rows[y]);
    }
    return source.withContent(properties + source.child("tblGrid").withContent(grid) + content);
}

}  // namespace kx::pptx
