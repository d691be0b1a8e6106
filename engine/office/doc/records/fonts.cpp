/*
 * Converts the font table between its records, each a size byte and that many bytes, and a vector
 * in the same order. The order matters because the index of a font is its identity.
 */
#include "engine/office/doc/records/fonts.h"

#include <string>

#include "engine/common/text/wide_text.h"
#include "engine/office/common/word_codes.h"

namespace kx::doc {

namespace {

// Both offsets count from the byte after the record's size.
constexpr size_t kCharSetAt = 3, kNameAt = 39;  // in an FFN
constexpr size_t kLongestName = 31;

FontRecord fontDescriptor(ByteReader ffn) {
    // A record too short for a name still yields an empty font, so that later fonts keep their
    // indexes.
    if (ffn.size() < kNameAt) return {};
    FontRecord font{.charSet = ffn.partAt(kCharSetAt, 1).u8(), .pitchAndFamily = ffn.u8()};
    std::u16string name;
    for (ffn.seek(kNameAt); ffn.left() >= sizeof(char16_t);) name += ffn.u16();
    name = name.substr(0, name.find(u'\0'));
    std::erase(name, u',');
    font.faceName = RefString(name);
    return font;
}

}  // namespace

std::vector<FontRecord> ReadFontTable(ByteReader bytes) {
    std::vector<FontRecord> fonts;
    if (bytes.left() < 2 * sizeof(uint16_t)) return fonts;
    const size_t count = bytes.u16();
    bytes.skip(sizeof(uint16_t));
    while (fonts.size() < count && !bytes.atEnd()) {
        const size_t size = bytes.u8();
        if (size > bytes.left()) break;
        fonts.push_back(fontDescriptor(bytes.part(size)));
    }
    return fonts;
}

void writeFontTable(std::span<const FontRecord> fonts, ByteWriter& out) {
    constexpr uint8_t kVariableTrueType = 0x06;
    constexpr uint16_t kNormalWeight = 400;
    out.u16(fonts.size()).u16(0);
    for (const FontRecord& font : fonts) {
        const std::u16string_view name = WStrCut(font.faceName.view(), kLongestName);
        // The size leaves out its own byte but includes the terminator: 5 characters give 39 + 12
        // = 51, and the longest name gives 103.
        out.u8(kNameAt + (name.size() + 1) * sizeof(char16_t));
        out.u8(font.pitchAndFamily != 0 ? font.pitchAndFamily : kVariableTrueType)
            .u16(kNormalWeight)
            .u8(CharSetInFile(font));
        out.zeros(kNameAt - kCharSetAt - 1).utf16(name).u16(0);
    }
}

}  // namespace kx::doc
