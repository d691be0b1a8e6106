// The lines of a text of paragraphs and tables while it is read: the body, a table cell, a header or footer,
// a note, a text box. The readers of DOC and DOCX derive their stories from it.
//
// They only append lines. Pages, and the places of tables and notes, are the layout's.
#pragma once

#include <memory>
#include <optional>

#include "engine/office/word/paragraph_frame.h"
#include "engine/office/word/table_build.h"
#include "engine/xwp/model/line.h"

namespace kx::word {

class StoryLines {
public:
    // Tables and text boxes that lie deeper than this many stories keep only their text.
    static constexpr int kDeepest = 24;

    virtual ~StoryLines();

    // The lines so far, which the caller may take.
    CLineList& lines() { return *m_lines; }
    // The same for a story with contextual spacing, whose last line stays until the next paragraph is known.
    bool hasSettledLines() const;
    std::unique_ptr<CLineList> takeSettledLines();
    // Hands the lines over. A story that had none gets an empty paragraph.
    std::unique_ptr<CLineList> finish();
    // Of all that it has read, in twips: a guess from the number of characters.
    int64_t estimatedHeight() const { return m_height; }
    // Whether it has read more than empty paragraphs.
    bool hasContent() const { return m_hasContent; }

protected:
    // Where a paragraph gives up the space around it.
    struct SpaceRules {
        bool isAutomaticBefore = false;  // at the start of a story
        bool isAutomaticAfter = false;   // at the end of a cell
        bool isContextual = false;       // beside a paragraph of the same style
    };

    // With `addsSpaces` the spaces below and above two paragraphs add up. The model shows the larger one, so
    // the lower paragraph gets both.
    StoryLines(CWpDocument& document, bool isCell, bool addsSpaces = false)
        : m_document(document), m_isCell(isCell), m_addsSpaces(addsSpaces) {}

    virtual Room room() const = 0;
    virtual void appendEmptyParagraph() = 0;

    // The next line begins this section.
    void beginSection(std::shared_ptr<CSectionBreak> section) { m_section = std::move(section); }
    // Whether something waits that gets a line of its own when no paragraph follows.
    bool needsLine() const { return m_section || m_carriedNeedsLine; }
    // A table needs a paragraph behind it, even where only a section ends.
    bool endsWithTable() const { return m_hasLines && !m_lastStyle; }

    // What goes to the start of the next paragraph: a mark from between the blocks, or text whose paragraph
    // has no mark of its own.
    void carryMark(const CTextChar& mark) { m_carried.add(mark); }
    void carryText(const CTextCharArray& cells);
    CTextCharArray takeCarried();
    bool hasCarried() const { return !m_carried.isEmpty(); }
    bool carriesText() const { return m_carriedNeedsLine; }

    // A paragraph has joined the lines.
    void noteParagraph(CLine& first, SpaceRules space, int64_t height);
    void noteContent() { m_hasContent = true; }
    // Where a framed paragraph goes. The frame hangs in the next paragraph that has none.
    CLineList& openParagraphFrame(const FrameProps& props);
    void closeParagraphFrame();
    void appendTable(TableSource table);

private:
    void carryFrame(std::unique_ptr<CFrame> frame);
    void noteAppended(CLine& first);

    CWpDocument& m_document;
    bool m_isCell;
    bool m_addsSpaces;
    std::unique_ptr<CLineList> m_lines = std::make_unique<CLineList>();
    CTextCharArray m_carried;
    bool m_carriedNeedsLine = false;
    std::shared_ptr<CSectionBreak> m_section;

    // The framed paragraphs that came last.
    std::optional<FrameProps> m_frameProps;
    std::unique_ptr<CLineList> m_frameLines;

    int64_t m_height = 0;
    bool m_hasLines = false;
    bool m_hasContent = false;
    SpaceRules m_lastSpace;
    int32_t m_lastSpaceAfter = 0;
    std::optional<int32_t> m_lastStyle;  // nothing behind a table
};

}  // namespace kx::word
