// Carries the changes of a text into its own records. The characters that are left keep their formats,
// languages, fields and actions, and new ones are like their neighbours: so edited text goes on following the
// styles of its master.
#pragma once

#include "engine/ppt/write/shape_text.h"

namespace kx::ppt {

// The text as it was read and as it is, both with the numbers of `tables`.
struct TextChange {
    const ShapeText& before;
    const ShapeText& after;
    const DocumentTables& tables;
    bool carriesFormats = true;  // else only the characters count
};

struct PatchedText {
    Bytes records;                   // those behind the TextHeaderAtom
    std::optional<Bytes> numbering;  // none: that of the source holds
};

// `source` is the body of the text box. Throws DamagedData for one that cannot be read.
PatchedText rewriteTextbox(ByteReader source, const TextChange& change, DocumentTables& tables);

}  // namespace kx::ppt
