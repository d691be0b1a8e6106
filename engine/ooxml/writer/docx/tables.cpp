// Tables (ECMA-376 17.4). Borders are written for every cell, so the table's style has no effect.
#include <algorithm>
#include <cstdio>
#include <functional>

#include "engine/common/scoped_value.h"
#include "engine/common/task/task.h"
#include "engine/common/text/text_match.h"
#include "engine/office/word/file_marks.h"
#include "engine/ooxml/writer/docx/kept_markup.h"
#include "engine/ooxml/writer/docx/kept_rows.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/story.h"
#include "engine/ooxml/writer/docx/styled_table.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/export/table_grid.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/table/table_style.h"

namespace kx::docx_writer {
namespace {

using Kind = word::FileMark::Kind;

// For places of the grid that have no cell.
constexpr CBorderLine kNoLine{.dashStyle = 0};
// Meant to differ from the insets of a cell, so that writeCellProperties writes w:tcMar for it.
// Used for rows that go into a table of the file, whose common margins are not read.
constexpr FrameInsets kUnknownMargins{-1, -1, -1, -1};

// A place without a cell, or with one that is just a gap. At the ends of a row these become
// w:gridBefore and w:gridAfter instead of cells.
bool IsBlank(const TableGridCell& place) { return !place.cell || isGap(*place.cell); }

// Counts columns of the grid, not places: two places with spans of 2 and 1 make 3.
int32_t CountColumns(std::span<const TableGridCell> places) {
    int32_t count = 0;
    for (const TableGridCell& place : places) count += place.columnSpan;
    return count;
}

// Negative insets are written as 0.
void WriteMargins(XmlElementNode& parent, std::string_view name, const FrameInsets& margins) {
    XmlElementNode& element = parent.addChildElement(name);
    for (auto [side, twips] : {std::pair("w:top", margins.top),
                               {"w:left", margins.left},
                               {"w:bottom", margins.bottom},
                               {"w:right", margins.right}})
        AddWidth(element, side, std::max(twips, 0));
}

// Places a floating table. On each axis an alignment that was found for the frame wins over its
// offset, because the file can then name the side instead of a distance.
void writeFramePosition(XmlElementNode& properties, const CFrame& frame, int32_t leftMargin,
                        const word::AlignedFrames::Alignments& aligned) {
    // By AxisPlacement::Base and Alignment.
    constexpr const char* kBases[] = {"margin", "page", "text"};
    constexpr const char* kSides[] = {"left", "center", "right"};
    constexpr const char* kEnds[] = {"top", "center", "bottom"};
    // Null if the frame has no alignment on this axis, or one whose base has no name here. The
    // size of the list serves as an index that fails the check.
    const auto baseOf = [&](const std::optional<word::AxisPlacement>& place) {
        const size_t base = place ? static_cast<size_t>(place->base) : std::size(kBases);
        return base < std::size(kBases) ? kBases[base] : nullptr;
    };
    const FloatingPlace place = GetFloatingPlace(frame);
    const FrameInsets& distance = frame.m_rcWrapDist;
    XmlElementNode& position = properties.addChildElement("w:tblpPr");
    // A missing distance means none, so only positive ones are written.
    for (auto [name, twips] : {std::pair("w:leftFromText", distance.left),
                               {"w:rightFromText", distance.right},
                               {"w:topFromText", distance.top},
                               {"w:bottomFromText", distance.bottom}})
        if (twips > 0) position.addIntAttribute(name, twips);
    // A frame that moves with its paragraph or line stays anchored to the text, even if a vertical
    // alignment was found; that would pin it to one place on the page.
    const bool followsText =
        place.vertical == VertRelative::paragraph || place.vertical == VertRelative::line;
    const char* const down = followsText ? nullptr : baseOf(aligned.vertical);
    const char* const across = baseOf(aligned.horizontal);
    position.addAttribute("w:vertAnchor", down                                   ? down
                                          : followsText                          ? "text"
                                          : place.vertical == VertRelative::page ? "page"
                                                                                 : "margin");
    position.addAttribute("w:horzAnchor", across                                     ? across
                                          : place.horizontal == HorzRelative::page   ? "page"
                                          : place.horizontal == HorzRelative::margin ? "margin"
                                                                                     : "text");
    // Tries the alignment first, then a side of the column, then the plain offset. That offset has
    // the left inset of the first cell added to it, with a negative inset counted as 0.
    if (across)
        position.addAttribute("w:tblpXSpec", kSides[static_cast<size_t>(*aligned.horizontal->alignment)]);
    else if (const char* side = SideOfColumn(frame))
        position.addAttribute("w:tblpXSpec", side);
    else
        position.addIntAttribute("w:tblpX", place.offset.x + std::max(leftMargin, 0));
    if (down)
        position.addAttribute("w:tblpYSpec", kEnds[static_cast<size_t>(*aligned.vertical->alignment)]);
    else
        position.addIntAttribute("w:tblpY", place.offset.y);
    // The schema has w:tblOverlap directly behind w:tblpPr.
    AddValue(properties, "w:tblOverlap", "never");
}

// Rows that are marked as deleted are not shown.
bool IsDeleted(XmlSource row) { return static_cast<bool>(row.child("trPr").child("del")); }

// MatchItems compares strings, so each hash becomes two characters, the low half first:
// 0x0000000200000001 gives 1 and 2. Both halves are kept, and different hashes give different
// items.
std::u32string ItemOf(std::initializer_list<uint64_t> hashes) {
    std::u32string item;
    for (const uint64_t hash : hashes)
        item.append({static_cast<char32_t>(hash), static_cast<char32_t>(hash >> 32)});
    return item;
}

// Which of the old ones a row or cell is. A new one is only written like it.
struct PartOrigin {
    // Among the old rows or cells that were handed to the matching, not among those of the markup.
    size_t index;
    bool isOwn;
};

// Lets each old part continue in at most one new one. Kept matches are marked first, so that a
// changed part before them cannot claim the same index: for index 0 changed, then 0 kept, the
// first is new and the second is own. Without a kept match, the first to name an index gets it.
std::vector<PartOrigin> OriginsOf(std::span<const MatchedItem> matches, size_t oldCount) {
    std::vector<bool> isTaken(oldCount);
    for (const MatchedItem& match : matches)
        if (match.isKept) isTaken[match.index] = true;
    std::vector<PartOrigin> origins;
    for (const MatchedItem& match : matches) {
        origins.push_back({match.index, match.isKept || !isTaken[match.index]});
        isTaken[match.index] = true;
    }
    return origins;
}

// Rows or cells are the same when they have the same key. Among those between them, the next key decides.
template <typename Part>
using PartKey = std::u32string (*)(const Part&);

// Returns one match for each item of `after`. The first key is tried on all of them; each run that
// is left between kept items is then compared again by the remaining keys. There must be at least
// one key.
template <typename Part>
std::vector<MatchedItem> MatchParts(std::span<const Part> before, std::span<const Part> after,
                                    std::span<const PartKey<Part>> keys) {
    const auto itemsOf = [&](std::span<const Part> parts) {
        std::vector<std::u32string> items;
        for (const Part& part : parts) items.push_back(keys.front()(part));
        return items;
    };
    std::vector<MatchedItem> matches = MatchItems(itemsOf(before), itemsOf(after));
    // No key is left to refine with, so the indexes that MatchItems chose for changed items stand.
    if (keys.size() == 1) return matches;
    // Each round takes a run of changed items from `start` to `end`, and the old ones between the
    // kept neighbours. If new 0 and 3 are kept as old 0 and 2, then new 1 and 2 are compared with
    // old 1.
    for (size_t start = 0, end; start < matches.size(); start = end + 1) {
        for (end = start; end < matches.size() && !matches[end].isKept;) ++end;
        const size_t first = start == 0 ? 0 : matches[start - 1].index + 1,
                     last = end == matches.size() ? before.size() : matches[end].index;
        // Either two kept items are next to each other, or no old item lies between them. The
        // matches stay as they are then.
        if (start == end || first >= last) continue;
        const std::vector<MatchedItem> changed = MatchParts(
            before.subspan(first, last - first), after.subspan(start, end - start), keys.subspan(1));
        // The recursion counts from the start of its part, so `first` is added to get back to
        // indexes of `before`.
        for (size_t i = 0; i < changed.size(); ++i)
            matches[start + i] = {first + changed[i].index, changed[i].isKept};
    }
    return matches;
}

// Compares cells by the hash of their text, and those still unmatched by that of their characters.
std::vector<PartOrigin> MatchCells(std::span<const TableHash::Cell> before,
                                   std::span<const TableHash::Cell> after) {
    using Cell = TableHash::Cell;
    constexpr PartKey<Cell> kKeys[] = {[](const Cell& cell) { return ItemOf({cell.text}); },
                                       [](const Cell& cell) { return ItemOf({cell.characters}); }};
    return OriginsOf(MatchParts<Cell>(before, after, kKeys), before.size());
}

// The strictest key comes first. A row whose cells have another form but the same text is still
// found by the second key, and one with changed text may be by the third.
std::vector<PartOrigin> MatchRows(std::span<const TableHash::Row> before,
                                  std::span<const TableHash::Row> after) {
    using Row = TableHash::Row;
    constexpr PartKey<Row> kKeys[] = {[](const Row& row) {
                                          return ItemOf({row.form, row.text});
                                      },
                                      [](const Row& row) { return ItemOf({row.text}); },
                                      [](const Row& row) { return ItemOf({row.characters}); }};
    return OriginsOf(MatchParts<Row>(before, after, kKeys), before.size());
}

// A new row, written like one of the file, is not part of a tracked change of that.
std::string WithoutTrackedChanges(const std::string& row) {
    // Serves w:trPr and w:tcPr alike, so the list has the changes of rows and those of cells.
    const auto withoutChanges = [](XmlSource properties) {
        return properties.withChildren([](XmlSource each) {
            constexpr std::string_view kChanges[] = {"ins",     "del",       "trPrChange", "cellIns",
                                                     "cellDel", "cellMerge", "tcPrChange"};
            return std::string(std::ranges::count(kChanges, each.name()) > 0 ? std::string_view()
                                                                             : each.text);
        });
    };
    // The properties of a cell are inside w:tc, while w:trPr is itself a child of the row. Only
    // these are changed; the text of the cells is left alone here.
    return XmlSource{row}.withChildren([&](XmlSource child) {
        const XmlSource properties = child.name() == "tc" ? child.child("tcPr") : child;
        const bool isPart = child.name() == "tc" || child.name() == "trPr";
        return isPart ? Replaced(child.text, properties.text, withoutChanges(properties))
                      : std::string(child.text);
    });
}

// The markup that takes the place of an element, and what the elements around it need to know
// about it.
struct Rewritten {
    std::string text;
    bool isOther = false;  // the user's text is no longer that of the file
};

// Writes one table in one of two ways: write() makes all of it from the model, while writeOver()
// goes through the markup of the file and replaces what has changed. Both use the same grid, built
// once from the table, and both need readStyle() before they ask for roles or write cells.
class TableWriter {
public:
    TableWriter(PartWriter& part, CTable& table)
        : m_part(part), m_table(table), m_grid(BuildTableCellGrid(table)), m_marks(part, m_grid) {}

