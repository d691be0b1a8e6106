/*
 * Converts UTF-16 to UTF-8 in one pass, joining surrogate pairs and putting U+FFFD in place of a
 * lone half.
 */
#include "engine/common/utf8_text.h"

#include "engine/common/ref_string.h"

namespace kx {

namespace {

void AppendCodePoint(std::string& out, uint32_t code) {
    if (code < 0x80) {
        out += static_cast<char>(code);
        return;
    }
    int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    // The shifted mask gives the length bits of the lead byte: U+20AC has more = 2, so 0xE0 | 0x2,
    // then 0x82 and 0xAC.
    out += static_cast<char>((0xF00u >> (more + 1) & 0xFF) | code >> 6 * more);
    while (more-- > 0) out += static_cast<char>(0x80 | (code >> 6 * more & 0x3F));
}

}  // namespace

Utf8Text::Utf8Text(const RefString& text) : Utf8Text(text.view()) {}

Utf8Text::Utf8Text(std::u16string_view text) {
    m_text.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        uint32_t unit = text[i];
        bool isHalf = (unit & 0xF800) == 0xD800;
        if (isHalf && unit < 0xDC00 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00) {
            // D83D DE00 gives 0x10000 + 0xF600 = U+1F600. The increment skips the second half.
            AppendCodePoint(m_text, 0x10000 + ((unit & 0x3FF) << 10 | (text[++i] & 0x3FF)));
        } else {
            AppendCodePoint(m_text, isHalf ? 0xFFFD : unit);
        }
    }
}

}  // namespace kx
