/*
 * Adapts headers and footers when a section's page size or margins change. For each header it
 * compares the old and new areas, and if a floating object, table or tab stop is affected, it
 * works on a copy and leaves the original's content in place for the old section. Copies own the
 * objects anchored in them through a shared pointer whose deleter removes these too. A header that
 * several sections use keeps its tab stops, and its tables unless they have a share of the text's
 * width.
 */
#include "engine/xwp/page/header_objects.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <utility>
#include <vector>

#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/page/object_place.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

namespace {

PlaceAreas AreasOf(const CSectionBreak& section) {
    const VxRect page(0, 0, section.pageSize.width, section.pageSize.height);
    // Margins can be negative, and only their size counts here.
    const VxRect margins(std::abs(section.marginLeft), std::abs(section.marginTop),
                         page.right - std::abs(section.marginRight),
                         page.bottom - std::abs(section.marginBottom));
    return {page, margins, margins};
}

// The corner from which its offsets count, as far as the text does not matter.
VxPoint OriginOf(const CFrame& object, const PlaceAreas& areas) {
    return {object.m_nHorzRelative == HorzRelative::page ? 0 : areas.margins.left,
            object.m_nVertRelative == VertRelative::page ? 0 : areas.margins.top};
}

VxRect RectOf(const CFrame& object, const PlaceAreas& areas) {
    const VxPoint corner = OriginOf(object, areas);
    return VxRect(0, 0, object.getWidth(), object.getHeight())
        .offsetBy(corner.x + Bounded(object.m_nPosX), corner.y + Bounded(object.m_nPosY));
}

void FitObject(CFrame& object, const PlaceAreas& old, const PlaceAreas& changed) {
    const auto move = [&](VxPoint way) {
        object.m_nPosX = WrapAdd(object.m_nPosX, way.x);
        object.m_nPosY = WrapAdd(object.m_nPosY, way.y);
    };
    // Measured once, before any move, since both directions and the check against the old page
    // must judge the original position.
    const VxRect before = RectOf(object, old);
    for (const bool isAcross : {true, false}) {
        if (const auto place = ObjectPlace::find(object, before, old, isAcross))
            move(place->wayTo(RectOf(object, changed), changed));
    }
    // An object that already reached off the old page may do so on the new one; one that lay
    // within it is brought back onto the page.
    const bool isByPage = object.m_nVertRelative <= VertRelative::margin;
    if (isByPage && WayOntoPage(before, old.page) == VxPoint())
        move(WayOntoPage(RectOf(object, changed), changed.page));
}

void FitTable(CWpDocument& document, CFrame& table, int32_t room, int32_t newRoom) {
    // What the table has beyond the text's width is kept: one of 9100 in a room of 9000 becomes
    // 7100 in a room of 7000, provided that 100 is within the limit. A table clearly narrower than
    // the text stays as it is.
    const int32_t beyond = table.getWidth() - room;
    if (beyond >= -kPlaceRounding && beyond <= kTableBeyondText)
        fitTableWidth(document, *table.getTable(), newRoom + beyond);
}

bool HasTab(const CLine& line) {
    return std::ranges::any_of(line.m_Chars, [](const CTextChar& cell) { return cell.code == u'\t'; });
}

// A line's attributes with other stops in the middle and at the far edge of the text, where page numbers and
// dates stand. Nothing if it has none of these.
std::optional<CParaAttr> FitStops(const CWpDocument& document, CLine& line, int32_t room, int32_t newRoom) {
    CParaAttr attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    bool isFound = false;
    for (TabStop& stop : attr.tabs) {
        // A centred stop is expected at half the width and a right one at all of it. From 9000 to
        // 12000, stops at 4500 and 9000 move to 6000 and 12000.
        const int32_t parts = stop.tabKind == TabKind::center ? 2 : 1;
        const bool isAtPlace = std::abs(stop.tabPos - room / parts) <= kPlaceRounding;
        if (!isAtPlace || (stop.tabKind != TabKind::center && stop.tabKind != TabKind::right)) continue;
        stop.tabPos = newRoom / parts;
        isFound = true;
    }
    // The tab is looked for in the paragraph's first line, whichever of its lines was passed.
    if (!isFound || room == newRoom || !HasTab(*line.getParaFirstLine())) return std::nullopt;
    // A moved stop can pass one that stayed: a right stop that goes from 9000 to 6000 now comes
    // before a left one at 7000.
    std::ranges::sort(attr.tabs, {}, &TabStop::tabPos);
    return attr;
}

// A file has a header once for all sections that share it: its stops are the same for all, and so are its
// tables, but for those that have a share of the text's width.
bool IsShared(CWpDocument& document, const std::shared_ptr<CFrame>& header) {
    const auto isSame = [&](const std::shared_ptr<CFrame>& other) {
        // A link id of zero means no link, so two unlinked headers must not match by it.
        return other == header || (other && other->m_nLinkId != 0 && other->m_nLinkId == header->m_nLinkId);
    };
    int32_t sections = 0;
    for (const CLine* line = getFirstLine(document); line; line = line->getNextLine()) {
        if (!line->m_pSection || !line->m_pSection->furniture) continue;
        const SectionFurniture& furniture = *line->m_pSection->furniture;
        for (const HeaderFooterSet* set : {&furniture.headers, &furniture.footers})
            sections += isSame(set->normal) || isSame(set->first) || isSame(set->even);
    }
    return sections > 1;
}

// The old one, whose objects stay as well, lives as long.
std::shared_ptr<CFrame> CopyWithObjects(CWpDocument& document, std::shared_ptr<CFrame> old) {
    // The returned pointer shares ownership of the pair but points at the copy, so the old header
    // is released when the last user of the copy is gone.
    struct Both {
        std::shared_ptr<CFrame> old, copy;
    };
    std::unique_ptr<CFrame> copy = copyFrame(document, *old, CopiedMarks::shared);
    const auto both = std::make_shared<Both>(std::move(old), ownWithObjects(document, std::move(copy)));
    return {both, both->copy.get()};
}

bool StandsInText(const CFrame& held, const CFrame& header) {
    // Among inline objects only tables count. A floating one counts if it has no inline alignment,
    // as its place then comes from offsets.
    return held.m_pAnchorLine && held.m_pAnchorLine->getFrame() == &header &&
           (held.isInline() ? held.getTable() != nullptr : held.m_nInlineAlign == InlineAlign::none);
}

// Returns the header itself if nothing in it has another place.
std::shared_ptr<CFrame> FitHeader(CWpDocument& document, const std::shared_ptr<CFrame>& header,
                                  const PlaceAreas& old, const PlaceAreas& changed) {
    if (!header || !header->getLineList()) return header;
    const int32_t room = old.margins.width(), newRoom = changed.margins.width();
    // What would change is found out on the original first, so that no copy is made in vain.
    const bool hasObjects = std::ranges::any_of(header->getHeldFrames(document),
                                                [&](CFrame* each) { return StandsInText(*each, *header); });
    const bool hasStops = std::ranges::any_of(*header->getLineList(), [&](CLine& line) {
        return FitStops(document, line, room, newRoom).has_value();
    });
    const bool isShared = IsShared(document, header), movesStops = hasStops && !isShared;
    if (!hasObjects && !movesStops) return header;
    // Must happen before the copy. The id makes the link nonzero, without which headers that are
    // different frames are not recognised as the same.
    if (header->m_nLinkId == 0) header->m_nLinkId = header->getId();
    std::shared_ptr<CFrame> fitted = CopyWithObjects(document, header);
    // Stops are computed again for the copy's own lines, and the result goes into the pool,
    // leaving attributes that other lines use untouched.
    for (CLine& line : *fitted->getLineList())
        if (const auto attr = FitStops(document, line, room, newRoom); attr && movesStops)
            line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(*attr);
    for (CFrame* object : fitted->getHeldFrames(document)) {
        if (!StandsInText(*object, *fitted)) continue;
        // A table with a share of the column's width is fitted even in a shared header; the others
        // keep their width there.
        const bool hasShare =
            document.m_pDocFilter && document.m_pDocFilter->shareOfColumn(getLastingId(*object)) > 0;
        if (!object->isInline())
            FitObject(*object, old, changed);
        else if (!isShared || hasShare)
            FitTable(document, *object, room, newRoom);
    }
    return fitted;
}

}  // namespace

