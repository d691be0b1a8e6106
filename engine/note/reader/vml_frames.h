// Creates frames from the VML of a note without exact records.
#pragma once

#include <memory>

#include "engine/note/reader/story.h"

namespace kx::note {

// From the first shape in a tv:TavloObj, positioned on the context's page by its style. Null when there is
// none, or it is hidden.
std::unique_ptr<CFrame> buildShapeFrame(TvkDocumentReader& reader, const StoryContext& context,
                                        Element object);

// From a v:background, covering the whole page of the context.
std::unique_ptr<CFrame> makeBackgroundFrame(TvkDocumentReader& reader, const StoryContext& context,
                                            Element background);

}  // namespace kx::note
