/*
 * Turns the paragraphs of a text into P and LI elements, with links, comments, bookmarks, notes
 * and objects among their characters. buildParagraphElements collects the paragraphs and passes
 * them in order to a single TextWriter, which keeps open lists and links from one paragraph to the
 * next. Within a paragraph, frames that are no part of a line are written first; then characters
 * of the same look are gathered into a run, which is written when the look changes, a mark comes
 * or the paragraph ends. Whoever writes a tag between characters must flush the run first, or the
 * text would come out behind it.
 */
#include "engine/html/export/build_text.h"

#include <cmath>

#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/html/export/build_objects.h"
#include "engine/html/export/lists.h"
#include "engine/html/export/paragraph_look.h"
#include "engine/html/text/ascii.h"
#include "engine/image/bitmap/color_names.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/frame/anchored_objects.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/start_indent.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/link_place.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/seen_characters.h"

namespace kx::html {

namespace {

constexpr std::string_view kNoBreakSpace = "&nbsp;";

// ---- Character attributes

// What phones without the font show in place of their own one, which has serifs.
std::string_view FallbackOf(const RefString& faceName) {
    using enum FontId;
    constexpr FontId kSans[] = {arial,  arialNarrow,       calibri, geneva,
                                tahoma, lucidaSansUnicode, verdana, trebuchetMs};
    // The comma is part of the result, so that FamilyOf can append it to a name as it is:
    // "Arial,sans-serif".
    return std::ranges::count(kSans, FindFontId(faceName.view())) > 0 ? ",sans-serif" : "";
}

// Signs are written as characters, which a symbol font would take for the codes of other signs.
std::string FamilyOf(const CWpDocument& document, const CCharAttr& look, bool isLatin) {
    // The font for the kind of text comes first, then the other one as a substitute. Fonts that
    // are missing, nameless or made of signs are passed over, and if none is left, no font-family
    // is written.
    for (int32_t id : {isLatin ? look.fontIdLatin : look.fontIdFar, look.fontIdFar, look.fontIdLatin}) {
        const FontRecord* font = document.m_FontTable->getFont(id);
        if (!font || font->faceName.isEmpty() || !SignsOfFont(FindFontId(font->faceName.view())).empty())
            continue;
        std::string name = Utf16ToUtf8(font->faceName);
        // Characters with which a font name from a file could add other CSS declarations are removed.
        std::erase_if(name,
                      [](char c) { return std::string_view(";:(){}\\'\"").find(c) != std::string::npos; });
        return name += FallbackOf(font->faceName);
    }
    return {};
}

// Browsers do not support symbol fonts, so Greek letters are written as their Unicode characters.
void ShowSigns(const CWpDocument& document, const CCharAttr& look, std::u16string& run) {
    run = CharactersOfSigns(SignsOfLook(document, look), std::move(run));
}

// CSS cannot scale characters horizontally; changing the font size at least keeps the width of the text.
int32_t FontSizeOf(const CCharAttr& look, bool isLatin) {
    // The size is widened to 64 bits so that the product cannot overflow. A size of 200 at a scale
    // of 50 gives 100, and a scale of 0 means that there is none.
    const int64_t size = isLatin ? look.size2 : look.size;
    const int32_t scale = isLatin ? look.widthScale2 : look.widthScale;
    return static_cast<int32_t>(scale == 0 ? size : size * scale / 100);
}

}  // namespace

// Writes only what differs from plain text: black, a size of 0 and unset effects add nothing. What
// the elements around a run pass on to it is therefore not undone here; flushRun does that for
// links and list items.
StyleText styleAttributeText(const CWpDocument& document, const CCharAttr& look, bool isLatin) {
    StyleText style;
    if (const std::string family = FamilyOf(document, look, isLatin); !family.empty())
        style.add("font-family", family);
    if (look.textColor != 0 && look.textColor != kNoColor) style.add("color", colorText(look.textColor));
    if (look.shaded && look.backColor != kNoColor) style.add("background", colorText(look.backColor));
    if (const int32_t size = FontSizeOf(look, isLatin)) style.add("font-size", PointText(size));
    if (look.effects & kBold) style.add("font-weight", "bold");
    if (look.effects & kItalic) style.add("font-style", "italic");
    if (ShowsCapitals(look)) style.add("text-transform", "uppercase");
    if (look.hidden) style.add("display", "none");
    // One declaration for both, since a second one would override the first.
    const bool isUnderlined = look.effects & kUnderline, isStruck = look.effects & kStrikeThrough;
    if (isUnderlined || isStruck) {
        style.add("text-decoration", !isStruck      ? "underline"
                                     : isUnderlined ? "underline line-through"
                                                    : "line-through");
    }
    if (look.letterSpacing != 0) {
        // Spacing is either in twips or in hundredths of the font size: 10 gives 0.5pt in the
        // first case and 0.1em in the second.
        style.add("letter-spacing", look.spacingInTwips ? formatDecimal(look.letterSpacing / 20.0) + "pt"
                                                        : formatDecimal(look.letterSpacing / 100.0) + "em");
    }
    return style;
}

namespace {

// A run within an item that has the look of its label.
void TakeBack(StyleText& style, const CCharAttr& label, const CCharAttr& look) {
    // These are the effects that the label has and the run lacks. The item passes bold and italic
    // on to its text, so plain text behind a bold label has to say that it is normal.
    const int missing = label.effects & ~look.effects;
    if (missing & kBold) style.add("font-weight", "normal");
    if (missing & kItalic) style.add("font-style", "normal");
}

// ---- The content of paragraphs

std::string ReferenceOf(const PageWriter& page, const CHyperlink& link) {
    const std::string address = Utf16ToUtf8(link.m_strTarget);
    switch (link.m_nLinkType) {
        case LinkType::documentTop:
            return "#_top";
        case LinkType::bookmark:
            // A link whose bookmark is not found keeps its target as it was given.
            if (const auto place = getLinkedPlace(page.document, link)) return '#' + Utf16ToUtf8(*place);
            return address;
        case LinkType::mail:
            return (StartsNoCase(address, "mailto:") ? "" : "mailto:") + address;
        default:
            return (StartsNoCase(address, "www.") ? "http://" : "") + address;
    }
}

// One object for each text, because a link may continue in the next paragraph.
class TextWriter {
public:
    explicit TextWriter(PageWriter& page) : m_page(page), m_document(page.document), m_out(page.out) {}

