// Reads one w:p: its properties, the characters of its runs (run.h), and the marks of links, comments and
// bookmarks. Inserted text is read like any other; deleted text, and the original position of moved text, are
// not. Tracked changes, formulas and content controls are saved again by means of marks around their text
// (office/word/file_marks.h).
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/office/word/paragraph_text.h"
#include "engine/ooxml/docx_reader/fields.h"
#include "engine/ooxml/docx_reader/parts/para_props.h"
#include "engine/ooxml/docx_reader/run.h"
#include "engine/ooxml/docx_reader/story.h"
#include "engine/ooxml/math/math_text.h"

namespace kx {
class CHyperlink;
}

namespace kx::docx {

class DocxStyle;

class DocxParagraph : public ElementHandler {
public:
    // An empty one with its own properties.
    DocxParagraph(DocxModel& model, const StoryContext& context, DocxParaProps own = {});

    // Including inherited properties.
    const DocxParaProps& props() { return inherited().paragraph; }

    bool endsSection() const { return m_own.hasSectPr; }
    bool isMarkDeleted() const;
    bool isMarkHidden();
    const DocxParaProps& ownProps() const { return m_own; }
    bool showsAny() const { return m_text.showsAny(); }
    // Whether it is only a part of what a link by field stands around.
    bool sharesLink() const { return m_sharesLink; }

    // ---- For its runs
    DocxModel& model() const { return m_model; }
    const StoryContext& context() const { return m_context; }
    // The attributes of text with these properties here, within the open link or comment.
    CCharAttr lookOf(const DocxRunProps& own);
    void appendText(std::u16string_view text, const CCharAttr& look);
    // A tab to an edge or the middle of the text area, whatever the stops of the paragraph are.
    void appendAlignedTab(TabKind place, int32_t leader, const CCharAttr& look);
    void appendBreak(TextSubKind kind, const CCharAttr& look);
    void append(const CTextChar& cell) { m_text.append(cell); }
    void append(const CTextCharArray& marks);
    // Marks the text of an element that is saved again if its text has not changed. The caller appends the
    // text between the two calls, and passes the element's markup to the second one, with the part that has
    // it if there may be links to others.
    int32_t beginSign();
    void endSign(int32_t mark, std::string markup, const std::string& part = {});
    void appendFrame(std::unique_ptr<CFrame> frame, const CCharAttr& look);
    // Marks the run's text so that its unsupported attributes are saved again.
    void beginLook(const DocxRunProps& run);
    // Records the original markup of a frame, if it is the only content since the cell at `start`.
    void keepDrawing(int32_t start, word::FileDrawing drawing);
    OpenFields& fields() { return m_fields; }
    // `character` is the markup of its first character.
    void beginField(const FormField& form, std::string character, const CCharAttr& look);
    void separateField();
    void endField();
    void endUnendedField();
    // For a child of the paragraph or of a run: whether it is in the code of a field that has more than text,
    // which is then saved again.
    bool isInFieldCode(const ElementEvent& element);

    // ---- After its element has ended
    // Closes an open link. Other fields go on in the next paragraph.
    void closeFields(const ElementEvent& paragraph);
    // The last code that has more than text. One from an earlier paragraph must be known before the first
    // element.
    const OpenFieldCode& openCode() const { return m_openCode; }
    void beginInCode(const OpenFieldCode& code) { m_openCode = code; }
    // As the format of text that has joined the next paragraph.
    word::JoinedParagraph joinedFormat();
    // A line with its label. Null when it has none, and when all its text is hidden.
    std::unique_ptr<CLine> makeLabel();
    // Marks an end that is hidden or has a tracked change; 0 for any other. `isJoined`: the text has joined
    // the next paragraph.
    int32_t markEnd(bool isJoined);
    const CTextCharArray& cells() const { return m_text.cells(); }
    // Adds the paragraph to the lines: the list label, then `lead`, then its own text. `label` has another
    // label; null for its own. Returns the first line; a page or column break divides it into several
    // paragraphs of the model.
    CLine& appendTo(CLineList& lines, const CTextCharArray& lead, std::unique_ptr<CLine> label = nullptr);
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

    void keepField();
    bool skipFieldCode(const std::string& part);
    void openLink(const ElementEvent& event);
    void openLink(const word::LinkTarget& target);
    void continueLink();
    void endFormerLink();
    void keepLinkDetails(std::initializer_list<std::pair<const char*, std::string>> attributes);
    void closeLink();
    void insertPageNumberField(const PageField& field);
    int32_t openFileMark(word::FileMark mark);
    void closeFileMark(int32_t id);
    void startMarked(ElementEvent& event, std::optional<word::FileMark> mark);
    void startMarkup(ElementEvent& event);
    void beginFormulas();
    bool needsLineForFormula() const;
    void beginFormula(ElementEvent& event);
    void appendFormula();
    // The text of the mark is all that follows this cell.
    void noteText(word::FileMark& mark, int32_t start);
    void noteDeletedText(word::TrackedChange& change, const std::string& markup);
    void beginDeletedComment(word::TrackedChange& change, int32_t id);
    void endMarked(ElementEvent& event);
    void endLook() { closeFileMark(std::exchange(m_look, 0)); }
    void addLabel(CLine& line);
    void setAlignedTabs(CParaAttr& attr) const;
    word::ParagraphFormat formatOf();
    CCharAttr lookOfEnd();
    int32_t sizeOfFirstChar();

    DocxModel& m_model;
    const StoryContext& m_context;
    DocxParaProps m_own;
    std::optional<Inherited> m_inherited;
    std::optional<DocxRunHandler> m_run;
    std::optional<MathText> m_formula;
    std::vector<DocxRunProps> m_formulaLooks;  // the first one is that of texts without any
    std::vector<TabStop> m_alignedTabs;
    std::optional<ParaAlign> m_formulaAlign;  // of formulas that stand alone
    std::optional<int32_t> m_formulasStart;   // while they are read

    word::ParagraphText m_text;
    OpenFields m_fields;
    OpenFieldCode m_openCode;
    CHyperlink* m_link = nullptr;
    bool m_inContentsLink = false;  // in a table of contents
    bool m_continuesLink = false;   // from an earlier paragraph
    bool m_sharesLink = false;
    std::string m_controlProperties;      // of the content control that is being read
    int32_t m_look = 0;                   // the mark of beginLook; 0 for none
    std::optional<CCharAttr> m_lastLook;  // of its text so far
};

}  // namespace kx::docx
