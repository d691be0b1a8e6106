// Converts the attributes of the model to the modifiers and records of the format.
#pragma once

#include "engine/office/doc/records/borders.h"
#include "engine/office/doc/records/modifiers.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/table/borders.h"

namespace kx {
class CWpDocument;
}

namespace kx::doc {

// Text in a colour of other programs' highlighters is marked as theirs; a style only has a shading.
enum class PropsOwner : uint8_t { style, text };
// Writes the differences between `attr` and `base`, which by default is the style "Normal". If the text has a
// character style, `base` is combined with the differences between `style` and `plain`.
void encodeCharProps(const CCharAttr& attr, PropertyBuffer& out, const CCharAttr& base = {},
                     const CCharAttr& style = {}, const CCharAttr& plain = {},
                     PropsOwner owner = PropsOwner::style);

// The same for a paragraph, without line spacing. Indents are written even when they are 0, so that they
// override those of a list.
void encodeParaProps(const CParaAttr& attr, PropertyBuffer& out, const CParaAttr& base = {});
// `largest` is the attribute of the paragraph's largest text.
void encodeLineSpacing(const CWpDocument& document, const CParaAttr& attr, const CCharAttr& largest,
                       PropertyBuffer& out);
// `start` is the indent of the lines after the first.
void EncodeIndents(int32_t start, int32_t firstLine, PropertyBuffer& out);

BorderRecord EncodeBorder(const CBorderLine& line);
// `pattern` is the model's, or negative for none.
ShadingRecord EncodeShading(uint32_t color, uint32_t backColor, int32_t pattern);

// Limited to the longest length of the format, 22 inches.
int16_t ShortLength(int64_t twips);

}  // namespace kx::doc
