/*
 * Gives page 1 as the paper when the view is continuous and the document is no web type.
 */
#include "engine/xwp/frame/endless_page.h"

#include "engine/xwp/model/document.h"

namespace kx {

const CPage* getPaperOfEndlessPage(const CWpDocument& document) {
    const bool isSeen = document.m_bContinuousView && !IsWebType(document.m_nTypeCode);
    return isSeen ? document.m_Pages.getPage(1) : nullptr;
}

}  // namespace kx
