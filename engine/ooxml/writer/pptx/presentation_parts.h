// The global parts of a new package (ECMA-376 13.3.6, 13.3.7, 13.3.13, 14.2.9), and the elements of
// "p:presentation" that an updated one needs too.
#pragma once

#include <cstdint>
#include <string>

#include "engine/common/geometry.h"
#include "engine/ooxml/writer/pptx/slide_package.h"
#include "engine/ppt/model/slide.h"

namespace kx::pptx {

constexpr uint32_t kFirstSlideId = 256;

// The content type of the main part, for writePart, which differs for templates.
std::string_view MainPartKind(std::string_view path);
// "p:sldId" or "p:sldMasterId".
std::string IdListEntry(std::string_view element, uint32_t id, const std::string& relationId);
// The size is in twips.
std::string SlideSizeText(VxPoint size);

class PresentationPartWriter {
public:
    PresentationPartWriter(SlidePackage& package, std::string presentation)
        : m_package(package), m_presentation(std::move(presentation)) {}

    // ---- Each relates its part to the presentation.
    void writeViewProps();
    void writePresProps();
    void writeTableStyles();
    // Includes its theme. Returns the "p:notesMasterIdLst".
    std::string writeNotesMaster(const std::string& name);

    // `lists` has the lists of masters and slides.
    void writePresentation(std::string_view kind, const std::string& lists, int32_t firstSlideNumber);

private:
    SlidePackage& m_package;
    std::string m_presentation;
};

// Writes the theme under the next free name, and returns that. Null for the usual colours.
std::string WriteMasterTheme(SlidePackage& package, const std::string& master,
                             const ppt::SchemeColors* colors = nullptr);

}  // namespace kx::pptx
