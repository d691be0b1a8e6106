// Builds one document: has the data shared by all its texts, and parses the body in steps.
//
// A step may yield, and the document may be shown or edited meanwhile. So new lines are added to the document
// only at the end of a step, all at once; their frames are not on a page until then.
#pragma once

#include <memory>

#include "engine/office/word/file_marks.h"
#include "engine/ooxml/docx_reader/attributes.h"
#include "engine/ooxml/docx_reader/links.h"
#include "engine/ooxml/docx_reader/list_labels.h"
#include "engine/ooxml/docx_reader/notes.h"
#include "engine/ooxml/docx_reader/parts/field_codes.h"
#include "engine/ooxml/docx_reader/reader.h"
#include "engine/ooxml/docx_reader/sections.h"
#include "engine/ooxml/docx_reader/source_text.h"
#include "engine/ooxml/docx_reader/story.h"
#include "engine/ooxml/frames/frame_maker.h"

namespace kx::docx {

class DocxModel : private ElementHandler {
public:
    // The reader has read its parts. Gives the document its fonts, styles and first page. May yield.
    DocxModel(CWpDocument& target, DocxReader& parts, word::FileMarks& marks, SourceText& text);
    ~DocxModel() override;

    // One step, like DocumentFilter::read. Throws DamagedData when it reaches damage in the main part.
    bool buildDocument(int32_t pageLimit);

    word::Room roomOf(const StoryContext& context) const {
        return {sections.page(), context.width, context.inHeaderFooter};
    }
    // Gives a floating frame its place in this text.
    void place(const StoryContext& context, word::FloatingAnchor anchor, CFrame& frame) const;

    // Of text that has none of its own, once the first section is known.
    Backdrop paper() const;

    CWpDocument& document;
    DocxReader& reader;
    word::FileMarks& fileMarks;
    SourceText& sourceText;
    const FrameMaker frames;
    DocxAttributes attributes;
    DocxListLabels lists;
    DocxBookmarkList bookmarks;
    DocxSections sections;
    DocxNotes footnotes;
    DocxNotes endnotes;
    DocxFieldCodes fieldCodes;
    vml::ShapeTypes shapeTypes;

private:
    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;
    void handOver(CLineList& body);

    std::unique_ptr<Story> m_body;
    std::unique_ptr<SaxReaderContext> m_parse;
    bool m_hasBody = false;
    int64_t m_heightWanted = 0;  // the height of the body at which the step ends
};

}  // namespace kx::docx
