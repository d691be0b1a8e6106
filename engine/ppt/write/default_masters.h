// What every master of a new file has: its placeholders, and the styles of their text. The first font of the
// file is that of the styles.
#pragma once

#include <vector>

#include "engine/ppt/write/shapes.h"

namespace kx::ppt {

// For slides of this size, in twips.
std::vector<PptShapeRecord> buildMainMasterPlaceholders(VxPoint slideSize);
std::vector<PptShapeRecord> buildNotesMasterPlaceholders();
// Of the notes page of a slide.
std::vector<PptShapeRecord> buildNotesPlaceholders(ShapeText text);

void WriteMasterTextStyles(CStream& out);
// That of text outside of placeholders, which the document has.
void WriteOtherTextStyle(CStream& out);

}  // namespace kx::ppt
