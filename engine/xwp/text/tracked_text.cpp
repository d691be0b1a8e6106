#include "engine/xwp/text/tracked_text.h"

#include <utility>

#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"

namespace kx {

bool IsDeleted(const CTextChar& cell) { return cell.getAttr().tracked == TrackedChange::deleted; }

bool IsReadText(const CTextChar& cell) { return IsPlainTextCharacter(cell) && !IsDeleted(cell); }

bool isTrackedChange(const CWpDocument& document, const CTextChar& mark) {
    const MarkedText meaning = meaningOf(document, mark);
    return meaning == MarkedText::insertion || meaning == MarkedText::deletion;
}

CTextChar withoutChange(CWpDocument& document, CTextChar cell) {
    CCharAttr look = document.m_CharAttrPool.get(cell.attrIndex);
    if (std::exchange(look.tracked, TrackedChange::none) != TrackedChange::none)
        cell.attrIndex = document.m_CharAttrPool.findOrAdd(look);
    return cell;
}

}  // namespace kx
