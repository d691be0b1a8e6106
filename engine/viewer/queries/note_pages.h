// The data that the app stores with a note and its pages. Pages count from 1; some functions accept 0 for the
// current page. Pages and indexes come from the app and may be any number: outside their lists, queries
// return no value or 0, and changes are ignored. Every change marks the document modified. Texts are UTF-8.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/api/protocol/note_info.h"

namespace kx {

class CWpDocument;

// ---- The note

int32_t GetTavloToolbarModeInfo(CWpDocument& document);
void SetTavloToolbarModeInfo(CWpDocument& document, int32_t mode);
// Whether it is linked to the planner.
bool GetConnectKalendro(CWpDocument& document);
void SetConnectKalendro(CWpDocument& document, bool isLinked);
int32_t GetDocTemplateInfo(CWpDocument& document);
void SetDocTemplateInfo(CWpDocument& document, int32_t templateId);

int32_t GetRevisionCount(CWpDocument& document);
std::optional<std::string> GetRevisionText(CWpDocument& document, int32_t index);
// Replaces the first revision, or adds it.
void SetTavloRevisionNum(CWpDocument& document, const std::string& text);

// ---- Names, favorites and tags

// No value for a page without a name.
std::optional<std::string> GetAbsPageName(CWpDocument& document, int32_t page);
// Page 0 is the current one.
void SetAbsPageName(CWpDocument& document, const std::string& name, int32_t page);
// The first page with this name, or -1.
int32_t GetAbsPageNumber(CWpDocument& document, const std::string& name);

bool GetPageFavourite(CWpDocument& document, int32_t page);
// Of the current page.
bool GetTavloFavorite(CWpDocument& document);
void SetTavloFavorite(CWpDocument& document, bool isFavorite, int32_t page);

int32_t GetPageTagCount(CWpDocument& document, int32_t page);
std::optional<std::string> GetPageTagString(CWpDocument& document, int32_t index, int32_t page);
// Adds a tag.
void SetPageTagString(CWpDocument& document, const std::string& tag, int32_t page);
// Of the current page.
bool DeletePageTagString(CWpDocument& document, int32_t index);

// ---- Recordings, drawings and videos

int32_t GetPageRecordPathCount(CWpDocument& document, int32_t page);
std::optional<std::string> GetRecordDataPath(CWpDocument& document, int32_t page, int32_t index);
// Adds a voice recording; an empty path removes the last one.
void SetRecordDataPath(CWpDocument& document, const std::string& path, int32_t page);
bool DeleteRecordDataPathString(CWpDocument& document, int32_t page, int32_t index);

std::optional<std::string> GetDrawingHistoryPath(CWpDocument& document, int32_t page);
void SetDrawingHistoryPath(CWpDocument& document, const std::string& path, int32_t page);
// The picture file of the drawing over the page; empty if there is none.
std::vector<uint8_t> GetForegroundImage(CWpDocument& document, int32_t page);

// For all of these page 0 is the current one. The count for a page that does not exist is -1.
int32_t GetVideoTotalCount(CWpDocument& document);
int32_t GetPageVideoCount(CWpDocument& document, int32_t page);
std::optional<std::string> GetVideoPath(CWpDocument& document, int32_t page, int32_t index);
// In screen coordinates.
std::optional<VxRect> GetVideoRect(CWpDocument& document, int32_t page, int32_t index);

// ---- Text and background

// Page 0 is the current one.
std::optional<std::u16string> GetPageTextData(CWpDocument& document, int32_t page);
// The pages that share one text flow. No value if the text of the page flows to no other page.
std::optional<VxPageRange> GetPageLinkRange(CWpDocument& document, int32_t page);

// For the current page; -1 means the background of its master page.
int32_t GetTavloBackGroundIndex(CWpDocument& document);
void SetTavloBackGroundIndex(CWpDocument& document, int32_t index);

}  // namespace kx
