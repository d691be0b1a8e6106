/*
 * Turns the elements of one text into lines of characters. Blocks are read in file order, lines go
 * down through runs to single characters, and each character passes through add, which opens a
 * line when none is open and closes it at a plain paragraph mark. Tables and objects become
 * frames, either placed on the page or held in the text by an anchor character. The state of an
 * open paragraph outlives a page, so the pages of a body must be read in order by one Story and
 * finish called after the last; readText does the whole job for a separate text.
 */
#include "engine/note/reader/story.h"

#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/note/format/exact_values.h"
#include "engine/note/format/note_names.h"
#include "engine/note/format/note_values.h"
#include "engine/note/reader/note_objects.h"
#include "engine/note/reader/note_reader.h"
#include "engine/note/reader/note_tables.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx::note {

namespace {

// Added to the field marks and field text that are made here. A mark whose style already says what
// it is keeps its own bits.
constexpr uint8_t kUsualMark = kFieldMark | kDeletableMark;

// What a mark element becomes: the kind of its character, and the sub-kind bit that tells a start
// from an end.
struct MarkKind {
    CharKind kind;
    uint8_t end;
};
constexpr Named<MarkKind> kMarks[] = {{"tv:bookmarkStart", {CharKind::bookmark, kBookmarkStart}},
                                      {"tv:bookmarkEnd", {CharKind::bookmark, kBookmarkEnd}},
                                      {"tv:fieldStart", {CharKind::field, kFieldStart}},
                                      {"tv:fieldEnd", {CharKind::field, kFieldEnd}}};
// Other values of tv:type are not in this table, and readBreak makes line breaks of them.
constexpr Named<TextSubKind> kBreaks[] = {{"page", kPageBreak}, {"column", kColumnBreak}};

bool IsLine(Element element) { return element.name() == "tv:l"; }

// "Para12" gives 12.
std::optional<int32_t> NumberIn(Element element, std::string_view attribute) {
    const auto text = element.find(attribute);
    return text ? std::optional(ParseDecimal(*text)) : std::nullopt;
}

void ReadLineFormat(Element element, const StyleTables& styles, CLine& line) {
    // A line without a style asks for number -1, since 0 is a number that a style can have.
    line.m_nParaAttr = styles.paraAttr(NumberIn(element, "tv:pStyle").value_or(-1));
    SetIfGiven(line.m_nStyleId, NumberIn(element, "tv:sStyle"));
    // A negative id counts as none, like a missing one: both give 0.
    line.m_nBulletId = std::max(NumberIn(element, "tv:bulletID").value_or(0), 0);
    // Only the low four bits are kept, so the level is within 0 to 15: 18 gives 2.
    line.m_nLevel = NumberIn(element, "tv:bulletItem").value_or(0) & 0xF;
    line.m_nOutlineOrder = NumberIn(element, "tv:outlineOrder").value_or(0);
    ReadFields(element, line);
}

}  // namespace

// The flags that are not listed fall back to false. A text within a frame of the body is therefore
// not body text, and reads no sections. The limit also ends the recursion from frame to text to
// frame in a damaged file.
StoryContext StoryContext::inner() const {
    if (depth >= kDeepestFrame) throw DamagedData("frames are nested too deeply");
    return {.part = part, .page = page, .depth = depth + 1, .allowsNotes = allowsNotes};
}

Story::Story(TvkDocumentReader& reader, StoryContext context)
    : m_reader(reader), m_context(std::move(context)) {}

void Story::readPage(std::span<const Element> elements, CPage& page, CLineList& lines) {
    // The page has its own list of lines, so the line of the page before must not receive more
    // characters. m_isInParagraph is kept on purpose: a paragraph that is still open goes on in a
    // new line that is not marked as its start.
    m_context.page = m_page = &page;
    m_line = nullptr;
    m_lines = &lines;
    readBlocks(elements);
}

void Story::finish() {
    // If the paragraph comes from the page before and nothing has been added on this one, the mark
    // opens a line for itself.
    if (m_isInParagraph) addCharacter(kParagraphMark, m_reader.styles.charAttr(-1));
}

std::unique_ptr<CLineList> Story::readText(TvkDocumentReader& reader, const StoryContext& context,
                                           Element holder) {
    // The depth is not raised here. A caller that reads the text of a frame passes the result of
    // inner().
    auto lines = std::make_unique<CLineList>();
    Story story(reader, context);
    story.m_lines = lines.get();
    story.readBlocks(holder.childList());
    // The mark opens and ends the one paragraph, so an empty holder still gives a line.
    if (lines->isEmpty()) story.addCharacter(kParagraphMark, reader.styles.charAttr(-1));
    story.finish();
    return lines;
}

