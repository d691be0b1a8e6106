// Merges the changes of a text into its original records. Remaining characters keep their formats, languages,
// fields and actions, and new ones get those of adjacent ones, so that edited text still uses the styles of
// its master.
#pragma once

#include "engine/ppt/write/shape_text.h"

namespace kx::ppt {

// The original and the present text, both with the numbers of `tables`.
struct TextChange {
    const ShapeText& before;
    const ShapeText& after;
    const DocumentTables& tables;
    bool carriesFormats = true;       // if false, only changes of characters are merged
    bool replacesAlignments = false;  // those in the source are not the ones that are seen
};

struct PatchedText {
    Bytes records;                   // the records after the TextHeaderAtom
    std::optional<Bytes> numbering;  // if missing, that of the original text is kept
};

// `source` is the body of the text box. Throws DamagedData if it cannot be read.
PatchedText rewriteTextbox(ByteReader source, const TextChange& change, DocumentTables& tables);

}  // namespace kx::ppt
