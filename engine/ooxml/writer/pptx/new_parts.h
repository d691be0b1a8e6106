// The parts of a presentation that are written from its pages alone (ECMA-376 13.3).
#pragma once

#include "engine/ooxml/writer/pptx/slide_shapes.h"

namespace kx::pptx {

// Kinds are those of relationships: "slide", "notesSlide".
void WritePart(SlidePackage& package, const std::string& name, std::string_view kind, std::string_view xml);

void WriteNewSlide(SlidePackage& package, const CPage& page, const std::string& name,
                   const std::string& layout);
// Without its links. `notes` is null for none.
void WriteNotesSlide(SlidePackage& package, const CFrame* notes, const std::string& name);

// These give their own element in the presentation's lists, and relate themselves to that part.
std::string WriteNotesMaster(SlidePackage& package, const std::string& name, const std::string& presentation);
// With what `page`, which may be null, and the one under it show; and with its one layout. Numbers count
// from 1.
std::string WriteMaster(SlidePackage& package, const CPage* page, uint32_t number,
                        const std::string& presentation);
std::string LayoutOfMaster(uint32_t number);

}  // namespace kx::pptx
