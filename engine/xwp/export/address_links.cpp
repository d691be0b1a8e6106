/*
 * Cuts the text at blanks, control codes and semicolons, and turns those words of plain text
 * characters into links that read as a mail or web address once their punctuation is trimmed.
 */
#include "engine/xwp/export/address_links.h"

#include <algorithm>

#include "engine/xwp/text/link_recognition.h"

namespace kx {

std::vector<AddressLink> FindAddressLinks(std::span<const CTextChar> text) {
    const auto isSeparator = [](const CTextChar& cell) { return cell.code <= ' ' || cell.code == ';'; };
    std::vector<AddressLink> links;
    for (auto word = text.begin(); (word = std::find_if_not(word, text.end(), isSeparator)) != text.end();) {
        const auto end = std::find_if(word, text.end(), isSeparator);
        // One other cell, such as a mark, rules out the whole word; it isn't split there.
        if (std::all_of(word, end, IsPlainTextCharacter)) {
            std::u16string letters;
            // One unit per cell, so the length of the trimmed address also counts the cells that
            // the link covers.
            for (const CTextChar& cell : std::span(word, end)) letters += static_cast<char16_t>(cell.code);
            const std::u16string address(WithoutPunctuation(letters));
            const bool isMail = IsEmailText(address);
            if (isMail || IsUrlText(address))
                links.push_back({{word, word + static_cast<ptrdiff_t>(address.size())},
                                 {isMail ? LinkType::mail : LinkType::web, RefString(address),
                                  RefString(AddressOfWord(address))}});
        }
        word = end;
    }
    return links;
}

}  // namespace kx
