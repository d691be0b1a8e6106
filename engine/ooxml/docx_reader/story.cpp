/*
 * Builds the lines of one text from its block elements: paragraphs, tables, content controls and
 * embedded chunks. Two things run side by side. The content is added as lines, or carried to the
 * next paragraph if it has no line of its own, and the bytes it came from are tracked so that
 * endBlock can record them in the source text. noteStart opens a range, endBlock closes it, and
 * breakBlock or leaveMarks gives it up when it would not match one piece of the file. Bytes and
 * lines have to stay in step, so a new kind of element needs a place in both.
 */
#include "engine/ooxml/docx_reader/story.h"

#include "engine/common/scoped_value.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/ooxml/docx_reader/chunk.h"
#include "engine/ooxml/docx_reader/content_control.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/docx_reader/paragraph.h"
#include "engine/ooxml/docx_reader/parts/empty_element.h"
#include "engine/ooxml/docx_reader/parts/kept_fallback.h"
#include "engine/ooxml/docx_reader/parts/tracked_change.h"
#include "engine/ooxml/docx_reader/place_marks.h"
#include "engine/ooxml/docx_reader/table_build.h"
#include "engine/ooxml/docx_reader/table_reader.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/text/field_marks.h"

namespace kx::docx {

StoryContext StoryContext::ofCell(int32_t cellWidth) const {
    StoryContext cell = *this;
    cell.width = cellWidth;
    cell.depth = depth + 1;
    cell.isBody = false;
    cell.isCell = true;
    cell.tableFormats = nullptr;
    return cell;
}

StoryContext StoryContext::ofTextBox(int32_t boxWidth) const {
    // Starts from an empty context and takes over just these values, unlike a cell, which keeps
    // the rest of the context around it.
    return {.width = boxWidth, .depth = depth + 1, .inHeaderFooter = inHeaderFooter};
}

Story::Story(DocxModel& model, const StoryContext& context)
    : StoryLines(model.document), m_model(model), m_context(context) {
    // The context points into this story, so nothing that holds a copy of it may outlive the
    // story.
    m_context.openFields = &m_openFields;
    // A context that comes with comments keeps them, so a cell shares those of the text around it.
    if (!m_context.comments) m_context.comments = &m_comments;
}

Story::~Story() = default;

void Story::carryMarks(const CTextCharArray& marks) {
    for (const CTextChar& mark : marks) carryMark(mark);
}

void Story::startNextSection() {
    beginSection(m_model.sections.startNext());
    // Later paragraphs and tables are made with m_context, so it has to follow the new section.
    m_context.width = m_model.sections.columnWidth();
    m_context.backdrop = m_model.paper();
}

void Story::endOpenTable() {
    if (!m_table) return;
    m_table->endOpenRow();
    // The member is emptied first, while the temporary keeps the table alive until the call
    // returns.
    finishTable(*std::exchange(m_table, nullptr));
}

std::unique_ptr<CLineList> Story::finishBody() {
    endOpenTable();
    // A text cannot end with a table, as its last line has to be a paragraph.
    if (endsWithTable()) appendEmptyParagraph();
    return StoryLines::finishBody();
}

void Story::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // These elements lie in the code of a field that an earlier paragraph left open. The paragraph
    // in which the code ends is read again.
    if ((event.skip = event.reader.tagStart() < m_openCode.lastParagraph)) return;
    // Comes before the branches, so that the range is open, or left, before the element acts.
    noteStart(name, event);
    if (name == "p") {
        m_paragraph = std::make_unique<DocxParagraph>(m_model, m_context);
        // Hands the open code over and clears it, so that it holds for one paragraph.
        m_paragraph->beginInCode(std::exchange(m_openCode, {}));
        m_paragraphStart = event.reader.tagStart();
        HandChildrenTo(*m_paragraph, event);
        event.wantEnd = true;
    } else if (name == "tbl" && m_context.depth < StoryContext::kDeepest) {
        m_table = std::make_unique<DocxTable>(m_model, m_context);
        // With text carried from a joined paragraph, the marks belong to that text and stay with
        // it.
        if (!carriesText()) handMarksTo(*m_table);
        HandChildrenTo(*m_table, event);
        event.wantEnd = true;
    } else if (std::optional<CTextChar> mark = m_model.bookmarks.read(event)) {
        carryMark(*mark);
    } else if (const CTextCharArray marks = m_context.comments->read(m_model, event); !marks.isEmpty()) {
        carryMarks(marks);
    } else if (const std::optional<CTextChar> mark = ReadPlaceMark(m_model, event)) {
        carryMark(*mark);
    } else if (IsControlProperties(name) || IsTagProperties(name)) {
        KeepChange(event);
    } else if (name == "sdt") {
        // Properties left from an earlier control must not reach this one.
        m_controlProperties.clear();
        event.wantEnd = true;
    } else if (name == "sdtContent" || name == "customXml") {
        using enum word::FileMark::Kind;
        word::FileMark element = name == "customXml"
                                     ? word::FileMark{block, EmptyElement(event)}
                                     : ControlAround(block, std::exchange(m_controlProperties, {}));
        // The id travels in data1 to endElement, which makes the end mark that matches this start
        // mark.
        event.data1 = m_model.fileMarks.add(std::move(element));
        m_model.sourceText.placesOfMarks[static_cast<int32_t>(event.data1)] = event.reader.tagStart();
        carryMark(BookmarkMark(static_cast<int32_t>(event.data1), kBookmarkStart));
        event.wantEnd = true;
    } else if (name == "altChunk") {
        // Just noted here. finishChunk reads the chunk at the end of the element, when its whole
        // range is known.
        m_chunk = {std::string(AttributeReader(event).text("r:id")), event.reader.tagStart()};
        event.target = nullptr;
        event.wantEnd = true;
    } else if (!FollowKeptFallback(event)) {
        event.skip = name.ends_with("Pr");
    } else if (name == "AlternateContent") {
        // The count tells at the end which blocks came from this element. It is a stack because
        // such elements can be nested.
        m_alternatives.push_back({event.reader.tagStart(), m_model.sourceText.countBlocks(event.partName)});
    }
}

