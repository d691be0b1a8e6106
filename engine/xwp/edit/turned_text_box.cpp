/*
 * Lends the caret's upright text box its angle from construction to destruction, then sets it back
 * to 0.
 */
#include "engine/xwp/edit/turned_text_box.h"

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

TurnedTextBox::TurnedTextBox(CWpDocument& document) : m_document(document) {
    CFrame* frame = document.m_Caret ? document.m_Caret->getFrame() : nullptr;
    const auto angle = frame ? document.m_Caret->angleOfUprightBox(frame->getId()) : std::nullopt;
    // The id stays 0, so the destructor leaves every frame alone.
    if (!angle) return;
    m_nFrameId = frame->getId();
    frame->setRotation(*angle);
}

TurnedTextBox::~TurnedTextBox() {
    // Found again by id, so a frame that no longer exists is skipped.
    CFrame* frame = m_nFrameId != 0 ? m_document.findFrameById(m_nFrameId) : nullptr;
    if (!frame) return;
    frame->setRotation(0);
    invalidateFrame(m_document, frame);
}

}  // namespace kx
