#include "engine/html/parse/charset.h"

#include <algorithm>
#include <cstddef>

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

// The one that a page declares; its tags were read as single bytes.
int DeclaredCodePage(std::string_view charset) {
    const int codePage = CodePageOf(charset);
    return codePage == kCodePageUtf16LittleEndian || codePage == kCodePageUtf16BigEndian ? 0 : codePage;
}

// What stands behind "charset=" or the like. Empty without it.
std::string CharsetBehind(std::string_view name, std::string_view text) {
    const size_t at = FindNoCase(text, name);
    if (at == text.npos) return {};
    text = Trimmed(text.substr(at + name.size()));
    if (!text.starts_with('=')) return {};
    text = Trimmed(text.substr(1));
    return Lowered(Unquoted(TakeUpTo(text, " \t\r\n;")));
}

int CodePageOfXmlDeclaration(std::string_view bytes) {
    bytes = Trimmed(bytes);
    if (!bytes.starts_with("<?xml")) return 0;
    return DeclaredCodePage(CharsetBehind("encoding", bytes.substr(0, bytes.find("?>"))));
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
    return Utf16ToUtf8(isTold ? MultiByteToWide(codePage, bytes) : DecodePlainText(AsBytes(bytes)));
}

// Whether the page is in UTF-8, whatever it declares: programs that save a page anew often leave its old
// declaration. Text in another encoding is valid UTF-8 by chance only if few of its letters are beyond ASCII.
bool IsSurelyUtf8(std::string_view bytes) {
    constexpr std::ptrdiff_t kEnoughLetters = 3;
    const auto beginsLetter = [](char byte) { return byte >= 0xC0; };
    return std::ranges::count_if(bytes, beginsLetter) >= kEnoughLetters && IsUtf8Text(bytes);
}

}  // namespace

std::string getCharsetFromContentType(std::string_view value) { return CharsetBehind("charset", value); }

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
        return DeclaredCodePage(charset);
    }
    return 0;
}

std::string decodeHtmlBytes(std::string_view bytes, std::string_view charsetOfMessage) {
    for (const auto& [mark, codePage] : kByteOrderMarks)
        if (bytes.starts_with(mark)) return WithLineFeeds(ToUtf8(codePage, bytes.substr(mark.size())));
    if (IsSurelyUtf8(bytes)) return WithLineFeeds(std::string(bytes));
    // Mail programs declare ASCII for any encoding.
    const int given =
        CodePageFromCharsetName(charsetOfMessage) == kCodePageAscii ? 0 : CodePageOf(charsetOfMessage);
    int codePage = given != 0 ? given : getCharsetFromMeta(bytes);
    if (codePage == 0) codePage = CodePageOfXmlDeclaration(bytes);
    return WithLineFeeds(ToUtf8(codePage, bytes));
}

}  // namespace kx::html