void Story::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // Taken before anything is added, so that endBlock finds the first new line right behind it.
    const CLine* before = lines().getLast();
    if (IsControlProperties(name)) {
        AddControlProperties(m_controlProperties, TakeMarkup(event.reader));
    } else if (IsTagProperties(name)) {
        AddTagProperties(m_model.fileMarks.find(static_cast<int32_t>(event.data1)), TakeMarkup(event.reader));
    } else if (name == "AlternateContent") {
        const Alternatives all = m_alternatives.back();
        m_alternatives.pop_back();
        // Markup that was not shown is carried as a mark. Otherwise the blocks read from the
        // element become one, since a save can only take over the element as a whole.
        if (std::string unshown = TakeUnshown(event); !unshown.empty())
            carryBlock(std::move(unshown), event.reader.tagStart());
        else
            m_model.sourceText.joinBlocks(event.partName, all.firstBlock, {all.start, event.reader.tagEnd()});
    } else if (name == "sdt") {
        closeControl();
    } else if (name == "sdtContent" || name == "customXml") {
        endControlContent(event.reader.tagStart());
        endControl(BookmarkMark(static_cast<int32_t>(event.data1), kBookmarkEnd));
        // This element is control and content in one, so both end here. For an sdt, its own end
        // does the second step.
        if (name == "customXml") closeControl();
    } else if (m_paragraph && event.target == m_paragraph.get()) {
        const std::unique_ptr<DocxParagraph> paragraph = std::move(m_paragraph);
        finishParagraph(*paragraph, event);
        endBlock(before, paragraph.get(), event);
    } else if (m_table && event.target == m_table.get()) {
        finishTable(*std::exchange(m_table, nullptr));
        endBlock(before, nullptr, event);
    } else if (name == "altChunk") {
        finishChunk(event);
    } else {
        // Elements without an end of interest neither count as progress nor let other tasks run.
        return;
    }
    ProgressTick();
    YieldToNextTask();
}