    void writeParagraph(const Paragraph& paragraph, const ParagraphPlace& place) {
        std::optional<ListItem> item = FindListItem(m_document, paragraph);
        // This must be set before contentsOf looks at the characters, since a label that the list
        // shows by itself does not count as text.
        m_label = item ? std::optional(m_document.getCharAttr(*item->label)) : std::nullopt;
        const std::vector<CTextChar> chars = paragraph.getChars(m_document);
        const Contents contents = contentsOf(chars);
        const bool isOnlyTable = contents.hasTable && contents.isEmpty();
        // divideByTable ends and begins P elements, but an item with its label in the text is
        // written as a bare LI. Such a paragraph therefore becomes an ordinary one, and with
        // m_label gone its label is written as characters.
        if (contents.hasTable && !isOnlyTable && item && item->isLabelInText) m_label.reset(), item.reset();
        m_isEmpty = contents.isEmpty();
        // This comes before the return below, so that the frames of a paragraph that is not
        // written itself still appear.
        writeBlocks(paragraph, chars, isOnlyTable);
        if (isOnlyTable || takesNoRoom(m_document, *paragraph.firstLine)) return;

        CParaAttr attr = getSeenFormat(m_document, *paragraph.firstLine);
        const std::string lineHeight = LineHeightOf(m_document, attr, paragraph, contents.hasObject);
        StyleText style;
        ParagraphPlace placeInBox = place;
        if (item) {
            const std::optional<ListBox> box = FindListBox(attr, place);
            const ItemPlace itemPlace = m_lists.enter(*item, box);
            if (box) placeInBox = EnterListBox(attr, place, *box, itemPlace.beginsBox);
            // The box functions above needed the indents. From here on the lists and the margin of
            // the item stand for them, and keeping them would indent the text twice.
            StartIndentOf(attr) = attr.firstIndent = 0;
            style = itemStyle(*item, *paragraph.lastLine);
            if (itemPlace.indent != 0)
                style.add(item->rightToLeft ? "margin-right" : "margin-left", PointText(itemPlace.indent));
        } else {
            // A paragraph without a label ends the lists, so that it does not become part of the
            // item before it.
            m_lists.leaveAll();
            place.box.applyTo(attr);
        }
        // A label that is to stand in the text needs that directly in its item.
        const bool isTextOfItem = item && item->isLabelInText;
        if (isTextOfItem) style.add("list-style-position", "inside");
        // The exchange empties the style, so the P inside the item does not repeat what the LI
        // has. An item with its label in the text has only one element and keeps the style for
        // that.
        if (item && !isTextOfItem) m_out.writeStartTag("li", AttributeText().add(std::exchange(style, {})));
        m_attributes = ParagraphAttributes(attr, placeInBox, lineHeight, style);
        m_out.writeElement(isTextOfItem ? "li" : "p", m_attributes, [&] {
            // A paragraph begins without a word before it, so a space at its start is written as a
            // no-break space and not dropped.
            m_followsWord = m_endsWithBreak = false;
            for (const CLine* line = paragraph.firstLine; line;
                 line = line == paragraph.lastLine ? nullptr : line->getNextLine())
                buildLineElements(*line);
            // The last run has to be out before the comments and the link are closed, and these
            // before the paragraph ends. The link stays in m_links, so the next paragraph opens it
            // again.
            flushRun();
            endComments();
        });
        if (item && !isTextOfItem) m_out.writeEndTag("li");
        if (paragraph.lastLine->endsWithPageBreak())
            m_out.writeStartTag("hr", AttributeText().add(StyleText().add("page-break-before", "always")));
        else if (endsSides(*paragraph.lastLine))
            m_out.writeElement("div", AttributeText().add(StyleText().add("clear", "both")), [] {});
    }

