/*
 * Turns paragraphs of the model into the blocks and runs of WordprocessingML below one container
 * element. A plain text goes through writeText; a text with sections goes through startSections
 * and then writeSection, once for each section in order. Either way writeKept may first take
 * paragraphs over from the file, and what it declines goes to writeParagraph, which sets the state
 * of the paragraph, writes the blocks that must stand in front and hands the characters to
 * writeChar. Letters gather in m_text until the look changes or something else follows. The w:p is
 * made when first needed, so a paragraph that holds just a table leaves no empty one behind. Ids
 * and open ranges are in m_save, which outlasts a single text.
 */
#include "engine/ooxml/writer/docx/story.h"

#include <algorithm>
#include <charconv>

#include "engine/common/scoped_value.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/text/scripts.h"
#include "engine/common/text/utf8.h"
#include "engine/office/common/line_heights.h"
#include "engine/office/common/word_codes.h"
#include "engine/office/word/file_marks.h"
#include "engine/office/word/framed_paragraphs.h"
#include "engine/office/word/note_marks.h"
#include "engine/office/word/paragraph_end.h"
#include "engine/office/word/paragraph_text.h"
#include "engine/office/word/shade_padding.h"
#include "engine/ooxml/writer/docx/framed_paragraphs.h"
#include "engine/ooxml/writer/docx/kept_markup.h"
#include "engine/ooxml/writer/docx/named_styles.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/export/address_links.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/style_list.h"

namespace kx::docx_writer {
namespace {

// The label of a list item counts as plain text too. It is left out here, so that it decides
// neither the size nor the script by which the lines are spaced.
bool IsTextOfParagraph(const CTextChar& cell) { return IsPlainTextCharacter(cell) && !IsListLabelChar(cell); }

// The mark of a paragraph without text.
const CCharAttr& LookOfLargestText(const CWpDocument& document, std::span<const CTextChar> chars,
                                   const CTextChar& mark) {
    // Sizes are compared strictly, so the first of several equal ones wins: with sizes 10, 14 and
    // 14, the look of the second character is returned.
    const CCharAttr* largest = nullptr;
    for (const CTextChar& cell : chars) {
        const CCharAttr& look = document.getCharAttr(cell);
        if (IsTextOfParagraph(cell) && (!largest || look.size > largest->size)) largest = &look;
    }
    return largest ? *largest : document.getCharAttr(mark);
}

// Pictures alone in a paragraph need no more room than they take.
FileLineSpacing LineSpacingOf(const CWpDocument& document, const CParaAttr& attr,
                              std::span<const CTextChar> chars, const CTextChar& mark) {
    // One East Asian character is enough to choose that script for the whole paragraph. Of the
    // frames, those in the line count, as floating ones take no room in it.
    bool hasText = false, hasObject = false;
    FontScript script = FontScript::latin;
    for (const CTextChar& cell : chars) {
        const CFrame* frame = cell.getAnchoredFrame(&document);
        hasObject = hasObject || (frame && frame->isInline());
        if (!IsTextOfParagraph(cell)) continue;
        hasText = true;
        if (UsesEastAsianFont(cell.code)) script = FontScript::eastAsian;
    }
    // A percentage would scale the line with the height of the picture, so it is replaced by
    // single spacing. Other rules, and formats for which IsSpacedAsInFile holds, are converted as
    // usual even for pictures alone.
    if (hasObject && !hasText && attr.lineRule == LineRule::percent && !IsSpacedAsInFile(attr))
        return {FileLineSpacing::Rule::automatic, kSingleLineSpacing, 0};
    return GetFileLineSpacing(document, attr, LookOfLargestText(document, chars, mark), script);
}

// A frame without text of its own counts as well, once one of the frames it holds has some.
bool HoldsText(const CWpDocument& document, const CFrame& frame) {
    const auto hasText = [](const CFrame* each) { return each->getTextBody() && !each->isPlainTextEmpty(); };
    return hasText(&frame) || std::ranges::any_of(frame.getHeldFrames(document), hasText);
}

// Edits may leave marks in front of it.
void PutLabelFirst(std::vector<CTextChar>& chars) {
    // The first stretch of label characters moves to the front and the order of the rest stays:
    // mark, L1, L2, text becomes L1, L2, mark, text. Without a label, the range to rotate has
    // nothing behind its middle and nothing moves.
    const auto first = std::ranges::find_if(chars, IsListLabelChar);
    std::rotate(chars.begin(), first, std::find_if_not(first, chars.end(), IsListLabelChar));
}

bool IsInlineTable(const CFrame& frame) { return frame.getTable() && frame.isInline(); }

// What is in front of the first table in a text, or in front of its end.
struct Opening {
    // The order of the tests matters. An inline table ends the scan, floating tables come next,
    // then frames for framed paragraphs, then other floating frames; inline frames and plain
    // characters fall through to the content. Marks of the bookmark kind are no content, and of
    // these just the file's field marks are noted.
    Opening(const CWpDocument& document, std::span<const CTextChar> text, bool mayFrameParagraphs) {
        const word::FileMarks* marks = word::FileMarks::of(document);
        for (const CTextChar& cell : text) {
            CFrame* frame = cell.getAnchoredFrame(&document);
            endsAtTable = frame && IsInlineTable(*frame);
            if (endsAtTable) return;
            if (frame && frame->getTable())
                tables.push_back(frame);
            else if (frame && mayFrameParagraphs && word::NeedsFramedParagraphs(document, *frame))
                framed.push_back(frame);
            else if (frame && !frame->isInline())
                hasDrawings = true;
            else if (cell.getKind() != CharKind::bookmark)
                hasContent = true;
            else if (const word::FileMark* mark = marks ? marks->find(cell.code) : nullptr)
                hasFieldSigns |= mark->kind == word::FileMark::Kind::field;
        }
    }

