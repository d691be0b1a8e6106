// The format of a paragraph as a tv:pPr.
#pragma once

#include "engine/note/format/element.h"
#include "engine/xwp/model/para_attr.h"

namespace kx::note {

// The values of everything that a tv:pPr leaves out.
CParaAttr DefaultParagraphProperties(bool isRightToLeftNote);

// Over the defaults, or what the style has inherited.
CParaAttr ReadParagraphProperties(Element properties, CParaAttr inherited);
void WriteParagraphProperties(XmlElementNode& parent, const CParaAttr& attr);

}  // namespace kx::note
