// Reads a note into a document: the side parts and master pages at once, the pages a few at a time.
//
// A page is a tv:page and everything that follows it in the body up to the next one. Each is read as a tree,
// and then converted to lines and frames (story.h). A step ends only between two paragraphs.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <unordered_set>

#include "engine/note/format/element.h"
#include "engine/note/format/note_styles.h"
#include "engine/note/reader/page_art.h"
#include "engine/note/reader/side_stories.h"
#include "engine/note/reader/story.h"
#include "engine/ooxml/frames/frame_maker.h"
#include "engine/ooxml/vml/shape.h"

namespace kx {
class CFrameList;
class CPageList;
}  // namespace kx

namespace kx::note {

class TvkDocumentReader : private ElementHandler {
public:
    // Throws DamagedData when there is no main part.
    TvkDocumentReader(CWpDocument& target, OpcPackage& source);
    ~TvkDocumentReader() override;

    // Returns true at the end. Throws DamagedData there if any part is damaged; everything before the damage
    // has then been read.
    bool step(int32_t pageLimit);

    // A part other than the main one. Records if it is damaged.
    PartTree readPart(const std::string& name);

    // ---- For code that creates frames

    // Objects keep their ids when a note is saved and opened again, since the app refers to them. A frame
    // whose old id is taken keeps its new one.
    void restoreId(CFrame& frame, std::optional<int32_t> id);
    // Inserts the frame above all frames with a lower or equal rank.
    CFrame& addFrame(CFrameList& list, std::unique_ptr<CFrame> frame);

    CWpDocument& document;
    OpcPackage& package;
    const FrameMaker frames;
    StyleTables styles;
    SideStories sideStories;
    vml::ShapeTypes shapeTypes;

private:
    void parseSideParts();
    void readMasterPages();

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;
    void finishGatheredPage();
    void finish();

    void readPage(std::span<const Element> elements, const std::string& part, bool isMaster);
    CPage& beginPage(CPageList& pages);
    void readPageFiles(Element element, const std::string& part, CPage& page);

    const std::string m_mainPart;
    std::unique_ptr<SaxReaderContext> m_parse;
    int32_t m_pageLimit = 0;
    std::unique_ptr<XmlElementNode> m_gathered;  // the elements of the page that is being parsed
    std::optional<TreeBuilder> m_builder;
    Story m_body;
    std::optional<PartTree> m_backgroundPart;
    NoteBackground m_background;
    bool m_hasPageArt = false;
    bool m_isDamaged = false;
    std::unordered_set<const CPageList*> m_begun;  // the lists whose first page has been read

    int32_t m_lowestOldId = 0;
    int32_t m_endOfOldIds = 0;
    std::unordered_set<int32_t> m_restoredIds;
    std::map<const CFrameList*, std::multimap<int32_t, int32_t>> m_idsByRank;
};

}  // namespace kx::note
