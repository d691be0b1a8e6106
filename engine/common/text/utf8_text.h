// A parameter type for UTF-8 text, such as paths, XML and names in archives. It converts implicitly from all
// string types; 8-bit text must be UTF-8.
#pragma once

#include <string>
#include <string_view>

namespace kx {

class RefString;

class Utf8Text {
public:
    Utf8Text() = default;
    Utf8Text(const char* text) : m_text(text ? text : "") {}
    Utf8Text(std::string_view text) : m_text(text) {}
    Utf8Text(std::string text) : m_text(std::move(text)) {}
    Utf8Text(std::u16string_view text);
    Utf8Text(const char16_t* text) : Utf8Text(std::u16string_view(text)) {}
    Utf8Text(const RefString& text);

    const std::string& str() const& { return m_text; }
    std::string&& str() && { return std::move(m_text); }
    const char* c_str() const { return m_text.c_str(); }

private:
    std::string m_text;
};

}  // namespace kx
