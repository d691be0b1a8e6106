#include "engine/sheet/model/source_cells.h"

#include <algorithm>
#include <span>

#include "engine/common/memory/heap_account.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

// m_changesBefore reads the engine through m_engine, so that member has to stay declared ahead of
// it. The count marks which changes are older than the log; noteHistory needs it.
SourceCells::SourceCells(xlsWorkbook& workbook)
    : m_workbook(workbook),
      m_engine(workbook.shareFormulaEngine()),
      m_changesBefore(m_engine->changeCount()) {
    m_engine->addHolder(*this);
    m_workbook.addListener(*this);
}

SourceCells::~SourceCells() {
    m_workbook.removeListener(*this);
    m_engine->removeHolder(*this);
}

void SourceCells::addCopy(const xlsSheet& original, xlsSheet& copy) {
    const SourceSheet* source = find(original);
    if (!source) return;
    // A copy of a copy takes up just the steps since its source was made, as the earlier ones are
    // in the source's own original. With copies made after 3 and after 5 steps, the second stores
    // steps 3 and 4 and starts its own at 5.
    const size_t first = source->original ? source->original->firstStep : 0;
    auto before = std::make_shared<SourceSheet::Original>(SourceSheet::Original{*source, {}, m_steps.size()});
    for (const auto& step : std::span(m_steps).subspan(first))
        if (!step->isUndone) before->changes.push_back(step->change);
    m_copies.push_back({&copy, source->part, source->name, 0, std::move(before)});
}

// A deleted sheet is not found, since its entry has a null pointer.
const SourceSheet* SourceCells::find(const xlsSheet& sheet) const {
    const auto found = std::ranges::find(m_sheets, &sheet, &SourceSheet::sheet);
    if (found != m_sheets.end()) return &*found;
    const auto copy = std::ranges::find(m_copies, &sheet, &SourceSheet::sheet);
    return copy == m_copies.end() ? nullptr : &*copy;
}

// Compares with the names in the file, not those of today. Copies are left out because they carry
// the name of their source, which would make it ambiguous.
const SourceSheet* SourceCells::findByName(std::u16string_view name) const {
    const auto found = std::ranges::find_if(
        m_sheets, [&](const SourceSheet& sheet) { return equalsIgnoreCase(sheet.name.view(), name); });
    return found == m_sheets.end() ? nullptr : &*found;
}

namespace {

int32_t CountNumbers(const xlsSheet& sheet, const xlsCellRange& range) {
    int32_t count = 0;
    for (xlsCellIterator at(sheet.cells, range); at.next();) count += at.cell().value().isNumber();
    return count;
}

}  // namespace

// The count of numbers is taken now as a mark by which pivotTablesOn recognises the table later.
// Sheets that are not from the file and invalid ranges are ignored.
void SourceCells::addPivotTable(const xlsSheet& sheet, const xlsCellRange& cells) {
    const auto found = std::ranges::find(m_sheets, &sheet, &SourceSheet::sheet);
    if (found != m_sheets.end() && !cells.isInvalid())
        found->pivotTables.push_back({cells, CountNumbers(sheet, cells)});
}

std::vector<xlsCellRange> SourceCells::pivotTablesOn(const xlsSheet& sheet) const {
    std::vector<xlsCellRange> tables;
    for (const SourceSheet& source : m_sheets)
        for (const auto& [cells, numbers] : source.pivotTables) {
            const std::optional<Place> today = placeOf(source, cells);
            // The table must have kept its size and its count of numbers. One that had 8 and now
            // has 7, because a cell was overwritten with text, is left out, and so is one that has
            // gained a number.
            if (today && today->sheet == &sheet && today->range.getRowCount() == cells.getRowCount() &&
                today->range.getColCount() == cells.getColCount() &&
                CountNumbers(sheet, today->range) == numbers)
                tables.push_back(today->range);
        }
    return tables;
}

bool SourceCells::haveCopiedRules() const {
    return std::ranges::any_of(m_steps,
                               [](const auto& step) { return !step->isUndone && step->change.isCopy(); });
}

bool SourceCells::areInPlace() const {
    const auto changesNothing = [](const auto& step) {
        // Copying leaves the source cells where they were, and shifts on a deleted sheet affect no
        // cell that is left. A move still counts there, as it may have carried cells to or from a
        // sheet that exists.
        return step->isUndone || step->change.isCopy() || (step->isOfDeletedSheet && !step->change.isMove());
    };
    return std::ranges::all_of(m_steps, changesNothing) &&
           std::ranges::all_of(m_sheets,
                               [](const SourceSheet& source) {
                                   return source.sheet && source.sheet->name() == source.name;
                               }) &&
           std::ranges::all_of(m_copies,
                               [](const SourceSheet& copy) { return copy.original->changes.empty(); });
}

