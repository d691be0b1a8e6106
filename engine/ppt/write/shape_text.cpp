/*
 * Turns the paragraphs of a frame into the records of a text box. Every paragraph passes through
 * one builder, which appends its characters to a single text and keeps paragraph runs, character
 * runs, fields and links as counts and positions in that text. A paragraph's format is settled
 * before its characters, because the numbering found there also goes into the character styles.
 * Once the paragraphs are in, the ruler takes over what they have in common, and only then are the
 * records put together. The link actions and numbering tags that shapes need are written here too.
 */
#include "engine/ppt/write/shape_text.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/ppt/model/show_link.h"
#include "engine/ppt/save/line_spacing.h"
#include "engine/ppt/write/text_records.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/slide_lists.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/start_indent.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/numbering.h"

namespace kx::ppt {

namespace {

// The high byte says that the low three bytes are a colour of their own and not an entry of the
// colour scheme.
constexpr uint32_t kOwnColor = 0xFE000000;
// Includes the entry for text without a number. The index must stay below 16, as it is stored in
// four bits of the character style.
constexpr size_t kNumberingRuns = 16;

// An inch, 1440 twips, gives 576 master units.
int16_t ToLength(int32_t twips) { return ToShort(TwipsToMasterUnits(twips)); }
// Negative spacing is a length, other values are percent.
int16_t ToSpacing(int32_t twips) { return static_cast<int16_t>(-std::max<int16_t>(ToLength(twips), 0)); }

// Returns nothing for the default alignment.
std::optional<uint16_t> FontAlignOf(VertAlign align) {
    const FontAlignment own = align == VertAlign::top      ? FontAlignment::top
                              : align == VertAlign::center ? FontAlignment::centre
                              : align == VertAlign::bottom ? FontAlignment::bottom
                                                           : FontAlignment::baseline;
    return own == FontAlignment::baseline ? std::nullopt : std::optional(static_cast<uint16_t>(own));
}

// The prefix is looked at before the suffix, so "(1)" gets parentheses, "1)" a single one and "1."
// a period. The start is left for the caller to set.
BulletNumber SchemeOf(const CNumberingLevel& level) {
    using enum BulletNumber::Digits;
    using enum BulletNumber::Punctuation;
    constexpr BulletNumber::Digits kDigits[] = {arabic,      upperRoman, lowerRoman,  upperLetter,
                                                lowerLetter, arabic,     ideographic, circled};
    // Unsigned, so that a negative value also fails the size check below and falls back to arabic
    // digits.
    const auto format = static_cast<size_t>(AsOwnFormat(level.format));
    return {level.format == NumberFormat::ideograph ? ideographic
            : format < std::size(kDigits)           ? kDigits[format]
                                                    : arabic,
            level.prefix.view().starts_with(u'(')   ? parentheses
            : level.suffix.view().starts_with(u')') ? parenthesis
            : level.suffix.view().starts_with(u'.') ? period
                                                    : none};
}

// Collects the text of one frame. The counts of the paragraph runs and those of the character runs
// each add up to the length of m_text, until finish drops the last mark from it.
class TextBuilder {
public:
    TextBuilder(const CWpDocument& document, DocumentTables& tables, int32_t scale)
        : m_document(document), m_tables(tables), m_scale(scale) {}

    // Call it in the order of the text, since numbers are continued from the paragraphs before.
    void addParagraph(const Paragraph& paragraph);
    // Call it once, at the end: it takes tab stops and indents out of the collected paragraphs and
    // shortens the text.
    ShapeText finish(bool isNotes);

private:
    struct TextPFRun {
        uint32_t count;
        uint16_t level;
        ParagraphException format;
    };
    // The format is kept as written bytes, so that two looks are equal if their records are.
    struct TextCFRun {
        uint32_t count;
        Bytes format;
    };
    // The last numbering seen at one level; without a scheme, the next number there starts a new
    // one.
    struct List {
        std::optional<BulletNumber> scheme;
        int32_t number = 0;
    };

