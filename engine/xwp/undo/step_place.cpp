/*
 * Gathers, while records are applied, whether some changed part is in view and, if not, the first
 * part that is out of view. Frames, lines and pages are all reduced to a rectangle on a page, and
 * the result is kept in the undo manager. revealChange takes it out at the end, so that the next
 * step starts with none.
 */
#include "engine/xwp/undo/step_place.h"

#include <utility>

#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

static void NamePart(CWpDocument& document, const CPage* page, const VxRect& part) {
    if (!page || !document.m_CmdEngine || !document.m_Undo) return;
    StepPlace& place = document.m_Undo->m_Place;
    if (isInView(document, *page, part))
        place.isSeen = true;
    else if (place.page == 0)
        place = {place.isSeen, page->m_nPageNumber, part};
}

void nameChange(CWpDocument& document, const CFrame& frame) {
    NamePart(document, frame.m_pPage, frame.m_rcFrame);
}

void nameChange(CWpDocument& document, const CLocation& place) {
    const CLine* line = place.line;
    if (!line || !line->isPlaced()) return;
    VxRect part = line->getFrame()->m_rcFrame;
    part.top = WrapAdd(part.top, line->getTop());
    // Uses the top as already moved: a frame at 1000 with a line at 240 of height 280 gives 1240
    // to 1520.
    part.bottom = WrapAdd(part.top, line->getHeight(document));
    NamePart(document, line->getPage(), part);
}

void nameChange(CWpDocument& document, const CPage& page) { NamePart(document, &page, GetPageRect(page)); }

void selectChange(CWpDocument& document, CFrame& frame) {
    addToSelection(document, frame);
    nameChange(document, frame);
}

void revealChange(CWpDocument& document) {
    const StepPlace place = std::exchange(document.m_Undo->m_Place, {});
    const CPage* page = place.page == 0 ? nullptr : document.getActivePages().getPage(place.page);
    if (page && !place.isSeen) revealPart(document, *page, place.part);
}

}  // namespace kx