// Only its address tells the original, which may be gone.
std::vector<SourceCells::Followed> SourceCells::followInCopy(const SourceSheet& copy,
                                                             const xlsCellRange& range, Adjust adjust) {
    // Replays the changes up to the copying on the original, then passes the result off as cells
    // of the copy. Copies of copies recurse to the sheet of the file first.
    const SourceSheet& original = copy.original->sheet;
    std::vector<Followed> cells = original.original ? followInCopy(original, range, adjust)
                                                    : std::vector<Followed>{{range, {original.sheet, range}}};
    for (const ReferenceChange& change : copy.original->changes) adjust(change, cells);
    // Cells that had left the original before it was copied are not in the copy. This has to come
    // before the next line, which gives all that remain the copy's sheet so that later steps apply
    // to them.
    std::erase_if(cells, [&](const Followed& each) { return each.today.sheet != original.sheet; });
    for (Followed& each : cells) each.today.sheet = copy.sheet ? copy.sheet : copy.standIn;
    return cells;
}

std::vector<SourceCells::Followed> SourceCells::follow(const SourceSheet& sheet, const xlsCellRange& range,
                                                       Adjust adjust) const {
    xlsSheet* const own = sheet.sheet ? sheet.sheet : sheet.standIn;
    if (!own) return {};
    std::vector<Followed> cells =
        sheet.original ? followInCopy(sheet, range, adjust) : std::vector<Followed>{{range, {own, range}}};
    const size_t first = sheet.original ? sheet.original->firstStep : 0;
    for (const auto& step : std::span(m_steps).subspan(first))
        if (!step->isUndone) adjust(step->change, cells);
    for (const StandIn& standIn : m_standIns)
        std::erase_if(cells, [&](const Followed& each) { return each.today.sheet == standIn.sheet.get(); });
    return cells;
}

std::optional<SourceCells::Place> SourceCells::placeOf(const SourceSheet& sheet,
                                                       const xlsCellRange& range) const {
    // Keeps the range whole, dropping it at the first step that leaves no place for it. The
    // callback adds no ranges, so there is at most one result.
    const auto adjust = [](const ReferenceChange& change, std::vector<Followed>& cells) {
        std::erase_if(cells, [&](Followed& each) {
            const std::optional<Place> place = change.adjustRange(*each.today.sheet, each.today.range);
            if (place) each.today = *place;
            return !place;
        });
    };
    const std::vector<Followed> cells = follow(sheet, range, adjust);
    return cells.empty() ? std::nullopt : std::optional(cells.front().today);
}

// Ranges of which two make up a larger one become that.
void SourceCells::joinNeighbours(std::vector<Followed>& cells) {
    for (size_t index = 0; index < cells.size();) {
        auto& [sheet, range] = cells[index].today;
        const auto neighbour = std::find_if(
            cells.begin() + static_cast<ptrdiff_t>(index) + 1, cells.end(), [&](const Followed& each) {
                const xlsCellRange& other = each.today.range;
                // Two ranges fit together when the box around them has no cell more than both
                // have. A1:B2 and C1:C2 give A1:C2, with 6 = 4 + 2 cells; with C1:C3 the box would
                // have 9 cells against 7, so they stay apart.
                return each.today.sheet == sheet && !other.intersects(range) &&
                       range.united(other).cellCount() == range.cellCount() + other.cellCount();
            });
        if (neighbour == cells.end()) {
            ++index;
            continue;
        }
        range = range.united(neighbour->today.range);
        cells.erase(neighbour);
        // The grown range may now fit one that was passed over before, so the search starts again.
        index = 0;
    }
}

std::vector<xlsCellRange> SourceCells::cellsOfRule(const SourceSheet& sheet, const xlsCellRange& range,
                                                   const xlsSheet& target) const {
    const auto adjust = [](const ReferenceChange& change, std::vector<Followed>& cells) {
        // A rule can be in several places after a step, so the list is rebuilt from all places of
        // each range. Joining after each step keeps it from growing with every split.
        for (const Followed& each : std::exchange(cells, {}))
            for (const Place& place : change.placesOfRule(*each.today.sheet, each.today.range))
                cells.push_back({each.before, place});
        joinNeighbours(cells);
    };
    std::vector<xlsCellRange> today;
    for (const Followed& each : follow(sheet, range, adjust))
        if (each.today.sheet == &target) today.push_back(each.today.range);
    return today;
}

