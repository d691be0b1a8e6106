// Reads the objects of a note: pictures, drawings, text boxes and groups, with the app's values for them.
//
// A tv:TavloObj describes its frame as VML. Files of this engine also have an exact record of the frame; then
// only the texts are read from the VML. Without a record the frame is created from the VML (vml_frames.h).
#pragma once

#include <memory>

#include "engine/note/reader/story.h"
#include "engine/xwp/frame/frame.h"

namespace kx::note {

// The frame is not on a page or in a list yet, and has its rank as z-order key. Null for an object without
// visible content.
std::unique_ptr<CFrame> ReadNoteObject(TvkDocumentReader& reader, const StoryContext& context,
                                       Element object);

// Creates a frame of this type with the position, formats and picture of a record, but without other content.
std::unique_ptr<CFrame> ReadFrameRecord(TvkDocumentReader& reader, const StoryContext& context,
                                        Element record, FrameType type);
// Its id, link and the app's values.
void ReadIdentity(TvkDocumentReader& reader, Element element, CFrame& frame);
// Those that the app keeps with a frame, whether that is an object or has a part of the text.
void ReadNamedValues(Element element, CFrame& frame);

}  // namespace kx::note
