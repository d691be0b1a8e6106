// Writes the fonts, number formats, cell formats and palette of an XLS file.
#pragma once

#include <vector>

#include "engine/office/xls_writer/record_writer.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/style/saved_number_formats.h"

namespace kx::xls {

class SourceBook;

class StyleWriter {
public:
    // `source` may be null.
    StyleWriter(const sheet::xlsWorkbook& workbook, const SourceBook* source);

    // Formats in use are renumbered; those beyond the limit are replaced by the default.
    uint16_t numberOf(sheet::XFIndex xf) const {
        return xf < m_numbers.size() ? m_numbers[xf] : sheet::kDefaultXF;
    }
    // Whether the format is written, and not replaced by the default.
    bool holds(sheet::XFIndex xf) const {
        return xf == sheet::kDefaultXF || numberOf(xf) != sheet::kDefaultXF;
    }
    bool holdsAllFormats() const { return m_holdsAll; }
    uint16_t fontNumberOf(uint16_t font) const;
    // Returns the index of the colour in the saved palette.
    uint32_t indexOf(sheet::ColorValue color) const;
    // Returns the id of a number format, and adds the format to the file.
    int32_t numberFormatIdOf(int32_t index) { return m_numberFormats.idOf(index); }

    void write(BiffRecordWriter& records);

private:
    std::vector<sheet::ColorValue> usedColors() const;
    void choosePalette();
    void writeNamedStyles(BiffRecordWriter& records) const;
    void writeFont(BiffRecordWriter& records, const sheet::xlsFont& font) const;
    void writeFormat(BiffRecordWriter& records, const sheet::xlsXF& xf, int32_t numberFormat) const;

    const sheet::xlsWorkbook& m_workbook;
    const SourceBook* m_source;
    std::vector<sheet::XFIndex> m_formats;
    std::vector<uint16_t> m_numbers;
    bool m_holdsAll = true;
    sheet::xlsPalette m_palette;
    sheet::SavedNumberFormats m_numberFormats;
};

}  // namespace kx::xls
