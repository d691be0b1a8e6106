#include "engine/xwp/host/text_encoding.h"

#include <algorithm>

#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/guess_code_page.h"

namespace kx {

using namespace std::string_view_literals;

namespace {

struct ByteOrderMark {
    std::string_view bytes;
    int codePage;
};
// The mark of UTF-32 begins with that of UTF-16.
constexpr ByteOrderMark kMarks[] = {{"\xFF\xFE\0\0"sv, kCodePageUtf32LittleEndian},
                                    {"\0\0\xFE\xFF"sv, kCodePageUtf32BigEndian},
                                    {"\xFF\xFE", kCodePageUtf16LittleEndian},
                                    {"\xFE\xFF", kCodePageUtf16BigEndian},
                                    {"\xEF\xBB\xBF", kCodePageUtf8}};

// UTF-16 without a mark is recognised by the zero bytes of spaces, line ends and Latin letters, which are
// nearly all in the same half of the units. So are the bytes that kana begin with, which are more than half
// of most Japanese texts. 0 for other text, which may have a damaged byte.
int GuessUtf16(std::span<const uint8_t> bytes) {
    if (bytes.size() % 2 != 0) return 0;
    constexpr uint8_t kKana = 0x30;
    const auto isAscii = [](uint8_t byte) { return byte >= ' ' && byte < 0x7F; };
    size_t zeros[2] = {}, kana[2] = {}, asciiPairs = 0;
    for (size_t i = 0; i < bytes.size(); ++i) {
        zeros[i % 2] += bytes[i] == 0;
        kana[i % 2] += bytes[i] == kKana;
        asciiPairs += i % 2 != 0 && isAscii(bytes[i - 1]) && isAscii(bytes[i]);
    }
    // It is the digit 0 as well.
    if (const auto [rare, usual] = std::minmax(kana[0], kana[1]);
        usual * 4 > bytes.size() && rare * 8 <= usual && asciiPairs * 20 < bytes.size() * 9)
        return kana[0] > kana[1] ? kCodePageUtf16BigEndian : kCodePageUtf16LittleEndian;
    const auto [fewer, more] = std::minmax(zeros[0], zeros[1]);
    if (more * 40 <= bytes.size() || fewer * 4 > more || asciiPairs * 4 > bytes.size()) return 0;
    return zeros[0] > zeros[1] ? kCodePageUtf16BigEndian : kCodePageUtf16LittleEndian;
}

std::u16string_view FirstLineEnd(std::u16string_view text) {
    const size_t at = text.find_first_of(u"\r\n");
    if (at == text.npos) return TextEncoding().lineEnd;
    return text[at] == u'\n' ? u"\n" : text.substr(at).starts_with(u"\r\n") ? u"\r\n" : u"\r";
}

DecodedText Decode(int codePage, bool hasMark, std::string_view bytes) {
    std::u16string text = MultiByteToWide(codePage, bytes);
    const std::u16string_view lineEnd = FirstLineEnd(text);
    return {std::move(text), {codePage, hasMark, lineEnd}};
}

}  // namespace

std::string_view TextEncoding::mark() const {
    const auto* found = std::ranges::find(kMarks, codePage, &ByteOrderMark::codePage);
    return hasByteOrderMark && found != std::end(kMarks) ? found->bytes : "";
}

std::optional<std::string> TextEncoding::encode(std::u16string_view text) const {
    std::string bytes = WideToMultiByte(codePage, text);
    const std::u16string written = MultiByteToWide(codePage, bytes);
    const bool isWhole = std::ranges::equal(written, text, [](char16_t after, char16_t before) {
        return after == before || before == u'\uFFFD';
    });
    return isWhole ? std::optional(std::move(bytes)) : std::nullopt;
}

bool TextEncoding::isRecognizedIn(CStream& file) const {
    if (hasByteOrderMark || codePage == kCodePageUtf8) return true;
    const HeapBlock bytes = file.readRest();
    return DecodeTextFile(bytes.span()).text == MultiByteToWide(codePage, AsText(bytes.span()));
}

DecodedText DecodeTextFile(std::span<const uint8_t> bytes) {
    const std::string_view text = AsText(bytes);
    if (text.empty()) return {};
    for (const auto& [mark, codePage] : kMarks)
        if (text.starts_with(mark)) return Decode(codePage, true, text.substr(mark.size()));
    const int utf16 = GuessUtf16(bytes);
    return Decode(utf16 != 0 ? utf16 : FindCodePage(text), false, text);
}

}  // namespace kx