    ParagraphException ParaAttrToPF(const CParaAttr& attr);
    void BulletToPF(const CLine& line, const std::vector<CTextChar>& cells, TextPFRun& run);
    CharacterException CharAttrToCF(const CCharAttr& shown);
    uint16_t fontIndex(int32_t fontId);
    void addCell(const CTextChar& cell);
    void addText(std::u16string_view text, int32_t attrIndex);
    void markLink(const CTextChar& cell);
    void buildRuler(CStream& out);

    const CWpDocument& m_document;
    DocumentTables& m_tables;
    const int32_t m_scale;
    std::u16string m_text;
    std::vector<TextPFRun> m_paragraphs;
    std::vector<TextCFRun> m_characters;
    // Lets addText skip the conversion while neither of the two changes.
    std::optional<std::pair<int32_t, size_t>> m_lastLook;  // attribute and numbering run
    CMemStream m_fields;
    CMemStream m_links;
    // A stack with the innermost link at the back. It outlives a paragraph, so a link may run over
    // several.
    std::vector<const CHyperlink*> m_openLinks;
    // Where the current piece of the innermost link begins, as a position in m_text.
    uint32_t m_linkStart = 0;
    int16_t m_defaultTab = 0;
    std::array<List, kIndentLevels> m_lists;
    // Entry 0 stands for text without a number, so a numbered scheme has an index of 1 or more.
    std::vector<std::optional<BulletNumber>> m_numberings{std::nullopt};
    size_t m_numbering = 0;  // of the paragraph
};

// Font 0 must exist, as it replaces unknown ids.
uint16_t TextBuilder::fontIndex(int32_t fontId) {
    const FontRecord* font = m_document.m_FontTable->getFont(fontId);
    if (!font) font = m_document.m_FontTable->getFont(0);
    return m_tables.fontIndex({std::u16string(font->faceName.view()), font->charSet, font->pitchAndFamily});
}

// Sets the paragraph's own values with all bullet flags given but off, so that a master's bullet
// does not show. BulletToPF turns them on where there is a label.
ParagraphException TextBuilder::ParaAttrToPF(const CParaAttr& attr) {
    constexpr uint16_t kAlignments[] = {0, 2, 1, 3, 3, 3, 4, 3};  // by ParaAlign
    constexpr uint16_t kAllBulletFlags = 0xF, kWordWrap = ParagraphException::kWordWrap,
                       kWrapFlags = 1 | kWordWrap;
    // Percent values are divided by this: 120 becomes 100 in the record, and 180 becomes 150.
    constexpr double kSingleSpacing = 1.2;
    constexpr TabStop::Kind kTabKinds[] = {TabStop::Kind::left, TabStop::Kind::right, TabStop::Kind::centre,
                                           TabStop::Kind::decimal};
    std::vector<TabStop> tabs;
    for (const kx::TabStop& tab : attr.tabs)
        tabs.push_back({tab.tabPos, kTabKinds[static_cast<size_t>(tab.tabKind) & 3]});
    // The ruler has one default tab for the whole text, so the last paragraph added decides it.
    m_defaultTab = ToLength(attr.defaultTab);
    // Without wordWrap, other programs also break Latin words anywhere.
    const int wrapFlags = attr.latinWordWrap ? kWrapFlags : attr.farWordWrap ? kWordWrap : 0;
    // The left margin is for the lines after the first, the indent for the first one. A start of
    // 720 twips with a first indent of -360 gives a margin of 1080 and an indent of 720; with +360
    // it is the other way round.
    return {.bulletFlags = {kAllBulletFlags, 0},
            .alignment = kAlignments[static_cast<size_t>(attr.align) & 7],
            .lineSpacing = attr.lineRule == LineRule::percent
                               ? ToShort(ToInt(attr.lineValue / kSingleSpacing + 0.5))
                               : ToSpacing(ToInt(attr.lineValue)),
            .spaceBefore = ToSpacing(attr.spaceBefore),
            .spaceAfter = ToSpacing(attr.spaceAfter),
            .leftMargin = ToLength(WrapSub(StartIndentOf(attr), std::min(attr.firstIndent, 0))),
            .indent = ToLength(WrapAdd(StartIndentOf(attr), std::max(attr.firstIndent, 0))),
            .tabs = std::move(tabs),
            .fontAlign = FontAlignOf(attr.vertAlign),
            .wrapFlags = {kWrapFlags, static_cast<uint16_t>(wrapFlags)},
            .direction = attr.rightToLeft};
}

// Needs at least one cell, the last being the paragraph's end. Besides the bullet format, it sets
// m_numbering, which the character formats of this paragraph use.
void TextBuilder::BulletToPF(const CLine& line, const std::vector<CTextChar>& cells, TextPFRun& run) {
    const CNumberingDef* definition = getLineNumbering(m_document, line);
    const CNumberingLevel* level = definition ? definition->getLevel(line.m_nLevel) : nullptr;
    const auto label = findLabel(cells, level);
    // A level whose label is not among the cells counts as no list at all.
    if (label == cells.end()) level = nullptr;
    const auto list = m_lists.begin() + run.level;
    m_numbering = 0;
    const bool isEmpty =
        std::all_of(cells.begin(), cells.end() - 1, IsListLabelChar);  // then it has no number
    // Text at this level ends the lists of the deeper ones. Without a number it also ends the list
    // of its own level, so the next number there gets a new scheme. An empty paragraph leaves them
    // all as they are.
    if (!isEmpty) std::fill(list + (level && level->format != NumberFormat::bullet), m_lists.end(), List{});
    if (!level) return;

    const CCharAttr& attr = m_document.getCharAttr(*label);
    // Stops at the paragraph's end at the latest, so there is a cell to compare sizes with even if
    // no text follows the label.
    const auto text = std::find_if_not(label, cells.end() - 1, IsListLabelChar);
    // The label's size relative to the text: half as large gives 50. It is limited to 25 to 400
    // below.
    const int32_t percent =
        MulDivRound(WithOwnSize(attr).size, 100, WithOwnSize(m_document.getCharAttr(*text)).size);
    ParagraphException& format = run.format;
    format.bulletFlags.values = format.bulletFlags.given;
    // A numbered label gets the default character, since its number comes from the scheme.
    format.bulletChar =
        level->format == NumberFormat::bullet ? static_cast<uint16_t>(label->code) : BulletChar().character;
    format.bulletFont = fontIndex(attr.fontIdLatin);
    format.bulletSize = static_cast<int16_t>(std::clamp(percent, 25, 400));
    format.bulletColor = kOwnColor | RgbOf(attr.textColor);
    // Bullets keep m_numbering at 0.
    if (level->format == NumberFormat::bullet) return;

    BulletNumber scheme = SchemeOf(*level);
    // Takes over the start of the running list first, so that the comparison finds a difference
    // only in digits or punctuation.
    scheme.start = list->scheme ? list->scheme->start : 0;
    // A break in the count also makes a new scheme. The numbers 1, 2 and 3 share one that starts
    // at 1; a following 7 gets one that starts at 7. For empty paragraphs the count is not
    // compared.
    if (list->scheme != scheme || (!isEmpty && list->number + 1 != line.m_nOutlineOrder))
        scheme.start = std::max(line.m_nOutlineOrder, 1);
    if (!isEmpty) *list = {scheme, line.m_nOutlineOrder};
    m_numbering = std::ranges::find(m_numberings, scheme) - m_numberings.begin();
    // With all 16 entries in use, a further scheme shares the last one instead of overflowing its
    // four bits.
    if (m_numbering == kNumberingRuns) --m_numbering;
    if (m_numbering == m_numberings.size()) m_numberings.push_back(scheme);
}

CharacterException TextBuilder::CharAttrToCF(const CCharAttr& shown) {
    using Format = CharacterException;
    // With a scale, the size differs from the one seen, so it is worked out anew from the unscaled
    // attribute.
    const CCharAttr attr = m_scale == kWholeText ? shown : WithOwnSize(shown, m_scale);
    constexpr std::pair<CharEffect, Format::Style> kStyles[] = {
        {kBold, Format::kBold},           {kItalic, Format::kItalic},
        {kUnderline, Format::kUnderline}, {kStrikeThrough, Format::kStrikeThrough},
        {kShadow, Format::kShadow},       {kEmboss, Format::kEmboss}};
    constexpr int kNumberingShift = 10;
    // The size is rounded to whole points: a size2 of 369 gives 18, and 370 gives 19. If both
    // effects are set, superscript wins.
    Format format{.font = fontIndex(attr.fontIdLatin),
                  .eastAsianFont = fontIndex(attr.fontIdFar),
                  .size = static_cast<uint16_t>(std::clamp((attr.size2 + 10) / 20, 1, 4000)),
                  .color = kOwnColor | RgbOf(attr.textColor),
                  .position = static_cast<int16_t>(attr.effects & kSuperscript ? 30
                                                   : attr.effects & kSubscript ? -30
                                                                               : 0)};
    for (const auto& [effect, style] : kStyles) {
        // Given even when off, or a bold master would make plain text bold.
        format.style.given |= style;
        if (attr.effects & effect) format.style.values |= style;
    }
    // Index 3 sets 0xC00 in both fields. Text with another numbering thus has another format and
    // starts a new run, which is what ties it to its entry in m_numberings.
    format.style.given |= m_numbering << kNumberingShift;
    format.style.values |= m_numbering << kNumberingShift;
    return format;
}

void TextBuilder::addText(std::u16string_view text, int32_t attrIndex) {
    const CCharAttr& attr = m_document.m_CharAttrPool.get(attrIndex);
    // The first call finds no last look and no runs, so it adds one, and the count below has a run
    // to go to.
    if (const std::pair look(attrIndex, m_numbering); std::exchange(m_lastLook, look) != look) {
        Bytes format = Capture([&](CStream& out) { WriteCharacterException(out, CharAttrToCF(attr)); });
        // Different attributes can give the same record, for example if they differ only in
        // capitals. Their text then joins the run before.
        if (m_characters.empty() || m_characters.back().format != format)
            m_characters.push_back({0, std::move(format)});
    }
    m_characters.back().count += text.size();
    // The styles above have no flag for capitals, so the letters themselves are changed, one unit
    // for one unit, and the counts still hold.
    for (const char16_t unit : text) m_text += attr.allCaps || attr.smallCaps ? ToUpperCode(unit) : unit;
}

// A link within another one divides it.
void TextBuilder::markLink(const CTextChar& cell) {
    const auto* link = dynamic_cast<const CHyperlink*>(m_document.m_FieldList->findById(cell.code));
    const auto position = static_cast<uint32_t>(m_text.size());
    if (!link || link->m_nLinkType == LinkType::memo) return;
    // A link from 0 to 12 with another from 5 to 8 inside is written as three pieces: 0 to 5, 5 to
    // 8 with the inner target, and 8 to 12. Empty pieces are left out.
    const uint32_t start = std::exchange(m_linkStart, position);
    if (!m_openLinks.empty() && start < position) {
        const RefString& target = m_openLinks.back()->m_strTarget;
        WriteLinkAction(m_links, target.view(), m_tables.hyperlinkId(std::u16string(target.view())));
        WriteAtom(m_links, RT_TextInteractiveInfoAtom, 0, start, position);
    }
    if (GetFieldSubKind(cell) & kFieldStart)
        m_openLinks.push_back(link);
    else if (!m_openLinks.empty())
        m_openLinks.pop_back();
}

void TextBuilder::addCell(const CTextChar& cell) {
    // The bullet format shows the label, so as text it would appear twice.
    if (IsListLabelChar(cell)) return;
    if (IsFieldResultChar(cell) && (cell.getSubKind() & kPageNumberText)) {
        // The record holds the position of the star that follows, so it must be written before the
        // star is added.
        WriteAtom(m_fields, RT_SlideNumberMetaCharAtom, 0, static_cast<uint32_t>(m_text.size()));
        addText(u"*", cell.attrIndex);
    } else if (IsFieldResultChar(cell)) {
        addText(getGeneratedText(m_document, nullptr, cell), cell.attrIndex);
    } else if (IsPlainTextCharacter(cell)) {
        // In the records, a carriage return ends a paragraph.
        const auto unit = static_cast<char16_t>(cell.code == kParagraphMark ? u'\r' : cell.code);
        addText({&unit, 1}, cell.attrIndex);
    } else if (cell.getKind() == CharKind::field) {
        markLink(cell);
    }
}

void TextBuilder::addParagraph(const Paragraph& paragraph) {
    const CLine& line = *paragraph.firstLine;
    std::vector<CTextChar> cells = paragraph.getChars(m_document);
    // Gives text that ends without a mark one of its own, which BulletToPF and finish rely on.
    if (cells.empty() || !IsLineBreakChar(cells.back())) cells.push_back({0, kParagraphMark});
    // Deeper levels share the last one, which also keeps the level a valid index into m_lists.
    TextPFRun run{0, std::min<uint16_t>(line.m_nLevel, kIndentLevels - 1),
                  ParaAttrToPF(FormatWithSlideSpacing(m_document, paragraph, m_scale))};
    // Must come before the cells are added, as their formats contain the numbering it chooses.
    BulletToPF(line, cells, run);
    const size_t start = m_text.size();
    for (const CTextChar& cell : cells) addCell(cell);
    run.count = static_cast<uint32_t>(m_text.size() - start);
    m_paragraphs.push_back(std::move(run));
}

// [MS-PPT] 2.9.30. It has the tab stops if all paragraphs have the same, and so the indents of each level;
// others are stored in the paragraphs.
void TextBuilder::buildRuler(CStream& out) {
    // The mask for a level has one bit for the margin and one for the indent: 0x108 for the first
    // level, 0x210 for the second.
    constexpr uint32_t kDefaultTab = 1, kTabStops = 4, kFirstLevel = 0x108;
    // A copy, since the paragraphs lose theirs below. There must be at least one paragraph.
    const std::vector<TabStop> tabs = *m_paragraphs.front().format.tabs;
    const bool hasCommonTabs =
        std::ranges::all_of(m_paragraphs, [&](const TextPFRun& run) { return run.format.tabs == tabs; });
    for (TextPFRun& run : m_paragraphs)
        if (hasCommonTabs) run.format.tabs.reset();
    const bool hasTabs = hasCommonTabs && !tabs.empty();
    uint32_t mask = kDefaultTab | (hasTabs ? kTabStops : 0);
    std::vector<int16_t> indents;
    for (uint16_t level = 0; level < kIndentLevels; ++level) {
        const auto first = std::ranges::find(m_paragraphs, level, &TextPFRun::level);
        const auto differs = [&](const TextPFRun& run) {
            return run.level == level && (run.format.leftMargin != first->format.leftMargin ||
                                          run.format.indent != first->format.indent);
        };
        // Levels that are not used, or whose paragraphs differ, get no bits here, and their
        // paragraphs keep their own indents.
        if (first == m_paragraphs.end() || std::ranges::any_of(m_paragraphs, differs)) continue;
        mask |= kFirstLevel << level;
        indents.insert(indents.end(), {*first->format.leftMargin, *first->format.indent});
        for (TextPFRun& run : m_paragraphs) {
            if (run.level == level) run.format.leftMargin = run.format.indent = std::nullopt;
        }
    }
    art::WriteRecord(out, RT_TextRulerAtom, 0, 0, [&] {
        out << mask << m_defaultTab;
        if (hasTabs) WriteTabStops(out, tabs);
        for (const int16_t indent : indents) out << indent;
    });
}

ShapeText TextBuilder::finish(bool isNotes) {
    // The language matters since other programs break Korean text at any syllable.
    const Languages languages = isNotes                                 ? Languages::unnamed
                                : std::ranges::any_of(m_text, IsHangul) ? Languages::korean
                                                                        : Languages::english;
    if (m_paragraphs.empty()) return {};
    // Built before the paragraph runs are written, because it clears the values that it takes
    // over, but stored as the last record.
    const Bytes ruler = Capture([&](CStream& out) { buildRuler(out); });
    m_text.pop_back();  // the runs include the end of the last paragraph, but the text does not
    return {Capture([&](CStream& out) {
                WriteUnits(out, RT_TextCharsAtom, 0, m_text);
                art::WriteRecord(out, RT_StyleTextPropAtom, 0, 0, [&] {
                    for (const TextPFRun& run : m_paragraphs)
                        WriteParagraphException(out << run.count << run.level, run.format);
                    for (const TextCFRun& run : m_characters) WriteBytes(out << run.count, run.format);
                });
                WriteBytes(out, m_fields.getBuffer());
                art::WriteRecord(out, RT_TextSpecialInfoAtom, 0, 0, [&] {
                    // One run covers the whole text; the 1 is for the end mark dropped above.
                    WriteSpecialInfo(out << static_cast<uint32_t>(m_text.size() + 1), languages);
                });
                WriteBytes(out, m_links.getBuffer());
                WriteBytes(out, ruler);
            }),
            Capture([&](CStream& out) {
                // Entry 0 is written too, since the character styles count from it. With nothing
                // but that entry, the result stays empty.
                for (size_t i = 0; m_numberings.size() > 1 && i < m_numberings.size(); ++i)
                    WriteAutoNumber(out, m_numberings[i]);
            })};
}

}  // namespace

ShapeText buildShapeText(const CWpDocument& document, const CFrame& frame, DocumentTables& tables,
                         int32_t scale) {
    TextBuilder builder(document, tables, scale);
    const CLineList* lines = frame.getLineList();
    for (const Paragraph& paragraph : CollectParagraphs(lines ? lines->getFirst() : nullptr))
        builder.addParagraph(paragraph);
    return builder.finish(frame.m_nType == FrameType::placeholder);
}

// [MS-PPT] 2.6.10
void WriteLinkAction(CStream& out, std::u16string_view address, uint32_t hyperlinkId) {
    constexpr uint8_t II_JumpAction = 3, II_HyperlinkAction = 4, LT_SlideNumber = 7, LT_Url = 8,
                      LT_Nil = 0xFF;
    const std::optional<ShowLink> inShow = ShowLink::parse(address);
    const bool isJump = inShow && inShow->jump != ShowLink::Jump::slide;
    // An address that is not in the show is a plain link, one to a certain slide is a link of the
    // slide type, and the others become jump actions. Only these have a jump value other than 0.
    const uint8_t jump = isJump ? static_cast<uint8_t>(inShow->jump) : uint8_t{0};
    // The types of the first four jumps count from 0.
    const uint8_t type = !inShow ? LT_Url : !isJump ? LT_SlideNumber : jump <= 4 ? uint8_t(jump - 1) : LT_Nil;
    art::WriteContainer(out, RT_InteractiveInfo, 0, [&] {
        WriteAtom(out, RT_InteractiveInfoAtom, 0, uint32_t{0}, hyperlinkId,
                  isJump ? II_JumpAction : II_HyperlinkAction, uint8_t{0}, jump, uint8_t{0}, uint32_t{type});
    });
}

void WriteNumberingTag(CStream& out, std::span<const uint8_t> numbering) {
    if (numbering.empty()) return;
    WriteBinaryTag(out, kPP9Tag, [&] {
        art::WriteRecord(out, RT_StyleTextProp9Atom, 0, 0, [&] { WriteBytes(out, numbering); });
    });
}

}  // namespace kx::ppt
