/*
 * Rewrites the references of formulas after cells were inserted, deleted, moved or copied, so that
 * they go on meaning the same cells. A reference is resolved to absolute cells from the formula's
 * old site, the change tells where these cells are now, and the result is encoded again from the
 * new site; cells that are gone give #REF!. Formulas are immutable and shared: a new one is built
 * only when a token differs. The same geometry also tells where the ranges of rules go. Sequences
 * of changes must be applied in the order in which they happened, each to the result of the one
 * before.
 */
#include "engine/sheet/formula/reference_change.h"

#include <algorithm>
#include <tuple>

#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/formula/function_def.h"
#include "engine/sheet/formula/moved_cells.h"
#include "engine/sheet/formula/referenced_sheet.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {
namespace {

// The extent of a range along an axis and across it.
using Span = LineSpan;

ShiftAxis otherAxis(ShiftAxis axis) {
    return axis == ShiftAxis::Vertical ? ShiftAxis::Horizontal : ShiftAxis::Vertical;
}
int32_t lastIndexOf(ShiftAxis axis) { return axis == ShiftAxis::Vertical ? kLastRow : kLastColumn; }

// Vertical stands for a shift up or down, so the extent along it is that of the rows; Horizontal
// takes the columns.
Span along(ShiftAxis axis, const xlsCellRange& range) {
    return axis == ShiftAxis::Vertical ? Span{range.firstRow, range.lastRow}
                                       : Span{range.firstCol, range.lastCol};
}

xlsCellRange withSpan(xlsCellRange range, ShiftAxis axis, Span span) {
    (axis == ShiftAxis::Vertical ? range.firstRow : range.firstCol) = span.first;
    (axis == ShiftAxis::Vertical ? range.lastRow : range.lastCol) = span.last;
    return range;
}

// A span to the end of the sheet still ends there.
Span afterInsertion(Span span, Span inserted, int32_t lastIndex) {
    const auto shifted = [&](int32_t index) {
        return index >= inserted.first ? index + inserted.count() : index;
    };
    return {shifted(span.first), std::min(shifted(span.last), lastIndex)};
}

// The result isn't limited to the sheet. Where it can lie outside, the caller has to test it.
xlsCellRange movedBy(const xlsCellRange& range, int32_t rows, int32_t columns) {
    return {range.firstRow + rows, range.firstCol + columns, range.lastRow + rows, range.lastCol + columns};
}

// Keeps the order of the corners, which matters when only one of them is absolute.
void setRange(TokenReference& reference, xlsCellRange range, const FormulaSite& before,
              const FormulaSite& after) {
    RefCorner& first = reference.first;
    RefCorner& last = reference.last;
    // The range is sorted but the corners needn't be. For "B5:B$2" the rows are exchanged, so that
    // the first corner gets row 5 and stays relative, and the last gets $2. Both tests need the
    // old corners and so must come before the assignments.
    if (first.rowFrom(before.row) > last.rowFrom(before.row)) std::swap(range.firstRow, range.lastRow);
    if (first.columnFrom(before.column) > last.columnFrom(before.column))
        std::swap(range.firstCol, range.lastCol);
    // Relative parts are encoded from the new site, though they were read from the old one.
    first = RefCorner::at(range.firstRow, range.firstCol, first.rowRelative, first.columnRelative, after.row,
                          after.column);
    last = RefCorner::at(range.lastRow, range.lastCol, last.rowRelative, last.columnRelative, after.row,
                         after.column);
}

// Without a base cell, a relative part can refer to any row or column.
bool isOpenAlong(ShiftAxis axis, const TokenReference& reference) {
    return axis == ShiftAxis::Vertical ? reference.first.rowRelative || reference.last.rowRelative
                                       : reference.first.columnRelative || reference.last.columnRelative;
}

// A reference to a table goes on meaning all of its rows. If it has other cells than the table, it goes on
// with these.
void followTable(TokenReference& reference, const xlsSheet& sheet, xlsCellRange& range,
                 const FormulaSite& formula) {
    // A reference without a table, or with one that isn't found on this sheet, is left as it is.
    const xlsTable* table = reference.table.table ? findTable(sheet, reference.table.table) : nullptr;
    if (!table) return;
    const bool isOwnRow = reference.table.rows == TableRows::own;
    // A reference to the formula's own row keeps its range as long as it is on that row. Others
    // take the cells that the table gives for them now.
    const std::optional<xlsCellRange> cells = isOwnRow && range.firstRow == formula.row
                                                  ? std::optional(range)
                                                  : table->cellsOf(reference.table, range);
    // When the table no longer covers the cells, or an own-row reference has come to another row
    // than the formula, the mark of the table goes and the plain range stays.
    if (cells && !(isOwnRow && range.firstRow != formula.row))
        range = *cells;
    else
        reference.table = {};
}

// The reference in a formula that was at `before` and is at `after` now. `placeOf` tells where its cells are.
template <typename PlaceOf>
std::optional<TokenReference> following(TokenReference reference, const FormulaSite& before,
                                        const FormulaSite& after, PlaceOf placeOf) {
    // From here on the range is absolute, and relative parts no longer matter until setRange
    // encodes them again.
    xlsCellRange range = reference.rangeFrom(before.row, before.column);
    // Without such a sheet in this workbook no place is looked up, but the reference is still
    // encoded for the new site, so its relative parts keep naming the same cells.
    if (xlsSheet* sheet = referencedSheet(reference, before.sheet)) {
        const std::optional<ReferenceChange::Place> place = placeOf(*sheet, range);
        if (!place) return std::nullopt;
        range = place->range;
        followTable(reference, *place->sheet, range, after);
        // A reference without a sheet means the sheet of its formula. When a formula moves to
        // another sheet and the cells stay, the reference must now name their sheet; when the
        // cells go with it, it needs none. One that names a sheet changes only when its cells went
        // elsewhere.
        if (place->sheet != (reference.externSheet ? sheet : after.sheet))
            reference.externSheet = &after.workbook->getFormulaEngine().findOrAddExternSheet(*place->sheet);
    }
    // The count of rows past the end of the grid has a meaning only for a range that reaches the
    // last row.
    if (range.lastRow < kLastRow) reference.rowsBelow = 0;
    setRange(reference, range, before, after);
    return reference;
}

// With what `change` makes of each reference; one of which it makes nothing becomes #REF!. The same pointer
// when all stay as they are.
template <typename Change>
FormulaPtr withReferences(const FormulaPtr& formula, Change change) {
    // The tokens are read from the old formula throughout, and the copy is made at the first
    // difference. The references given to `change` therefore lie in the old formula, which
    // isSummed needs to find them by address.
    const std::span<const xlsFormulaToken> tokens = formula->tokens();
    std::vector<xlsFormulaToken> changed;
    for (size_t i = 0; i < tokens.size(); ++i) {
        const TokenReference* reference = tokens[i].reference();
        if (!reference) continue;
        const std::optional<TokenReference> other = change(*reference);
        // An empty result never equals a reference, so a lost one goes on to become an error.
        if (other == *reference) continue;

        if (changed.empty()) changed.assign(tokens.begin(), tokens.end());
        xlsFormulaToken& token = changed[i];
        if (!other) {
            // The token is replaced and not removed, since operators and calls count on the number
            // of operands before them.
            token.ptg = Ptg::Error;
            token.data = xlsOperand(CellError::Ref);
            continue;
        }
        token.data = *other;
        // An area that has shrunk to one cell stays an area, while a single cell that has grown
        // becomes one.
        const bool isArea = token.ptg == Ptg::Area || token.ptg == Ptg::Area3d || other->first != other->last;
        if (other->externSheet)
            token.ptg = isArea ? Ptg::Area3d : Ptg::Ref3d;
        else
            token.ptg = isArea ? Ptg::Area : Ptg::Ref;
    }
    if (changed.empty()) return formula;
    return std::make_shared<const xlsCompiledFormula>(std::move(changed), formula->arrayBlock());
}

// "SUM(B2)", as the sum button writes it for a single number, means a list of one.
bool isSummed(std::span<const xlsFormulaToken> tokens, const TokenReference& reference) {
    // The token is found by its address, so `reference` must be the one inside `tokens` and not a
    // copy. Operands precede their call: in SUM(B2) the call follows at once, in SUM(B2+1)
    // something else does.
    const auto token = std::ranges::find(tokens, &reference, &xlsFormulaToken::reference);
    const TokenCall* call = token != tokens.end() && token + 1 != tokens.end() ? token[1].call() : nullptr;
    return call && call->function && call->argumentCount == 1 && call->function->arguments == "R" &&
           call->function->hasVariableCount();
}

// The parts of the target that copies of the span at these distances cover.
std::vector<Span> CopiesOf(Span span, int32_t distance, Span target) {
    // Copies that touch or overlap cover the whole target. This also catches a distance of 0, by
    // which the remainder below couldn't be taken.
    if (span.count() >= distance) return {target};
    std::vector<Span> copies;
    // How far before the target the first copy that can reach into it begins. For the span 5 to 6,
    // a distance of 5 and the target 6 to 12 it is 1; the copies begin at 5 and 10 and give 6 to 6
    // and 10 to 11. The second remainder is for a span that begins behind the target's start.
    const int32_t before = ((target.first - span.first) % distance + distance) % distance;
    // Counted in 64 bits, because a step beyond the target could overflow near the largest index.
    for (int64_t first = target.first - before; first <= target.last; first += distance) {
        const Span copy{std::max(static_cast<int32_t>(first), target.first),
                        static_cast<int32_t>(std::min<int64_t>(first + span.count() - 1, target.last))};
        if (copy.count() > 0) copies.push_back(copy);
    }
    return copies;
}

// Splits the parts along the border of `cells` and drops nothing: the cells inside stay as parts
// of their own. Rows 0 to 9 cut at 3 to 5 give 3 to 5, 0 to 2 and 6 to 9.
void CutOut(std::vector<xlsCellRange>& parts, const xlsCellRange& cells) {
    std::vector<xlsCellRange> smaller;
    for (const xlsCellRange& part : parts) {
        if (const auto inside = part.intersect(cells)) smaller.push_back(*inside);
        std::ranges::copy(part.subtract(cells), std::back_inserter(smaller));
    }
    parts = std::move(smaller);
}

}  // namespace

