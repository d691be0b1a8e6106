// An edited document that came from a DOC file. Only the text that the user has changed is made anew; all
// else is the file's, even what the document has no place for.
//
//   text_changes.h    compares the text with what it was when it was read, part by part (part_comparer.h)
//   carry_changes.h   brings a changed look into the one that the file has
//   drawing_update.h  does the same for drawings
//   updated_file.h    writes it all; moved_text.h knows where the rest of the text is now
#pragma once

#include "engine/office/doc/filter.h"
#include "engine/office/doc/writer/writer_state.h"

namespace kx::doc {

// `present` has the numbers of that file, and gets its stories and objects here. The streams are empty ones.
// False, and they are no use, when more than text has changed: the document must be written anew then.
bool UpdateFile(const DocFilter& source, DocWriterState& present, CStream& wordDocument, CStream& table,
                CStream& data);

}  // namespace kx::doc
