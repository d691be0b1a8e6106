// Writes paragraphs as P, runs with the same attributes as FONT, and hyperlinks and bookmarks as A.
#pragma once

#include "engine/html/export/page_writer.h"

namespace kx {
class CHyperlink;
class CLine;
struct CCharAttr;
}  // namespace kx

namespace kx::html {

// Writes all paragraphs from this line to the end of its text. Does nothing for null.
void buildParagraphElements(PageWriter& writer, CLine* first);

// The look of text in CSS. `isLatin` chooses between the fonts that it has.
StyleText styleAttributeText(const CWpDocument& document, const CCharAttr& look, bool isLatin);
// The attributes of its A element.
AttributeText attributeText(const PageWriter& page, const CHyperlink& link);

}  // namespace kx::html
