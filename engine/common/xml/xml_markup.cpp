#include "engine/common/xml/xml_markup.h"

#include <array>
#include <cstdint>

namespace kx {

namespace {

// The length of the character at the start of the text when XML can hold it, else 0.
size_t XmlCharacterLength(std::string_view text) {
    auto byte = [&](size_t i) { return i < text.size() ? static_cast<uint8_t>(text[i]) : 0u; };
    uint32_t lead = byte(0);
    if (lead < 0x80) return lead >= 0x20 || lead == '\t' || lead == '\n' || lead == '\r' ? 1 : 0;
    size_t length = lead < 0xC2 ? 0 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : lead < 0xF5 ? 4 : 0;
    uint32_t code = length == 0 ? 0 : lead & (0x7Fu >> length);
    for (size_t i = 1; i < length; ++i) {
        if ((byte(i) & 0xC0) != 0x80) return 0;
        code = code << 6 | (byte(i) & 0x3F);
    }
    bool isShortest = length == 2 || (length == 3 && code >= 0x800) || (length == 4 && code >= 0x10000);
    bool isCharacter = (code & 0x1FF800) != 0xD800 && (code & 0x1FFFFE) != 0xFFFE && code < 0x110000;
    return isShortest && isCharacter ? length : 0;
}

// The escape sequence of a character; empty for one that needs none. White space is escaped where a parser
// would otherwise normalise it to spaces or line feeds.
std::string_view XmlEscapeText(char character, bool isAttribute) {
    switch (character) {
        case '"':
            return "&quot;";
        case '&':
            return "&amp;";
        case '<':
            return "&lt;";
        case '>':
            return "&gt;";
        case '\r':
            return "&#13;";
        case '\n':
            return isAttribute ? "&#10;" : "";
        case '\t':
            return isAttribute ? "&#9;" : "";
        default:
            return "";
    }
}

// The characters that never need an escape sequence.
constexpr std::array<bool, 256> kIsPlain = [] {
    std::array<bool, 256> isPlain{};
    for (int c = 0x20; c < 0x80; ++c) isPlain[c] = c != '"' && c != '&' && c != '<' && c != '>';
    return isPlain;
}();

void AppendEscaped(std::string& out, std::string_view text, bool isAttribute) {
    size_t plain = 0;
    for (size_t i = 0; i < text.size();) {
        if (kIsPlain[static_cast<uint8_t>(text[i])]) {
            ++i;
            continue;
        }
        size_t length = XmlCharacterLength(text.substr(i, 4));
        std::string_view escaped = length == 1 ? XmlEscapeText(text[i], isAttribute) : "";
        if (length > 0 && escaped.empty()) {
            i += length;
            continue;
        }
        out.append(text.substr(plain, i - plain)).append(escaped);
        plain = ++i;
    }
    out += text.substr(plain);
}

}  // namespace

void AppendXmlText(std::string& out, std::string_view text) { AppendEscaped(out, text, false); }

void AppendXmlAttributeValue(std::string& out, std::string_view value) { AppendEscaped(out, value, true); }

}  // namespace kx