    // Returns false and adds nothing if the table has no rows. The code after the check takes the
    // first row as given.
    bool write(XmlElementNode& container, const CParaAttr& paragraph) {
        if (m_grid.rows.empty()) return false;
        // The insets of the first cell become the margins of the whole table. Other cells write
        // their own only where they differ.
        if (const CTableCell* first = m_grid.rows.front().findOwnCell())
            m_margins = first->getFrame()->m_rcTextInset;
        XmlElementNode& table = container.addChildElement("w:tbl");
        // Also fills m_style, which writeCellProperties looks at, so this has to come before the
        // rows. The text of the cells is written while the formats are set.
        const ScopedValue formats(m_part.tableFormats, readStyle({}));
        writeTableProperties(table.addChildElement("w:tblPr"), paragraph);
        writeTableGrid(table);
        TableMarks::Elements around(m_marks, Kind::rows, table);
        for (size_t index = 0; const TableGridRow& row : m_grid.rows) {
            // The row is added to the parent that `around` has between start and end, which need
            // not be the table itself.
            around.start(row.cells);
            writeRow(around.parent().addChildElement("w:tr"), row, isHeading(index++));
            around.end(row.cells);
            YieldToNextTask();
        }
        return true;
    }

    // Returns the new markup of a table; nothing when the table is now anchored in another place.
    std::optional<std::string> writeOver(const TableInFile& old, const CParaAttr& paragraph) {
        // Made in the same way as the hashes in old.content, so that the two can be compared.
        const TableHash now = HashTable(m_part.save.document, m_table.getFrame(), &m_part.save.formerNotes);
        std::vector<XmlSource> rows = old.markup.descendants("tr");
        // The hashes have no entry for rows that are marked as deleted, so these must go before
        // the counts are compared.
        std::erase_if(rows, IsDeleted);
        // Rows are matched to their hashes by index. With different counts that would mix them up,
        // so the caller writes the whole table anew. This comes before any member is changed.
        if (rows.empty() || now.frame != old.content.frame || rows.size() != old.content.rows.size())
            return std::nullopt;
        const ScopedValue formats(m_part.tableFormats, readStyle(old.markup.child("tblPr")));
        const std::vector<PartOrigin> origins = MatchRows(old.content.rows, now.rows);
        const bool hasSameForms = std::ranges::equal(
            origins, now.rows, {},
            [&](const PartOrigin& origin) { return old.content.rows[origin.index].form; },
            &TableHash::Row::form);
        // Without a grid to go by, the widths of new cells must agree with those of the others.
        m_isResized = now.columns != old.content.columns || (!hasSameForms && !hasGridOf(old.markup));
        m_isRestyled = now.style != old.content.style;
        // Without deleted rows; roles in the old table are worked out from this size.
        m_former = {rows.size(), old.markup.child("tblGrid").children("gridCol").size()};
        // `former` counts the old rows and `next` the new ones, while withParts goes through the
        // markup from top to bottom.
        size_t former = 0, next = 0;
        // Returns a row together with the new ones behind it; nothing for one that is gone.
        const auto rewrite = [&](XmlSource row) {
            // Copied as it is and not counted in `former`, because the hashes leave it out.
            if (IsDeleted(row)) return Rewritten{std::string(row.text)};
            Rewritten written;
            // Writes the new rows that go back to this old one. It relies on indexes that do not
            // fall: with 0, 0, 2 the old row 0 gives two rows, row 1 gives none, and row 2 gives
            // one.
            for (; next < origins.size() && origins[next].index == former; ++next) {
                const TableHash::Row &before = old.content.rows[former], &after = now.rows[next];
                // If nothing but text can differ, the row keeps its markup and only the contents
                // of its cells are replaced. Otherwise the second writeOver decides cell by cell
                // what may stay.
                const bool isOwn = origins[next].isOwn, hasSameForm = !m_isResized && !m_isRestyled &&
                                                                      before.form == after.form &&
                                                                      hasSameRoles(former, next);
                const std::string text = hasSameForm ? writeOver(row, before, after, next)
                                                     : writeOver(row, former, before, after, next);
                // Just one row may carry on the tracked changes of the old one; the others are
                // new.
                written.text += isOwn ? text : WithoutTrackedChanges(text);
                written.isOther |= !isOwn || before.text != after.text;
                YieldToNextTask();
            }
            // A row that is gone is a change too, so that a control around it becomes a plain one.
            written.isOther |= written.text.empty();
            ++former;
            return written;
        };
        std::string table = withParts(old.markup, "tr", rewrite).text;
        if (m_isResized) table = withNewWidths({table});
        if (m_isRestyled) table = withNewStyle({table});
        // A floating table needs no new place, since a difference in its frame has already ended
        // this method above.
        return m_table.getFrame().isInline() ? withNewPlace({table}, old.paragraph, paragraph) : table;
    }

private:
    // Replaces the rows of a table, or the cells of a row. Controls around another text are plain ones.
    Rewritten withParts(XmlSource element, std::string_view part,
                        const std::function<Rewritten(XmlSource)>& rewrite) {
        constexpr std::string_view kMarks[] = {"bookmarkStart", "bookmarkEnd", "commentRangeStart",
                                               "commentRangeEnd"};
        bool isOther = false;
        std::string text = element.withChildren([&](XmlSource child) {
            // Marks between the rows or cells go through StoryWriter instead of being copied,
            // since it decides what becomes of them.
            if (std::ranges::count(kMarks, child.name()) > 0)
                return StoryWriter(m_part, m_part.root()).keepMark(child);
            // Goes down through other elements, such as controls, until it meets `part`. What is
            // inside a part is left to `rewrite`, so the rows of a nested table are not taken for
            // rows of this one.
            const Rewritten own = child.name() == part ? rewrite(child) : withParts(child, part, rewrite);
            // Passed on upwards, so that every control around the changed text hears of it, not
            // just the innermost.
            isOther |= own.isOther;
            return own.isOther && child.name() == "sdt" ? AsPlainControl(own.text) : own.text;
        });
        return {std::move(text), isOther};
    }

