/*
 * Swaps a workbook's list of sheets, with its defined names and external sheet references, for an
 * earlier state. exchange first records the present state, then installs the stored one and
 * finally keeps the record in its place, so calling it again reverses it. Sheets outside the list
 * are owned by m_absent meanwhile.
 */
#include "engine/sheet/model/sheet_list_copy.h"

#include <algorithm>
#include <iterator>

#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

SheetListCopy::SheetListCopy(xlsWorkbook& workbook)
    : m_workbook(&workbook), m_externSheets(workbook.getFormulaEngine().externSheets()) {
    for (const auto& sheet : workbook.m_sheets) m_order.push_back(sheet.get());
    for (const auto& name : workbook.m_names)
        m_names.push_back({name->getSheet(), name->getFormula(), name->formulaText});
}

SheetListCopy::~SheetListCopy() = default;
SheetListCopy::SheetListCopy(SheetListCopy&&) noexcept = default;
SheetListCopy& SheetListCopy::operator=(SheetListCopy&&) noexcept = default;

int32_t SheetListCopy::indexOf(const xlsSheet* sheet) const {
    const auto found = std::ranges::find(m_order, sheet);
    return found == m_order.end() ? -1 : static_cast<int32_t>(found - m_order.begin());
}

void SheetListCopy::hold(std::unique_ptr<xlsSheet> sheet) { m_absent.push_back(std::move(sheet)); }

void SheetListCopy::exchange() {
    SheetListCopy present(*m_workbook);
    for (xlsSheet* sheet : present.m_order)
        if (indexOf(sheet) < 0) m_workbook->sheetLeaves(*sheet);

    // Pools the listed and the waiting sheets, then picks them in the stored order. Each sheet in
    // m_order must be among them, so one taken out of the workbook has to be given to hold.
    std::vector<std::unique_ptr<xlsSheet>> all = std::exchange(m_workbook->m_sheets, {});
    std::ranges::move(m_absent, std::back_inserter(all));
    for (const xlsSheet* sheet : m_order) {
        const auto place = std::ranges::find(all, sheet, &std::unique_ptr<xlsSheet>::get);
        m_workbook->m_sheets.push_back(std::move(*place));
        all.erase(place);
    }
    present.m_absent = std::move(all);

    // What has been added since follows its sheet; what was there before is as it was.
    const auto newIndexOf = [&](int32_t old) {
        return old < std::ssize(present.m_order) ? indexOf(present.m_order[old]) : -1;
    };
    m_workbook->followSheets(newIndexOf);
    // Names are matched by position, so those recorded must still stand first and in the same
    // order.
    for (size_t index = 0; const auto& [sheet, formula, text] : m_names) {
        xlsDefinedName& name = *m_workbook->m_names[index++];
        name.setSheet(sheet);
        name.setFormula(formula);
        name.formulaText = text;
    }
    m_workbook->getFormulaEngine().restoreExternSheets(*m_workbook, m_externSheets, newIndexOf);

    for (xlsSheet* sheet : m_order)
        if (present.indexOf(sheet) < 0) m_workbook->sheetReturns(*sheet);
    m_workbook->announceSheets(kSheetsMoved);
    *this = std::move(present);
}

}  // namespace kx::sheet
