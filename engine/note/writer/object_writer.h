// Frames as tv:TavloObj: what the app keeps with them, their drawing as VML, and their exact record.
#pragma once

#include "engine/note/writer/note_writer.h"

namespace kx::note {

// A table becomes a tv:tbl.
void writeNoteObject(TvkWriteContext& context, const WritePlace& place, XmlElementNode& parent, CFrame& frame,
                     ObjectRole role = ObjectRole::ordinary);

// Its id, link and the app's values.
void WriteIdentity(TvkWriteContext& context, XmlElementNode& element, CFrame& frame);
// Its place, looks and picture, into a tv:frame. A cell has its place from the grid.
void WriteFrameRecord(TvkWriteContext& context, const WritePlace& place, XmlElementNode& record,
                      CFrame& frame);

}  // namespace kx::note
