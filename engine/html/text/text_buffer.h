// UTF-16 text that grows unit by unit, as the tokenizer and the element writers fill it.
#pragma once

#include <string>
#include <string_view>

#include "engine/html/text/ansi_string.h"

namespace kx {

class WTextBuffer {
public:
    int length() const { return static_cast<int>(m_text.size()); }
    const std::u16string& text() const { return m_text; }
    CAnsiString toAnsiString() const { return CAnsiString::fromWide(m_text); }
    // 0 outside.
    char16_t at(int index) const { return isInside(index) ? m_text[index] : u'\0'; }
    void setAt(int index, char16_t unit) {
        if (isInside(index)) m_text[index] = unit;
    }

    // A zero unit is ignored.
    void appendCode(char16_t unit) {
        if (unit != 0) m_text += unit;
    }
    void appendWide(std::u16string_view text) { m_text += text; }
    void appendMultiByte(const CAnsiString& text) { m_text += text.toWide(); }
    void truncate(int length) {
        if (length < this->length()) m_text.resize(length < 0 ? 0 : length);
    }
    void removeLast() { truncate(length() - 1); }
    void clear() { m_text.clear(); }

private:
    bool isInside(int index) const { return index >= 0 && index < length(); }

    std::u16string m_text;
};

}  // namespace kx
