// What the kept records of an XLS file say of formats: the palette's colours that they use, and what newer
// programs add to a cell format (exact colours, gradients), which is beside it under a checksum.
#pragma once

#include <set>

#include "engine/office/xls_writer/source/kept_records.h"
#include "engine/sheet/style/color.h"

namespace kx::xls {

class StyleWriter;

// Of all Xf records, as [MS-XLS] 2.4.354 asks for it.
class FormatChecksum {
public:
    void add(std::span<const uint8_t> record);
    uint16_t count() const { return m_count; }
    uint32_t value() const { return m_value; }

private:
    uint16_t m_count = 0;
    uint32_t m_value = 0;
};

// Walks the globals from their start. False where a program that does not know the extensions has changed the
// formats since: they belong to others then.
bool HasValidExtensions(BiffRecordStream& globals);
// Behind the Xf records, whose checksum this is.
void WriteFormatExtensions(BiffRecordWriter& records, const KeptRecords& globals, const StyleWriter& styles,
                           const FormatChecksum& checksum);

// Of a damaged record, those in front of the damage.
void AddColorsOf(const KeptRecords::Entry& record, std::set<sheet::ColorValue>& colors);

}  // namespace kx::xls
