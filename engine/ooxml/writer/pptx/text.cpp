// Writes the text of a frame as a DrawingML text body.
#include <algorithm>

#include "engine/common/platform.h"
#include "engine/common/text/characters.h"
#include "engine/common/text/scripts.h"
#include "engine/common/text/utf8.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/image/font/bidi_text.h"
#include "engine/ooxml/writer/pptx/slide_shapes.h"
#include "engine/ppt/model/slide_text.h"
#include "engine/ppt/save/line_spacing.h"
#include "engine/ppt/save/slide_frames.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/draw/bullet_shape.h"
#include "engine/xwp/drawing/picture_data.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/slide_lists.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/start_indent.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/text_scale.h"

namespace kx::pptx {

namespace {

using namespace drawingml;

constexpr int32_t kRaised = 30, kLowered = -25;  // percent
// Percentages of the model are divided by this: a line value of 192 is written as 160 percent.
constexpr double kSingleSpacing = 1.2;
constexpr int32_t kNoRun = -1;

// An id that the font table does not have gives an empty name.
std::u16string FaceOf(const CWpDocument& document, int32_t fontId) {
    const FontRecord* font = document.m_FontTable->getFont(fontId);
    return font ? std::u16string(font->faceName.view()) : u"";
}

// Translates the attributes at this index into run properties. If the text is shrunk, the sizes
// come from WithOwnSize, while the scale itself is written once for the whole body by BoxOf.
// Links, field types and the fonts for other scripts are added later by the callers.
DmlRunProps buildRunProps(const CWpDocument& document, int32_t attrIndex, int32_t scale) {
    constexpr DmlOuterShadow kTextShadow{{0xC0C0C0}, {42, 42}, 60};
    constexpr int32_t kOutlineWidth = 15;
    const CCharAttr& shown = document.m_CharAttrPool.get(attrIndex);
    const CCharAttr attr = scale == kWholeText ? shown : WithOwnSize(shown, scale);
    DmlRunProps look{.language = attr.rightToLeft ? "ar-SA" : "en-US",
                     .size = attr.smallCaps ? std::max(attr.size, attr.size2) : attr.size2,
                     .bold = (attr.effects & kBold) != 0,
                     .italic = (attr.effects & kItalic) != 0,
                     .strike = (attr.effects & kStrikeThrough) != 0,
                     .underline = attr.effects & kUnderline ? "sng" : "none",
                     .baseline = attr.effects & kSubscript     ? kLowered
                                 : attr.effects & kSuperscript ? kRaised
                                                               : 0,
                     .fill = SolidFill{RgbOf(attr.textColor)},
                     .latinFont = FaceOf(document, attr.fontIdLatin),
                     .eastAsianFont = FaceOf(document, attr.fontIdFar),
                     .otherLanguage = "ko-KR",
                     .capitals = attr.allCaps     ? "all"
                                 : attr.smallCaps ? "small"
                                                  : "none"};
    // A letter spacing in another unit is written as 0.
    look.spacing = attr.spacingInTwips ? attr.letterSpacing : int16_t{0};
    if (attr.effects & kShadow) look.shadow = kTextShadow;
    if (attr.effects & kOutline) {
        // Outlined letters are hollow: the text colour moves from the fill to the line.
        look.fill = NoFill{};
        look.outline = {.style = 1, .kind = 1, .color = RgbOf(attr.textColor), .width = kOutlineWidth};
    }
    if (attr.shaded) look.highlight = RgbOf(attr.backColor);
    return look;
}

// The letters of small capitals have their own sizes in the model alone.
bool SameRunAttributes(const CWpDocument& document, int32_t attrIndex, int32_t otherIndex) {
    // Equal indexes need no look into the pool. Different ones may still hold equal attributes,
    // and then the letters share a run.
    if (attrIndex == otherIndex) return true;
    CCharAttr attr = document.m_CharAttrPool.get(attrIndex);
    const CCharAttr& other = document.m_CharAttrPool.get(otherIndex);
    // Leveling the sizes keeps a word in one run: small capitals with a size2 of 16 and 20 that
    // are otherwise equal do not split it.
    if (attr.smallCaps) attr.size2 = other.size2;
    return attr == other;
}

// The mark at the end of a paragraph has the two languages the other way round, so "ko-KR" comes
// first and "en-US" or "ar-SA" becomes the alternative.
DmlRunProps buildEndParaRunProps(const CWpDocument& document, int32_t attrIndex, int32_t scale) {
    DmlRunProps look = buildRunProps(document, attrIndex, scale);
    std::swap(look.language, look.otherLanguage);
    return look;
}

// The run needs a typeface for complex scripts and symbols too, since readers choose it by the characters.
void NameOtherFonts(DmlRun& run) {
    if (std::ranges::any_of(run.text, IsRtlChar)) run.runProps.complexFont = run.runProps.latinFont;
    if (std::ranges::any_of(run.text, IsInSymbolArea)) run.runProps.symbolFont = run.runProps.latinFont;
}

void MakeSymbolsPlain(DmlRun& run) {
    // The name has to match exactly; runs in other fonts keep their characters, even those in the
    // symbol area.
    if (run.runProps.latinFont == u"Symbol")
        std::ranges::transform(run.text, run.text.begin(), WithoutSymbolArea<char16_t>);
}

DmlParaProps buildParaProps(const CParaAttr& attr, int32_t level) {
    // The masks below, 7 for the eight alignments and 3 for the four tab kinds, keep each index
    // within its table.
    constexpr const char* kAlignments[] = {"l",    "r",    "ctr",  "just",
                                           "just", "just", "dist", "just"};  // by ParaAlign
    constexpr const char* kTabKinds[] = {"l", "r", "ctr", "dec"};
    using Spacing = DmlParaProps::Spacing;
    // A hanging first line is added to the margin, because the negative indent is counted from
    // there: a start indent of 0 and a first indent of -360 give a margin of 360 and an indent of
    // -360. A positive first indent leaves the margin alone.
    DmlParaProps format{.marginLeft = WrapSub(StartIndentOf(attr), std::min(attr.firstIndent, 0)),
                        .indent = attr.firstIndent,
                        .defTabSize = attr.defaultTab,
                        .level = std::clamp(level, 0, 8),
                        .align = kAlignments[static_cast<size_t>(attr.align) & 7],
                        .fontAlign = attr.vertAlign == VertAlign::top      ? "t"
                                     : attr.vertAlign == VertAlign::center ? "ctr"
                                     : attr.vertAlign == VertAlign::bottom ? "b"
                                                                           : "",
                        .rightToLeft = attr.rightToLeft,
                        .breaksLatinWords = !attr.latinWordWrap,
                        .lineSpacing = attr.lineRule == LineRule::percent
                                           ? Spacing{attr.lineValue / kSingleSpacing, true}
                                           : Spacing{1.0 * attr.lineValue},
                        .spaceBefore = Spacing{1.0 * attr.spaceBefore},
                        .spaceAfter = Spacing{1.0 * attr.spaceAfter}};
    // A right margin of zero is left unset rather than written.
    if (EndIndentOf(attr) != 0) format.marginRight = EndIndentOf(attr);
    for (const TabStop& tab : attr.tabs)
        format.tabList.push_back({tab.tabPos, kTabKinds[static_cast<size_t>(tab.tabKind) & 3]});
    return format;
}

// Chooses the numbering scheme from the number format and the signs around the number. Decimal
// with the prefix "(" and the suffix ")" gives "arabicParenBoth", upper roman with ")" gives
// "romanUcParenR", and decimal without a suffix "arabicPlain". The prefix is tested first, so it
// decides if both signs are there.
std::string SchemeOf(const CNumberingLevel& level) {
    constexpr const char* kDigits[] = {"arabic", "romanUc", "romanLc", "alphaUc",
                                       "alphaLc"};  // by NumberFormat
    if (level.format == NumberFormat::circled) return "circleNumDbPlain";
    if (level.format == NumberFormat::lastDigit || level.format == NumberFormat::ideograph)
        return level.suffix.isEmpty() ? "ea1JpnKorPlain" : "ea1JpnKorPeriod";
    if (level.format == NumberFormat::decimal && level.suffix.isEmpty()) return "arabicPlain";
    const auto format = static_cast<size_t>(AsOwnFormat(level.format));
    // A format beyond the table is written as arabic.
    return std::string(kDigits[format < std::size(kDigits) ? format : 0]) +
           (level.prefix.view().starts_with(u'(')   ? "ParenBoth"
            : level.suffix.view().starts_with(u')') ? "ParenR"
                                                    : "Period");
}

// All items of a list have the number at which the list starts. Other paragraphs of its level, or of higher
// ones, end it. Empty ones have no number, and change nothing.
struct OpenList {
    // Empty until an item is recorded, so that the first item of a list never seems to go on from
    // an earlier one.
    std::string scheme;
    int32_t start = 0;
    // The number of the last item that had text; the next one has to be one higher to belong to
    // the same list.
    int32_t number = 0;
};

// Finds the bullet or number of a paragraph from its label characters, and keeps track of the open
// lists by level. It has to be called once for each paragraph, in their order, with the same map.
// `cells` must not be empty, as its last one is taken for the end of the paragraph.
Bullet buildAutoNumber(const CWpDocument& document, const CLine& line, const std::vector<CTextChar>& cells,
                       std::map<int32_t, OpenList>& lists) {
    // This is a copy, since the entry may be erased next. The access also creates a missing entry,
    // so that the search below finds this level and the erasure takes the deeper ones along.
    const OpenList before = lists[line.m_nLevel];
    const bool isEmpty = std::all_of(cells.begin(), cells.end() - 1, IsListLabelChar);
    // The map is ordered by level, so this closes the list of this level and all deeper ones, even
    // if the paragraph turns out to have no label.
    if (!isEmpty) lists.erase(lists.find(line.m_nLevel), lists.end());
    const CNumberingDef* definition = getLineNumbering(document, line);
    const CNumberingLevel* level = definition ? definition->getLevel(line.m_nLevel) : nullptr;
    const auto label = findLabel(cells, level);
    // Beyond this point the level is used without a test, so a label may only be found where there
    // is a level.
    if (label == cells.end()) return {};
    const CCharAttr& attr = document.getCharAttr(*label);
    // If nothing follows the label, this is the last cell, and the size of the label is compared
    // with that of the paragraph mark.
    const auto text = std::find_if_not(label, cells.end() - 1, IsListLabelChar);
    // A label of size 12 before text of size 24 gives 50 percent. The result is limited to 25 to
    // 400 below.
    const int32_t percent =
        MulDivRound(WithOwnSize(attr).size, 100, WithOwnSize(document.getCharAttr(*text)).size);
    Bullet bullet{.kind = Bullet::Kind::character,
                  .character = {static_cast<char16_t>(label->code)},
                  .color = RgbOf(attr.textColor),
                  .sizePercent = std::clamp(percent, 25, 400),
                  .font = FaceOf(document, attr.fontIdLatin)};
    // Bullets are not recorded in the map, so one with text ends a numbered list of its level.
    if (level->format == NumberFormat::bullet) return bullet;
    const std::string scheme = SchemeOf(*level);
    const int32_t number = std::max<int32_t>(line.m_nOutlineOrder, 1);
    // Items 3, 4 and 5 all get the start 3. If 7 comes next, 5 + 1 is not 7, so a new list starts
    // at 7. An empty item only needs the same scheme, and is not recorded.
    const bool goesOn = before.scheme == scheme && (isEmpty || before.number + 1 == number);
    bullet.kind = Bullet::Kind::number;
    bullet.numbering = scheme;
    bullet.startAt = goesOn ? before.start : number;
    if (!isEmpty) lists[line.m_nLevel] = {scheme, bullet.startAt, number};
    // This replaces the font of the label by a font of the theme, chosen by the order of the
    // number formats.
    bullet.font = AsOwnFormat(level->format) > NumberFormat::lowerLetter ? u"+mj-ea" : u"+mj-lt";
    return bullet;
}

// Puts a picture in place of a bullet that is already there. If the picture can't be converted,
// the character or number stays.
void MakePictureBullet(PartRelations& relations, CPictureData& picture, Bullet& bullet) {
    const auto file = ConvertPictureForExport(picture.getEncodedData(), PictureStore::package);
    // The test comes before the relationship is made, so that a paragraph without a bullet adds no
    // picture to the package.
    if (!file || bullet.kind == Bullet::Kind::none) return;
    bullet.kind = Bullet::Kind::picture;
    bullet.pictureId = relations.imageRelationship(*file);
}

DmlBodyProps BoxOf(const CFrame& frame, int32_t scale) {
    const FrameInsets& insets = frame.m_rcTextInset;
    const auto direction = frame.m_nTextDirection;
    // Directions without a case of their own leave the attribute empty. Anchors above 2 are
    // written as 2.
    return {.insets = VxRect(insets.left, insets.top, insets.right, insets.bottom),
            .wraps = !frame.m_Fit.noWrap,
            .vertical = direction == kTopToBottom         ? "vert"
                        : direction == kBottomToTop       ? "vert270"
                        : direction == kStackedFromLeft   ? "wordArtVert"
                        : direction == kStacked           ? "wordArtVertRtl"
                        : direction == kVerticalEastAsian ? "eaVert"
                                                          : "",
            .anchor = static_cast<Anchor>(std::min<int>(static_cast<int>(frame.m_nTextAnchor), 2)),
            .autofit = frame.m_Fit.rule == Autofit::shrinkText  ? DmlBodyProps::Autofit::shrinkText
                       : frame.m_Fit.rule == Autofit::growFrame ? DmlBodyProps::Autofit::growShape
                                                                : DmlBodyProps::Autofit::none,
            .fontScale = scale};
}

// Adds the characters of a frame to its paragraphs, and a run wherever their look changes.
class RunBuilder {
public:
    // The builder keeps references to the frame and the relations, so both must outlive it.
    RunBuilder(const CFrame& frame, int32_t scale, PartRelations& relations)
        : m_frame(frame), m_scale(scale), m_relations(relations), m_document(relations.document()) {}

