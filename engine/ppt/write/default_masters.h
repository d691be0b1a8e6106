// The placeholders and text styles of the masters in a new file. The styles use the first font of the file,
// and their bullets the second.
#pragma once

#include <vector>

#include "engine/ppt/read/slide_context.h"
#include "engine/ppt/write/shapes.h"

namespace kx::ppt {

constexpr FlagSet kDefaultWrapFlags{7, 5};  // charWrap and overflow

// For slides of this size, in twips.
std::vector<PptShapeRecord> buildMainMasterPlaceholders(VxPoint slideSize);
std::vector<PptShapeRecord> buildNotesMasterPlaceholders();
// For the notes page of a slide.
std::vector<PptShapeRecord> buildNotesPlaceholders(ShapeText text);

// The schemes that a master offers: the default one, and with `withOthers` eleven more.
void WriteListedColorSchemes(CStream& out, bool withOthers);
// The scheme used by a slide or master.
void WriteColorScheme(CStream& out, const ColorScheme& scheme);

void WriteMasterTextStyles(CStream& out);
// The style of text outside placeholders, which belongs to the document.
void WriteOtherTextStyle(CStream& out);

}  // namespace kx::ppt
