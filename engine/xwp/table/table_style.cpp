/*
 * Holds the preset table styles and writes one of them into the cells of a table. A style is laid
 * on in layers, each over the one before: the whole table, the bands, the first column, then the
 * first row, and on slides the colours of the theme at the end. Nothing of this is worked out when
 * drawing; the result stands in the borders, shading and character attributes of the cells. Before
 * that, traces of the last style must be removed from the text, which needs the old shading and
 * style id.
 */
#include "engine/xwp/table/table_style.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"

namespace kx {

namespace {

// ---- The presets

constexpr uint32_t kBlack = 0, kAccent = 0xBD814F, kAccentLight = 0xE4CCB8, kAccentPale = 0xF1E5DB,
                   kPaper = 0xFFFFFF;
constexpr int32_t kThick = 50;
// The zeros are spelled out because a line with default values is the ordinary one: Ruled takes
// that and changes just its colour.
constexpr CBorderLine kNoLine{.dashStyle = 0, .compoundKind = 0, .width = 0};

// The same line goes to left, top, right, bottom and both inner directions, in this order of the
// fields.
CTableStylePart Ruled(uint32_t lineColor, uint32_t fill = kNoColor) {
    const CBorderLine line{.color = lineColor};
    return {{{line, line, line, line}, line, line}, fill, {}};
}

CTableStylePart Heading(uint32_t lineColor) {
    CTableStylePart part = Ruled(lineColor, kAccent);
    part.text.attr.effects = kBold;
    part.text.attr.textColor = kPaper;
    // Only attributes named in the mask reach the text, so size and font of the letters stay as
    // they are.
    part.text.mask = kMaskTextColor | kMaskBold;
    return part;
}

std::array<CTableStyle, 6> MakePresets() {
    std::array<CTableStyle, 6> styles;
    // The names are bound to the array in order, and the ids are given by position: plain is 1 and
    // bandedWithColumn 6. Changing the order would give existing tables another style.
    auto& [plain, grid, banded, rows, ruled, bandedWithColumn] = styles;

    plain.whole.text.mask = kMaskTextColor | kMaskPlain;

    grid.whole = Ruled(kAccent);
    grid.headerRow = Heading(kAccent);

    banded.whole = Ruled(kPaper);
    banded.headerRow = Heading(kPaper);
    banded.headerRow->lines.bottom.width = kThick;
    banded.oddBands = Ruled(kPaper, kAccentLight);
    banded.evenBands = Ruled(kPaper, kAccentPale);

    // Copies the heading as well, which keeps its vertical lines; they vanish just from the format
    // of the whole table.
    rows = grid;
    rows.whole.lines.insideVertical = kNoLine;

    const CBorderLine thick{.width = kThick};
    ruled.whole.lines = {{kNoLine, thick, kNoLine, thick}, kNoLine, kNoLine};
    ruled.headerRow = Heading(0);
    ruled.headerRow->lines = {{kNoLine, thick, kNoLine, {}}, kNoLine, kNoLine};
    ruled.firstColumn = Heading(0);
    // Heading serves as the base here, but its lines, fill and mask are replaced. With the bold
    // bit alone in the mask, the white text colour it set is not applied.
    ruled.firstColumn->lines = {{kNoLine, {}, {}, thick}, {}, kNoLine};
    ruled.firstColumn->fill = kAccentPale;
    ruled.firstColumn->text.mask = kMaskBold;

    bandedWithColumn = banded;
    TableLines& column = bandedWithColumn.firstColumn.emplace(Heading(kPaper)).lines;
    column.top.width = column.right.width = kThick;

    constexpr std::string_view kNames[] = {"Style1", "Style2", "Style3", "Style4", "Style5", "Style6"};
    for (size_t i = 0; i < styles.size(); ++i) {
        // Ids start at 1, as 0 stands for no preset in findTableStyleByName.
        styles[i].id = static_cast<int32_t>(i) + 1;
        styles[i].name = kNames[i];
    }
    return styles;
}

// ---- Applying one

void FormatText(CWpDocument& document, CLine& line, const CCharFormat& format) {
    for (CTextChar& cell : line.m_Chars) {
        CCharAttr attr = document.getCharAttr(cell);
        if (format.mask & kMaskTextColor) attr.textColor = format.attr.textColor;
        // The plain mask wins over the bold one and clears all effects; the bold one touches a
        // single bit, so that italics, for example, remain.
        if (format.mask & kMaskPlain) {
            attr.effects = 0;
        } else if (format.mask & kMaskBold) {
            attr.effects = static_cast<uint16_t>((attr.effects & ~kBold) | (format.attr.effects & kBold));
        }
        cell.attrIndex = document.m_CharAttrPool.findOrAdd(attr);
    }
    // Bold letters differ in width, so the line breaks may change.
    line.m_bNeedsLayout = true;
}

void FormatCell(CWpDocument& document, CTableCell& cell, const CTableStylePart& part) {
    // Shading is set even when the part has none: kNoColor then removes what was there. Text is
    // left alone if the mask is 0.
    setCellShading(*cell.getFrame(), part.fill);
    if (part.text.mask == 0) return;
    for (CLine* line = cell.getFrame()->getFirstLine(); line; line = line->getNextInList()) {
        FormatText(document, *line, part.text);
    }
}

// Whether the last preset has made the letters of a cell bold. Files do not name it, but its headings are
// known by their colour.
bool IsHeading(const CTableCell& cell) {
    const uint32_t fill = getCellShading(*cell.getFrame());
    const CTableStyle* last = FindTableStyle(cell.getTable()->m_nStyleId);
    // The fill of the last style's first column matters for style 5, whose column is pale. Style 3
    // has bands in the same pale colour, but no first column, so its bands are not mistaken for
    // headings.
    return fill == kAccent || (last && last->firstColumn && last->firstColumn->fill == fill);
}

// A new preset replaces the shading, on which white letters could be read.
void DropHeadingText(CWpDocument& document, const CTableCell& cell) {
    const bool isHeading = IsHeading(cell);
    for (CLine* line = cell.getFrame()->getFirstLine(); line; line = line->getNextInList()) {
        for (CTextChar& letter : line->m_Chars) {
            CCharAttr attr = document.getCharAttr(letter);
            if (attr.textColor == kPaper) attr.textColor = kBlack;
            // Bold is taken from headings alone, so words set in bold in other cells keep it.
            // White letters turn black in any cell.
            if (isHeading) attr.effects &= ~kBold;
            letter.attrIndex = document.m_CharAttrPool.findOrAdd(attr);
        }
        line->m_bNeedsLayout = true;
    }
}

// The cells of a right-to-left table follow each other from the right.
CTableCell* Neighbour(const CTableCell& cell, bool onRight) {
    // From left to right, the right neighbour is the next cell; from right to left, it is the
    // previous one.
    return cell.getTable()->m_bRightToLeft == onRight ? cell.getPrevInList() : cell.getNextInList();
}

void FormatRow(CWpDocument& document, const CTableRow& row, const CTableStylePart& part, bool keepTop) {
    const TableLines& lines = part.lines;
    for (CTableCell& cell : row) {
        FormatCell(document, cell, part);
        // A cell with a neighbour gets the inner line on that side, a cell at the end of the row
        // the outer one.
        cell.m_Borders = {Neighbour(cell, false) ? lines.insideVertical : lines.left,
                          keepTop ? cell.m_Borders.top : lines.top,
                          Neighbour(cell, true) ? lines.insideVertical : lines.right, lines.bottom};
    }
    // Both rows hold a border for their common edge, so the upper line of the row below is set to
    // match, even on the next page. If that row is formatted later, its own upper line replaces
    // this one unless keepTop is set.
    if (const CTableRow* below = GetNextRowAcrossParts(row)) {
        for (CTableCell& cell : *below) cell.m_Borders.top = lines.bottom;
    }
}

// The outer line of the column is on the left, in a right-to-left table on the right.
void FormatFirstColumn(CWpDocument& document, std::span<CTableRow* const> rows, const CTableStylePart& part) {
    const TableLines& lines = part.lines;
    for (const CTableRow* row : rows) {
        const VxRect& table = row->getTable()->getRect();
        const bool isMirrored = row->getTable()->m_bRightToLeft;
        CTableCell* cell = row->getFirst();
        // A row may begin further in than the table does; its first cell then does not belong to
        // the first column. The edge is taken from the row's own part.
        if (!cell || (isMirrored ? cell->getRight() != table.right : cell->getLeft() != table.left)) continue;
        FormatCell(document, *cell, part);
        cell->m_Borders = {lines.left, row == rows.front() ? lines.top : lines.insideHorizontal, lines.right,
                           row == rows.back() ? lines.bottom : lines.insideHorizontal};
        // The lines are given for a column on the left. In a mirrored table its outer edge is on
        // the right, so the two sides change places, and the next cell touches it with its right
        // border.
        if (isMirrored) std::swap(cell->m_Borders.left, cell->m_Borders.right);
        if (CTableCell* next = cell->getNextInList())
            (isMirrored ? next->m_Borders.right : next->m_Borders.left) = lines.right;
    }
}

// ---- On slides

void ChangeTextColor(CWpDocument& document, const CTableCell& cell, uint32_t from, uint32_t to) {
    // A change of colour moves no letters, so the lines are not marked for layout, unlike in
    // FormatText.
    for (CLine* line = cell.getFrame()->getFirstLine(); line; line = line->getNextInList()) {
        for (CTextChar& letter : line->m_Chars) {
            CCharAttr attr = document.getCharAttr(letter);
            if (attr.textColor != from) continue;
            attr.textColor = to;
            letter.attrIndex = document.m_CharAttrPool.findOrAdd(attr);
        }
    }
}

// The lower half of a row that a page break cut.
bool ContinuesRow(const CTableRow& row) {
    // One cell that starts here is enough to make it a row of its own.
    for (const CTableCell& cell : row) {
        if (!cell.hasPrevPiece()) return false;
    }
    return true;
}

}  // namespace

StyledRows StyledRows::fromStyleId(int32_t id) {
    if (const CTableStyle* preset = FindTableStyle(id))
        return {.isBanded = preset->oddBands.has_value(), .hasHeader = preset->headerRow.has_value()};
    // The bits give the rows back: 261 is 256 + 5, so banded (1) and with a total row (4), but
    // without a header (2). Ids below 256 that are no preset set nothing apart.
    const int32_t flags = id - kFirst;
    return flags >= 0 ? StyledRows{(flags & 1) != 0, (flags & 2) != 0, (flags & 4) != 0} : StyledRows();
}

std::string getTableStyleName(int32_t id) { return "Table Style " + std::to_string(id); }

int32_t findTableStyleByName(std::u16string_view name) {
    // Without a bracket, find gives npos and the whole name is compared. "Table Style 3 (x)" is
    // cut to "Table Style 3" and gives 3.
    const std::u16string_view own = name.substr(0, name.find(u" ("));
    const auto isNamed = [&](const CTableStyle& style) {
        return std::ranges::equal(getTableStyleName(style.id), own);
    };
    const auto found = std::ranges::find_if(GetTableStyles(), isNamed);
    return found == GetTableStyles().end() ? 0 : found->id;
}

std::span<const CTableStyle> GetTableStyles() {
    // Built at the first call and kept until the program ends, so pointers from FindTableStyle
    // stay valid.
    static const std::array<CTableStyle, 6> styles = MakePresets();
    return styles;
}

const CTableStyle* FindTableStyle(int32_t id) {
    return id >= 1 && id <= std::ssize(GetTableStyles()) ? &GetTableStyles()[id - 1] : nullptr;
}

void suitTableToSlide(CWpDocument& document, CTable& table) {
    const uint32_t color = NewTextColorOn(document, table.getFrame().m_pPage);
    if (!document.m_bSlides || color == kBlack) return;
    for (CTableCell* cell : table.getCells()) {
        CCellBorders& borders = cell->m_Borders;
        // Lines change in shaded cells too, while their black text stays, as it was chosen for the
        // shading. Other colours than black are left alone.
        for (CBorderLine* line : {&borders.left, &borders.top, &borders.right, &borders.bottom})
            if (line->color == kBlack) line->color = color;
        const CPresetShape* shape = cell->getFrame()->m_pShapeAttr.get();
        if (!shape || !shape->m_Fill.isVisible()) ChangeTextColor(document, *cell, kBlack, color);
    }
}

bool applyTableStyle(CWpDocument& document, CTable& table, int32_t styleId) {
    const CTableStyle* style = FindTableStyle(styleId);
    if (!style || table.isEmpty()) return false;

    if (document.m_bSlides) {
        // Takes back what suitTableToSlide did: text in the colour of the theme becomes black
        // again, as the presets expect. The call at the end suits the text anew to the shading the
        // cells have by then.
        const uint32_t color = NewTextColorOn(document, table.getFrame().m_pPage);
        for (const CTableCell* cell : table.getCells()) ChangeTextColor(document, *cell, color, kBlack);
    }
    std::vector<CTableRow*> rows;
    for (CTable* part = &GetFirstTablePart(table); part; part = GetNextTablePart(*part)) {
        part->getFrame().setEdited(kTextEdited | kObjectEdited | kShapeEdited);
        for (CTableRow& row : *part) rows.push_back(&row);
        for (CTableCell* cell : part->getCells()) {
            // Must come before FormatCell and before the new style id is stored, as headings are
            // recognised by the old shading and the old id.
            DropHeadingText(document, *cell);
            FormatCell(document, *cell, style->whole);
            cell->m_Diagonals = {};
        }
        part->m_nStyleId = styleId;
    }
    // Sets lines for the whole table first; the layers below overwrite them where the style has
    // such parts.
    applyFormatToTable(table, style->whole.lines);

    auto formatRows = [&](const std::optional<CTableStylePart>& part, auto isWanted, int32_t keepsTop = -1) {
        int32_t index = -1;
        for (const CTableRow* row : rows) {
            // The lower half of a cut row keeps the number of its upper half, so both get the same
            // band. If the third row is cut, the numbers run 0, 1, 2, 2, 3.
            if (!ContinuesRow(*row)) ++index;
            if (part && isWanted(index)) FormatRow(document, *row, *part, index == keepsTop);
        }
    };
    // Rows 1, 3 and so on are odd bands and 2, 4 and so on even ones; row 0 belongs to no band.
    // Row 1 keeps its upper line, which it shares with the first row.
    formatRows(
        style->oddBands, [](int32_t index) { return index % 2 == 1; }, 1);
    formatRows(style->evenBands, [](int32_t index) { return index > 0 && index % 2 == 0; });
    if (style->firstColumn) FormatFirstColumn(document, rows, *style->firstColumn);
    // Comes after bands and column, so that the corner cell looks like the heading and the line
    // below the first row is the heading's.
    formatRows(style->headerRow, [](int32_t index) { return index == 0; });
    suitTableToSlide(document, table);
    SetDocModified(document);
    return true;
}

}  // namespace kx
