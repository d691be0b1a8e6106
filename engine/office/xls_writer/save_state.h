// Data shared by all writers during one save. The sheets are written first, and fill the tables that precede
// them in the file.
#pragma once

#include <optional>

#include "engine/office/crypto/workbook_encryptor.h"
#include "engine/office/xls_writer/link_writer.h"
#include "engine/office/xls_writer/object_writer.h"
#include "engine/office/xls_writer/source/source_book.h"
#include "engine/office/xls_writer/style_writer.h"
#include "engine/sheet/model/cells/shared_string.h"

namespace kx::xls {

struct SaveState {
    explicit SaveState(sheet::xlsWorkbook& workbook)
        : workbook(workbook),
          links(workbook),
          source(SourceBook::of(workbook, links)),
          styles(workbook, source.get()),
          objects(*this) {}

    // Writes the kept records of the original file for this place. Returns whether there were any.
    bool writeKept(BiffRecordWriter& records, KeptPlace place) const {
        return source && source->globals().write(records, place);
    }
    void writeKept(BiffRecordWriter& records, KeptPlace place, const sheet::xlsSheet& sheet) const {
        if (source) source->recordsOf(sheet).write(records, place);
    }
    // A kept record of a sheet; null if there is none.
    const KeptRecords::Entry* findKept(Record id, const sheet::xlsSheet& sheet) const {
        return source ? source->recordsOf(sheet).find(id) : nullptr;
    }

    sheet::xlsWorkbook& workbook;
    LinkWriter links;
    std::unique_ptr<SourceBook> source;  // null without an original XLS file
    StyleWriter styles;
    ObjectWriter objects;
    FirstUseOrder<sheet::SharedString, sheet::SharedString::Hash> strings;
    uint32_t stringCells = 0;
    bool isTruncated = false;
    bool hasKeptResults = false;                  // of formulas that we cannot calculate
    std::optional<WorkbookEncryptor> protection;  // when the workbook has a password
};

void WriteBof(BiffRecordWriter& records, Substream kind);
// Writes the substream of a sheet, from its BOF to its EOF.
void BiffSheetWriter(BiffRecordWriter& records, SaveState& save, const sheet::xlsSheet& sheet);

// The parts of a sheet.
void WriteColumns(BiffRecordWriter& records, SaveState& save, const sheet::xlsSheet& sheet);
void WriteDefaultWidth(BiffRecordWriter& records, const sheet::xlsSheet& sheet);
void WriteRows(BiffRecordWriter& records, SaveState& save, const sheet::xlsSheet& sheet);
void WriteFilter(BiffRecordWriter& records, SaveState& save, const sheet::xlsSheet& sheet);
void WriteHyperlink(BiffRecordWriter& records, const sheet::xlsHyperlink& link);
// Without its range and its tooltip.
ByteWriter HyperlinkObjectOf(const sheet::xlsHyperlink& link);

}  // namespace kx::xls