// What lies between two blocks goes with the second.
void Story::noteStart(std::string_view name, const ElementEvent& event) {
    const bool isBlock = name == "p" || name == "tbl",
               isMark = name.ends_with("Start") || name.ends_with("End") || name == "proofErr";
    if (isBlock || isMark) {
        // Kept if already set, so marks in front of a block belong to its range. With a bookmark
        // at 100 and a paragraph from 140 to 300, the range is 100 to 300.
        if (!m_blockStart) m_blockStart = event.reader.tagStart();
    } else if (name == "sdt" || name == "customXml") {
        openControl(event.reader.tagStart());
    } else if (!IsControlProperties(name) && !IsTagProperties(name) && name != "sdtContent" &&
               name != "altChunk") {
        // Any other element, such as the one around the alternatives, separates what came before
        // from the next block.
        leaveMarks(event.reader.tagStart());
        m_followsBlock = false;
    }
}

// The paragraph is null for a table.
void Story::endBlock(const CLine* before, DocxParagraph* paragraph, const ElementEvent& event) {
    const bool endsSection = paragraph && m_context.isBody && paragraph->endsSection();
    SourceText& source = m_model.sourceText;
    // The line behind the former last one, or the first of the list if it was empty.
    const CLine* first = before ? before->getNextInList() : lines().getFirst();
    // The start of the range is left open on purpose. If a paragraph at 100 joins one that ends at
    // 300, the block of the second begins at 100 and covers both.
    if (!first && !endsSection) {  // it joins the next one, or is anchored in it
        m_holdsText = true;
        return;
    }
    const int32_t listOfLabel = std::exchange(m_listOfLabel, 0);
    // A label carried from a joined paragraph decides the list. Otherwise it is that of the
    // paragraph itself, and 0 for a table.
    const ItemSource item{listOfLabel ? listOfLabel
                          : paragraph ? paragraph->props().numPr.numId.value_or(DocxNumPr::kNoList)
                                      : 0,
                          listOfLabel == 0};
    // False if the start was given up, or if text came from outside of the range. Nothing is
    // recorded then, and the block has to be written anew.
    const bool isWhole = m_blockStart && !m_isBlockBroken;
    const int32_t lead = std::exchange(m_framesBefore, 0);
    const SourceRange range{m_blockStart.value_or(0), event.reader.tagEnd()};
    std::vector<SourceRange> marksOutside = std::exchange(m_marksOutside, {});
    if (first && isWhole) {
        source.addBlock(event.partName, range, std::move(marksOutside), *first, item, lead, endsSection);
        // The range stays recorded, but the line no longer waits, so the block never gets its
        // hashes.
        if (paragraph && paragraph->sharesLink()) source.forget(*first);
    } else if (isWhole && m_followsBlock) {
        source.endSection(event.partName, range);
        m_marksOutside = std::move(marksOutside);  // for the next block
    }
    // Controls compare this count to learn whether a block has ended inside them.
    ++m_blockCount;
    m_followsBlock = isWhole;
    m_blockStart.reset();
    m_isBlockBroken = m_holdsText = false;
}

void Story::breakBlock() {
    // If a range had begun, the next block counts as broken, since what leads to it lies in bytes
    // that its own range would miss.
    m_isBlockBroken |= std::exchange(m_blockStart, std::nullopt).has_value();
    m_followsBlock = false;
}

// What lies in front of a block may be outside of the element that has the block, or in the one before. That
// does no harm to marks.
void Story::leaveMarks(size_t end) {
    const std::optional<size_t> start = std::exchange(m_blockStart, std::nullopt);
    // Carried text cannot be left behind, as it will be part of the next block. Marks alone are
    // remembered with their bytes: a range open since 100 and left at 150 is kept as 100 to 150.
    if (std::exchange(m_holdsText, false))
        m_isBlockBroken = true;
    else if (start)
        m_marksOutside.push_back({*start, end});
}