    // ---- What the table's style says of its cells; nothing in a file without styles

    // Returns what it says of text; null for nothing.
    const docx::DocxFormats* readStyle(XmlSource properties) {
        if (!m_part.save.file) return nullptr;
        // Applies to a table that has no properties yet; otherwise the style that its own
        // properties name is used.
        const std::string ofNewTables = m_part.save.idOf(kTableStyle);
        const docx::DocxFormats& formats =
            m_style.emplace(m_part.save.file.text().styles(), properties, ofNewTables).formats();
        // Points into m_style, and so holds until readStyle is called again or the writer is gone.
        return formats.hasTextFormats ? &formats : nullptr;
    }
    // Needs m_style. `rows` is the height to go by, which lets hasSameRoles ask about a place in
    // the table as it was, while the columns are those of the present grid.
    StyledTable::Role roleOf(size_t row, const TableGridCell& place, size_t rows) const {
        const auto column = static_cast<size_t>(place.column);
        return m_style->roleAt({row, column, column + static_cast<size_t>(place.columnSpan)},
                               {rows, static_cast<size_t>(m_grid.getColumnCount())});
    }
    StyledTable::Role roleOf(size_t row, const TableGridCell& place) const {
        return roleOf(row, place, m_grid.rows.size());
    }
    // Whether the cells of a row get the same from the style as in the file, where they have the same
    // columns.
    bool hasSameRoles(size_t inFile, size_t now) const {
        // The same row can get another role when others are added or removed. Row 1 of 3 is an
        // inner one; after the row below it is deleted, it is the last of 2, and may get the
        // bottom edge or the format of a last row.
        return std::ranges::all_of(m_grid.rows[now].cells, [&](const TableGridCell& place) {
            return roleOf(now, place) == roleOf(inFile, place, m_former.rows);
        });
    }
    // Works out the columns from the markup, since the old grid is not at hand. After a
    // w:gridBefore of 1, cells with spans of 2 and 1 cover columns 1 to 3 and 3 to 4, the ends not
    // included. A missing span counts as 1.
    std::vector<StyledTable::Role> formerRoles(size_t row, XmlSource inFile) const {
        std::vector<StyledTable::Role> roles;
        auto column = static_cast<size_t>(inFile.child("trPr").child("gridBefore").number("w:val"));
        for (const XmlSource& cell : inFile.children("tc")) {
            const int64_t span = cell.child("tcPr").child("gridSpan").number("w:val");
            const size_t end = column + static_cast<size_t>(std::max<int64_t>(span, 1));
            roles.push_back(m_style->roleAt({row, column, end}, m_former));
            column = end;
        }
        return roles;
    }

