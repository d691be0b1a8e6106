// Reads a text of paragraphs and tables: the body, a table cell, a header or footer, a note, a text box. A
// story is the handler of the element that contains them, and collects their lines.
//
// Elements that only wrap blocks, such as content controls, are transparent. So are tables nested more deeply
// than kDeepest: their text is kept as paragraphs.
#pragma once

#include <memory>
#include <vector>

#include "engine/common/xml/element_handler.h"
#include "engine/office/word/story_lines.h"
#include "engine/ooxml/docx_reader/attributes.h"
#include "engine/ooxml/docx_reader/comment_ranges.h"
#include "engine/ooxml/docx_reader/fields.h"
#include "engine/ooxml/docx_reader/parts/para_props.h"
#include "engine/ooxml/docx_reader/source_text.h"

namespace kx::docx {

class DocxFormats;
class DocxModel;
class DocxNotes;
class DocxParagraph;
class DocxTable;

// The surroundings of a story.
struct StoryContext {
    static constexpr int kDeepest = word::StoryLines::kDeepest;

    int32_t width = 0;  // twips
    int depth = 0;      // of the stories around it
    bool isBody = false;
    bool isCell = false;
    bool inHeaderFooter = false;
    bool allowsNotes = false;          // whether it may have references to notes
    const DocxNotes* notes = nullptr;  // set for the text of a note
    Backdrop backdrop = Backdrop::light;
    const DocxFormats* tableFormats = nullptr;  // the formats of the table style for this cell
    std::vector<ContinuedField>* openFields = nullptr;
    CommentRanges* comments = nullptr;  // of the text that it belongs to; null for a new text

    StoryContext ofCell(int32_t cellWidth) const;
    StoryContext ofTextBox(int32_t boxWidth) const;
};

class Story : public ElementHandler, public word::StoryLines {
public:
    Story(DocxModel& model, const StoryContext& context);
    ~Story() override;

    // Adds marks to the start of its next paragraph.
    void carryMarks(const CTextCharArray& marks);

    // For the body: the next line begins the document's next section.
    void startNextSection();
    // Also with a paragraph behind a last table. A table that damage has cut short keeps what was read of it.
    std::unique_ptr<CLineList> finishBody();

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    void noteStart(std::string_view name, const ElementEvent& event);
    void endBlock(const CLine* before, DocxParagraph* paragraph, const ElementEvent& event);
    void breakBlock();
    void leaveMarks(size_t end);
    void openControl(size_t start);
    void endControlContent(size_t end);
    void closeControl();
    void carryBlock(std::string markup, size_t place = 0);
    void handMarksTo(DocxTable& table);
    void endControl(const CTextChar& mark);
    void notePrompt(int32_t mark);
    void appendMarks(const CTextCharArray& marks);
    void finishParagraph(DocxParagraph& paragraph, const ElementEvent& event);
    void joinWithNext(DocxParagraph& paragraph, const std::string& part);
    void finishTable(DocxTable& table);
    void endOpenTable();
    void finishChunk(const ElementEvent& event);
    void appendParagraph(DocxParagraph& paragraph);
    void appendEmptyParagraph() override;
    void noteLead(const CTextCharArray& lead) override;
    void noteTable(const word::TableSource& table, const CFrame& frame) override;
    word::Room room() const override;

    DocxModel& m_model;
    StoryContext m_context;

    std::vector<ContinuedField> m_openFields;
    CommentRanges m_comments;
    std::unique_ptr<DocxParagraph> m_paragraph;
    OpenFieldCode m_openCode;  // that goes on behind the last paragraph
    std::unique_ptr<DocxTable> m_table;
    std::string m_controlProperties;  // of the content control that begins
    struct Chunk {
        std::string id;    // of the relationship
        size_t start = 0;  // in the part
    };
    Chunk m_chunk;  // that is being read
    // The last paragraph, when its text is carried to the next one.
    struct Joining {
        DocxParaProps props;
        int32_t endMark;
    };
    std::optional<Joining> m_joining;
    // Forms of the same paragraphs, of which one is shown.
    struct Alternatives {
        size_t start;       // in the part
        size_t firstBlock;  // of what is shown
    };
    std::vector<Alternatives> m_alternatives;  // that are being read, the outermost first
    size_t m_paragraphStart = 0;               // in the part
    int32_t m_listOfLabel = 0;                 // the w:numId of the label that is carried; 0 for none

    // Where the element of the next lines begins in the part (source_text.h).
    std::optional<size_t> m_blockStart;
    bool m_holdsText = false;                 // the block has paragraphs that joined the next one
    bool m_isBlockBroken = false;             // such a paragraph is outside of the element that has the rest
    bool m_followsBlock = false;              // with nothing but ends of elements between
    int32_t m_framesBefore = 0;               // that the last paragraph or table took along
    std::vector<SourceRange> m_marksOutside;  // of the element that has the block
    size_t m_blockCount = 0;
    // An element around paragraphs, and what was before it.
    struct Control {
        size_t start;
        std::optional<size_t> blockStart;
        bool holdsText, isBlockBroken;
        size_t marksOutside, blockCount;
    };
    std::vector<Control> m_controls;
};

}  // namespace kx::docx
