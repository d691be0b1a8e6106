// Tracks where the sheets and cells of a file have moved since it was read. Content that the workbook does
// not model (rules, tables, pivot tables) is copied when the workbook is saved, and refers to cells by their
// old positions.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/formula/reference_change.h"
#include "engine/sheet/model/workbook_listener.h"

namespace kx::sheet {

struct SourceSheet {
    xlsSheet* sheet = nullptr;  // null once it has been deleted
    std::string part;
    RefString name;  // in the file
    int32_t id = 0;  // by which parts other than the workbook's know it
    // Null unless this is a copy that has been made of a sheet since.
    struct Original;
    std::shared_ptr<const Original> original;
    struct PivotTable {
        xlsCellRange cells;
        int32_t numbers;  // how many it has
    };
    std::vector<PivotTable> pivotTables;
    // Of a deleted sheet, whose cells may have been moved to others before. Owned by the SourceCells.
    xlsSheet* standIn = nullptr;
};

struct SourceSheet::Original {
    SourceSheet sheet;
    std::vector<ReferenceChange> changes;  // of its cells until it was copied
    size_t firstStep = 0;                  // behind them
};

class SourceCells final : private ReferenceHolder, private xlsWorkbookListener {
public:
    // The workbook must destroy it before its other parts.
    explicit SourceCells(xlsWorkbook& workbook);
    ~SourceCells();

    // The reference is valid until the next call.
    SourceSheet& addSheet(SourceSheet sheet) { return m_sheets.emplace_back(std::move(sheet)); }
    const std::vector<SourceSheet>& sheets() const { return m_sheets; }
    // What the file has for a sheet holds for its copy too.
    void addCopy(const xlsSheet& original, xlsSheet& copy);
    // Null for a sheet that the file does not have.
    const SourceSheet* find(const xlsSheet& sheet) const;
    const SourceSheet* findByName(std::u16string_view name) const;

    // To be called when the cells have been read.
    void addPivotTable(const xlsSheet& sheet, const xlsCellRange& cells);
    // The cells of the pivot tables that are on this sheet today. Other programs fill these anew, so one that
    // has lost numbers is none any more: other things may stand there.
    std::vector<xlsCellRange> pivotTablesOn(const xlsSheet& sheet) const;

    // Cells that were copied have the conditional formats and validation of those that they come from.
    void noteCopy(const ReferenceChange& copy, AdjustRecorder& recorder) { addStep(copy, &recorder); }
    bool haveCopiedRules() const;

    // Whether all references in the file are still correct.
    bool areInPlace() const;
    // The present place of these cells; nothing when they were deleted.
    using Place = ReferenceChange::Place;
    std::optional<Place> placeOf(const SourceSheet& sheet, const xlsCellRange& range) const;
    // The cells that have the conditional format or validation which these had, as far as they are on
    // `target` today. They may have parted, or got more.
    std::vector<xlsCellRange> cellsOfRule(const SourceSheet& sheet, const xlsCellRange& range,
                                          const xlsSheet& target) const;
    // The other sheets from which cells may have been moved or copied to this one, deleted ones included.
    std::vector<const SourceSheet*> originsOf(const xlsSheet& target) const;
    // Cells that have stayed together, and are on `target` today.
    struct Part {
        xlsCellRange before;
        xlsCellRange today;
    };
    std::vector<Part> partsOf(const SourceSheet& sheet, const xlsCellRange& range,
                              const xlsSheet& target) const;
    // The present place of a drawing object that the workbook does not know. It moves with cells that are cut
    // and pasted only when it lies wholly on them.
    xlsCellRange boxToday(const SourceSheet& sheet, xlsCellRange box) const;
    // Calls visit(change) for each shift of cells since the file was read, in their order, but for those to
    // and from sheets that have been deleted.
    template <typename Visit>
    void forEachChange(Visit visit) const {
        for (const auto& step : m_steps)
            if (!step->isUndone && !step->isOfDeletedSheet && !step->change.isCopy()) visit(step->change);
    }
    // The first cell of the largest part of the range. The relative references of a rule count from it. When
    // `target` only has copies of the cells, it is on their own sheet.
    struct KeptCell {
        CellPosition before;
        CellPosition today;
        const xlsSheet* sheet;
    };
    std::optional<KeptCell> findKept(const SourceSheet& sheet, const xlsCellRange& range,
                                     const xlsSheet& target) const;
    // A formula of the file with its references brought up to date. Those without a sheet refer to `own`,
    // which may be null.
    RefString formulaToday(std::u16string_view formula, const SourceSheet* own) const {
        return formulaToday(formula, own, own ? own->sheet : nullptr);
    }
    // The same for one that is on another sheet now.
    RefString formulaToday(std::u16string_view formula, const SourceSheet* own, const xlsSheet* target) const;

private:
    struct Step {
        ReferenceChange change;
        bool isUndone = false;
        bool isOfDeletedSheet = false;
    };

    struct Followed {
        xlsCellRange before;
        Place today;
    };
    using Adjust = void (*)(const ReferenceChange& change, std::vector<Followed>& cells);
    std::vector<Followed> follow(const SourceSheet& sheet, const xlsCellRange& range, Adjust adjust) const;
    static std::vector<Followed> followInCopy(const SourceSheet& copy, const xlsCellRange& range,
                                              Adjust adjust);
    static void joinNeighbours(std::vector<Followed>& cells);

    void addStep(const ReferenceChange& change, AdjustRecorder* recorder);
    void adjustReferences(const ReferenceChange& change, AdjustRecorder* recorder) override;
    void noteHistory(const ReferenceChange& change, uint64_t number, bool isUndone) override;
    void onSheetLeaving(xlsSheet& sheet) override;
    void onSheetReturned(xlsSheet& sheet) override;
    void replaceSheet(xlsSheet& sheet, xlsSheet& other);

    xlsWorkbook& m_workbook;
    std::shared_ptr<xlsFormulaEngine> m_engine;
    std::vector<SourceSheet> m_sheets;
    std::deque<SourceSheet> m_copies;
    std::vector<std::shared_ptr<Step>> m_steps;
    uint64_t m_changesBefore;  // which may be undone, too: then there are steps that take them back
    std::map<uint64_t, std::vector<std::shared_ptr<Step>>> m_takenBack;
    struct StandIn {
        const xlsSheet* leaving;  // may be gone for good: only its address counts
        std::unique_ptr<xlsSheet> sheet;
    };
    std::vector<StandIn> m_standIns;
};

}  // namespace kx::sheet
