// Reads the sections of a document one after the other: the format of their pages, and their headers and
// footers.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <tuple>

#include "engine/office/doc/reader/doc_file.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/section_break.h"

namespace kx::doc {

class DocToXwpConverter;

class DocSections {
public:
    explicit DocSections(DocToXwpConverter& converter);

    // Continues with the next section, and returns the record for its first line. May yield.
    std::shared_ptr<CSectionBreak> startNext();

    const Sep& current() const { return m_currentSection->sep; }
    // Where the section ends. The last one ends after all text.
    Cp end() const { return m_currentSection->end; }
    // The page format of the section. Its margins include the gutter, and are limited to leave room for text.
    const CSectionBreak& page() const { return m_page; }

private:
    void recordHeaderStories(size_t section);
    std::shared_ptr<CFrame> buildHeaderFooterFrame(HeaderStory story, FrameType type);

    DocToXwpConverter& m_converter;
    Plex m_headerTexts;
    size_t m_started = 0;
    const SectionEntry* m_currentSection;
    CSectionBreak m_page;
    std::array<CpRange, kHeaderStoryCount>
        m_stories;  // if a section has an empty one, that of the section before is used
    // Sections share equal frames: by text, left and right of the text area.
    std::map<std::tuple<CpRange, int32_t, int32_t>, std::shared_ptr<CFrame>> m_frames;
    std::map<CpRange, int32_t> m_links;  // of the frames with one text
};

}  // namespace kx::doc
