#include "engine/api/exports/editor_queries.h"

#include "engine/api/exports/admission.h"
#include "engine/api/exports/view_queries.h"
#include "engine/api/loop/held_requests.h"
#include "engine/api/state/globals.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/font_manager.h"
#include "engine/sheet/frame/sheet_queries.h"
#include "engine/viewer/queries/editor_state.h"
#include "engine/viewer/queries/page_geometry.h"
#include "engine/viewer/queries/selected_object.h"
#include "engine/viewer/queries/slide_queries.h"
#include "engine/viewer/queries/text_at_caret.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/turned_view.h"

namespace kx {
namespace {

using Text = std::optional<std::string>;

bool IsOtherKindOpen() { return HasOpenDocument() && !GetEngineContext()->isEdited(); }

CWpDocument* AdmittedSlides() {
    return GetDocumentKind() == DocumentKind::slides ? AdmittedEditor() : nullptr;
}

// For what a keyboard reads.
auto AskAfterEdits(auto work, const auto&... arguments) noexcept {
    const bool isWritten = Answer(false, FinishForQuery);
    return Ask(isWritten ? AdmittedEditor() : nullptr, work, arguments...);
}

// The view may be turned.
std::vector<VxRect> OnScreen(std::vector<VxRect> areas) {
    for (VxRect& area : areas) area = ViewToScreen(*GetEngineContext(), area);
    return areas;
}

std::vector<std::string> InUtf8(const auto& names) {
    std::vector<std::string> texts;
    for (const auto& name : names) texts.push_back(Utf16ToUtf8(name));
    return texts;
}

}  // namespace

// ---- The document

int32_t VxGetEditorMode_Editor() noexcept {
    if (IsOtherKindOpen()) return static_cast<int32_t>(GetDocumentKind());
    return AskEditor([](CWpDocument& document) { return !IsReadOnlyView(document); });
}

// In the viewer too: the app asks before it closes the document. What waits for a save is to be saved, too.
bool VxDocumentModified_Editor() noexcept {
    if (IsSheetAdmitted()) return AskSheet(sheet::QueryIsModified);
    return Ask(HasOpenDocument() ? GetOpenTextDocument() : nullptr,
               [](CWpDocument& document) { return IsDocModified(document) || AreEditsHeld(); });
}

uint32_t VxGetEditStauts_Editor() noexcept {
    if (IsSheetAdmitted()) return AskSheet(sheet::QueryEditStatus);
    return AskEditor([](CWpDocument& document) {
        return GetEditStatus(document) | (AreEditsHeld() ? EditStatus::kModified : 0);
    });
}

VxOperationInfo VxGetXWPOpInfo_Editor() noexcept {
    if (!IsOtherKindOpen()) return AskEditor(GetXwpOpInfo);
    constexpr auto kViewOnly = static_cast<uint32_t>(-7);
    const bool isViewOnly = GetDocumentKind() == DocumentKind::pages;
    return {.caretMode = VxOperationInfo::kNoEditor, .status = isViewOnly ? kViewOnly : 0};
}

bool VxIsWebMode_Editor() noexcept { return AskNote(IsWebMode); }
int32_t VxIsShowMemo_Editor() noexcept { return AskEditorOr(-1, IsShowMemo); }
std::string VxGetMemoString_Editor(int32_t index) noexcept { return AskNote(GetMemoString, index); }
int32_t VxGetBookmarkCount_Editor() noexcept { return AskEditor(GetBookmarkCount); }
std::string VxGetBookmarkInfo_Editor(int32_t index) noexcept { return AskEditor(GetBookmarkName, index); }
bool VxCanInsertBookmark_Editor() noexcept { return AskNote(CanInsertBookmark); }

// ---- Pages

std::optional<VxPoint> VxGetXWPFirstPageWidthHeight_Editor() noexcept { return AskEditor(GetFirstPageSize); }
VxPaperLayout VxGetPaperLayout_Editor() noexcept { return AskNote(GetPaperLayout); }
int32_t VxGetColumnCnt_Editor() noexcept { return AskEditor(GetColumnCount); }
bool VxIsComplexColumn_Editor() noexcept { return AskNote(IsComplexColumn); }

VxScrollInfo VxGetScrollInfo_Editor() noexcept {
    if (IsPdfDocument()) {
        const PdfScrollInfo pdf = VxGetScrollInfo_Pdf();
        return {.size = {pdf.width, pdf.height}, .position = {pdf.x, pdf.y}};
    }
    return AskEditor([](CWpDocument& document) { return GetXwpScrollInfo(document, *GetEngineContext()); });
}

// ---- The caret and its text

VxCaretInfo VxGetCaretInfo_Editor() noexcept {
    return AskEditor([](CWpDocument& document) { return GetCaretInfo(document, *GetEngineContext()); });
}
std::optional<VxCharPosition> VxGetCharPos_Editor() noexcept { return AskAfterEdits(GetCaretDocPosition); }
int32_t VxGetCaretPos_Editor() noexcept { return AskEditor(GetCaretTextEdge); }
std::optional<VxRect> VxGetWordArea() noexcept { return AskEditor(GetCaretWordArea); }
bool VxIsStartOfSentence_Editor() noexcept { return AskAfterEdits(IsStartOfSentence); }
Text VxGetCaretAfterString_Editor(int32_t count) noexcept {
    return AskAfterEdits(GetCaretAfterString, count);
}
Text VxGetCaretBeforeString_Editor(int32_t count) noexcept {
    return AskAfterEdits(GetCaretBeforeString, count);
}
std::string VxGetMarkString_Editor() noexcept { return AskAfterEdits(GetMarkString); }
std::string VxGetSeparateMarkString_Editor() noexcept { return AskAfterEdits(GetSelectionText); }
std::vector<VxRect> VxGetTextMarkRectInfo() noexcept {
    return IsPdfDocument() ? AnswerIf(true, GetPdfSelectionRects) : OnScreen(AskEditor(GetTextMarkRectInfo));
}
VxFontInfo VxGetFontAttInfo_Editor() noexcept { return AskEditor(GetFontAttInfo); }
VxParagraphInfo VxGetParaAttInfo_Editor() noexcept { return AskEditor(GetParaAttInfo); }
VxBulletInfo VxGetBulletType_Editor() noexcept { return AskEditor(GetBulletType); }
int32_t VxGetCurrentFontStyleAttr_Editor() noexcept { return AskEditorOr(-1, GetCurrentFontStyle); }
bool VxIsItalicAtt_Editor() noexcept { return AskEditor(IsItalicAtCaret); }
VxHighlight VxCheckHighlightArea() noexcept { return AskEditor(CheckHighlightArea); }
int32_t VxGetFontStyleAttrCount_Editor() noexcept { return AskEditor(GetFontStyleCount); }
std::optional<VxStyleInfo> VxGetFontStyleAttr_Editor(int32_t id) noexcept {
    return AskEditor(GetFontStyleAttr, id);
}
std::optional<VxHyperlinkInfo> VxGetHyperLinkInfo_Editor() noexcept { return AskEditor(GetHyperlinkInfo); }
VxHyperlinkInfo VxGetHyperLinkInfoWithPos_Editor(VxPoint point) noexcept {
    return AskEditor(
        [&](CWpDocument& document) { return GetHyperlinkInfoAtPoint(document, *GetEngineContext(), point); });
}

// ---- Objects and tables

VxObjectPoints VxGetMultiPointInfo(int32_t index) noexcept {
    return AskEditor(
        [&](CWpDocument& document) { return GetSelectedObjectPoints(document, *GetEngineContext(), index); });
}
VxGraphicAttributes VxGetXWPGrapAttrInfo_Editor() noexcept { return AskEditor(GetXwpGraphicAttrInfo); }
int32_t VxGetTextWrap_Editor() noexcept { return AskNote(GetTextWrap); }
int32_t VxGetChartStyle_Editor() noexcept { return AskEditorOr(-1, GetChartStyle); }
TextChartEvent VxGetXWPChartData_Editor() noexcept { return Ask(AdmittedSlides(), GetXwpChartData); }
uint32_t VxGetXWPCellStatusInfo_Editor() noexcept { return AskEditor(GetXwpCellStatusInfo); }
int32_t VxCanCellDelete_Editor() noexcept { return AskEditor(CanCellDelete); }

VxSplitLimits VxGetXWPSplitCellMaxNum_Editor() noexcept {
    return IsOtherKindOpen() ? VxSplitLimits{2, 2} : AskEditor(GetSplitCellMaxNum);
}
std::optional<VxLastCell> VxGetCurrentTableMaxRowColInfo_Editor() noexcept {
    return AskEditor(GetCurrentTableMaxRowCol);
}
VxCellProperties VxGetCellProperty_Editor() noexcept {
    return IsOtherKindOpen() ? VxCellProperties{.edges = 0, .lineWidth = 0} : AskEditor(GetCellProperty);
}
VxBorderInfo VxGetBorderProerty_Editor() noexcept {
    return IsSheetAdmitted() ? AskSheet(sheet::getBorderInfo) : AskEditor(GetBorderProperty);
}
std::vector<VxRect> VxGetCellMarkRectInfo() noexcept { return OnScreen(AskEditor(GetCellMarkRectInfo)); }

// ---- Lines drawn with the pen

bool VxIsPenData() noexcept { return AskEditor(IsPenData); }
bool VxIsNewPenData() noexcept { return AskEditor(IsNewPenData); }

// ---- Slides

std::u16string VxGetSlideNoteString_Editor(int32_t slide) noexcept {
    // The presentation may be open in the editor or the viewer.
    return Ask(HasOpenDocument() ? GetOpenTextDocument() : nullptr, GetSlideNoteString, slide);
}
bool VxIsPenDataForSlideShow() noexcept { return Ask(AdmittedSlides(), IsPenDataForSlideShow); }
void VxDeletePenDataForSlideShow() noexcept { Ask(AdmittedSlides(), DeleteSlideShowPenData); }

// ---- Fonts

std::vector<std::string> VxGetSystemFontName_Editor() noexcept {
    return AnswerIf(HasOpenDocument(), [] { return InUtf8(EnumerateFaces()); });
}
std::vector<std::string> VxGetUseFontName_Editor() noexcept {
    return AnswerIf(HasOpenDocument(), [] { return InUtf8(kDefaultFaceNames); });
}

}  // namespace kx
