// Paragraphs as P, runs of one look as FONT, and hyperlinks and bookmarks as A.
#pragma once

#include "engine/html/export/page_writer.h"

namespace kx {
class CHyperlink;
class CLine;
}  // namespace kx

namespace kx::html {

// From this line to the end of its text. Nothing for null.
void buildParagraphElements(PageWriter& writer, CLine* first);

// Of its A element.
AttributeText attributeText(const CHyperlink& link);

}  // namespace kx::html
