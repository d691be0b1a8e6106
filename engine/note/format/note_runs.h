// Character attributes as a tv:rPr. Fonts are referred to by their number in the font part.
#pragma once

#include "engine/note/format/element.h"
#include "engine/xwp/model/char_attr.h"

namespace kx::note {

// Over what the style has inherited.
CCharAttr ReadRunProperties(Element properties, CCharAttr inherited = {});
void WriteRunProperties(XmlElementNode& parent, const CCharAttr& attr);

// Applies what a style inherits from the one that it is based on: everything except bold, size, width and
// spacing.
void mergeFrom(CCharAttr& attr, const CCharAttr& base);

}  // namespace kx::note
