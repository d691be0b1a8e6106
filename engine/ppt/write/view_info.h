// The initial view of a file in other programs: the DocInfoListContainer ([MS-PPT] 2.4.4).
#pragma once

#include "engine/ppt/write/record_builder.h"

namespace kx::ppt {

// For a new file.
void WriteViewSettings(CStream& out);
// Copies the settings of the original file, for its first notes.
bool CopyWithNotesPaneShown(CStream& out, const art::Record& list);

}  // namespace kx::ppt
