// Opens documents into the context and goes from page to page in them.
#pragma once

#include <cstdint>

#include "engine/viewer/memo/document_reader.h"

namespace kx {

struct EngineContext;
struct ViewRecord;

// Opens the file with the reader of context.engineKind, and makes the first page current, or the one where
// the user has left the document. Throws EngineError when it cannot be opened.
void OpenPageObjectDocument(EngineContext& context, const DocumentFile& file);
// An empty document of context.kind, ready to be edited. Throws EngineError when memory is short.
void CreateInsertDocument(EngineContext& context, int32_t slideOption);

constexpr int32_t kLastPage = 0x7FFFFFFF;
// False when there is no such page: then nothing has changed. With toStart the view goes to the top of the
// page.
bool GoToPage(EngineContext& context, int32_t page, bool toStart);
// To the zoom and place on the current page where the user has left it.
void GoToPlace(EngineContext& context, const ViewRecord& left);
// The current page anew, after the view has changed over to another mode. False when there is none then.
bool ReloadViewPage(EngineContext& context);

}  // namespace kx
