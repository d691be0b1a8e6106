// Creates the fonts and styles of a document that is being read.
#pragma once

#include <span>
#include <vector>

#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/line_spacing.h"
#include "engine/xwp/text/style_list.h"

namespace kx::word {

// Returns the index of each font in the document's table; 0 for one that is left out. The first font in the
// table is the document's default, so a text font is placed there.
std::vector<int32_t> FillFontTable(CWpDocument& document, std::span<const FontRecord> fonts);

// `look` and `format` must include all inherited attributes, since the style has no base. It is followed by
// itself.
CStyle& AddStyle(CWpDocument& document, const RefString& name, CStyle::Type type, const CCharAttr& look,
                 const CParaAttr& format, const FileLineSpacing& spacing);

// That of a paragraph with letters of the style's own size.
void ConvertLineSpacing(const CWpDocument& document, const FileLineSpacing& spacing, CStyle& style);

// ---- For writers

// A character style, defined by its differences from the style `plain`. Both are null if there is none, or
// `plain` is unknown.
struct CharacterStyle {
    const CStyle* style = nullptr;
    const CStyle* plain = nullptr;
};
CharacterStyle FindCharacterStyle(const CWpDocument& document, int32_t styleId);

}  // namespace kx::word
