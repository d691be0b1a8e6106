// Writes the tables of sheets, other workbooks and names, to which the formulas of an XLS file refer by
// number ([MS-XLS] 2.2.7). An entry gets its number when a formula first uses it, so the tables are written
// after the sheets.
#pragma once

#include <map>

#include "engine/common/first_use_order.h"
#include "engine/office/xls_writer/record_writer.h"
#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/model/defined_name.h"

namespace kx::xls {

class LinkWriter {
public:
    explicit LinkWriter(sheet::xlsWorkbook& workbook);

    int32_t indexOf(const sheet::xlsExternSheet& sheets);
    // The entry for names of the workbook itself.
    int32_t indexOfWorkbook();
    // Names count from 1.
    int32_t numberOf(const sheet::xlsDefinedName& name) { return m_names.numberOf(&name) + 1; }
    int32_t numberOf(const sheet::xlsExternBook& book, const sheet::xlsExternName& name) {
        return m_externNames[&book].numberOf(&name) + 1;
    }

    // For formulas with an unknown function, or one that is newer than the format. Null if its name is not
    // valid there.
    sheet::xlsDefinedName* nameOfFunction(std::u16string_view function);

    // Returns false when the definition of a name could not be written.
    bool write(BiffRecordWriter& records);

private:
    void writeBook(BiffRecordWriter& records, const sheet::xlsExternBook& book);

    sheet::xlsWorkbook& m_workbook;
    bool m_isWhole = true;  // no definition is missing
    FirstUseOrder<const sheet::xlsExternBook*> m_books;
    FirstUseOrder<const sheet::xlsExternSheet*> m_sheets;
    FirstUseOrder<const sheet::xlsDefinedName*> m_names;
    std::map<const sheet::xlsExternBook*, FirstUseOrder<const sheet::xlsExternName*>> m_externNames;
    std::map<std::u16string, sheet::xlsDefinedName> m_functions;  // by their names in upper case
};

}  // namespace kx::xls
