#include "engine/viewer/edit_xwp/editor_status.h"

#include "engine/api/state/globals.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

void UpdateEditorStatus(CWpDocument& document) {
    constexpr int32_t kBodyText = 1;
    constexpr int32_t kOtherFrame = 2;
    SelectionReport& report = Globals().notifications.selection = {};
    const CCaret& caret = *document.m_Caret;
    if (!caret.isInText()) return;
    updateSelectionReport(caret);
    const CFrame& frame = *caret.getFrame();
    report.caretFrameKind = frame.m_nType == FrameType::body ? kBodyText : kOtherFrame;
    report.hasCaretFrame = frame.m_bVisible;
    if (frame.m_bVisible)
        report.caretFrame = document.m_CmdEngine->docToScreenRect(frame.m_pPage, frame.m_rcFrame);
}

}  // namespace kx
