// The formats of text in a binary presentation, and the masters' styles, from which missing formats are
// inherited. Lengths are master units. Reading beyond the bytes throws DamagedData.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/common/stream/byte_reader.h"
#include "engine/ppt/model/slide_text.h"

namespace kx::ppt {

// [MS-PPT] 2.13.33
enum class TextType : uint8_t {
    title,
    body,
    notes,
    other = 4,
    centreBody,
    centreTitle,
    halfBody,
    quarterBody
};
constexpr size_t kTextTypes = 9;
constexpr size_t kIndentLevels = 5;

// A set of flags, any of which may be missing.
struct FlagSet {
    uint16_t given = 0;
    uint16_t values = 0;

    bool has(uint16_t flag) const { return (given & values & flag) != 0; }
    bool denies(uint16_t flag) const { return (given & ~values & flag) != 0; }
    void inherit(const FlagSet& from);
};

// TextPFException and TextPFException9
struct ParagraphException {
    enum BulletFlag : uint16_t {
        kHasBullet = 1,
        kBulletHasFont = 2,
        kBulletHasColor = 4,
        kBulletHasSize = 8
    };
    enum WrapFlag : uint16_t { kWordWrap = 2 };

    FlagSet bulletFlags;
    std::optional<uint16_t> bulletChar, bulletFont;
    std::optional<int16_t> bulletSize;  // percent, or if negative, points
    std::optional<uint32_t> bulletColor;
    std::optional<uint16_t> alignment;
    std::optional<int16_t> lineSpacing, spaceBefore, spaceAfter;  // percent, or if negative, a length
    std::optional<int16_t> leftMargin, indent, defaultTab;
    std::optional<std::vector<TabStop>> tabs;  // twips
    std::optional<uint16_t> fontAlign;
    FlagSet wrapFlags;
    std::optional<uint16_t> direction;
    std::optional<uint16_t> bulletPicture;  // see PptSourceFile::readBulletPicture
    std::optional<uint16_t> hasAutoNumber;
    std::optional<BulletNumber> autoNumber;

    static ParagraphException read(ByteReader& bytes);
    // Also skips the following TextCFException9.
    static ParagraphException readPP9(ByteReader& bytes);
    void inherit(const ParagraphException& from);
};

// TextCFException. Colours are ColorIndexStructs.
struct CharacterException {
    enum Style : uint16_t {
        kBold = 1,
        kItalic = 2,
        kUnderline = 4,
        kShadow = 0x10,
        kStrikeThrough = 0x100,  // "unused" in [MS-PPT], but many programs read and write it
        kEmboss = 0x200
    };

    FlagSet style;
    std::optional<uint16_t> font, eastAsianFont, ansiFont, symbolFont, size;
    std::optional<uint32_t> color;
    std::optional<int16_t> position;

    // The index of its entry in the text's StyleTextProp9Atom. The record has only the lowest four bits,
    // which are extended based on the index of the run before.
    size_t findPP9Run(size_t before) const;
    bool namesPP9Run() const;

    static CharacterException read(ByteReader& bytes);
    void inherit(const CharacterException& from);
};

std::vector<TabStop> ReadTabStops(ByteReader& bytes);
// A TextSIException.
void SkipSpecialInfo(ByteReader& bytes);
// The nearest TextAutoNumberSchemeEnum.
uint16_t AutoNumberCode(const BulletNumber& number);

struct TextLevelStyle {
    ParagraphException paragraph;
    CharacterException character;

    void inherit(const TextLevelStyle& from);
};

class MasterTextStyles {
public:
    // From the bodies of a master, which may be empty, and of the document's environment. Of a damaged style,
    // the readable part is used.
    MasterTextStyles(ByteReader master, ByteReader environment);

    // The result always has a size and a colour.
    const TextLevelStyle& level(TextType type, size_t level) const;

private:
    std::array<std::array<TextLevelStyle, kIndentLevels>, kTextTypes> m_levels;
};

}  // namespace kx::ppt