void Story::openControl(size_t start) {
    // Saves the state before leaveMarks changes it, for the case that the control turns out to
    // have no block.
    m_controls.push_back(
        {start, m_blockStart, m_holdsText, m_isBlockBroken, m_marksOutside.size(), m_blockCount});
    leaveMarks(start);
    m_followsBlock = false;
}

void Story::endControlContent(size_t end) {
    // Marks behind the last block inside must not open the range of a block outside. If there was
    // no block, closeControl restores the state instead.
    if (!m_controls.empty() && m_controls.back().blockCount != m_blockCount) leaveMarks(end);
}

// One that came to no paragraphs of its own goes with the next block.
void Story::closeControl() {
    if (m_controls.empty()) return;
    const Control control = m_controls.back();
    m_controls.pop_back();
    // With a block inside, the state has moved on and the saved one is out of date.
    if (control.blockCount != m_blockCount) return;
    // The next range now covers the whole control, with the marks in front of it. Ranges noted
    // since it opened lie within that, so they are dropped below.
    m_blockStart = control.blockStart.value_or(control.start);
    m_holdsText |= control.holdsText;
    m_isBlockBroken = control.isBlockBroken;
    m_marksOutside.resize(control.marksOutside);
}

// What is not shown and has no text.
void Story::carryBlock(std::string markup, size_t place) {
    const int32_t id = m_model.fileMarks.add({word::FileMark::Kind::block, std::move(markup)});
    m_model.sourceText.placesOfMarks[id] = place;
    carryMark(BookmarkMark(id, kBookmarkStart));
}

// One that cannot be read stays in the file.
void Story::finishChunk(const ElementEvent& event) {
    const std::string part = m_model.reader.package.findPart(event.partName, {{"aFChunk", m_chunk.id}});
    const std::unique_ptr<CLineList> text =
        part.empty() ? nullptr : ReadChunk(m_model, part, m_context.width);
    if (!text) {
        leaveMarks(m_chunk.start);
        m_followsBlock = false;
        return carryBlock("<w:altChunk r:id=\"" + m_chunk.id + "\"></w:altChunk>", m_chunk.start);
    }
    const CLine* before = lines().getLast();
    // Marks in front of the chunk may already have opened the range.
    if (!m_blockStart) m_blockStart = m_chunk.start;
    appendForeignText(*text);
    endBlock(before, nullptr, event);
}

static bool IsAroundBlocks(const word::FileMark& mark) {
    return mark.content.starts_with("<w:sdt") || mark.content.starts_with("<w:customXml");
}

void Story::noteTable(const word::TableSource& table, const CFrame& frame) {
    if (table.shareOfColumn > 0) m_model.fileMarks.noteTableShare(frame.getId(), table.shareOfColumn);
    // The marks remain carried here. What is noted is that they stand before this table, not
    // around it.
    for (const CTextChar& mark : carried()) {
        const word::FileMark* known = m_model.fileMarks.find(mark.code);
        if (known && known->kind == word::FileMark::Kind::block && !IsAroundBlocks(*known))
            m_model.fileMarks.noteBeforeTable(frame.getId(), mark.code);
    }
}

// Except those that are before the table and not around it.
void Story::handMarksTo(DocxTable& table) {
    // All are taken out at once, and those that stay are carried again, so their order is kept. A
    // mark that is not known as a file mark goes into the table.
    for (const CTextChar& mark : takeCarried()) {
        const word::FileMark* known = m_model.fileMarks.find(mark.code);
        if (known && !IsAroundBlocks(*known))
            carryMark(mark);
        else
            table.carryMark(mark);
    }
}

void Story::finishTable(DocxTable& table) {
    std::string deleted = table.finish();
    const bool isBesideText = m_context.isBody && m_model.sections.page().columnCount > 1;
    const bool alignsByText = m_model.reader.settings.tablesAlignByText && !m_context.isCell;
    appendTable(ConvertTable(table, {m_context.width, isBesideText, alignsByText}));
    // Marks that the table still has after its conversion go to what follows it.
    carryMarks(table.takeMarks());
    if (deleted.empty()) return;
    // Without a start, endBlock records no range for this table, so a save does not take its bytes
    // as they are.
    breakBlock();
    carryBlock(std::move(deleted));
}

