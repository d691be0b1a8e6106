/*
 * Builds a word-processor document, finds its frames by id and records whether it has changed. An
 * id is sought first in the two lists of floating frames, each followed by the cells of its
 * tables, and then on the pages of all three page lists. In a presentation, a change also flags
 * the page of the frame being edited.
 */
#include "engine/xwp/model/document.h"

#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/image_pool.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/page_number.h"
#include "engine/xwp/text/style_list.h"

namespace kx {

// m_Observer is declared first, so MakeDocumentObserver gets a document whose other members are
// not constructed yet: it may keep the reference but must not read those members.
CWpDocument::CWpDocument()
    : m_Observer(MakeDocumentObserver(*this)),
      m_FontTable(std::make_unique<CFontTable>()),
      m_StyleList(std::make_unique<CStyleList>()),
      m_FieldList(std::make_unique<CFieldList>()),
      m_BookmarkList(std::make_unique<CBookmarkList>()),
      m_PageNumbering(std::make_unique<CPageNumberTable>()),
      m_DrawDefaults(std::make_unique<CDrawDefaults>()),
      m_ImagePool(std::make_unique<CImagePool>()),
      m_Pages(this),
      m_MasterPages(this),
      m_AltPages(this) {}

// The body runs before any member is destroyed, so the document's share of m_pLife is gone before
// its frames and pools are.
CWpDocument::~CWpDocument() { m_pLife.reset(); }

CPageList& CWpDocument::getActivePages() {
    // The continuous view wins, even while master pages are being edited.
    if (m_bContinuousView) return m_AltPages;
    return m_bMasterEditing ? m_MasterPages : m_Pages;
}

// Goes depth first through groups, then through the frame's own table. Only the frames of cells
// are compared, not the given frame or its members.
static CFrame* FindCellIn(const CFrame& frame, int32_t id) {
    if (const CFrameList* members = frame.getChildren()) {
        for (const CFrame& member : *members)
            if (CFrame* cell = FindCellIn(member, id)) return cell;
    }
    if (!frame.getTable()) return nullptr;
    for (const CTableRow& row : *frame.getTable()) {
        for (const CTableCell& cell : row) {
            if (cell.getFrame() && cell.getFrame()->getId() == id) return cell.getFrame();
        }
    }
    return nullptr;
}

// Commands go through thousands of cells one after the other, so the search begins where it last ended.
static CFrame* FindCellFrame(const CFrameList& frames, int32_t id) {
    static int32_t lastFound = 0;  // the frame's id; of whichever document, as it is only a hint
    const CFrame* start = frames.findById(lastFound);
    // The hint may now be a member of a group, from where getNextInList would not walk this list.
    if (start && start->getOwnerList() != &frames) start = nullptr;
    const auto findFrom = [&](const CFrame* frame, const CFrame* end) -> CFrame* {
        for (; frame && frame != end; frame = frame->getNextInList()) {
            CFrame* cell = FindCellIn(*frame, id);
            if (!cell) continue;
            lastFound = frame->getId();
            return cell;
        }
        return nullptr;
    };
    // With frames A, B, C and the last hit in B, this tries B and C, then A. Without a hint the
    // second call covers the whole list.
    CFrame* cell = findFrom(start, nullptr);
    return cell ? cell : findFrom(frames.getFirst(), start);
}

CFrame* CWpDocument::findFrameById(int32_t id) const {
    if (id == 0) return nullptr;
    for (const CFrameList* frames : {&m_Frames, &m_MasterFrames}) {
        if (CFrame* frame = frames->findById(id)) return frame;
        if (CFrame* cell = FindCellFrame(*frames, id)) return cell;
    }
    for (const CPageList* pages : {&m_Pages, &m_MasterPages, &m_AltPages}) {
        for (const auto& page : *pages) {
            if (CFrame* frame = page->findFrameById(id)) return frame;
        }
    }
    return nullptr;
}

static CFrame* GetEditedFrame(const CWpDocument& document) {
    CFrame* frame = document.observer().caretFrame();
    if (!frame) frame = document.m_ObjectSelection.getFirstFrame();
    return frame ? frame : document.observer().currentCellFrame();
}

void SetDocModified(CWpDocument& document, bool modified) {
    document.m_bModified = modified;
    DropSlideImages(document);
    if (SlideSource* slides = modified ? GetSlideSource(document) : nullptr) slides->noteEdit();
    // Marking as saved ends here and leaves the flags of the pages as they are.
    if (!modified || document.m_nDocKind != DocumentKind::slides) return;
    const CFrame* edited = GetEditedFrame(document);
    if (!edited || !edited->m_pPage) return;
    edited->m_pPage->setDirty();
    edited->m_pPage->m_bChanged = true;
}

bool SetTavloObjType(CWpDocument& document, int32_t type) {
    SetDocModified(document);
    // The selected object comes before the caret here, the other way round from GetEditedFrame.
    CFrame* frame = document.m_ObjectSelection.getFirstFrame();
    if (!frame) frame = document.observer().caretFrame();
    if (!frame) return false;
    frame->m_nNoteObjType = type;
    shareNoteValues(document, *frame);
    return true;
}

}  // namespace kx
