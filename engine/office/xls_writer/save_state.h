// What the writers of the records share during one save. The sheets are written first, and fill the tables
// that the file has in front of them.
#pragma once

#include <optional>

#include "engine/office/crypto/workbook_encryptor.h"
#include "engine/office/xls_writer/link_writer.h"
#include "engine/office/xls_writer/object_writer.h"
#include "engine/office/xls_writer/style_writer.h"
#include "engine/sheet/model/cells/shared_string.h"

namespace kx::xls {

struct SaveState {
    explicit SaveState(sheet::xlsWorkbook& workbook)
        : workbook(workbook), styles(workbook), links(workbook), objects(*this) {}

    sheet::xlsWorkbook& workbook;
    StyleWriter styles;
    LinkWriter links;
    ObjectWriter objects;
    FirstUseOrder<sheet::SharedString, sheet::SharedString::Hash> strings;
    uint32_t stringCells = 0;
    bool isTruncated = false;
    std::optional<WorkbookEncryptor> protection;  // when the workbook has a password
};

void WriteBof(BiffRecordWriter& records, Substream kind);
// From its BOF to its EOF.
void WriteSheet(BiffRecordWriter& records, SaveState& save, const sheet::xlsSheet& sheet);

// The parts of a sheet.
void WriteColumns(BiffRecordWriter& records, SaveState& save, const sheet::xlsSheet& sheet);
void WriteRows(BiffRecordWriter& records, SaveState& save, const sheet::xlsSheet& sheet);
void WriteFilter(BiffRecordWriter& records, SaveState& save, const sheet::xlsAutoFilter& filter);
void WriteHyperlink(BiffRecordWriter& records, const sheet::xlsHyperlink& link);

}  // namespace kx::xls
