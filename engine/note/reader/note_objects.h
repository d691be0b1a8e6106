// The objects of a note: pictures, drawings, text boxes and groups, with what the app keeps with them.
//
// A tv:TavloObj shows its frame as VML. Ours also have the frame's record, which is exact; the VML then gives
// only the texts. Without a record the frame is made from the VML (vml_frames.h).
#pragma once

#include <memory>

#include "engine/note/reader/story.h"
#include "engine/xwp/frame/frame.h"

namespace kx::note {

// On no page and in no list, with its rank as its z-order key. Null for an object that shows nothing.
std::unique_ptr<CFrame> ReadNoteObject(TvkDocumentReader& reader, const StoryContext& context,
                                       Element object);

// A frame of this type with the place, looks and picture of a record, and without content.
std::unique_ptr<CFrame> ReadFrameRecord(TvkDocumentReader& reader, const StoryContext& context,
                                        Element record, FrameType type);
// Its id, link and the app's values.
void ReadIdentity(TvkDocumentReader& reader, Element element, CFrame& frame);

}  // namespace kx::note
