/*
 * Turns the text of a shape into lines of a frame. For each paragraph, ConvertShapeText adds a
 * line, sets its paragraph format, adds the label of its list and the characters of its runs, and
 * ends it with a paragraph mark. Formats, fonts, list definitions, pictures and fields are stored
 * in tables of the document, to which the lines refer by index or id. The converter itself
 * remembers the background, on which the shadow effect depends, and collects the ids of the fields
 * it creates.
 */
#include "engine/ppt/edit/text_to_lines.h"

#include <algorithm>
#include <array>

#include "engine/common/text/scripts.h"
#include "engine/ppt/model/paragraph_space.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/drawing/image_pool.h"
#include "engine/xwp/format/slide_lists.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/start_indent.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/numbering.h"

namespace kx::ppt {

namespace {

// Levels run from 0 to 8, and deeper ones are treated as 8.
constexpr int32_t kLevels = 9;
constexpr uint8_t kImportedList = 11;

// The result has 16 bits, so larger sizes are cut to 65535 instead of wrapping around. Zero and
// negative sizes count as unknown and give 200.
uint16_t SizeOf(int32_t twips) {
    constexpr int32_t kUnknown = 200, kLargest = 65535;
    return static_cast<uint16_t>(twips > 0 ? std::min(twips, kLargest) : kUnknown);
}

// The mail prefix is tested first. A target that looks neither like mail nor like a web address is
// taken for a place in the document.
std::unique_ptr<CHyperlink> MakeLink(const std::u16string& target, const std::u16string& shown) {
    const bool isWeb = target.find(u"://") != target.npos || target.starts_with(u"www.");
    const LinkType type = target.starts_with(u"mailto:") ? LinkType::mail
                          : isWeb                        ? LinkType::web
                                                         : LinkType::bookmark;
    return std::make_unique<CHyperlink>(type, RefString(shown), RefString(target), "_blank");
}

// The order of kFormats must follow that of the digits in BulletNumber, whose value is the index.
// Parentheses set both prefix and suffix, as in "(1)", a period gives "1.", and the remaining kind
// gives "1)".
CNumberingLevel LevelOf(const BulletNumber& scheme) {
    using enum NumberFormat;
    using Punctuation = BulletNumber::Punctuation;
    constexpr NumberFormat kFormats[] = {decimal,      upperRoman, lowerRoman, upperLetters,
                                         lowerLetters, circled,    ideograph};
    CNumberingLevel level{.format = kFormats[static_cast<size_t>(scheme.digits)]};
    if (scheme.punctuation == Punctuation::parentheses) level.prefix = "(";
    if (scheme.punctuation != Punctuation::none)
        level.suffix = scheme.punctuation == Punctuation::period ? "." : ")";
    return level;
}

// The indents of the other levels are extrapolated from that of the paragraph.
std::vector<CNumberingLevel> NumberingLevels(const TextParagraph& paragraph, CNumberingLevel level) {
    const int32_t own = std::clamp(paragraph.level, 0, kLevels - 1);
    const int32_t left = std::max(std::min(paragraph.firstLineIndent, paragraph.textIndent), 0);
    // With level 2, a first line at 720 and text at 1080, `left` is 720 and the step 360, so the
    // levels start at 0, 360, 720, 1080 and so on, each with a first line indent of -360. On level
    // 0, or if the indent is too small to be divided, half a default tab is the step.
    const int32_t step = own > 0 && left >= own ? left / own : paragraph.defaultTab / 2;
    level.firstLineIndent = std::min(paragraph.firstLineIndent - paragraph.textIndent, 0);
    std::vector<CNumberingLevel> levels;
    for (int32_t i = 0; i < kLevels; ++i) {
        // The product is computed in floating point, where large indents cannot overflow. Outer
        // levels that would start left of the box are moved to 0.
        level.leftIndent = std::max(ToInt(left + 1.0 * (i - own) * step), 0);
        levels.push_back(level);
    }
    return levels;
}

// Thai has no spaces between its words.
bool HasThai(const TextParagraph& paragraph) {
    return std::ranges::any_of(paragraph.plainText(),
                               [](char16_t unit) { return ScriptClass(unit) == Script::thai; });
}

void SetTabs(const TextParagraph& paragraph, CParaAttr& attr) {
    constexpr TabKind kKinds[] = {TabKind::left, TabKind::center, TabKind::right, TabKind::decimal};
    std::vector<TabStop> tabs = paragraph.tabs;
    // A copy is sorted, since the paragraph must stay as it is. Stops at 0 or further left are
    // dropped.
    std::ranges::sort(tabs, {}, &TabStop::position);
    for (const TabStop& tab : tabs)
        if (tab.position > 0)
            attr.tabs.push_back({.tabPos = tab.position, .tabKind = kKinds[static_cast<size_t>(tab.kind)]});
    attr.defaultTab = paragraph.defaultTab;
}

}  // namespace

int32_t TextConverter::fontIdOf(const std::u16string& faceName) const {
    return m_document.m_FontTable->addFontByName(RefString(faceName));
}

// m_background must already be set for the shape, as the colour of a shadow is derived from it.
CCharAttr TextConverter::RunToCharAttr(const TextRunFormat& format) const {
    constexpr uint32_t kLightShadow = 0xC0C0C0;
    CCharAttr attr;
    // The main face serves both scripts until an East Asian face replaces the far one. An empty
    // name leaves the default font.
    if (!format.faceName.empty()) attr.fontIdFar = attr.fontIdLatin = fontIdOf(format.faceName);
    if (!format.eastAsianFace.empty()) attr.fontIdFar = fontIdOf(format.eastAsianFace);
    attr.size = attr.size2 = SizeOf(format.size);
    if (format.ownSize != 0) attr.ownSize = SizeOf(format.ownSize);
    attr.textColor = format.color;
    if (format.highlight) {
        attr.backColor = *format.highlight;
        attr.shaded = 1;
    }
    attr.allCaps = format.allCaps;
    attr.smallCaps = format.smallCaps;
    // The attribute has 16 bits, so spacing beyond them is limited rather than wrapped to the
    // other sign.
    attr.letterSpacing =
        static_cast<int16_t>(std::clamp<int32_t>(format.letterSpacing, INT16_MIN, INT16_MAX));
    attr.spacingInTwips = attr.letterSpacing != 0;
    // The sign of the baseline decides between superscript and subscript, and 0 gives neither. The
    // shadow option is added only if the shadow has another colour than kLightShadow.
    const std::pair<bool, CharEffect> effects[] = {
        {format.bold, kBold},
        {format.italic, kItalic},
        {format.underline, kUnderline},
        {format.strikeThrough, kStrikeThrough},
        {format.emboss, kEmboss},
        {format.isHollow, kOutline},
        {format.baseline > 0, kSuperscript},
        {format.baseline < 0, kSubscript},
        {format.shadow, kShadow},
        {format.shadow && format.shadowColour(m_background) != kLightShadow, kShadowOption}};
    for (const auto& [isOn, effect] : effects) attr.effects |= isOn ? effect : 0;
    return attr;
}

int32_t TextConverter::ParagraphToParaAttr(const TextParagraph& paragraph) const {
    constexpr ParaAlign kAlignments[] = {ParaAlign::left, ParaAlign::center, ParaAlign::right,
                                         ParaAlign::justify, ParaAlign::distribute};
    constexpr VertAlign kFontAlignments[] = {VertAlign::automatic, VertAlign::top, VertAlign::center,
                                             VertAlign::bottom};
    CParaAttr attr;
    attr.align = kAlignments[static_cast<size_t>(paragraph.alignment)];
    attr.rightToLeft = paragraph.isRightToLeft;
    // Lines of Thai text could hardly be broken if words had to stay whole up to a space, so Thai
    // turns this off.
    attr.farWordWrap = !paragraph.breaksKoreanWords && !HasThai(paragraph);
    attr.vertAlign = kFontAlignments[static_cast<size_t>(paragraph.fontAlignment)];
    // A bullet at -200 with text at 100 is moved to 0, and its text by the same 200 to 300.
    // Without a bullet, the text would stay at 100.
    const int32_t first = std::max(paragraph.firstLineIndent, 0);
    // If a bullet would be outside the box, its text is indented.
    const int32_t text =
        std::max(paragraph.textIndent, 0) + (paragraph.bullet ? first - paragraph.firstLineIndent : 0);
    // The start indent is the smaller of both positions, and the first indent is relative to the
    // text. A first line at 0 and text at 360 give 0 and -360, a hanging indent; 500 and 200 give
    // 200 and 300.
    StartIndentOf(attr) = std::min(first, text);
    attr.firstIndent = first - text;
    EndIndentOf(attr) = paragraph.endIndent;

    const bool isExact = paragraph.lineSpacing.unit == TextSpacing::Unit::twips;
    attr.lineRule = isExact ? LineRule::exact : LineRule::percent;
    attr.lineValue = paragraph.lineSpacing.twips(100);
    attr.spaceBefore = OwnSpace(paragraph, paragraph.spaceBefore);
    attr.spaceAfter = OwnSpace(paragraph, paragraph.spaceAfter);
    SetTabs(paragraph, attr);
    return m_document.m_ParaAttrPool.findOrAdd(attr);
}

// The paragraph must have a bullet. With the number 0 the line gets its list definition but no
// visible label.
void TextConverter::ConvertBullet(const TextParagraph& paragraph, int32_t number, CLine& line) const {
    const Bullet& bullet = *paragraph.bullet;
    const auto* scheme = std::get_if<BulletNumber>(&bullet.sign);
    const TextRunFormat format = paragraph.bulletFormat();
    const CCharAttr attr = RunToCharAttr(format);

    const std::u16string label = paragraph.bulletText(number);
    const int32_t attrIndex = m_document.m_CharAttrPool.findOrAdd(attr);
    // The label is stored as characters of the line, marked as kListLabel to tell them from the
    // text. The tab after it leads to the text.
    if (number > 0)
        for (const char16_t code : label + u'\t')
            line.m_Chars.add(CTextChar::make(code, attrIndex, CharKind::text, kListLabel));

    CNumberingLevel level =
        scheme ? LevelOf(*scheme) : CNumberingLevel{.bulletChar = label[0], .format = NumberFormat::bullet};
    if (bullet.picture) level.bulletPicture = m_document.m_ImagePool->addImage(bullet.picture);
    const CNumberingDef definition{.presetNumber = kImportedList,
                                   .labelAttrMask = kMaskPlain | kMaskFonts | kMaskFontLatin,
                                   .labelAttr = attr,
                                   .fontName1 = RefString(format.faceName),
                                   .fontName2 = RefString(format.faceName),
                                   .levels = NumberingLevels(paragraph, level)};
    // The id is the index plus 1, so the first definition has the id 1, and 0 stays free for no
    // list.
    line.m_nBulletId = m_document.m_Numbering->findOrAdd(definition) + 1;
    line.m_nOutlineOrder = number;
    // In a list that starts at 3, only the item with the number 3 restarts the counting; 4 and 5
    // continue it.
    line.m_bRestartsNumbering = scheme && number > 0 && number == scheme->start;
}

void TextConverter::convertRun(const TextRun& run, CLine& line) {
    const bool isNumber = run.field == TextField::slideNumber;
    // An empty run is skipped before its link is made, so that no field without text remains. A
    // slide number needs no text of its own.
    if (run.text.empty() && !isNumber) return;
    const CField* link =
        run.link.empty() ? nullptr : &m_document.m_FieldList->addField(MakeLink(run.link, run.text));
    const int32_t plain = m_document.m_CharAttrPool.findOrAdd(RunToCharAttr(run.format));
    // The start and end marks enclose the characters of the link and must come in pairs, so both
    // depend on the same pointer.
    if (link) {
        fieldIds.push_back(link->m_nId);
        line.m_Chars.add(FieldMark(*link, kFieldStart, plain));
    }
    if (isNumber)
        addSlideNumber(run.format, line);
    else
        addCharacters(run, link, line);
    if (link) line.m_Chars.add(FieldMark(*link, kFieldEnd, plain));
}

void TextConverter::addSlideNumber(const TextRunFormat& format, CLine& line) {
    // The "#" only holds the place of the number, which its kind marks as a page number. The text
    // stored in the run is not used.
    line.m_Chars.add(CTextChar::make(u'#', m_document.m_CharAttrPool.findOrAdd(RunToCharAttr(format)),
                                     CharKind::text, kPageNumberText));
}

// Characters are added one by one, but a new format is looked up only where the face or the size
// changes. `face` starts as null, so the first character always sets one.
void TextConverter::addCharacters(const TextRun& run, const CField* link, CLine& line) {
    const std::u16string* face = nullptr;
    int32_t size = 0;
    CTextChar cell;
    if (link) cell.setKindAndSubKind(CharKind::field, FieldMarkSubKind(*link, kFieldText));
    for (const char16_t unit : run.text) {
        // East Asian characters ask for the main face, because RunToCharAttr has already put the
        // East Asian font into the far font of that format.
        const std::u16string* wanted =
            UsesEastAsianFont(unit) ? &run.format.faceName : &run.format.faceOf(unit);
        const int32_t wantedSize = run.format.sizeOf(unit);
        if (face != wanted || size != wantedSize) {
            face = wanted;
            size = wantedSize;
            CCharAttr attr = RunToCharAttr(run.format);
            if (size != run.format.size) attr.size2 = SizeOf(size);
            if (face != &run.format.faceName) attr.fontIdFar = attr.fontIdLatin = fontIdOf(*face);
            cell.attrIndex = m_document.m_CharAttrPool.findOrAdd(attr);
        }
        // A line end within a run only breaks the line. The paragraph goes on, with the same
        // character format.
        line.m_Chars.add(cell.withCode(unit == u'\n' || unit == u'\r' ? kLineBreak : unit));
    }
}

void TextConverter::ConvertShapeText(const ShapeTextFormat& text, uint32_t background, CFrame& frame) {
    // This comes first, since every character format made below may depend on it.
    m_background = background;
    const std::vector<int32_t> numbers = NumberParagraphs(text);
    struct List {
        int32_t id = 0;  // CLine::m_nBulletId
        const BulletNumber* scheme = nullptr;
    };
    std::array<List, kLevels> lists;  // the last one on each level
    for (size_t i = 0; i < text.paragraphs.size(); ++i) {
        const TextParagraph& paragraph = text.paragraphs[i];
        CLine& line = *frame.getLineList()->append(std::make_unique<CLine>());
        line.m_bParaStart = line.m_bParaEnd = true;
        line.m_nLevel = static_cast<uint8_t>(std::clamp(paragraph.level, 0, kLevels - 1));
        line.m_nParaAttr = ParagraphToParaAttr(paragraph);
        const auto* scheme = paragraph.bullet ? std::get_if<BulletNumber>(&paragraph.bullet->sign) : nullptr;
        // Empty paragraphs keep their bullet for new text, and it is hidden until then. A number comes with
        // it.
        const bool waitsForNumber =
            scheme && paragraph.isEmpty() && !numbersEmptyText(frame, text.paragraphs.size() == 1);
        // A number of 0 hides the label. Other paragraphs get at least 1, so that their label is
        // written even if they are not counted.
        if (paragraph.bullet && !paragraph.runs.empty())
            ConvertBullet(paragraph, waitsForNumber ? 0 : std::max(numbers[i], 1), line);
        // The items of a list share its definition, however they look, so that they are counted together.
        List& list = lists[line.m_nLevel];
        // ConvertBullet gives each item a definition by its own look. If the first item has the id
        // 5 and a red second one 6, the second is set back to 5 here.
        if (numbers[i] > 0) {
            if (line.m_bRestartsNumbering) list = {line.m_nBulletId, scheme};
            line.m_nBulletId = list.id;
        } else if (waitsForNumber && list.scheme && *list.scheme == *scheme) {
            line.m_nBulletId = list.id;
        }
        for (const TextRun& run : paragraph.runs) convertRun(run, line);

        // The paragraph mark takes the format of the last run, even if that run is empty and was
        // skipped.
        const TextRunFormat last = paragraph.runs.empty() ? TextRunFormat() : paragraph.runs.back().format;
        line.m_Chars.add({m_document.m_CharAttrPool.findOrAdd(RunToCharAttr(last)), kParagraphMark});
    }
}

// The link belongs to the frame as a whole, so it has no shown text and needs no marks in the
// lines. Its id is collected with those of the text links.
void TextConverter::MakeHyperlinkField(const std::u16string& target, CFrame& frame) {
    fieldIds.push_back(m_document.m_FieldList->addFrameHyperlink(MakeLink(target, {}), frame).m_nId);
}

}  // namespace kx::ppt
