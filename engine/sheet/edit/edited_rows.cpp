/*
 * Measures the heights that rows need when it is made, and again in refit, which fits the rows
 * where the two differ. It has to be made before the cells change, and refit called after that.
 */
#include "engine/sheet/edit/edited_rows.h"

#include <algorithm>

#include "engine/sheet/edit/kept_object_sizes.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/view/auto_fit.h"

namespace kx::sheet {

EditedRows::EditedRows(xlsSheet& sheet, int32_t first, int32_t last)
    : m_sheet(sheet), m_first(first), m_last(last), m_needed(neededHeights()) {}

std::optional<std::vector<int32_t>> EditedRows::neededHeights() const {
    // Rows below the last used one are not measured. If all are, the count is zero or less and the
    // result is an empty list, which differs from nothing.
    const int32_t count = std::min(m_last, m_sheet.cells.getLastUsedRow()) + 1 - m_first;
    if (count > AutoFit::kRowsFittedAtOnce) return {};
    std::vector<int32_t> heights;
    AutoFit fit(m_sheet);
    for (int32_t row = m_first; std::ssize(heights) < count; ++row) heights.push_back(fit.neededHeight(row));
    return heights;
}

void EditedRows::refit(xlsSSUndoableEdit& edit) const {
    const KeptObjectSizes objects(m_sheet);
    std::optional<std::vector<int32_t>> before = m_needed, now = neededHeights();
    if (before && now) {
        // The edit may have moved the last used row, so one list can be longer; the rows missing
        // in the other count with the default height.
        const size_t count = std::max(before->size(), now->size());
        before->resize(count, m_sheet.rowRuns.defaultSize());
        now->resize(count, m_sheet.rowRuns.defaultSize());
        for (size_t i = 0; i < count; ++i) {
            const int32_t row = m_first + static_cast<int32_t>(i);
            if (before->at(i) != now->at(i)) AutoFit(m_sheet).refitRows(row, row);
        }
    } else {
        // One of the two was not measured, so there is nothing to compare.
        AutoFit(m_sheet).refitRows(m_first, m_last, objects.lastRow());
    }
    objects.restore(edit);
}

}  // namespace kx::sheet
