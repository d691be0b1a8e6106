// The font table ([MS-DOC] 2.9.286 SttbfFfn). Text refers to fonts by their index in this table.
#pragma once

#include <span>
#include <vector>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"
#include "engine/xwp/text/font_table.h"

namespace kx::doc {

// Returns the fonts before the first damaged one.
std::vector<FontRecord> ReadFontTable(ByteReader bytes);
void writeFontTable(std::span<const FontRecord> fonts, ByteWriter& out);

}  // namespace kx::doc
