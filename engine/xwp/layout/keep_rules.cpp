#include "engine/xwp/layout/keep_rules.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"

namespace kx {

namespace {

// False at the top of the page or column. A section that continues on the page begins below other text, in
// columns of its own.
bool HasTextAbove(const CLine& line) {
    if (line.getPrevInList()) return true;
    const CFrame& column = *line.getFrame();
    const CFrame* before =
        column.m_pPage && column.m_pPage->m_bDividedBySections ? column.getPrevInList() : nullptr;
    return before && before->m_rcFrame.top < column.m_rcFrame.top;
}

// Null when there is no text above the paragraph in the frame, or when it has a table.
CLine* MovableParagraphStart(CLine& line) {
    CLine* start = &line;
    while (start && !start->m_bParaStart && !start->m_Holds.table) start = start->getPrevInList();
    return start && !start->m_Holds.table && HasTextAbove(*start) ? start : nullptr;
}

CLine& BreakInParagraph(const CParaAttr& attr, CLine& overflow) {
    CLine* start =
        overflow.m_bParaStart || overflow.m_Holds.table ? nullptr : MovableParagraphStart(overflow);
    if (start && attr.keepLinesTogether) return *start;
    if (overflow.m_bParaStart || overflow.m_Holds.table || !attr.widowControl) return overflow;

    const bool isWidow = overflow.m_bParaEnd && !(overflow.endsWithBreak() && overflow.isBlank());
    CLine* first = isWidow ? overflow.getPrevInList() : &overflow;
    if (!first || !HasTextAbove(*first) || first->m_Holds.table) return overflow;
    const bool leavesOrphan = start && first->getPrevInList() == start;
    return leavesOrphan ? *start : *first;
}

// The rows of a table are kept together by the table's own layout, so only one that is kept as a whole can
// follow the text behind it.
bool IsKeptTable(const CWpDocument& document, const CLine& line) {
    if (line.m_Holds.continuesTable) return false;
    return std::ranges::any_of(line.m_Chars, [&](const CTextChar& cell) {
        const CFrame* frame = cell.getAnchoredFrame(&document);
        const CTable* table = frame && frame->isInline() ? frame->getTable() : nullptr;
        return table && std::ranges::all_of(*table, &CTableRow::m_bKeptWithNext);
    });
}

}  // namespace

CLine& applyKeepRules(const CWpDocument& document, CLine& overflow) {
    auto attrOf = [&](const CLine& line) -> const CParaAttr& {
        return document.m_ParaAttrPool.get(line.m_nParaAttr);
    };
    CLine& first = BreakInParagraph(attrOf(overflow), overflow);

    CLine* start = &first;
    while (start->m_bParaStart && !start->m_pSection) {
        CLine* before = start->getPrevInList();
        const bool isTable = before && before->m_Holds.table;
        if (!before || !(isTable ? IsKeptTable(document, *before) : attrOf(*before).keepWithNext)) break;
        start = !isTable ? MovableParagraphStart(*before) : HasTextAbove(*before) ? before : nullptr;
        if (!start) return first;
    }
    return *start;
}

CLine* findHeadingOf(const CWpDocument& document, const CLine& section) {
    CLine* last = section.getPrevLine();
    const bool isKept = last && last->getPage() == section.getPage() && !last->m_Holds.table &&
                        document.m_ParaAttrPool.get(last->m_nParaAttr).keepWithNext;
    CLine* start = isKept ? MovableParagraphStart(*last) : nullptr;
    return start ? &applyKeepRules(document, *start) : nullptr;
}

}  // namespace kx
