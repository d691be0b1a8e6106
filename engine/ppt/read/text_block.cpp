/*
 * Turns the text records of a shape into paragraphs and runs of the slide model. TextReader first
 * collects the characters, the formats by the ends of their ranges, the fields and links by
 * position, and in m_cuts the places where runs are split. makeParagraphs() then divides the text
 * at paragraph ends and cuts, and completes each format from the ruler, numbering and styles.
 * Style runs and fields are checked against m_text, so the characters must be read before them.
 */
#include "engine/ppt/read/text_block.h"

#include <algorithm>
#include <map>
#include <set>

#include "engine/image/bitmap/rgb.h"
#include "engine/ppt/model/slide.h"
#include "engine/ppt/read/ppt_records.h"

namespace kx::ppt {

namespace {

constexpr char16_t kParagraphEnd = u'\r';
constexpr int32_t kTwipsInPoint = 20;

struct ParagraphRun {
    size_t level = 0;
    ParagraphException format;
};

struct Field {
    TextField kind;
    std::u16string text;
};

// Values for ranges of the text, by the ends of the ranges. The last value is valid up to the end.
template <typename Value>
const Value& RunAt(const std::map<size_t, Value>& runs, size_t position) {
    // Static because a reference to it is returned.
    static const Value kNothing{};
    // A key is the position behind its range. With ends 5 and 12, position 4 gets the first value,
    // 5 the second, and 20 the second as well.
    const auto run = runs.upper_bound(position);
    return run != runs.end() ? run->second : runs.empty() ? kNothing : runs.rbegin()->second;
}

// Negative values are distances in master units, 576 to the inch, so -576 becomes 1440 twips.
// Others are percentages and stay as they are.
TextSpacing ToSpacing(int16_t value) {
    return value < 0 ? TextSpacing{TextSpacing::Unit::twips, MasterUnitsToTwips(-value)}
                     : TextSpacing{TextSpacing::Unit::percent, value};
}

// Call readRecords() and readPP9Runs() before makeParagraphs(). The latter dereferences m_type, so
// a type must have come from the constructor or an RT_TextHeaderAtom.
class TextReader {
public:
    explicit TextReader(const SlideContext& context, std::optional<TextType> type = {})
        : m_context(context), m_type(type) {}

    // The run ends at 0, before any text, but RunAt() uses the last value for everything behind
    // it, so the level holds for the whole text.
    void putOnLevel(size_t level) { m_paragraphRuns = {{0, {.level = level}}}; }
    // Returns false when they have no text.
    bool readRecords(ByteReader records);
    void readPP9Runs(ByteReader atom);
    TextBlock makeParagraphs() const;

private:
    void readRecord(art::Record record);
    void readStyleRuns(ByteReader atom);
    void readRuler(ByteReader atom);
    void readField(art::Record record);

    TextParagraph makeModelParagraph(size_t first, size_t end) const;
    TextRun makeModelRun(size_t first, size_t end, const CharacterException& inherited) const;
    Bullet makeBullet(const ParagraphException& format, int32_t textSize) const;
    std::optional<uint32_t> colorOf(std::optional<uint32_t> colorIndex) const;

