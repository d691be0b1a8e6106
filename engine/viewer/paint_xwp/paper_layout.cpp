/*
 * Switches the web layout between the widths of paper and screen. In between, widthOnScreen keeps
 * the screen's width; 0 means there is nothing to restore.
 */
#include "engine/viewer/paint_xwp/paper_layout.h"

#include <utility>

#include "engine/common/task/task.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"

namespace kx {

void fitLongPageToPaper(WpDocumentHost& host, int32_t width) {
    CWpDocument& document = host.document();
    if (!document.m_bContinuousView) return;
    const NoYield noYield;
    const int32_t before = document.m_AltPages.getPage(1)->m_Size.width;
    // Only the first switch stores the width: on a second one, `before` would already be that of
    // the paper.
    if (fitLongPage(document, width) && host.view.widthOnScreen == 0) host.view.widthOnScreen = before;
    finishLoading(document);
}

void fitLongPageToScreen(WpDocumentHost& host) {
    CWpDocument& document = host.document();
    const int32_t width = std::exchange(host.view.widthOnScreen, 0);
    if (width == 0 || !document.m_bContinuousView || !fitLongPage(document, width)) return;
    const NoYield noYield;
    finishLoading(document);
}

}  // namespace kx
