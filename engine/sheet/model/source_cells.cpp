#include "engine/sheet/model/source_cells.h"

#include <algorithm>

#include "engine/common/memory/heap_account.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

SourceCells::SourceCells(xlsWorkbook& workbook)
    : m_workbook(workbook), m_engine(workbook.shareFormulaEngine()) {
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
    const size_t first = source->original ? source->original->firstStep : 0;
    auto before = std::make_shared<SourceSheet::Original>(SourceSheet::Original{*source, {}, m_stepCount});
    for (const auto& step : m_steps)
        if (!step->isUndone && step->number >= first) before->changes.push_back(step->change);
    m_copies.push_back({&copy, source->part, source->name, 0, std::move(before)});
}

const SourceSheet* SourceCells::find(const xlsSheet& sheet) const {
    const auto found = std::ranges::find(m_sheets, &sheet, &SourceSheet::sheet);
    if (found != m_sheets.end()) return &*found;
    const auto copy = std::ranges::find(m_copies, &sheet, &SourceSheet::sheet);
    return copy == m_copies.end() ? nullptr : &*copy;
}

const SourceSheet* SourceCells::findByName(std::u16string_view name) const {
    const auto found = std::ranges::find_if(
        m_sheets, [&](const SourceSheet& sheet) { return equalsIgnoreCase(sheet.name.view(), name); });
    return found == m_sheets.end() ? nullptr : &*found;
}

bool SourceCells::areInPlace() const {
    return std::ranges::all_of(m_steps, [](const auto& step) { return step->isUndone; }) &&
           std::ranges::all_of(m_sheets,
                               [](const SourceSheet& source) {
                                   return source.sheet && source.sheet->name() == source.name;
                               }) &&
           std::ranges::all_of(m_copies,
                               [](const SourceSheet& copy) { return copy.original->changes.empty(); });
}

// Only its address tells the original, which may be gone.
std::optional<SourceCells::Place> SourceCells::placeInCopy(const SourceSheet& copy, const xlsCellRange& range,
                                                           Adjust adjust) {
    const SourceSheet& original = copy.original->sheet;
    std::optional<Place> place =
        original.original ? placeInCopy(original, range, adjust) : Place{original.sheet, range};
    for (const ReferenceChange& change : copy.original->changes)
        if (place) place = (change.*adjust)(*place->sheet, place->range);
    if (!place || place->sheet != original.sheet) return std::nullopt;
    return Place{copy.sheet, place->range};
}

std::optional<SourceCells::Place> SourceCells::follow(const SourceSheet& sheet, const xlsCellRange& range,
                                                      Adjust adjust) const {
    if (!sheet.sheet) return std::nullopt;
    std::optional<Place> place =
        sheet.original ? placeInCopy(sheet, range, adjust) : Place{sheet.sheet, range};
    const size_t first = sheet.original ? sheet.original->firstStep : 0;
    for (const auto& step : m_steps)
        if (place && !step->isUndone && step->number >= first)
            place = (step->change.*adjust)(*place->sheet, place->range);
    return place;
}

xlsCellRange SourceCells::boxToday(const SourceSheet& sheet, xlsCellRange box) const {
    if (!sheet.sheet || sheet.original) return box;  // a copy has none
    const auto cornerAfter = [&](const ReferenceChange& change, CellPosition corner) {
        if (const auto place = change.adjustRange(*sheet.sheet, xlsCellRange(corner)))
            return place->range.topLeft();
        return change.placeOfLost(corner);
    };
    for (const auto& step : m_steps) {
        if (step->isUndone) continue;
        xlsCellRange moved = box;
        if (step->change.isMove()) {
            const auto place = step->change.adjustRange(*sheet.sheet, box);
            if (place && place->sheet == sheet.sheet) moved = place->range;
            if (moved.cellCount() != box.cellCount()) continue;
        } else {
            moved = xlsCellRange(cornerAfter(step->change, box.topLeft()),
                                 cornerAfter(step->change, box.bottomRight()));
        }
        if (!moved.isInvalid()) box = moved;
    }
    return box;
}

std::optional<SourceCells::KeptCell> SourceCells::findKept(const SourceSheet& sheet,
                                                           const xlsCellRange& range) const {
    std::optional<KeptCell> kept;
    const auto isKept = [&](CellPosition cell) {
        if (const auto place = placeOf(sheet, xlsCellRange(cell)))
            kept = KeptCell{cell, place->range.topLeft()};
        return kept.has_value();
    };
    for (int32_t row = range.firstRow; row <= range.lastRow; ++row)
        if (isKept({row, range.firstCol})) return kept;
    for (int32_t col = range.firstCol; col <= range.lastCol; ++col)
        if (isKept({range.firstRow, col})) return kept;
    return kept;
}

RefString SourceCells::formulaToday(std::u16string_view formula, const SourceSheet* own) const {
    return RewriteReferences(formula, [&](TextReference& reference) {
        const SourceSheet* source = reference.sheet.empty() ? own : findByName(reference.sheet);
        if (!source || reference.isElsewhere) return;
        const std::optional<Place> place = placeOf(*source, reference.cells.range);
        reference.cells.range = place ? place->range : xlsCellRange::unset();
        if (!source->sheet) reference.sheet.clear();
        if (place && (place->sheet != source->sheet || !reference.sheet.empty()))
            reference.sheet = place->sheet->name().view();
    });
}

// Steps are undone in reverse order, so an undone step can stay in its place.
void SourceCells::adjustReferences(const ReferenceChange& change, AdjustRecorder* recorder) {
    if (&change.sheet().workbook() != &m_workbook) return;
    const BoundsLifted lifted;
    const auto step = m_steps.emplace_back(std::make_shared<Step>(change, m_stepCount++));
    if (recorder) recorder->willChange(change.sheet(), [step] { step->isUndone = !step->isUndone; });
}

void SourceCells::onSheetLeaving(xlsSheet& sheet) {
    for (SourceSheet& source : m_sheets)
        if (source.sheet == &sheet) source.sheet = nullptr;
    for (SourceSheet& copy : m_copies)
        if (copy.sheet == &sheet) copy.sheet = nullptr;
    std::erase_if(m_steps, [&](const auto& step) { return step->change.concerns(sheet); });
}

}  // namespace kx::sheet
