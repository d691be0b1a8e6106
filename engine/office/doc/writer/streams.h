// Lays what a save has collected into the streams of the file.
#pragma once

#include "engine/office/doc/writer/writer_state.h"

namespace kx::doc {

// Both are empty, and `wordDocument` can seek. That gets the FIB, the text, the pages of its properties,
// those of the sections, and the pictures that float; `table` gets every other structure, behind the
// EncryptionHeader of a protected document. Neither is enciphered. May yield.
void writeStreams(DocWriterState& state, CStream& wordDocument, CStream& table);

}  // namespace kx::doc
