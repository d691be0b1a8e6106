/*
 * Turns the chain of laid-out lines back into paragraphs and their characters. CollectParagraphs
 * notes the first and last line of each paragraph; getChars later joins the characters between
 * them, so the lines must still exist at that time. The characters are copies whose attributes are
 * adjusted for a file, and attributes needed for this are added to the document's pool, although
 * the document is passed as const.
 */
#include "engine/xwp/export/paragraphs.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/text/scripts.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"

namespace kx {
namespace {

bool IsLaterTablePart(const CWpDocument& document, const CTextChar& cell) {
    const CFrame* frame = cell.getAnchoredFrame(&document);
    return frame && frame->getTable() && GetPrevTablePart(*frame->getTable());
}

// A file has one size for a run, whatever its scripts. The letters of small capitals are smaller in the model
// alone.
void ApplyOwnSizes(const CWpDocument& document, std::vector<CTextChar>& chars) {
    int32_t uniform = -1;
    for (CTextChar& cell : chars) {
        // Characters with the index last found to need no change are passed over without another
        // lookup.
        if (cell.attrIndex == uniform) continue;
        CCharAttr attr = document.getCharAttr(cell);
        if (attr.size == attr.size2 || (attr.smallCaps && attr.size2 < attr.size)) {
            uniform = cell.attrIndex;
            continue;
        }
        const bool isFar = IsPlainTextCharacter(cell) && UsesEastAsianFont(cell.code);
        // With size 24 and size2 20, a character in the East Asian font gets 24 for both, any
        // other 20.
        attr.size = attr.size2 = isFar ? attr.size : attr.size2;
        cell.attrIndex = document.m_CharAttrPool.findOrAdd(attr);
    }
}

}  // namespace

std::vector<CTextChar> Paragraph::getChars(const CWpDocument& document) const {
    std::vector<CTextChar> chars;
    for (const CLine* line = firstLine; line; line = line == lastLine ? nullptr : line->getNextLine()) {
        // A later part always begins its line.
        const bool goesOn = line != firstLine && !line->m_Chars.isEmpty() &&
                            IsLaterTablePart(document, *line->getFirstChar());
        // goesOn counts as 1 here, which skips the anchor of the later part.
        chars.insert(chars.end(), line->m_Chars.begin() + goesOn, line->m_Chars.end());
    }
    ApplyOwnSizes(document, chars);
    return chars;
}

std::vector<Paragraph> CollectParagraphs(CLine* first) {
    std::vector<Paragraph> paragraphs;
    bool isOpen = false;
    for (CLine* line = first; line; line = line->getNextLine()) {
        // An empty line neither begins a paragraph nor ends one that is open.
        if (line->m_Chars.isEmpty()) continue;
        if (!isOpen) paragraphs.push_back({line});
        paragraphs.back().lastLine = line;
        const CTextChar& last = *line->getLastChar();
        // A character with the code of the mark ends the paragraph only when it is plain text.
        isOpen = last.code != kParagraphMark || !IsPlainTextCharacter(last);
    }
    return paragraphs;
}

bool SnapsToGridInTables(const CWpDocument& document) {
    const auto snaps = [&](const CLine& line) {
        return document.m_ParaAttrPool.get(line.m_nParaAttr).snapToGrid;
    };
    return std::ranges::any_of(document.m_Frames, [&](const CFrame& frame) {
        return frame.getTable() && std::ranges::any_of(frame.getTable()->getCellFrames(), [&](CFrame* cell) {
                   return std::ranges::any_of(*cell->getLineList(), snaps);
               });
    });
}

bool hasFormatForText(const CFrame& drawing) {
    const CLine* first = drawing.getFirstLine();
    const CWpDocument* document = drawing.getOwnerDocument();
    // A drawing without a line or a document has no format to keep.
    if (!first || !document) return false;
    const CParaAttrPool& formats = document->m_ParaAttrPool;
    return formats.get(first->m_nParaAttr) != formats.m_Default;
}

}  // namespace kx
