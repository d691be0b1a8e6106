// The fonts and styles of a document that is being read.
#pragma once

#include <span>
#include <vector>

#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/style_list.h"

namespace kx::word {

// Answers the index that each font has in the document's table; 0 for one that is left out. The first font of
// that table is the document's default, so it is one for text.
std::vector<int32_t> FillFontTable(CWpDocument& document, std::span<const FontRecord> fonts);

// With all that it inherits, and without a base.
CStyle& AddStyle(CWpDocument& document, const RefString& name, CStyle::Type type, const CCharAttr& look,
                 const CParaAttr& format);

// ---- For writers

// A style of text, which looks as it tells itself from plain text. Both are null for none, and where nobody
// knows what is plain.
struct CharacterStyle {
    const CStyle* style = nullptr;
    const CStyle* plain = nullptr;
};
CharacterStyle FindCharacterStyle(const CWpDocument& document, int32_t styleId);

}  // namespace kx::word
