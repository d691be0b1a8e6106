#include "engine/xwp/frame/header_copies.h"

#include <algorithm>
#include <vector>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/field_list.h"

namespace kx {

namespace {

CHyperlink* FindHyperlink(const CWpDocument& document, const CFrame& frame) {
    if (!frame.m_bHasHyperlink) return nullptr;
    return dynamic_cast<CHyperlink*>(document.m_FieldList->findFrameHyperlink(frame.getId()));
}

void ChangeId(CFrame& frame, CHyperlink* link, int32_t id) {
    CTextChar* anchor = frame.m_pAnchorLine ? frame.m_pAnchorLine->getChar(frame.m_nAnchorIndex) : nullptr;
    if (anchor && anchor->getKind() == CharKind::anchor && anchor->code == frame.getId()) anchor->code = id;
    if (frame.m_pCell && frame.m_nLinkId == frame.getId()) frame.m_nLinkId = id;
    if (link) link->m_nAnchorId = id;
    frame.setId(id);
}

void TakeLastingId(CWpDocument& document, CFrame& frame) {
    const int32_t own = frame.getId();
    if (frame.m_nOrderId == 0 || frame.m_nOrderId == own) return;
    CFrame* holder = document.findFrameById(frame.m_nOrderId);
    CHyperlink* link = FindHyperlink(document, frame);
    CHyperlink* otherLink = holder ? FindHyperlink(document, *holder) : nullptr;
    ChangeId(frame, link, frame.m_nOrderId);
    if (holder) ChangeId(*holder, otherLink, own);
}

bool IsSectionCopy(const CFrame& frame) {
    return (frame.m_nType == FrameType::header || frame.m_nType == FrameType::footer) && frame.m_nLinkId > 0;
}

// The frame of a section, of which the pages have copies.
bool IsSectionModel(const CFrame& frame) {
    return (frame.m_nType == FrameType::header || frame.m_nType == FrameType::footer) && !frame.m_pPage;
}

}  // namespace

bool isInHeader(const CFrame& frame) {
    const FrameType outermost = getOutermostFrame(frame).m_nType;
    return outermost == FrameType::header || outermost == FrameType::footer;
}

int32_t getLastingId(const CFrame& frame) { return frame.m_nOrderId != 0 ? frame.m_nOrderId : frame.getId(); }

void takeLastingIds(CWpDocument& document, const CFrame& frame) {
    const CFrame& outermost = getOutermostFrame(frame);
    if (!IsSectionCopy(outermost)) return;
    for (CFrame* held : outermost.getHeldFrames()) TakeLastingId(document, *held);
}

CFrame* findLastingFrame(CWpDocument& document, int32_t id) {
    CFrame* known = document.findFrameById(id);
    if (known && !IsSectionModel(getOutermostFrame(*known))) return known;
    for (const auto& page : document.getActivePages()) {
        for (const CFrame* copy : {page->getHeaderFrame(), page->getFooterFrame()}) {
            if (!copy || !IsSectionCopy(*copy)) continue;
            const std::vector<CFrame*> held = copy->getHeldFrames();
            const auto found = std::ranges::find(held, id, &CFrame::m_nOrderId);
            if (found == held.end()) continue;
            takeLastingIds(document, *copy);
            return *found;
        }
    }
    return known;
}

const CFrame* findOnPage(const CWpDocument& document, const CFrame& frame) {
    if (frame.m_pPage) return &frame;
    const CFrame& model = getOutermostFrame(frame);
    if (!IsSectionModel(model)) return nullptr;
    for (const auto& page : document.m_Pages) {
        for (const CFrame* copy : {page->getHeaderFrame(), page->getFooterFrame()}) {
            if (!copy || copy->m_nLinkId != model.getId()) continue;
            const std::vector<CFrame*> held = copy->getHeldFrames();
            const auto found = std::ranges::find(held, getLastingId(frame), &CFrame::m_nOrderId);
            if (found != held.end()) return *found;
        }
    }
    return nullptr;
}

void shareNoteValues(CWpDocument& document, const CFrame& frame) {
    if (frame.m_nOrderId == 0 || !IsSectionCopy(getOutermostFrame(frame))) return;
    for (CFrame& other : document.m_Frames) {
        if (&other == &frame || other.m_nOrderId != frame.m_nOrderId) continue;
        other.m_nNoteObjType = frame.m_nNoteObjType;
        other.m_aNoteData = frame.m_aNoteData;
    }
}

HeaderPlaces::HeaderPlaces(CWpDocument& document, int32_t firstPage, int32_t lastPage)
    : m_document(document) {
    for (CLocation* place : document.m_TrackedPlaces) {
        const CFrame* frame = place->line ? place->line->getFrame() : nullptr;
        const CFrame* outermost = frame ? &getOutermostFrame(*frame) : nullptr;
        const CPage* page = outermost && IsSectionCopy(*outermost) ? outermost->m_pPage : nullptr;
        if (!page || page->m_nPageNumber < firstPage || page->m_nPageNumber > lastPage) continue;
        CDocPosition position;
        if (!position.set(&document, frame, place->line, place->index)) continue;
        const CFrame* holder = frame == outermost ? nullptr : document.findFrameById(position.frameId);
        if (holder && holder->m_nOrderId != 0) position.frameId = holder->m_nOrderId;
        m_places.emplace_back(place, position);
    }
}

void HeaderPlaces::restore() {
    for (const auto& [place, position] : m_places) {
        if (CLocation found; position.locate(m_document, found)) *place = found;
    }
}

}  // namespace kx
