// Updates the package of a presentation that was read from one: copies its parts, except for edited and new
// slides, and the lists of slides.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "engine/ooxml/package/pptx_source.h"
#include "engine/ooxml/writer/pptx/slide_package.h"

namespace kx {
class CPage;
}

namespace kx::pptx {

class SlidePartRewriter;
class SlideStore;

class PptxPackageUpdater {
public:
    PptxPackageUpdater(CWpDocument& document, SlideStore& store, OpcWriter& output);

    // The kind of file is taken from the path.
    void writeParts(const std::string& path);

private:
    // Slides of the original file keep their ids and relationships, since sections and custom shows refer to
    // them.
    struct ListedSlide {
        uint32_t id = 0;
        std::string link;
    };

    void updateAppProperties();
    void updateCoreProperties();
    void listSlides();
    void writeSlide(CPage& page, int number);
    void writeRewrittenSlide(SlidePartRewriter& rewriter, const CPage& page, int number);
    void writeNewSlide(const CPage& page, const std::string& name);
    void writeNewNotesSlide(const CPage& page, const std::string& slide);
    std::string LayoutTargetOfPage(const CPage& page);
    void writePresentation(const std::string& path);
    std::string withSlideList(std::string root) const;

    SlideStore& m_store;
    SlidePackage m_package;
    std::vector<int> m_sourceSlides;  // for each page; 0 for none
    PptxSourcePackage m_source;
    std::string m_presentation;
    std::string m_notesMaster;
    std::string m_newNotesMasterList;
    std::vector<ListedSlide> m_list;
};

}  // namespace kx::pptx
