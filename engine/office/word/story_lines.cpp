/*
 * Collects a story's lines and holds back what can't be placed yet. Marks, hidden text and
 * anchored frames wait in m_carried until a line follows that can take them; framed paragraphs
 * gather in a list of their own until the frame closes. Each block that is appended passes through
 * noteAppended, which hands over a waiting section. A caller can take settled lines in between,
 * and finish or finishBody ends the story.
 */
#include "engine/office/word/story_lines.h"

#include <algorithm>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/model/document.h"

namespace kx::word {

StoryLines::~StoryLines() = default;

void StoryLines::carryText(const CTextCharArray& cells) {
    m_carried.append(cells);
    m_carriesText |= !cells.isEmpty();
}

// Unlike carryText, this sets the flag for content that may share a table's line.
void StoryLines::carryHidden(const CTextCharArray& cells) {
    m_carried.append(cells);
    m_carriesLead = true;
}

void StoryLines::carryFrame(std::unique_ptr<CFrame> frame) {
    m_carried.add(adoptAnchoredFrame(m_document, std::move(frame), 0));
    m_carriesLead = true;
}

// Both flags must fall with the content, or needsLine would still ask for an extra paragraph.
CTextCharArray StoryLines::takeCarried() {
    m_carriesText = m_carriesLead = false;
    return std::exchange(m_carried, {});
}

void StoryLines::noteParagraph(CLine& first, int64_t height) {
    // This call sets m_endsWithTable, as appendTable needs it, so the correction for a paragraph
    // must come after it.
    noteAppended(first);
    m_endsWithTable = false;
    m_height += height;
}

void StoryLines::noteAppended(CLine& first) {
    // The exchange gives the section to one line only, the first after beginSection.
    if (m_section) first.m_pSection = std::exchange(m_section, nullptr);
    m_hasLines = m_endsWithTable = true;
    m_foreignText = nullptr;
}

void StoryLines::appendForeignText(CLineList& text) {
    closeParagraphFrame();
    CLine& first = *text.getFirst();
    // Carried text can't go into a table's line, so it needs a paragraph before it. The list must
    // have at least one line.
    if (m_carriesText && first.m_Holds.table) appendEmptyParagraph();
    first.m_Chars.insertAllAt(0, takeCarried());
    rebindAnchors(m_document, first);
    constexpr int kLineHeight = 280, kCharactersOfLine = 80;
    // A rough estimate: a line of 200 characters counts as 1 + 200 / 80 = 3 lines, which makes 840
    // twips.
    for (const CLine& line : text) m_height += kLineHeight * (1 + line.getCharCount() / kCharactersOfLine);
    const CLine& last = *text.getLast();
    m_lines->appendAll(text);
    noteAppended(first);
    m_endsWithTable = last.m_Holds.table;
    // Must follow noteAppended, which clears this pointer.
    m_foreignText = &first;
    m_hasContent = true;
}

CLineList& StoryLines::openParagraphFrame(const FrameProps& props) {
    // Successive paragraphs with equal properties share one frame. After a close the optional is
    // empty and thus differs from any properties, so a new list begins.
    if (m_frameProps != props) {
        closeParagraphFrame();
        m_frameProps = props;
        m_frameLines = std::make_unique<CLineList>();
    }
    return *m_frameLines;
}

void StoryLines::closeParagraphFrame() {
    if (!m_frameLines) return;
    std::unique_ptr<CFrame> frame =
        buildPositionedFrame(m_document, room(), *m_frameProps, std::move(m_frameLines));
    // The frame is shown to the subclass before carryFrame takes it over.
    noteParagraphFrame(*frame);
    carryFrame(std::move(frame));
    m_frameProps.reset();
}

void StoryLines::appendTable(TableSource table) {
    closeParagraphFrame();
    BuiltTable built = buildTable(m_document, room(), table);
    if (!built.frame) return;
    m_hasContent = true;
    noteTable(table, *built.frame);
    // A positioned table gets no line here and adds no height; it waits as an anchor for the next
    // paragraph or table.
    if (!built.frame->isInline()) return carryFrame(std::move(built.frame));
    if (m_carriesText) appendEmptyParagraph();
    m_height += built.estimatedHeight;
    CLine& line = *m_lines->append(newAnchorLine(m_document, table, std::move(built.frame)));
    if (m_carriesLead) {
        const CTextCharArray lead = takeCarried();
        noteLead(lead);
        line.m_Chars.insertAllAt(0, lead);
        rebindAnchors(m_document, line);
    }
    noteAppended(line);
}

// The first line of the last paragraph, which may be divided by breaks. Null when a table comes last.
CLine* StoryLines::findLastBlock() const {
    if (m_foreignText) return m_foreignText;
    const auto endsWithBreak = [](const CLine& line) {
        const CTextChar* end = line.getLastChar();
        return end && (IsPageBreakChar(*end) || IsColumnBreakChar(*end));
    };
    // A break ends a line within a paragraph, so the search goes back as long as the line before
    // ends with one.
    CLine* first = m_lines->getLast();
    if (!first || first->m_Holds.table) return nullptr;
    while (first->getPrevInList() && endsWithBreak(*first->getPrevInList())) first = first->getPrevInList();
    return first;
}

bool StoryLines::hasSettledLines() const {
    const CLine* last = findLastBlock();
    // If a table comes last, everything is settled. If the last block is also the first, there is
    // nothing to take.
    if (!last || last == m_lines->getFirst()) return !last && !m_lines->isEmpty();
    // A footnote's text must not be added to the document before its reference.
    const auto isText = [](const CTextChar& cell) { return cell.getKind() != CharKind::note; };
    for (const CLine* line = last; line; line = line->getNextInList())
        if (!std::ranges::all_of(line->m_Chars, isText)) return false;
    return true;
}

std::unique_ptr<CLineList> StoryLines::takeSettledLines() {
    CLine* const last = findLastBlock();
    std::unique_ptr<CLineList> settled = std::exchange(m_lines, std::make_unique<CLineList>());
    for (CLine* line = last; line;) {
        // Read before unlink, which takes the line out of the list. The lines are moved, not
        // copied, so m_foreignText stays valid.
        CLine* next = line->getNextInList();
        m_lines->append(settled->unlink(*line));
        line = next;
    }
    return settled;
}

std::unique_ptr<CLineList> StoryLines::finish() {
    closeParagraphFrame();
    if (!m_hasLines || needsLine()) appendEmptyParagraph();
    // Marks after the last block.
    if (CLine* last = m_lines->getLast(); last && !last->m_Holds.table)
        last->m_Chars.insertAllAt(last->getCharCount() - 1, std::exchange(m_carried, {}));
    return std::exchange(m_lines, std::make_unique<CLineList>());
}

std::unique_ptr<CLineList> StoryLines::finishBody() {
    std::unique_ptr<CLineList> lines = finish();
    const CLine* last = lines->getLast();
    if (!last || !last->endsWithPageBreak()) return lines;
    CTextChar mark = *last->getLastChar();
    mark.setSubKind(0);
    CParaAttr format = m_document.m_ParaAttrPool.get(last->m_nParaAttr);
    // The break before already starts a new page; a second one here would leave a page empty.
    format.pageBreakBefore = false;
    CLine& next = *lines->append(std::make_unique<CLine>());
    next.m_nParaAttr = m_document.m_ParaAttrPool.findOrAdd(format);
    next.m_nStyleId = last->m_nStyleId;
    next.m_bParaStart = next.m_bParaEnd = true;
    next.m_Chars.add(mark);
    return lines;
}

}  // namespace kx::word
