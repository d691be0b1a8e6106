/*
 * Builds a conversion table for a code page out of two questions to the app, and converts texts
 * with it. The first question sends the single bytes from 0x80 up, and for some code pages also
 * pairs, to learn what they mean; the second sends those characters back to learn which code the
 * app writes for each. FindTable keeps the answers for the life of the process, so that later
 * texts need no question. The code pages in kWithoutTable go to the app with each text instead.
 */
#include "engine/common/text/app_code_pages.h"

#include <algorithm>
#include <map>
#include <memory>

#include "engine/common/platform_java.h"
#include "engine/common/text/code_table.h"

namespace kx {

namespace {

constexpr int kWithPairs[] = {932, 936, 949, 950, 51936};
// EBCDIC, ISO 2022, EUC-JP, HZ and GB18030.
constexpr int kWithoutTable[] = {20420, 20424, 50220, 50221, 50222, 50225, 50229, 51932, 52936, 54936};

// Calls `use` for each line. Returns how many there are.
template <typename Character, typename Use>
size_t ForEachLine(std::basic_string_view<Character> text, Use use) {
    size_t lines = 0;
    // Only what ends with a line feed counts: "a\n\nb" gives the two lines "a" and "", and the "b"
    // is left out.
    for (size_t end; (end = text.find('\n')) != text.npos; text.remove_prefix(end + 1))
        use(lines++, text.substr(0, end));
    return lines;
}

// Each code is a line of its own, so that one without a character does not disturb the next.
std::unique_ptr<const CodeTable> AskForTable(int codePage) {
    const size_t pairCount = std::ranges::count(kWithPairs, codePage) > 0 ? CodeTable::kPairs : 0;
    CodeTable::UpperHalf bytes{};
    std::u16string pairs(pairCount, CodeTable::kNothing);
    std::string codes;
    for (size_t i = 0; i < bytes.size(); ++i) codes.append(1, static_cast<char>(0x80 + i)) += '\n';
    for (size_t i = 0; i < pairCount; ++i) codes.append(CodeTable::pairAt(i)) += '\n';

    const std::u16string meanings = DecodeToUnicode(codePage, codes);
    const size_t lines = ForEachLine<char16_t>(meanings, [&](size_t i, std::u16string_view meaning) {
        const char16_t character = meaning.size() == 1 ? meaning[0] : CodeTable::kNothing;
        if (i < bytes.size())
            bytes[i] = character;
        else if (i - bytes.size() < pairCount)
            pairs[i - bytes.size()] = character;
    });
    // A line too many or too few would shift the codes after it, so the table is given up.
    if (lines != bytes.size() + pairCount) return nullptr;

    auto table = std::make_unique<CodeTable>(bytes, std::move(pairs));
    const std::u16string characters = table->characters();
    std::u16string text;
    for (const char16_t character : characters) (text += character) += u'\n';
    ForEachLine<char>(EncodeToAscii(codePage, text), [&](size_t i, std::string_view code) {
        if (i < characters.size()) table->prefer(characters[i], code);
    });
    return table;
}

// Null for a code page that has none, or that the app does not know.
const CodeTable* FindTable(int codePage) {
    static auto& tables = *new std::map<int, std::unique_ptr<const CodeTable>>;
    if (std::ranges::count(kWithoutTable, codePage) > 0) return nullptr;
    const auto found = tables.find(codePage);
    // A null is kept too, so that later texts do not repeat a failed question. AskForTable runs
    // before emplace: if another task has stored the same code page meanwhile, its table stays and
    // is returned, and pointers to it remain valid.
    return (found != tables.end() ? found : tables.emplace(codePage, AskForTable(codePage)).first)
        ->second.get();
}

}  // namespace

std::u16string DecodeWithApp(int codePage, std::string_view text) {
    if (const CodeTable* table = FindTable(codePage)) return table->decode(text);
    return std::ranges::count(kWithoutTable, codePage) > 0 ? DecodeToUnicode(codePage, text) : u"";
}

std::string EncodeWithApp(int codePage, std::u16string_view text, Unmapped unmapped) {
    if (const CodeTable* table = FindTable(codePage)) return table->encode(text, unmapped);
    return std::ranges::count(kWithoutTable, codePage) > 0 ? EncodeToAscii(codePage, text) : "";
}

}  // namespace kx
