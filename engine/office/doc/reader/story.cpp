/*
 * Converts a range of text block by block into lines. Each block is a paragraph or a whole table,
 * and a table's cells are read by further stories one level deeper. A paragraph becomes a line or
 * goes into a frame, or its text, marks and label are carried until the next appended paragraph
 * takes them. In the body, passing the end of a section starts the next one, which also changes
 * the width for the lines that follow.
 */
#include "engine/office/doc/reader/story.h"

#include <algorithm>

#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/office/doc/reader/converter.h"
#include "engine/office/doc/reader/paragraph.h"
#include "engine/office/doc/reader/place_marks.h"
#include "engine/office/doc/reader/positions.h"
#include "engine/office/doc/reader/tables.h"

namespace kx::doc {

// Also true for a paragraph without any characters.
static bool HoldsOnlyMarks(const ParagraphConverter& paragraph) {
    return std::ranges::all_of(paragraph.cells(),
                               [](const CTextChar& cell) { return cell.getKind() == CharKind::bookmark; });
}

Story::Story(DocToXwpConverter& converter, const StoryContext& context)
    : StoryLines(converter.document), m_converter(converter), m_context(context) {}

word::Room Story::room() const { return m_converter.roomOf(m_context); }

void Story::startNextSection() {
    beginSection(m_converter.sections.startNext());
    // The context is the story's own copy, so the new width does not reach the caller's.
    m_context.width = m_converter.sections.page().columnWidths.front();
}

void Story::convertStoryRange(CpRange range) {
    while (!range.isEmpty()) readBlock(range);
}

void Story::readBlock(CpRange& range) {
    const ParagraphRun first = m_converter.file.findParagraph(range);
    const bool isInTable = first.pap.tableDepth() > m_context.tableDepth && m_context.depth < kDeepest;
    // Searched again only behind the last result. If the text from 100 to 180 is in no row, its
    // paragraphs are read as plain ones, and the next search starts at 180 or later. If a row
    // begins here, the result is the start itself, and the table is read below.
    if (isInTable && range.start >= m_looseEnd)
        m_looseEnd = FindEndOfLooseText(m_converter.file, range, m_context.tableDepth + 1);
    if (isInTable && range.start >= m_looseEnd) {
        appendTable(collectTable(m_converter, m_context, range));
    } else {
        convertParagraph(first, first.range.end >= range.end);
        range.start = first.range.end;
    }
    // A loop, since one table can reach past the ends of several sections. No section is started
    // behind the end of the range.
    while (m_context.isBody && !range.isEmpty() && range.start >= m_converter.sections.end()) {
        closeParagraphFrame();
        if (needsLine()) appendEmptyParagraph();
        startNextSection();
    }
    ProgressTick();
    YieldToNextTask();
}

// The last one of a text joins no other.
void Story::convertParagraph(const ParagraphRun& run, bool isLast) {
    const bool endsSection = m_context.isBody && run.range.end == m_converter.sections.end();
    // The same character marks a page break and the end of a section, so the position decides.
    const bool isBreak = !endsSection && (run.mark == chPageBreak || run.mark == chColumnBreak);
    const bool isFramed = m_context.depth == 0 && !endsSection && !isBreak && run.pap.frame.isGiven();
    ParagraphConverter paragraph(m_converter, m_context, m_fields, run, !isLast && !isFramed);
    const bool hasContent = word::HasMoreThanFileMarks(paragraph.cells());
    // Such a paragraph is there just to end the section, and is left out below unless a line is
    // needed.
    const bool isSectionMark = endsSection && run.mark == chPageBreak &&
                               (!hasContent || (HoldsOnlyMarks(paragraph) && endsWithTable()));
    if (hasContent) noteContent();
    continueListItem(paragraph, isBreak);
    if (isBreak && m_context.isBody) paragraph.appendBreak();

    if (isFramed) {
        paragraph.appendTo(openParagraphFrame(ConvertFrame(run.pap.frame)), {});
        return;
    }
    closeParagraphFrame();
    // The joined paragraphs before had no text to show, so they become an empty line of their own
    // instead of merging with the section mark.
    if (isSectionMark && m_joining && !m_joining->hasText) appendEmptyParagraph();
    // Nothing follows the last paragraph, so text that is still carried has to become a line here
    // even if the mark is hidden.
    const bool endsText = isLast && (paragraph.showsAny() || carriesText());
    if (paragraph.isMarkHidden() && !endsText)
        joinWithNext(paragraph, run.pap);
    else if (isBreak && !m_context.isBody)
        carryText(paragraph.cells());
    else if (isSectionMark && !needsLine())
        carryOwnMarks(paragraph);
    else
        appendParagraph(paragraph);
}

// A list item goes on behind a break, without a second label.
void Story::continueListItem(ParagraphConverter& paragraph, bool isBreak) {
    const bool isOnlyBreak = isBreak && HoldsOnlyMarks(paragraph);
    if (m_continuesItem || isOnlyBreak) paragraph.leaveList();
    // After "A" with a break, "B" continues the item without a label. A paragraph with nothing but
    // a break in between keeps this state, but does not begin it.
    m_continuesItem = isBreak && (m_continuesItem || !isOnlyBreak);
}

// Keeps the marks of a paragraph that is left out, except those for places in the file's text.
void Story::carryOwnMarks(ParagraphConverter& paragraph) {
    for (const CTextChar& mark : paragraph.cells())
        if (!PlaceOfMark(mark.code)) carryMark(mark);
}

// A paragraph with a hidden end keeps its number: mostly it is a heading which text follows in the same line.
void Story::joinWithNext(ParagraphConverter& paragraph, const Pap& pap) {
    word::FileMark* end = paragraph.markOfHiddenEnd();
    // Has to be read before m_joining is replaced, so that text from earlier joined paragraphs
    // still counts.
    const bool hasText = paragraph.showsAny() || (m_joining && m_joining->hasText);
    if (end) m_joining = {pap, end, hasText};
    if (paragraph.showsAny()) {
        carryText(paragraph.cells());
        // The first label stays: a numbered heading keeps its number when text with another label
        // joins it.
        if (!hasLabel()) carryLabel(paragraph.makeLabel());
    } else if (end) {
        carryHidden(paragraph.cells());
    } else {
        for (const CTextChar& mark : paragraph.cells()) carryMark(mark);
    }
}

void Story::appendParagraph(ParagraphConverter& paragraph) {
    m_joining.reset();
    const CTextCharArray lead = takeCarried();
    CLine& first = paragraph.appendTo(lines(), lead, takeLabel());
    noteParagraph(first, paragraph.estimatedHeight());
}

void Story::noteParagraphFrame(const CFrame& frame) {
    FileNumbers& numbers = m_converter.numbers;
    // Inserting the number raises the count, so the next frame gets another: with two entries it
    // is kFramedText | 2, then kFramedText | 3.
    const auto number = static_cast<uint32_t>(kFramedText | numbers.shapesWithText.size());
    numbers.shapes[frame.getId()] = number;
    numbers.shapesWithText.insert(number);
}

// Without a paragraph that the last one could join, it is one itself. Its end stays hidden: what somebody
// writes behind it would join it in the file, unless a save shows the end.
void Story::appendEmptyParagraph() {
    std::optional<word::JoinedParagraph> joined;
    // Taken before appendParagraph, which resets m_joining.
    if (m_joining) {
        joined = std::exchange(m_joining->end->joined, {});
        m_joining->end->endsText = true;
    }
    const ParagraphRun run{.pap = m_joining ? m_joining->pap : m_converter.file.styles.get(0).pap};
    ParagraphConverter empty(m_converter, m_context, m_fields, run);
    empty.leaveList();
    appendParagraph(empty);
    if (joined) lines().getLast()->m_Chars.getLast()->attrIndex = joined->mark;
}

}  // namespace kx::doc