// The lists are the extents along the axis of lists that take in the new lines. They must be
// sorted, because takesInEnd searches them by halves.
ReferenceChange ReferenceChange::insertion(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis,
                                           std::vector<LineSpan> lists) {
    ReferenceChange change(Kind::Insertion, sheet, cells, axis);
    change.m_lists = std::move(lists);
    return change;
}

ReferenceChange ReferenceChange::deletion(xlsSheet& sheet, std::span<const xlsCellRange> blocks,
                                          ShiftAxis axis) {
    // There must be at least one block, and the blocks must be in ascending order: the cells as a
    // whole are taken from the first and the last, and the counts below add up from one to the
    // next.
    ReferenceChange change(Kind::Deletion, sheet, blocks.front().united(blocks.back()), axis);
    change.m_blocks.assign(blocks.begin(), blocks.end());
    // Blocks that shift along the rows are of the same columns.
    for (int32_t before = 0;
         const xlsCellRange& block : axis == ShiftAxis::Vertical ? blocks : blocks.first(1)) {
        // Each entry notes how many lines went before it. Rows 2 to 3 and row 7 give {2, 3, 0} and
        // {7, 7, 2}. For a shift along the rows one entry is enough; more would count the same
        // columns again.
        const Span lines = along(axis, block);
        change.m_deleted.push_back({lines.first, lines.last, before});
        before += lines.count();
    }
    return change;
}

