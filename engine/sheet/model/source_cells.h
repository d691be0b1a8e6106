// What has become of the sheets and cells of a file since it was read. A save takes over what the workbook
// has no place for (rules, tables, pivot tables), and that names cells as they lay in the file.
#pragma once

#include <deque>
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

    // Good until the next one.
    SourceSheet& addSheet(SourceSheet sheet) { return m_sheets.emplace_back(std::move(sheet)); }
    const std::vector<SourceSheet>& sheets() const { return m_sheets; }
    // What the file has for a sheet holds for its copy too.
    void addCopy(const xlsSheet& original, xlsSheet& copy);
    // Null for a sheet that the file does not have.
    const SourceSheet* find(const xlsSheet& sheet) const;
    const SourceSheet* findByName(std::u16string_view name) const;

    // Whether all references of the file still say what they mean.
    bool areInPlace() const;
    // Where these cells of the file are; nothing when they are gone.
    using Place = ReferenceChange::Place;
    std::optional<Place> placeOf(const SourceSheet& sheet, const xlsCellRange& range) const;
    // A cell of the range that is still there, the first if it can be. What a rule says for that cell tells
    // what it says for all of them.
    struct KeptCell {
        CellPosition before;
        CellPosition today;
    };
    std::optional<KeptCell> findKept(const SourceSheet& sheet, const xlsCellRange& range) const;
    // A formula of the file as it reads today. Its references without a sheet mean `own`, which may be null.
    RefString formulaToday(std::u16string_view formula, const SourceSheet* own) const;

private:
    struct Step {
        ReferenceChange change;
        size_t number;
        bool isUndone = false;
    };

    static std::optional<Place> placeInCopy(const SourceSheet& copy, const xlsCellRange& range);

    void adjustReferences(const ReferenceChange& change, AdjustRecorder* recorder) override;
    void onSheetLeaving(xlsSheet& sheet) override;

    xlsWorkbook& m_workbook;
    std::shared_ptr<xlsFormulaEngine> m_engine;
    std::vector<SourceSheet> m_sheets;
    std::deque<SourceSheet> m_copies;
    std::vector<std::shared_ptr<Step>> m_steps;
    size_t m_stepCount = 0;  // with those of deleted sheets
};

}  // namespace kx::sheet
