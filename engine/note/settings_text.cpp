#include "engine/note/settings_text.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "engine/common/text/utf8.h"

namespace kx::note {

namespace {

constexpr std::string_view kPasswordElement = "tv:password";

struct Span {
    size_t start = 0;
    size_t size = 0;
};

// The value of an attribute, between its quotes. Older notes store a password as it was typed, with any
// quotes.
std::optional<Span> FindAttribute(std::string_view text, std::string_view element,
                                  std::string_view attribute) {
    const size_t tag = text.find("<" + std::string(element) + " ");
    if (tag == text.npos) return {};
    const size_t name = text.find(" " + std::string(attribute) + "=", tag);
    if (name >= std::min(text.find("<tv:", tag + 1), text.size())) return {};
    const size_t quote = name + attribute.size() + 2;
    if (quote >= text.size() || (text[quote] != '"' && text[quote] != '\'')) return {};
    const auto isInside = [&](size_t end) {
        return end < text.size() - 1 && std::string_view(" \t\r\n/>").find(text[end + 1]) == text.npos;
    };
    size_t end = text.find(text[quote], quote + 1);
    while (isInside(end)) end = text.find(text[quote], end + 1);
    if (end == text.npos) return {};
    return Span{quote + 1, end - quote - 1};
}

std::string_view AttributeText(std::string_view text, std::string_view element, std::string_view attribute) {
    const auto value = FindAttribute(text, element, attribute);
    return value ? text.substr(value->start, value->size) : std::string_view();
}

constexpr std::pair<char, std::string_view> kEscapes[] = {
    {'&', "&amp;"},   {'<', "&lt;"},  {'>', "&gt;"},   {'"', "&quot;"},
    {'\'', "&apos;"}, {'\t', "&#9;"}, {'\n', "&#10;"}, {'\r', "&#13;"},
};

// Without the control characters that XML does not allow. The encryption of the package uses the full
// password.
std::string AsXmlText(std::string_view text) {
    std::string held(text);
    std::erase_if(held, [](char c) { return c < ' ' && c != '\t' && c != '\n' && c != '\r'; });
    for (std::string_view noCharacter : {"\uFFFE", "\uFFFF"}) {
        for (size_t at; (at = held.find(noCharacter)) != held.npos;) held.erase(at, noCharacter.size());
    }
    return held;
}

std::string Escaped(std::string_view text) {
    std::string escaped;
    for (const char& c : text) {
        const auto escape = std::ranges::find(kEscapes, c, &std::pair<char, std::string_view>::first);
        escaped += escape == std::end(kEscapes) ? std::string_view(&c, 1) : escape->second;
    }
    return escaped;
}

std::string Unescaped(std::string_view text) {
    std::string plain;
    while (!text.empty()) {
        const auto escape =
            std::ranges::find_if(kEscapes, [&](auto& row) { return text.starts_with(row.second); });
        const bool isEscape = escape != std::end(kEscapes);
        plain += isEscape ? escape->first : text.front();
        text.remove_prefix(isEscape ? escape->second.size() : 1);
    }
    return plain;
}

}  // namespace

std::string_view StoredPassword(std::string_view password) {
    constexpr size_t kLongestPassword = 254;
    return CutUtf8(password, kLongestPassword);
}

int32_t SettingValue(std::string_view settings, std::string_view element) {
    const std::string_view text = AttributeText(settings, element, "tv:val");
    int32_t value = 0;
    if (!text.empty()) std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

bool IsLocked(std::string_view settings) {
    return AttributeText(settings, kPasswordElement, "tv:val").starts_with('1');
}

// Older notes store the password as it was typed.
bool IsPasswordOf(std::string_view settings, std::string_view password) {
    const std::string_view stored = AttributeText(settings, kPasswordElement, "tv:pw");
    password = StoredPassword(password);
    return !password.empty() && (stored == password || Unescaped(stored) == AsXmlText(password));
}

bool PatchNoteLockText(std::string& settings, std::string_view password) {
    const auto stored = FindAttribute(settings, kPasswordElement, "tv:pw");
    if (!stored) return false;
    settings.replace(stored->start, stored->size,
                     password.empty() ? "0" : Escaped(AsXmlText(StoredPassword(password))));
    if (const auto flag = FindAttribute(settings, kPasswordElement, "tv:val")) {
        settings.replace(flag->start, flag->size, password.empty() ? "0" : "1");
    }
    return true;
}

}  // namespace kx::note
