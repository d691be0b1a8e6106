#include "engine/xwp/layout/keep_rules.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"

namespace kx {

namespace {

// Null when the paragraph begins at the top of the frame or before it, or has a table.
CLine* MovableParagraphStart(CLine& line) {
    CLine* start = &line;
    while (start && !start->m_bParaStart && !start->m_Holds.table) start = start->getPrevInList();
    return start && !start->m_Holds.table && start->getPrevInList() ? start : nullptr;
}

CLine& BreakInParagraph(const CParaAttr& attr, CLine& overflow) {
    CLine* start =
        overflow.m_bParaStart || overflow.m_Holds.table ? nullptr : MovableParagraphStart(overflow);
    if (start && attr.keepLinesTogether) return *start;
    if (overflow.m_bParaStart || overflow.m_Holds.table || !attr.widowControl) return overflow;

    const CLine* next = overflow.m_bParaEnd ? overflow.getNextLine() : nullptr;
    const bool isWidow = overflow.m_bParaEnd && !overflow.endsWithBreak() && !(next && next->m_pSection);
    CLine* first = isWidow ? overflow.getPrevInList() : &overflow;
    if (!first || !first->getPrevInList() || first->m_Holds.table) return overflow;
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
        start = !isTable ? MovableParagraphStart(*before) : before->getPrevInList() ? before : nullptr;
        if (!start) return first;
    }
    return *start;
}

}  // namespace kx
