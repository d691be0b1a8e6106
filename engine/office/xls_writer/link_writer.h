// The tables by whose numbers the formulas of an XLS file name sheets, other workbooks and names
// ([MS-XLS] 2.2.7). An entry gets its number when a formula first asks for it, so the tables are written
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
    // Names count from 1.
    int32_t numberOf(const sheet::xlsDefinedName& name) { return m_names.numberOf(&name) + 1; }
    int32_t numberOf(const sheet::xlsExternBook& book, const sheet::xlsExternName& name) {
        return m_externNames[&book].numberOf(&name) + 1;
    }

    // For formulas that call a function which we do not know. Null where its name cannot stand in the file.
    sheet::xlsDefinedName* nameOfFunction(std::u16string_view function);

    // False when a name has lost its definition.
    bool write(BiffRecordWriter& records);

private:
    void writeBook(BiffRecordWriter& records, const sheet::xlsExternBook& book);

    sheet::xlsWorkbook& m_workbook;
    FirstUseOrder<const sheet::xlsExternBook*> m_books;
    FirstUseOrder<const sheet::xlsExternSheet*> m_sheets;
    FirstUseOrder<const sheet::xlsDefinedName*> m_names;
    std::map<const sheet::xlsExternBook*, FirstUseOrder<const sheet::xlsExternName*>> m_externNames;
    std::map<std::u16string, sheet::xlsDefinedName> m_functions;  // by their names in capitals
};

}  // namespace kx::xls
