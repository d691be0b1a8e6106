#include "engine/viewer/paint_xwp/paper_layout.h"

#include "engine/common/task/task.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"

namespace kx {

// What is printed now, if it has the width of paper.
static struct {
    const CWpDocument* document = nullptr;
    int32_t widthOnScreen = 0;
} s_printed;

void fitLongPageToPaper(WpDocumentHost& host, int32_t width) {
    CWpDocument& document = host.document();
    if (!document.m_bContinuousView) return;
    const NoYield noYield;
    const int32_t before = document.m_AltPages.getPage(1)->m_Size.width;
    if (fitLongPage(document, width) && s_printed.document != &document) s_printed = {&document, before};
    finishLoading(document);
}

void fitLongPageToScreen(WpDocumentHost& host) {
    CWpDocument& document = host.document();
    if (s_printed.document != &document) return;
    s_printed.document = nullptr;
    if (!document.m_bContinuousView || !fitLongPage(document, s_printed.widthOnScreen)) return;
    const NoYield noYield;
    finishLoading(document);
}

void forgetPaperLayout(const WpDocumentHost& host) {
    if (s_printed.document == &host.document()) s_printed.document = nullptr;
}

}  // namespace kx
