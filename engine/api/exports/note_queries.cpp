#include "engine/api/exports/note_queries.h"

#include "engine/api/exports/admission.h"
#include "engine/api/loop/held_requests.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/memory/heap.h"
#include "engine/viewer/queries/editor_state.h"
#include "engine/viewer/queries/note_objects.h"
#include "engine/viewer/queries/note_pages.h"
#include "engine/viewer/queries/page_geometry.h"
#include "engine/viewer/queries/selected_object.h"
#include "engine/viewer/queries/text_at_caret.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/xwp/model/document.h"

namespace kx {
namespace {

using Text = std::optional<std::string>;

EngineContext& Context() { return *GetEngineContext(); }

// For the few functions that are allowed while the engine is suspended.
CWpDocument* EditedDocument() {
    return GetEngineContext() && Context().isEdited() ? GetOpenTextDocument() : nullptr;
}

bool IsOtherKindOpen() { return HasOpenDocument() && GetDocumentKind() != DocumentKind::text; }

// A note also while it is only viewed. Other documents have no place for the app's data, so a view of them
// must not count as modified.
CWpDocument* NoteInAnyMode() {
    CWpDocument* document = HasOpenDocument() ? GetOpenTextDocument() : nullptr;
    return document && document->m_nTypeCode == DocumentType::note ? document : AdmittedNote();
}

// What the app changes while the note is saved may be missing in the file, so the note counts as modified
// afterwards.
void CountAsModifiedAfterSave() noexcept {
    AnswerIf(Status().save.isRunning(), [] {
        HoldUntilSaved([] { Ask(NoteInAnyMode(), [](CWpDocument& document) { SetDocModified(document); }); });
    });
}

auto ChangeNote(auto work, const auto&... arguments) noexcept {
    CountAsModifiedAfterSave();
    return AskNote(work, arguments...);
}

// For the app's own data of a note. No answer could tell that a value is refused, so none is in view mode.
void SetNoteData(auto work, const auto&... arguments) noexcept {
    CountAsModifiedAfterSave();
    Ask(NoteInAnyMode(), work, arguments...);
}

VxNotePageMetrics PageMetrics() {
    return AskNote([](CWpDocument& document) { return GetNotePageMetrics(document, Context()); });
}

}  // namespace

// ---- The note

int32_t VxGetTavloToolbarModeInfo() noexcept { return AskNoteOr(-1, GetTavloToolbarModeInfo); }
void VxSetTavloToolbarModeInfo(int32_t mode) noexcept { SetNoteData(SetTavloToolbarModeInfo, mode); }
bool VxGetConnectKalendro() noexcept { return AskNote(GetConnectKalendro); }
void VxSetConnectKalendro(bool isLinked) noexcept { SetNoteData(SetConnectKalendro, isLinked); }
int32_t VxGetDocTemplateInfo() noexcept { return AskNote(GetDocTemplateInfo); }
void VxSetDocTemplateInfo(int32_t templateId) noexcept { SetNoteData(SetDocTemplateInfo, templateId); }
int32_t VxGetTavloRevisionCount() noexcept { return AskNote(GetRevisionCount); }
Text VxGetTavloRevisionNum(int32_t index) noexcept { return AskNote(GetRevisionText, index); }
void VxSetTavloRevisionNum(const std::string& text) noexcept { SetNoteData(SetTavloRevisionNum, text); }

void VxSetCoverImagenIndex(int32_t index, const std::string& path) noexcept {
    const auto set = [=](CWpDocument&) {
        Globals().document.coverImagePath = path;
        Globals().document.coverImageIndex = index;
    };
    if (Status().save.isRunning())
        AnswerIf(NoteInAnyMode(), [&] { HoldUntilSaved([=] { Ask(NoteInAnyMode(), set); }); });
    else
        Ask(NoteInAnyMode(), set);
}

// ---- Pages

Text VxGetAbsPageName(int32_t page) noexcept { return AskNote(GetAbsPageName, page); }
void VxSetAbsPageName(const std::string& name, int32_t page) noexcept {
    SetNoteData(SetAbsPageName, name, page);
}
int32_t VxGetAbsPageNumber(const std::string& name) noexcept { return AskNoteOr(-1, GetAbsPageNumber, name); }
bool VxGetPageFavoriteInfo(int32_t page) noexcept { return AskNote(GetPageFavourite, page); }
bool VxGetTavloFavorite() noexcept { return AskNote(GetTavloFavorite); }
void VxSetTavloFavorite(bool isFavorite, int32_t page) noexcept {
    SetNoteData(SetTavloFavorite, isFavorite, page);
}
int32_t VxGetPageTagStringCount(int32_t page) noexcept { return AskNote(GetPageTagCount, page); }
Text VxGetPageTagString(int32_t index, int32_t page) noexcept {
    return AskNote(GetPageTagString, index, page);
}
void VxSetPageTagString(const std::string& tag, int32_t page) noexcept {
    SetNoteData(SetPageTagString, tag, page);
}
void VxDeletePageTagString(int32_t index) noexcept { SetNoteData(DeletePageTagString, index); }

int32_t VxGetRecordDataPathStringCount(int32_t page) noexcept {
    return AskNote(GetPageRecordPathCount, page);
}
Text VxGetRecordDataPath(int32_t page, int32_t index) noexcept {
    return AskNote(GetRecordDataPath, page, index);
}
void VxSetRecordDataPath(const std::string& path, int32_t page) noexcept {
    SetNoteData(SetRecordDataPath, path, page);
}
int32_t VxDeleteRecordDataPathString(int32_t page, int32_t index) noexcept {
    return ChangeNote(DeleteRecordDataPathString, page, index);
}
Text VxGetDrawingHistoryPath(int32_t page) noexcept { return AskNote(GetDrawingHistoryPath, page); }
void VxSetDrawingHistoryPath(const std::string& path, int32_t page) noexcept {
    SetNoteData(SetDrawingHistoryPath, path, page);
}
std::vector<uint8_t> VxGetForegroundImage(int32_t page) noexcept { return AskNote(GetForegroundImage, page); }

int32_t VxGetVideoTotalCnt() noexcept { return IsOtherKindOpen() ? -1 : AskNote(GetVideoTotalCount); }
int32_t VxGetVideoPageTotalCnt(int32_t page) noexcept {
    return AskOr(-1, EditedDocument(), GetPageVideoCount, page);
}
Text VxGetVideoPath(int32_t page, int32_t index) noexcept {
    return HasOpenDocument() ? AskNote(GetVideoPath, page, index) : std::string();
}
std::optional<VxRect> VxGetVideoRect(int32_t page, int32_t index) noexcept {
    const auto place = AskNote(GetVideoRect, page, index);
    return place ? std::optional(ViewToScreen(*GetEngineContext(), *place)) : std::nullopt;
}

std::optional<std::u16string> VxGetPageTextData(int32_t page) noexcept {
    return AskNote(GetPageTextData, page);
}
std::optional<VxPageRange> VxGetPageLinkRange(int32_t page) noexcept {
    return AskNote(GetPageLinkRange, page);
}
int32_t VxGetTavloBackGroundIndex() noexcept { return AskNoteOr(-1, GetTavloBackGroundIndex); }
void VxSetTavloBackGroundIndex(int32_t index) noexcept { SetNoteData(SetTavloBackGroundIndex, index); }

// ---- Objects

VxObjectAtPoint VxGetObjectType(VxPoint point) noexcept {
    return AskNote([&](CWpDocument& document) {
        return GetObjectTypeAtPoint(document, ScreenToView(*GetEngineContext(), point));
    });
}
int32_t VxIsSelectedFrame() noexcept { return AskNote(GetSelectedFrameCount); }
int32_t VxGetTavloObjID() noexcept { return AskNoteOr(-1, GetTavloObjID); }
std::optional<VxPoint> VxGetObjectSizeOfID(int32_t id) noexcept {
    return AskNoteOr(std::optional(VxPoint()), GetObjectSizeOfId, id);
}
int32_t VxGetTavloObjType() noexcept { return AskNote(GetTavloObjType); }
void VxSetTavloObjType(int32_t type) noexcept {
    ChangeNote([&](CWpDocument& document) { SetTavloObjType(document, type); });
}
void VxSetObjectType(int32_t id, int32_t type) noexcept { ChangeNote(SetObjectType, id, type); }
bool VxIsSignature(int32_t id) noexcept { return AskNote(IsSignature, id); }
Text VxGetSelectedObjectText() noexcept { return AskNote(GetSelectedObjectText); }
Text VxGetObjectTextOfID(int32_t id, bool option) noexcept { return AskNote(GetObjectTextOfId, id, option); }
VxObjectImage VxGetImageofObjectID(int32_t id) noexcept { return AskNote(GetImageOfObjectId, id); }
Text VxGetClipArtFileName() noexcept { return AskNote(GetClipArtFileName); }
void VxDisableTavloObjectRotate(int32_t type) noexcept {
    Ask(EditedDocument(), DisableTavloObjectRotate, type);
}
void VxDisableTavloObjectResize(int32_t type) noexcept {
    Ask(EditedDocument(), DisableTavloObjectResize, type);
}

int32_t VxGetSelectedDataCnt() noexcept { return AskNote(GetSelectedDataCount); }
Text VxGetObjectNameString(int32_t index) noexcept { return AskNote(GetObjectNameString, index); }
int32_t VxSetObjectNameString(const std::string& name) noexcept {
    CountAsModifiedAfterSave();
    return AskNoteOr(-1, SetObjectNameString, name);
}
void VxDeleteObjectName(const std::string& name) noexcept { ChangeNote(DeleteObjectName, name); }
std::optional<VxObjectValue> VxGetObjectValueData(const std::string& name) noexcept {
    return AskNote(GetObjectValueData, name);
}
bool VxSetObjectValueData(const std::string& name, const VxObjectValue& value) noexcept {
    return ChangeNote(SetObjectValueData, name, value);
}
std::optional<VxObjectValue> VxGetObjectDataOfID(int32_t page, int32_t id, const std::string& name) noexcept {
    return AskNote(GetObjectDataOfId, page, id, name);
}
bool VxSetObjectDataOfID(int32_t page, int32_t id, const std::string& name,
                         const VxObjectValue& value) noexcept {
    return ChangeNote(SetObjectDataOfId, page, id, name, value);
}

// ---- The view

VxPoint VxGetPageSize() noexcept { return PageMetrics().size; }
VxPoint VxGetPagePadding() noexcept { return PageMetrics().padding; }
VxPoint VxGetPortraitOrigin() noexcept { return PageMetrics().portraitOrigin; }
VxPoint VxGetLandscapeOrigin() noexcept { return PageMetrics().landscapeOrigin; }

ViewPositionEvent VxGetZoomOrgPos() noexcept {
    if (!AdmittedNote()) return {};
    return {.zoom = Context().zoom, .point = {-Context().scroll.x, -Context().scroll.y}};
}

void VxSetDrawZoomMode(bool on) noexcept { AskNote(SetDrawZoomMode, on); }
void VxSetHideTextBoxBoundary(bool hide) noexcept {
    AskNote([&](CWpDocument& document) { SetHideTextBoxBoundary(document, Context(), hide); });
}
bool VxShowPrevCaret_Tavlo() noexcept { return AskNote(ShowPrevCaret); }
bool VxGetCaretStatus() noexcept { return AskNote(IsCaretShown); }

std::vector<uint16_t> VxGetCurrentPageFullDisplayImageData(int32_t width, int32_t height) noexcept {
    if (width <= 0 || height <= 0) return {};
    const size_t count = static_cast<size_t>(width) * static_cast<size_t>(height);
    if (count > EngineHeapFreeBytes() / sizeof(uint16_t)) return {};
    return AskNote([&](CWpDocument& document) {
        std::vector<uint16_t> pixels(count);
        if (!GetCurrentPageImageData(document, Context(), pixels)) pixels.clear();
        return pixels;
    });
}

int32_t VxGetAnimationPageImage(int32_t page, VxPoint size, Dispatcher dispatcher) noexcept {
    return AskNote([&](CWpDocument& document) {
        DocumentWork work;
        return GetAnimationPageImage(document, Context(), page, size, dispatcher);
    });
}

// ---- Undo

void VxSetUndoContinueFlag(bool on) noexcept { AskEditor(SetUndoContinueFlag, on); }
void VxClearUndoRedoStack() noexcept { AskEditor(ClearUndoRedoStack); }
void VxClearUndoState() noexcept { AskEditor(ClearUndoState); }
void VxClearRedoStack() noexcept { AskEditor(ClearRedoStack); }
void VxClearExternalUndoObject() noexcept { AskEditor(ClearExternalUndoObject); }

}  // namespace kx
