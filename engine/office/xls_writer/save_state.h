// What the writers of the records share during one save. The sheets are written first, and fill the tables
// that the file has in front of them.
#pragma once

#include "engine/office/xls_writer/link_writer.h"
#include "engine/office/xls_writer/object_writer.h"
#include "engine/office/xls_writer/style_writer.h"

namespace kx::xls {

struct SharedString {
    RefString text;
    sheet::RichRuns runs;

    bool operator==(const SharedString&) const = default;
    struct Hash {
        size_t operator()(const SharedString& string) const {
            return std::hash<std::u16string_view>()(string.text.view());
        }
    };
};

struct SaveState {
    explicit SaveState(sheet::xlsWorkbook& workbook)
        : workbook(workbook), styles(workbook), links(workbook) {}

    sheet::xlsWorkbook& workbook;
    StyleWriter styles;
    LinkWriter links;
    ObjectWriter objects;
    FirstUseOrder<SharedString, SharedString::Hash> strings;
    uint32_t stringCells = 0;
    bool isTruncated = false;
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
