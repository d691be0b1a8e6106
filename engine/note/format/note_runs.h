// The look of characters as a tv:rPr. Fonts are named by their number in the font part.
#pragma once

#include "engine/note/format/element.h"
#include "engine/xwp/model/char_attr.h"

namespace kx::note {

// Over what the style has inherited.
CCharAttr ReadRunProperties(Element properties, CCharAttr inherited = {});
void WriteRunProperties(XmlElementNode& parent, const CCharAttr& attr);

// What a style takes from the one that it is based on: neither bold, nor size, width and spacing.
void mergeFrom(CCharAttr& attr, const CCharAttr& base);

}  // namespace kx::note