// ---- Between the lines

void Story::readBlocks(std::span<const Element> elements) {
    // The element is taken off before it is read, because endsParagraph looks in m_following for
    // what comes after it.
    for (m_following = elements; !m_following.empty();) {
        const Element element = m_following.front();
        m_following = m_following.subspan(1);
        readBlock(element);
        YieldToNextTask();
    }
    // Tables whose anchor or empty line did not come on this page are added at its end, so that
    // they are not lost and do not turn up on the next page.
    for (const auto& [id, table] : std::exchange(m_anchoredTables, {})) addTableParagraph(table);
    for (Element table : std::exchange(m_pageTables, {})) addTableParagraph(table);
    // Otherwise a line opened later, for example by finish, would take the format of the last
    // tv:l. m_line stays, so that finish can still end the paragraph in its last line.
    m_format = {};
    m_filled = nullptr;
}

void Story::readBlock(Element element) {
    const std::string_view name = element.name();
    if (name == "tv:TavloObj") {
        readLooseObject(element);
    } else if (name == "tv:tbl") {
        readTable(element);
    } else if (IsLine(element)) {
        // With ignoresLines everything in a tv:l is left out, while loose objects between the
        // lines are still read.
        if (!m_context.ignoresLines) readLine(element);
    } else {
        // An unknown element may have text in it, and older notes have that of boxes within boxes in tv:page.
        for (Element child : element.children()) {
            // Only direct children of tv:page wait in m_pageTables for their empty lines. Tables
            // found deeper go through readTable.
            if (name == "tv:page" && child.name() == "tv:tbl")
                m_pageTables.push_back(child);
            else
                readBlock(child);
        }
    }
}

void Story::readLooseObject(Element object) {
    std::unique_ptr<CFrame> frame = object.name() == "tv:tbl" ? ReadTable(m_reader, m_context, object)
                                                              : ReadNoteObject(m_reader, m_context, object);
    if (!frame) return;
    // A text in a frame has no page to hold the object, so it is anchored in the text where it was
    // found.
    if (!m_page) return placeFrame(std::move(frame), m_reader.styles.charAttr(-1));

    frame->m_nInlineMode = CFrame::kFloating;
    frame->m_nPageNum = m_page->m_nPageNumber;
    frame->setPage(m_reader.document, m_page, kAllParts);
    const auto role = static_cast<ObjectRole>(object.number("tv:insertimagetype").value_or(0));
    // A page has one background and one overlay. A second one with the same role becomes an
    // ordinary frame of the page.
    if (role == ObjectRole::pageBackground && !m_page->m_pBackground) {
        m_page->m_pBackground = std::move(frame);
    } else if (role == ObjectRole::pageOverlay && !m_page->m_pOverlay) {
        m_page->m_pOverlay = std::move(frame);
    } else {
        m_reader.addFrame(m_page->getDocFrameList(m_reader.document), std::move(frame));
    }
}

// A table precedes the line that it is anchored in, but is read at its anchor, so that footnotes are numbered
// in order.
void Story::readTable(Element table) {
    const Element record = table[kFrameRecord];
    if (!record) {
        // In a cell, older notes have the paragraph of the table before it.
        if (m_context.depth > 0 && m_filled && m_filled->m_bParaEnd && m_filled->getCharCount() == 1)
            m_lines->remove(*std::exchange(m_filled, nullptr));
        return addTableParagraph(table);
    }
    if (!record.find("tv:anchored")) return readLooseObject(table);
    // When two tables have the same id, the first waits for the anchor and the second is added at
    // once.
    if (!m_anchoredTables.emplace(record.text("tv:id"), table).second) addTableParagraph(table);
}

void Story::addTableParagraph(Element table) {
    std::unique_ptr<CFrame> frame = m_context.ignoresLines ? nullptr : ReadTable(m_reader, m_context, table);
    if (!frame) return;
    // The open paragraph is ended first, still with its own format, so that the table stands alone
    // in the next one.
    finish();
    m_format = {};
    CParaAttrPool& formats = m_reader.document.m_ParaAttrPool;
    CParaAttr format = formats.m_Default;
    SetIfGiven(format.align, ReadJustification(table["tv:tblPr"]["tv:jc"], false));
    SetIfGiven(format.leftIndent, table["tv:tblPr"]["tv:tblInd"].length("tv:w"));
    placeFrame(std::move(frame), m_reader.styles.charAttr(-1));
    // The line exists only once placeFrame has added the anchor, and an anchor does not close it,
    // so m_line is valid here.
    m_line->m_nParaAttr = formats.findOrAdd(format);
    finish();
}

