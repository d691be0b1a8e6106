/*
 * Writes and reads fields separated by tabs and line ends. In both directions, quotation marks
 * have a meaning only around a field with a tab or line end in it; elsewhere they are plain text,
 * which AsField() leaves alone and ForEachField() passes on. Reading consumes the text from the
 * front, one field and its separator at a time.
 */
#include "engine/common/text/tabbed_text.h"

#include <algorithm>

namespace kx {

namespace {

constexpr std::u16string_view kFieldEnds = u"\t\r\n";

// The length of the quoted field at the start of the text, or 0 where there is none.
size_t QuotedLength(std::u16string_view text) {
    constexpr size_t kLongest = 65534;  // so that a mark without its partner costs little
    const std::u16string_view longest = text.substr(0, kLongest);
    size_t end = text.starts_with('"') ? longest.find('"', 1) : text.npos;
    while (end != text.npos && text.substr(end + 1).starts_with('"')) end = longest.find('"', end + 2);
    if (end == text.npos || text.substr(0, end).find_first_of(kFieldEnds) == text.npos) return 0;
    const std::u16string_view rest = text.substr(end + 1);
    // The closing mark has to end the field as well, or else the marks are plain text. The length
    // includes both marks.
    return rest.empty() || kFieldEnds.find(rest.front()) != kFieldEnds.npos ? end + 1 : 0;
}

std::u16string Unquoted(std::u16string_view field) {
    std::u16string text;
    for (size_t i = 1; i + 1 < field.size(); ++i) {
        // Skips only the return, so a line end of two units becomes a single line feed.
        if (field.substr(i).starts_with(u"\r\n")) continue;
        text += field[i];
        if (field[i] == '"') ++i;
    }
    return text;
}

}  // namespace

std::u16string AsField(std::u16string_view text) {
    if (text.find_first_of(kFieldEnds) == text.npos) return std::u16string(text);
    std::u16string quoted = u"\"";
    for (const char16_t unit : text) quoted.append(unit == '"' ? 2 : 1, unit);
    return quoted + u'"';
}

void ForEachField(std::u16string_view text,
                  const std::function<void(int32_t, int32_t, std::u16string_view)>& visit) {
    for (int32_t line = 0, field = 0; !text.empty();) {
        const size_t quoted = QuotedLength(text);
        const std::u16string_view content = text.substr(0, quoted ? quoted : text.find_first_of(kFieldEnds));
        // The visitor may use the text only during the call, since an unquoted field is a
        // temporary string.
        if (quoted)
            visit(line, field++, Unquoted(content));
        else
            visit(line, field++, content);
        text.remove_prefix(content.size());
        if (!text.starts_with('\t')) {
            ++line;
            field = 0;
        }
        text.remove_prefix(text.starts_with(u"\r\n") ? 2 : std::min<size_t>(text.size(), 1));
    }
}

}  // namespace kx