ReferenceChange ReferenceChange::move(xlsSheet& from, const xlsCellRange& cells, xlsSheet& to, int32_t row,
                                      int32_t column) {
    ReferenceChange change(Kind::Move, from, cells, ShiftAxis::Vertical);
    change.m_target = {&to, movedBy(cells, row - cells.firstRow, column - cells.firstCol)};
    return change;
}

ReferenceChange ReferenceChange::move(xlsSheet& from, std::vector<MovedPart> parts, xlsSheet& to) {
    ReferenceChange change = move(from, parts.front().cells, to, parts.front().to.row, parts.front().to.col);
    // A single part stays a plain move without a list of parts. Only in this form can afterMove
    // stretch an area whose edge was moved.
    if (parts.size() == 1) return change;
    for (const auto& [cells, first] : parts) {
        // With several parts, the cells and the target are the rectangles around all of them and
        // may include cells that weren't moved.
        change.m_cells = change.m_cells.united(cells);
        change.m_target.range = change.m_target.range.united(
            movedBy(cells, first.row - cells.firstRow, first.col - cells.firstCol));
    }
    change.m_parts = std::move(parts);
    return change;
}

ReferenceChange ReferenceChange::copy(xlsSheet& from, std::vector<MovedPart> parts, xlsSheet& to,
                                      const xlsCellRange& target, CellPosition distance) {
    // Unlike in a move, m_cells is the area that the copies fill; the copied cells are in the
    // parts. The distance is the step from one copy to the next, by rows and by columns.
    ReferenceChange change(Kind::Copy, from, target, ShiftAxis::Vertical);
    change.m_target.sheet = &to;
    change.m_parts = std::move(parts);
    change.m_distance = distance;
    return change;
}

// Gives the changes that undo this one, to be applied in order. A copy or a growth has none, since
// it shifts no cells.
std::vector<ReferenceChange> ReferenceChange::takenBack() const {
    std::vector<ReferenceChange> back;
    if (m_kind == Kind::Insertion) back.push_back(deletion(*m_sheet, m_cells, m_axis));
    // The blocks return in ascending order. With rows 2 to 3 and row 7 deleted, row 7 has its old
    // number again only once rows 2 to 3 are back.
    if (m_kind == Kind::Deletion)
        for (const xlsCellRange& block : m_blocks) back.push_back(insertion(*m_sheet, block, m_axis));
    if (m_kind != Kind::Move) return back;
    std::vector<MovedPart> parts;
    // Each part goes from where it landed to where it came from. A plain move has no parts and is
    // turned round as a whole.
    for (const auto& [cells, to] : m_parts)
        parts.push_back({movedBy(cells, to.row - cells.firstRow, to.col - cells.firstCol), cells.topLeft()});
    if (parts.empty()) parts.push_back({m_target.range, m_cells.topLeft()});
    back.push_back(move(*m_target.sheet, std::move(parts), *m_sheet));
    return back;
}

ReferenceChange ReferenceChange::growth(xlsSheet& sheet, const xlsCellRange& before,
                                        const xlsCellRange& now) {
    ReferenceChange change(Kind::Growth, sheet, now, ShiftAxis::Vertical);
    // Treated like lines inserted behind the old end: rows 1 to 4 that grow to 1 to 6 give the new
    // rows 5 to 6 and the list 1 to 4. Without growth there is no list, and so no reference
    // changes.
    change.m_cells.firstRow = before.lastRow + 1;
    if (before.lastRow < now.lastRow) change.m_lists = {along(ShiftAxis::Vertical, before)};
    return change;
}

// A running total, "B$2:B4", ends at its own line. Elsewhere the same cells are the whole list.
bool ReferenceChange::takesInEnd(const xlsSheet& sheet, const xlsCellRange& range,
                                 const TokenReference& reference, bool isSummed,
                                 const FormulaSite& formula) const {
    // The range must match a list exactly along the axis and lie within the shifting cells across
    // it; a part of a list takes in nothing.
    const Span lines = along(m_axis, range);
    if (&sheet != m_sheet || !std::ranges::binary_search(m_lists, lines) || !isInTheWay(range)) return false;
    const bool isVertical = m_axis == ShiftAxis::Vertical;
    const RefCorner &first = reference.first, &last = reference.last;
    const bool isRunning =
        isVertical ? first.rowRelative != last.rowRelative : first.columnRelative != last.columnRelative;
    const bool endsAtOwn = lines.last == (isVertical ? formula.row : formula.column);
    // With a list in rows 2 to 4, "B$2:B4" stays in row 4 but grows in row 9. In row 4 it grows
    // only if the new lines begin at its first row. Where both ends are of one kind, more than one
    // line is enough; a single line must be summed, and from another line than its own.
    return isRunning ? !endsAtOwn || lines.first == along(m_axis, m_cells).first
                     : lines.count() > 1 || (isSummed && !endsAtOwn);
}

// Tells where a range is after the change, or nothing if it is gone. A copy or a growth moves no
// cells; the lines that a list gains are added later, in adjustReference.
std::optional<ReferenceChange::Place> ReferenceChange::adjustRange(xlsSheet& sheet, const xlsCellRange& range,
                                                                   const Place* formula) const {
    if (m_kind == Kind::Copy || m_kind == Kind::Growth) return Place{&sheet, range};
    if (m_kind == Kind::Move) {
        const std::optional<Place> place = afterMove(sheet, range);
        // A move can stretch an area over the cell of the very formula that refers to it, which
        // would make the formula depend on itself. The area then stays as it was. Formulas that
        // have no cell pass null and skip this test.
        const bool isStretched = place && place->range.cellCount() > range.cellCount();
        const bool coversFormula = isStretched && formula && place->sheet == formula->sheet &&
                                   place->range.intersects(formula->range);
        return coversFormula ? Place{&sheet, range} : place;
    }
    return &sheet == m_sheet ? afterShift(range) : Place{&sheet, range};
}

