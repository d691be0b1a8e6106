// Converts the characters of one paragraph, run by run: text, the special characters for pictures, fields and
// symbols, and the marks whose positions are in the table stream. Hidden text is left out; tracked changes
// are marked.
#pragma once

#include "engine/office/doc/reader/story.h"
#include "engine/office/doc/reader/text_marks.h"
#include "engine/office/word/file_marks.h"
#include "engine/office/word/paragraph_text.h"

namespace kx::doc {

class ParagraphConverter {
public:
    // Reads up to the paragraph mark. An open link is closed there. `mayJoin`: a paragraph follows whose text
    // is joined with this one if the mark is hidden. May yield.
    ParagraphConverter(DocToXwpConverter& converter, const StoryContext& context, FieldStack& fields,
                       const ParagraphRun& run, bool mayJoin = false);

    const CTextCharArray& cells() const { return m_text.cells(); }
    // If so, its text is joined with the next paragraph.
    bool isMarkHidden() const;
    // Null for a paragraph mark within the instruction of a field.
    word::FileMark* markOfHiddenEnd() const;
    bool showsAny() const { return m_text.showsAny(); }
    // Ends the paragraph with a page or column break, if its mark is one.
    void appendBreak();
    // Suppresses the list label.
    void leaveList() { m_isListed = false; }

    // A line with its label, when that stays in front of the next paragraph: the mark is hidden, and the text
    // is not. Else null.
    std::unique_ptr<CLine> makeLabel();
    // Adds the paragraph to the lines: the list label, then `lead`, then its own text. `label` has another
    // label; null for its own.
    CLine& appendTo(CLineList& lines, const CTextCharArray& lead, std::unique_ptr<CLine> label = nullptr);
    int64_t estimatedHeight() const { return m_text.estimatedHeight(); }

private:
    void convertRun(Cp end, const Chp& chp);
    // Returns the marks for the tracked changes of a run, the outermost first.
    std::vector<int32_t> beginChanges(const Chp& chp);
    // Deleted text that is not shown, as a save writes it.
    CTextCharArray hiddenCells(std::u16string_view text, CCharAttr look) const;
    void markEnd(bool mayJoin);
    void noteHiddenItem(word::JoinedParagraph& joined) const;
    word::ParagraphFormat formatOf() const;
    void endChanges(const std::vector<int32_t>& marks);
    // Adds the marks at the present position. Returns true when one replaces the character there. `dropped`
    // is the deletion around it, if that is not shown.
    bool takeMarks(const CCharAttr& look, word::TrackedChange* dropped = nullptr);
    void mapCharacter(char16_t code, const Chp& chp, const CCharAttr& look);
    std::unique_ptr<CFrame> createPicture(const Chp& chp);
    void handleSpecialChar(char16_t code, const Chp& chp, const CCharAttr& look);
    void separateField(const Chp& chp);
    void endField(const Chp& chp, const CCharAttr& look);
    void appendPageNumber(const FieldStack::Open& field, std::optional<NumberFormat> format,
                          const CCharAttr& lookOfEnd);
    void openLink();
    // Marks where the file has the text that is appended next.
    void markPlace(Cp cp);
    void appendText(std::u16string_view text, const CCharAttr& look);
    // Appends generated text, or text that the file stores under another character. It gets no place mark.
    void appendShown(std::u16string_view text, CCharAttr look);
    void appendNoBreakHyphen(const CCharAttr& look);
    void appendFrame(std::unique_ptr<CFrame> frame, const CCharAttr& look);
    void readFormField(uint32_t fcData, const CCharAttr& look);
    void closeLink();

    DocToXwpConverter& m_converter;
    const StoryContext& m_context;
    FieldStack& m_fields;
    const ParagraphRun& m_run;
    word::Backdrop m_backdrop;
    word::ParagraphText m_text;
    Cp m_cp;
    Chp m_mark;
    bool m_isMarkHidden = false;
    bool m_isMarkDeleted = false;  // and not shown
    bool m_isEndDeleted = false;   // and shown, in front of text that it could join
    int32_t m_hiddenEnd = 0;  // the id of its word::FileMark
    bool m_isListed = true;
    CField* m_link = nullptr;
};

}  // namespace kx::doc
