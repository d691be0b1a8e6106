// A tv:tbl as a table frame. Its grid, rows and merges give the cells their places; the looks come from the
// records of the frames where there are such, else from the properties.
#pragma once

#include <memory>

#include "engine/note/reader/story.h"

namespace kx::note {

// On no page and in no list. Null for a table without cells.
std::unique_ptr<CFrame> ReadTable(TvkDocumentReader& reader, const StoryContext& context, Element table);

}  // namespace kx::note
