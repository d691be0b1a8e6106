// Handles the formats in the kept records of an XLS file: the palette colours that they use, and the
// extensions of newer programs for cell formats (exact colours, gradients), which are stored separately with
// a checksum.
#pragma once

#include <set>

#include "engine/office/xls_writer/source/kept_records.h"
#include "engine/sheet/style/color.h"

namespace kx::xls {

class StyleWriter;

// The checksum of all Xf records ([MS-XLS] 2.4.354).
class FormatChecksum {
public:
    void add(std::span<const uint8_t> record);
    uint16_t count() const { return m_count; }
    uint32_t value() const { return m_value; }

private:
    uint16_t m_count = 0;
    uint32_t m_value = 0;
};

// Reads the globals from their start. Returns false if a program that does not support the extensions has
// changed the formats since, so that they do not belong together any more.
bool HasValidExtensions(BiffRecordStream& globals);
// To be written after the Xf records; `checksum` is theirs.
void WriteFormatExtensions(BiffRecordWriter& records, const KeptRecords& globals, const StyleWriter& styles,
                           const FormatChecksum& checksum);

// Adds the palette colours that the record uses. Of a damaged record, those before the damage.
void AddColorsOf(const KeptRecords::Entry& record, std::set<sheet::ColorValue>& colors);

}  // namespace kx::xls
