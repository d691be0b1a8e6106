// The exported functions for the open note: its pages, objects, view and undo history. They also work for
// word-processor documents. They are documented with their implementations in engine/viewer/queries; a
// refused call changes nothing and returns 0, an empty value, or the value noted here.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/events_note.h"
#include "engine/api/protocol/note_info.h"
#include "engine/common/geometry.h"

namespace kx {

// ---- The note

int32_t VxGetTavloToolbarModeInfo() noexcept;  // -1
void VxSetTavloToolbarModeInfo(int32_t mode) noexcept;
bool VxGetConnectKalendro() noexcept;
void VxSetConnectKalendro(bool isLinked) noexcept;
int32_t VxGetDocTemplateInfo() noexcept;
void VxSetDocTemplateInfo(int32_t templateId) noexcept;
int32_t VxGetTavloRevisionCount() noexcept;
std::optional<std::string> VxGetTavloRevisionNum(int32_t index) noexcept;
void VxSetTavloRevisionNum(const std::string& text) noexcept;
// Sets the cover that the next save writes.
void VxSetCoverImagenIndex(int32_t index, const std::string& path) noexcept;

// ---- Pages

std::optional<std::string> VxGetAbsPageName(int32_t page) noexcept;
void VxSetAbsPageName(const std::string& name, int32_t page) noexcept;
int32_t VxGetAbsPageNumber(const std::string& name) noexcept;  // -1
bool VxGetPageFavoriteInfo(int32_t page) noexcept;
bool VxGetTavloFavorite() noexcept;
void VxSetTavloFavorite(bool isFavorite, int32_t page) noexcept;
int32_t VxGetPageTagStringCount(int32_t page) noexcept;
std::optional<std::string> VxGetPageTagString(int32_t index, int32_t page) noexcept;
void VxSetPageTagString(const std::string& tag, int32_t page) noexcept;
void VxDeletePageTagString(int32_t index) noexcept;

int32_t VxGetRecordDataPathStringCount(int32_t page) noexcept;
std::optional<std::string> VxGetRecordDataPath(int32_t page, int32_t index) noexcept;
void VxSetRecordDataPath(const std::string& path, int32_t page) noexcept;
int32_t VxDeleteRecordDataPathString(int32_t page, int32_t index) noexcept;
std::optional<std::string> VxGetDrawingHistoryPath(int32_t page) noexcept;
void VxSetDrawingHistoryPath(const std::string& path, int32_t page) noexcept;
std::vector<uint8_t> VxGetForegroundImage(int32_t page) noexcept;

int32_t VxGetVideoTotalCnt() noexcept;                  // -1 for a document of another kind
int32_t VxGetVideoPageTotalCnt(int32_t page) noexcept;  // -1
// An empty text if no document is open; no value for a document of another kind.
std::optional<std::string> VxGetVideoPath(int32_t page, int32_t index) noexcept;
std::optional<VxRect> VxGetVideoRect(int32_t page, int32_t index) noexcept;

std::optional<std::u16string> VxGetPageTextData(int32_t page) noexcept;
std::optional<VxPageRange> VxGetPageLinkRange(int32_t page) noexcept;
int32_t VxGetTavloBackGroundIndex() noexcept;  // -1
void VxSetTavloBackGroundIndex(int32_t index) noexcept;

// ---- Objects

VxObjectAtPoint VxGetObjectType(VxPoint point) noexcept;
int32_t VxIsSelectedFrame() noexcept;                             // the number of selected frames
int32_t VxGetTavloObjID() noexcept;                               // -1
std::optional<VxPoint> VxGetObjectSizeOfID(int32_t id) noexcept;  // 0 by 0
int32_t VxGetTavloObjType() noexcept;
void VxSetTavloObjType(int32_t type) noexcept;
void VxSetObjectType(int32_t id, int32_t type) noexcept;
bool VxIsSignature(int32_t id) noexcept;
std::optional<std::string> VxGetSelectedObjectText() noexcept;
std::optional<std::string> VxGetObjectTextOfID(int32_t id, bool option) noexcept;
VxObjectImage VxGetImageofObjectID(int32_t id) noexcept;
std::optional<std::string> VxGetClipArtFileName() noexcept;
// Both also work for presentations, and while the engine is suspended.
void VxDisableTavloObjectRotate(int32_t type) noexcept;
void VxDisableTavloObjectResize(int32_t type) noexcept;

int32_t VxGetSelectedDataCnt() noexcept;
std::optional<std::string> VxGetObjectNameString(int32_t index) noexcept;
int32_t VxSetObjectNameString(const std::string& name) noexcept;  // -1
void VxDeleteObjectName(const std::string& name) noexcept;
std::optional<VxObjectValue> VxGetObjectValueData(const std::string& name) noexcept;
bool VxSetObjectValueData(const std::string& name, const VxObjectValue& value) noexcept;
std::optional<VxObjectValue> VxGetObjectDataOfID(int32_t page, int32_t id, const std::string& name) noexcept;
bool VxSetObjectDataOfID(int32_t page, int32_t id, const std::string& name,
                         const VxObjectValue& value) noexcept;

// ---- The view

VxPoint VxGetPageSize() noexcept;
VxPoint VxGetPagePadding() noexcept;
VxPoint VxGetPortraitOrigin() noexcept;
VxPoint VxGetLandscapeOrigin() noexcept;
// The zoom, and the position of the page on the screen.
ViewPositionEvent VxGetZoomOrgPos() noexcept;
void VxSetDrawZoomMode(bool on) noexcept;
void VxSetHideTextBoxBoundary(bool hide) noexcept;
bool VxShowPrevCaret_Tavlo() noexcept;
bool VxGetCaretStatus() noexcept;
// RGB 565 in rows without padding; empty if refused or for an invalid size.
std::vector<uint16_t> VxGetCurrentPageFullDisplayImageData(int32_t width, int32_t height) noexcept;
int32_t VxGetAnimationPageImage(int32_t page, VxPoint size, Dispatcher dispatcher) noexcept;

// ---- Undo

void VxSetUndoContinueFlag(bool on) noexcept;
void VxClearUndoRedoStack() noexcept;
void VxClearUndoState() noexcept;
void VxClearRedoStack() noexcept;
void VxClearExternalUndoObject() noexcept;

}  // namespace kx
