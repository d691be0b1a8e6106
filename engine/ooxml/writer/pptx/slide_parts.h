// Writes new slides and notes pages from the model (ECMA-376 13.3.8, 13.3.5).
#pragma once

#include <string>

#include "engine/ooxml/writer/pptx/slide_shapes.h"

namespace kx {
class CPage;
}

namespace kx::pptx {

// The id reserved for a new slide's relationship to its layout.
inline const std::string kLayoutLinkId = "rId1";
constexpr std::string_view kColourMapOverride = "<p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr>";

// Does not add the relationships to layout and notes.
void writeSlidePart(SlidePackage& package, const CPage& page, const std::string& name,
                    SlideShapeWriter::Layout layout);
// Adds its relationships, and the one from the slide.
void writeNotesPart(SlidePackage& package, const CFrame& notes, const std::string& slide,
                    const std::string& notesMaster);
// The placeholder of a notes page with this "p:txBody".
std::string NotesBodyText(uint32_t id, std::string_view text);

}  // namespace kx::pptx
