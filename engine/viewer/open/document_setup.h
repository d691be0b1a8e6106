// Opens documents into the context, and changes the current page.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/viewer/memo/document_reader.h"
#include "engine/viewer/open/view_record.h"

namespace kx {

struct EngineContext;

// Opens the file with the reader of context.engineKind, and goes to the first page, or to the position where
// the user left the document, which it returns. Throws EngineError when it cannot be opened.
std::optional<ViewRecord> OpenPageObjectDocument(EngineContext& context, const DocumentFile& file);
// An empty document of context.kind, ready to be edited. Throws EngineError when memory is short.
void CreateInsertDocument(EngineContext& context, int32_t slideOption);

constexpr int32_t kLastPage = 0x7FFFFFFF;
// Returns false, and changes nothing, if there is no such page. The view stays scrolled as it is, or scrolls
// to the top of the page.
enum class ScrollOnPage : uint8_t { asBefore, toTop };
bool GoToPage(EngineContext& context, int32_t page, ScrollOnPage scroll);
// Restores the stored zoom and position on the current page.
void GoToPlace(EngineContext& context, const ViewRecord& left);
// Reloads the current page after a change of the view mode. Returns false if that fails.
bool ReloadViewPage(EngineContext& context);

}  // namespace kx