    bool isHeading(size_t row) const { return static_cast<int32_t>(row) < m_table.m_nHeaderRows; }
    // The places of a row that have a w:tc.
    std::span<const TableGridCell> cellsOf(const TableGridRow& row) const {
        // Trims blank places from both ends, but not between cells. One place is left even if the
        // row is blank throughout. The result is a part of row.cells, and callers find out how
        // much was cut by comparing the pointers.
        std::span<const TableGridCell> cells = row.cells;
        while (cells.size() > 1 && IsBlank(cells.front())) cells = cells.subspan(1);
        while (cells.size() > 1 && IsBlank(cells.back())) cells = cells.first(cells.size() - 1);
        return cells;
    }

    // For a row that differs in nothing but its text. The properties of the row and its cells
    // stay, and the elements around the cells do as well.
    std::string writeOver(XmlSource inFile, const TableHash::Row& old, const TableHash::Row& now,
                          size_t index) {
        const std::span<const TableGridCell> places = cellsOf(m_grid.rows[index]);
        // Places and cells are paired by order below, which needs the same number of both.
        if (inFile.descendants("tc").size() != places.size()) return writeNew(index);
        const auto writeCell = [&](XmlSource cell, const TableGridCell& place) {
            // A gap between cells has no text in the model, so its markup stays.
            if (!place.cell) return std::string(cell.text);
            if (place.isContinuation) return withoutMovedText(cell);
            // Keeps the properties and writes the rest from the model. StoryWriter gets the old
            // cell to find what can be kept of its text.
            return cell.withContent(std::string(cell.child("tcPr").text) +
                                    ElementText([&](XmlElementNode& root) {
                                        StoryWriter(m_part, root, cell)
                                            .writeText(CollectParagraphs(getCellFirstLine(*place.cell)));
                                    }));
        };
        return withParts(inFile, "tc",
                         [&, next = places.begin()](XmlSource cell) mutable {
                             // The counts were compared above, so there is a place for each cell
                             // that comes.
                             const TableGridCell& place = *next++;
                             // The hashes count the blank places at the start of the row as well.
                             // Behind one such place, the first cell has index 1, though it is the
                             // first of `places`.
                             const auto column =
                                 static_cast<size_t>(&place - m_grid.rows[index].cells.data());
                             return Rewritten{writeCell(cell, place),
                                              old.cells[column].text != now.cells[column].text};
                         })
            .text;
    }

    // The reader moves the text of a merged cell to the one above, unless there is nothing to show.
    std::string withoutMovedText(XmlSource cell) const {
        // A cell that continues a merged one still has its text in the file, while the model has
        // it in the cell above. Keeping both would show that text twice when the file is opened
        // again.
        const size_t start = m_part.source()->placeOf(cell);
        const auto blocks = m_part.source()->blocksWithin(start, start + cell.text.size());
        const auto isInText = [](const docx::SourceBlock* block) { return block->all != 0; };
        // Nothing in these blocks was moved, so the cell can stay as it is.
        if (!blocks.empty() && std::ranges::none_of(blocks, isInText)) return std::string(cell.text);
        // A cell must have a paragraph, so an empty one remains, with the properties of the first.
        return cell.withContent(std::string(cell.child("tcPr").text) + "<w:p>" +
                                std::string(cell.child("p").child("pPr").text) + "</w:p>");
    }

