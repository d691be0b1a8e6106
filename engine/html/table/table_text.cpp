/*
 * Reads an HTML page as plain text, in which each row of a table is a line and its columns are
 * separated by tabs. Write goes down the tree to the outermost tables, and other content becomes
 * one line for each element that contains no table. A table inside a cell is flattened into the
 * field of that cell.
 */
#include "engine/html/table/table_text.h"

#include <algorithm>
#include <map>

#include "engine/common/text/utf8.h"
#include "engine/html/css/declarations.h"
#include "engine/html/parse/charset.h"
#include "engine/html/parse/element_builder.h"
#include "engine/html/parse/entities.h"
#include "engine/html/table/grid.h"
#include "engine/html/text/ascii.h"

namespace kx::html {

namespace {

// Looks only at the STYLE attribute of the element itself. Hidden parents are handled by the
// callers, which do not go further down.
bool IsHidden(const HtmlElement& element) {
    CssComputedValues style;
    style.parseDeclarations(element.attributes["style"]);
    return style.isHidden();
}

bool HasTable(const HtmlElement& element) {
    return element.is(Tag::table) ||
           std::ranges::any_of(element.children, [](const auto& child) { return HasTable(*child); });
}

void CollectText(const HtmlElement& element, std::string& text) {
    if (IsHidden(element)) return;
    const bool isApart = element.kind == HtmlElement::Kind::element;
    // The spaces keep the words of neighbouring elements apart. Surplus ones disappear when TextOf
    // splits the text.
    if (isApart) text += ' ';
    text += element.text;
    for (const std::unique_ptr<HtmlElement>& child : element.children) CollectText(*child, text);
    if (isApart) text += ' ';
}

// In one line.
std::u16string TextOf(const HtmlElement& element) {
    std::string raw, text;
    CollectText(element, raw);
    for (const std::string_view word : Split(raw)) text.append(text.empty() ? "" : " ").append(word);
    // Character references are decoded after the split, so white space that is written as one
    // survives.
    return Utf8ToUtf16(decodeCharacterReferences(text));
}

int32_t SpanOf(const HtmlElement& cell, const char* name) {
    return std::clamp(ParseCount(cell.attributes[name]).value_or(1), 1, CellSpan::kWidest);
}

void WriteTable(const HtmlElement& table, std::u16string& text) {
    std::vector<std::vector<const HtmlElement*>> cells;
    std::vector<std::vector<CellSpan>> spans;
    for (const std::unique_ptr<HtmlElement>& row : table.children) {
        if (!row->is(Tag::tr) || IsHidden(*row)) continue;
        std::vector<const HtmlElement*> own;
        for (const std::unique_ptr<HtmlElement>& cell : row->children)
            if (cell->isCell() && !IsHidden(*cell)) own.push_back(cell.get());
        // The grid accepts no empty rows. Skipping them in both lists keeps the row numbers of the
        // grid valid as indexes into the cells.
        if (own.empty()) continue;
        std::vector<CellSpan>& ownSpans = spans.emplace_back();
        for (const HtmlElement* cell : own)
            ownSpans.push_back({SpanOf(*cell, "colspan"), SpanOf(*cell, "rowspan")});
        cells.push_back(std::move(own));
    }
    // Sorted by row and then by column, which is the order of writing.
    std::map<std::pair<int32_t, int32_t>, std::u16string> fields;
    for (const HtmlTableGrid::HtmlTableCellLayout& cell : HtmlTableGrid::build(spans).cells)
        if (cell.source >= 0)
            fields[{cell.firstRow, cell.firstColumn}] =
                TextOf(*cells[static_cast<size_t>(cell.firstRow)][static_cast<size_t>(cell.source)]);
    // The position reached in the text. From a field at row 0, column 0 to one at row 1, column 1,
    // a line break and one tab are written, so a slot covered from above stays an empty field.
    std::pair<int32_t, int32_t> place;
    for (const auto& [at, field] : fields) {
        for (; place.first < at.first; ++place.first, place.second = 0) text += u'\n';
        for (; place.second < at.second; ++place.second) text += u'\t';
        text += field;
    }
    text += u'\n';
}

// An element without a table is written whole, and left out if it has no text.
void Write(const HtmlElement& element, std::u16string& text) {
    if (IsHidden(element)) return;
    if (element.is(Tag::table)) return WriteTable(element, text);
    if (HasTable(element)) {
        for (const std::unique_ptr<HtmlElement>& child : element.children) Write(*child, text);
    } else if (const std::u16string line = TextOf(element); !line.empty()) {
        text += line + u'\n';
    }
}

}  // namespace

std::u16string ReadTableText(std::string_view page) {
    const std::unique_ptr<HtmlDocumentElement> root = importHtml(decodeHtmlBytes(page));
    std::u16string text;
    for (const std::unique_ptr<HtmlElement>& child : root->children) Write(*child, text);
    return text;
}

}  // namespace kx::html
