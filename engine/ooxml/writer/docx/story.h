// Writes a text as paragraphs and runs (ECMA-376 17.3) into its container: the body, a cell, a header, a note
// or a text box.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/writer/docx/numbering.h"
#include "engine/ooxml/writer/docx/story_origins.h"
#include "engine/xwp/export/paragraphs.h"

namespace kx {
class CHyperlink;
struct CParaAttr;
class XmlElementNode;
}  // namespace kx

namespace kx::word {
struct FileMark;
struct JoinedParagraph;
struct TrackedChange;
}  // namespace kx::word

namespace kx::docx_writer {

class PartWriter;
struct NamedStyle;
struct DocxWriter;
struct TableInFile;

class StoryWriter {
public:
    // `inFile` is the container in the part of the file that this one continues, if it is there.
    StoryWriter(PartWriter& part, XmlElementNode& container, XmlSource inFile = {});

    // The last element is always a paragraph, as required by the format.
    void writeText(std::span<const Paragraph> paragraphs);
    // The same for the sections of the body, one after the other. The last paragraph of each takes its
    // "w:sectPr": null for the last section. What is written leaves the container for the file.
    void startSections(std::span<const std::span<const Paragraph>> sections);
    // Where the file has the last of these paragraphs that it has. Nothing for a new text.
    std::optional<size_t> placeInFile(std::span<const Paragraph> text) const;
    void writeSection(std::span<const Paragraph> paragraphs, std::unique_ptr<XmlElementNode> properties);
    // For the mark of a bookmark or comment that stays between two rows or cells: the text behind it does not
    // write it again. Empty for a bookmark that is gone.
    std::string keepMark(XmlSource mark);

private:
    enum class Block : uint8_t { none, paragraph, table };

    // ---- What the file has already (kept_text.cpp)
    void findOrigins(std::span<const std::span<const Paragraph>> sections);
    size_t writeKept(std::span<const Paragraph> rest, std::unique_ptr<XmlElementNode>& section);
    bool isWholeInFile(std::span<const CTextChar> cells, XmlSource markup) const;
    // The markup of a block (source_text.h), each part of it in one element.
    struct KeptText {
        std::string before, own, sectionEnd;
    };
    std::optional<KeptText> keptMarkup(const docx::SourceBlock& block, std::span<const CTextChar> cells,
                                       std::unique_ptr<XmlElementNode>& section);
    // Whether the file has no paragraph at the end either, though the format requires it.
    bool endsAsInFile() const;
    void addKept(const docx::SourceBlock& block, std::span<const CTextChar> cells, KeptText text);
    bool isKeptUpTo(std::span<const CTextChar> cells, int32_t control) const;
    // Whether what begins in front of these cells of the current paragraph has an end mark behind it.
    bool hasMarkEnd(std::span<const CTextChar> rest, int32_t id) const;
    bool needsOtherNoteIds(XmlSource markup) const;
    bool hasWholeFields(std::span<const CTextChar> cells, std::string_view markup) const;
    std::string withWholeComments(std::string text);
    std::string withOwnNotes(std::string element);
    std::vector<int32_t> addHiddenNotes(const word::TrackedChange& change);
    bool leavesCommentOpen(XmlSource markup) const;
    void noteKept(std::span<const CTextChar> cells, XmlSource markup);
    struct KeptLead {
        size_t count = 0;  // of its cells in the text; 0 for none
        std::string markup;
    };
    void putLeadFirst();
    KeptLead findKeptLead(std::span<const CTextChar> text);
    void writeKeptLead(const KeptLead& lead, std::span<const CTextChar> text);
    size_t writeChangedLead(std::span<const CTextChar> text);
    void placeInFrame(XmlElementNode& properties) const;
    void writeOtherBookmarks(std::span<const CTextChar> cells);
    void writeKeptSectionEnd();
    std::optional<TableInFile> findTableInFile(const CFrame& table) const;
    bool countsAsInFile(const CLine& first);
    bool countsAsInFile(std::span<const CTextChar> text, const docx::SourceBlock& block);
    XmlSource findElement() const;
    bool hasListOfFile();
    std::optional<DocxNumberingList::Reference> findListOfFile();
    std::unique_ptr<XmlElementNode> keptFormat();
    std::string withNewFormat(XmlSource properties);
    std::string withWholeFormat(XmlSource properties, bool hasOtherList);
    void writeWholeFormat(XmlElementNode& properties, int32_t attrIndex, const CCharAttr& mark,
                          std::unique_ptr<XmlElementNode> numbering);
    void keepLinkAttributes(XmlElementNode& element) const;
    std::unique_ptr<XmlElementNode> keptRunProperties(int32_t attrIndex) const;

