// Carries what the user has changed on a slide into the slide's own XML, and leaves the rest of it as it is.
// What was changed is found by comparing: the slide is read once more, and both its frames and the page's are
// written.
#pragma once

#include <memory>

#include "engine/ooxml/writer/pptx/slide_shapes.h"

namespace kx::pptx {

class SlideRewriter {
public:
    // The page is read, and comes from the source. Throws DamagedData for a slide that cannot be read.
    SlideRewriter(SlidePackage& package, CPage& page);
    ~SlideRewriter();

    bool hasOtherShapes();
    bool hasOtherNotes();
    // For the part of this name, which has the links of the source already.
    std::string rewrite(std::string_view source, const std::string& part);

private:
    std::string describe(CFrame& frame);

    SlidePackage& m_package;
    CPage& m_page;
    std::vector<std::unique_ptr<CFrame>> m_asRead;
    std::unique_ptr<CFrame> m_notesAsRead;
    std::vector<int32_t> m_fieldIds;
};

}  // namespace kx::pptx
