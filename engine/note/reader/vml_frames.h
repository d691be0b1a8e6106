// Frames from the VML of a note that has no records of them.
#pragma once

#include <memory>

#include "engine/note/reader/story.h"

namespace kx::note {

// Of the first shape in a tv:TavloObj. It is where its style says on the context's page. Null when there
// is none, or it is hidden.
std::unique_ptr<CFrame> buildShapeFrame(TvkDocumentReader& reader, const StoryContext& context, Element object);

// A v:background over the whole of the context's page.
std::unique_ptr<CFrame> makeBackgroundFrame(TvkDocumentReader& reader, const StoryContext& context,
                                            Element background);

}  // namespace kx::note
