/*
 * Turns the tag, attributes and computed CSS of an element into character and paragraph
 * attributes, starting from the format of its parent. resolveElementStyles changes a Format in
 * place: first the look of the text by tag and then by CSS, then, for blocks, alignment, border,
 * background, padding, indents and line height, and last the backdrop for the content. The steps
 * share that Format, and later ones read what earlier ones left there, such as the font size for
 * lengths in em and the remaining width for percentages. MarginOf and PaddingOf only read a format
 * and return the space above or below a block. All lengths are in twips, 20 to a point.
 */
#include "engine/html/convert/format.h"

#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"
#include "engine/html/convert/story.h"
#include "engine/html/parse/entities.h"
#include "engine/html/text/ascii.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/model/start_indent.h"
#include "engine/xwp/text/font_table.h"

namespace kx::html {

namespace {

constexpr double kLinePercent = 120;
// Ten inches. It limits letter spacing, vertical padding and margins, and is small enough for the
// 16 bits of the letter spacing.
constexpr int32_t kWidestGap = 14400;

bool IsParagraph(Tag tag) { return tag == Tag::p || tag == Tag::address || IsHeading(tag); }

// Whether its text is monospaced.
bool IsCode(Tag tag) {
    using enum Tag;
    constexpr Tag kCode[] = {code, kbd, listing, pre, samp, tt, xmp};
    return std::ranges::count(kCode, tag) > 0;
}

// Without a value the inherited effect stays. False removes it, so that text can be made normal
// again within bold text.
void SetEffect(CCharAttr& look, CharEffect effect, std::optional<bool> on) {
    if (on) look.effects = static_cast<uint16_t>(*on ? look.effects | effect : look.effects & ~effect);
}

// Records the depth along with the colour, so resolveElementStyles has to count the element before
// any colour is set.
void SetColor(Format& format, std::optional<uint32_t> color) {
    if (!color || color == kNoColor) return;
    format.look.textColor = *color;
    format.colorDepth = format.depth;
}

void SetFont(Format& format, FontNames& fonts, std::string_view family) {
    if (!family.empty()) format.look.fontIdLatin = format.look.fontIdFar = fonts.indexOf(family);
}

// "4", or "+1" from the size 3.
std::optional<int32_t> parseFontSize(std::string_view text) {
    // "+2" gives 5 and "-1" gives 2. A sign without a number counts as no change and gives 3. The
    // result can be outside 1 to 7, which htmlFontSizeToTwips corrects. Only blank text gives no
    // size and leaves the inherited one.
    constexpr int32_t kBase = 3;
    text = Trimmed(text);
    if (text.empty()) return std::nullopt;
    if (text.front() != '+' && text.front() != '-') return ParseCount(text).value_or(kBase);
    return kBase + (text.front() == '+' ? 1 : -1) * ParseCount(text.substr(1)).value_or(0);
}

void setFontAttributes(const Attributes& attributes, FontNames& fonts, Format& format) {
    std::string_view faces = attributes["face"];
    SetColor(format, parseHtmlColor(attributes["color"]));
    // Of a list of faces only the first is used. Without one, SetFont gets an empty name and keeps
    // the inherited font.
    SetFont(format, fonts, Unquoted(TakeUpTo(faces, ",")));
    if (const auto size = parseFontSize(attributes["size"])) format.setFontSize(htmlFontSizeToTwips(*size));
}

void SetTextBackground(Format& format, uint32_t color) {
    format.look.backColor = color;
    format.look.shaded = 1;
}

void ApplyTag(const HtmlElement& element, FontNames& fonts, Format& format) {
    constexpr int32_t kHeadingSizes[] = {480, 360, 280, 240, 200, 160};
    constexpr double kSizeStep = 1.2;
    // Red is the lowest byte of a colour here, so red and green together are 0x00FFFF.
    constexpr uint32_t kYellow = 0x00FFFF;
    const Tag tag = element.tag;
    // The index is the distance from h1, so the tags h1 to h6 have to follow each other in the
    // enumeration. H1 gets 480 twips, which is 24 points.
    if (IsHeading(tag)) format.setFontSize(kHeadingSizes[static_cast<int>(tag) - static_cast<int>(Tag::h1)]);
    if (IsHeading(tag) || tag == Tag::th) format.look.effects |= kBold;
    if (tag == Tag::font || tag == Tag::basefont) setFontAttributes(element.attributes, fonts, format);
    // Each level counts from the size around it: 240 becomes 288, and 346 in a second BIG.
    if (tag == Tag::big) format.setFontSize(ClampTwips(format.fontSize() * kSizeStep));
    if (tag == Tag::small) format.setFontSize(ClampTwips(format.fontSize() / kSizeStep));
    if (tag == Tag::table && format.resetsTables) {
        format.setFontSize(Format::kBaseFontSize);
        // The table starts again with a visible size, even in text of the size 0.
        format.hasNoSize = false;
    }
    if (IsCode(tag)) SetFont(format, fonts, "Courier New");
    if (tag == Tag::sub || tag == Tag::sup)
        format.look.effects =
            (format.look.effects & ~kScript) | (tag == Tag::sub ? kSubscript : kSuperscript);
    if (tag == Tag::body) SetColor(format, parseHtmlColor(element.attributes["text"]));
    if (tag == Tag::mark) SetTextBackground(format, kYellow);
}

// The model makes raised and lowered text smaller by itself.
bool IsSmallerAnyway(const CssLength& size, const CCharAttr& look) {
    // A SUP with a size of 75% keeps the inherited size, because it would otherwise shrink twice.
    // A size in points still applies. The script bits in the look must already be those of the
    // element.
    const bool isReduced = (size.kind == CssLength::Kind::percent && size.value < 100) ||
                           (size.kind == CssLength::Kind::fontSizes && size.value < 1);
    return isReduced && (look.effects & kScript);
}

// Text of the size 0 is not there to be seen. Sizes that are a share of it are 0, too.
bool IsShare(const CssLength& size) {
    return size.kind == CssLength::Kind::percent || size.kind == CssLength::Kind::fontSizes;
}

void ApplyCharacterStyle(const CssComputedValues& css, int32_t inheritedSize, FontNames& fonts,
                         Format& format) {
    // The script is set before the size, as IsSmallerAnyway looks at it. A share counts from the
    // inherited size, not from the one ApplyTag has just set: an H1 of 2em in text of 240 gets
    // 480, not 960.
    CCharAttr& look = format.look;
    // Once the size is 0, a share of it such as 2em leaves the text hidden. Only a size in other
    // units, or a table that resets the size, shows it again.
    if (css.fontSize && !(format.hasNoSize && IsShare(*css.fontSize)))
        format.hasNoSize = css.fontSize->value == 0;
    // Many pages raise SUP by its position, so that it does not change the height of the line.
    const bool isMoved = css.script == 0 && css.position == Position::relative;
    // A script of 0 puts text back on the baseline. With a relative position it is passed over, so
    // that a SUP moved by CSS remains raised.
    if (css.script && !isMoved) look.effects = (look.effects & ~kScript) | *css.script;
    if (css.fontSize && !IsSmallerAnyway(*css.fontSize, look))
        format.setFontSize(css.fontSize->cssLengthToTwips(inheritedSize, inheritedSize));
    if (css.fontFamily) SetFont(format, fonts, *css.fontFamily);
    SetColor(format, css.color);
    SetEffect(look, kBold, css.bold);
    SetEffect(look, kItalic, css.italic);
    SetEffect(look, kUnderline, css.underline);
    SetEffect(look, kStrikeThrough, css.strikeThrough);
    SetIfGiven(look.allCaps, css.upperCase);
    SetIfGiven(format.whiteSpace, css.whiteSpace);
    if (css.letterSpacing) {
        const int32_t twips = css.letterSpacing->cssLengthToTwips(look.size, 0);
        // Letters move together by half the font size at most: for text of 240 the lowest value is
        // -120.
        look.letterSpacing = static_cast<int16_t>(std::clamp(twips, -look.size / 2, kWidestGap));
        look.spacingInTwips = look.letterSpacing != 0;
    }
}

// Browsers have a smaller size for their own font for code, unless the page states one in units.
void FitSizeOfCode(Tag tag, const CssComputedValues& css, Format& format) {
    constexpr double kShare = 13.0 / 16;
    // Once a page has stated a size in units, that holds for the whole content, as the flag is
    // inherited and not cleared here.
    if (css.fontSize) format.hasStatedSize |= css.fontSize->kind == CssLength::Kind::twips;
    const bool isMonospace = css.isMonospace.value_or(IsCode(tag) || format.isMonospace);
    // The size changes only where text enters or leaves the monospaced font, so CODE within PRE
    // does not shrink twice. The exchange comes first in the condition because the flag has to be
    // updated even if the size is a stated one.
    if (std::exchange(format.isMonospace, isMonospace) == isMonospace || format.hasStatedSize) return;
    // Text of 240 becomes 195 in code, and 240 again where CSS changes the font back within it.
    format.setFontSize(ClampTwips(isMonospace ? format.fontSize() * kShare : format.fontSize() / kShare));
}

// Word processors state a percentage for the paragraph, and the size of its text further in. So it counts for
// that size, like a number.
void ApplyLineHeight(const CssLength& height, Format& format) {
    using enum CssLength::Kind;
    constexpr int32_t kHighestPercent = 1000, kMostFontSizes = 16;
    const bool isLength = height.kind == twips || height.kind == rootFontSizes;
    // The number 1.5 and 150% both become 150 percent, while 18 points become exactly 360 twips.
    const int32_t value = isLength ? height.cssLengthToTwips(0, 0)
                                   : ClampTwips(height.kind == percent ? height.value : 100 * height.value);
    // A height of 0 or less is ignored, and the inherited one stays.
    if (value <= 0) return;
    format.paragraph.lineRule = isLength ? LineRule::exact : LineRule::percent;
    // Limits the height to 16 times the font size, such as 3840 for text of 240, or to 1000
    // percent. The font size must be final by now.
    format.paragraph.lineValue =
        std::min(value, isLength ? kMostFontSizes * format.fontSize() : kHighestPercent);
}

void ResetLineHeight(CParaAttr& paragraph) {
    paragraph.lineRule = LineRule::percent;
    paragraph.lineValue = kLinePercent;
}

void ApplyIndents(const CssComputedValues& css, Format& format) {
    const auto twips = [&](const CssComputedValues::Length& length) {
        return length ? length->cssLengthToTwips(format.fontSize(), format.width) : 0;
    };
    // The model measures the left indent to the first line of a paragraph that hangs.
    CParaAttr& paragraph = format.paragraph;
    const int32_t margin = std::clamp(twips(css.margin[kLeft]), 0, format.width / 2);
    // The first line may hang as far as the margin and the indent already there, but not beyond
    // the edge of the text area.
    const int32_t first = std::clamp(twips(css.textIndent), -margin - paragraph.leftIndent, format.width / 2);
    paragraph.firstIndent = first;
    // A margin of 720 with a text indent of -360 adds 360 to the left indent: the first line
    // begins there, and the others at 720.
    const int32_t indent = margin + std::min(first, 0);
    format.indent(indent);
    // The call above takes nothing for a negative value, so the left indent is reduced here. With
    // an indent of 400, no margin and a text indent of -300, the first line begins at 100, and the
    // width grows by the 300 that were given back. The space to the border shrinks as well, so
    // that the border stays in place.
    if (indent < 0) {  // it hangs into the padding, or into what is around the paragraph
        paragraph.leftIndent += indent;
        format.width -= indent;
        paragraph.borderSpaceLeft = std::max(paragraph.borderSpaceLeft + indent, 0);
    }
    format.narrow(twips(css.margin[kRight]));
    // Assuming that a space is a third of an em wide.
    if (css.wordSpacing) {
        // The result is what is added to a usual space, in percent of it. In text of 240 a space
        // is taken as 80 wide, so 40 more are 50 percent. The division relies on setFontSize,
        // which does not store a size of 0.
        const int32_t percent = twips(css.wordSpacing) * 300 / format.fontSize();
        format.paragraph.spaceWidth = static_cast<int16_t>(std::clamp(percent, -100, 1000));
    }
}

void IndentQuotation(const CssComputedValues& css, Format& format) {
    constexpr int32_t kUsual = 600;
    const auto margin = [&](Side side) {
        const CssComputedValues::Length& own = css.margin[side];
        return own ? own->cssLengthToTwips(format.fontSize(), format.width) : kUsual;
    };
    // Both sides are computed before the indent takes from the width, so that percentages refer to
    // the same width.
    const int32_t left = margin(kLeft), right = margin(kRight);
    format.indent(std::min(left, format.width / 2));
    format.narrow(right);
}

// Indexed by Side, so it has to keep the order of that enumeration, as does the list of spaces in
// ReplaceBorder.
constexpr ParaBorderSide kBorderBits[] = {kBorderTop, kBorderRight, kBorderBottom, kBorderLeft};
constexpr uint8_t kBox = kBorderTop | kBorderRight | kBorderBottom | kBorderLeft;

uint8_t SidesOf(const CssBorderBox& border) {
    uint8_t sides = 0;
    for (Side side : kSides)
        if (border.sides[side].isVisible()) sides |= kBorderBits[side];
    return sides;
}

// Where it has no border itself, the space to the edge of the box around it is unchanged. A paragraph has one
// border only, so lines at some sides, such as that beside a quotation, give way to a box around them.
void ReplaceBorder(const HtmlElement& box, const CssBorderBox& own, Format& format) {
    const uint8_t sides = SidesOf(own);
    ParaBorder& border = format.paragraph;
    // An element without visible borders changes nothing. A line at the left only is dropped
    // within a full box, while another full box replaces the one around it.
    if (sides == 0 || (border.borderSides == kBox && sides != kBox)) return;
    format.box = &box;
    int32_t* const spaces[] = {&border.borderSpaceTop, &border.borderSpaceRight, &border.borderSpaceBottom,
                               &border.borderSpaceLeft};
    border.borderSides = sides;
    // The sides with a line start without space; applyPadding then adds the padding of this
    // element.
    for (Side side : kSides)
        if (sides & kBorderBits[side]) *spaces[side] = 0;
    // There is a visible side, as the sides were checked above. Its line is used for all sides,
    // even if the others differ. It is given the colour of the text, so the character style has to
    // be applied before.
    const CBorderLine line = own.firstVisible()->toLine(format.look.textColor);
    border.borderStyle = line.dashStyle;
    border.borderStyle2 = line.compoundKind;
    border.borderWidth = line.width;
    border.borderColor = line.color;
}

// The first letter with a direction decides.
std::optional<bool> RunsRightToLeft(const HtmlElement& element) {
    // References are decoded first, so that a letter written as a number counts as well.
    const std::u16string text = Utf8ToUtf16(decodeCharacterReferences(element.text));
    for (const char16_t code : text) {
        const Script script = ScriptClass(code);
        // Digits, spaces and neutral characters are skipped: "12" before a Hebrew word gives right
        // to left.
        if (script != Script::neutral && script != Script::digit && code > u' ')
            return script == Script::arabic || script == Script::hebrew;
    }
    // The text of the element itself comes before that of its children, which are searched in
    // depth. Without any letter there is no result, and the inherited direction stays.
    for (const std::unique_ptr<HtmlElement>& child : element.children)
        if (const std::optional<bool> direction = RunsRightToLeft(*child)) return direction;
    return std::nullopt;
}

std::optional<bool> DirectionOf(const HtmlElement& element) {
    constexpr Keyword<bool> kDirections[] = {{"rtl", true}, {"ltr", false}};
    const std::string_view stated = Trimmed(element.attributes["dir"]);
    return EqualsNoCase(stated, "auto") ? RunsRightToLeft(element) : FindKeyword(kDirections, stated);
}

bool PaintsItself(const HtmlElement& element) {
    const Tag tag = element.tag;
    return tag == Tag::html || tag == Tag::body || tag == Tag::table || tag == Tag::tr || element.isCell();
}

void ApplyAlignment(const HtmlElement& element, const CssComputedValues& css, Format& format) {
    const Tag tag = element.tag;
    CParaAttr& paragraph = format.paragraph;
    const bool isUsuallyCentered = tag == Tag::th || tag == Tag::caption;
    // Header cells and captions are centered only if nothing around them has stated an alignment;
    // CENTER overrides it.
    if (tag == Tag::center || (isUsuallyCentered && !format.align)) format.align = ParaAlign::center;
    // Later statements win: the tag, then the attribute, then CSS. On a table the attribute places
    // the table itself, not the text in it.
    if (tag != Tag::table) SetIfGiven(format.align, parseAlignKeyword(element.attributes["align"]));
    SetIfGiven(format.align, css.textAlign);
    SetIfGiven(paragraph.rightToLeft, DirectionOf(element));
    SetIfGiven(paragraph.rightToLeft, css.rightToLeft);
    // The side that follows from the direction is not stored in format.align, so content with
    // another direction still gets its own side.
    paragraph.align = format.align.value_or(paragraph.rightToLeft ? ParaAlign::right : ParaAlign::left);
}

// The page and its tables paint their own.
void ApplyBorderAndBackground(const HtmlElement& element, const CssComputedValues& css, Format& format) {
    CParaAttr& paragraph = format.paragraph;
    if (PaintsItself(element)) {
        // A table stands within the border of the block around it.
        if (element.tag != Tag::table) static_cast<ParaBorder&>(paragraph) = {};
        return;
    }
    // Replaces the border before the background is looked at, since the box belongs to the element
    // with the border if there is one.
    ReplaceBorder(element, css.borders, format);
    if (!css.background) return;
    paragraph.shadePattern = 0;
    paragraph.shadeColor = paragraph.shadeBackColor = *css.background;
    if (paragraph.borderSides == 0) format.box = &element;  // otherwise the border holds them together
}

void applyParagraphAttributes(const HtmlElement& element, const CssComputedValues& css, Format& format) {
    const Tag tag = element.tag;
    ApplyAlignment(element, css, format);
    ApplyBorderAndBackground(element, css, format);
    // Boxes may become frames.
    const bool keepsPadding = tag == Tag::li || tag == Tag::div || tag == Tag::span;
    if (tag == Tag::blockquote) IndentQuotation(css, format);
    // Has to follow the border and background, because applyPadding compares the sides of the
    // paragraph with those of the element.
    if (!PaintsItself(element) && !keepsPadding) applyPadding(css, format);
    if (IsParagraph(tag)) {
        format.paragraph.spaceBefore = format.paragraph.spaceAfter = 0;  // it has margins
        ApplyIndents(css, format);
    }
    // Comes before the line height of the table itself, which would be lost otherwise.
    if (tag == Tag::table && format.resetsTables) ResetLineHeight(format.paragraph);
    if (css.lineHeight) ApplyLineHeight(*css.lineHeight, format);
}

}  // namespace

Format::Format(const CCharAttr& defaultLook, int32_t pageWidth) : look(defaultLook) {
    setFontSize(kBaseFontSize);
    ResetLineHeight(paragraph);
    // Last, because it starts the paragraph anew and keeps only alignment, direction and line
    // height.
    enterFrame(pageWidth);
}

void Format::setFontSize(int32_t twips) {
    // A size of 0 or less is stored as 10 points; others are kept between 1 and 300 points. Code
    // that divides by fontSize() or takes shares of it depends on this.
    constexpr int32_t kInPlaceOfNone = 200, kSmallest = 20, kLargest = 6000;
    look.size = look.size2 =
        static_cast<uint16_t>(twips <= 0 ? kInPlaceOfNone : std::clamp(twips, kSmallest, kLargest));
}

// The rule and the value go together, as the value is in percent or in twips depending on the
// rule.
void Format::takeSpacing(const CParaAttr& other) {
    paragraph.lineRule = other.lineRule;
    paragraph.lineValue = other.lineValue;
    paragraph.spaceBefore = other.spaceBefore;
    paragraph.spaceAfter = other.spaceAfter;
}

// Returns what was really taken, so that an indent and the width stay in step. From a width of
// 2000 a request for 1000 gets 560, which leaves an inch for the text. A negative request, or one
// from a narrower width, gets 0.
int32_t Format::takeWidth(int32_t twips) {
    constexpr int32_t kNarrowestText = 1440;
    const int32_t taken = std::clamp(twips, 0, std::max(width - kNarrowestText, 0));
    width -= taken;
    return taken;
}

// Of a width of 9360 at most 1170 count. The width must not be negative, or the limits would be in
// the wrong order.
int32_t Format::spaceBeside(int32_t twips) const { return std::clamp(twips, 0, width / 8); }

void Format::indent(int32_t twips) { paragraph.leftIndent += takeWidth(twips); }

void Format::indentStart(int32_t twips) { StartIndentOf(paragraph) += takeWidth(twips); }

// Takes up to half of the width, without the minimum of an inch that indent() keeps. Negative
// values count as 0, so a negative right margin does not widen the text.
void Format::narrow(int32_t twips) {
    twips = std::clamp(twips, 0, width / 2);
    paragraph.rightIndent += twips;
    width -= twips;
}

// Font, size and colour of the text remain, but its shading does not. The available width and that
// for pictures both start from the frame, and a negative width becomes 0.
void Format::enterFrame(int32_t frameWidth) {
    CParaAttr plain;
    plain.align = paragraph.align;
    plain.rightToLeft = paragraph.rightToLeft;
    plain.lineRule = paragraph.lineRule;
    plain.lineValue = paragraph.lineValue;
    paragraph = plain;
    look.shaded = 0;
    width = boxWidth = std::max(frameWidth, 0);
    margin = 0;
    list = nullptr;
    tablesOfCell = nullptr;
}

int32_t FontNames::indexOf(std::string_view family) {
    constexpr size_t kMostFonts = 256;
    // Names that differ only in case share one entry, and the font is added with the spelling that
    // came first.
    const std::string key = Lowered(family);
    if (const auto found = m_known.find(key); found != m_known.end()) return found->second;
    // After 256 different names, new ones get the font 0, while those already known still get
    // their own.
    return m_known.size() == kMostFonts ? 0 : m_known[key] = m_table.addFontByName(Utf8ToRefString(family));
}

int32_t htmlFontSizeToTwips(int32_t size) {
    constexpr int32_t kSizes[] = {156, 200, 240, 288, 346, 480, 720};
    // Size 3 is the usual 240 twips. A size of 0 gives 156, and 9 gives 720.
    return kSizes[std::clamp<int32_t>(size, 1, std::size(kSizes)) - 1];
}

// Whether the items of a list stand beside each other, as the entries of a menu do.
static bool IsBesideOthers(const CssComputedValues& css) {
    return css.display == Display::inText || css.display == Display::inlineBlock ||
           css.floatSide == ParaAlign::left;
}

bool IsMadeBlock(const CssComputedValues& css) {
    // A block that floats at the left stands beside others, so it does not begin a line of its
    // own.
    return css.display == Display::block && css.floatSide != ParaAlign::left;
}

const HtmlElement* CellOfBoxInLine(const HtmlElement& table, const CssComputedValues& css) {
    // Only a table with one row of one cell counts, and the cell must have both a width and a
    // height. IsBlock then treats the table as part of the line.
    if (!table.is(Tag::table) || css.display != Display::inlineBlock || table.children.size() != 1)
        return nullptr;
    const HtmlElement& row = *table.children.front();
    if (!row.is(Tag::tr) || row.children.size() != 1) return nullptr;
    const HtmlElement& cell = *row.children.front();
    return cell.isCell() && cell.attributes.has("width") && cell.attributes.has("height") ? &cell : nullptr;
}

// CSS decides for DIV, LI and the tags that are usually within a line. LI and TABLE are tested
// before the general list, which has them too, so that their exceptions count. For the remaining
// tags display has no effect: P is a block even if it is displayed in text, and SPAN is not one
// even if it is displayed as a block.
bool IsBlock(const HtmlElement& element, const CssComputedValues& css) {
    using enum Tag;
    // clang-format off
    constexpr Tag kBlocks[] = {
        article, aside, blockquote, body, caption, center, dd, details, dl, dt, fieldset, figcaption, figure, footer, frameset,
        header, hgroup, html, legend, li, listing, main, menu, nav, ol, plaintext, pre, section, summary, table, td, th,
        tr, ul, xmp};
    // clang-format on
    if (element.tag == div) return css.display != Display::inText;
    constexpr Tag kWithinText[] = {big,  button, code, font, kbd, label, mark, nobr,
                                   samp, small,  span, sub,  sup, tt,    var};
    if (std::ranges::count(kWithinText, element.tag)) return IsMadeBlock(css);
    if (element.tag == li) return !IsBesideOthers(css);
    if (element.tag == table) return !CellOfBoxInLine(element, css);
    return IsParagraph(element.tag) || std::ranges::count(kBlocks, element.tag);
}

// Changes the width that pictures refer to, not the one left for text. A stated width can only
// reduce it: 12000 within a box of 8000 leaves 8000.
static void NarrowBox(const CssComputedValues& css, Format& format) {
    for (const CssComputedValues::Length& length : {css.width, css.maxWidth})
        if (const Extent stated = length ? length->toExtent(format.fontSize()) : Extent())
            format.boxWidth = std::min(format.boxWidth, stated.of(format.boxWidth));
}

static void EnterBoxHeight(const HtmlElement& element, const CssComputedValues& css, Format& format) {
    const Extent stated =
        css.height ? css.height->toExtent(format.fontSize()) : parseHtmlLength(element.attributes["height"]);
    // Without a stated height it is set to 0 rather than inherited, so that the content does not
    // refer to a box further out.
    format.boxHeight = stated ? stated.of(format.boxHeight) : 0;
}

void resolveElementStyles(const HtmlElement& element, CssComputedValues& css, FontNames& fonts,
                          Format& format) {
    // Has to use the backdrop of the parent, which is replaced at the end. The steps after this
    // read the resolved background.
    css.background = css.backgroundOn(format.backdrop);
    // The markers of lists are in the padding at their sides.
    if ((element.tag == Tag::ul || element.tag == Tag::ol) && css.listMarker != "none")
        for (const Side side : {kLeft, kRight}) css.padding[side].reset();
    const bool isReset = element.tag == Tag::table && format.resetsTables;
    // Read before ApplyTag changes the size, because the font size in CSS counts from that of the
    // parent. A table that resets its text counts from the usual size instead.
    const int32_t inheritedSize = isReset ? Format::kBaseFontSize : format.fontSize();
    ++format.depth;
    format.separatesChildren = css.display == Display::separate;
    ApplyTag(element, fonts, format);
    ApplyCharacterStyle(css, inheritedSize, fonts, format);
    FitSizeOfCode(element.tag, css, format);
    if (IsBlock(element, css)) {
        applyParagraphAttributes(element, css, format);
        // Only blocks state a height; within a line that of the box around stays.
        EnterBoxHeight(element, css, format);
    } else if (css.background) {
        SetTextBackground(format, *css.background);
    }
    // An element without children, such as a picture, keeps the width of the box around it, from
    // which its own percentage counts.
    if (!element.children.empty()) NarrowBox(css, format);
    const std::optional<uint32_t> stated = parseHtmlColor(element.attributes["bgcolor"]);
    if (css.background || stated) {
        // The background of CSS wins over the attribute. Either hides the picture of the page from
        // the content.
        format.backdrop = css.background ? *css.background : *stated;
        format.isOnPicture = false;
    }
}

void ApplyTextStyle(const CssComputedValues& css, FontNames& fonts, Format& format) {
    // The text is no element of its own, so its sizes count from the current one, and neither the
    // depth nor the backdrop changes.
    ApplyCharacterStyle(css, format.fontSize(), fonts, format);
    if (const auto background = css.backgroundOn(format.backdrop)) SetTextBackground(format, *background);
}

void applyPadding(const CssComputedValues& css, Format& format) {
    const auto twips = [&](Side side) {
        const CssComputedValues::Length& padding = css.padding[side];
        return padding ? padding->cssLengthToTwips(format.fontSize(), format.width) : 0;
    };
    // Both are computed before the indents below reduce the width. Each can take an eighth of it
    // at most.
    const int32_t left = format.spaceBeside(twips(kLeft)), right = format.spaceBeside(twips(kRight));
    // The background around the block goes on beside it, up to its own borders.
    const bool isOnBackground = !css.background && format.paragraph.shadeColor != ParaShading::kNone;
    const auto spaceAt = [&](Side side, int32_t around, int32_t own) {
        // With a surrounding space of 100 and a padding of 200, a side without a line gets 300 on
        // the background of an outer block. A side with its own line starts anew with 200.
        return isOnBackground && !css.borders.sides[side].isVisible() ? WrapAdd(around, own) : own;
    };
    CParaAttr& paragraph = format.paragraph;
    // Within the border of a block around it, paragraphs are in one box only if they have the same space to
    // that.
    const uint8_t sides = SidesOf(css.borders);
    // The spaces change only if the border of the paragraph is that of this element, or if it has
    // a background and there is no border at all. Within the box of an outer block they stay as
    // they are.
    if (paragraph.borderSides == sides && (css.background || sides != 0)) {
        paragraph.borderSpaceLeft = spaceAt(kLeft, paragraph.borderSpaceLeft, left);
        paragraph.borderSpaceRight = spaceAt(kRight, paragraph.borderSpaceRight, right);
        paragraph.borderSpaceTop =
            spaceAt(kTop, paragraph.borderSpaceTop, std::clamp(twips(kTop), 0, kWidestGap));
        paragraph.borderSpaceBottom =
            spaceAt(kBottom, paragraph.borderSpaceBottom, std::clamp(twips(kBottom), 0, kWidestGap));
    }
    // The text moves in even where the spaces to the border were left alone.
    format.indent(left);
    format.narrow(right);
}

Margin MarginOf(const HtmlElement& element, const CssComputedValues& css, const Format& format, Side side) {
    using enum Tag;
    constexpr int32_t kQuotationGap = 200;
    constexpr Tag kLists[] = {dl, ol, ul}, kApart[] = {figure, listing, pre, xmp};
    // A stated margin is limited only upwards, so a negative one is passed on. The second value
    // marks it as stated by the page, unlike the usual gaps below.
    if (const CssComputedValues::Length& own = css.margin[side])
        return {std::min(own->cssLengthToTwips(format.fontSize(), format.width), kWidestGap), true};
    if (element.tag == blockquote) return {kQuotationGap};
    if (IsParagraph(element.tag)) return {Format::kParagraphGap};
    // What is pasted may have the spacing of the text around it.
    const bool isSpaced = format.paragraph.spaceBefore != 0 || format.paragraph.spaceAfter != 0;
    // A list within another list gets no gap of its own.
    const bool isOuterList = std::ranges::count(kLists, element.tag) && !format.list;
    const bool isApart = isOuterList || std::ranges::count(kApart, element.tag);
    return {isApart && !isSpaced ? Format::kParagraphGap : 0};
}

int32_t PaddingOf(const CssComputedValues& css, const Format& format, Side side) {
    const CssBorder& border = css.borders.sides[side];
    if (side == kBottom && border.isVisible()) return 0;
    // A share of the width makes room for something that is placed over it.
    const CssComputedValues::Length& own = css.padding[side];
    // Percentages are left out, so 0 can be passed as the width they would refer to.
    const bool isCounted = own && own->kind != CssLength::Kind::percent;
    const int32_t padding = isCounted ? own->cssLengthToTwips(format.fontSize(), 0) : 0;
    return border.toLine().width + std::clamp(padding, 0, kWidestGap);
}

}  // namespace kx::html
