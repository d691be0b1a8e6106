#include "engine/xwp/frame/line_metrics.h"

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

bool mayTakeNoRoom(const CWpDocument& document, const CLine& line) {
    const CFrame* frame = document.m_bCompatLayout && line.getCharCount() == 1 ? line.getFrame() : nullptr;
    return frame && frame->m_nType == FrameType::cell && IsLineEndChar(*line.getFirstChar());
}

bool takesNoRoom(const CWpDocument& document, const CLine& line) {
    const CLine* before = mayTakeNoRoom(document, line) ? line.getPrevInList() : nullptr;
    return before && before->m_Holds.table && !line.getNextInList();
}

int32_t getSpacingBelow(const CWpDocument& document, const CLine& line, bool withoutSpaceAfter) {
    if (takesNoRoom(document, line)) return 0;
    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    const int32_t spacing = attr.getLineSpacingExtra(&line, true);
    return line.m_bParaEnd && !withoutSpaceAfter ? WrapAdd(spacing, attr.spaceAfter) : spacing;
}

int32_t getTextDrop(const CWpDocument& document, const CLine& line) {
    if (takesNoRoom(document, line)) return 0;
    return document.m_ParaAttrPool.get(line.m_nParaAttr).getLineSpacingExtra(&line, false) / 2;
}

bool beginsEndnotes(const CLine& line) {
    if (line.m_nNoteId != 1 || !line.getFrame() || line.getFrame()->m_nType != FrameType::body) return false;
    const CLine* before = line.getPrevLine();
    return before && before->m_nNoteId == 0;
}

int32_t getRoomAbove(const CWpDocument& document, const CLine& line) {
    const CNoteSettings& notes = document.m_EndnoteSettings;
    const bool isSeparated = notes.hasSeparator && beginsEndnotes(line);
    const int32_t separator = isSeparated ? WrapAdd(notes.gapAbove, notes.gapBelow) : 0;

    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    if (!document.m_bCompatLayout || !line.m_bParaStart || !(attr.borderSides & kBorderTop)) return separator;
    const CLine* before = line.getPrevInList();
    const bool isInBox = before && document.m_ParaAttrPool.get(before->m_nParaAttr).border() == attr.border();
    return isInBox ? separator : WrapAdd(separator, WrapAdd(attr.borderWidth, attr.borderSpaceTop));
}

int32_t getLineBottom(const CFrame& frame, const CLine& line) {
    const int32_t bottom = WrapAdd(line.m_nBaseline, line.m_nDescent);
    const CWpDocument* document = frame.getOwnerDocument();
    return !document || document->m_bSlideText
               ? bottom
               : WrapAdd(bottom, getSpacingBelow(*document, line, document->m_bSlides));
}

}  // namespace kx