    // ---- Paragraphs
    void writeParagraph(const Paragraph& paragraph, bool isLast);
    bool startParagraph(const Paragraph& source);
    bool findList(std::span<const CTextChar> label);
    void writeOpening(std::span<const CTextChar> text, bool isItem);
    void writeContent(std::span<const CTextChar> text);
    bool writePageBreak();
    bool goesOnBehindBreak() const;
    void endParagraphAndSection(std::span<const CTextChar> text);
    void hangBehindTable(CFrame& frame);
    XmlElementNode& paragraph();
    void endParagraph();
    void writeMarkLook(XmlElementNode& properties, const CCharAttr& mark) const;
    std::unique_ptr<XmlElementNode> spacingOf(CParaAttr attr) const;
    std::unique_ptr<XmlElementNode> takeNumbering();
    XmlElementNode& addThinParagraph();
    XmlElementNode& writeEmptyParagraph();
    void writeTable(CFrame& table);

    // ---- Runs
    XmlElementNode& runParent();
    XmlElementNode& newRun(int32_t attrIndex);
    void addRunProperties(XmlElementNode& run, int32_t attrIndex);
    // Without the effects that kept elements define.
    void writeLook(XmlElementNode& properties, int32_t attrIndex, uint16_t toldEffects);
    void writeChar(const CTextChar& cell);
    void appendText(int32_t attrIndex, char16_t code);
    void endText();
    void moveTextTo(XmlElementNode& run);
    void writePageNumber(const CTextChar& cell);
    void writeFrame(CFrame& frame);
    void writeBesideBox(CFrame& frame);
    void writeNoteMark(const CTextChar& cell);
    bool takeNoteSign();
    void writeBookmark(const CTextChar& cell);
    void endBookmarks();
    // Each part of a file may count its bookmarks from the start.
    std::pair<std::string, int32_t> bookmarkKey(int32_t id) const;
    void writeFieldMark(const CTextChar& cell);
    void startLink(const CHyperlink& link);
    void endLink(const CHyperlink& link);
    void endComment(int32_t id);
    void referToComment(int32_t id);
    std::set<int32_t> openCommentsOfText() const;

    // ---- Marks of the original file around text (kept_markup.cpp)
    void writeFileMark(const CTextChar& cell);
    std::string markupInPart(int32_t id, const word::FileMark& mark);
    void writeMarkup(int32_t id, const word::FileMark& mark);
    void openWrapper(int32_t id, const word::FileMark& mark);
    void closeWrapper(int32_t id);
    void closeElements();
    // ---- The same around whole paragraphs (kept_blocks.cpp), for the text of the current one
    bool hasBlockMarks(std::span<const CTextChar> text) const;
    void startBlocks(std::span<const CTextChar> text);
    void endBlocks(std::span<const CTextChar> text);
    void openBlock(std::span<const CTextChar> text, const CTextChar& cell);
    bool writeUnshown(int32_t id, const word::FileMark& mark);
    void startBlocksAround(const CFrame& table);
    bool isInMarkup(int32_t id) const;
    void openControl(int32_t id, const word::FileMark& mark, bool isKept,
                     std::span<const CTextChar> text = {});
    void closeBlock(int32_t id);
    void closeBlocks() { m_blocks.clear(); }
    // The element to which paragraphs are added.
    XmlElementNode& container() { return m_blocks.empty() ? m_container : *m_blocks.back().content; }