    // For a row whose cells are others, look different, or would because the row has another place.
    std::string writeOver(XmlSource inFile, size_t former, const TableHash::Row& old,
                          const TableHash::Row& now, size_t index) {
        const std::vector<XmlSource> cells = inFile.children("tc");
        const XmlSource properties = inFile.child("trPr");
        // The hashes have one place for w:gridBefore, however many columns it covers.
        const size_t lead = properties.child("gridBefore") ? 1 : 0;
        // Cells inside controls are not children of the row, so the two counts differ for them.
        // They could not be paired with the hashes, and the row is written anew, as it is when
        // there are too few hashes.
        if (cells.empty() || cells.size() != inFile.descendants("tc").size() ||
            old.cells.size() < lead + cells.size())
            return writeNew(index);
        const TableGridRow& row = m_grid.rows[index];
        const std::span<const TableGridCell> places = cellsOf(row);
        const auto first = static_cast<size_t>(places.data() - row.cells.data());
        // Both without the blank places at the start, so that the indexes in `origins` fit `cells`
        // on one side and `places` on the other.
        const std::span<const TableHash::Cell> before = std::span(old.cells).subspan(lead, cells.size()),
                                               after = std::span(now.cells).subspan(first, places.size());
        const std::vector<PartOrigin> origins = MatchCells(before, after);
        const std::vector<StyledTable::Role> roles = formerRoles(former, inFile);
        m_margins = kUnknownMargins;
        // With fixed heights the row has to state the height of the grid, so the old properties
        // cannot stay.
        const bool hasSameHeight = old.height == now.height && !m_table.m_bFixedHeights;
        const int32_t gap = CountColumns(std::span(row.cells).first(first));
        // Blank places are part of the row's properties. They can stay if the gap at the start
        // covers the same columns and none is at the end; a gap may also have a width, which is
        // outdated once the columns are resized.
        const bool hasSameGaps = gap == properties.child("gridBefore").number("w:val") &&
                                 (gap == 0 || !m_isResized) && !properties.child("gridAfter") &&
                                 first + places.size() == row.cells.size();
        // The schema has w:tblPrEx before w:trPr, and both before the cells.
        std::string content(inFile.child("tblPrEx").text);
        if (properties && hasSameHeight && hasSameGaps)
            content += properties.text;
        else
            content +=
                ElementText([&](XmlElementNode& root) { writeRowProperties(root, row, isHeading(index)); });
        for (size_t i = 0; i < places.size(); ++i) {
            const auto [origin, isOwn] = origins[i];
            const XmlSource cell = isOwn ? cells[origin] : XmlSource();
            // A new cell has no former role. It gets its present one, so that the comparisons
            // below find no difference.
            const StyledTable::Role role = roleOf(index, places[i]),
                                    formerRole = isOwn ? roles[origin] : role;
            // The properties of the cell can stay only if it is an old one, the table has the same
            // style, and neither its form nor the look that it gets from its place has changed.
            const bool hasSameForm =
                cell && !m_isRestyled && before[origin].form == after[i].form && role.hasLookOf(formerRole);
            // Where the style now gives other formats to the text, the old paragraphs would look
            // different, so the text is written without them. The cell's own properties may still
            // be kept.
            const XmlSource text = role.ofText == formerRole.ofText ? cell : XmlSource();
            content += ElementText(
                [&](XmlElementNode& root) { writeCell(root, places[i], cell, hasSameForm, text); });
        }
        return inFile.withContent(content);
    }

    // Whether the columns have the proportions of the file's grid. Otherwise readers go by the cells.
    bool hasGridOf(XmlSource table) const {
        // In twips.
        constexpr double kRounding = 20;
        const std::vector<XmlSource> grid = table.child("tblGrid").children("gridCol");
        // With another number of columns there is nothing to compare one by one.
        if (std::ssize(grid) != m_grid.getColumnCount()) return true;
        double total = 0;
        for (const XmlSource& column : grid) total += column.number("w:w");
        const double width = m_grid.columnBounds.back() - m_grid.columnBounds.front();
        for (int32_t column = 0; total > 0 && column < m_grid.getColumnCount(); ++column) {
            // The old grid is scaled to the present width first, since only the proportions count.
            // Columns of 1000 and 3000 in a table of 8000 stand for 2000 and 6000. A grid that
            // adds up to 0 is accepted.
            const double inGrid = grid[column].number("w:w") * width / total;
            if (std::abs(inGrid - m_grid.getWidth({.column = column})) > kRounding) return false;
        }
        return true;
    }

    std::string withNewWidths(XmlSource table) const {
        // Some files repeat the grid between the rows, which other programs take for more columns.
        bool hasGrid = false;
        return table.withChildren([&](XmlSource child) {
            if (child.name() == "tblGrid") {
                if (std::exchange(hasGrid, true)) return std::string();
                return ElementText([&](XmlElementNode& root) { writeTableGrid(root); });
            }
            const XmlSource width = child.name() == "tblPr" ? child.child("tblW") : XmlSource();
            // A width in percent is replaced only when it no longer fits the table, one in twips
            // in any case. Automatic widths and tables without one stay as they are. The new width
            // is in twips, whichever kind it replaces.
            const bool isShare = width && width.attribute("w:type") == "pct",
                       isOutdated = isShare ? !hasShare(table, width.attribute("w:w").value_or(""))
                                            : width && width.attribute("w:type") == "dxa";
            if (!isOutdated) return std::string(child.text);
            const int32_t whole = m_grid.columnBounds.back() - m_grid.columnBounds.front();
            return Replaced(child.text, width.text,
                            ElementText([&](XmlElementNode& root) { AddWidth(root, "w:tblW", whole); }));
        });
    }

    // The text stays what it was by the former style. One of ours that is no copy of another
    // says nothing of them.
    std::string withNewStyle(XmlSource table) const {
        const XmlSource properties = table.child("tblPr"), name = properties.child("tblStyle");
        if (!properties) return std::string(table.text);
        const docx::DocxStyleList& styles = m_part.save.file.text().styles();
        const auto find = [&](std::string_view id) {
            return styles.find(std::string(id), docx::DocxStyle::Type::table);
        };
        const docx::DocxStyle* former = find(name.attribute("w:val").value_or(""));
        // A style of ours without a bracket in its name hands over to the one it is based on,
        // which may be none. Any other is passed on to addTableStyle as the former style.
        const bool isPlain = former && former->name.find(u'(') == former->name.npos;
        if (isPlain && findTableStyleByName(former->name) != 0) former = find(former->basedOn);
        // w:tblStyle has to be the first child of w:tblPr, so it is written before the properties
        // that are kept.
        std::string content = ElementText(
            [&](XmlElementNode& root) { m_part.save.addTableStyle(root, m_table.m_nStyleId, former); });
        for (const XmlSource& child : properties.children())
            if (child.name() != "tblStyle") content += child.text;
        return Replaced(table.text, properties.text, properties.withContent(content));
    }

