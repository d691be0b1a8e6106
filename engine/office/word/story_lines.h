// Collects the lines of a text with paragraphs and tables while it is read: the body, a table cell, a header
// or footer, a note, a text box. Base class of the stories in the readers of DOC and DOCX.
//
// It only appends lines. Pages, and the positions of tables and notes, are determined by the layout.
#pragma once

#include <memory>
#include <optional>

#include "engine/office/word/paragraph_frame.h"
#include "engine/office/word/table_build.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/para_attr.h"

namespace kx::word {

class StoryLines {
public:
    // Tables and text boxes that are nested more deeply than this lose their frames: only their text is kept.
    static constexpr int kDeepest = 24;

    virtual ~StoryLines();

    // The lines so far, which the caller may move away.
    CLineList& lines() { return *m_lines; }
    // The same, except the last paragraph or foreign text: what ends with it depends on what comes next.
    bool hasSettledLines() const;
    std::unique_ptr<CLineList> takeSettledLines();
    // Returns the remaining lines. A story that never had any gets an empty paragraph.
    std::unique_ptr<CLineList> finish();
    // The same for the body, with a paragraph behind a last page break: only there can the text go on.
    std::unique_ptr<CLineList> finishBody();
    // The height of everything read so far, in twips, estimated from the number of characters.
    int64_t estimatedHeight() const { return m_height; }
    // Whether it has read more than empty paragraphs.
    bool hasContent() const { return m_hasContent; }

protected:
    explicit StoryLines(CWpDocument& document) : m_document(document) {}

    virtual Room room() const = 0;
    virtual void appendEmptyParagraph() = 0;
    virtual void noteParagraphFrame(const CFrame&) {}
    virtual void noteTable(const TableSource&, const CFrame&) {}
    // Called for frames that are anchored in the next paragraph or table, and that the file has in front of
    // it.
    virtual void noteLead(const CTextCharArray&) {}

    // The next line begins this section.
    void beginSection(std::shared_ptr<CSectionBreak> section) { m_section = std::move(section); }
    // Whether something is pending that needs an extra line if no paragraph follows.
    bool needsLine() const { return m_section || carriesText(); }
    // Whether the last block is a table, which must be followed by a paragraph, even if only a section ends.
    bool endsWithTable() const { return m_endsWithTable; }

    // Content for the start of the next paragraph: a mark between two blocks, or text whose own paragraph
    // mark is hidden.
    void carryMark(const CTextChar& mark) { m_carried.add(mark); }
    void carryText(const CTextCharArray& cells);
    // The same for a paragraph that shows nothing: it needs no line of its own before a table either.
    void carryHidden(const CTextCharArray& cells);
    CTextCharArray takeCarried();
    const CTextCharArray& carried() const { return m_carried; }
    bool hasCarried() const { return !m_carried.isEmpty(); }
    bool carriesText() const { return m_carriesText || m_carriesLead; }
    // A line with the label of a paragraph whose text is carried. The paragraph that this joins has it
    // instead of its own.
    void carryLabel(std::unique_ptr<CLine> label) { m_label = std::move(label); }
    bool hasLabel() const { return m_label != nullptr; }
    // Null for none.
    std::unique_ptr<CLine> takeLabel() { return std::move(m_label); }

    // To be called after a paragraph has been appended.
    void noteParagraph(CLine& first, int64_t height);
    void noteContent() { m_hasContent = true; }
    // Returns the lines for a framed paragraph. The frame is anchored in the next paragraph without a frame.
    CLineList& openParagraphFrame(const FrameProps& props);
    void closeParagraphFrame();
    void appendTable(TableSource table);
    // Adds paragraphs and tables that came from another file.
    void appendForeignText(CLineList& text);

private:
    void carryFrame(std::unique_ptr<CFrame> frame);
    void noteAppended(CLine& first);
    CLine* findLastBlock() const;

    CWpDocument& m_document;
    std::unique_ptr<CLineList> m_lines = std::make_unique<CLineList>();
    CTextCharArray m_carried;
    std::unique_ptr<CLine> m_label;
    bool m_carriesText = false;
    bool m_carriesLead = false;  // which may be in front of a table: frames, hidden paragraphs
    std::shared_ptr<CSectionBreak> m_section;

    // The present framed paragraphs.
    std::optional<FrameProps> m_frameProps;
    std::unique_ptr<CLineList> m_frameLines;

    int64_t m_height = 0;
    bool m_hasLines = false;
    bool m_hasContent = false;
    bool m_endsWithTable = false;
    CLine* m_foreignText = nullptr;  // the first line, if nothing follows it
};

}  // namespace kx::word
