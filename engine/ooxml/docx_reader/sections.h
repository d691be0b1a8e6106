// Reads the sections of a document one after the other: the format of their pages, their headers and footers,
// and the master pages with page borders and the background.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <tuple>

#include "engine/ooxml/docx_reader/parts/section_props.h"
#include "engine/xwp/frame/frame.h"

namespace kx::docx {

class DocxModel;

// The model's record, without header and footer.
CSectionBreak ConvertSection(const DocxSectionProps& props, bool hasGutterAtTop);

class DocxSections {
public:
    explicit DocxSections(DocxModel& model) : m_model(model) {}

    // Continues with the next section, and returns the record for its first line. After the last one, its
    // format is kept; a document without sections has A4 pages. May yield.
    std::shared_ptr<CSectionBreak> startNext();

    const DocxSectionProps& current() const { return m_current; }
    // Its margins include the gutter, and are limited to leave room for text.
    const CSectionBreak& page() const { return m_page; }
    VxRect textArea() const;
    int32_t columnWidth() const;

private:
    HeaderFooterSet buildHeaderFooterFrames(const DocxHeaderFooterRefs& refs, FrameType type);
    std::shared_ptr<CFrame> headerOrFooter(const std::string& id, FrameType type);

    DocxModel& m_model;
    DocxSectionProps m_current;
    CSectionBreak m_page;
    // Sections share equal frames: by relationship, left and right of the text area.
    std::map<std::tuple<std::string, int32_t, int32_t>, std::shared_ptr<CFrame>> m_frames;
    std::map<std::string, int32_t> m_links;  // of the frames with one text
};

}  // namespace kx::docx