    // Lists stay open between paragraphs so that the next item can join them. Without this call
    // after the last one, their end tags would be missing.
    void finish() { m_lists.leaveAll(); }

private:
    // That of the label. Its character needs no symbol font any more.
    StyleText itemStyle(const ListItem& item, const CLine& text) const {
        // The item takes the look of its label, because browsers draw the marker in the style of
        // the LI. If that is a symbol font, the fonts of the last character of the text replace
        // it.
        CCharAttr look = m_document.getCharAttr(*item.label);
        if (const CTextChar* mark = text.getLastChar(); mark && !SignsOfLook(m_document, look).empty()) {
            look.fontIdLatin = m_document.getCharAttr(*mark).fontIdLatin;
            look.fontIdFar = m_document.getCharAttr(*mark).fontIdFar;
        }
        StyleText style = styleAttributeText(m_document, look, true);
        // The space within the quotes keeps the marker apart from the text: a marker "-" gives '-
        // '.
        if (!item.marker.empty()) style.add("list-style-type", '\'' + item.marker + " '");
        return style;
    }

    struct Contents {
        bool hasText = false;
        bool hasObject = false;  // in the text
        bool hasTable = false;   // that stands in place of a paragraph

        bool isEmpty() const { return !hasText && !hasObject; }
    };

    Contents contentsOf(std::span<const CTextChar> chars) const {
        Contents contents;
        for (const CTextChar& cell : chars) {
            const CFrame* frame = cell.getAnchoredFrame(&m_document);
            const bool isBlock = frame && IsBlockFrame(*frame);
            // An inline table may stand for the whole paragraph or between its texts;
            // writeParagraph tells these apart by whether there is anything else.
            contents.hasTable |= isBlock && frame->getTable() && frame->isInline();
            contents.hasObject |= frame && !isBlock;
            contents.hasText |= isText(cell);
        }
        return contents;
    }

    bool isText(const CTextChar& cell) const {
        // Line breaks and labels shown by the list do not count, so a paragraph with nothing else
        // is empty. The number of a note does count, as it is written as text.
        return (IsPlainTextCharacter(cell) && !IsLineBreakChar(cell) && !isWrittenLabel(cell)) ||
               cell.getKind() == CharKind::note;
    }

    // The frames that are no part of a line go in front of the paragraph, except for tables behind its text,
    // and with them its bookmarks when it is not written itself.
    void writeBlocks(const Paragraph& paragraph, std::span<const CTextChar> chars, bool withBookmarks) {
        const auto write = [&](CFrame& frame) {
            // A block between two items would otherwise become part of the list that is still
            // open.
            m_lists.leaveAll();
            exportBlockFrame(m_page, frame, *paragraph.firstLine);
        };
        for (auto [at, end] = m_page.looseFrames.equal_range(paragraph.firstLine); at != end; ++at)
            write(*at->second);
        bool isBehindText = false;
        // The list holds the tables of one paragraph only; writeMark takes each out again when it
        // reaches it.
        m_tablesWithin.clear();
        for (const CTextChar& cell : chars) {
            isBehindText |= isText(cell);
            CFrame* frame = cell.getAnchoredFrame(&m_document);
            // The text before the table decides: in "a, table, b" the table waits and later
            // divides the paragraph, while in "table, a" it goes in front at once.
            if (frame && isBehindText && frame->getTable() && frame->isInline())
                m_tablesWithin.push_back(frame);
            else if (frame && IsBlockFrame(*frame))
                write(*frame);
            if (withBookmarks && cell.getKind() == CharKind::bookmark) writeBookmark(cell);
        }
    }

