/*
 * Converts between UTF-16 and a declared code page, and reads whole text files into UTF-8. Code
 * page 0 is replaced by UTF-8 before each conversion. Only reading widens Latin-1 and ASCII to the
 * Windows code page; writing keeps to the page it is given.
 */
#include "engine/html/text/code_pages.h"

#include "engine/common/stream/file.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/code_page.h"

namespace kx {

std::string WideToMultiByteCp(int codePage, std::u16string_view text) {
    return WideToMultiByte(codePage == 0 ? kCodePageUtf8 : codePage, text);
}

std::u16string MultiByteToWideCp(int codePage, std::string_view text) {
    if (codePage == 0) codePage = kCodePageUtf8;
    // Pages declared as Latin-1 or ASCII contain the quotation marks and the euro sign of the Windows code
    // page.
    if (codePage == kCodePageLatin1 || codePage == kCodePageAscii) codePage = kCodePageWestern;
    return MultiByteToWide(codePage, text);
}

std::string WideToMultiByteWithCharRefs(int codePage, std::u16string_view text) {
    return WideToMultiByte(codePage == 0 ? kCodePageUtf8 : codePage, text, Unmapped::characterReference);
}

CAnsiString ReadTextFileDecoded(const Utf8Text& path) {
    CFile file;
    if (!file.open(path, FileMode::read)) return {};
    // The views below point into this block, so it must stay alive until the text is converted.
    HeapBlock block = file.readRest();
    std::string_view text = AsText(block.span());
    if (text.starts_with("\xFF\xFE"))
        return CAnsiString::fromWide(MultiByteToWide(kCodePageUtf16LittleEndian, text.substr(2)));
    if (text.starts_with("\xFE\xFF"))
        return CAnsiString::fromWide(MultiByteToWide(kCodePageUtf16BigEndian, text.substr(2)));
    // Only the mark is dropped. The rest is still tested, so invalid UTF-8 behind a mark is read
    // with the locale's code page.
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    return CAnsiString::fromWide(DecodeUtf8OrCodePage(text));
}

}  // namespace kx
