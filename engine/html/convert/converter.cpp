/*
 * Writes the parsed tree of one HTML page into a word processor document. The constructor parses
 * the page and reads its style sheets; enterBody then prepares the format, and each call of
 * convertNext writes one child of the body. An element passes from writeHtmlElement, which
 * computes its style and a copy of the parent's format, to writeNode, which adds spacing and page
 * breaks, and on to a writer chosen by tag, which often returns to writeChildren for what is
 * inside. Markers are not nested, so they change the parent's format and the open link instead.
 * penOf joins format and link into the pen for each piece of text.
 */
#include "engine/html/convert/converter.h"

#include <algorithm>

#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/html/convert/anchors.h"
#include "engine/html/convert/boxes.h"
#include "engine/html/convert/form_controls.h"
#include "engine/html/convert/formulas.h"
#include "engine/html/convert/frames.h"
#include "engine/html/convert/generated_text.h"
#include "engine/html/convert/lists.h"
#include "engine/html/convert/pictures.h"
#include "engine/html/convert/vml_shapes.h"
#include "engine/html/css/media_query.h"
#include "engine/html/parse/charset.h"
#include "engine/html/parse/element_builder.h"
#include "engine/html/parse/entities.h"
#include "engine/html/table/convert_table.h"
#include "engine/html/text/ascii.h"
#include "engine/image/bitmap/legible_color.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/lookups.h"