// Adds the mark after the last paragraph, or else before the next one.
void Story::endControl(const CTextChar& mark) {
    CLine* last = lines().getLast();
    // Behind a table there is no paragraph to hold the mark, and with something carried the mark
    // has to come after that.
    if (!last || last->m_Holds.table || hasCarried()) return carryMark(mark);
    // Reads the text up to the end of the last line, so it comes before the mark is inserted
    // there.
    notePrompt(mark.code);
    last->m_Chars.insertAt(last->getCharCount() - 1, mark);
}

void Story::notePrompt(int32_t mark) {
    CTextCharArray text;
    // Goes back line by line to the start mark and puts each piece in front of those found so far.
    // The last cell of the last line, the paragraph's end, is left out. If no start mark is found,
    // nothing is noted.
    for (const CLine* line = lines().getLast(); line; line = line->getPrevInList()) {
        const CTextCharArray& cells = line->m_Chars;
        const auto start = std::ranges::find_if(cells, [&](const CTextChar& cell) {
            return cell.getKind() == CharKind::bookmark && cell.code == mark;
        });
        const bool isFirst = start != cells.end();
        CTextCharArray own;
        own.copyRange(cells, isFirst ? static_cast<int32_t>(start - cells.begin()) + 1 : 0,
                      cells.getCount() - (line == lines().getLast()));
        text.insertAllAt(0, own);
        if (isFirst) return NotePrompt(*m_model.fileMarks.find(mark), text);
    }
}

// Those of a paragraph that is none in the model, as it only ends a section: a field may begin there, whose
// result is in the next one. When the text before it has been handed over already, the next one gets them.
void Story::appendMarks(const CTextCharArray& marks) {
    if (marks.isEmpty()) return;
    if (CLine* last = lines().getLast())
        return void(last->m_Chars.insertAllAt(last->getCharCount() - 1, marks));
    // These marks come from another element than the next block, so a range open so far is given
    // up.
    breakBlock();
    carryMarks(marks);
}

void Story::finishParagraph(DocxParagraph& paragraph, const ElementEvent& event) {
    paragraph.closeFields(event);
    const DocxParaProps& props = paragraph.props();
    const bool endsSection = m_context.isBody && paragraph.endsSection();
    // Only a paragraph directly in the text can go to a frame, and not one that ends a section.
    const bool mayFloat = !m_context.isCell && m_context.depth == 0 && !endsSection;
    const std::optional<word::FrameProps> frame = mayFloat ? props.frame() : std::nullopt;
    // The code goes on behind this paragraph if its last paragraph starts later than this one.
    const bool endsInCode = paragraph.openCode().lastParagraph > m_paragraphStart;
    if (endsInCode) m_openCode = paragraph.openCode();
    // The end of a section or a frame keeps a paragraph apart even if its mark is deleted or
    // hidden. Open field code joins it in any case.
    const bool joinsNext =
        endsInCode || ((paragraph.isMarkDeleted() || paragraph.isMarkHidden()) && !endsSection && !frame);
    const auto markEnd = [&] {
        word::FileMark* end = joinsNext ? nullptr : m_model.fileMarks.find(paragraph.markEnd(false));
        if (end) end->endsText = endsSection;
    };
    const bool hasContent = word::HasMoreThanFileMarks(paragraph.cells());
    if (hasContent) noteContent();
    if (frame) {
        markEnd();
        const CLine& first = paragraph.appendTo(openParagraphFrame(*frame), {});
        // Added here because the lines go to the list of the frame. endBlock looks in the list of
        // this story, finds no new line, and leaves the range open for the next block.
        m_model.sourceText.addBlock(event.partName, {m_paragraphStart, event.reader.tagEnd()}, {}, first,
                                    {props.numPr.numId.value_or(DocxNumPr::kNoList)}, 0, false);
        return;
    }

    closeParagraphFrame();
    // A paragraph behind a table is kept even if it is empty, since the text needs one there.
    const bool onlyEndsSection = endsSection && !hasContent && !needsLine() && !endsWithTable();
    if (joinsNext) {
        joinWithNext(paragraph, event.partName);
    } else if (onlyEndsSection) {  // its mark is not that of the text before it
        appendMarks(paragraph.cells());
    } else {
        markEnd();
        appendParagraph(paragraph);
    }
    // Comes last, so that this paragraph still belongs to the section that it ends.
    if (endsSection) startNextSection();
}

