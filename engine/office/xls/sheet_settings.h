// The records that describe a sheet rather than its cells: columns, merged blocks, window, page, protection,
// filter, links and comments.
#pragma once

#include "engine/office/xls/xls_reader.h"

namespace kx::xls {

class SheetSettingsReader {
public:
    SheetSettingsReader(BiffReader& file, sheet::xlsSheet& sheet)
        : m_file(file), m_records(file.records), m_sheet(sheet) {}

    // Whether the current record is one of these.
    bool readRecord();

private:
    bool readPageRecord();
    void readColumns();
    void readDefaultRowHeight();
    void readMergedCells();
    void readWindow();
    void readPane();
    void readSelection();
    void readZoom();
    void readPageSetup();
    void readBreaks(sheet::BreakList& breaks, int32_t lastAcross);
    void readNote();

    BiffReader& m_file;
    BiffRecordStream& m_records;
    sheet::xlsSheet& m_sheet;
    bool m_isFrozen = false;
};

// [MS-XLS] 2.5.209 Ref8U. One that spans all columns of the file spans all of ours.
sheet::xlsCellRange ReadRange(BiffRecordStream& records);

// Both answer whether the current record is one of theirs.
bool ReadHyperlinkRecord(BiffRecordStream& records, sheet::xlsSheet& sheet);
bool ReadFilterRecord(BiffRecordStream& records, sheet::xlsSheet& sheet);

}  // namespace kx::xls