    // Further characters are added to this one.
    void beginParagraph(DmlParagraph& paragraph) {
        // This points into the vector of the body, which may move when a paragraph is added, so it
        // has to be set again for each one. Open links are kept: a link may go on in the next
        // paragraph.
        m_paragraph = &paragraph;
        m_openRun = kNoRun;
    }

    void add(const CTextChar& cell) {
        // The label is written as the bullet of the paragraph, not as text.
        if (IsListLabelChar(cell)) return;
        if (IsFieldResultChar(cell))
            addFieldResult(cell);
        else if (cell.code == kParagraphMark && IsPlainTextCharacter(cell))
            m_paragraph->endParaRunProps = buildEndParaRunProps(m_document, cell.attrIndex, m_scale);
        else if (IsPlainTextCharacter(cell))
            addLetter(cell);
        else if (cell.getKind() == CharKind::field)
            addFieldMark(cell);
    }

private:
    // The reference is valid only until the next run is added. The run gets the innermost open
    // link, or the empty one at the bottom of the stack.
    DmlRun& addRun(int32_t attrIndex) {
        DmlRun& run = m_paragraph->runs.emplace_back(DmlRun{buildRunProps(m_document, attrIndex, m_scale)});
        run.runProps.hyperlinkId = m_links.back().id;
        run.runProps.hyperlinkAction = m_links.back().action;
        return run;
    }

