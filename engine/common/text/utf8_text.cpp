/*
 * Converts UTF-16 to UTF-8 on construction, so a lone surrogate is stored as U+FFFD.
 */
#include "engine/common/text/utf8_text.h"

#include "engine/common/text/code_page.h"

namespace kx {

Utf8Text::Utf8Text(const RefString& text) : Utf8Text(text.view()) {}
Utf8Text::Utf8Text(std::u16string_view text) : m_text(Utf16ToUtf8(text)) {}

}  // namespace kx
