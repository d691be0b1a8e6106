// The formats of text as records: the way back of read/text_styles.h.
#pragma once

#include "engine/ppt/read/text_styles.h"

namespace kx {
class CStream;
}

namespace kx::ppt {

void WriteParagraphException(CStream& out, const ParagraphException& format);
void WriteCharacterException(CStream& out, const CharacterException& format);
void WriteTabStops(CStream& out, const std::vector<TabStop>& tabs);
// An entry of a StyleTextProp9Atom.
void WriteAutoNumber(CStream& out, const std::optional<BulletNumber>& number);

}  // namespace kx::ppt
