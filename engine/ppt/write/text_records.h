// Writes the formats of text as records: the inverse of read/text_styles.h.
#pragma once

#include "engine/ppt/read/text_styles.h"

namespace kx {
class CStream;
}

namespace kx::ppt {

void WriteParagraphException(CStream& out, const ParagraphException& format);
void WriteCharacterException(CStream& out, const CharacterException& format);
// A TextSIException for text that has not been spell-checked.
enum class Languages : uint8_t { unnamed, english, korean };
void WriteSpecialInfo(CStream& out, Languages languages, uint16_t spelling = 0);
void WriteTabStops(CStream& out, const std::vector<TabStop>& tabs);
// An entry of a StyleTextProp9Atom.
void WriteAutoNumber(CStream& out, const std::optional<BulletNumber>& number);

}  // namespace kx::ppt