// The result is a superset: it takes each sheet that has given cells to any other, once the target
// has received some. That covers detours: after moves from A to B and from B to the target, both A
// and B are listed.
std::vector<const SourceSheet*> SourceCells::originsOf(const xlsSheet& target) const {
    const auto takesAlong = [](const auto& step) {
        return !step->isUndone && (step->change.isMove() || step->change.isCopy());
    };
    const auto hasGiven = [&](const xlsSheet* sheet) {
        return std::ranges::any_of(
            m_steps, [&](const auto& step) { return takesAlong(step) && &step->change.sheet() == sheet; });
    };
    const bool hasTaken = std::ranges::any_of(m_steps, [&](const auto& step) {
        return takesAlong(step) && &step->change.sheet() != &target && step->change.concerns(target);
    });
    std::vector<const SourceSheet*> origins;
    if (!hasTaken) return origins;
    const auto add = [&](const SourceSheet& sheet) {
        if (sheet.sheet != &target && hasGiven(sheet.sheet ? sheet.sheet : sheet.standIn))
            origins.push_back(&sheet);
    };
    std::ranges::for_each(m_sheets, add);
    std::ranges::for_each(m_copies, add);
    return origins;
}

std::vector<SourceCells::Part> SourceCells::partsOf(const SourceSheet& sheet, const xlsCellRange& range,
                                                    const xlsSheet& target) const {
    const auto adjust = [](const ReferenceChange& change, std::vector<Followed>& cells) {
        for (const auto& [before, today] : std::exchange(cells, {})) {
            for (const xlsCellRange& part : change.unbrokenParts(*today.sheet, today.range)) {
                const std::optional<Place> place = change.adjustRange(*today.sheet, part);
                if (!place) continue;
                // The part is shifted back by the distance between the old and the present corner,
                // which works because both ranges have the same shape. If rows 0 to 9 are at 5 to
                // 14 and a step splits off 8 to 14, these come from 3 to 9.
                xlsCellRange origin = part;
                origin.offset(before.firstRow - today.range.firstRow, before.firstCol - today.range.firstCol);
                cells.push_back({origin, *place});
            }
        }
    };
    std::vector<Part> parts;
    for (const auto& [before, today] : follow(sheet, range, adjust))
        if (today.sheet == &target) parts.push_back({before, today.range});
    return parts;
}

// Replays the steps on a box that must survive even where its cells do not, so a step that gives
// no usable result leaves it as it was.
xlsCellRange SourceCells::boxToday(const SourceSheet& sheet, xlsCellRange box) const {
    if (!sheet.sheet || sheet.original) return box;  // a copy has none
    const auto cornerAfter = [&](const ReferenceChange& change, CellPosition corner) {
        if (const auto place = change.adjustRange(*sheet.sheet, xlsCellRange(corner)))
            return place->range.topLeft();
        // A deleted corner cell has no place of its own, but the box still needs a corner.
        return change.placeOfLost(corner);
    };
    for (const auto& step : m_steps) {
        if (step->isUndone) continue;
        xlsCellRange moved = box;
        if (step->change.isMove()) {
            const auto place = step->change.adjustRange(*sheet.sheet, box);
            // A move to another sheet does not take the box along. One that changes its size is
            // skipped too, as the box was not wholly on the moved cells.
            if (place && place->sheet == sheet.sheet) moved = place->range;
            if (moved.cellCount() != box.cellCount()) continue;
        } else {
            // Each corner is followed by itself, so the box stretches and shrinks with the cells
            // beneath it. If a step takes row 5 to 7 and leaves row 2 alone, a box over rows 2 to
            // 5 then covers 2 to 7.
            moved = xlsCellRange(cornerAfter(step->change, box.topLeft()),
                                 cornerAfter(step->change, box.bottomRight()));
        }
        if (!moved.isInvalid()) box = moved;
    }
    return box;
}

std::optional<SourceCells::KeptCell> SourceCells::findKept(const SourceSheet& sheet,
                                                           const xlsCellRange& range,
                                                           const xlsSheet& target) const {
    const xlsSheet* home = &target;
    std::vector<Part> parts = partsOf(sheet, range, target);
    if (parts.empty() && sheet.sheet) {
        home = sheet.sheet;
        parts = partsOf(sheet, range, *home);
    }
    const auto rank = [](const Part& part) {
        // Size decides; among parts of the same size, one that has not moved wins.
        return std::pair(part.today.cellCount(), part.today == part.before);
    };
    const auto largest = std::ranges::max_element(parts, {}, rank);
    if (largest == parts.end()) return std::nullopt;
    // Whole rows and columns stay where they are, unlike their cells.
    const CellPosition first = largest->before.topLeft();
    const std::optional<Place> place = placeOf(sheet, xlsCellRange(first));
    return KeptCell{first, place ? place->range.topLeft() : largest->today.topLeft(), home};
}