    // Whether a width in percent is still that of the table, which may have been made wider or narrower.
    bool hasShare(XmlSource table, std::string_view share) const {
        constexpr double kRounding = 40, kCellMargins = 240;
        // Percentages are in fiftieths: 5000 is the whole width.
        constexpr int32_t kWhole = 5000;
        const int32_t width = m_grid.columnBounds.back() - m_grid.columnBounds.front();
        const CLine* line = m_table.getFrame().m_pAnchorLine;
        const std::optional<double> part = ParseFraction(share, kWhole);
        // The share refers to the line that the table is anchored in. For 2500 and a line of 9000
        // it means 4500, and widths from 4260 to 4740 are accepted, because cell margins may or
        // may not be part of the width.
        if (part && line && std::abs(width - *part * line->getFrame()->getWidth()) <= kCellMargins)
            return true;
        // The share could not be checked by the line, or did not fit. If the old grid was as wide
        // as the table is now, the width has not been changed and the percentage can stay.
        double before = 0;
        for (const XmlSource& column : table.child("tblGrid").children("gridCol"))
            before += column.number("w:w");
        return std::abs(before - width) <= kRounding;
    }

    // An inline table goes with its paragraph. Justified text has a table at the left.
    std::string withNewPlace(XmlSource table, const CParaAttr& before, const CParaAttr& now) const {
        const auto alignOf = [](const CParaAttr& attr) {
            return attr.align > ParaAlign::center ? ParaAlign::left : attr.align;
        };
        // The table moves by as much as its paragraph does, whatever its own indent in the file
        // is.
        const int32_t shift = indentOf(now) - indentOf(before);
        const XmlSource properties = table.child("tblPr");
        // Neither indent nor alignment has changed, or there are no properties to put them in.
        if (!properties || (shift == 0 && alignOf(before) == alignOf(now))) return std::string(table.text);
        const auto inFile = [&](const char* name) { return std::string(properties.child(name).text); };
        const std::string alignment =
            alignOf(before) == alignOf(now) ? inFile("jc") : ElementText([&](XmlElementNode& root) {
                DocxWriteJustification(root, alignOf(now), m_table.m_bRightToLeft);
            });
        // That of the file says nothing of a table that stood elsewhere.
        const bool comesToStart = alignOf(now) == ParaAlign::left && alignOf(before) != ParaAlign::left;
        const std::string indent =
            shift == 0 && !comesToStart ? inFile("tblInd") : ElementText([&](XmlElementNode& root) {
                // A table indented by 100, whose paragraph goes from 200 to 500, gets 400. One
                // that comes to the left from the centre or the right starts afresh from its
                // paragraph.
                const auto own = static_cast<int32_t>(properties.child("tblInd").number("w:w"));
                AddWidth(root, "w:tblInd", comesToStart ? indentOf(now) + indentOfText() : own + shift);
            });
        // In the order of ECMA-376 17.4.60.
        constexpr std::string_view kBefore[] = {"tblStyle",           "tblpPr", "tblOverlap",
                                                "bidiVisual",         "tblW",   "tblStyleRowBandSize",
                                                "tblStyleColBandSize"},
                                   kPlace[] = {"jc", "tblCellSpacing", "tblInd"};
        // The children keep their order within `first` and `last`; the three in kPlace are put
        // between these. A name that is in neither list goes to `last`.
        std::string first, last;
        for (const XmlSource& child : properties.children())
            if (std::ranges::count(kPlace, child.name()) == 0)
                (std::ranges::count(kBefore, child.name()) > 0 ? first : last) += child.text;
        return Replaced(table.text, properties.text,
                        properties.withContent(first + alignment + inFile("tblCellSpacing") + indent + last));
    }

    // Makes a row from the model alone, for a table whose properties are those of the file. Its
    // cells therefore state their own margins.
    std::string writeNew(size_t index) {
        m_margins = kUnknownMargins;
        return ElementText([&](XmlElementNode& root) {
            writeRow(root.addChildElement("w:tr"), m_grid.rows[index], isHeading(index));
        });
    }

    void writeTableGrid(XmlElementNode& table) const {
        XmlElementNode& columns = table.addChildElement("w:tblGrid");
        for (int32_t column = 0; column < m_grid.getColumnCount(); ++column)
            columns.addChildElement("w:gridCol").addIntAttribute("w:w", m_grid.getWidth({.column = column}));
    }

    // The children are added in the order of the schema, so a new one has to go to its proper
    // place among them.
    void writeTableProperties(XmlElementNode& properties, const CParaAttr& paragraph) const {
        const CFrame& frame = m_table.getFrame();
        m_part.save.addTableStyle(properties, m_table.m_nStyleId);
        // A floating table has a position; one in the text has an alignment and an indent further
        // down instead.
        if (!frame.isInline())
            writeFramePosition(properties, frame, m_margins.left,
                               word::AlignedFrames::find(m_part.save.document, frame));
        if (m_table.m_bRightToLeft) properties.addChildElement("w:bidiVisual");
        AddWidth(properties, "w:tblW", m_grid.columnBounds.back() - m_grid.columnBounds.front());
        if (frame.isInline()) {
            // Other alignments of a paragraph say nothing of a table, which then stays at the
            // start of the line.
            if (paragraph.align <= ParaAlign::center)
                DocxWriteJustification(properties, paragraph.align, m_table.m_bRightToLeft);
            AddWidth(properties, "w:tblInd", indentOf(paragraph) + indentOfText());
        }
        // Keeps programs from fitting the columns to their contents.
        properties.addChildElement("w:tblLayout").addAttribute("w:type", "fixed");
        WriteMargins(properties, "w:tblCellMar", m_margins);
        writeTableLook(properties);
        m_marks.addChanges(properties, Kind::tableChange, m_grid.rows.front().cells);
    }

