// The frames in another one.
#pragma once

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"

namespace kx {

// Only those directly in it: visits the members of a group or the cells of a table.
template <typename Visit>
void forEachMember(const CFrame& frame, Visit visit) {
    if (const CFrameList* members = frame.getChildren())
        for (CFrame& member : *members) visit(member);
    if (const CTable* table = frame.getTable())
        for (CFrame* cell : table->getCellFrames()) visit(*cell);
}

// ... and the frames that are anchored in its text.
template <typename Visit>
void forEachFrameIn(const CWpDocument& document, const CFrame& frame, Visit visit) {
    forEachMember(frame, visit);
    const CLineList* text = frame.getTextBody();
    if (!text) return;
    for (const CLine& line : *text)
        for (int32_t i = 0; mayHoldAnchors(line) && i < line.getCharCount(); ++i)
            if (CFrame* anchored = line.getChar(i)->getAnchoredFrame(&document)) visit(*anchored);
}

// The frame, the members of a group and the cells of a table, and those in them: what its clone consists of.
template <typename Visit>
void forEachPartOf(CFrame& frame, Visit visit) {
    visit(frame);
    forEachMember(frame, [&](CFrame& part) { forEachPartOf(part, visit); });
}

}  // namespace kx
