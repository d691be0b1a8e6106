// Reads a text of paragraphs and tables: the body, a table cell, a header or footer, a note, a text box.
#pragma once

#include "engine/office/doc/reader/fields.h"
#include "engine/office/word/file_marks.h"
#include "engine/office/word/story_lines.h"

namespace kx::word {
class NoteTexts;
}

namespace kx::doc {

class DocToXwpConverter;
class ParagraphConverter;

// The surroundings of a story.
struct StoryContext {
    int32_t width = 0;       // twips
    int depth = 0;           // of the stories around it
    int32_t tableDepth = 0;  // of the tables around it, within its part of the text
    bool isBody = false;
    bool inMainText = false;  // the body, or a cell of it
    bool inHeaderFooter = false;
    const word::NoteTexts* notes = nullptr;  // set for the text of a note
    word::Backdrop backdrop = word::Backdrop::light;

    bool isCell() const { return tableDepth > 0; }
};

class Story : public word::StoryLines {
public:
    Story(DocToXwpConverter& converter, const StoryContext& context);

    // Reads the first paragraph or table of a range, and removes it from the range. May yield.
    void readBlock(CpRange& range);
    void convertStoryRange(CpRange range);

    // For the body: the next line begins the document's next section.
    void startNextSection();

private:
    void convertParagraph(const ParagraphRun& run, bool isLast);
    void continueListItem(ParagraphConverter& paragraph, bool isBreak);
    void carryOwnMarks(ParagraphConverter& paragraph);
    void joinWithNext(ParagraphConverter& paragraph, const Pap& pap);
    void appendParagraph(ParagraphConverter& paragraph);
    void appendEmptyParagraph() override;
    void noteLead(const CTextCharArray&) override { m_joining.reset(); }
    void noteParagraphFrame(const CFrame& frame) override;
    word::Room room() const override;

    DocToXwpConverter& m_converter;
    StoryContext m_context;
    FieldStack m_fields;
    // The last paragraph, while its text is to be joined with the next one.
    struct Joining {
        Pap pap;
        word::FileMark* end;
        bool hasText;  // or one before it that has joined it
    };
    std::optional<Joining> m_joining;
    bool m_continuesItem = false;  // the paragraph continues a list item after a page break, without a label
    Cp m_looseEnd = 0;             // of text that is in no cell of the table that it claims to be in
};

}  // namespace kx::doc