    // The text behind the table goes on in another element.
    void divideByTable(CFrame& table) {
        // Comments and links cannot reach across the end of the paragraph. The link comes back
        // with the next run, while the comment ends here.
        endComments();
        m_out.writeEndTag("p");
        exportBlockFrame(m_page, table, *table.m_pAnchorLine);
        // The same attributes as before give the rest of the text the format of its paragraph.
        m_out.writeStartTag("p", m_attributes);
        m_followsWord = m_endsWithBreak = false;
    }

    // What the item of a list shows by itself.
    bool isWrittenLabel(const CTextChar& cell) const { return m_label && IsListLabelChar(cell); }

    void buildLineElements(const CLine& line) {
        const bool hidesLabel = m_page.document.m_bSlideText && IsEmptyItem(line);
        for (int32_t index = 0; index < line.getCharCount(); ++index) {
            const CTextChar& cell = *line.getChar(index);
            if (isWrittenLabel(cell) || (hidesLabel && IsListLabelChar(cell))) continue;
            // The run is written in the look of m_runLook, so it has to go out before that takes
            // the value of the new character.
            if (cell.attrIndex != m_runLook) flushRun();
            m_runLook = cell.attrIndex;
            // The value from before this character is needed at the paragraph mark below, which
            // would otherwise overwrite it. Marks such as bookmarks leave it alone, so a break
            // before them still counts as the last one.
            const bool followsBreak = m_endsWithBreak;
            if (IsPlainTextCharacter(cell)) m_endsWithBreak = cell.code == kLineBreak;
            if (!IsPlainTextCharacter(cell)) {
                writeMark(cell);
            } else if (IsFieldResultChar(cell)) {
                m_run += getGeneratedText(m_document, line.getPage(), cell);
            } else if (cell.code == u'\t') {
                m_run.append(countSpacesForTab(line, index), kHardSpace);
            } else if (cell.code == u' ' && isLastOfParagraph(line, index)) {
                // Browsers would drop this space. In "ab" with two spaces behind it the first is
                // written as a plain space and the second as a no-break space.
                m_run += kHardSpace;
            } else if (cell.code != kParagraphMark) {
                m_run += static_cast<char16_t>(cell.code);
            } else if (followsBreak) {
                m_run += kLineBreak;  // the last one of a block has no effect
            } else if (m_isEmpty) {
                // buildTextRun makes a no-break space of it, since no word precedes it. Without
                // any content the paragraph would have no height.
                m_run += u' ';
            }
        }
    }

    static bool isLastOfParagraph(const CLine& line, int32_t index) {
        // Only the same line is searched, so a space at the very end of a line is not taken for
        // the last of the paragraph.
        const CTextChar* next = index + 1 < line.getCharCount() ? line.getChar(index + 1) : nullptr;
        return next && IsPlainTextCharacter(*next) && next->code == kParagraphMark;
    }

    size_t countSpacesForTab(const CLine& line, int32_t index) const {
        constexpr int32_t kWithoutLayout = 4, kMost = 400;
        if (!line.m_bPositionsValid || index + 1 >= std::ssize(line.m_Positions)) return kWithoutLayout;
        // The difference is taken in floating point so that it cannot overflow, and without its
        // sign, since positions may run from right to left.
        const double width = std::abs(double{0} + line.m_Positions[index + 1] - line.m_Positions[index]);
        const int32_t space =
            CharMetrics(m_document).measureWideText(m_document.getCharAttr(*line.getChar(index)), u" ");
        // A tab 720 wide with spaces of 60 becomes 12 spaces. Even without a usable width for the
        // space, the limits leave one, and a broken layout cannot give more than 400.
        return std::clamp(ToInt(std::round(DivOrZero<double>(width, space))), 1, kMost);
    }

