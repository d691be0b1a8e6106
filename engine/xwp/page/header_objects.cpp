#include "engine/xwp/page/header_objects.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <utility>
#include <vector>

#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/page/object_place.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/tableflow/table_layout.h"

namespace kx {

namespace {

PlaceAreas AreasOf(const CSectionBreak& section) {
    const VxRect page(0, 0, section.pageSize.width, section.pageSize.height);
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
    const VxRect before = RectOf(object, old);
    for (const bool isAcross : {true, false}) {
        if (const auto place = ObjectPlace::find(object, before, old, isAcross))
            move(place->wayTo(RectOf(object, changed), changed));
    }
    const bool isByPage = object.m_nVertRelative <= VertRelative::margin;
    if (isByPage && WayOntoPage(before, old.page) == VxPoint())
        move(WayOntoPage(RectOf(object, changed), changed.page));
}

void FitTable(CWpDocument& document, CFrame& table, int32_t room, int32_t newRoom) {
    const int32_t beyond = table.getWidth() - room;
    if (beyond >= -kPlaceRounding && beyond <= kTableBeyondText)
        fitTableWidth(document, *table.getTable(), newRoom + beyond);
}

// Its objects are in the document, and leave it when neither a section nor the history has the copy any more.
// The old one, whose objects stay as well, lives as long.
std::shared_ptr<CFrame> CopyWithObjects(CWpDocument& document, std::shared_ptr<CFrame> old) {
    CFrame* copy = copyFrame(document, *old, CopiedMarks::shared).release();
    return {copy, [&document, old = std::move(old)](CFrame* gone) {
                const std::unique_ptr<CFrame> owner(gone);
                const bool isClosing = g_pCurrentDocument != &document;
                if (!isClosing) removeAnchoredFrames(document, *gone);
            }};
}

bool StandsInText(const CFrame& held, const CFrame& header) {
    return held.m_pAnchorLine && held.m_pAnchorLine->getFrame() == &header &&
           (held.isInline() ? held.getTable() != nullptr : held.m_nInlineAlign == InlineAlign::none);
}

}  // namespace

std::optional<SectionFurniture> fitFurniture(CWpDocument& document, const CSectionBreak& old,
                                             const CSectionBreak& changed) {
    std::optional<SectionFurniture> furniture = old.furniture;
    if (!furniture) return furniture;
    const PlaceAreas before = AreasOf(old), after = AreasOf(changed);
    for (HeaderFooterSet* set : {&furniture->headers, &furniture->footers}) {
        for (std::shared_ptr<CFrame>* frame : {&set->normal, &set->first, &set->even}) {
            const std::vector<CFrame*> held = *frame ? (*frame)->getHeldFrames() : std::vector<CFrame*>();
            if (std::ranges::none_of(held, [&](CFrame* each) { return StandsInText(*each, **frame); }))
                continue;
            if ((*frame)->m_nLinkId == 0) (*frame)->m_nLinkId = (*frame)->getId();
            *frame = CopyWithObjects(document, *frame);
            for (CFrame* object : (*frame)->getHeldFrames()) {
                if (!StandsInText(*object, **frame)) continue;
                if (object->isInline())
                    FitTable(document, *object, before.margins.width(), after.margins.width());
                else
                    FitObject(*object, before, after);
            }
        }
    }
    return furniture;
}

}  // namespace kx
