// The rows and cells of one sheet ([MS-XLS] 2.1.7.20.6 CELLTABLE).
#pragma once

#include <map>

#include "engine/office/xls/xls_reader.h"
#include "engine/sheet/model/load_guard.h"

namespace kx::xls {

class CellRecordReader {
public:
    CellRecordReader(BiffReader& file, sheet::xlsSheet& sheet)
        : m_file(file), m_records(file.records), m_sheet(sheet), m_guard(file.workbook) {}

    // Reads the current record if it is one of these; returns whether it is.
    bool readRecord();

private:
    sheet::CellPosition readPosition() { return {m_records.readUInt16(), m_records.readUInt16()}; }
    // Returns the cell, after reading its format. A cell outside the limits is read into m_dropped.
    sheet::xlsCell& cellAt(sheet::CellPosition position);
    void readRow();
    void readSeveral(bool withNumbers);
    void readBooleanOrError();
    void readLabel(bool isRString);
    void readSharedString();
    void readFormula();
    sheet::FormulaPtr sharedFormula(sheet::CellPosition cell, sheet::CellPosition master);

    BiffReader& m_file;
    BiffRecordStream& m_records;
    sheet::xlsSheet& m_sheet;
    sheet::SheetLoadGuard m_guard;
    sheet::xlsCell m_dropped;
    std::map<sheet::CellPosition, sheet::FormulaPtr> m_sharedFormulas;  // by their first cell
    std::optional<sheet::CellPosition> m_awaitsText;  // the last formula, if its result is a text
};

}  // namespace kx::xls
