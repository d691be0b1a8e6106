// Reads the settings of a sheet: columns, merged blocks, window, page, protection, filter, links and
// comments.
#pragma once

#include "engine/office/xls/xls_reader.h"

namespace kx::xls {

class SheetSettingsReader {
public:
    SheetSettingsReader(BiffReader& file, sheet::xlsSheet& sheet)
        : m_file(file), m_records(file.records), m_sheet(sheet) {}

    // Reads the current record if it is one of these; returns whether it is.
    bool readRecord();
    // From behind the BOF of a chart sheet: how it is printed, and its zoom.
    void readChartSheet();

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
    void readBreaks(sheet::BreakList& breaks);
    void readNote();
    void forbid(int operation);
    void readAllowedOperations();

    BiffReader& m_file;
    BiffRecordStream& m_records;
    sheet::xlsSheet& m_sheet;
    bool m_isFrozen = false;
    bool m_isFiltered = false;  // even if the conditions are missing
};

// [MS-XLS] 2.5.209 Ref8U. A range over all columns of the file becomes one over all columns of the sheet.
sheet::xlsCellRange ReadRange(BiffRecordStream& records);

// [MS-OSHARED] 2.3.7.1 behind a class id. The link has no range. Throws DamagedData.
sheet::xlsHyperlink ReadHyperlinkObject(ByteReader data, const BiffRecordStream& records);

// Both read the current record if it is one of theirs, and return whether it is.
bool ReadHyperlinkRecord(BiffRecordStream& records, sheet::xlsSheet& sheet);
bool ReadFilterRecord(BiffRecordStream& records, sheet::xlsSheet& sheet, bool isFiltered);

}  // namespace kx::xls
