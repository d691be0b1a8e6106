// How other programs first show a file: the DocInfoListContainer ([MS-PPT] 2.4.4).
#pragma once

#include "engine/ppt/write/record_builder.h"

namespace kx::ppt {

// Of a new file.
void WriteViewSettings(CStream& out);
// That of a source which has got its first notes.
bool CopyWithNotesPaneShown(CStream& out, const art::Record& list);

}  // namespace kx::ppt
