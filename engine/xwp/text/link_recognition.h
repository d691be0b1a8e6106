// Whether a word that the user typed is a web address, a mail address or a telephone number, so that it
// becomes a link.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace kx {

constexpr size_t kMaxLinkLength = 256;

// The word without what ends the sentence, or the remark, that it stands in.
std::u16string_view WithoutPunctuation(std::u16string_view word);

// "http://", "https://" or "rtsp://", or "www.", with 10 to 256 units and no "@" behind.
bool IsUrlText(std::u16string_view word);
bool IsEmailText(std::u16string_view word);
// Dates such as 2012-10-31 are none.
bool IsPhoneNumberText(std::u16string_view word);

// Where such a word leads: with a scheme in front, without which programs look for a file of this name. Empty
// for any other text.
std::u16string AddressOfWord(std::u16string_view word);

}  // namespace kx