    // Which conditions of its style apply.
    void writeTableLook(XmlElementNode& properties) const {
        const StyledRows rows = StyledRows::fromStyleId(m_table.m_nStyleId);
        if (!rows.hasAny()) {
            AddValue(properties, "w:tblLook", m_table.getFrame().isInline() ? "0000" : "04A0");
            return;
        }
        constexpr int kFirstRow = 0x20, kLastRow = 0x40, kNoRowBands = 0x200, kNoColumnBands = 0x400;
        char look[8];
        // The flags for bands mean that there are none. A header with bands gives 0x420, written
        // as "0420"; a header and a total without bands give "0660". Four digits and the final
        // null fit into the buffer.
        std::snprintf(look, sizeof look, "%04X",
                      (rows.hasHeader ? kFirstRow : 0) | (rows.hasTotal ? kLastRow : 0) |
                          (rows.isBanded ? 0 : kNoRowBands) | kNoColumnBands);
        AddValue(properties, "w:tblLook", look);
    }

    // The table begins where the first line does.
    int32_t indentOf(const CParaAttr& paragraph) const {
        // The indent on the side where the table starts, which is the right one for a
        // right-to-left table.
        const int32_t indent = m_table.m_bRightToLeft ? paragraph.rightIndent : paragraph.leftIndent;
        // A hanging indent does not pull the table out: 400 with a first line of -200 gives 400,
        // with 200 it gives 600. WrapAdd is there for extreme values, where a plain sum could
        // overflow.
        return WrapAdd(indent, std::max(paragraph.firstIndent, 0));
    }

    // The distance from the table's edge to its text, where the file measures the indent of a table from the
    // text; else 0.
    int32_t indentOfText() const {
        const CLine* anchor = m_table.getFrame().m_pAnchorLine;
        const bool isNested = anchor && anchor->getFrame()->m_nType == FrameType::cell;
        const CTableCell* first = m_grid.rows.front().findOwnCell();
        // Tables within a cell get 0 whatever the rule of the file is, and so do those without a
        // cell of their own in the first row.
        return m_part.save.rules.tablesAlignByText && !isNested && first
                   ? first->getFrame()->m_rcTextInset.left
                   : 0;
    }

    void writeRowProperties(XmlElementNode& element, const TableGridRow& row, bool isHeading) const {
        const std::span<const TableGridCell> all = row.cells, cells = cellsOf(row);
        const size_t first = static_cast<size_t>(cells.data() - all.data()), end = first + cells.size();

        XmlElementNode& properties = element.addChildElement("w:trPr");
        // Blank places at the ends are given in columns, not in places: a single one with a span
        // of 2 is written as 2.
        if (first > 0) AddNumber(properties, "w:gridBefore", CountColumns(all.first(first)));
        if (end < all.size()) AddNumber(properties, "w:gridAfter", CountColumns(all.subspan(end)));
        // The model has these properties in the cells, so a cell that belongs to the row speaks
        // for it. Without one the row may break across pages, and gets a height only if the
        // heights of the table are fixed.
        const CTableCell* own = row.findOwnCell();
        if (own && own->m_bKeepWhole) properties.addChildElement("w:cantSplit");
        if (const int32_t height = m_table.m_bFixedHeights ? row.height
                                   : own                   ? own->m_nMinHeight
                                                           : 0;
            height > 0)
            AddNumber(properties, "w:trHeight", height)
                .addAttribute("w:hRule", own && own->m_bExactHeight ? "exact" : "atLeast");
        if (isHeading) properties.addChildElement("w:tblHeader");
        // Tracked changes come last in w:trPr.
        m_marks.addChanges(properties, Kind::rowChange, row.cells);
    }

    void writeRow(XmlElementNode& element, const TableGridRow& row, bool isHeading) {
        writeRowProperties(element, row, isHeading);
        TableMarks::Elements around(m_marks, Kind::cells, element);
        // Blank places at the ends have no cell here; writeRowProperties has counted them.
        for (const TableGridCell& place : cellsOf(row)) {
            around.start({&place, 1});
            writeCell(around.parent(), place);
            around.end({&place, 1});
        }
    }

    // Cells without a width beside those with one are misplaced by some programs.
    static std::string withWidth(XmlSource properties, int32_t twips) {
        const std::string width = ElementText([&](XmlElementNode& root) { AddWidth(root, "w:tcW", twips); });
        if (!properties) return "<w:tcPr>" + width + "</w:tcPr>";
        // An old width is replaced where it stands, so the order of the other properties does not
        // change.
        if (const XmlSource old = properties.child("tcW")) return Replaced(properties.text, old.text, width);
        // w:tcW has to come first in w:tcPr, except for w:cnfStyle, which goes before it.
        const std::string_view conditions = properties.child("cnfStyle").text, content = properties.content();
        return properties.withContent(conditions.empty()
                                          ? width + std::string(content)
                                          : Replaced(content, conditions, std::string(conditions) + width));
    }

    // `inFile` is the cell in the file, if there is one; all its properties may be kept, and its text.
    void writeCell(XmlElementNode& row, const TableGridCell& place, XmlSource inFile = {},
                   bool keepsProperties = false, XmlSource textInFile = {}) {
        XmlElementNode& cell = row.addChildElement("w:tc");
        // Kept properties still need new widths when the columns have been resized.
        if (keepsProperties) {
            const XmlSource properties = inFile.child("tcPr");
            AddSource(cell, m_isResized ? withWidth(properties, m_grid.getWidth(place))
                                        : std::string(properties.text));
        } else {
            XmlElementNode& properties = cell.addChildElement("w:tcPr");
            writeCellProperties(properties, place, inFile.child("tcPr"));
            m_marks.addChanges(properties, Kind::cellChange, {&place, 1});
        }
        // The text of a merged cell belongs to its first place. Those below it, and gaps, have
        // none to write.
        CLine* text = place.cell && !place.isContinuation ? getCellFirstLine(*place.cell) : nullptr;
        StoryWriter(m_part, cell, textInFile).writeText(CollectParagraphs(text));
    }