// Unlike a reference, a rule may fall apart into several ranges. Each part is followed alone, and
// a lost part is left out instead of becoming an error.
std::vector<ReferenceChange::Place> ReferenceChange::placesOfRule(xlsSheet& sheet,
                                                                  const xlsCellRange& range) const {
    std::vector<Place> places;
    if (m_kind == Kind::Copy) return placesOfCopies(sheet, range);
    for (const xlsCellRange& part : partsOfRule(sheet, range)) {
        const Span span = along(m_axis, part), inserted = along(m_axis, m_cells);
        // Lines inserted right behind a rule take it over: a rule on rows 1 to 4 covers 1 to 6
        // after an insertion of 5 to 6. afterShift wouldn't do this, because the part ends before
        // the new lines.
        const bool isBefore = m_kind == Kind::Insertion && &sheet == m_sheet &&
                              span.last + 1 == inserted.first && isInTheWay(part);
        if (isBefore)
            places.push_back({m_sheet, withSpan(part, m_axis, {span.first, inserted.last})});
        else if (const std::optional<Place> place = adjustRange(sheet, part))
            places.push_back(*place);
    }
    return places;
}

std::vector<ReferenceChange::Place> ReferenceChange::placesOfCopies(xlsSheet& sheet,
                                                                    const xlsCellRange& range) const {
    constexpr size_t kMostCopies = 4096;  // a list of more would be of no use to anybody
    // A sheet that neither gives nor receives cells keeps its rule.
    if (&sheet != m_target.sheet && &sheet != m_sheet) return {{&sheet, range}};
    std::vector<Place> places;
    // The target loses the rules it had, as its cells are overwritten. This comes first, and the
    // copies are then added to what is left.
    for (const xlsCellRange& rest : &sheet == m_target.sheet ? range.subtract(m_cells) : std::vector{range})
        places.push_back({&sheet, rest});
    if (&sheet != m_sheet) return places;
    for (const MovedPart& part : m_parts) {
        const std::optional<xlsCellRange> cells = range.intersect(part.cells);
        if (!cells) continue;
        // Where the first copy of the covered cells lies; the further ones follow at the given
        // distances, down and across.
        const xlsCellRange first =
            movedBy(*cells, part.to.row - part.cells.firstRow, part.to.col - part.cells.firstCol);
        const auto copiesAlong = [&](ShiftAxis axis, int32_t distance) {
            return CopiesOf(along(axis, first), distance, along(axis, m_cells));
        };
        const std::vector<Span> rows = copiesAlong(ShiftAxis::Vertical, m_distance.row),
                                columns = copiesAlong(ShiftAxis::Horizontal, m_distance.col);
        // With 3 spans of rows and 2 of columns there are 6 ranges. Beyond the limit this part
        // gets no ranges for its copies, but the others and the rest of the rule still count.
        if (rows.size() * columns.size() > kMostCopies) continue;
        for (const Span& down : rows)
            for (const Span& across : columns)
                places.push_back({m_target.sheet, {down.first, across.first, down.last, across.last}});
    }
    return places;
}

// Cells that are moved part from the others, and those that shift from the ones beside them.
std::vector<xlsCellRange> ReferenceChange::partsOfRule(xlsSheet& sheet, const xlsCellRange& range) const {
    // A move splits the range at its own borders. For a shift, the range is split only into the
    // lanes that shift and those beside them: when cells are inserted in B to C and push down, a
    // rule on A to D becomes B to C, A and D. Each lane then passes isInTheWay as a whole or not
    // at all.
    if (m_kind == Kind::Move) return unbrokenParts(sheet, range);
    std::vector<xlsCellRange> parts{range};
    if (&sheet != m_sheet) return parts;
    for (const xlsCellRange& block : m_blocks.empty() ? std::vector{m_cells} : m_blocks)
        CutOut(parts, withSpan(block, m_axis, {0, lastIndexOf(m_axis)}));
    return parts;
}

// Splits a range so that each part keeps its shape: it stays, shifts, moves or vanishes as a
// whole.
std::vector<xlsCellRange> ReferenceChange::unbrokenParts(xlsSheet& sheet, const xlsCellRange& range) const {
    std::vector<xlsCellRange> parts{range};
    if (m_kind == Kind::Copy) return parts;
    if (m_kind == Kind::Move) {
        // Cells about to be overwritten are parted from the others as well, because they are lost
        // while their neighbours stay.
        if (&sheet == m_target.sheet) CutOut(parts, m_target.range);
        if (&sheet == m_sheet) CutOut(parts, m_cells);
        for (const MovedPart& part : m_parts)
            if (&sheet == m_sheet) CutOut(parts, part.cells);
    } else if (&sheet == m_sheet) {
        for (const xlsCellRange& block : m_blocks.empty() ? std::vector{m_cells} : m_blocks) {
            // The deleted cells become a part of their own before the rest is split. Rows 1 to 8
            // with 3 to 4 deleted give 3 to 4, which is lost, 1 to 2, which stays, and 5 to 8,
            // which shifts.
            if (m_kind == Kind::Deletion) CutOut(parts, block);
            CutOut(parts, withSpan(block, m_axis, {along(m_axis, block).first, lastIndexOf(m_axis)}));
        }
    }
    return parts;
}

