// A text of paragraphs and tables: the body, a table cell, a header or footer, a note, a text box. A story is
// the handler of the element that holds them, and collects their lines.
//
// What only wraps blocks, such as a content control, is looked through. So are tables that lie deeper than
// kDeepest stories: their text is kept as paragraphs.
#pragma once

#include <memory>
#include <optional>

#include "engine/common/element_handler.h"
#include "engine/ooxml/docx_reader/attributes.h"
#include "engine/ooxml/docx_reader/parts/frame_props.h"
#include "engine/xwp/model/line.h"

namespace kx::docx {

class DocxFormats;
class DocxModel;
class DocxNotes;
class DocxParagraph;
class DocxTable;

// Where a story stands.
struct StoryContext {
    static constexpr int kDeepest = 24;

    int32_t width = 0;  // twips
    int depth = 0;      // of the stories around it
    bool isBody = false;
    bool isCell = false;
    bool inHeaderFooter = false;
    bool allowsNotes = false;          // it may refer to some
    const DocxNotes* notes = nullptr;  // whose text it is
    Backdrop backdrop = Backdrop::light;
    const DocxFormats* tableFormats = nullptr;  // what its table's style gives the cell

    StoryContext ofCell(int32_t cellWidth) const;
    StoryContext ofTextBox(int32_t boxWidth) const;
};

class Story : public ElementHandler {
public:
    Story(DocxModel& model, const StoryContext& context);
    ~Story() override;

    // The lines so far, which the caller may take.
    CLineList& lines() { return *m_lines; }
    // Hands the lines over. A story that had none gets an empty paragraph.
    std::unique_ptr<CLineList> finish();
    // Of all that it has read, in twips: a guess from the number of characters.
    int64_t estimatedHeight() const { return m_height; }
    // Whether it has read more than empty paragraphs.
    bool hasContent() const { return m_hasContent; }

    // Of the body: the next line begins the document's next section.
    void startNextSection();

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    void finishParagraph(DocxParagraph& paragraph);
    void appendParagraph(DocxParagraph& paragraph);
    void appendEmptyParagraph();
    void appendFramed(DocxParagraph& paragraph);
    void closeParagraphFrame();
    void finishTable(DocxTable& table);
    void noteAppended(CLine& first);

    DocxModel& m_model;
    StoryContext m_context;
    std::unique_ptr<CLineList> m_lines = std::make_unique<CLineList>();
    std::unique_ptr<DocxParagraph> m_paragraph;
    std::unique_ptr<DocxTable> m_table;
    // What waits for the next paragraph: marks from between the blocks, the anchors of frames and floating
    // tables, and the text before a deleted paragraph mark.
    CTextCharArray m_carried;
    bool m_carriedNeedsLine = false;
    std::shared_ptr<CSectionBreak> m_section;  // waits for the next line

    // The framed paragraphs that came last.
    std::optional<DocxFrameProps> m_frameProps;
    std::unique_ptr<CLineList> m_frameLines;

    int64_t m_height = 0;
    bool m_hasLines = false;
    bool m_hasContent = false;
    bool m_endsWithAutomaticSpace = false;
};

}  // namespace kx::docx
