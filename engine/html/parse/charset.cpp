#include "engine/html/parse/charset.h"

#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/code_page.h"
#include "engine/common/text/utf8.h"
#include "engine/html/parse/tokenizer.h"
#include "engine/html/text/ascii.h"
#include "engine/html/text/charset_names.h"
#include "engine/xwp/host/text_encoding.h"

namespace kx::html {

namespace {

constexpr Keyword<int> kByteOrderMarks[] = {{"\xFF\xFE", kCodePageUtf16LittleEndian},
                                            {"\xFE\xFF", kCodePageUtf16BigEndian},
                                            {"\xEF\xBB\xBF", kCodePageUtf8}};

int CodePageOf(std::string_view charset) {
    const int codePage = CodePageFromCharsetName(Unquoted(charset));
    // Pages that declare these character sets also use the characters that Windows adds to them.
    return codePage == kCodePageLatin1 || codePage == kCodePageAscii ? kCodePageWestern : codePage;
}

// Old pages end their lines with "\r" alone.
std::string WithLineFeeds(std::string text) {
    for (size_t at = 0; (at = text.find('\r', at)) != text.npos; ++at)
        if (!std::string_view(text).substr(at + 1).starts_with('\n')) text[at] = '\n';
    return text;
}

std::string ToUtf8(int codePage, std::string_view bytes) {
    if (codePage == kCodePageUtf8 && IsUtf8Text(bytes)) return std::string(bytes);
    // Many pages declare UTF-8 but have another encoding.
    const bool isTold = codePage != 0 && codePage != kCodePageUtf8;
    const std::u16string text = isTold ? MultiByteToWide(codePage, bytes) : u"";
    return Utf16ToUtf8(text.empty() ? DecodePlainText(AsBytes(bytes)) : text);
}

}  // namespace

std::string getCharsetFromContentType(std::string_view value) {
    constexpr std::string_view kName = "charset";
    const size_t at = FindNoCase(value, kName);
    if (at == value.npos) return {};
    value = Trimmed(value.substr(at + kName.size()));
    if (!value.starts_with('=')) return {};
    value = Trimmed(value.substr(1));
    return Lowered(Unquoted(TakeUpTo(value, " \t\r\n;")));
}

int getCharsetFromMeta(std::string_view bytes) {
    if (FindNoCase(bytes, "charset") == bytes.npos) return 0;
    HtmlTokenizer tokenizer(bytes);
    while (const std::optional<HtmlToken> token = tokenizer.next()) {
        if (token->tag != Tag::meta) continue;
        std::string charset;
        if (EqualsNoCase(token->attributes["http-equiv"], "content-type"))
            charset = getCharsetFromContentType(token->attributes["content"]);
        if (charset.empty()) charset = token->attributes["charset"];
        if (charset.empty()) continue;
        // The tag itself was read as single bytes.
        const int codePage = CodePageOf(charset);
        return codePage == kCodePageUtf16LittleEndian || codePage == kCodePageUtf16BigEndian ? 0 : codePage;
    }
    return 0;
}

std::string decodeHtmlBytes(std::string_view bytes, std::string_view charsetOfMessage) {
    for (const auto& [mark, codePage] : kByteOrderMarks)
        if (bytes.starts_with(mark)) return WithLineFeeds(ToUtf8(codePage, bytes.substr(mark.size())));
    // Mail programs declare ASCII for any encoding.
    const int given =
        CodePageFromCharsetName(charsetOfMessage) == kCodePageAscii ? 0 : CodePageOf(charsetOfMessage);
    return WithLineFeeds(ToUtf8(given != 0 ? given : getCharsetFromMeta(bytes), bytes));
}

}  // namespace kx::html
