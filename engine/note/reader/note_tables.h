// Reads a tv:tbl as a table frame. The positions of the cells come from its grid, rows and merges; their
// formats from the exact records, or else from the properties.
#pragma once

#include <memory>

#include "engine/note/reader/story.h"

namespace kx::note {

// The frame is not on a page or in a list yet. Null for a table without cells.
std::unique_ptr<CFrame> ReadTable(TvkDocumentReader& reader, const StoryContext& context, Element table);

}  // namespace kx::note