    void addLetter(const CTextChar& cell) {
        if (m_openRun == kNoRun || !SameRunAttributes(m_document, m_openRun, cell.attrIndex))
            addRun(cell.attrIndex);
        // The next letter is compared with this one, not with the first of the run.
        m_openRun = cell.attrIndex;
        m_paragraph->runs.back().text += static_cast<char16_t>(cell.code);
    }

    // The whole text generated for a field gets a run of its own, and the run is closed afterwards
    // so that following letters don't end up in the field. Only page numbers stay fields; other
    // results are plain text.
    void addFieldResult(const CTextChar& cell) {
        DmlRun& run = addRun(cell.attrIndex);
        run.text = getGeneratedText(m_document, m_frame.m_pPage, cell);
        if (cell.getSubKind() & kPageNumberText) run.fieldType = "slidenum";
        m_openRun = kNoRun;
    }

    void addFieldMark(const CTextChar& cell) {
        const auto* link = dynamic_cast<const CHyperlink*>(m_document.m_FieldList->findById(cell.code));
        // Both marks of such a field are skipped, so starts and ends stay balanced.
        if (!link || link->m_nLinkType == LinkType::memo) return;
        if (GetFieldSubKind(cell) & kFieldStart)
            m_links.push_back(m_relations.linkTo(link->m_strTarget.view()));
        else if (m_links.size() > 1)
            m_links.pop_back();
        // Letters after the mark may have the same attributes but another link, so they need a new
        // run.
        m_openRun = kNoRun;
    }

