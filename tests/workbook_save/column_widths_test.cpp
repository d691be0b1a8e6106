// Each format measures columns in digits of another width.
#include "engine/office/workbook_file.h"
#include "engine/office/workbook_save.h"
#include "engine/sheet/model/workbook.h"
#include "tests/support/independent.h"

namespace kx::sheet {
namespace {

// The first round saves the workbook made here, the later ones save what was read from the file
// before. Rounding errors therefore add up, and after four files the width may still differ by no
// more than 16 from the first.
TEST(ColumnWidths, StayFromFormatToFormat) {
    constexpr int32_t kWide = 2400;
    const TestFolder folder;
    xlsWorkbook first;
    first.setupDefaults();
    first.getSheet(0)->colRuns.setSize(1, 1, kWide);
    std::unique_ptr<xlsWorkbook> opened;
    // XLS follows XLS once, so that both steps within a format and steps between formats are
    // covered.
    for (const auto& [name, format] : {std::pair{"a.xlsx", WorkbookFormat::xlsx},
                                       {"b.xls", WorkbookFormat::xls},
                                       {"c.xls", WorkbookFormat::xls},
                                       {"d.xlsx", WorkbookFormat::xlsx}}) {
        const std::string path = folder / name;
        ASSERT_TRUE(WorkbookSave(opened ? *opened : first, path, format));
        opened = WorkbookOpen(path);
        opened->loadAllSheets();
        EXPECT_NEAR(opened->getSheet(0)->getColumnWidth(1), kWide, 16) << name;
    }
}

}  // namespace
}  // namespace kx::sheet
