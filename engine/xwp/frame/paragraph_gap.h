// The space between paragraphs. A paragraph's format says what it has above and below itself
// (CParaAttr::spaceBefore and spaceAfter); how much of that is seen depends on its neighbours:
//
// - A paragraph may have none beside neighbours of its own style (dropsSpaceBetween).
// - An automatic space is that of a web page: there is none between the items of a list, at the start of a
//   text and at the end of a cell.
// - Two neighbours share the larger of their spaces, unless the document adds them up (m_bAddsSpaces), as
//   notes, web pages and old letters do.
// - A text of a slide that is shown smaller (text/text_scale.h) has them in the scale of its letters.
#pragma once

#include <cstdint>

#include "engine/xwp/model/para_attr.h"

namespace kx {

class CLine;
class CWpDocument;

// What is seen of a paragraph's own spaces, which its first and its last line have.
int32_t getSpaceAbove(const CWpDocument& document, const CLine& first);
int32_t getSpaceBelow(const CWpDocument& document, const CLine& last);
// How much the space above a paragraph adds to the one below the paragraph before it.
int32_t getAddedSpace(const CWpDocument& document, const CLine& first);

// The format of the line's paragraph with the spaces that are seen, for whoever has no such rules. On slides
// they are as large as for letters of their own size.
CParaAttr getSeenFormat(const CWpDocument& document, const CLine& line);
// Gives the paragraph's format a space that somebody asks for, and that is seen beside any neighbour.
void setSeenSpace(const CWpDocument& document, const CLine& first, ParaSpace side, int32_t space,
                  CParaAttr& attr);

struct ParagraphGap {
    int32_t below = 0;  // the upper paragraph
    int32_t above = 0;  // the lower one

    int32_t size(bool addsSpaces) const;
};
// Makes a gap as wide where spaces add up, or don't, as it is where they do otherwise.
ParagraphGap convertGap(ParagraphGap gap, bool addsThere);

}  // namespace kx
