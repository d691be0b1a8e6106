/*
 * Converts line rules that slides lack into an exact height, taken from the largest character of
 * the paragraph.
 */
#include "engine/ppt/save/line_spacing.h"

#include <algorithm>

#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/text_scale.h"

namespace kx::ppt {

CParaAttr FormatWithSlideSpacing(const CWpDocument& document, const Paragraph& paragraph, int32_t scale) {
    CParaAttr attr = getSeenFormat(document, *paragraph.firstLine);
    if (scale == kWholeText) {
        attr.spaceBefore = getSpaceAbove(document, *paragraph.firstLine);
        attr.spaceAfter = getSpaceBelow(document, *paragraph.lastLine);
    }
    if (attr.lineRule == LineRule::percent || attr.lineRule == LineRule::exact) return attr;
    // Starts at 1, so that a paragraph without characters still gets a positive size.
    int32_t size = 1;
    for (const CTextChar& cell : paragraph.getChars(document)) {
        const CCharAttr& look = document.getCharAttr(cell);
        size = std::max<int32_t>(size, cell.code < 0x100 ? look.size2 : look.size);
    }
    // With a largest size of 240, an added 60 gives 300, while under the remaining rules a value
    // of 200 is raised to 240.
    attr.lineValue =
        attr.lineRule == LineRule::add ? size + attr.lineValue : std::max(attr.lineValue, 1.0 * size);
    attr.lineRule = LineRule::exact;
    return attr;
}

}  // namespace kx::ppt