namespace kx::html {

namespace {

using Kind = HtmlElement::Kind;

std::u16string Decoded(std::string_view text) { return Utf8ToUtf16(decodeCharacterReferences(text)); }

// The length of a blank that begins the text, 0 when there is none. Some programs write line ends by their
// numbers.
size_t BlankLength(std::string_view text) {
    // The text must not be empty, since its first character is read without a check.
    if (IsSpaceChar(text.front())) return 1;
    // Only these exact spellings count. Any other reference passes as ordinary characters and is
    // decoded later.
    for (const std::string_view number : {"&#13;", "&#10;", "&#9;"})
        if (text.starts_with(number)) return number.size();
    return 0;
}

// Each run of blanks becomes one space. A tab between two words stays as a wider gap.
std::string Collapsed(std::string_view text) {
    std::string collapsed;
    while (!text.empty()) {
        const size_t blank = BlankLength(text);
        // Only the first blank of a run decides: "a\t b" gets three spaces, but "a \tb" gets one,
        // because the tab then follows a space.
        const bool followsBlank = !collapsed.empty() && collapsed.back() == ' ';
        if (blank == 0)
            collapsed += text.front();
        else if (!followsBlank)
            collapsed += text.front() == '\t' ? "   " : " ";
        // A length of 0 means an ordinary character, which still has to be removed, or the loop
        // would not end.
        text.remove_prefix(std::max<size_t>(blank, 1));
    }
    return collapsed;
}

// Without the blanks around line ends.
std::string WithCollapsedLines(std::string_view text) {
    std::string lines;
    for (size_t end; (end = text.find('\n')) != text.npos;) {
        // If only blanks stand before the line end, the search gives npos, and npos + 1 wraps to
        // 0, so the line becomes empty. "a  \n  b" becomes "a\nb".
        lines += Collapsed(text.substr(0, text.find_last_not_of(kBlanks, end) + 1)) + '\n';
        text.remove_prefix(end + 1);
        // The line end is not among these blanks, so empty lines survive. The minimum covers the
        // case that nothing but blanks is left.
        text.remove_prefix(std::min(text.find_first_not_of(" \t\r"), text.size()));
    }
    return lines + Collapsed(text);
}

// A tab goes to the next multiple of eight columns.
std::u16string WithoutTabs(std::u16string_view line, size_t column) {
    constexpr size_t kTabWidth = 8;
    std::u16string spaced;
    for (char16_t code : line) {
        // At column 3 a tab becomes 8 - 3 = 5 spaces, at column 8 a full 8. The column counts what
        // the line held before plus what was added here.
        const size_t width = code == u'\t' ? kTabWidth - (column + spaced.size()) % kTabWidth : 1;
        spaced.append(width, code == u'\t' ? u' ' : code);
    }
    return spaced;
}

void WritePreformatted(std::u16string_view text, Story& story, const Pen& pen) {
    // The column is asked for again on each line, since the first one may continue a paragraph
    // that already has text.
    for (size_t end; (end = text.find(u'\n')) != text.npos; text.remove_prefix(end + 1)) {
        story.addText(WithoutTabs(text.substr(0, end), story.column()), pen);
        story.endParagraph(pen);
    }
    // What follows the last line end stays in an open paragraph, so the next inline text continues
    // on the same line.
    story.addText(WithoutTabs(text, story.column()), pen);
}

// The line break directly after the start tag is not part of the text.
std::string_view WithoutFirstLineEnd(std::string_view text) {
    // The result of the second test serves as a length, 1 or 0.
    return text.substr(text.starts_with("\r\n") ? 2 : text.starts_with('\n'));
}

// The text is taken from the element itself and not from its children, and no character references
// are decoded here.
void WriteLiteral(const Node& node) {
    WritePreformatted(Utf8ToUtf16(WithoutFirstLineEnd(node.element.text)), node.story, node.pen());
}

void WriteLineBreak(const Node& node) {
    if (node.css.beginsPage.value_or(false)) return node.story.endParagraph(node.pen(), kPageBreak);
    // CSS wins over the attribute even when it says none, so "clear: none" in a style turns a
    // CLEAR attribute into a plain line break.
    const auto stated = node.css.clear ? node.css.clear : ParseClear(node.attributes()["clear"]);
    if (stated.value_or(kClearsNone)) return node.story.clearSides(*stated, node.pen());
    node.story.addLineBreak(node.pen());
}

// The font size of the empty paragraph whose border is the line. It is used for HR and for blocks
// that consist of a border only.
constexpr int32_t kRuleHeight = 80;

void WriteRule(const Node& node) {
    // A rule that begins a page becomes the page break alone, without a line. writeNode leaves HR
    // out of its own page break, which would otherwise come twice.
    if (node.css.beginsPage.value_or(false)) return node.story.breakPage(node.pen());
    constexpr uint32_t kGrey = 0x808080;
    // The format is the copy that writeHtmlElement made for this element, so these changes do not
    // reach its siblings.
    node.format.box = &node.element;
    node.format.setFontSize(kRuleHeight);
    CParaAttr& paragraph = node.format.paragraph;
    paragraph.borderSides = kBorderBottom;
    paragraph.borderColor = parseHtmlColor(node.attributes()["color"]).value_or(kGrey);
    // Text that is still open in front has to end first, or it would share the paragraph with the
    // border.
    node.story.breakParagraph();
    node.story.endParagraph(node.pen());
}

void WriteContent(const Node& node) { node.converter.writeContent(node); }

void WriteQuotation(const Node& node) {
    bool isInner = false;
    // All ancestors are searched, so a quotation at the third level or deeper gets single marks
    // like one at the second.
    for (const HtmlElement* at = node.element.parent; at; at = at->parent) isInner |= at->is(Tag::q);
    node.story.addText(isInner ? u"‘" : u"“", node.pen());
    WriteContent(node);
    node.story.addText(isInner ? u"’" : u"”", node.pen());
}

// Mails and many pages draw a line across the text with the border of an empty block.
bool IsOnlyBorder(const Node& node) {
    const auto isBlank = [](const std::unique_ptr<HtmlElement>& child) {
        return child->kind == Kind::text && Trimmed(child->text).empty();
    };
    const auto has = [&](Side side) { return node.css.borders.sides[side].isVisible(); };
    // Exactly one of the top and bottom borders must be visible, and none at the sides; otherwise
    // the block is more than a line. A block without children passes the last test, too.
    return IsBlock(node.element, node.css) && has(kTop) != has(kBottom) && !has(kLeft) && !has(kRight) &&
           std::ranges::all_of(node.element.children, isBlank);
}

// Word processors write runs of text as such elements. Their hidden text is kept in the document; other
// hidden elements of a page are ignored.
bool IsRunOfText(const HtmlElement& element) {
    const auto isText = [](const std::unique_ptr<HtmlElement>& child) {
        return child->kind == Kind::text || child->is(Tag::br) || child->is(Tag::sub) || child->is(Tag::sup);
    };
    // Only direct children are looked at, and an element without children counts as a run.
    return element.tag == Tag::font && std::ranges::all_of(element.children, isText);
}

// In a table the cells do it, and in a box that may become a frame the frame.
bool PadsItself(Tag tag) { return tag == Tag::table || tag == Tag::div || tag == Tag::span; }

// Its border keeps it apart from its neighbours.
void WriteButton(const Node& node) {
    node.story.keepApart(node.pen());
    WriteContent(node);
    node.story.keepApart(node.pen());
}

using Writer = void (*)(const Node&);

Writer WriterOf(Tag tag) {
    using enum Tag;
    // clang-format off
    switch (tag) {
        case br: return WriteLineBreak;
        case button: return WriteButton;
        case hr: return WriteRule;
        case listing: case plaintext: case xmp: return WriteLiteral;
        case img: return convertImageElement;
        case math: return ConvertFormula;
        case q: return WriteQuotation;
        case table: return convertHtmlTable;
        case ul: case ol: case dl: return ConvertList;
        case li: case dd: return ConvertListItem;
        case div: case span: return ConvertBox;
        case input: return ConvertInput;
        case select: return ConvertSelect;
        case textarea: return ConvertTextArea;
        case frameset: return ConvertFrameSet;
        case iframe: return ConvertIFrame;
        case applet: case embed: case object: return ConvertEmbeddedObject;
        // Tags without a case of their own, unknown ones included, just have their children
        // written.
        default: return IsVmlShape(tag) ? ConvertVmlShape : WriteContent;
    }
    // clang-format on
}

// CSS wins over the attribute, and its length may depend on the font size of the element.
Extent ExtentOf(const Node& node, const CssComputedValues::Length& length, std::string_view attribute) {
    return length ? length->toExtent(node.format.fontSize()) : parseHtmlLength(node.attributes()[attribute]);
}

// With its margins, which are a part of the page in a browser, too.
int32_t WidthOfPage(CWpDocument& document) {
    // The document must already have a frame. If that is on no page yet, its own width is used.
    const CFrame& column = *findLastFrame(document);
    return column.m_pPage ? column.m_pPage->m_Size.width : column.getWidth();
}

}  // namespace

// The document is held by reference and must outlive the importer.
HtmlImporter::HtmlImporter(CWpDocument& target, PageSource pageSource, std::optional<TextAround> textAround)
    : document(target),
      source(std::move(pageSource)),
      around(std::move(textAround)),
      fonts(*target.m_FontTable) {}

CWpDocument& Node::document() const { return converter.importer().document; }
// The pen is made anew for each call, so it shows what the format and the open link are at that
// moment. A writer that changes the format has to ask for the pen afterwards.
Pen Node::pen() const { return converter.penOf(format); }
Extent Node::width() const { return ExtentOf(*this, css.width, "width"); }
Extent Node::height() const { return ExtentOf(*this, css.height, "height"); }

// ---- The page

HtmlConverter::HtmlConverter(HtmlImporter& importer, const Resource& page)
    : m_importer(importer),
      m_location(page.location),
      m_root(importHtml(decodeHtmlBytes(page.bytes, page.charset))),
      m_rules(WidthOfPage(importer.document)),
      m_markers(importer.fonts) {
    // A sheet with an address is loaded, one without is read from its own text, both in the order
    // of the list.
    for (const auto& [text, address, media] : std::exchange(m_root->styleSheets, {}))
        if (MatchesScreen(media, WidthOfPage(importer.document)))
            address.empty() ? readStyleSheet(text, m_location) : loadLinkedStyleSheet(address, m_location);
    // Variables can be resolved only when all sheets are read, and this has to happen before the
    // first style is asked for below.
    m_rules.resolveVariables(*m_root);
    // The page element has no parent whose size a relative length could refer to, so the base size
    // serves for both arguments.
    if (const CssComputedValues::Length size = styleOf(m_root->page).fontSize)
        m_rules.setRootFontSize(size->cssLengthToTwips(Format::kBaseFontSize, Format::kBaseFontSize));
    if (m_rules.haveTexts()) WriteGeneratedTexts(*m_root, m_rules);
}

void HtmlConverter::readStyleSheet(std::string_view text, const std::string& base) {
    // An imported sheet comes back here through loadLinkedStyleSheet, with its own location as the
    // base for the addresses in it.
    m_rules.parseStyleSheet(text, [&](std::string_view address) { loadLinkedStyleSheet(address, base); });
}

void HtmlConverter::loadLinkedStyleSheet(std::string_view address, const std::string& base) {
    constexpr size_t kMostLinkedSheets = 64;
    // The count covers the whole page, nested imports and failed loads included. A sheet that
    // imports itself is therefore loaded 64 times at most, and the 65th call ends the recursion.
    if (++m_linkedSheetCount > kMostLinkedSheets) return;
    if (const std::optional<Resource> sheet = m_importer.source.load(address, base))
        readStyleSheet(decodeHtmlBytes(sheet->bytes, sheet->charset), sheet->location);
}

CssComputedValues HtmlConverter::styleOf(const HtmlElement& element) const {
    if (!element.rowGroup) return m_rules.applyStyleRules(element);
    // The values of the group come first, and those of the row are merged into them.
    CssComputedValues values = m_rules.applyStyleRules(*element.rowGroup);
    values.merge(m_rules.applyStyleRules(element));
    return values;
}

std::optional<uint32_t> HtmlConverter::backgroundColor() const {
    const std::optional<uint32_t> styled = styleOf(*m_root).background;
    const std::optional<uint32_t> stated = parseHtmlColor(m_root->attributes["bgcolor"]);
    // The order is the style of BODY, then its BGCOLOR attribute, then the style of the page
    // element around it.
    return styled ? styled : stated ? stated : styleOf(m_root->page).background;
}

void HtmlConverter::enterBody(Format& format) {
    const auto enter = [&](const HtmlElement& element) {
        CssComputedValues css = styleOf(element);
        resolveElementStyles(element, css, m_importer.fonts, format);
    };
    // Tables are reset only in a page that does not follow the standards and is not pasted into
    // other text.
    format.resetsTables = !m_root->followsStandards && !m_importer.around;
    // Both elements write into the same format, so the outer one has to go first for BODY to build
    // on it.
    enter(m_root->page);
    enter(*m_root);
}

void HtmlConverter::makeMargins(Story& story, Format& format) const {
    const auto margin = [&](std::string_view name) {
        return parseHtmlLength(m_root->attributes[name]).of(0);
    };
    const VxPoint most(margin("leftmargin"), margin("topmargin"));
    if (most == VxPoint()) return;
    const VxPoint reach = ReachIntoMargins(*m_root);
    // The room is only as large as what is drawn there needs, and at most the stated margin: of a
    // margin of 600, a reach of 400 takes 400 and a reach of 900 takes 600.
    format.margin = std::min(reach.x, most.x);
    format.indent(format.margin);
    story.addPadding(std::min(reach.y, most.y));
}

bool HtmlConverter::convertNext(Story& story, Format& bodyFormat) {
    if (m_convertedCount == m_root->children.size()) return false;
    if (m_convertedCount == 0) writePlace(*m_root, story);
    // Page breaks count only in this story. writeNode and beginPageBehindBreak compare theirs with
    // it, which keeps cells and boxes out.
    m_text = &story;
    // Texts and markers leave a null entry behind when they are done, so code that walks the
    // children of the body must expect null before the current one.
    std::unique_ptr<HtmlElement>& next = m_root->children[m_convertedCount++];
    writeHtmlElement(*next, story, bodyFormat);
    // Rules for its siblings still ask for the element itself.
    if (next->kind == Kind::element)
        next->children.clear();
    else
        next.reset();
    return true;
}

// ---- Elements

void HtmlConverter::writeHtmlElement(const HtmlElement& element, Story& story, Format& parentFormat) {
    if (element.kind == Kind::text || element.kind == Kind::preformatted)
        return writeText(element, story, parentFormat);
    // A marker gets the parent's own format instead of a copy, since its effect has to last for
    // the siblings behind it.
    if (element.kind != Kind::element) return writeMarker(element, story, parentFormat);

    // On the heap, since this function is called recursively for each level of the tree.
    const std::unique_ptr<CssComputedValues> css(new CssComputedValues(styleOf(element)));
    const bool isHiddenText = css->display == Display::none && IsRunOfText(element);
    if (css->isHidden() && !isHiddenText) return;
    // An element with children is entered even while markers hide the content, since a marker that
    // ends among them may end the hiding. writeText checks for itself.
    if (element.children.empty() && m_markers.areHiding()) return;
    writePlace(element, story);
    const auto format = std::make_unique<Format>(parentFormat);
    resolveElementStyles(element, *css, m_importer.fonts, *format);
    format->look.hidden |= isHiddenText;
    // This takes the inherited value before the next lines may replace it. In the other order a
    // positioned element would take its own setting for that of its parent.
    format->isPlacedInBox = format->placesChildren;
    if (css->position.value_or(Position::inFlow) != Position::inFlow)
        format->placesChildren = story.characterCount() > 0 || format->tablesOfCell;
    // BASEFONT acts on what follows it and not on children, so its look is handed to the parent's
    // format.
    if (element.tag == Tag::basefont) parentFormat.look = format->look;
    writeNode({*this, story, element, *css, *format});
    // Markers that began or ended inside the child changed only its copy of the format, so they
    // are given the parent's format before the next sibling is written.
    m_markers.leaveChild(parentFormat);
}

void HtmlConverter::writeNode(const Node& node) {
    const Writer write = WriterOf(node.element.tag);
    const bool endsPage = node.css.endsPage.value_or(false) && &node.story == m_text;
    // A pending page begins before the spacing of the block, so that its margin and padding are on
    // the new page.
    if (!node.element.children.empty()) beginPageBehindBreak(node.story, node.pen());
    // This is set before the writer runs, because an inline element leaves the function on the
    // next line and never gets to the end.
    m_isPageEnd |= endsPage && node.element.children.empty();
    if (!IsBlock(node.element, node.css)) return write(node);
    const bool isPlaced = IsPlaced(node);
    const auto margin = [&](Side side) {
        return isPlaced ? Margin() : MarginOf(node.element, node.css, node.format, side);
    };
    const auto padding = [&](Side side) {
        return PadsItself(node.element.tag) ? 0 : PaddingOf(node.css, node.format, side);
    };
    // The values for below are computed before the writer runs, since it may change the format.
    // WriteRule, for example, sets a small font size, from which a relative margin would come out
    // different.
    const Margin marginBelow = margin(kBottom);
    const int32_t paddingBelow = padding(kBottom);
    const bool floats = node.css.floatSide == ParaAlign::left || node.css.floatSide == ParaAlign::right;
    // A floating block stands beside the text, so it neither clears the sides nor begins a page
    // for the text.
    if (node.css.clear.value_or(kClearsNone) && !floats) node.story.clearSides(*node.css.clear, node.pen());
    if (node.css.beginsPage.value_or(false) && !floats && &node.story == m_text && !node.element.is(Tag::hr))
        node.story.beginPage(node.pen());
    node.story.breakParagraph(margin(kTop));
    node.story.addPadding(padding(kTop));
    write(node);
    // This ends the last line of the content, so that the padding comes below it. The order
    // mirrors the one above: padding first, then the margin.
    node.story.breakParagraph();
    node.story.addPadding(paddingBelow);
    node.story.breakParagraph(marginBelow);
    m_isPageEnd |= endsPage;
    // Other tasks may run after each block, when it is completely written.
    YieldToNextTask();
}

// There is no empty page behind the last text.
void HtmlConverter::beginPageBehindBreak(Story& story, const Pen& pen) {
    // The flag is reset only when the story is that of the page. A cell or box in between leaves
    // it set for the next text of the page.
    if (&story == m_text && std::exchange(m_isPageEnd, false)) story.beginPage(pen);
}

void HtmlConverter::writeContent(const Node& node) {
    if (!IsOnlyBorder(node)) return writeChildren(node.element, node.story, node.format);
    node.format.setFontSize(kRuleHeight);
    // The blank children are dropped, and one low, empty paragraph carries the border.
    node.story.endParagraph(node.pen());
}

void HtmlConverter::writeChildren(const HtmlElement& element, Story& story, Format& format) {
    int32_t openMarkers = 0;
    for (const std::unique_ptr<HtmlElement>& child : element.children) {
        if (child->kind == Kind::endMarker)
            openMarkers = std::max(openMarkers - 1, 0);
        else if (format.separatesChildren && openMarkers == 0)
            story.keepApart(penOf(format));
        openMarkers += child->kind == Kind::startMarker;
        writeHtmlElement(*child, story, format);
    }
}

std::unique_ptr<CLineList> HtmlConverter::writeFrameText(const HtmlElement& element, Format& format,
                                                         Story::Gaps gaps) {
    // A link that is open outside goes on inside the frame, while one that begins inside is
    // forgotten at the end.
    const OpenLink link = m_link;
    const size_t markers = m_markers.enterFrame();
    const auto story = std::make_unique<Story>(m_importer.document, gaps);
    // The place of a row goes into its first converted cell. writePlace removes the id when it
    // writes it, so the other cells find nothing.
    if (element.parent && element.parent->is(Tag::tr)) writePlace(*element.parent, *story);
    writePlace(element, *story);
    writeChildren(element, *story, format);
    m_markers.leaveFrame(markers);
    m_link = link;
    return story->finish({format.look, format.paragraph, nullptr});
}

void HtmlConverter::writeText(const HtmlElement& text, Story& story, const Format& format) {
    if (m_markers.areHiding() || format.hasNoSize) return;
    const Pen pen = penOf(format);
    // Blank text does not begin the pending page, or blanks at the end of the source could leave
    // an empty one.
    if (!Trimmed(text.text).empty()) beginPageBehindBreak(story, pen);
    if (text.kind == Kind::preformatted) {
        const bool isFirst = text.parent->is(Tag::pre) && text.parent->children.front().get() == &text;
        // The line end is cut before the references are decoded, so one that is written as a
        // number stays.
        return WritePreformatted(Decoded(isFirst ? WithoutFirstLineEnd(text.text) : text.text), story, pen);
    }
    if (format.whiteSpace != WhiteSpace::collapses && !Trimmed(text.text).empty()) {
        const bool keepsBlanks = format.whiteSpace == WhiteSpace::stays;
        return WritePreformatted(Decoded(keepsBlanks ? text.text : WithCollapsedLines(text.text)), story,
                                 pen);
    }
    const std::string collapsed = Collapsed(text.text);
    const auto isInLine = [](std::string_view blanks) { return blanks.find('\n') == blanks.npos; };
    const std::string_view all = text.text;
    // Blanks at the ends go to the story as spaces of their own, with the information whether the
    // source had no line end there.
    if (collapsed.starts_with(' '))
        story.addSpace(pen, isInLine(all.substr(0, all.find_first_not_of(kBlanks))));
    // Decoding comes after trimming, so a blank that is written as &#32; is kept as text.
    story.addText(Decoded(Trimmed(collapsed)), pen);
    // In a text of blanks only, both searches fail: npos as a length and npos + 1 = 0 as a start
    // each select the whole text.
    if (collapsed.ends_with(' '))
        story.addSpace(pen, isInLine(all.substr(all.find_last_not_of(kBlanks) + 1)));
}

void HtmlConverter::writePlace(const HtmlElement& element, Story& story) {
    const std::string id(element.attributes["id"]);
    // Removing the id makes sure that it is written once; of several elements with the same id,
    // the first one written gets the bookmark.
    if (m_root->linkedPlaces.erase(id) > 0) story.insertAnchorBookmark(Utf8ToRefString(id));
}

// ---- Markers

void HtmlConverter::writeMarker(const HtmlElement& marker, Story& story, Format& format) {
    if (marker.tag == Tag::form) return story.breakParagraph();
    const bool isStart = marker.kind == Kind::startMarker;
    // Any A tag, start or end, ends the open link. The condition below likewise closes the marker
    // of an earlier A when a new one starts.
    if (marker.tag == Tag::a) m_link = {};
    if (!isStart || marker.tag == Tag::a)
        if (const auto ended = m_markers.end(marker.tag, format); ended && IsMadeBlock(*ended))
            story.breakParagraph();
    if (!isStart) return;
    const auto css = std::make_shared<const CssComputedValues>(styleOf(marker));
    if (IsMadeBlock(*css)) story.breakParagraph();
    m_markers.begin(marker.tag, css, format);
    // A colour inside a link has to win over the link's. With a link at depth 3 the colour gets
    // depth 4, and the test in penOf, 4 <= 3, fails.
    if (marker.tag == Tag::a)
        beginAnchorImport(marker, *css, story, format);
    else if (css->color && m_link.field)
        format.colorDepth = m_link.depth + 1;
    writePlace(marker, story);
}

void HtmlConverter::beginAnchorImport(const HtmlElement& anchor, const CssComputedValues& css, Story& story,
                                      const Format& format) {
    constexpr uint32_t kBlue = 0xFF0000;
    const std::string_view name = anchor.attributes["name"];
    if (!name.empty() && !EqualsNoCase(name, "_top")) {
        // The name is removed here because writePlace runs for the same marker afterwards, and an
        // equal id would give a second bookmark.
        m_root->linkedPlaces.erase(std::string(name));
        story.insertAnchorBookmark(Utf8ToRefString(name));
    }
    const std::string& base = m_root->baseAddress;
    // The colour comes from the style, else from the LINK attribute of BODY, else it is blue.
    const uint32_t color = css.color.value_or(parseHtmlColor(m_root->attributes["link"]).value_or(kBlue));
    m_link = {.field = MakeHyperlink(anchor.attributes, base.empty() ? m_location : base),
              .color = color == kNoColor ? format.look.textColor : color,
              .isUnderlined = css.underline.value_or(true),
              .depth = format.depth};
}

Pen HtmlConverter::penOf(const Format& format) const {
    CCharAttr look = format.look;
    if (m_link.field && m_link.isUnderlined) look.effects |= kUnderline;
    if (m_link.field && format.colorDepth <= m_link.depth) look.textColor = m_link.color;
    // A browser may have it on a picture, or beside a box that is above or below it here.
    const uint32_t behind = look.shaded ? look.backColor : format.backdrop;
    // Shading covers a picture, so shaded text is checked even there. Unshaded text on a picture
    // keeps its colour, because what is behind it is not known.
    if ((look.shaded || !format.isOnPicture) && !IsLegible(look.textColor, behind))
        look.textColor = LegibleColorOn(behind);
    // The last two values of the pen leave out the colour and underline of the link, and the
    // colour is compared with the backdrop only, not with the shading.
    const uint32_t color = m_link.field ? format.look.textColor : look.textColor;
    const bool isLegible = format.isOnPicture || IsLegible(color, format.backdrop);
    return {look,
            format.paragraph,
            m_link.field,
            format.box,
            isLegible ? color : LegibleColorOn(format.backdrop),
            format.look.effects};
}

}  // namespace kx::html
