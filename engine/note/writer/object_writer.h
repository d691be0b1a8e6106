// Writes frames as tv:TavloObj: the app's values, the drawing as VML, and the exact record.
#pragma once

#include "engine/note/writer/note_writer.h"

namespace kx::note {

// A table is written as a tv:tbl.
void writeNoteObject(TvkWriteContext& context, const WritePlace& place, XmlElementNode& parent, CFrame& frame,
                     ObjectRole role = ObjectRole::ordinary);

// Its id, link and the app's values.
void WriteIdentity(TvkWriteContext& context, XmlElementNode& element, CFrame& frame);
// Those that the app keeps with a frame, whether that is an object or has a part of the text.
void WriteNamedValues(XmlElementNode& element, const CFrame& frame);
// Writes its position, formats and picture into a tv:frame. The position of a cell is given by the grid.
void WriteFrameRecord(TvkWriteContext& context, const WritePlace& place, XmlElementNode& record,
                      CFrame& frame);

}  // namespace kx::note