    const SlideContext& m_context;
    std::optional<TextType> m_type;
    std::u16string m_text;
    std::map<size_t, ParagraphRun> m_paragraphRuns;
    std::map<size_t, CharacterException> m_characterRuns;
    // By level: values for paragraphs that do not set their own.
    std::array<ParagraphException, kIndentLevels> m_ruler;
    std::vector<ParagraphException> m_pp9Runs;
    std::map<size_t, size_t> m_pp9Indexes;  // of the character runs
    // By the position of the '*' that the field's text replaces.
    std::map<size_t, Field> m_fields;
    std::map<size_t, std::pair<size_t, std::u16string>> m_links;  // by start position: the end and the target
    // The target from the last RT_InteractiveInfo, waiting for the range it belongs to.
    std::optional<std::u16string> m_pendingLink;
    std::set<size_t> m_cuts;  // the starts of runs
};

// ---- Records

bool TextReader::readRecords(ByteReader records) {
    while (const auto record = art::NextRecord(records)) {
        // Damage costs only the rest of this record: what it has already stored stays, and the
        // records behind it are still read.
        try {
            readRecord(*record);
        } catch (const DamagedData&) {
            NoteCaughtError("text");
        }
    }
    // A header found by an earlier call counts, too.
    return m_type.has_value();
}

void TextReader::readRecord(art::Record record) {
    constexpr uint16_t kOnClick = 0;
    ByteReader& body = record.body;
    switch (record.type) {
        case RT_TextHeaderAtom: {
            constexpr uint32_t kUnassigned = 3;
            const uint32_t type = body.u32();
            // Type 3 and numbers from kTextTypes on become `other`.
            m_type = type < kTextTypes && type != kUnassigned ? static_cast<TextType>(type) : TextType::other;
            break;
        }
        case RT_TextCharsAtom:
            m_text = ReadUnits(body);
            break;
        case RT_TextBytesAtom:
            // Each byte is one character, with a code up to 0xFF.
            for (m_text.clear(); !body.atEnd();) m_text += body.u8();
            break;
        case RT_StyleTextPropAtom:
            return readStyleRuns(body);
        case RT_TextRulerAtom:
            return readRuler(body);
        case RT_InteractiveInfo:
            // Reset for other instances as well, so that their range does not get the link of an
            // earlier record.
            m_pendingLink.reset();
            if (record.instance == kOnClick) m_pendingLink = m_context.document.externals.findHyperlink(body);
            break;
        case RT_TextInteractiveInfoAtom: {
            const size_t start = body.u32(), end = body.u32();
            if (!m_pendingLink) break;
            m_links[start] = {end, *m_pendingLink};
            // With cuts at both ends, no run lies partly inside the link.
            m_cuts.insert({start, end});
            break;
        }
        default:
            return readField(record);
    }
}

// The runs include one character more than the text: the end of its last paragraph.
void TextReader::readStyleRuns(ByteReader atom) {
    // For 10 characters, runs are read until they cover 11. The character runs follow directly, so
    // they are found only if the paragraph runs end where they should.
    for (size_t end = 0; end <= m_text.size() && !atom.atEnd();) {
        end += atom.u32();
        const size_t level = std::min<size_t>(atom.u16(), kIndentLevels - 1);
        // A run of length 0 has the same end as the one before and is dropped. Its format is still
        // read, which moves the atom on.
        m_paragraphRuns.try_emplace(end, level, ParagraphException::read(atom));
    }
    for (size_t end = 0, pp9 = 0; end <= m_text.size() && !atom.atEnd();) {
        end += atom.u32();
        const CharacterException format = CharacterException::read(atom);
        // Continues from the result for the previous run, so the runs must be taken in order.
        pp9 = format.findPP9Run(pp9);
        m_characterRuns.try_emplace(end, format);
        m_pp9Indexes.try_emplace(end, format.namesPP9Run() ? pp9 : 0);
        m_cuts.insert(end);
    }
}

// [MS-PPT] 2.9.30
void TextReader::readRuler(ByteReader atom) {
    // Bits of the mask, which are not in the order of the values: the level count is stored before
    // the default tab, and the margin of a level just before its indent. The mask 0x109 announces
    // a default tab, then the margin and indent of level 0.
    constexpr int kDefaultTab = 0, kLevelCount = 1, kTabStops = 2, kLeftMargins = 3, kIndents = 8;
    const uint32_t mask = atom.u32();
    const auto has = [mask](size_t bit) { return (mask >> bit & 1) != 0; };
    ParagraphException all;
    if (has(kLevelCount)) atom.skip(sizeof(uint16_t));
    if (has(kDefaultTab)) all.defaultTab = atom.i16();
    if (has(kTabStops)) all.tabs = ReadTabStops(atom);
    // Must come before the loop, or it would overwrite the values of the single levels.
    m_ruler.fill(all);
    for (size_t level = 0; level < kIndentLevels; ++level) {
        if (has(kLeftMargins + level)) m_ruler[level].leftMargin = atom.i16();
        if (has(kIndents + level)) m_ruler[level].indent = atom.i16();
    }
}

// The field's text is settled here, from the slide number, opening time and footers of the
// context.
void TextReader::readField(art::Record record) {
    const HeaderFooterInfo& footers = m_context.footers;
    Field field{TextField::date};
    if (record.type == RT_SlideNumberMetaCharAtom) {
        field = {TextField::slideNumber, FormatSlideNumber(m_context.slideNumber)};
    } else if (record.type == RT_DateTimeMetaCharAtom) {
        // The format byte lies behind the position. partAt() does not move the reader, so the
        // position can still be read below.
        field.text = makeDateText(m_context.document.openTime, record.body.partAt(sizeof(uint32_t), 1).u8());
    } else if (record.type == RT_RtfDateTimeMetaCharAtom) {  // in a format of another program
        field.text = makeDateText(m_context.document.openTime, 0);
    } else if (record.type == RT_GenericDateMetaCharAtom) {
        field.text = footers.flags & footers.kHasTodayDate
                         ? makeDateText(m_context.document.openTime, footers.dateFormat)
                         : footers.userDate;
    } else if (record.type == RT_FooterMetaCharAtom || record.type == RT_HeaderMetaCharAtom) {
        field = {TextField::footer, record.type == RT_FooterMetaCharAtom ? footers.footer : u""};
    } else {
        return;
    }
    const size_t position = record.body.u32();
    if (position >= m_text.size() || m_text[position] != u'*') return;
    m_fields[position] = std::move(field);
    // The '*' gets a run of its own, because makeModelRun() looks for a field at the start of a
    // run and replaces all of its text.
    m_cuts.insert({position, position + 1});
}

// m_pp9Indexes refers to these runs by their order. Those read before any damage are kept.
void TextReader::readPP9Runs(ByteReader atom) try {
    while (!atom.atEnd()) {
        m_pp9Runs.push_back(ParagraphException::readPP9(atom));
        SkipSpecialInfo(atom);
    }
} catch (const DamagedData&) {
    NoteCaughtError("numbering");
}

// ---- The model

// [MS-PPT] 2.12.2
std::optional<uint32_t> TextReader::colorOf(std::optional<uint32_t> colorIndex) const {
    // The highest byte selects the source: an index into the scheme, or 0xFE for a colour held in
    // the value itself. 0x01000000 is scheme colour 1. Other numbers give no colour.
    constexpr uint32_t kOwnColor = 0xFE;
    if (!colorIndex) return {};
    const uint32_t index = *colorIndex >> 24;
    if (index < m_context.scheme.colors.size()) return m_context.scheme.colors[index];
    return index == kOwnColor ? std::optional(RgbOf(*colorIndex)) : std::nullopt;
}

// Expects a range without cuts inside, as the format at `first` is used for all of it. An empty
// range gives that format without field or link. If the run has no size, `inherited` must have
// one.
TextRun TextReader::makeModelRun(size_t first, size_t end, const CharacterException& inherited) const {
    constexpr uint16_t kNoFont = 0xFFFF;
    CharacterException own = RunAt(m_characterRuns, first);
    // An index that gives no colour must go before inherit(), or it would hide the colour of the
    // style.
    if (!colorOf(own.color)) own.color.reset();
    own.inherit(inherited);
    // Empty for a font that is not set, whereas faceName falls back to the first font.
    const auto fontName = [&](std::optional<uint16_t> font) {
        return font.value_or(kNoFont) != kNoFont ? m_context.document.fontName(*font) : u"";
    };
    TextRun run{.text = m_text.substr(first, end - first),
                .format = {.faceName = m_context.document.fontName(own.font.value_or(0)),
                           .eastAsianFace = fontName(own.eastAsianFont),
                           .symbolFace = fontName(own.symbolFont),
                           .size = *own.size * kTwipsInPoint,
                           .color = colorOf(own.color).value_or(m_context.scheme.colors[ColorScheme::kText]),
                           .bold = own.style.has(own.kBold),
                           .italic = own.style.has(own.kItalic),
                           .underline = own.style.has(own.kUnderline),
                           .strikeThrough = own.style.has(own.kStrikeThrough),
                           .shadow = own.style.has(own.kShadow),
                           .emboss = own.style.has(own.kEmboss),
                           .baseline = own.position.value_or(0)}};
    if (const auto field = m_fields.find(first); field != m_fields.end() && first < end) {
        run.field = field->second.kind;
        run.text = field->second.text;
    }
    // The end of a paragraph is behind its link, though that may include it.
    if (auto link = m_links.upper_bound(first);
        first < end && link != m_links.begin() && first < (--link)->second.first) {
        // This is the last link starting at or before `first`. One from 3 to 8 applies to a run at
        // 5, but not to one at 8.
        run.link = link->second.second;
        run.format.underline = true;
        run.format.color = m_context.scheme.colors[kLinkColor];
    }
    return run;
}

// Automatic numbers take precedence over pictures. Font, colour and size count only if their flags
// are set, even where a value is stored.
Bullet TextReader::makeBullet(const ParagraphException& format, int32_t textSize) const {
    constexpr int32_t kSmallest = 25, kLargest = 400;
    Bullet bullet{.sign = BulletChar{format.bulletChar.value_or(BulletChar().character)}};
    if (format.hasAutoNumber.value_or(0) != 0)
        bullet.sign = format.autoNumber.value_or(BulletNumber());
    else if (format.bulletPicture)
        bullet.picture = m_context.document.readBulletPicture(*format.bulletPicture);
    if (format.bulletFlags.has(format.kBulletHasFont) && format.bulletFont)
        bullet.faceName = m_context.document.fontName(*format.bulletFont);
    if (format.bulletFlags.has(format.kBulletHasColor)) bullet.color = colorOf(format.bulletColor);
    // A positive size is a percentage, a negative one is in points: -12 beside text of 480 twips
    // gives 12 * 20 * 100 / 480 = 50 percent. A size of 0 leaves the default.
    if (const int32_t size = format.bulletSize.value_or(0);
        format.bulletFlags.has(format.kBulletHasSize) && size != 0)
        bullet.sizePercent = std::clamp(size > 0 ? size : DivOrZero(-size * kTwipsInPoint * 100, textSize),
                                        kSmallest, kLargest);
    return bullet;
}

TextParagraph TextReader::makeModelParagraph(size_t first, size_t end) const {
    using enum TextAlignment;
    constexpr TextAlignment kAlignments[] = {left,        centre,      right,    justified,
                                             distributed, distributed, justified};
    constexpr int16_t kInch = 576;
    // The level was limited when it was stored, so it can index m_ruler directly.
    const ParagraphRun& own = RunAt(m_paragraphRuns, first);
    const TextLevelStyle& style = m_context.styles.level(*m_type, own.level);
    // The order of the inherit() calls is one of rank: the paragraph's own values, then ruler, PP9
    // run and style.
    ParagraphException format = own.format;
    format.inherit(m_ruler[own.level]);
    // The character run at the start of the paragraph selects the PP9 run; without character runs
    // it is the first.
    if (const size_t pp9 = RunAt(m_pp9Indexes, first); pp9 < m_pp9Runs.size()) format.inherit(m_pp9Runs[pp9]);
    format.inherit(style.paragraph);

    const size_t alignment = format.alignment.value_or(0);
    TextParagraph paragraph{.level = static_cast<int32_t>(own.level),
                            .alignment = alignment < std::size(kAlignments) ? kAlignments[alignment] : left,
                            .fontAlignment = static_cast<FontAlignment>(format.fontAlign.value_or(0) % 4),
                            .isRightToLeft = format.direction == 1,
                            .firstLineIndent = MasterUnitsToTwips(format.indent.value_or(0)),
                            .textIndent = MasterUnitsToTwips(format.leftMargin.value_or(0)),
                            .lineSpacing = ToSpacing(format.lineSpacing.value_or(100)),
                            .spaceBefore = ToSpacing(format.spaceBefore.value_or(0)),
                            .spaceAfter = ToSpacing(format.spaceAfter.value_or(0)),
                            .defaultTab = MasterUnitsToTwips(format.defaultTab.value_or(kInch)),
                            .tabs = format.tabs.value_or(std::vector<TabStop>()),
                            .breaksKoreanWords = format.wrapFlags.denies(format.kWordWrap)};
    // Runs at least once, so an empty paragraph has a run, too. From 0 to 10 with cuts at 4 and
    // 15, the runs are 0 to 4 and 4 to 10.
    do {
        const auto cut = m_cuts.upper_bound(first);
        const size_t runEnd = cut == m_cuts.end() ? end : std::min(*cut, end);
        paragraph.runs.push_back(makeModelRun(first, runEnd, style.character));
        first = runEnd;
    } while (first < end);
    if (!paragraph.runs.back().link.empty()) {
        // An empty range gets no link, so this run ends the link and carries the format of the
        // paragraph's end.
        TextRun behind = makeModelRun(end, end, style.character);
        // Some programs store the colour of links, and for the paragraph's end, too.
        const ColorScheme& scheme = m_context.scheme;
        if (behind.format.color == scheme.colors[kLinkColor])
            behind.format.color = colorOf(style.character.color).value_or(scheme.colors[ColorScheme::kText]);
        paragraph.runs.push_back(std::move(behind));
    }
    // Comes after the runs, as a bullet size in points is converted by the size of the first run.
    if (format.bulletFlags.has(format.kHasBullet))
        paragraph.bullet = makeBullet(format, paragraph.runs[0].format.size);
    return paragraph;
}

TextBlock TextReader::makeParagraphs() const {
    TextBlock block{*m_type};
    // "ab\rcd" gives the paragraphs 0 to 2 and 3 to 5. Because of the <=, an empty text has one
    // paragraph, and a final \r is followed by an empty one.
    for (size_t first = 0, end = 0; first <= m_text.size(); first = end + 1) {
        end = std::min(m_text.find(kParagraphEnd, first), m_text.size());
        block.paragraphs.push_back(makeModelParagraph(first, end));
    }
    return block;
}

}  // namespace

// The text may lie in the textbox or in the outline of the slide, to which the textbox refers by
// index. The outline is read first, so that fields and links in the textbox find its characters.
// Without a header in either there is no text.
std::optional<TextBlock> readTextBlock(const art::COfficeArtShape& shape, const SlideContext& context) {
    const ByteReader textbox(shape.clientTextbox);
    TextReader reader(context);
    ByteReader numbering = BodyOf(FindExtension(ByteReader(shape.clientData)), RT_StyleTextProp9Atom);
    if (ByteReader reference = BodyOf(textbox, RT_OutlineTextRefAtom); reference.left() >= sizeof(uint32_t)) {
        const size_t index = reference.u32();
        if (index < context.entry.outline.size()) reader.readRecords(context.entry.outline[index]);
        // Numbering stored with the shape itself takes precedence over that of the outline.
        if (numbering.atEnd()) numbering = context.document.findOutlineStyle9(context.entry.slideId, index);
    }
    if (!reader.readRecords(textbox)) return {};
    reader.readPP9Runs(numbering);
    return reader.makeParagraphs();
}

// The given type replaces the missing header. The result is one paragraph with an empty run,
// formatted by the style of the level.
TextBlock makeEmptyText(TextType type, const SlideContext& context, size_t level) {
    TextReader reader(context, type);
    reader.putOnLevel(std::min(level, kIndentLevels - 1));
    return reader.makeParagraphs();
}

}  // namespace kx::ppt
