// One w:p: its properties, and the characters that its runs (run.h) give it, with the marks of links,
// comments and bookmarks among them. Inserted text is read like any other; deleted text, and the place that
// text was moved from, are not. A save has tracked changes, formulas and content controls again by the marks
// around what they show (office/word/file_marks.h).
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/office/word/paragraph_text.h"
#include "engine/ooxml/docx_reader/fields.h"
#include "engine/ooxml/docx_reader/parts/para_props.h"
#include "engine/ooxml/docx_reader/run.h"
#include "engine/ooxml/docx_reader/story.h"

namespace kx {
class CHyperlink;
}

namespace kx::docx {

class DocxStyle;

class DocxParagraph : public ElementHandler {
public:
    DocxParagraph(DocxModel& model, const StoryContext& context);

    // With all that it inherits.
    const DocxParaProps& props() { return inherited().paragraph; }

    bool endsSection() const { return m_own.hasSectPr; }
    bool isMarkDeleted() const;

    // ---- For its runs
    DocxModel& model() const { return m_model; }
    const StoryContext& context() const { return m_context; }
    // How text with these properties looks here, within the link or comment that is open.
    CCharAttr lookOf(const DocxRunProps& own);
    void appendText(std::u16string_view text, const CCharAttr& look);
    void appendBreak(TextSubKind kind, const CCharAttr& look);
    void append(const CTextChar& cell) { m_text.append(cell); }
    // A save has an element of a run again, as long as its text is still the same. The caller appends that in
    // between, and gives the element's markup at its end.
    int32_t beginSign();
    void endSign(int32_t mark, std::string markup);
    void appendFrame(std::unique_ptr<CFrame> frame, const CCharAttr& look);
    // A save has again what the model does not know of the run's look, up to its end.
    void beginLook(const DocxRunProps& run);
    // A save has the frame again as the file has it, when it is all that came since the cell at `start`.
    void keepDrawing(int32_t start, std::string markup, const std::string& part);
    OpenFields& fields() { return m_fields; }
    // `character` is the markup of its first character.
    void beginField(const FormField& form, std::string character, const CCharAttr& look);
    void separateField();
    void endField();
    // Also for a comment that has no range. One that is open ends here.
    void openComment(const ElementEvent& event);
    void closeComment();

    // ---- When its element has ended
    // Links and comments end with their paragraph at the latest.
    void closeFields();
    // For a paragraph whose end is a tracked change. It may have joined the next one.
    void markEnd(bool isJoined);
    const CTextCharArray& cells() const { return m_text.cells(); }
    // With the label of its list, then `lead`, before its own text. Answers the first line: a page or column
    // break divides it into several of the model's paragraphs.
    CLine& appendTo(CLineList& lines, const CTextCharArray& lead);
    int64_t estimatedHeight() const { return m_text.estimatedHeight(); }

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    struct Inherited {
        const DocxStyle* style = nullptr;
        DocxParaProps paragraph;
        DocxRunProps run;
    };

    const Inherited& inherited();
    DocxRunProps runPropsOf(const DocxRunProps& own);

    void openLink(const ElementEvent& event);
    void closeField(CHyperlink*& field);
    void insertPageNumberField(const PageField& field);
    int32_t openFileMark(word::FileMark mark);
    void closeFileMark(int32_t id);
    void startMarked(ElementEvent& event, std::optional<word::FileMark> mark);
    void startMarkup(ElementEvent& event);
    void endMarked(ElementEvent& event);
    void endLook() { closeFileMark(std::exchange(m_look, 0)); }
    bool addLabel(CLine& line);
    word::ParagraphFormat formatOf(bool isListItem);

    DocxModel& m_model;
    const StoryContext& m_context;
    DocxParaProps m_own;
    std::optional<Inherited> m_inherited;
    std::optional<DocxRunHandler> m_run;

    word::ParagraphText m_text;
    OpenFields m_fields;
    CHyperlink* m_link = nullptr;
    CHyperlink* m_comment = nullptr;
    bool m_inContentsLink = false;    // to a heading, from a table of contents
    std::string m_controlProperties;  // of the content control that begins
    int32_t m_look = 0;               // the mark of the run's look; 0 for none
    CCharAttr m_lastLook;
};

}  // namespace kx::docx