// Counts the deleted lines in front of an edge, which may itself lie in a deleted block. With 2 to
// 3 and 7 deleted, 3 gives 1 and 8 gives 2 + 1 = 3. The search finds the last block that begins
// before the edge, so the blocks must be sorted.
int32_t ReferenceChange::countDeletedBefore(int32_t edge) const {
    const auto behind = std::ranges::lower_bound(m_deleted, edge, {}, &DeletedLines::first);
    if (behind == m_deleted.begin()) return 0;
    const DeletedLines& lines = behind[-1];
    return lines.before + std::min(edge - lines.first, lines.count());
}

CellPosition ReferenceChange::placeOfLost(CellPosition cell) const {
    int32_t& index = m_axis == ShiftAxis::Vertical ? cell.row : cell.col;
    index = m_kind == Kind::Deletion ? index - countDeletedBefore(index) : along(m_axis, m_cells).first;
    return cell;
}

// A range takes part in the shift only if it fits into the shifting lane as a whole. When cells in
// B to C move up, B1:C9 follows, but A1:D9 stays because only some of its columns would.
bool ReferenceChange::isInTheWay(const xlsCellRange& range) const {
    xlsCellRange cells = m_cells;
    if (m_axis == ShiftAxis::Horizontal && m_blocks.size() > 1) {
        // Of several blocks that shift along the rows, only the last one that begins at or above
        // the range can hold it. The rectangle around all blocks would also include rows between
        // them that don't shift.
        const auto below = std::ranges::upper_bound(m_blocks, range.firstRow, {}, &xlsCellRange::firstRow);
        if (below == m_blocks.begin()) return false;
        cells = below[-1];
    }
    return along(otherAxis(m_axis), cells).contains(along(otherAxis(m_axis), range));
}

std::optional<ReferenceChange::Place> ReferenceChange::afterShift(const xlsCellRange& range) const {
    const int32_t lastIndex = lastIndexOf(m_axis);
    const Span span = along(m_axis, range);
    // A whole column or row goes on meaning all of its cells, however many were inserted or
    // deleted.
    if (!isInTheWay(range) || (span.first == 0 && span.last == lastIndex)) return Place{m_sheet, range};

    Span after = afterInsertion(span, along(m_axis, m_cells), lastIndex);
    if (m_kind == Kind::Deletion) {
        // The end is counted with its own line included. With 2 to 3 and 7 deleted, 3 to 8 becomes
        // 2 to 5, which are the four lines left of it. If all lines are gone, as for 2 to 3, the
        // result is 2 to 1 and so empty.
        after = {span.first - countDeletedBefore(span.first), span.last - countDeletedBefore(span.last + 1)};
        // An area that reached the end of the sheet still does, although lines moved up. A single
        // last line moves with its content instead.
        if (span.last == lastIndex && span.count() > 1 && after.count() > 0) after.last = lastIndex;
    }
    // Empty means that all lines were deleted or that they were pushed out of the sheet.
    if (after.count() <= 0) return std::nullopt;
    return Place{m_sheet, withSpan(range, m_axis, after)};
}

// An area that began and ended in moved cells still does, whatever has come between them.
std::optional<xlsCellRange> ReferenceChange::afterMoveOfParts(const xlsCellRange& range) const {
    const auto placeOf = [&](CellPosition cell) {
        const auto part =
            std::ranges::find_if(m_parts, [&](const MovedPart& each) { return each.cells.contains(cell); });
        // A corner outside the parts gives an invalid position and thereby makes the whole range
        // invalid.
        if (part == m_parts.end()) return CellPosition{-1, -1};
        return CellPosition{cell.row + part->to.row - part->cells.firstRow,
                            cell.col + part->to.col - part->cells.firstCol};
    };
    // Only the two corners are looked up. If rows 2 to 3 go to 10 and rows 6 to 7 to 12, the area
    // 2 to 7 becomes 10 to 13.
    xlsCellRange moved(placeOf(range.topLeft()), placeOf(range.bottomRight()));
    if (moved.isInvalid()) return std::nullopt;
    // An extent over the whole sheet is kept along its axis, whatever the corners gave.
    for (const ShiftAxis axis : {ShiftAxis::Vertical, ShiftAxis::Horizontal})
        if (along(axis, range).count() > lastIndexOf(axis)) moved = withSpan(moved, axis, along(axis, range));
    return moved;
}

std::optional<ReferenceChange::Place> ReferenceChange::afterMove(xlsSheet& sheet,
                                                                 const xlsCellRange& range) const {
    if (!m_parts.empty()) {
        // With several parts an area either follows its two corners or stays. One that lies wholly
        // within the target was overwritten and is lost.
        const auto moved = &sheet == m_sheet ? afterMoveOfParts(range) : std::nullopt;
        if (moved) return Place{m_target.sheet, *moved};
        return &sheet == m_target.sheet && m_target.range.containsRange(range)
                   ? std::nullopt
                   : std::optional(Place{&sheet, range});
    }
    const int32_t rows = m_target.range.firstRow - m_cells.firstRow;
    const int32_t columns = m_target.range.firstCol - m_cells.firstCol;
    // This has to come before the test for overwritten cells: when A1:A3 moves to A2:A4, A2:A3
    // lies in both the source and the target, and its cells are the moved ones.
    if (&sheet == m_sheet && m_cells.containsRange(range)) {
        const xlsCellRange moved = movedBy(range, rows, columns);
        return moved.isInvalid() ? std::nullopt : std::optional(Place{m_target.sheet, moved});
    }

    // When an edge of an area is moved straight outward, the area grows. It doesn't shrink when that is moved
    // inward: the cells that stay behind it still belong to the area.
    if (&sheet == m_sheet && m_sheet == m_target.sheet && (rows == 0) != (columns == 0)) {
        const ShiftAxis axis = rows != 0 ? ShiftAxis::Vertical : ShiftAxis::Horizontal;
        const int32_t distance = rows + columns;
        Span span = along(axis, range);
        // Upward or to the left only the start of the area can grow, otherwise only its end.
        int32_t& edge = distance < 0 ? span.first : span.last;
        // The moved cells must cover the full width of the area and contain the edge. If A5 moves
        // down by 2, A1:A5 becomes A1:A7; if only A5 of A1:B5 moves, that area stays. An area over
        // the whole length of the sheet has no room to grow.
        if (along(otherAxis(axis), m_cells).contains(along(otherAxis(axis), range)) &&
            span.count() <= lastIndexOf(axis) && along(axis, m_cells).contains(edge)) {
            edge += distance;
            const xlsCellRange grown = withSpan(range, axis, span);
            if (!grown.isInvalid()) return Place{&sheet, grown};
        }
    }
    // An area that is only partly overwritten stays, as it still has cells of its own.
    if (&sheet == m_target.sheet && m_target.range.containsRange(range)) return std::nullopt;
    return Place{&sheet, range};
}

