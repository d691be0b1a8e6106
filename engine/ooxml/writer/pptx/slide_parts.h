// Slides and notes pages that are written from the model alone (ECMA-376 13.3.8, 13.3.5).
#pragma once

#include <string>

#include "engine/ooxml/writer/pptx/slide_shapes.h"

namespace kx {
class CPage;
}

namespace kx::pptx {

// A new slide leaves this id for the link to its layout.
inline const std::string kLayoutLinkId = "rId1";
constexpr std::string_view kColourMapOverride = "<p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr>";

// Without its links to layout and notes.
void writeSlidePart(SlidePackage& package, const CPage& page, const std::string& name,
                    SlideShapeWriter::Layout layout);
// With its links, and that from the slide.
void writeNotesPart(SlidePackage& package, const CFrame& notes, const std::string& slide,
                    const std::string& notesMaster);
// The placeholder of a notes page with this "p:txBody".
std::string NotesBodyText(uint32_t id, std::string_view text);

}  // namespace kx::pptx
