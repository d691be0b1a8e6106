// The list of a workbook's sheets as it is when this is made, with all that names sheets by their number, for
// undo. Sheets that leave the workbook wait here until they are put back: formulas, links and objects keep
// their pointers to them.
#pragma once

#include <memory>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/formula/extern_book.h"

namespace kx::sheet {

class xlsSheet;
class xlsWorkbook;

class SheetListCopy {
public:
    explicit SheetListCopy(xlsWorkbook& workbook);
    ~SheetListCopy();
    SheetListCopy(SheetListCopy&&) noexcept;
    SheetListCopy& operator=(SheetListCopy&&) noexcept;

    void hold(std::unique_ptr<xlsSheet> sheet);
    // With the present list. The sheets that are in only one of them change places.
    void exchange();

private:
    struct Name {
        int32_t sheet;
        FormulaPtr formula;
        RefString text;
    };

    int32_t indexOf(const xlsSheet* sheet) const;

    xlsWorkbook* m_workbook;
    std::vector<xlsSheet*> m_order;
    std::vector<std::unique_ptr<xlsSheet>> m_absent;
    std::vector<Name> m_names;
    std::vector<xlsExternSheet> m_externSheets;
};

}  // namespace kx::sheet
