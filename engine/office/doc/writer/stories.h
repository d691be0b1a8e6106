// Walks the texts of the model, and writes them into the parts of the file's text.
//
// In the format, drawings can float only in the main text and in headers, and only the main text can refer to
// notes. What floats in front of a text box or footnote moves out of it and stays where it is on the page.
// The texts and pictures of other such objects are written inline into the story that they are anchored in.
#pragma once

#include <optional>
#include <span>

#include "engine/office/doc/writer/open_changes.h"
#include "engine/xwp/model/para_attr.h"

namespace kx {
class CHyperlink;
}

namespace kx::word {
struct JoinedParagraph;
struct TrackedChange;
}

namespace kx::doc {

// The tables around a text.
struct TablesAround {
    int32_t depth = 0;
    PropertyBuffer frame;    // of all paragraphs in a table that floats, or in a frame without a table
    bool beginPage = false;  // with the first paragraph of the text
};

// One text: the body, a cell, a header, a note, a text box.
class StoryWriter {
public:
    // What the mark of its last paragraph does.
    enum class Ending : uint8_t { paragraph, cell, section, page, column };

    StoryWriter(DocWriterState& state, TextPart part, TablesAround tables = {})
        : m_state(state),
          m_storyKind(part),
          m_text(state[part]),
          m_tables(std::move(tables)),
          m_startsPage(m_tables.beginPage),
          m_changes(state, m_text) {}

    // Writes at least one paragraph, and one after each table. May yield.
    void write(std::span<const Paragraph> paragraphs, Ending ending = Ending::paragraph);

private:
    // A paragraph of the model. Tables in it divide it into several in the file.
    struct CurrentParagraph {
        const CLine& line;
        CParaAttr attr;
        std::vector<CTextChar> cells;  // without its mark, and a label that is written as a list
        CTextChar mark;
        PropertyBuffer list;            // of the label, until one of its parts has it
        std::optional<Cp> behindTable;  // the last one that has been written
    };

    void writeParagraph(const Paragraph& source, std::optional<Ending> ending);
    CurrentParagraph startParagraph(const Paragraph& source) const;
    bool isBeforeTable() const;
    int32_t lookBeforeTable(const CLine& line, int32_t mark, std::span<const CTextChar> cells) const;
    std::span<const CTextChar> upToTable(std::span<const CTextChar> cells) const;
    void writeBlocks(const CLine& line, std::span<const CTextChar> text);
    void writeContent(CurrentParagraph& paragraph);
    bool canStartPage(const CParaAttr& ofBreak, bool isAlone) const;
    void endWithinStory(const CurrentParagraph& paragraph);
    void endWithBreak(const CurrentParagraph& paragraph);
    void endStory(const CurrentParagraph& paragraph, Ending ending);
    void endLastPart(const CurrentParagraph& paragraph, bool isEmpty, Ending ending);
    std::u16string_view textOfParagraph() const {
        return std::u16string_view(m_text.text()).substr(m_paragraphStart);
    }
    void endThinParagraph(Ending ending);
    bool hasText(const CFrame& frame) const;
    void writeBlocksOf(CFrame& frame);
    bool needsFramedParagraphs(const CFrame& frame) const;
    void writeFramedParagraphs(CFrame& frame);
    void writeTable(CFrame& frame, const CParaAttr& place);
    void writeCells(std::span<const CTextChar> cells);
    void writeText(std::span<const CTextChar> run);
    void writeMark(const CTextChar& cell);
    void writeNoteReference(const CTextChar& cell);
    TextPart beginNote(bool isFootnote, bool isNumbered);
    void writeHidden(int32_t id, const word::TrackedChange& change);
    void writeHiddenMark(const CTextChar& mark, const word::TrackedChange& change);
    void writeNote(const CTextChar& reference, std::span<const Paragraph> text, bool isNumbered);
    void writeBookmarkMark(const CTextChar& cell);
    void writeFieldMark(const CTextChar& cell);
    void writeFileMark(const CTextChar& cell);
    void beginField(const CTextChar& cell, const word::FileMark& field);
    void writeReplaced(const CTextChar& cell, const word::FileMark& mark);
    void beginChange(int32_t id, const word::FileMark& mark);
    PropertyBuffer listOfHidden(const word::JoinedParagraph& item) const;
    void markParagraphEnd(const word::FileMark& mark);
    // The modifier for black text where it is not the automatic colour.
    PropertyBuffer blackOnDark(const CCharAttr& attr) const;
    Grpprl chpxOf(int32_t attrIndex) const { return m_state.encodeRunChpx(attrIndex, m_istd); }
    void beginHyperlink(const CHyperlink& link, Grpprl chpx);
    void closeHyperlink() { endFields(kHyperlink); }
    void endFields(int32_t id);
    bool hasFieldEnd(int32_t id) const;
    void endFieldsOfSection();
    void endComment(int32_t id);
    void writeDisplacedComments();
    bool movesOut(const CFrame& frame) const;
    void writeDisplacedFrames();
    void writeFrameAnchor(CFrame& frame, Grpprl chpx);
    void appendPicture(uint32_t fcPic, Grpprl chpx);
    void writeInlinePicture(CFrame& frame, Grpprl chpx);
    void writeShapeAnchor(CFrame& frame, Grpprl chpx);
    // Returns false for a picture that is not of an embedded object.
    bool beginObject(CFrame& picture, Grpprl chpx);
    PlacedShape placeShape(CFrame& frame);
    void endParagraph(const CParaAttr& attr, PropertyBuffer papx, int32_t markAttr, Ending ending);

    bool isBody() const {
        return m_storyKind == TextPart::main && m_tables.depth == 0 && m_tables.frame.size() == 0;
    }
    bool mayFloat() const { return m_storyKind == TextPart::main || m_storyKind == TextPart::headers; }

    DocWriterState& m_state;
    TextPart m_storyKind;
    PartText& m_text;
    const TablesAround m_tables;
    Cp m_paragraphStart = 0;
    uint16_t m_istd = 0;               // the paragraph's style
    bool m_isOnDark = false;           // so is the paragraph
    bool m_endsSection = false;        // the text, which goes on in the next one
    PropertyBuffer* m_list = nullptr;  // that of the paragraph's label, until one of its parts has it
    bool m_startsPage = false;         // the next paragraph does
    int32_t m_largestAttr = -1;        // of its text
    int32_t m_lastAttr = -1;
    // The open fields, the innermost last: ids of word::FileMarks, or kHyperlink.
    static constexpr int32_t kHyperlink = 0;
    std::vector<int32_t> m_openFields;
    // Around the text that comes, which may be in the next paragraph. One in another takes its place.
    std::vector<const CHyperlink*> m_links;
    PropertyBuffer m_changeOfMark;  // of the paragraph that is being written
    PropertyBuffer m_changeOfFormat;
    OpenChanges m_changes;
    int32_t m_replaced = 0;  // the id of the mark whose text is replaced by its original markup; 0 for none
    std::span<const CTextChar> m_rest;       // of the paragraph, after the mark that is being written
    std::span<const Paragraph> m_following;  // the next paragraphs of the same text
    struct LastTable {
        const CFrame* frame;
        CParaAttr place;
        Cp end;
    };
    std::optional<LastTable> m_lastTable;
};

// Adds the modifiers for the number of tables that a paragraph is nested in.
void EncodeTableDepth(int32_t depth, PropertyBuffer& papx);

}  // namespace kx::doc