// The inverse of the change for the place of a formula: from where it is now to where it was. It
// is needed because formulas are adjusted after they moved, while their relative parts still count
// from the old place.
FormulaSite ReferenceChange::siteBefore(const FormulaSite& site) const {
    if (site.sheet != m_target.sheet || m_kind == Kind::Growth) return site;
    if (m_kind == Kind::Move) {
        for (const auto& [cells, to] : m_parts) {
            const CellPosition before{site.row - to.row + cells.firstRow,
                                      site.column - to.col + cells.firstCol};
            if (cells.contains(before)) return {*m_sheet, before.row, before.col};
        }
        // A formula within the rectangle of the target, but in none of several parts, didn't move.
        if (!m_parts.empty() || !m_target.range.contains(site.row, site.column)) return site;
        return {*m_sheet, site.row - m_target.range.firstRow + m_cells.firstRow,
                site.column - m_target.range.firstCol + m_cells.firstCol};
    }

    if (!isInTheWay({site.row, site.column})) return site;
    FormulaSite before = site;
    int32_t& index = m_axis == ShiftAxis::Vertical ? before.row : before.column;
    if (m_kind == Kind::Insertion) {
        const Span inserted = along(m_axis, m_cells);
        // With rows 5 to 6 inserted, row 8 was row 6. A site within the new rows has no earlier
        // place and is returned as it is.
        if (index > inserted.last) index -= inserted.count();
        return before;
    }
    const auto behind = std::ranges::upper_bound(
        m_deleted, index, {}, [](const DeletedLines& lines) { return lines.first - lines.before; });
    if (behind != m_deleted.begin()) index += behind[-1].before + behind[-1].count();
    return before;
}

// `site` is where the cell is now. Its own place goes along, so that a stretched area can't run
// over the formula.
FormulaPtr ReferenceChange::adjustCellFormula(const FormulaPtr& formula, const FormulaSite& site) const {
    const FormulaSite before = siteBefore(site);
    Place own{site.sheet, {site.row, site.column}};
    if (!formula->isArray()) return adjust(formula, before, site, &own);

    // The block of an array formula travels as far as its cell did. References then count from the
    // base of the block and not from the cell that was asked for, and the whole block is kept free
    // of stretched areas.
    const xlsCellRange block =
        movedBy(*formula->arrayBlock(), site.row - before.row, site.column - before.column);
    const FormulaPtr moved = block == formula->arrayBlock() ? formula : formula->withArrayBlock(block);
    own.range = block;
    return adjust(moved, before.baseOf(*formula), site.baseOf(*moved), &own);
}

// For a formula without a cell of its own. As no place is given, adjustReference treats its
// relative parts as open.
FormulaPtr ReferenceChange::adjustFormula(const FormulaPtr& formula, const FormulaSite& site) const {
    return formula ? adjust(formula, site, site, nullptr) : nullptr;
}

std::optional<TokenReference> ReferenceChange::adjustReference(TokenReference reference,
                                                               const FormulaSite& before,
                                                               const FormulaSite& after, const Place* own,
                                                               bool isSummed) const {
    const auto isOpen = [&](ShiftAxis axis) { return !own && isOpenAlong(axis, reference); };
    return following(reference, before, after, [&](xlsSheet& sheet, const xlsCellRange& written) {
        // An open axis is widened to the whole sheet while the change is applied, which makes a
        // shift along it leave the range alone. The written extent is put back at the end, so
        // relative parts keep their distance and only absolute ones follow.
        xlsCellRange range = written;
        for (ShiftAxis axis : {ShiftAxis::Vertical, ShiftAxis::Horizontal})
            if (isOpen(axis)) range = withSpan(range, axis, {0, lastIndexOf(axis)});
        std::optional<Place> place = adjustRange(sheet, range, own);
        // References to a table are left out, because followTable already gives them the table's
        // present rows.
        if (place && reference.table.table == 0 && takesInEnd(sheet, range, reference, isSummed, before)) {
            const Span lines = along(m_axis, place->range), added = along(m_axis, m_cells);
            // The smallest and largest line are taken, since the new lines may lie before the list
            // as well as behind it: 1 to 4 with 5 to 6 added gives 1 to 6.
            place->range = withSpan(place->range, m_axis,
                                    {std::min(lines.first, added.first), std::max(lines.last, added.last)});
        }
        for (ShiftAxis axis : {ShiftAxis::Vertical, ShiftAxis::Horizontal})
            if (place && isOpen(axis)) place->range = withSpan(place->range, axis, along(axis, written));
        return place;
    });
}

FormulaPtr ReferenceChange::adjust(const FormulaPtr& formula, const FormulaSite& before,
                                   const FormulaSite& after, const Place* own) const {
    return withReferences(formula, [&](const TokenReference& reference) {
        // The tokens are searched for each reference, so this is done only when there are lists
        // that could grow.
        const bool isList = !m_lists.empty() && isSummed(formula->tokens(), reference);
        return adjustReference(reference, before, after, own, isList);
    });
}

