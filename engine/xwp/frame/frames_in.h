// The frames that are directly in another one.
#pragma once

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"

namespace kx {

// Visits the members of a group, the cells of a table, or the frames that are anchored in a text.
template <typename Visit>
void forEachFrameIn(const CFrame& frame, Visit visit) {
    if (const CFrameList* members = frame.getChildren()) {
        for (CFrame& member : *members) visit(member);
    } else if (const CTable* table = frame.getTable()) {
        for (CFrame* cell : table->getCellFrames()) visit(*cell);
    } else if (const CLineList* text = frame.getTextBody()) {
        for (const CLine& line : *text)
            for (int32_t i = 0; mayHoldAnchors(line) && i < line.getCharCount(); ++i)
                if (CFrame* anchored = line.getChar(i)->getAnchoredFrame(g_pCurrentDocument))
                    visit(*anchored);
    }
}

}  // namespace kx