    std::vector<CFrame*> tables;  // that float, as the drawings do
    std::vector<CFrame*> framed;  // whose text becomes framed paragraphs
    bool hasDrawings = false, hasContent = false, endsAtTable = false;
    bool hasFieldSigns = false;  // which must be in a paragraph, though they take no room
};

// Readers may drop spaces at the ends of a text without xml:space. A space at any place sets it,
// which is simpler than looking at both ends and changes nothing for inner ones.
void AddText(XmlElementNode& run, std::string_view element, std::u16string_view text) {
    XmlElementNode& node = run.addChildElement(element).addText(text);
    if (text.find(u' ') != text.npos) node.addAttribute("xml:space", "preserve");
}

// Programs without the symbol font find a sign in another one only where it is called so.
void AddSign(XmlElementNode& run, const RefString& font, char16_t code) {
    // Four digits hold any 16-bit code, so the conversion cannot run out of room. No zeros are put
    // in front, and none are needed: moveTextTo passes codes from F000 to F0FF, such as "f0b7".
    char digits[4];
    const char* end = std::to_chars(digits, std::end(digits), uint16_t{code}, 16).ptr;
    run.addChildElement("w:sym")
        .addAttribute("w:font", font)
        .addAttribute("w:char", std::string_view(digits, end));
}

}  // namespace

// Comments that are open now belong to the text around this one, and openCommentsOfText leaves
// them out. A table cell does not end comments at its own end, as a range may go on in the next
// cell.
StoryWriter::StoryWriter(PartWriter& part, XmlElementNode& container, XmlSource inFile)
    : m_part(part),
      m_save(part.save),
      m_container(container),
      m_inFile(inFile),
      m_commentsAround(m_save.openComments),
      m_endsComments(container.name() != "w:tc" && inFile.name() != "tc") {}

void StoryWriter::writeText(std::span<const Paragraph> paragraphs) {
    // writeKept wants a place for section properties, which such a text does not have.
    std::unique_ptr<XmlElementNode> noSection;
    findOrigins({&paragraphs, 1});
    for (std::span<const Paragraph> rest = paragraphs; !rest.empty();) {
        // The result is the number of paragraphs taken over. Zero means that the first one has to
        // be written anew, and the step of at least one below keeps the loop moving.
        const size_t kept = writeKept(rest, noSection);
        // Set before writeParagraph, which looks ahead: the look of the mark and the writing of a
        // page break depend on what follows.
        m_following = rest.subspan(1);
        if (kept == 0) writeParagraph(rest.front(), m_following.empty());
        rest = rest.subspan(std::max<size_t>(kept, 1));
    }
    closeBlocks();
    // A table cell must end with a paragraph, so a table at the end of a text is followed by one
    // without height, unless the text ends as it does in the file.
    if (m_lastBlock != Block::paragraph && !endsAsInFile()) writeEmptyParagraph();
}

// Must be called before the first writeSection. The origins are looked up for all sections
// together, and m_laterSections is a view of the caller's spans, which have to live until the last
// section is written.
void StoryWriter::startSections(std::span<const std::span<const Paragraph>> sections) {
    findOrigins(sections);
    m_laterSections = sections;
}

void StoryWriter::writeSection(std::span<const Paragraph> paragraphs,
                               std::unique_ptr<XmlElementNode> properties) {
    // From here on it holds the sections behind this one, so empty means that this is the last.
    m_laterSections = m_laterSections.subspan(1);
    bool isAsInFile = false;
    m_lastBlock = Block::none;
    // A comment may reach into the next section. Properties are passed for a section that ends
    // before the text does, so comments are ended where there are none.
    m_endsComments = !properties;
    for (std::span<const Paragraph> rest = paragraphs; !rest.empty();) {
        const size_t kept = writeKept(rest, properties);
        // After the loop this tells whether the end of the section was taken over, and so needs no
        // paragraph added.
        isAsInFile = kept > 0;
        m_following = rest.subspan(1);
        const bool isLast = m_following.empty();
        // The properties go into the last paragraph if it holds text or is alone in the section.
        // Otherwise they stay in `properties`, and a paragraph without height takes them at the
        // end.
        if (!isAsInFile && isLast &&
            (paragraphs.size() == 1 || word::HoldsText(rest.front().getChars(m_save.document))))
            m_section = std::move(properties);
        if (!isAsInFile) writeParagraph(rest.front(), isLast);
        rest = rest.subspan(std::max<size_t>(kept, 1));
        // Flushed between finished blocks, because an open paragraph or block still gets children.
        // This keeps a long text from piling up in memory.
        if (m_blocks.empty() && !m_paragraph) m_part.flush(m_container);
        ProgressTick();
        YieldToNextTask();
    }
    if (m_laterSections.empty()) {
        closeBlocks();
        endBookmarks();
    }
    // Still set if the last paragraph produced no w:p to hold it, for example because it was just
    // a table. The properties then go into an added paragraph, like those that were held back
    // above.
    if (m_section) properties = std::move(m_section);
    if (!properties && (isAsInFile || m_lastBlock == Block::paragraph)) return;
    XmlElementNode& last = writeEmptyParagraph();
    if (properties) last.appendChild(std::move(properties));
}

// ---- Paragraphs

void StoryWriter::writeParagraph(const Paragraph& source, bool isLast) {
    // Has to come first: it sets m_line, m_chars and m_mark, which the steps below read. The spans
    // used from here on are views of m_chars, so its size must not change before the paragraph is
    // finished.
    const bool hasEnd = startParagraph(source);
    std::span<const CTextChar> text = m_chars;
    const auto label = text.first(std::ranges::find_if_not(text, IsListLabelChar) - text.begin());
    const bool isItem = findList(label);
    if (isItem) text = text.subspan(label.size());

    const KeptLead lead = findKeptLead(text);
    {
        const ScopedValue inLead(m_markupHas, lead.count > 0 ? m_origin.block : nullptr);
        startBlocks(text);
    }
    if (lead.count > 0) writeKeptLead(lead, text);
    // Whichever way the lead was written, its characters are cut off here, so that writeOpening
    // and writeContent do not write them a second time.
    text = text.subspan(lead.count > 0 ? lead.count : writeChangedLead(text));
    writeOpening(text, isItem);
    writeContent(text);
    // New texts end with a break that has no page behind it.
    const bool hasBreak = hasEnd && (!isLast || (m_save.file && m_laterSections.empty())) && writePageBreak();
    // The text is ended but the paragraph is not: m_paragraph stays set, and the next call of
    // writeParagraph adds its runs to the same w:p.
    if (hasBreak && goesOnBehindBreak()) return endText();
    // Done while the paragraph is open, so that the ends and references stand in it. The loop runs
    // over a set of its own, as endComment erases from m_save.openComments.
    if (isLast && m_endsComments)
        for (const int32_t id : openCommentsOfText()) endComment(id);
    endParagraphAndSection(text);
}

// Returns whether the paragraph has an end of its own, which is then no longer among its characters.
bool StoryWriter::startParagraph(const Paragraph& source) {
    m_line = source.firstLine;
    m_origin = m_origins.find(source);
    m_continuesItem = false;
    m_lastKept = nullptr;
    m_chars = source.getChars(m_save.document);
    // findList looks for a label at the very start, so the label has to be there before the
    // paragraph is taken apart.
    PutLabelFirst(m_chars);
    putLeadFirst();
    takeLook(m_chars);
    // The text must have at least one character. The mark is made from the last one before that is
    // removed, as writePageBreak later asks the mark which kind of break it was.
    m_mark = m_chars.back().withCode(kParagraphMark);
    m_mark.attrIndex = word::EndAttributeInFile(m_save.document, m_chars, m_following);
    const bool hasEnd = IsLineBreakChar(m_chars.back());
    if (hasEnd) m_chars.pop_back();
    return hasEnd;
}

// Returns whether the label is written as that of a list; otherwise it is text.
bool StoryWriter::findList(std::span<const CTextChar> label) {
    // Three cases are tried in turn: the item is still in its list of the file, another list of
    // the file fits, or a list is registered for it. In the first case m_list stays empty though
    // the result is true, so an empty m_list alone does not mean plain text.
    const bool isInSameList = hasListOfFile();
    m_list = label.empty() || isInSameList ? std::nullopt : findListOfFile();
    if (!m_list && !label.empty() && !isInSameList)
        m_list = m_save.numberingInstances.registerNumbering(m_part.name(), *m_line, label, m_mark);
    const bool isItem = m_list || isInSameList;
    const docx::ParagraphLook now(*m_line, m_mark);
    const auto isAsInFile = [&](const docx::ParagraphLook& old) {
        return old.mark == now.mark && old.label == now.label;
    };
    // The look of the mark also shows in the label. It is kept if the item is in the same list
    // with the same mark and label as before, and adjusted otherwise. isInSameList is tested
    // first, because m_origin.block is read behind it.
    if (isItem && !(isInSameList && isAsInFile(m_origin.block->look)))
        m_mark.attrIndex = word::EndAttributeOfItem(m_save.document, m_mark.attrIndex, m_chars);
    return isItem;
}

// Floating tables and framed paragraphs are written before the paragraph in which they are anchored.
void StoryWriter::writeOpening(std::span<const CTextChar> text, bool isItem) {
    // Within a text box no frame is turned into framed paragraphs; it is then sorted as a drawing
    // or as content.
    const Opening opening(m_save.document, text, !m_part.inTextBox());
    std::vector<CFrame*> loose;
    // These frames are found by their line and not by a character in the text, so writeContent
    // will not come across them.
    for (auto [at, end] = m_save.text.looseFrames.equal_range(m_line); at != end; ++at)
        loose.push_back(at->second);
    // A table is a sibling of the paragraph and writeTable ends any open one, so the tables have
    // to be written before paragraph() is called below.
    for (CFrame* table : opening.tables) writeTable(*table);
    for (CFrame* frame : loose)
        if (frame->getTable()) writeTable(*frame);
    for (CFrame* frame : opening.framed) {
        // A writer of its own, since the text of the frame has its own state. It is given no place
        // in the file, and its endParagraph adds m_framePr to the paragraphs it writes.
        StoryWriter paragraphs(m_part, container(), {});
        paragraphs.m_framePr = FramePropertiesOf(m_save.document, *frame);
        paragraphs.writeText(CollectParagraphs(frame->getFirstLine()));
        m_lastBlock = Block::paragraph;
    }
    // Remembered, so that writeFrame passes over these frames when their anchors come up among the
    // characters.
    m_framed = opening.framed;

    // An item needs its paragraph for the label, and a text without an inline table needs one even
    // if it is empty. In front of a table, one without height is made if there are just drawings,
    // field signs or loose frames to hold. If there is content, its first run makes an ordinary
    // paragraph.
    if (isItem || !opening.endsAtTable)
        paragraph();
    else if (!opening.hasContent && (opening.hasDrawings || opening.hasFieldSigns || !loose.empty()))
        m_paragraph = &addThinParagraph();
    // Tables among them have been written above, and writeFrame returns at once for those.
    for (CFrame* frame : loose) writeFrame(*frame);
}

void StoryWriter::writeContent(std::span<const CTextChar> text) {
    bool followsTable = false;
    // startLink stores pointers to these links in m_links, so the vector must stay as it is until
    // the last of them has ended.
    const std::vector<AddressLink> addresses = FindAddressLinks(text);
    auto address = addresses.begin();
    // The rest is a member, because writing one character can use up more: takeNoteSign takes the
    // letters of a note's sign from it.
    for (m_rest = text; !m_rest.empty();) {
        const bool isAtAddress = address != addresses.end() && m_rest.data() == address->text.data();
        // An address found in the text becomes a link where no link of the model and no field of
        // the file is open, since links must not be nested.
        if (isAtAddress && m_links.empty() && m_fileFields.empty()) startLink(address->link);
        const CTextChar cell = m_rest.front();
        m_rest = m_rest.subspan(1);
        if (CFrame* frame = cell.getAnchoredFrame(&m_save.document)) {
            // Comes before writeChar, so that a paragraph is there when the drawing asks for its
            // parent. A floating table is written by this call, and writeFrame then skips it.
            if (followsTable && !frame->isInline()) hangBehindTable(*frame);
            followsTable |= IsInlineTable(*frame);
        }
        writeChar(cell);
        // Those in a formula are passed over with it.
        for (; address != addresses.end() && m_rest.data() >= address->text.data() + address->text.size();
             ++address)
            if (std::ranges::count(m_links, &address->link) > 0) endLink(address->link);
    }
    endText();
}

// Outside the body, a break means a new line.
bool StoryWriter::writePageBreak() {
    const bool isPage = IsPageBreakChar(m_mark);
    if (m_container.name() != "w:body" || !(isPage || IsColumnBreakChar(m_mark))) return false;
    // If what follows begins a page by itself, a break as well would leave an empty page between
    // them.
    if (isPage && word::IsPageBegunBy(m_save.document, m_following)) return false;
    newRun(m_mark.attrIndex).addChildElement("w:br").addAttribute("w:type", isPage ? "page" : "column");
    return true;
}

// A break within a paragraph of the file divides it in the model. What follows the break stays in the
// paragraph: other programs leave room for the end of one.
bool StoryWriter::goesOnBehindBreak() const {
    const bool isDivided = m_origin.isOwn && m_origin.block->paragraphs > 1 && m_element && !m_joined;
    // A following paragraph that is taken over from the file is written as its own block, so it
    // cannot be joined to this one.
    if (!isDivided || m_following.empty() || m_origins.isKept(m_following.front())) return false;
    const CLine& next = *m_following.front().firstLine;
    // A copy without the page break before, which stands for the format that the next paragraph
    // must have. Its own w:pPr is not written when it is joined, so any other difference in style,
    // list or format would be lost.
    CParaAttr format = m_save.document.m_ParaAttrPool.get(m_line->m_nParaAttr);
    format.pageBreakBefore = false;
    if (next.m_nStyleId != m_line->m_nStyleId || next.m_nBulletId != 0 ||
        m_save.document.m_ParaAttrPool.get(next.m_nParaAttr) != format ||
        m_save.text.looseFrames.contains(&next))
        return false;
    // Looked at without its end, as writeParagraph will see it.
    std::vector<CTextChar> text = m_following.front().getChars(m_save.document);
    if (IsLineBreakChar(text.back())) text.pop_back();
    const Opening opening(m_save.document, text, !m_part.inTextBox());
    // Something must follow the break. Tables and framed paragraphs are blocks of their own and
    // would end the paragraph that is meant to go on.
    return (opening.hasContent || opening.hasDrawings) && opening.tables.empty() && opening.framed.empty() &&
           !opening.endsAtTable && !hasBlockMarks(m_chars) && !hasBlockMarks(text);
}

void StoryWriter::endParagraphAndSection(std::span<const CTextChar> text) {
    // The set is emptied before the loop, so each id is referred to once. Without a paragraph the
    // ids stay and wait for a later one.
    if (m_paragraph)
        for (const int32_t id : std::exchange(m_save.unreferredComments, {})) referToComment(id);
    // If the file has the end of the section in markup of its own, m_section is held back here and
    // left to writeKeptSectionEnd, which follows once the blocks are closed.
    const bool endsApart = m_section && m_origin.isOwn && !m_origin.block->sectionEnd.isEmpty();
    // The first child is the w:pPr, which is made together with the paragraph. This has to happen
    // before endParagraph, which lets go of m_paragraph.
    if (m_paragraph && m_section && !endsApart)
        m_paragraph->children().front()->appendChild(std::move(m_section));
    endParagraph();
    endBlocks(text);
    if (endsApart) writeKeptSectionEnd();
}

// What floats behind a table in the same paragraph gets one without height, unless text follows.
void StoryWriter::hangBehindTable(CFrame& frame) {
    const auto takesRoom = [&](const CTextChar& cell) {
        const CFrame* other = cell.getAnchoredFrame(&m_save.document);
        return other ? other->isInline() : IsPlainTextCharacter(cell);
    };
    if (frame.getTable()) writeTable(frame);
    // If something that takes room still follows, no thin paragraph is made. The frame then gets
    // the ordinary one from runParent and shares it with that text.
    if (!m_paragraph && std::ranges::none_of(m_rest, takesRoom)) m_paragraph = &addThinParagraph();
}

XmlElementNode& StoryWriter::paragraph() {
    // Made at the first call and kept until endParagraph, so that runs, links and marks can ask
    // for it as often as they like.
    if (m_paragraph) return *m_paragraph;
    m_paragraph = &container().addChildElement("w:p");
    m_lastBlock = Block::paragraph;
    // Where m_joined is set, its format and mark stand in for those of the line and of m_mark.
    const int32_t attrIndex = m_joined ? m_joined->paraAttr : m_line->m_nParaAttr;
    const CParaAttr& attr = m_save.document.m_ParaAttrPool.get(attrIndex);
    const CCharAttr& mark = m_save.document.m_CharAttrPool.get(m_joined ? m_joined->mark : m_mark.attrIndex);
    if (std::unique_ptr<XmlElementNode> kept = keptFormat()) {
        m_paragraph->appendChild(std::move(kept));
        return *m_paragraph;
    }
    XmlElementNode& properties = m_paragraph->addChildElement("w:pPr");
    // With a named style, just the differences from it are written. Without one, the whole format
    // is written, below a style that is made for this attribute index.
    if (m_style) {
        AddValue(properties, "w:pStyle", m_style->id);
        WriteChangedFormat(properties, attr, *m_style, m_part.tableFormats, takeNumbering(), spacingOf(attr));
        writeMarkLook(properties.addChildElement("w:rPr"), mark);
        return *m_paragraph;
    }
    writeWholeFormat(properties, attrIndex, mark, takeNumbering());
    return *m_paragraph;
}

// In a style that only holds it (docx_reader/parts/format_styles.h). `numbering` may be null.
void StoryWriter::writeWholeFormat(XmlElementNode& properties, int32_t attrIndex, const CCharAttr& mark,
                                   std::unique_ptr<XmlElementNode> numbering) {
    const CParaAttr& attr = m_save.document.m_ParaAttrPool.get(attrIndex);
    // The children follow the order that the schema prescribes for w:pPr: style, numbering, tabs,
    // direction, spacing, indents and, last, the look of the mark.
    AddValue(properties, "w:pStyle", m_save.paragraphStyle(attrIndex));
    if (numbering) properties.appendChild(std::move(numbering));
    WriteTabs(properties, attr);
    if (attr.rightToLeft) properties.addChildElement("w:bidi");
    properties.appendChild(spacingOf(attr));
    Indents::of(attr).write(properties);
    writeRunProperties(properties.addChildElement("w:rPr"), m_save.document, mark);
}

void StoryWriter::writeMarkLook(XmlElementNode& properties, const CCharAttr& mark) const {
    // Without a named style, the mark is compared with the standard style.
    const NamedStyle& named = m_style ? *m_style : m_save.namedStyles.standard();
    const CCharAttr& style = named.look->charFormat.attr;
    if (m_part.tableFormats)
        WriteTableText(properties, m_save.document, mark, *m_part.tableFormats, style);
    else
        WriteChangedRunProperties(properties, m_save.document, mark, style);
}

std::unique_ptr<XmlElementNode> StoryWriter::takeNumbering() {
    const bool isHidden = m_joined && m_joined->list == 0;
    if (isHidden && m_joined->hiddenList == 0) return nullptr;
    // m_list is taken out, not copied. If an inline table divides an item, the second w:p finds it
    // empty and does not get a number again.
    const std::optional<DocxNumberingList::Reference> list =
        isHidden
            ? m_save.numberingInstances.listOfHidden(m_part.name(), m_joined->hiddenList, m_joined->level)
            : std::exchange(m_list, std::nullopt);
    auto numbering = std::make_unique<XmlElementNode>("w:numPr");
    if (!list) {
        constexpr int64_t kNoList = 0;
        // A style can bring its own list, which w:numId 0 turns off. If it has none, there is
        // nothing to turn off and w:numPr is left out.
        if (!m_style || !m_style->isInList) return nullptr;
        AddNumber(*numbering, "w:numId", kNoList);
        return numbering;
    }
    AddNumber(*numbering, "w:ilvl", static_cast<int64_t>(list->level));
    AddNumber(*numbering, "w:numId", static_cast<int64_t>(list->numId));
    return numbering;
}

void StoryWriter::endParagraph() {
    // Comes first, because the gathered text still needs the paragraph, or even makes it. Without
    // text and paragraph the rest is just a reset, so writeTable can call this at any time.
    endText();
    if (m_paragraph && m_formerFormat)
        m_paragraph->children().front()->appendChild(std::move(m_formerFormat));
    if (m_paragraph && !m_framePr.empty()) placeInFrame(*m_paragraph->children().front());
    m_look.clear();
    m_lookMark = 0;
    m_paragraph = nullptr;
    closeElements();
}

std::unique_ptr<XmlElementNode> StoryWriter::spacingOf(CParaAttr attr) const {
    // Without a named style, the file gets one for this very format.
    const CParaAttr ofStyle = m_style ? m_style->look->paraFormat.attr : attr;
    // `attr` is a copy and is changed after ofStyle has been taken from it. The spaces are thus
    // compared below with those that the style has in the file.
    word::SettleAutomaticSpaces(m_save.document, *m_line, attr);
    auto spacing = std::make_unique<XmlElementNode>("w:spacing");
    const CParaAttr seen = getSeenFormat(m_save.document, *m_line);
    const auto addSpace = [&](const std::string& name, ParaSpace side, int32_t padding) {
        // Without a named style, neighbours that look different have different styles in the file.
        const bool isHidden = !m_style && attr.dropsSpaceBetween && seen.*side.length == 0;
        // The padding of a shade already takes part of the space: a length of 240 with a padding
        // of 40 gives 200. With a padding of 300 the result is -60, which is written as 0 if the
        // style has a space or in a table, and not at all otherwise.
        const int32_t space = isHidden ? 0 : attr.*side.length - padding, inStyle = ofStyle.*side.length;
        if (space > 0 || inStyle > 0 || m_part.tableFormats)
            spacing->addIntAttribute(name, std::max(space, 0));
        if (attr.*side.isAutomatic) return void(spacing->addIntAttribute(name + "Autospacing", 1));
        if (space == inStyle && !(ofStyle.*side.isAutomatic)) return;
        // The Lines and Autospacing attributes of a style outrank the plain length, so each one
        // that the style has is set to 0. Otherwise the length written above would have no effect.
        for (const char* unit : {"Lines", "Autospacing"})
            if (m_style && m_style->relativeLengths.contains(name + unit))
                spacing->addIntAttribute(name + unit, 0);
    };
    const word::ShadePadding padding = word::FindShadePadding(m_save.document, *m_line);
    addSpace("w:before", kSpaceBefore, padding.above);
    addSpace("w:after", kSpaceAfter, padding.below);
    WriteLineSpacing(*spacing, LineSpacingOf(m_save.document, attr, m_chars, m_mark));
    return spacing;
}

// A paragraph without height that only the format requires.
XmlElementNode& StoryWriter::addThinParagraph() {
    // Line heights are in twentieths of a point, so 20 with the rule "exact" is one point. The new
    // paragraph does not become m_paragraph by itself; callers that want to write into it assign
    // it.
    constexpr int32_t kOnePoint = 20;
    m_lastBlock = Block::paragraph;
    XmlElementNode& added = container().addChildElement("w:p");
    added.addChildElement("w:pPr")
        .addChildElement("w:spacing")
        .addIntAttribute("w:before", 0)
        .addIntAttribute("w:after", 0)
        .addIntAttribute("w:line", kOnePoint)
        .addAttribute("w:lineRule", "exact");
    return added;
}

// Returns its properties.
XmlElementNode& StoryWriter::writeEmptyParagraph() { return *addThinParagraph().children().front(); }

// Two inline tables do not stand apart. For others, one difference in reference or position is
// enough, such as 100 and 200 in m_nPosX, and an inline table always differs from a floating one.
static bool StandApart(const CFrame& table, const CFrame& next) {
    const auto placeOf = [](const CFrame& frame) {
        return std::tuple(frame.isInline(), frame.m_nHorzRelative, frame.m_nVertRelative, frame.m_nPosX,
                          frame.m_nPosY);
    };
    return !(table.isInline() && next.isInline()) && placeOf(table) != placeOf(next);
}

// Two tables at one place without a paragraph between them would be merged.
void StoryWriter::writeTable(CFrame& table) {
    endParagraph();
    // Where m_lastTable is null, the place of the table in front is unknown, so the separating
    // paragraph is written to be sure.
    if (m_lastBlock == Block::table && !(m_lastTable && StandApart(*m_lastTable, table)))
        writeEmptyParagraph();
    startBlocksAround(table);
    // If WriteTable reports that it wrote nothing, the last block stays what it was, and a later
    // table is compared with the right one.
    if (WriteTable(m_part, container(), table, m_save.document.m_ParaAttrPool.get(m_line->m_nParaAttr),
                   findTableInFile(table))) {
        m_lastBlock = Block::table;
        m_lastTable = &table;
        m_continuesItem = table.isInline() && m_line->m_nBulletId != 0;
    }
}

// ---- Runs

XmlElementNode& StoryWriter::runParent() {
    // Called for each run. The w:hyperlink is made for the first run within a link and reused
    // until closeElements, so a link without content leaves no element. Of several open links, the
    // one started last counts.
    if (m_links.empty()) return wrapped(paragraph());
    if (m_linkElement) return wrapped(*m_linkElement);
    m_linkElement = &paragraph().addChildElement("w:hyperlink");
    const std::string address = m_part.addressOf(*m_links.back());
    // An address such as "#chapter" leads to a bookmark of this document and becomes the anchor
    // "chapter". Any other address needs a relationship of the part.
    if (address.starts_with('#'))
        m_linkElement->addAttribute("w:anchor", address.substr(1));
    else
        m_linkElement->addAttribute("r:id", m_part.relateAddress(address));
    keepLinkAttributes(*m_linkElement);
    return wrapped(*m_linkElement);
}

XmlElementNode& StoryWriter::newRun(int32_t attrIndex) {
    XmlElementNode& run = runParent().addChildElement("w:r");
    addRunProperties(run, attrIndex);
    return run;
}

void StoryWriter::addRunProperties(XmlElementNode& run, int32_t attrIndex) {
    // Properties kept from the file are used whole and replace everything below. Either way they
    // are inserted at 0, because w:rPr must be the first child of a run.
    if (std::unique_ptr<XmlElementNode> kept = keptRunProperties(attrIndex))
        return void(run.insertChild(0, std::move(kept)));
    XmlElementNode& properties = run.insertChild(0, std::make_unique<XmlElementNode>("w:rPr"));
    // Elements kept from the file may state effects by themselves. Those bits are gathered and
    // left out in writeLook, so that no effect is written twice.
    std::vector<std::unique_ptr<XmlElementNode>> kept = keptLook(attrIndex);
    uint16_t toldEffects = 0;
    for (const std::unique_ptr<XmlElementNode>& element : kept) toldEffects |= ToldEffect(*element);
    writeLook(properties, attrIndex, toldEffects);
    for (std::unique_ptr<XmlElementNode>& element : kept) properties.appendChild(std::move(element));
}

void StoryWriter::writeLook(XmlElementNode& properties, int32_t attrIndex, uint16_t toldEffects) {
    CCharAttr attr = m_save.document.m_CharAttrPool.get(attrIndex);
    attr.effects &= ~toldEffects;
    if (m_style) {
        // `inherited` gathers what the styles of paragraph and text give together, while `ofText`
        // gets the character style alone. Both are needed to find the effects that the two turn on
        // at once.
        CCharAttr inherited = m_style->look->charFormat.attr, ofText = {};
        const uint16_t ofParagraph = inherited.effects;
        if (const std::string style = m_save.namedStyles.layOver(inherited, attr.styleId); !style.empty()) {
            AddValue(properties, "w:rStyle", style);
            m_save.namedStyles.layOver(ofText, attr.styleId);
        }
        // Some programs turn off what both styles turn on, so the text says itself whether it is bold.
        const uint16_t ofBoth = ofParagraph & ofText.effects & (kBold | kItalic | kStrikeThrough);
        // For effects in both styles, the inherited bit is set to the opposite of the text's own.
        // If both are bold, bold text finds "not bold" here and other text finds "bold", so there
        // is a difference either way and it is written.
        inherited.effects = static_cast<uint16_t>((inherited.effects & ~ofBoth) | (~attr.effects & ofBoth));
        // These bits were taken from `attr` above. They have to go here too, or the kept effects
        // would look as if the text had turned them off.
        inherited.effects &= ~toldEffects;
        if (m_part.tableFormats)
            return WriteTableText(properties, m_save.document, attr, *m_part.tableFormats, inherited);
        // m_text still holds the letters of this run, since endText makes the run before
        // moveTextTo clears them.
        return WriteChangedRunProperties(properties, m_save.document, attr, inherited,
                                         docx::LetterKinds::of(m_text).complex, Background::highlight);
    }
    AddValue(properties, "w:rStyle", m_save.characterStyle(attrIndex));
    if (m_part.tableFormats) return WriteTableText(properties, m_save.document, attr, *m_part.tableFormats);
    // Written explicitly, since other programs ignore character styles in text boxes, or give priority to
    // those of tables.
    writeRunProperties(properties, m_save.document, attr, Toggles::whereOn, {}, Background::highlight);
    if (attr.rightToLeft) properties.addChildElement("w:rtl");
}

void StoryWriter::writeChar(const CTextChar& cell) {
    const bool isText = IsPlainTextCharacter(cell);
    if (isText && cell.code >= u' ' && cell.code != kSoftHyphen && !IsFieldResultChar(cell))
        return appendText(cell.attrIndex, CharInFile(m_save.document, cell));
    // What follows becomes an element of its own, so the letters gathered in front of it have to
    // be written first to keep the order.
    endText();
    if (IsFieldResultChar(cell) && (cell.getSubKind() & kPageNumberText)) {
        writePageNumber(cell);
    } else if (IsFieldResultChar(cell)) {
        AddText(newRun(cell.attrIndex), "w:t", getGeneratedText(m_save.document, nullptr, cell));
    } else if (isText) {
        // Other control characters have no case here and are dropped, as XML 1.0 cannot hold most
        // of them.
        if (cell.code == u'\t') newRun(cell.attrIndex).addChildElement("w:tab");
        if (cell.code == kSoftHyphen) newRun(cell.attrIndex).addChildElement("w:softHyphen");
        if (IsLineEndChar(cell)) newRun(cell.attrIndex).addChildElement("w:br");
    } else if (cell.getKind() == CharKind::note) {
        writeNoteMark(cell);
    } else if (cell.getKind() == CharKind::bookmark) {
        if (word::FileMarks::isId(cell.code))
            writeFileMark(cell);
        else
            writeBookmark(cell);
    } else if (cell.getKind() == CharKind::field) {
        writeFieldMark(cell);
    } else if (CFrame* frame = cell.getAnchoredFrame(&m_save.document)) {
        if (frame->getTable() && frame->isInline())
            writeTable(*frame);
        else
            writeFrame(*frame);
    }
}

void StoryWriter::appendText(int32_t attrIndex, char16_t code) {
    // A low surrogate stays with the text in front even if its attribute differs, because half a
    // pair in each of two runs would be no valid text. The run keeps the look of the first half.
    if (attrIndex != m_textAttr && !IsLowSurrogate(code)) endText();
    if (m_text.empty()) m_textAttr = attrIndex;
    m_text += code;
}

void StoryWriter::endText() {
    // Nothing gathered means no run, so this can be called at any point without leaving empty
    // ones.
    if (!m_text.empty()) moveTextTo(newRun(m_textAttr));
}

void StoryWriter::moveTextTo(XmlElementNode& run) {
    const CCharAttr& look = m_save.document.m_CharAttrPool.get(m_textAttr);
    const bool hasSigns = HasSymbolFont(m_save.document, look);
    const auto isSign = [&](char16_t code) { return hasSigns && code >= 0xF000 && code <= 0xF0FF; };
    // Signs and letters alternate within one run: "ab", F0B7, "c" becomes a w:t, a w:sym and
    // another w:t. Without a symbol font isSign is false throughout, and the text is written in
    // one piece.
    for (auto at = m_text.begin(); at != m_text.end();) {
        const auto sign = std::find_if(at, m_text.end(), isSign);
        if (at != sign) AddText(run, textElement(), {at, sign});
        at = sign;
        if (at != m_text.end())
            AddSign(run, m_save.document.m_FontTable->getFont(look.fontIdLatin)->faceName, *at++);
    }
    m_text.clear();
}

// ECMA-376 17.16.18. In the text, readers show the result as it is written.
void StoryWriter::writePageNumber(const CTextChar& cell) {
    auto addMark = [&](const char* type) {
        newRun(cell.attrIndex).addChildElement("w:fldChar").addAttribute("w:fldCharType", type);
    };
    // A field is a sequence of runs: begin, instruction, separate, the result as last shown, end.
    // All of them get the look of the character, so the number keeps it when a program updates the
    // field.
    addMark("begin");
    AddText(newRun(cell.attrIndex), "w:instrText",
            cell.code == kPageCount        ? u" NUMPAGES "
            : cell.code == kPageLowerRoman ? u" PAGE \\* roman "
            : cell.code == kPageUpperRoman ? u" PAGE \\* ROMAN "
                                           : u" PAGE ");
    addMark("separate");
    AddText(newRun(cell.attrIndex), "w:t",
            getGeneratedText(m_save.document, m_line ? m_line->getPage() : nullptr, cell));
    addMark("end");
}

void StoryWriter::writeFrame(CFrame& frame) {
    // Tables belong to writeTable, and the frames in m_framed have already been written as
    // paragraphs.
    if (frame.getTable() || frame.m_nType == FrameType::embedded || std::erase(m_framed, &frame) > 0) return;
    // Word allows no text box within another. A frame with text is put aside until the outer box
    // is written, and then stands beside it.
    if (m_part.inTextBox() && HoldsText(m_save.document, frame))
        return m_part.deferredShapes.push_back(&frame);
    const bool isApart = !frame.isInline() && HoldsText(m_save.document, frame) && startFieldOfBox();
    // m_object counts for one frame and is cleared at once. If there is none, or its markup cannot
    // be written, the frame becomes an ordinary drawing.
    if (const int32_t object = std::exchange(m_object, 0);
        !object || !WriteFileObject(m_part, runParent(), frame, *m_save.fileMarks->find(object)))
        writeDrawingRun(m_part, runParent(), frame);
    if (isApart) addFieldCharacter("end");
    if (m_part.inTextBox()) return;
    // Taken out of the part before the loop, because writing these frames can put further ones
    // aside, which would change the list under the iteration.
    for (CFrame* inner : std::exchange(m_part.deferredShapes, {})) writeBesideBox(*inner);
    const ScopedValue noSign(m_rest, std::span<const CTextChar>());  // it is in the box
    for (const CTextChar& reference : std::exchange(m_part.deferredNotes, {})) writeNoteMark(reference);
}

// At the same place of the page.
void StoryWriter::writeBesideBox(CFrame& frame) {
    // Without a page its place is unknown, so the frame is written with the position it has.
    if (!frame.m_pPage) return writeFrame(frame);
    // The frame of the model is changed for the length of this call, and each value returns at the
    // end of the scope. Its rectangle gives the place relative to the page.
    const ScopedValue mode(frame.m_nInlineMode, CFrame::kFloating);
    const ScopedValue align(frame.m_nInlineAlign, InlineAlign::none);
    const ScopedValue wrap(frame.m_nWrapMode, WrapMode::none);
    const ScopedValue horizontal(frame.m_nHorzRelative, HorzRelative::page);
    const ScopedValue vertical(frame.m_nVertRelative, VertRelative::page);
    const ScopedValue x(frame.m_nPosX, frame.m_rcFrame.left), y(frame.m_nPosY, frame.m_rcFrame.top);
    writeFrame(frame);
}

void StoryWriter::writeNoteMark(const CTextChar& cell) {
    const uint8_t subKind = cell.getSubKind();
    const bool hasOwnSign = m_save.document.getCharAttr(cell).hidden;
    const int32_t look = word::LookInFileOfNoteMark(m_save.document, cell);
    // This is the number within the note itself, not a reference to it. A note with a sign of its
    // own has that in its text, so no number is written.
    if (subKind & (kFootnoteNumber | kEndnoteNumber)) {
        if (hasOwnSign) return;
        newRun(look).addChildElement(subKind & kFootnoteNumber ? "w:footnoteRef" : "w:endnoteRef");
        return;
    }
    // Word has no notes in text boxes, so the reference waits until writeFrame has finished the
    // outer box.
    if (m_part.inTextBox()) return m_part.deferredNotes.push_back(cell);
    const bool isFootnote = subKind & kFootnoteRef;
    if (!(isFootnote ? m_save.text.footnotes : m_save.text.endnotes).contains(cell.code)) return;
    FileIds& ids = isFootnote ? m_save.footnoteIds : m_save.endnoteIds;
    std::vector<int32_t>& references = isFootnote ? m_save.footnotes : m_save.endnotes;
    int32_t id = ids.find(cell.code);
    // Ids have to rise along the text. With 3 and 5 written, 6 stays as it is, but 4 or a second
    // 5, as from a moved or copied reference, is renewed.
    if (!references.empty() && id <= references.back()) id = ids.renew(cell.code);
    references.push_back(id);
    // The sign is moved to m_text but not written yet. The run then takes the look of the sign,
    // and moveTextTo puts the sign behind the reference in the same run.
    const bool hasSign = hasOwnSign && takeNoteSign();
    XmlElementNode& run = newRun(hasSign ? m_textAttr : look);
    XmlElementNode& reference =
        run.addChildElement(isFootnote ? "w:footnoteReference" : "w:endnoteReference");
    if (hasSign) reference.addAttribute("w:customMarkFollows", "1");
    reference.addIntAttribute("w:id", id);
    if (hasSign) moveTextTo(run);
}

// Programs look for the sign of a note in the run of its reference. It ends with the word, or where the look
// changes.
bool StoryWriter::takeNoteSign() {
    const auto isInSign = [&](const CTextChar& cell) {
        return IsPlainTextCharacter(cell) && !IsFieldResultChar(cell) && cell.code > u' ' &&
               (m_text.empty() || cell.attrIndex == m_textAttr);
    };
    // Taking the characters from m_rest keeps writeContent from writing the sign again as text.
    for (; !m_rest.empty() && isInSign(m_rest.front()); m_rest = m_rest.subspan(1))
        appendText(m_rest.front().attrIndex, CharInFile(m_save.document, m_rest.front()));
    return !m_text.empty();
}

std::pair<std::string, int32_t> StoryWriter::bookmarkKey(int32_t id) const {
    return {m_part.source() ? m_part.source()->name() : "", id};
}

// Beside a table its marks are between the blocks. The copies of a header share theirs, which is written
// once.
void StoryWriter::writeBookmark(const CTextChar& cell) {
    const CBookmark* bookmark = m_save.document.m_BookmarkList->findById(cell.code);
    const bool isStart = cell.getSubKind() & kBookmarkStart;
    const int32_t id = m_save.bookmarkIds.find(cell.code);
    // A start counts the first time its key is inserted, and an end counts if its start is open.
    // Repeated marks and ends without a start are thus dropped.
    if (!bookmark || !(isStart ? m_save.startedBookmarks.insert(bookmarkKey(id)).second
                               : m_save.openBookmarks.erase(bookmarkKey(id)) > 0))
        return;
    // paragraph() is not called unless there is one already, so a bookmark alone does not create
    // an empty paragraph. Without one, the mark goes between the blocks.
    XmlElementNode& parent = m_paragraph && !m_wrappers.empty() ? runParent()
                             : m_linkElement                    ? *m_linkElement
                             : m_paragraph                      ? *m_paragraph
                                                                : container();
    XmlElementNode& mark =
        parent.addChildElement(isStart ? "w:bookmarkStart" : "w:bookmarkEnd").addIntAttribute("w:id", id);
    if (!isStart) return;
    mark.addAttribute("w:name", bookmark->m_strName);
    m_save.openBookmarks.insert(bookmarkKey(id));
}

// Behind the body, those that reach into the endnotes, which are in a part of their own.
void StoryWriter::endBookmarks() {
    std::erase_if(m_save.openBookmarks, [&](const auto& open) {
        // bookmarkKey(0) is used for its name alone. Bookmarks that were opened in other parts
        // stay open.
        const bool isOwn = open.first == bookmarkKey(0).first;
        if (isOwn) m_container.addChildElement("w:bookmarkEnd").addIntAttribute("w:id", open.second);
        return isOwn;
    });
}

// Other fields are written as plain text.
void StoryWriter::writeFieldMark(const CTextChar& cell) {
    const auto* link = dynamic_cast<const CHyperlink*>(m_save.document.m_FieldList->findById(cell.code));
    if (!link) return;
    const bool isStart = cell.getSubKind() & kFieldStart;
    if (link->m_nLinkType != LinkType::memo) {
        return isStart ? startLink(*link) : endLink(*link);
    }
    const int32_t id = m_save.commentIds.find(link->m_nId);
    // The first mark of a comment opens its range, even if it is the end because the start has
    // been deleted. The range is then closed below at once, and is empty but complete.
    if (m_save.comments.try_emplace(id, link).second) {
        runParent().addChildElement("w:commentRangeStart").addIntAttribute("w:id", id);
        m_save.openComments.insert(id);
    }
    // The end of a text may have closed the comment already, and a second end must not follow.
    if (!isStart && m_save.openComments.contains(id)) endComment(id);
}

void StoryWriter::startLink(const CHyperlink& link) {
    // The letters in front do not belong to the link, so they are written before it is added.
    // closeElements then makes the next run ask for a new parent.
    endText();
    m_links.push_back(&link);
    closeElements();
}

void StoryWriter::endLink(const CHyperlink& link) {
    // Written while the link is still in m_links, so that its last letters fall within it. If an
    // outer link is still open, the next run gets a new w:hyperlink for that one.
    endText();
    std::erase(m_links, &link);
    closeElements();
}

void StoryWriter::endComment(int32_t id) {
    // The id is closed first, then the end of the range and the reference are written next to each
    // other, as readers expect them.
    m_save.openComments.erase(id);
    runParent().addChildElement("w:commentRangeEnd").addIntAttribute("w:id", id);
    referToComment(id);
}

void StoryWriter::referToComment(int32_t id) {
    m_save.endedComments.insert(id);
    XmlElementNode& run = runParent().addChildElement("w:r");
    m_save.addStyle(run.addChildElement("w:rPr"), "w:rStyle", kCommentReferenceStyle);
    run.addChildElement("w:commentReference").addIntAttribute("w:id", id);
}

// At its end, only those whose own end has been deleted with a table.
std::set<int32_t> StoryWriter::openCommentsOfText() const {
    // If 1 and 2 were open around this text and 1, 2 and 4 are open now, the result is 4. Comments
    // of the surrounding text are left to the writer of that text.
    std::set<int32_t> own;
    std::ranges::set_difference(m_save.openComments, m_commentsAround, std::inserter(own, own.end()));
    return own;
}

}  // namespace kx::docx_writer
