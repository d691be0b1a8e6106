#include "engine/ppt/write/default_masters.h"

#include "engine/ppt/write/text_records.h"

namespace kx::ppt {

namespace {

using enum PlaceholderType;

// ---- Placeholders

struct DefaultPlaceholder {
    PlaceholderType type;
    VxRect anchor;  // on a slide of 5760 by 4320, or a notes page of 4320 by 5760
};

constexpr VxRect kNotesImage(720, 432, 3600, 2592), kNotesBody(432, 2736, 3888, 5328);

ShapeText SampleText(std::span<const std::u16string_view> paragraphs) {
    std::u16string text;
    for (const std::u16string_view paragraph : paragraphs) (text += paragraph) += u'\r';
    text.pop_back();
    return {Capture([&](CStream& out) {
        WriteUnits(out, RT_TextCharsAtom, 0, text);
        art::WriteRecord(out, RT_MasterTextPropAtom, 0, 0, [&] {
            for (uint16_t level = 0; level < paragraphs.size(); ++level)
                out << static_cast<uint32_t>(paragraphs[level].size() + 1) << level;
        });
    })};
}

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
    constexpr std::u16string_view kTitle[] = {u"Click to edit the title style"};
    constexpr std::u16string_view kBody[] = {u"Click to edit the text styles", u"Second level",
                                             u"Third level", u"Fourth level", u"Fifth level"};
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
            return {};
    }
}

std::vector<PptShapeRecord> Build(std::initializer_list<DefaultPlaceholder> placeholders) {
    constexpr int32_t msosptRectangle = 1;
    std::vector<PptShapeRecord> shapes;
    for (const auto& [type, anchor] : placeholders) {
        PptShapeRecord& shape = shapes.emplace_back(PptShapeRecord{
            {.flags = PptShapeRecord::kHaveAnchor | PptShapeRecord::kHaveSpt, .shapeType = msosptRectangle},
            anchor,
            type});
        shape.properties.set(art::fFilled, false);
        shape.properties.set(art::fLine, false);
        std::tie(shape.textType, shape.text) = TextOf(type);
    }
    return shapes;
}

// ---- Styles

struct Level {
    int16_t leftMargin;
    int16_t indent;
    uint16_t size;
    char16_t bullet = u'\u2022';
};

// The first level of a style says everything.
TextLevelStyle FullStyle(TextType type) {
    constexpr uint32_t kNoBulletColor = 0xFF000000, kTextColor = 0x01000000, kTitleColor = 0x03000000;
    constexpr uint16_t kAllBulletFlags = 0xF, kAllWrapFlags = 7, kAllStyles = 0xFFFF, kNoFont = 0xFFFF;
    const bool isTitle = type == TextType::title, isBody = type == TextType::body;
    return {{.bulletFlags = {kAllBulletFlags, isBody},
             .bulletFont = 0,
             .bulletSize = 100,
             .bulletColor = kNoBulletColor,
             .alignment = isTitle,
             .lineSpacing = 100,
             .spaceBefore = isBody                    ? 20
                            : type == TextType::notes ? 30
                                                      : 0,
             .spaceAfter = 0,
             .defaultTab = 576,
             .tabs = std::vector<TabStop>(),
             .fontAlign = 0,
             .wrapFlags = {kAllWrapFlags, ParagraphException::kWordWrap},
             .direction = 0},
            {.style = {kAllStyles, 0},
             .font = 0,
             .eastAsianFont = kNoFont,
             .ansiFont = kNoFont,
             .symbolFont = kNoFont,
             .color = isTitle ? kTitleColor : kTextColor,
             .position = 0}};
}

void WriteStyle(CStream& out, TextType type, std::span<const Level> levels) {
    const bool isDerived = type > TextType::other;
    art::WriteRecord(out, RT_TextMasterStyleAtom, 0, static_cast<uint16_t>(type), [&] {
        out << static_cast<uint16_t>(levels.size());
        for (uint16_t index = 0; index < levels.size(); ++index) {
            TextLevelStyle style = index == 0 && !isDerived ? FullStyle(type) : TextLevelStyle();
            style.paragraph.bulletChar = levels[index].bullet;
            style.paragraph.leftMargin = levels[index].leftMargin;
            style.paragraph.indent = levels[index].indent;
            style.character.size = levels[index].size;
            if (type == TextType::centreBody) {
                style.paragraph.bulletFlags = {ParagraphException::kHasBullet, 0};
                style.paragraph.alignment = 1;
            }
            if (isDerived) out << index;
            WriteParagraphException(out, style.paragraph);
            WriteCharacterException(out, style.character);
        }
    });
}

using Sizes = std::array<uint16_t, kIndentLevels>;

std::vector<Level> PlainLevels(const Sizes& sizes) {
    std::vector<Level> levels;
    for (int16_t margin = 0; const uint16_t size : sizes)
        levels.push_back({margin, margin, size}), margin += 288;
    return levels;
}

std::vector<Level> BulletedLevels(const Sizes& sizes) {
    return {{216, 0, sizes[0]},
            {468, 288, sizes[1], u'–'},
            {720, 576, sizes[2]},
            {1008, 864, sizes[3], u'–'},
            {1296, 1152, sizes[4], u'»'}};
}

}  // namespace

std::vector<PptShapeRecord> buildMainMasterPlaceholders(VxPoint slideSize) {
    std::vector<PptShapeRecord> shapes = Build({{masterTitle, {288, 173, 5472, 893}},
                                                {masterBody, {288, 1008, 5472, 3859}},
                                                {date, {288, 3934, 1632, 4234}},
                                                {footer, {1968, 3934, 3792, 4234}},
                                                {slideNumber, {4128, 3934, 5472, 4234}}});
    const auto x = [&](int32_t units) { return MulDivRound(units, TwipsToMasterUnits(slideSize.x), 5760); };
    const auto y = [&](int32_t units) { return MulDivRound(units, TwipsToMasterUnits(slideSize.y), 4320); };
    for (PptShapeRecord& shape : shapes)
        shape.anchor = {x(shape.anchor.left), y(shape.anchor.top), x(shape.anchor.right),
                        y(shape.anchor.bottom)};
    return shapes;
}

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
    shapes.back().textType = TextType::notes;
    shapes.back().text = std::move(text);
    return shapes;
}

void WriteMasterTextStyles(CStream& out) {
    constexpr Level kTitle[] = {{0, 0, 44}};
    constexpr Sizes kBodySizes{32, 28, 24, 20, 20};
    WriteStyle(out, TextType::title, kTitle);
    WriteStyle(out, TextType::body, BulletedLevels(kBodySizes));
    WriteStyle(out, TextType::notes, PlainLevels({12, 12, 12, 12, 12}));
    WriteStyle(out, TextType::centreBody, PlainLevels(kBodySizes));
    WriteStyle(out, TextType::centreTitle, kTitle);
    WriteStyle(out, TextType::halfBody, BulletedLevels({28, 24, 20, 18, 18}));
    WriteStyle(out, TextType::quarterBody, BulletedLevels({24, 20, 18, 16, 16}));
}

void WriteOtherTextStyle(CStream& out) {
    WriteStyle(out, TextType::other, PlainLevels({18, 18, 18, 18, 18}));
}

}  // namespace kx::ppt
