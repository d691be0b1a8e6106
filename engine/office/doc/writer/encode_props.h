// From the attributes of the model to the modifiers and records of the format.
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

// What tells a look from another: from that of the style "Normal", unless one is given. A character style
// lies over that one with all that tells it from plain text.
void encodeCharProps(const CCharAttr& attr, PropertyBuffer& out, const CCharAttr& base = {},
                     const CCharAttr& style = {}, const CCharAttr& plain = {});

// The same for a paragraph, without line spacing. Indents are written even when they are 0, so that they hold
// against those of a list.
void encodeParaProps(const CParaAttr& attr, PropertyBuffer& out, const CParaAttr& base = {});
// `largest` is the attribute of the paragraph's largest text.
void encodeLineSpacing(const CWpDocument& document, const CParaAttr& attr, int32_t largest,
                       PropertyBuffer& out);
// `start` is that of the lines after the first.
void EncodeIndents(int32_t start, int32_t firstLine, PropertyBuffer& out);

BorderRecord EncodeBorder(const CBorderLine& line);
// `pattern` is the model's, or negative for none.
ShadingRecord EncodeShading(uint32_t color, uint32_t backColor, int32_t pattern);

// The longest length of the format, 22 inches, is what longer ones become.
int16_t ShortLength(int64_t twips);

}  // namespace kx::doc
