/*
 * Tells a section's own header or footer from the copies on pages by page and link id, and finds
 * frames among them by the lasting id that the copies share. Searches walk the frames of the
 * document and rank the copies found, and note values are written from one copy to the others.
 * When a layout replaces the copies, HeaderPlaces has to be built before and restored after it.
 * CopyIds pairs the ids of two copies through their lasting ids, so that a kept clone can stand in
 * for either.
 */
#include "engine/xwp/frame/header_copies.h"

#include <algorithm>
#include <tuple>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frames_in.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

bool IsSectionCopy(const CFrame& frame) {
    return (frame.m_nType == FrameType::header || frame.m_nType == FrameType::footer) && frame.m_nLinkId > 0;
}

// The frame of a section, of which the pages have copies.
bool IsSectionModel(const CFrame& frame) {
    return (frame.m_nType == FrameType::header || frame.m_nType == FrameType::footer) && !frame.m_pPage;
}

// The caret's frame decides first, then the first selected frame, and only then the page in view.
// Without a view the result is 0.
int32_t PageInUse(const CWpDocument& document) {
    const CFrame* edited = document.observer().caretFrame();
    if (!edited) edited = document.m_ObjectSelection.getFirstFrame();
    if (edited && edited->m_pPage) return edited->m_pPage->m_nPageNumber;
    return document.m_CmdEngine ? document.m_CmdEngine->getCurPageNum() : 0;
}

}  // namespace

bool isInHeader(const CFrame& frame) {
    const FrameType outermost = getOutermostFrame(frame).m_nType;
    return outermost == FrameType::header || outermost == FrameType::footer;
}

// A frame without an order id lasts under its own id: order id 0 and id 12 give 12, order id 7 and
// id 12 give 7.
int32_t getLastingId(const CFrame& frame) { return frame.m_nOrderId != 0 ? frame.m_nOrderId : frame.getId(); }

CFrame* findLastingFrame(const CWpDocument& document, int32_t id, int32_t page) {
    CFrame* known = document.findFrameById(id);
    // The id may also be the own id of a frame that lasts under another one. Such a frame is not
    // the one asked for.
    if (known && getLastingId(*known) != id) known = nullptr;
    if (id == 0 || (known && !isInHeader(*known))) return known;
    const int32_t inUse = PageInUse(document);
    // Tuples compare from the left and false sorts before true, so the smallest rank wins. For
    // page 3 with page 5 in use, copies on pages 2, 3 and 5 rank (1,1,2), (0,1,3) and (1,0,5):
    // page 3 wins, without it page 5, and without both page 2. The copy must be on a page, which
    // the search below checks before it ranks.
    const auto rankOf = [&](const CFrame& copy) {
        const int32_t number = copy.m_pPage->m_nPageNumber;
        return std::tuple(number != page, number != inUse, number);
    };
    CFrame* best = nullptr;
    for (CFrame& frame : document.m_Frames) {
        forEachPartOf(frame, [&](CFrame& part) {
            // The history holds the pages that were removed.
            const bool isMeant = getLastingId(part) == id && part.m_pPage && part.m_pPage->m_pOwnerList;
            if (isMeant && (!best || rankOf(part) < rankOf(*best))) best = &part;
        });
    }
    // What is left as known here is a frame within a header that has this lasting id, such as the
    // section's own.
    return best ? best : known;
}

const CFrame* findOnPage(const CWpDocument& document, const CFrame& frame) {
    if (frame.m_pPage) return &frame;
    const CFrame& model = getOutermostFrame(frame);
    if (!IsSectionModel(model)) return nullptr;
    for (const auto& page : document.m_Pages) {
        for (const CFrame* copy : {page->getHeaderFrame(), page->getFooterFrame()}) {
            // A copy names its model by the link id. Within the copy, the counterpart of the frame
            // has the same lasting id, and pages are tried in order until one has it.
            if (!copy || copy->m_nLinkId != model.getId()) continue;
            const std::vector<CFrame*> held = copy->getHeldFrames(document);
            const auto found = std::ranges::find(held, getLastingId(frame), &CFrame::m_nOrderId);
            if (found != held.end()) return *found;
        }
    }
    return nullptr;
}

void shareNoteValues(CWpDocument& document, const CFrame& frame) {
    // Without an order id there is nothing to match by: 0 would equal that of unrelated frames.
    if (frame.m_nOrderId == 0 || !IsSectionCopy(getOutermostFrame(frame))) return;
    for (CFrame& other : document.m_Frames) {
        if (&other == &frame || other.m_nOrderId != frame.m_nOrderId) continue;
        other.m_nNoteObjType = frame.m_nNoteObjType;
        other.m_aNoteData = frame.m_aNoteData;
    }
}

CopyIds::CopyIds(const CWpDocument& document, const CFrame& copy) {
    m_own.emplace(getLastingId(copy), copy.getId());
    for (const CFrame* held : copy.getHeldFrames(document)) m_own.emplace(getLastingId(*held), held->getId());
}

// If lasting id 7 is frame 30 here and frame 41 in the other copy, 30 becomes 41. Frames that the
// other copy lacks keep their ids. Each id is looked up once in the finished map, so with 30 to 41
// and 41 to 52 the first does not end as 52.
void CopyIds::replaceIn(CFrame& clone, const CopyIds& other) const {
    std::unordered_map<int32_t, int32_t> changed;
    for (const auto& [lasting, own] : m_own) {
        const auto there = other.m_own.find(lasting);
        if (there != other.m_own.end() && there->second != own) changed.emplace(own, there->second);
    }
    if (changed.empty()) return;
    const auto idFor = [&](int32_t own) {
        const auto found = changed.find(own);
        return found == changed.end() ? own : found->second;
    };
    forEachPartOf(clone, [&](CFrame& part) {
        part.setId(idFor(part.getId()));
        if (!part.getTextBody()) return;
        // An anchor character holds the id of its frame as its code, so it has to change together
        // with the frame, or the text would no longer find it.
        for (CLine& line : *part.getTextBody())
            for (CTextChar& cell : line.m_Chars)
                if (cell.getKind() == CharKind::anchor) cell.code = idFor(cell.code);
    });
}

HeaderPlaces::HeaderPlaces(CWpDocument& document, int32_t firstPage, int32_t lastPage)
    : m_document(document) {
    // The tracked places are not those of one document, hence the test of the page's document. The
    // position is taken while the old line still exists. A place for which none can be made is not
    // remembered, and restore leaves it alone.
    for (CLocation* place : TrackedPlace::all()) {
        const CFrame* frame = place->line ? place->line->getFrame() : nullptr;
        const CFrame* outermost = frame ? &getOutermostFrame(*frame) : nullptr;
        const CPage* page = outermost && IsSectionCopy(*outermost) ? outermost->m_pPage : nullptr;
        if (!page || page->getDocument() != &document || page->m_nPageNumber < firstPage ||
            page->m_nPageNumber > lastPage)
            continue;
        CDocPosition position;
        if (!position.set(&document, frame, place->line, place->index)) continue;
        m_places.emplace_back(place, position);
    }
}

void HeaderPlaces::restore() {
    for (const auto& [place, position] : m_places) {
        if (CLocation found; position.locate(m_document, found)) *place = found;
    }
}

}  // namespace kx