RefString SourceCells::formulaToday(std::u16string_view formula, const SourceSheet* own,
                                    const xlsSheet* target) const {
    return RewriteReferences(formula, [&](TextReference& reference) {
        // References to names that the file does not know are left as they are, and so are bare
        // ones when `own` is null.
        const SourceSheet* source = reference.sheet.empty() ? own : findByName(reference.sheet);
        if (!source || reference.isElsewhere) return;
        const std::optional<Place> place = placeOf(*source, reference.cells.range);
        reference.cells.range = place ? place->range : xlsCellRange::unset();
        // The name of a deleted sheet is dropped, but the next lines name the sheet where the
        // cells are now, unless that is the target. A bare reference gets a sheet name once its
        // cells are elsewhere than on the target.
        if (!source->sheet) reference.sheet.clear();
        if (place && (place->sheet != target || !reference.sheet.empty()))
            reference.sheet = place->sheet->name().view();
    });
}

void SourceCells::adjustReferences(const ReferenceChange& change, AdjustRecorder* recorder) {
    if (&change.sheet().workbook() == &m_workbook) addStep(change, recorder);
}

void SourceCells::noteHistory(const ReferenceChange& change, uint64_t number, bool isUndone) {
    // Undoing a change newer than the log is handled by the callback from addStep. An older one
    // has no step to flag, so undoing it appends steps that take it back, and redoing it flags
    // those as undone.
    if (number > m_changesBefore || &change.sheet().workbook() != &m_workbook) return;
    if (isUndone) {
        for (const ReferenceChange& back : change.takenBack()) {
            // Without a recorder, as this is itself part of an undo and must not be recorded
            // again.
            addStep(back, nullptr);
            m_takenBack[number].push_back(m_steps.back());
        }
    } else if (const auto steps = m_takenBack.extract(number)) {
        for (const auto& step : steps.mapped()) step->isUndone = true;
    }
}

// Steps are undone in reverse order, so an undone step can stay in its place.
void SourceCells::addStep(const ReferenceChange& change, AdjustRecorder* recorder) {
    const BoundsLifted lifted;
    const auto step = m_steps.emplace_back(std::make_shared<Step>(change));
    // Flipping the flag lets one callback serve undo and redo. It shares ownership of the step,
    // which therefore outlives this object if the callback does.
    if (recorder) recorder->willChange(change.sheet(), [step] { step->isUndone = !step->isUndone; });
}

// Its cells may have been moved on to other sheets.
void SourceCells::onSheetLeaving(xlsSheet& sheet) {
    xlsSheet& standIn = *m_standIns.emplace_back(&sheet, std::make_unique<xlsSheet>(m_workbook)).sheet;
    replaceSheet(sheet, standIn);
    const auto replace = [&](SourceSheet& source) {
        if (source.sheet != &sheet) return;
        source.sheet = nullptr;
        source.standIn = &standIn;
    };
    std::ranges::for_each(m_sheets, replace);
    std::ranges::for_each(m_copies, replace);
}

void SourceCells::onSheetReturned(xlsSheet& sheet) {
    // Sheets are told apart by address, which a new sheet may have taken over from one that is
    // gone, so the latest entry counts.
    const auto found = std::ranges::find(m_standIns.rbegin(), m_standIns.rend(), &sheet, &StandIn::leaving);
    if (found == m_standIns.rend()) return;  // it was away when this was made
    // Taken off the list before replaceSheet runs, so that the steps lose their mark, but kept
    // alive to the end because its address is still compared below.
    const std::unique_ptr<xlsSheet> standIn = std::move(found->sheet);
    m_standIns.erase(std::next(found).base());
    replaceSheet(*standIn, sheet);
    const auto replace = [&](SourceSheet& source) {
        if (source.standIn != standIn.get()) return;
        source.sheet = &sheet;
        source.standIn = nullptr;
    };
    std::ranges::for_each(m_sheets, replace);
    std::ranges::for_each(m_copies, replace);
}

void SourceCells::replaceSheet(xlsSheet& sheet, xlsSheet& other) {
    for (const auto& step : m_steps) {
        step->change.replaceSheet(sheet, other);
        // Worked out anew rather than set or cleared: a step between two deleted sheets stays
        // marked when one of them returns.
        step->isOfDeletedSheet = std::ranges::any_of(
            m_standIns, [&](const StandIn& each) { return step->change.concerns(*each.sheet); });
    }
}

}  // namespace kx::sheet
