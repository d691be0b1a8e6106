/*
 * Keeps one dirty rectangle per document, in pixels of the view. Areas given on a page or as a
 * frame are converted with docToScreenRect and passed to invalidateRect, which clips them to the
 * view and merges them into m_InvalidRect.
 */
#include "engine/xwp/view/invalidate.h"

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

static bool TakesInvalidation(const CWpDocument& document) {
    return document.m_CmdEngine && document.m_nDocKind != DocumentKind::pages &&
           !GetWpSettings().invalidationSuppressed;
}

void invalidateView(CWpDocument& document) {
    if (TakesInvalidation(document)) document.m_InvalidRect = document.m_CmdEngine->getViewRect();
}

void invalidateRect(CWpDocument& document, const VxRect& rect) {
    VxRect seen;
    if (!TakesInvalidation(document) || !seen.intersect(rect, document.m_CmdEngine->getViewRect())) return;
    // The dirty area stays a single rectangle, so two distant changes also cover what lies between
    // them.
    if (!document.m_InvalidRect.isEmpty()) seen.unite(document.m_InvalidRect);
    document.m_InvalidRect = seen;
}

void invalidatePageRect(CWpDocument& document, const CPage* page, const VxRect& rect) {
    if (!page) return invalidateView(document);
    if (TakesInvalidation(document))
        invalidateRect(document, document.m_CmdEngine->docToScreenRect(page, rect));
}

void invalidateFrame(CWpDocument& document, const CFrame* frame) {
    constexpr int32_t kEdgePixels = 3;
    if (!frame) return invalidateView(document);
    // This check must come before the conversion, because m_CmdEngine can be null.
    if (!frame->m_pPage || !TakesInvalidation(document)) return;
    VxRect pixels =
        document.m_CmdEngine->docToScreenRect(frame->m_pPage, getTurnedBounds(*frame, BoundsMode::redraw));
    // The margin is added after the conversion, so it is 3 pixels at any zoom.
    pixels.inflate(kEdgePixels, kEdgePixels);
    invalidateRect(document, pixels);
}

}  // namespace kx
