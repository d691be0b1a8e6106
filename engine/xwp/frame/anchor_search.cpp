/*
 * Finds a frame's anchor by reading the characters of the text, not the line and index stored in
 * the frame. The first match in the order of getAllTextFrames is returned, and lines that
 * mayHoldAnchors rules out are skipped.
 */
#include "engine/xwp/frame/anchor_search.h"

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

static bool findAnchorInText(const CFrame& holder, int32_t frameId, CLocation& location) {
    for (CLine* line = holder.getFirstLine(); line; line = line->getNextInList()) {
        if (!mayHoldAnchors(*line)) continue;
        for (int32_t i = 0; i < line->getCharCount(); ++i) {
            const CTextChar& cell = *line->getChar(i);
            // The kind must be compared too, as a code equals a frame's id only in an anchor.
            if (cell.code != frameId || cell.getKind() != CharKind::anchor) continue;
            return location.set(line, i);
        }
    }
    return false;
}

bool findAnchorAnywhere(CWpDocument& document, int32_t frameId, CLocation& location) {
    for (const CFrame* frame : getAllTextFrames(document)) {
        if (findAnchorInText(*frame, frameId, location)) return true;
    }
    return false;
}

}  // namespace kx