    void writeMark(const CTextChar& cell) {
        // The text before the mark has to be written first to keep the order.
        flushRun();
        switch (cell.getKind()) {
            case CharKind::bookmark:
                return writeBookmark(cell);
            case CharKind::field:
                return writeFieldMark(cell);
            case CharKind::note:
                // The number takes the look of its mark, because buildLineElements has already set
                // m_runLook to that.
                m_run = formatNoteNumber(m_document, cell.code, cell.getSubKind()).view();
                return flushRun(kSuperscript);
            default:
                CFrame* frame = cell.getAnchoredFrame(&m_document);
                if (frame && std::erase(m_tablesWithin, frame) > 0) return divideByTable(*frame);
                // Block frames were written in front of the paragraph by writeBlocks, so their
                // marks are passed over here.
                if (!frame || IsBlockFrame(*frame)) return;
                // An object with a link of its own must not lie within another link; any other one
                // becomes part of the link around it.
                showLink(frame->m_bHasHyperlink ? nullptr : innermostLink());
                exportInlineFrame(m_page, *frame);
                // With an object behind it, a break is no longer the last thing in the paragraph
                // and needs no second one.
                m_endsWithBreak = false;
        }
    }

    void writeBookmark(const CTextChar& mark) {
        const CBookmark* bookmark = m_document.m_BookmarkList->findById(mark.code);
        // A bookmark has a mark at each end, and only the first one becomes a target.
        if (!bookmark || !(mark.getSubKind() & kBookmarkStart)) return;
        // The target is an A element itself, so an open link is closed here and comes back with
        // the next run.
        showLink(nullptr);
        m_out.writeElement("a", AttributeText().add("name", Utf16ToUtf8(bookmark->m_strName)), [] {});
    }

    void writeFieldMark(const CTextChar& mark) {
        const auto* link = dynamic_cast<const CHyperlink*>(m_document.m_FieldList->findById(mark.code));
        if (!link) return;
        const bool isStart = mark.getSubKind() & kFieldStart;
        if (link->m_nLinkType == LinkType::memo) return isStart ? beginComment(*link) : endComment(*link);
        if (isStart)
            m_links.push_back(link);
        else if (mark.getSubKind() & kFieldEnd)
            std::erase(m_links, link);
    }

    // Browsers show the text of a comment as a tooltip. It is around the links, and ends with its first
    // paragraph.
    void beginComment(const CHyperlink& comment) {
        showLink(nullptr);
        AttributeText attributes;
        attributes.add("title", Utf16ToUtf8(comment.m_strTarget))
            .add(StyleText().add("border-bottom", "1px dotted"))
            .add("b:comment", Utf16ToUtf8(comment.m_strAuthor));
        if (!comment.m_strInitials.isEmpty())
            attributes.add("b:initials", Utf16ToUtf8(comment.m_strInitials));
        if (!comment.m_strDate.isEmpty()) attributes.add("b:date", Utf16ToUtf8(comment.m_strDate));
        m_out.writeStartTag("span", attributes);
        m_comments.push_back(&comment);
    }

    // Elements cannot overlap, so the comments that began within this one end with it.
    void endComment(const CHyperlink& comment) {
        // The comment may already have ended with its paragraph, with a table or with another
        // comment. If A begins, then B, and A ends first, both are closed there and the end mark
        // of B finds nothing to do.
        if (!std::ranges::count(m_comments, &comment)) return;
        showLink(nullptr);
        const CHyperlink* ended = nullptr;
        while (ended != &comment) {
            ended = m_comments.back();
            m_comments.pop_back();
            m_out.writeEndTag("span");
        }
    }

    void endComments() {
        showLink(nullptr);
        while (!m_comments.empty()) endComment(*m_comments.back());
    }

    const CHyperlink* innermostLink() const { return m_links.empty() ? nullptr : m_links.back(); }

    // A elements cannot lie within each other, so a link is interrupted by whatever needs its own.
    void showLink(const CHyperlink* link, bool isUnderlined = true) {
        // Runs of different looks within one link share its A element. Whether it is underlined is
        // therefore decided by the run or object that opens it.
        if (link == m_shownLink) return;
        if (m_shownLink) m_out.writeEndTag("a");
        StyleText style;
        if (!isUnderlined) style.add("text-decoration", "none");
        if (link) m_out.writeStartTag("a", attributeText(m_page, *link).add(style));
        m_shownLink = link;
    }