    XmlElementNode& wrapped(XmlElementNode& outer);
    // The elements of `m_look` that still apply to text with this attribute.
    std::vector<std::unique_ptr<XmlElementNode>> keptLook(int32_t attrIndex) const;
    const char* textElement() const;
    XmlElementNode& newFieldRun();
    XmlElementNode& addFieldCharacter(std::string_view type);
    void takeLook(std::span<const CTextChar> text);
    void markParagraphEnd(int32_t id, const word::FileMark& mark);
    bool isFieldAlive(int32_t id, const word::FileMark& mark, std::span<const CTextChar> rest) const;
    void startFileField(int32_t id, const word::FileMark& mark);
    bool writeCode(const word::FileMark& field);
    void beginField(const std::string& character);
    void writeInstruction(const word::FileMark& field);
    void endFileField(int32_t id);
    bool startFieldOfBox();

    PartWriter& m_part;
    DocxWriter& m_save;
    XmlElementNode& m_container;
    const XmlSource m_inFile;
    const std::set<int32_t> m_commentsAround;  // that began before this text
    bool m_endsComments = true;                // as they cannot go on behind it
    StoryOrigins m_origins;
    const docx::SourceBlock* m_lastKept = nullptr;  // null when something else came last
    bool m_isKeeping = false;                       // what is being written is as in the file
    const docx::SourceBlock* m_markupHas =
        nullptr;  // the elements around and between blocks that lie in this
    Block m_lastBlock = Block::none;
    const CFrame* m_lastTable = nullptr;        // if it was one, and written from the model
    std::set<int32_t> m_unshown;                // what is not shown and has been written
    std::unique_ptr<XmlElementNode> m_section;  // for the current paragraph

    // ---- The current paragraph of the model. A table in it divides it into several in the file.
    const CLine* m_line = nullptr;
    Origin m_origin;
    XmlSource m_element;               // that it has been in the file; none for text beside a table
    const CLine* m_counted = nullptr;  // the last one of a list, and whether its number is that of the file
    bool m_countsAsInFile = true;
    const NamedStyle* m_style = nullptr;  // null when its attributes are its style
    // For a paragraph, or one that has joined it, whose end is deleted.
    const word::JoinedParagraph* m_joined = nullptr;
    std::vector<CTextChar> m_chars;
    std::span<const CTextChar> m_rest;       // those after the current one
    std::span<const Paragraph> m_following;  // the next paragraphs of the same text or section
    std::span<const std::span<const Paragraph>> m_laterSections;
    CTextChar m_mark;
    std::optional<DocxNumberingList::Reference> m_list;
    bool m_continuesItem = false;           // behind a table in it, where the label is not repeated
    XmlElementNode* m_paragraph = nullptr;  // null until it has content

    // ---- Text that has not been written to a run yet
    std::u16string m_text;
    int32_t m_textAttr = 0;

    // ---- Fields, which may extend over several paragraphs
    std::vector<const CHyperlink*> m_links;  // one in another takes its place
    XmlElementNode* m_linkElement = nullptr;
    struct Wrapper {
        int32_t id;
        std::string markup;
        XmlElementNode* content = nullptr;            // null until it has content
        const word::TrackedChange* change = nullptr;  // null for other elements
    };
    std::vector<Wrapper> m_wrappers;  // from the outermost on, all within the link
    std::string m_look;               // what the model does not know of the look of the text that comes
    int32_t m_lookMark = 0;           // that tells it; 0 for none
    std::unique_ptr<XmlElementNode> m_formerFormat;  // of the paragraph that is being written
    std::vector<CFrame*> m_framed;                   // before the current paragraph, and anchored in it
    std::string m_framePr;                           // of all paragraphs, when the text is that of a frame
    std::map<int32_t, std::optional<int32_t>> m_fileFields;  // with the looks of their texts
    std::optional<int32_t> m_fieldLook;  // of the text of the field whose code is being written
    int32_t m_object = 0;                // the mark of an embedded object whose picture follows; 0 for none
    std::vector<Wrapper> m_blocks;       // the outermost first
};

}  // namespace kx::docx_writer