    // What the model does not know of the cell stays as in the file. A look that the table's style might give
    // it is written, too, where the cell has none.
    void writeCellProperties(XmlElementNode& properties, const TableGridCell& place, XmlSource inFile) const {
        // Without a style an empty set of properties takes its place, so the checks below need no
        // test for null.
        const docx::DocxCellProps none, &ofStyle = m_style ? m_style->formats().cellProps : none;
        // Copies one property of the old cell at the point where the schema wants it, which is why
        // the calls are spread over the method.
        const auto keep = [&](std::string_view name) { AddSource(properties, inFile.child(name).text); };
        AddWidth(properties, "w:tcW", m_grid.getWidth(place));
        if (place.columnSpan > 1) AddNumber(properties, "w:gridSpan", place.columnSpan);
        // Each row that a merged cell covers has a w:tc of its own; this tells the first from
        // those that continue it.
        if (place.rowSpan > 1)
            AddValue(properties, "w:vMerge", place.isContinuation ? "continue" : "restart");
        writeBorders(properties.addChildElement("w:tcBorders"), place.cell, ofStyle.borders);
        // What follows is read from the cell. A gap gets its width, its spans and empty borders.
        if (!place.cell) return;

        // Indexed by CFrame::m_nTextDirection.
        constexpr const char* kDirections[] = {"tbRl", "tbRl", "tbRlV", "tbRl", "btLr"};
        const CFrame& frame = *place.cell->getFrame();
        const CDrawObject* background = frame.getDrawObject();
        // A picture cannot be written as shading and counts as no fill. Where the style has a
        // shading and the cell has none, an empty one is written to keep that of the style from
        // showing.
        if (const CFillAttr fill = background ? background->m_Fill : CFillAttr();
            fill.isVisible() && fill.kind != FillKind::picture)
            DocxWriteShading(properties, fill.color,
                             fill.kind == FillKind::pattern ? std::optional(fill.pattern) : std::nullopt,
                             fill.backColor);
        else if (ofStyle.shading)
            DocxWriteShading(properties, kNoColor);
        keep("noWrap");
        // The table has margins for all cells, so only a cell that differs needs its own.
        if (frame.m_rcTextInset != m_margins) WriteMargins(properties, "w:tcMar", frame.m_rcTextInset);
        // A direction without an entry in the list is written as the first one. Horizontal text is
        // stated only where the style would turn it.
        if (frame.m_bVerticalText)
            AddValue(
                properties, "w:textDirection",
                kDirections[frame.m_nTextDirection < std::size(kDirections) ? frame.m_nTextDirection : 0]);
        else if (ofStyle.textDirection)
            AddValue(properties, "w:textDirection", "lrTb");
        keep("tcFitText");
        // Top is what a cell has by default, so it is written only if the style says something
        // else.
        if (frame.m_nTextAnchor != TextAnchor::top || ofStyle.vAlign)
            AddValue(properties, "w:vAlign",
                     frame.m_nTextAnchor == TextAnchor::top      ? "top"
                     : frame.m_nTextAnchor == TextAnchor::middle ? "center"
                                                                 : "bottom");
        if (place.cell->m_bHidesMark) properties.addChildElement("w:hideMark");
    }

    // In a right-to-left table "left" means the start of the row.
    void writeBorders(XmlElementNode& element, const CTableCell* cell, const word::Borders& ofStyle) const {
        // A copy, so the swap below does not touch the cell in the model.
        CCellBorders borders = cell ? cell->m_Borders : CCellBorders{kNoLine, kNoLine, kNoLine, kNoLine};
        if (m_table.m_bRightToLeft) std::swap(borders.left, borders.right);
        // All four sides are written, even those without a line, so that the table's style cannot
        // add one.
        for (auto [side, line] : {std::pair("w:top", borders.top),
                                  {"w:left", borders.left},
                                  {"w:bottom", borders.bottom},
                                  {"w:right", borders.right}})
            DocxWriteBorder(element, side, line);
        // Diagonal lines are rare, so they are written only if the cell has them, or as "nil" if
        // the style would draw one.
        for (const auto& [name, diagonal, isInStyle] :
             {std::tuple("w:tl2br", &CCellDiagonals::down, ofStyle.tl2br.has_value()),
              {"w:tr2bl", &CCellDiagonals::up, ofStyle.tr2bl.has_value()}}) {
            if (cell && cell->m_Diagonals.*diagonal)
                DocxWriteBorder(element, name, *(cell->m_Diagonals.*diagonal));
            else if (isInStyle)
                AddValue(element, name, "nil");
        }
    }

    PartWriter& m_part;
    CTable& m_table;
    TableCellGrid m_grid;
    // Built from m_grid, and so must be declared after it.
    TableMarks m_marks;
    // What writeCellProperties compares the insets of a cell with: those of the first cell in a
    // new table, kUnknownMargins in rows for one of the file.
    FrameInsets m_margins;
    // Set by readStyle; stays empty if the document does not come from a file.
    std::optional<StyledTable> m_style;
    StyledTable::Size m_former{};  // of the table in the file
    bool m_isResized = false;      // its columns have other widths than in the file
    bool m_isRestyled = false;     // then it says of each cell what that looks like
};

}  // namespace

// Writes over the table in the file where there is one and it can still be used, otherwise makes a
// new one. The frame must hold a table. False means that the table has no rows and nothing was
// added.
bool WriteTable(PartWriter& part, XmlElementNode& container, CFrame& table, const CParaAttr& paragraph,
                const std::optional<TableInFile>& inFile) {
    TableWriter writer(part, *table.getTable());
    const std::optional<std::string> written = inFile ? writer.writeOver(*inFile, paragraph) : std::nullopt;
    // The same writer can be used again, because writeOver gives up before it has changed its
    // members.
    if (!written) return writer.write(container, paragraph);
    AddSource(container, *written);
    return true;
}

}  // namespace kx::docx_writer