    void flushRun(uint16_t moreEffects = 0) {
        if (m_run.empty()) return;
        const CCharAttr look = m_document.m_CharAttrPool.get(m_runLook);
        showLink(innermostLink(), look.effects & kUnderline);
        // The whole run gets one font and size. It counts as Latin if no character lies at U+1100
        // or above, or if at least one lies between "A" and "z", so a single Latin letter among
        // Korean ones is enough.
        const bool isLatin =
            std::ranges::all_of(m_run, [](char16_t unit) { return unit < u'\u1100'; }) ||
            std::ranges::any_of(m_run, [](char16_t unit) { return unit > u'@' && unit <= u'z'; });
        ShowSigns(m_document, look, m_run);
        StyleText style = styleAttributeText(m_document, look, isLatin);
        // styleAttributeText writes no colour for black text, so within a link or an item with a
        // coloured label the colour of that would show. Here black is stated.
        const bool isBlackLink = m_shownLink && !m_document.m_FieldList->m_bUnderlinesLinks;
        if (look.textColor == 0 && (isBlackLink || (m_label && m_label->textColor != 0)))
            style.add("color", "black");
        if (m_label) TakeBack(style, *m_label, look);
        const uint16_t effects = look.effects | moreEffects;
        // The two cannot be combined, so subscript goes before superscript when both are set.
        const std::string_view script = effects & kSubscript ? "sub" : effects & kSuperscript ? "sup" : "";
        if (!style.text().empty()) m_out.writeStartTag("font", AttributeText().add(style));
        if (!script.empty()) m_out.writeStartTag(script);
        buildTextRun(m_run);
        if (!script.empty()) m_out.writeEndTag(script);
        if (!style.text().empty()) m_out.writeEndTag("font");
        m_run.clear();
    }

    // Browsers collapse consecutive spaces, and drop those at the start of a line and at the end of a
    // paragraph.
    void buildTextRun(std::u16string_view text) {
        // Control characters other than the line break and kHardSpace match no case below and are
        // left out.
        const auto isBlankOrControl = [](char16_t unit) { return unit <= u' '; };
        while (!text.empty()) {
            const size_t word = std::ranges::find_if(text, isBlankOrControl) - text.begin();
            m_out.writeText(text.substr(0, word));
            m_followsWord |= word > 0;
            if (word == text.size()) break;
            if (text[word] == kLineBreak) m_out.writeStartTag("br");
            // Only the first space behind a word is a plain one, at which the line may break. One
            // space, "a", two spaces and "b" become &nbsp;a &nbsp;b, which keeps all three spaces
            // visible.
            if (text[word] == u' ') m_out.write(m_followsWord ? " " : kNoBreakSpace);
            if (text[word] == kHardSpace) m_out.write(kNoBreakSpace);
            m_followsWord = false;
            text.remove_prefix(word + 1);
        }
    }

    // In a run, one of the spaces that replace a tab, or the last character of a paragraph.
    static constexpr char16_t kHardSpace = u'\t';

    PageWriter& m_page;
    CWpDocument& m_document;
    HtmlTextBuffer& m_out;
    OpenLists m_lists{m_out};
    std::optional<CCharAttr> m_label;           // the look of the one that the item around the run has
    std::vector<const CHyperlink*> m_links;     // that have begun and not ended
    const CHyperlink* m_shownLink = nullptr;    // whose A element is open
    std::vector<const CHyperlink*> m_comments;  // whose elements are
    AttributeText m_attributes;                 // of the paragraph
    std::vector<CFrame*> m_tablesWithin;        // that stand behind text of the paragraph
    bool m_isEmpty = false;                     // the paragraph
    // Kept from run to run, so that a space at the start of one still counts as following the word
    // that ended the last.
    bool m_followsWord = false;
    bool m_endsWithBreak = false;
    // Text that has been gathered but not written; empty whenever a tag goes out between
    // characters.
    std::u16string m_run;
    int32_t m_runLook = 0;
};

}  // namespace

void buildParagraphElements(PageWriter& writer, CLine* first) {
    const std::vector<Paragraph> paragraphs = CollectParagraphs(first);
    // The places are worked out for all paragraphs together and match them by index, so both lists
    // must keep the same order and length.
    const std::vector<ParagraphPlace> places = FindPlaces(writer.document, paragraphs);
    TextWriter text(writer);
    for (size_t index = 0; index < paragraphs.size(); ++index) {
        text.writeParagraph(paragraphs[index], places[index]);
        ProgressTick();
        YieldToNextTask();
    }
    text.finish();
}

AttributeText attributeText(const PageWriter& page, const CHyperlink& link) {
    AttributeText attributes;
    attributes.add("href", ReferenceOf(page, link));
    const std::string window = Utf16ToUtf8(link.m_strTargetFrame);
    // A link opens in its own window anyway, so "_self" needs no attribute.
    return window.empty() || window == "_self" ? attributes : attributes.add("target", window);
}

}  // namespace kx::html