std::optional<ReferenceChange::Place> MovedCells::placeOf(xlsSheet& sheet, const xlsCellRange& range,
                                                          const ReferenceChange::Place* formula) const {
    ReferenceChange::Place place{&sheet, range};
    // Cells that lie wholly in the moved block go straight to the target; the changes are for
    // everything else.
    if (&sheet == &from && cells.containsRange(range))
        return ReferenceChange::Place{&to, placeInTarget(range)};
    for (const ReferenceChange& change : changes) {
        // Each change sees the sheet as the one before left it, so the place is handed on from
        // step to step. Once it is lost, later changes can't bring it back.
        const std::optional<ReferenceChange::Place> next =
            change.adjustRange(*place.sheet, place.range, formula);
        if (!next) return std::nullopt;
        place = *next;
    }
    return place;
}

xlsCellRange MovedCells::placeInTarget(const xlsCellRange& range) const {
    return movedBy(range, first.row - cells.firstRow, first.col - cells.firstCol);
}

FormulaPtr MovedCells::formulaOf(const FormulaPtr& formula, CellPosition cell) const {
    const std::optional<xlsCellRange>& block = formula->arrayBlock();
    // References of an array formula count from the first cell of its block, whichever of its
    // cells was named.
    const CellPosition before = block ? block->topLeft() : cell;
    const CellPosition after = placeInTarget(xlsCellRange(before)).topLeft();
    const FormulaPtr moved = block ? formula->withArrayBlock(placeInTarget(*block)) : formula;
    return formulaOf(moved, {from, before.row, before.col}, {to, after.row, after.col});
}

FormulaPtr MovedCells::formulaOf(const FormulaPtr& formula, const FormulaSite& before,
                                 const FormulaSite& now) const {
    const ReferenceChange::Place own{now.sheet, {now.row, now.column}};
    // The references are read from the old site and written for the new one, so those that stay
    // outside the moved cells still name the same cells.
    return withReferences(formula, [&](const TokenReference& reference) {
        return following(reference, before, now, [&](xlsSheet& sheet, const xlsCellRange& range) {
            return placeOf(sheet, range, &own);
        });
    });
}

// Goes back from the latest change and carries the target along to where it was before each. The
// result is the index of the insertion that created the cell, or the number of changes if none
// did.
size_t CopiedCells::changeThatMadeRoom(FormulaSite target) const {
    for (size_t index = changes.size(); index-- > 0;) {
        const ReferenceChange& change = changes[index];
        // The inserted cells are given as they lie after the insertion, so the test comes before
        // the target is taken back over it.
        if (change.m_kind == ReferenceChange::Kind::Insertion && target.sheet == change.m_sheet &&
            change.m_cells.contains(target.row, target.column))
            return index;
        // Moves are passed over, so the target keeps its place across them.
        if (!change.isMove()) target = change.siteBefore(target);
    }
    return changes.size();
}

CopiedCells::Formula CopiedCells::formulaOf(const FormulaPtr& formula, CellPosition cell,
                                            size_t madeRoom) const {
    const CellPosition first = formula->isArray() ? formula->arrayBlock()->topLeft() : cell;
    // The cell when it was copied and after each change, as long as it is there.
    std::vector<FormulaSite> way{{from, first.row, first.col}};
    for (const ReferenceChange& change : changes) {
        const auto place = change.adjustRange(*way.back().sheet, {way.back().row, way.back().column});
        if (!place) break;
        way.emplace_back(*place->sheet, place->range.firstRow, place->range.firstCol);
    }
    const bool isThere = way.size() > changes.size();
    // Must only be asked for a change that has a site after it, which the order of the tests in
    // `follow` ensures.
    const auto hasMoved = [&](size_t index) {
        const FormulaSite &before = way[index], &after = way[index + 1];
        return changes[index].isMove() && std::tie(before.sheet, before.row, before.column) !=
                                              std::tie(after.sheet, after.row, after.column);
    };
    // Relative parts stay as they are at the changes for which `goesAlong` holds.
    const auto follow = [&](auto goesAlong) {
        return withReferences(formula, [&](const TokenReference& copied) -> std::optional<TokenReference> {
            // A fully relative reference from one copied cell to another means its neighbour
            // within the copy, so no change concerns it.
            const bool isRelative = copied.first.rowRelative && copied.first.columnRelative &&
                                    copied.last.rowRelative && copied.last.columnRelative;
            if (isRelative && !copied.externSheet &&
                cells.containsRange(copied.rangeFrom(first.row, first.col)))
                return copied;
            std::optional<TokenReference> today = copied;
            // The table is taken off, so that the changes treat the range as plain cells. It is
            // put back once the last change is applied.
            today->table = {};
            for (size_t index = 0; today && index < changes.size(); ++index) {
                // After the cell is lost, its last known site serves for the remaining changes.
                const FormulaSite& before = way[std::min(index, way.size() - 1)];
                if (index + 1 >= way.size() || hasMoved(index) || goesAlong(index)) {
                    // Without a place of its own the formula counts as having none, so only the
                    // absolute parts follow the change and the relative ones stay as written.
                    today = changes[index].adjustReference(*today, before, before, nullptr);
                } else {
                    const FormulaSite& after = way[index + 1];
                    const ReferenceChange::Place own{after.sheet, {after.row, after.column}};
                    today = changes[index].adjustReference(*today, before, after, &own);
                }
            }
            if (!today || copied.table.table == 0) return today;
            today->table = copied.table;
            // The cells stay where they are here; the call is made for followTable, which fits the
            // range to the present rows of the table or drops the table.
            return following(*today, way.back(), way.back(), [](xlsSheet& sheet, const xlsCellRange& range) {
                return std::optional(ReferenceChange::Place{&sheet, range});
            });
        });
    };
    // For a lost cell this is where it last was, and the distances below count up to there.
    const FormulaSite& now = way.back();
    const int32_t rows = now.row - first.row, columns = now.column - first.col;
    const auto placed = [&](const FormulaPtr& today) -> Formula {
        return {
            today->isArray() ? today->withArrayBlock(movedBy(*today->arrayBlock(), rows, columns)) : today,
            {cell.row + rows, cell.col + columns}};
    };
    // Where a row came between it and the one above, the copied cell may have got its old formula again.
    const FormulaPtr same = follow([](size_t) { return true; });
    const xlsCell* today = isThere ? now.sheet->getCell(now.row, now.column) : nullptr;
    // If the cell holds today just what the copied formula gives with its relative parts
    // untouched, that form is used.
    if (today && today->hasFormula() && today->formula()->equals(*same)) return placed(same);
    // Otherwise relative parts stay untouched only at the change that made room for the copy,
    // apart from moves of the cell and changes after its loss. If `madeRoom` is the number of
    // changes, no change is singled out.
    return placed(follow([&](size_t index) { return index == madeRoom; }));
}

