// Character attributes as a tv:rPr. Fonts are referred to by their number in the font part.
#pragma once

#include "engine/note/format/element.h"
#include "engine/xwp/model/char_attr.h"

namespace kx::note {

// Over what the style has inherited.
// How a character looks, and what it is.
struct RunProperties : CCharAttr {
    CharKind kind = CharKind::text;
    uint8_t subKind = 0;
};
RunProperties ReadRunProperties(Element properties, const CCharAttr& inherited = {});
void WriteRunProperties(XmlElementNode& parent, const RunProperties& run);

// Applies what a style inherits from the one that it is based on: everything except bold, size, width and
// spacing.
void mergeFrom(CCharAttr& attr, const CCharAttr& base);

}  // namespace kx::note