std::shared_ptr<CFrame> ownWithObjects(CWpDocument& document, std::unique_ptr<CFrame> header) {
    // The deleter takes the frame back into a unique pointer, removes its anchored objects while
    // the frame still exists, and frees it on leaving. The weak pointer tells whether the document
    // is still alive; once it is gone, the reference to it must not be used and just the frame is
    // freed.
    return {header.release(), [&document, life = std::weak_ptr(document.m_pLife)](CFrame* gone) {
                const std::unique_ptr<CFrame> owner(gone);
                if (!life.expired()) removeAnchoredFrames(document, *gone);
            }};
}

SectionFurniture copyFurniture(CWpDocument& document, const CPage& page) {
    // A page without a header or footer gives a null entry.
    const auto copy = [&](const CFrame* own) {
        return own ? ownWithObjects(document, copyFrame(document, *own, CopiedMarks::shared)) : nullptr;
    };
    return {.headers = {copy(page.getHeaderFrame())}, .footers = {copy(page.getFooterFrame())}};
}

// The pointers lead into the furniture that was passed, so a caller can replace a header through
// them, but they hold only as long as that object stays where it is. Empty entries are left out.
std::vector<std::shared_ptr<CFrame>*> getHeadersOf(SectionFurniture& furniture) {
    std::vector<std::shared_ptr<CFrame>*> headers;
    for (HeaderFooterSet* set : {&furniture.headers, &furniture.footers})
        for (std::shared_ptr<CFrame>* header : {&set->normal, &set->first, &set->even})
            if (*header) headers.push_back(header);
    return headers;
}

std::optional<SectionFurniture> fitFurniture(CWpDocument& document, const CSectionBreak& old,
                                             const CSectionBreak& changed) {
    // This copies the pointers, not the frames, so replacing entries below leaves the old
    // section's own set unchanged. Null entries pass through as null.
    std::optional<SectionFurniture> furniture = old.furniture;
    if (!furniture) return furniture;
    const PlaceAreas before = AreasOf(old), after = AreasOf(changed);
    for (HeaderFooterSet* set : {&furniture->headers, &furniture->footers})
        for (std::shared_ptr<CFrame>* frame : {&set->normal, &set->first, &set->even})
            *frame = FitHeader(document, *frame, before, after);
    return furniture;
}

}  // namespace kx