// Turns references to tables that were copied along into references to their copies. References to
// other tables or to plain cells stay.
FormulaPtr ReferringToCopies(const FormulaPtr& formula, CellPosition at,
                             std::span<const CopiedTable> tables) {
    if (tables.empty()) return formula;
    const CellPosition base = formula->isArray() ? formula->arrayBlock()->topLeft() : at;
    return withReferences(formula, [&](TokenReference reference) -> std::optional<TokenReference> {
        const auto found = std::ranges::find_if(
            tables, [&](const CopiedTable& each) { return each.before->id == reference.table.table; });
        if (reference.table.table == 0 || found == tables.end()) return reference;
        const auto& [before, copy, sheet] = *found;
        // Columns move by the distance between the two tables, while rows are asked of the copy,
        // which may have others than the original.
        const int32_t columns = copy.range.firstCol - before->range.firstCol;
        const bool isOwnRow = reference.table.rows == TableRows::own;
        xlsCellRange range = reference.rangeFrom(base.row, base.col);
        range.firstCol += columns;
        range.lastCol += columns;
        // A reference to its own row keeps the row that it resolved to, as does one for which the
        // copy has no such rows.
        if (const auto rows = isOwnRow ? std::nullopt : copy.rows(reference.table.rows)) {
            range.firstRow = rows->firstRow;
            range.lastRow = rows->lastRow;
        }
        const auto corner = [&](CellPosition cell) {
            // Without a sheet all parts become relative. With one the columns are absolute, and
            // the rows too unless the reference is to its own row.
            return RefCorner::at(cell.row, cell.col, isOwnRow || !sheet, !sheet, base.row, base.col);
        };
        reference.first = corner(range.topLeft());
        reference.last = corner(range.bottomRight());
        // A reference that names no sheet must not get one.
        if (reference.externSheet) reference.externSheet = sheet;
        // The mark of the table needs a copy with an id and a sheet; otherwise the reference goes
        // on as plain cells.
        if (copy.id != 0 && sheet)
            reference.table.table = copy.id;
        else
            reference.table = {};
        return reference;
    });
}

// Unlike after a move, relative parts shift by the distance from `from` to `to`, and absolute
// parts stay.
FormulaPtr CopyOfFormula(const FormulaPtr& formula, CellPosition from, CellPosition to) {
    if (formula->isArray()) {
        const CellPosition first = formula->arrayBlock()->topLeft();
        // Both places are taken to the first cell of the block. For a block from row 2, a copy
        // from row 3 to row 10 starts at row 9. `to` needs the old `from` and so must be set
        // first.
        to = {to.row - from.row + first.row, to.col - from.col + first.col};
        from = first;
    }
    const auto placeOfCopy = [&](const RefCorner& corner, const RefCorner& other, int32_t rowsBelow) {
        CellPosition cell{corner.rowFrom(from.row) + rowsBelow, corner.columnFrom(from.col)};
        // An area to the end of the sheet still ends there.
        const bool isLastRow = IsEndOfSheet(cell.row) && other.rowFrom(from.row) < kLastRow;
        // A5 to the last row, copied down by 3, is A8 to the last row. If both corners are at the
        // end, it is no open area: it shifts like any other and may leave the sheet.
        const bool isLastColumn = cell.col == kLastColumn && other.columnFrom(from.col) < kLastColumn;
        if (corner.rowRelative && !isLastRow) cell.row += to.row - from.row;
        if (corner.columnRelative && !isLastColumn) cell.col += to.col - from.col;
        return cell;
    };
    const auto cornerOfCopy = [&](CellPosition cell, const RefCorner& corner) {
        return RefCorner::at(cell.row, cell.col, corner.rowRelative, corner.columnRelative, to.row, to.col);
    };
    return withReferences(formula, [&](TokenReference reference) -> std::optional<TokenReference> {
        auto& [firstCorner, lastCorner, sheets, rowsBelow, table] = reference;
        // Each corner is placed with a look at the other, so both places must be known before
        // either corner is overwritten.
        const CellPosition first = placeOfCopy(firstCorner, lastCorner, 0);
        CellPosition last = placeOfCopy(lastCorner, firstCorner, rowsBelow);
        // The place of the last corner includes the rows past our grid. They are split off again
        // here, so that the corner itself stays within the grid; a single cell has none.
        rowsBelow = firstCorner == lastCorner ? 0 : RowsBelowOurGrid(last.row);
        last.row -= rowsBelow;
        // A copy that would refer to cells outside the sheet gets #REF! for this reference; the
        // rest of the formula stays usable.
        if (!first.isValid() || !last.isValid()) return std::nullopt;
        firstCorner = cornerOfCopy(first, firstCorner);
        lastCorner = cornerOfCopy(last, lastCorner);
        return reference;
    });
}

}  // namespace kx::sheet
