// Merges the user's changes of a slide and its notes into their original XML.
#pragma once

#include <optional>
#include <set>
#include <string>

#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/writer/pptx/slide_package.h"
#include "engine/ppt/save/slide_frames.h"

namespace kx::pptx {

class SlidePartRewriter {
public:
    // `page` must be loaded, and must have been read from this part. Throws DamagedData for a slide that
    // cannot be read completely.
    SlidePartRewriter(SlidePackage& package, OpcPackage& source, std::string part, CPage& page);

    // Adds the new relationships of the slide to the part of this name.
    void flushMedia(const std::string& name) const { m_relations.flushMedia(name, m_slide); }

    const std::string& slide() const { return m_slide; }
    bool hasOtherSlide() const { return m_slide != m_original; }
    // The ids of the relationships to deleted content.
    std::set<std::string> unusedLinks() const;
    // Other changed parts that belong to the slide: its notes, the drawings of diagrams. By name.
    std::map<std::string, std::string> otherParts;
    // Whether the slide has notes now, but no readable notes part.
    bool needsNewNotes = false;

private:
    std::string rewriteShapes(const ppt::SlideAsRead& asRead);
    void rewriteControls(XmlSource before, XmlSource now);
    std::string readAgain(const std::string& shape);
    void rewriteSettings(const ppt::SlideAsRead& asRead);
    void rewriteNotesSlide(const CFrame* asRead);

    OpcPackage& m_source;
    std::string m_part;
    CPage& m_page;
    PartRelations m_relations;
    std::string m_original;
    std::string m_slide;
};

}  // namespace kx::pptx
