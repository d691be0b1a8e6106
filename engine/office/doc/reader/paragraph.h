// The characters of one paragraph, run by run: text, the special characters that stand for pictures, fields
// and symbols, and the marks that the table stream places among them. Hidden text is left out; tracked
// changes are shown in red.
#pragma once

#include "engine/office/doc/reader/story.h"
#include "engine/office/doc/reader/text_marks.h"
#include "engine/office/word/file_marks.h"
#include "engine/office/word/paragraph_text.h"

namespace kx::doc {

class ParagraphConverter {
public:
    // Reads up to the paragraph's mark. Links and comments end there at the latest. May yield.
    ParagraphConverter(DocToXwpConverter& converter, const StoryContext& context, FieldStack& fields,
                       const ParagraphRun& run);

    const CTextCharArray& cells() const { return m_text.cells(); }
    // Its text then runs on in the next paragraph.
    bool isMarkHidden() const;
    // Ends it with the page or column break that its mark is.
    void appendBreak();
    // It gets no label.
    void leaveList() { m_isListed = false; }

    // With the label of its list, then `lead`, before its own text.
    CLine& appendTo(CLineList& lines, const CTextCharArray& lead);
    int64_t estimatedHeight() const { return m_text.estimatedHeight(); }

private:
    void convertRun(Cp end, const Chp& chp);
    // The marks for the tracked changes that a run is part of, the outermost first.
    std::vector<int32_t> beginChanges(const Chp& chp);
    void markEnd();
    void endChanges(const std::vector<int32_t>& marks, int32_t firstCell, const Chp& chp);
    void notePlainLooks(const std::vector<int32_t>& marks, int32_t firstCell, const Chp& chp);
    // True when a mark stands for the character at the place.
    bool takeMarks(const CCharAttr& look);
    void mapCharacter(char16_t code, const Chp& chp, const CCharAttr& look);
    void handleSpecialChar(char16_t code, const Chp& chp, const CCharAttr& look);
    void separateField(const Chp& chp);
    void endField(const Chp& chp, const CCharAttr& look);
    void openLink();
    // Of the text that comes next.
    void markPlace();
    void appendText(std::u16string_view text, const CCharAttr& look);
    // That is not in the text, or under another sign.
    void appendShown(std::u16string_view text, CCharAttr look);
    void appendNoBreakHyphen(const CCharAttr& look);
    void appendFrame(std::unique_ptr<CFrame> frame, const CCharAttr& look);
    void readFormField(uint32_t fcData, const CCharAttr& look);
    void openComment(const TextMarks::Mark& mark);
    void closeField(CField*& field);

    DocToXwpConverter& m_converter;
    const StoryContext& m_context;
    FieldStack& m_fields;
    const ParagraphRun& m_run;
    word::Backdrop m_backdrop;
    word::ParagraphText m_text;
    Cp m_cp;
    Chp m_mark;
    bool m_isMarkHidden = false;
    bool m_isListed = true;
    CField* m_link = nullptr;
    CField* m_comment = nullptr;
    size_t m_commentIndex = 0;
};

}  // namespace kx::doc
