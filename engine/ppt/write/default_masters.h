// What every master of a new file has: its placeholders, and the styles of their text. The first font of the
// file is that of the styles, and the second that of their bullets.
#pragma once

#include <vector>

#include "engine/ppt/read/slide_context.h"
#include "engine/ppt/write/shapes.h"

namespace kx::ppt {

constexpr FlagSet kDefaultWrapFlags{7, 5};  // charWrap and overflow

// For slides of this size, in twips.
std::vector<PptShapeRecord> buildMainMasterPlaceholders(VxPoint slideSize);
std::vector<PptShapeRecord> buildNotesMasterPlaceholders();
// Of the notes page of a slide.
std::vector<PptShapeRecord> buildNotesPlaceholders(ShapeText text);

// Those that a master offers: the plain one, and `withOthers` eleven more.
void WriteListedColorSchemes(CStream& out, bool withOthers);
// That which a slide or master uses.
void WriteColorScheme(CStream& out, const ColorScheme& scheme);

void WriteMasterTextStyles(CStream& out);
// That of text outside of placeholders, which the document has.
void WriteOtherTextStyle(CStream& out);

}  // namespace kx::ppt