// ---- A line

void Story::readLine(Element line) {
    // An empty line is that of a table in the text.
    const auto table =
        std::ranges::find_if(m_pageTables, [](Element element) { return !element["tv:tblPr"]["tv:tblpPr"]; });
    if (line.children().empty() && table != m_pageTables.end()) {
        // Copied first, since erasing makes the iterator invalid. Tables with a tv:tblpPr are not
        // matched with empty lines and wait for the end of the page.
        const Element found = *table;
        m_pageTables.erase(table);
        return addTableParagraph(found);
    }
    m_format = line;
    // Null until this tv:l adds a character, so that a break in it cannot change the paragraph
    // mark of an earlier tv:l.
    m_filled = nullptr;
    for (Element child : line.children()) readLineChild(child);
}

void Story::readLineChild(Element child) {
    if (child.name() == "tv:r") {
        readRun(child);
    } else if (child.name() == "tv:paraend") {
        addCharacter(kParagraphMark, m_reader.styles.charAttr(0));
    } else if (ValueOfName(kMarks, child.name())) {
        readMark(child);
    } else {
        for (Element inner : child.children()) readLineChild(inner);
    }
}

void Story::readMark(Element mark) {
    constexpr int32_t kNoId = 0xFFFF;
    // Never empty, as readLineChild calls this only for names that are in kMarks.
    const MarkKind known = *ValueOfName(kMarks, mark.name());
    CTextChar cell = m_reader.styles.charAttr(mark.number("tv:rStyle").value_or(-1))
                         .withCode(mark.number("tv:id").value_or(kNoId));
    const bool saysItself = cell.getKind() == known.kind && (cell.getSubKind() & known.end);
    if (!saysItself)
        cell.setKindAndSubKind(known.kind, known.end | (known.kind == CharKind::field ? kUsualMark : 0));
    // Field text needs marking only after a start whose style did not say so itself. A field end
    // switches this off, and bookmarks within the field leave it as it is.
    if (known.kind == CharKind::field) m_marksFieldText = !saysItself && known.end == kFieldStart;
    add(cell);
}

void Story::readRun(Element run) {
    const CTextChar attr = attrOf(run);
    // In older notes, the text after a line break is directly in the run.
    const bool hasOwnText = run.content().find_first_not_of(" \t\r\n") != std::string_view::npos;
    const auto& runs = m_format.node().children();
    // The run must be the last direct child of the tv:l, compared by node address. Text of its own
    // follows the breaks, so they are not at the end then.
    m_isAtEnd = !hasOwnText && !runs.empty() && &run.node() == runs.back().get();
    for (Element child : run.children()) readRunChild(child, attr);
    if (hasOwnText) appendText(run.content(), attr);
}

void Story::readRunChild(Element child, CTextChar attr) {
    const std::string_view name = child.name();
    if (name == "tv:t") {
        appendText(child.content(), attr);
    } else if (name == "tv:paraend") {
        addCharacter(kParagraphMark, attr);
    } else if (name == "tv:tab" || name == "tv:ptab") {
        addCharacter('\t', attr);
    } else if (name == "tv:char") {
        addCharacter(child.number(Element::kValue, 0, UINT16_MAX).value_or(' '), attr);
    } else if (name == "tv:br") {
        readBreak(child, attr);
    } else if (name == "tv:bulletText") {
        // attr is a copy, so the rest of the run does not become part of the label.
        attr.setKindAndSubKind(CharKind::text, kListLabel);
        appendText(child.content(), attr);
        addCharacter('\t', attr);
    } else if (name == "tv:TavloObj") {
        placeFrame(ReadNoteObject(m_reader, m_context, child), attr);
    } else if (name == "tv:tableAnchor") {
        // Taking the table out of the map keeps it from being added again at the end of the page.
        if (auto table = m_anchoredTables.extract(child.text("tv:id")))
            placeFrame(ReadTable(m_reader, m_context, table.mapped()), attr);
    } else if (const std::optional<CTextChar> mark =
                   m_reader.sideStories.readNoteMark(child, attr, m_context)) {
        add(*mark);
    } else {
        for (Element inner : child.children()) readRunChild(inner, attr);
    }
}