// A paragraph with a hidden end keeps its number: mostly it is a heading which text follows in the same line.
// If the end is in the code of a field, that has the mark.
void Story::joinWithNext(DocxParagraph& paragraph, const std::string& part) {
    m_joining = {paragraph.ownProps(), m_openCode.mark != 0 ? m_openCode.mark : paragraph.markEnd(true)};
    word::JoinedParagraph& joined =
        m_model.fileMarks.find(m_joining->endMark)->joined.emplace(paragraph.joinedFormat());
    joined.part = part;
    joined.start = m_paragraphStart;
    if (paragraph.isMarkDeleted() && paragraph.props().numPr.numId) {
        word::ListCounters& counters = m_model.lists.counters();
        // Puts the counters back on return, so asking for the list of a deleted paragraph does not
        // use up a number.
        const ScopedValue uncounted(counters, counters);
        CLine item;
        m_model.lists.convertNumbering(paragraph.props().numPr, {}, m_context.backdrop, item);
        joined.hiddenList = item.m_nBulletId;
        joined.level = item.m_nLevel;
    }
    if (!paragraph.showsAny()) return carryHidden(paragraph.cells());
    carryText(paragraph.cells());
    // The first label wins if several paragraphs join, and a deleted paragraph gives none.
    if (paragraph.isMarkDeleted() || hasLabel()) return;
    if (std::unique_ptr<CLine> label = paragraph.makeLabel()) {
        // endBlock uses this as the list of the block, as the line shows the number of this
        // paragraph and not that of the next.
        m_listOfLabel = *paragraph.props().numPr.numId;
        joined.list = label->m_nBulletId;
        joined.level = label->m_nLevel;
        carryLabel(std::move(label));
    }
}

void Story::appendParagraph(DocxParagraph& paragraph) {
    const CTextCharArray lead = takeCarried();
    CLine& first = paragraph.appendTo(lines(), lead, takeLabel());
    // Waiting blocks are found by the address of a line, and an earlier line may have had the same
    // one.
    m_model.sourceText.forget(first);
    noteLead(lead);
    noteParagraph(first, paragraph.estimatedHeight());
}

// Behind a paragraph that has joined the text, they are no longer in front of all of it.
void Story::noteLead(const CTextCharArray& lead) {
    m_framesBefore = 0;
    const bool hasJoined = std::exchange(m_joining, std::nullopt).has_value();
    for (const CTextChar& cell : lead) {
        CFrame* frame = cell.getAnchoredFrame(&m_model.document);
        // Frames already known as drawings have their place in the file. The others get the start
        // of this block.
        if (!frame || m_model.fileMarks.findDrawing(m_model.document, *frame)) continue;
        m_model.fileMarks.addDrawing(m_model.document, *frame, {.start = m_blockStart.value_or(0)});
        m_framesBefore += !hasJoined;
    }
}

// Without a paragraph that the last one could join, it is one itself.
void Story::appendEmptyParagraph() {
    if (m_joining) {
        // Nothing follows that the text could join, so its end mark becomes that of a real
        // paragraph, which takes the properties of the joined one. appendParagraph clears
        // m_joining, so it is read before.
        word::FileMark& end = *m_model.fileMarks.find(m_joining->endMark);
        end.joined.reset();
        end.endsText = true;
    }
    DocxParagraph last(m_model, m_context, m_joining ? m_joining->props : DocxParaProps());
    appendParagraph(last);
}

word::Room Story::room() const { return m_model.roomOf(m_context); }

}  // namespace kx::docx