    const CFrame& m_frame;
    const int32_t m_scale;
    PartRelations& m_relations;
    const CWpDocument& m_document;
    std::vector<PartRelations::Link> m_links{{}};  // that are open, each within the one before
    DmlParagraph* m_paragraph = nullptr;
    int32_t m_openRun = kNoRun;  // its attribute
};

// The date that a new slide has like the others is that of the day on which it is shown.
void MakeDateField(const CFrame& frame, DmlParagraph& paragraph) {
    constexpr size_t kFormats = 13;  // ECMA-376 21.1.2.2.4
    // Once the text was edited, it is a date that somebody chose, and stays as text.
    const bool isAsMade = ppt::IsNewFrame(frame) && !(frame.m_nEditFlags & (kTextEdited | kTextRestructured));
    if (frame.m_nPlaceholderType != static_cast<int32_t>(PlaceholderType::date) || !isAsMade ||
        paragraph.runs.size() != 1)
        return;
    const DateTime today = LocalDateTime();
    DmlRun& date = paragraph.runs.front();
    // Compares the text with today's date in each format and takes the first match, so format 0
    // becomes "datetime1". Without a match, the date stays plain text.
    for (size_t format = 0; format < kFormats && date.fieldType.empty(); ++format)
        if (date.text == ppt::makeDateText(today, format))
            date.fieldType = "datetime" + std::to_string(format + 1);
}

}  // namespace

// Goes through the paragraphs of the frame in order. The open lists and the run builder are shared
// by all of them, since numbering and links may go on from one paragraph to the next.
DmlTextBody SlideShapeWriter::buildTextBody(const CFrame& frame) {
    const CWpDocument& document = m_relations.document();
    const CLineList* lines = frame.getLineList();
    const int32_t scale = getTextScaleToSave(document, frame);
    DmlTextBody body{BoxOf(frame, scale)};
    std::map<int32_t, OpenList> lists;  // by level
    RunBuilder runs(frame, scale, m_relations);
    for (const Paragraph& source : CollectParagraphs(lines ? lines->getFirst() : nullptr)) {
        const CLine& line = *source.firstLine;
        const std::vector<CTextChar> cells = source.getChars(document);
        DmlParagraph& paragraph = body.paragraphs.emplace_back();
        paragraph.paraProps =
            buildParaProps(ppt::FormatWithSlideSpacing(document, source, scale), line.m_nLevel);
        Bullet& bullet = paragraph.paraProps->bullet.emplace(buildAutoNumber(document, line, cells, lists));
        // The picture can only replace the bullet that was just built, so it comes second.
        if (CPictureData* picture = FindBulletPicture(document, line))
            MakePictureBullet(m_relations, *picture, bullet);
        runs.beginParagraph(paragraph);
        for (const CTextChar& cell : cells) runs.add(cell);
        MakeDateField(frame, paragraph);
        // Symbols have to be made plain first, as NameOtherFonts names a symbol font for those
        // still in the symbol area.
        if (hasPlainSymbols) std::ranges::for_each(paragraph.runs, MakeSymbolsPlain);
        std::ranges::for_each(paragraph.runs, NameOtherFonts);
    }
    return body;
}

}  // namespace kx::pptx
