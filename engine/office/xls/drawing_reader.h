// The one place through which shapes, pictures and charts of an XLS file pass. So far it takes from them the
// texts of the comments' boxes and the background of a sheet; all else is stepped over.
#pragma once

#include <cstdint>
#include <unordered_map>

#include "engine/common/ref_string.h"

namespace kx::sheet {
class xlsSheet;
}

namespace kx::xls {

class BiffReader;

class BiffDrawingReader {
public:
    explicit BiffDrawingReader(BiffReader& file) : m_file(file) {}

    // Gets each record of a sheet that is no cell and no setting, the BOF of an embedded chart included.
    void readSheetRecord(sheet::xlsSheet& sheet);
    // From behind the BOF of a chart sheet, or of an embedded chart, to its EOF.
    void readChart();
    // Behind the sheet's last record.
    void finishSheet(sheet::xlsSheet& sheet);

private:
    void readObject();
    void readText();
    void readBackground(sheet::xlsSheet& sheet);

    BiffReader& m_file;
    int32_t m_currentObject = 0;
    std::unordered_map<int32_t, RefString> m_texts;  // by the id of their object
};

}  // namespace kx::xls
