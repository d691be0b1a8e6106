/*
 * For each repaint the composing text at the caret is collected first and then, if the editor
 * shows hits, what the search finds on the visible pages.
 */
#include "engine/xwp/edit/highlights.h"

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/find.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

std::vector<TextHighlight> getTextHighlights(CWpDocument& document) {
    constexpr uint32_t kHitBlue = 0xC56A31, kCompositionBlue = 0xF8E0C8;
    std::vector<TextHighlight> highlights;
    const auto add = [&](const CRange& range, uint32_t color) {
        if (!range.isValid()) return;
        // A range over several lines gives one highlight for each. The last field is true for hits
        // alone, so the two colours must stay different.
        for (const auto& [line, from, to] : range.getLineParts())
            highlights.push_back({line, from, to, color, color == kHitBlue});
    };
    add(document.m_Caret->getComposition(), kCompositionBlue);
    if (!document.m_Editor->m_bShowsHits) return highlights;

    const CCmdEngine& view = *document.m_CmdEngine;
    const CFindEngine& search = *document.m_Editor->m_pFindEngine;
    for (const CRange& hit : search.findAll(document, view.m_nFirstVisiblePage, view.m_nLastVisiblePage))
        add(hit, kHitBlue);
    return highlights;
}

}  // namespace kx
