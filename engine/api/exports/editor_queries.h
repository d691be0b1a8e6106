// The exported functions for the app's editor screens. They work for word-processor documents, notes and
// slides, and for other documents where noted. They are documented with their implementations in
// engine/viewer/queries; a refused call returns 0, an empty value, or the value noted here.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/api/protocol/editor_info.h"
#include "engine/api/protocol/events_text.h"

namespace kx {

// ---- The document

// 1 if the document can be edited, else 0. For other documents returns their kind, which is 2 for
// spreadsheets.
int32_t VxGetEditorMode_Editor() noexcept;
bool VxDocumentModified_Editor() noexcept;   // spreadsheets too
uint32_t VxGetEditStauts_Editor() noexcept;  // likewise
VxOperationInfo VxGetXWPOpInfo_Editor() noexcept;
bool VxIsWebMode_Editor() noexcept;      // not slides
int32_t VxIsShowMemo_Editor() noexcept;  // -1
std::string VxGetMemoString_Editor(int32_t index) noexcept;
int32_t VxGetBookmarkCount_Editor() noexcept;
std::string VxGetBookmarkInfo_Editor(int32_t index) noexcept;
bool VxCanInsertBookmark_Editor() noexcept;  // not slides

// ---- Pages

std::optional<VxPoint> VxGetXWPFirstPageWidthHeight_Editor() noexcept;
VxPaperLayout VxGetPaperLayout_Editor() noexcept;  // not slides
int32_t VxGetColumnCnt_Editor() noexcept;
bool VxIsComplexColumn_Editor() noexcept;        // not slides
VxScrollInfo VxGetScrollInfo_Editor() noexcept;  // PDF too

// ---- The caret and its text

VxCaretInfo VxGetCaretInfo_Editor() noexcept;
std::optional<VxCharPosition> VxGetCharPos_Editor() noexcept;
int32_t VxGetCaretPos_Editor() noexcept;
std::optional<VxRect> VxGetWordArea() noexcept;
bool VxIsStartOfSentence_Editor() noexcept;
std::optional<std::string> VxGetCaretAfterString_Editor(int32_t count) noexcept;
std::optional<std::string> VxGetCaretBeforeString_Editor(int32_t count) noexcept;
std::string VxGetMarkString_Editor() noexcept;
std::string VxGetSeparateMarkString_Editor() noexcept;
std::vector<VxRect> VxGetTextMarkRectInfo() noexcept;
VxFontInfo VxGetFontAttInfo_Editor() noexcept;
VxParagraphInfo VxGetParaAttInfo_Editor() noexcept;
VxBulletInfo VxGetBulletType_Editor() noexcept;
int32_t VxGetCurrentFontStyleAttr_Editor() noexcept;  // -1
bool VxIsItalicAtt_Editor() noexcept;
VxHighlight VxCheckHighlightArea() noexcept;
int32_t VxGetFontStyleAttrCount_Editor() noexcept;
std::optional<VxStyleInfo> VxGetFontStyleAttr_Editor(int32_t id) noexcept;
std::optional<VxHyperlinkInfo> VxGetHyperLinkInfo_Editor() noexcept;
VxHyperlinkInfo VxGetHyperLinkInfoWithPos_Editor(VxPoint point) noexcept;

// ---- Objects and tables

VxObjectPoints VxGetMultiPointInfo(int32_t index) noexcept;
VxGraphicAttributes VxGetXWPGrapAttrInfo_Editor() noexcept;
int32_t VxGetTextWrap_Editor() noexcept;             // not slides
int32_t VxGetChartStyle_Editor() noexcept;           // -1
TextChartEvent VxGetXWPChartData_Editor() noexcept;  // slides only
uint32_t VxGetXWPCellStatusInfo_Editor() noexcept;
int32_t VxCanCellDelete_Editor() noexcept;
VxSplitLimits VxGetXWPSplitCellMaxNum_Editor() noexcept;  // 2 by 2 for other documents
std::optional<VxLastCell> VxGetCurrentTableMaxRowColInfo_Editor() noexcept;
VxCellProperties VxGetCellProperty_Editor() noexcept;  // no edges and no width for other documents
VxBorderInfo VxGetBorderProerty_Editor() noexcept;     // spreadsheets too
std::vector<VxRect> VxGetCellMarkRectInfo() noexcept;

// ---- Lines drawn with the pen

bool VxIsPenData() noexcept;
bool VxIsNewPenData() noexcept;

// ---- Slides

// Also works for a presentation in the viewer.
std::u16string VxGetSlideNoteString_Editor(int32_t slide) noexcept;
bool VxIsPenDataForSlideShow() noexcept;
void VxDeletePenDataForSlideShow() noexcept;

// ---- Fonts, with a document of any kind

// All fonts that the user can choose from.
std::vector<std::string> VxGetSystemFontName_Editor() noexcept;
// The few fonts that are offered first.
std::vector<std::string> VxGetUseFontName_Editor() noexcept;

}  // namespace kx