void Story::readBreak(Element element, CTextChar attr) {
    const bool isTyped = element.find("tv:type").has_value();
    if (const auto kind = element.choice(kBreaks, "tv:type")) {
        add(CTextChar::make(kParagraphMark, attr.attrIndex, CharKind::text, *kind));
    } else if (!isTyped && m_filled && m_filled->m_bParaEnd) {
        // The paragraph has already ended, so its mark is changed and no character is added.
        // Outside the body, or when the mark has a sub-kind, the break leaves nothing.
        CTextChar& mark = *m_filled->m_Chars.getLast();
        if (m_context.isBody && mark.getSubKind() == 0) mark.setSubKind(kPageBreak);
    } else if (!isTyped && endsParagraph()) {
        add(CTextChar::make(kParagraphMark, attr.attrIndex, CharKind::text, kPageBreak));
    } else {
        addCharacter(kLineBreak, attr);
    }
}

// Older notes have no types of breaks, and a page break is also the end of its paragraph. Such a paragraph
// ends with the text of a page, or the next line has another format.
bool Story::endsParagraph() const {
    if (!m_page || !m_isAtEnd) return false;
    const auto next = std::ranges::find_if(m_following, IsLine);
    // True also when no paragraph is open, as the break then stands alone in its own.
    if (next == m_following.end() || !m_isInParagraph) return true;
    return next->text("tv:pStyle") != m_format.text("tv:pStyle") ||
           next->text("tv:sStyle") != m_format.text("tv:sStyle");
}

// ---- Characters

CTextChar Story::attrOf(Element element) const {
    return m_reader.styles.charAttr(element.number("tv:rStyle").value_or(0));
}

CLine& Story::openLine() {
    if (m_line) return *m_line;
    m_line = m_lines->append(std::make_unique<CLine>());
    // One step tells whether this line starts the paragraph and notes that a paragraph is now
    // open.
    m_line->m_bParaStart = !std::exchange(m_isInParagraph, true);
    ReadLineFormat(m_format, m_reader.styles, *m_line);
    // add sets m_filled after this call, so it is null only for the first character of a tv:l. A
    // section is thus not read twice when one tv:l fills several lines.
    if (const Element section = m_format["tv:sectPr"]; section && m_context.isBody && !m_filled)
        m_line->m_pSection = m_reader.sideStories.readSection(section, m_context);
    return *m_line;
}

void Story::add(CTextChar cell) {
    m_filled = &openLine();
    m_line->m_Chars.add(cell);
    // The kind must be checked too: the code of an anchor is a frame id, which may equal that of a
    // paragraph mark.
    if (cell.code != kParagraphMark || !IsPlainTextCharacter(cell)) return;
    std::exchange(m_line, nullptr)->m_bParaEnd = true;
    m_isInParagraph = false;
}

void Story::addCharacter(int32_t code, const CTextChar& attr) {
    CTextChar cell = attr.withCode(code);
    // The style of a run may carry the kind of a mark or an anchor. Ordinary characters must not
    // keep it, as their code would then be taken for an id. List labels in a field keep their own
    // kind.
    if (m_marksFieldText && !IsListLabelChar(cell)) {
        cell.setKindAndSubKind(CharKind::field, kFieldText | kUsualMark);
    } else if (!IsPlainTextCharacter(cell)) {
        cell.setKindAndSubKind(CharKind::text, 0);
    }
    add(cell);
}

void Story::appendText(std::string_view text, const CTextChar& attr) {
    // Each UTF-16 unit is a character here, so U+1F600 becomes two, D83D and DE00.
    for (char16_t unit : Utf8ToUtf16(text)) addCharacter(unit, attr);
}

void Story::placeFrame(std::unique_ptr<CFrame> made, const CTextChar& attr) {
    if (!made) return;
    // The document takes the frame first, then its id becomes the code of the anchor.
    CFrame& frame = m_reader.addFrame(m_reader.document.m_Frames, std::move(made));
    CTextChar anchor = attr.withCode(frame.getId());
    if (anchor.getKind() != CharKind::anchor) anchor.setKindAndSubKind(CharKind::anchor, 0);
    add(anchor);
    frame.m_pAnchorLine = m_line;
    // The anchor was just added, so it is the last character of the line.
    frame.m_nAnchorIndex = m_line->getCharCount() - 1;
    m_line->m_Holds.table |= frame.getTable() && frame.isInline();
}

}  // namespace kx::note
