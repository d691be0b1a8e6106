/*
 * Builds the placeholder shapes, colour schemes and text styles for the masters and notes pages of
 * a new file. Placeholders are listed as pairs of type and anchor, which Build turns into shape
 * records, taking their sample or field text from TextOf as finished text atoms. Styles are lists
 * of levels that WriteStyle serializes: the base styles open with a FullLevel, and the levels
 * after it and the derived styles state only what differs. No state is kept between calls.
 */
#include "engine/ppt/write/default_masters.h"

#include <tuple>

#include "engine/image/bitmap/pixel_color.h"
#include "engine/ppt/write/text_records.h"

namespace kx::ppt {

namespace {

using enum PlaceholderType;

// ---- Placeholders

struct DefaultPlaceholder {
    PlaceholderType type;
    VxRect anchor;  // on a slide of 5760 by 4320, or a notes page of 4320 by 5760
};

// Used by both the notes master and the notes pages, so that image and body stand at the same
// place on both.
constexpr VxRect kNotesImage(720, 432, 3600, 2592), kNotesBody(432, 2736, 3888, 5328);

// Joins the paragraphs with carriage returns and lists for each its length and level. Needs at
// least one paragraph, as the last return is removed without a check.
ShapeText SampleText(std::span<const std::u16string_view> paragraphs) {
    std::u16string text;
    for (const std::u16string_view paragraph : paragraphs) (text += paragraph) += u'\r';
    text.pop_back();
    return {Capture([&](CStream& out) {
        WriteUnits(out, RT_TextCharsAtom, 0, text);
        art::WriteRecord(out, RT_MasterTextPropAtom, 0, 0, [&] {
            // Each length includes the paragraph's return, and the last counts the closing mark
            // that the text leaves out, so the lengths add up to text.size() + 1. The second body
            // level has 5 characters and is written as 6, level 1.
            for (uint16_t level = 0; level < paragraphs.size(); ++level)
                out << static_cast<uint32_t>(paragraphs[level].size() + 1) << level;
        });
        art::WriteRecord(out, RT_TextSpecialInfoAtom, 0, 0, [&] {
            WriteSpecialInfo(out << static_cast<uint32_t>(text.size() + 1), Languages::unnamed);
        });
    })};
}

// The text is a lone asterisk, and the field atom with position 0 says that the asterisk stands
// for the field. The length of 2 covers the asterisk and the closing paragraph mark; both the
// paragraph run and the character run must span it.
ShapeText FieldText(RecordType field, uint16_t alignment) {
    constexpr uint32_t kLength = 2;
    return {Capture([&](CStream& out) {
        WriteUnits(out, RT_TextCharsAtom, 0, u"*");
        art::WriteRecord(out, RT_StyleTextPropAtom, 0, 0, [&] {
            WriteParagraphException(out << kLength << uint16_t{0}, {.alignment = alignment});
            WriteCharacterException(out << kLength, {.size = 14});
        });
        WriteAtom(out, field, 0, uint32_t{0});
    })};
}

std::pair<std::optional<TextType>, ShapeText> TextOf(PlaceholderType type) {
    constexpr std::u16string_view kTitle[] = {u"마스터 제목 스타일 편집"};
    constexpr std::u16string_view kBody[] = {u"마스터 텍스트 스타일을 편집합니다", u"둘째 수준", u"셋째 수준",
                                             u"넷째 수준", u"다섯째 수준"};
    constexpr uint16_t kLeft = 0, kCentre = 1, kRight = 2;
    switch (type) {
        case masterTitle:
            return {TextType::title, SampleText(kTitle)};
        case masterBody:
            return {TextType::body, SampleText(kBody)};
        case masterNotesBody:
            return {TextType::notes, SampleText(kBody)};
        case date:
            return {TextType::other, FieldText(RT_GenericDateMetaCharAtom, kLeft)};
        case header:
            return {TextType::other, FieldText(RT_HeaderMetaCharAtom, kLeft)};
        case footer:
            return {TextType::other, FieldText(RT_FooterMetaCharAtom, kCentre)};
        case slideNumber:
            return {TextType::other, FieldText(RT_SlideNumberMetaCharAtom, kRight)};
        default:
            // Images and the body of a notes page get no text type and no text;
            // buildNotesPlaceholders fills in the latter itself.
            return {};
    }
}

std::vector<PptShapeRecord> Build(std::initializer_list<DefaultPlaceholder> placeholders) {
    constexpr int32_t msosptRectangle = 1;
    constexpr uint32_t kLockAgainstGrouping = 0x00050001;
    std::vector<PptShapeRecord> shapes;
    for (const auto& [type, anchor] : placeholders) {
        PptShapeRecord& shape = shapes.emplace_back(PptShapeRecord{
            {.flags = PptShapeRecord::kHaveAnchor | PptShapeRecord::kHaveSpt, .shapeType = msosptRectangle},
            anchor,
            type});
        // The upper half of the value says which bits are given and the lower half what they are:
        // 0x0005 gives bits 0 and 2, and 0x0001 turns on bit 0 alone.
        shape.properties.addProperty(art::Property::protectionBooleans, kLockAgainstGrouping);
        // Must be said outright, because the defaults that WriteDrawingGroup writes have both fill
        // and line on.
        shape.properties.set(art::fFilled, false);
        shape.properties.set(art::fLine, false);
        std::tie(shape.textType, shape.text) = TextOf(type);
    }
    return shapes;
}

// ---- Styles

// RRGGBB, in the order of ColorScheme.
constexpr uint32_t kColorSchemes[][8] = {
    {0xFFFFFF, 0x000000, 0x808080, 0x000000, 0xBBE0E3, 0x333399, 0x009999, 0x99CC00},
    {0xFFFFFF, 0x000000, 0x969696, 0x000000, 0xFBDF53, 0xFF9966, 0xCC3300, 0x996600},
    {0xFFFFFF, 0x000000, 0x808080, 0x000000, 0x99CCFF, 0xCCCCFF, 0x3333CC, 0xAF67FF},
    {0xDEF6F1, 0x000000, 0x969696, 0x000000, 0xFFFFFF, 0x8DC6FF, 0x0066CC, 0x00A800},
    {0xFFFFD9, 0x000000, 0x777777, 0x000000, 0xFFFFF7, 0x33CCCC, 0xFF5050, 0xFF9900},
    {0x008080, 0xFFFFFF, 0x005A58, 0xFFFF99, 0x006462, 0x6D6FC7, 0x00FFFF, 0x00FF00},
    {0x800000, 0xFFFFFF, 0x5C1F00, 0xDFD293, 0xCC3300, 0xBE7960, 0xFFFF99, 0xD3A219},
    {0x000099, 0xFFFFFF, 0x003366, 0xCCFFFF, 0x3366CC, 0x00B000, 0x66CCFF, 0xFFE701},
    {0x000000, 0xFFFFFF, 0x336699, 0xE3EBF1, 0x003399, 0x4B8A4B, 0x66CCFF, 0xF0E500},
    {0x686B5D, 0xFFFFFF, 0x777777, 0xD1D1CB, 0x909082, 0x809EA8, 0xFFCC66, 0xE9DCB9},
    {0x666699, 0xFFFFFF, 0x3E3E5C, 0xFFFFFF, 0x60597B, 0x6666FF, 0x99CCFF, 0xFFFF99},
    {0x523E26, 0xFFFFFF, 0x2D2015, 0xDFC08D, 0x8C7B70, 0x8F5F2F, 0xCCB400, 0x8C9EA0},
};

// The table has red in the high byte and the records have it in the low one, so 0xBBE0E3 becomes
// 0xE3E0BB. The number isn't checked and must be a row of the table.
ColorScheme BuiltInScheme(size_t number) {
    ColorScheme scheme;
    std::ranges::transform(kColorSchemes[number], scheme.colors.begin(), SwapRedBlue);
    return scheme;
}

// The instance tells a scheme in use, 1, from one that is merely offered, 6.
void WriteScheme(CStream& out, const ColorScheme& scheme, uint16_t instance) {
    art::WriteRecord(out, RT_ColorSchemeAtom, 0, instance, [&] {
        for (const uint32_t color : scheme.colors) out << color;
    });
}

using Levels = std::vector<TextLevelStyle>;

// The first level of a style has all properties.
TextLevelStyle FullLevel(TextType type, uint16_t size, int16_t leftMargin = 0) {
    // The top byte is a place in the colour scheme, so text takes the second colour and titles the
    // fourth, while 0xFF names none.
    constexpr uint32_t kNoBulletColor = 0xFF000000, kTextColor = 0x01000000, kTitleColor = 0x03000000;
    constexpr uint16_t kAllBulletFlags = 0xF, kAllStyles = 0xFFFF, kKumi = 0x80, kNoFont = 0xFFFF;
    const bool isTitle = type == TextType::title, isBody = type == TextType::body;
    // A flag set is a mask followed by values. The mask 0xF gives four bullet flags, of which
    // isBody turns on the lowest, so only body text has bullets. In the same way isTitle becomes
    // alignment 1, centred, and for other types 0, left.
    return {{.bulletFlags = {kAllBulletFlags, isBody},
             .bulletChar = u'\u25CF',  // as the items of new slides
             .bulletFont = 1,
             .bulletSize = 100,
             .bulletColor = kNoBulletColor,
             .alignment = isTitle,
             .lineSpacing = 100,
             .spaceBefore = isBody                    ? 20
                            : type == TextType::notes ? 30
                                                      : 0,
             .spaceAfter = 0,
             .leftMargin = leftMargin,
             .indent = 0,
             .defaultTab = 576,
             .tabs = std::vector<TabStop>(),
             .fontAlign = 0,
             .wrapFlags = kDefaultWrapFlags,
             .direction = 0},
            {.style = {kAllStyles, kKumi},
             .font = 0,
             .eastAsianFont = 0,
             .ansiFont = 1,
             .symbolFont = kNoFont,
             .size = size,
             .color = isTitle ? kTitleColor : kTextColor,
             .position = 0}};
}

constexpr int16_t kLevelMargins[kIndentLevels] = {0, 288, 576, 864, 1152};

// The first margin is skipped because FullLevel already has 0 there. In the further levels indent
// equals margin, so the first line starts flush with the rest.
Levels PlainLevels(TextType type, uint16_t size) {
    Levels levels{FullLevel(type, size)};
    for (const int16_t margin : std::span(kLevelMargins).subspan(1))
        levels.push_back({{.leftMargin = margin, .indent = margin}});
    return levels;
}

// The indent places the bullet and the margin the text: on the second level the bullet stands at
// 288 and the text at 468, and wrapped lines align with the text. The fifth level states no size
// of its own.
Levels BodyLevels() {
    return {FullLevel(TextType::body, 32, 216),
            {{.bulletChar = u'–', .leftMargin = 468, .indent = 288}, {.size = 28}},
            {{.bulletChar = u'•', .leftMargin = 720, .indent = 576}, {.size = 24}},
            {{.bulletChar = u'–', .leftMargin = 1008, .indent = 864}, {.size = 20}},
            {{.bulletChar = u'»', .leftMargin = 1296, .indent = 1152}}};
}

// The mask names the bullet flag with value 0, which turns bullets off. Leaving the flags out
// would merely say nothing about them.
Levels CentredLevels() {
    Levels levels;
    for (const int16_t margin : kLevelMargins)
        levels.push_back(
            {{.bulletFlags = {ParagraphException::kHasBullet, 0}, .alignment = 1, .leftMargin = margin}});
    return levels;
}

Levels SizedLevels(std::initializer_list<uint16_t> sizes) {
    Levels levels;
    for (const uint16_t size : sizes) levels.push_back({{}, {.size = size}});
    return levels;
}

void WriteStyle(CStream& out, TextType type, const Levels& levels) {
    art::WriteRecord(out, RT_TextMasterStyleAtom, 0, static_cast<uint16_t>(type), [&] {
        out << static_cast<uint16_t>(levels.size());
        for (uint16_t index = 0; index < levels.size(); ++index) {
            // The format has a level number before the level only in the types above other.
            // Written for the wrong type, or left out, it would shift everything a reader takes
            // from the rest of the atom.
            if (type > TextType::other) out << index;
            WriteParagraphException(out, levels[index].paragraph);
            WriteCharacterException(out, levels[index].character);
        }
    });
}

}  // namespace

std::vector<PptShapeRecord> buildMainMasterPlaceholders(VxPoint slideSize) {
    std::vector<PptShapeRecord> shapes = Build({{masterTitle, {288, 173, 5472, 893}},
                                                {masterBody, {288, 1008, 5472, 3859}},
                                                {date, {288, 3934, 1632, 4234}},
                                                {footer, {1968, 3934, 3792, 4234}},
                                                {slideNumber, {4128, 3934, 5472, 4234}}});
    constexpr uint32_t kMiddle = 1;  // [MS-ODRAW] 2.4.8 MSOANCHOR, as in the titles of new slides
    // Build keeps the order of its list, so the title must stay first there.
    shapes.front().properties.addProperty(art::Property::anchorText, kMiddle);
    // Scales width and height separately from the 5760 by 4320 layout. On a slide 7680 units wide,
    // the right edge of the date moves from 1632 to 2176; at 5760 it stays.
    const auto x = [&](int32_t units) { return MulDivRound(units, TwipsToMasterUnits(slideSize.x), 5760); };
    const auto y = [&](int32_t units) { return MulDivRound(units, TwipsToMasterUnits(slideSize.y), 4320); };
    for (PptShapeRecord& shape : shapes)
        shape.anchor = {x(shape.anchor.left), y(shape.anchor.top), x(shape.anchor.right),
                        y(shape.anchor.bottom)};
    return shapes;
}

// These anchors aren't scaled, since WriteDocumentAtom gives the notes page a fixed size of 4320
// by 5760.
std::vector<PptShapeRecord> buildNotesMasterPlaceholders() {
    return Build({{header, {0, 0, 1872, 288}},
                  {date, {2447, 0, 4319, 288}},
                  {masterNotesImage, kNotesImage},
                  {masterNotesBody, kNotesBody},
                  {footer, {0, 5471, 1872, 5759}},
                  {slideNumber, {2447, 5471, 4319, 5759}}});
}

std::vector<PptShapeRecord> buildNotesPlaceholders(ShapeText text) {
    std::vector<PptShapeRecord> shapes = Build({{notesImage, kNotesImage}, {notesBody, kNotesBody}});
    // The body must stay last in the list above, as back() picks it.
    shapes.back().textType = TextType::notes;
    shapes.back().text = std::move(text);
    return shapes;
}

void WriteListedColorSchemes(CStream& out, bool withOthers) {
    constexpr uint16_t kListed = 6;
    for (size_t number = 0; number < (withOthers ? std::size(kColorSchemes) : 1); ++number)
        WriteScheme(out, BuiltInScheme(number), kListed);
}

void WriteColorScheme(CStream& out, const ColorScheme& scheme) { WriteScheme(out, scheme, 1); }

void WriteMasterTextStyles(CStream& out) {
    WriteStyle(out, TextType::title, {FullLevel(TextType::title, 44)});
    WriteStyle(out, TextType::body, BodyLevels());
    WriteStyle(out, TextType::notes, PlainLevels(TextType::notes, 12));
    WriteStyle(out, TextType::centreBody, CentredLevels());
    // One level without properties, not an empty list: the level count written is 1.
    WriteStyle(out, TextType::centreTitle, Levels(1));
    // One size per indent level, from the first to the fifth.
    WriteStyle(out, TextType::halfBody, SizedLevels({28, 24, 20, 18, 18}));
    WriteStyle(out, TextType::quarterBody, SizedLevels({24, 20, 18, 16, 16}));
}

void WriteOtherTextStyle(CStream& out) { WriteStyle(out, TextType::other, PlainLevels(TextType::other, 18)); }

}  // namespace kx::ppt
