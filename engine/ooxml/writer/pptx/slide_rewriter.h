// Carries what the user has changed on a slide and in its notes into their own XML, and leaves the rest of it
// as it is.
#pragma once

#include <optional>
#include <set>
#include <string>

#include "engine/ooxml/writer/pptx/slide_package.h"
#include "engine/ppt/save/slide_frames.h"

namespace kx::pptx {

class SlidePartRewriter {
public:
    // The page is read, and comes from this part of the source. Throws DamagedData for a slide that cannot be
    // read as a whole.
    SlidePartRewriter(SlidePackage& package, OpcPackage& source, std::string part, CPage& page);

    // Gives the links of the slide that are new to the part of this name.
    void flushMedia(const std::string& name) const { m_relations.flushMedia(name, m_slide); }

    const std::string& slide() const { return m_slide; }
    bool hasOtherSlide() const { return m_slide != m_original; }
    // The ids of the links to what was deleted.
    std::set<std::string> unusedLinks() const;
    // Other parts of the slide's own that have changed: its notes, the drawings of diagrams. By their name.
    std::map<std::string, std::string> otherParts;
    // It has notes now, and no page for them that can be read.
    bool needsNewNotes = false;

private:
    std::string rewriteShapes(const ppt::SlideAsRead& asRead);
    void rewriteSettings(const ppt::SlideAsRead& asRead);
    void rewriteNotesSlide(const CFrame* asRead);
    void scaleDiagram(const std::string& dataId, double scaleX, double scaleY);

    OpcPackage& m_source;
    std::string m_part;
    CPage& m_page;
    PartRelations m_relations;
    std::string m_original;
    std::string m_slide;
};

}  // namespace kx::pptx
