#include "engine/sheet/edit/sheet_copy.h"

#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/model/partial_source.h"

namespace kx::sheet {

namespace {

void CopyLocalNames(const xlsSheet& original, const xlsSheet& copy) {
    xlsWorkbook& workbook = copy.workbook();
    const FormulaRewrite rewrite = RenamingSheet(original, copy.name());
    for (int32_t index = 0, count = workbook.getNameCount(); index < count; ++index) {
        const xlsDefinedName& name = *workbook.getName(index);
        // The name of a filter's range is made anew.
        if (!name.isLocalTo(original.index()) || !name.getFormula() || name.is(BuiltInName::filterDatabase))
            continue;
        xlsDefinedName& added = workbook.appendName();
        added.options = name.options;
        added.setNameText(name.getNameText());
        added.setSheet(copy.index() + 1);
        added.setDefinition(rewrite(name.getFormulaText().view()).view());
    }
}

}  // namespace

void CopySheet(const xlsSheet& original, xlsSheet& copy) {
    const RefString name = copy.name();
    copy.copyFrom(original);
    copy.setName(name);
    CopyLocalNames(original, copy);
    if (auto* source = dynamic_cast<PartialWorkbookSource*>(copy.workbook().source()))
        source->sheetWasCopied(original, copy);
}

}  // namespace kx::sheet
