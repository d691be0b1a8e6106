// An optional UTF-8 string of the engine's external interface. Null and empty are different values.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace kx {

class VxString {
public:
    VxString() = default;
    VxString(const char* text) { set(text); }
    VxString(std::string text) : m_text(std::move(text)) {}

    // Null resets the text.
    void set(const char* text);
    void set(const char* bytes, int count);
    void clear() { m_text.reset(); }

    // Null if not set; valid until the text changes.
    const char* text() const { return m_text ? m_text->c_str() : nullptr; }
    const char* c_str() const { return text(); }
    int length() const { return m_text ? static_cast<int>(m_text->size()) : 0; }
    // 0 outside.
    int8_t at(int index) const;

    bool equals(const char* text) const { return *this == VxString(text); }
    friend bool operator==(const VxString&, const VxString&) = default;

private:
    std::optional<std::string> m_text;
};

}  // namespace kx
