#include "engine/api/exports/touch_queries.h"

#include "engine/api/exports/admission.h"
#include "engine/api/loop/gui_event.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/text/link_address.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/frame/sheet_queries.h"
#include "engine/viewer/queries/editor_state.h"
#include "engine/viewer/queries/text_at_caret.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/view_senders.h"

namespace kx {
namespace {

void Redraw(Dispatcher dispatcher) {
    RunEngineLoopStep({MessageCode::refresh, Number(EventCode::redraw), dispatcher, {}});
}

std::optional<VxHyperlinkInfo> LinkInText(CWpDocument& document, VxPoint point, Dispatcher dispatcher) {
    if (!IsReadOnlyView(document)) {
        const std::optional<VxHyperlinkInfo> link = GetHyperlinkInfo(document);
        return link && LeadsOutside(link->address) ? link : std::nullopt;
    }
    EngineContext& context = *GetEngineContext();
    const int32_t marked = context.link.selected;
    const VxHyperlinkInfo link = GetHyperlinkInfoAtPoint(document, context, point);
    if (context.link.selected != marked) VxSetGUIEvent({EventCode::redrawEditPage, {}}, dispatcher);
    return link.isLink && LeadsOutside(link.address) ? std::optional(link) : std::nullopt;
}

std::optional<VxHyperlinkInfo> LinkOnPage(EngineContext& context, VxPoint point, Dispatcher dispatcher) {
    DocumentWork work;
    const int32_t marked = context.link.selected;
    const std::optional<TouchedLink> link = GetLinkAtPoint(context, point);
    if (context.link.selected != marked) Redraw(dispatcher);
    // The app opens what it is told, and cannot open a place in the document.
    if (!link || link->target.view().starts_with(u'#')) return {};
    return VxHyperlinkInfo{
        .isLink = true, .text = Utf16ToUtf8(link->text.view()), .address = Utf16ToUtf8(link->target.view())};
}

std::string WordOnPage(EngineContext& context, VxPoint point, Dispatcher dispatcher) {
    DocumentWork work;
    if (!SetTextSelectMode(context, {.mode = SelectMode::atPoint, .point = point})) return {};
    std::string word = context.text;
    Redraw(dispatcher);
    return word;
}

std::string TextAt(VxPoint point, Dispatcher dispatcher) {
    if (CWpDocument* document = AdmittedEditor())
        return IsReadOnlyView(*document) ? "" : GetSelectionText(*document);
    if (GetDocumentKind() == DocumentKind::sheet) return sheet::getTouchText(point);
    return WordOnPage(*GetEngineContext(), point, dispatcher);
}

}  // namespace

std::optional<VxHyperlinkInfo> VxGetHyperLinkInfo(VxPoint point, Dispatcher dispatcher) noexcept {
    if (AdmittedEditor()) return AskEditor(LinkInText, point, dispatcher);
    return AnswerIf(HasOpenDocument(), [&] { return LinkOnPage(*GetEngineContext(), point, dispatcher); });
}

std::optional<std::string> VxGetTouchStringInfo(VxPoint point, Dispatcher dispatcher) noexcept {
    std::string text = AnswerIf(HasOpenDocument(), [&] { return TextAt(point, dispatcher); });
    return text.empty() ? std::nullopt : std::optional(std::move(text));
}

}  // namespace kx
