/*
 * Decides from a frame's type, anchor, fit, rotation and visible look, and from the frames it
 * holds, whether its text is written as framed paragraphs; one failed condition is enough for
 * false.
 */
#include "engine/office/word/framed_paragraphs.h"

#include <algorithm>

#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/frame/frame.h"

namespace kx::word {

bool NeedsFramedParagraphs(const CWpDocument& document, const CFrame& frame) {
    const CPresetShape* shape = frame.m_pShapeAttr.get();
    if (frame.m_nType != FrameType::textBox || frame.isInline() || !frame.m_pAnchorLine || !shape ||
        shape->m_nLeastHeight <= 0 || frame.m_Fit.rule != Autofit::growFrame || MayFitText(frame))
        return false;
    // `shape` is set from here on, as the test above returns without one.
    const CDrawAttr look = GetVisibleLook(frame);
    return shape->m_nRotation == 0 && !look.m_Fill.isVisible() && look.m_Stroke.color == kNoColor &&
           std::ranges::none_of(frame.getHeldFrames(document), &CFrame::getTable);
}

}  // namespace kx::word
