/*
 * Finds the scheme of a link and decides by it whether the link leads outside. Both functions work
 * on the address as AsOpened leaves it, so a scheme with escapes or blanks in it is recognized
 * too. An address without a scheme counts as leading outside, one with an unlisted scheme does
 * not.
 */
#include "engine/common/text/link_address.h"

#include <algorithm>
#include <iterator>

#include "engine/common/stream/local_path.h"
#include "engine/common/text/characters.h"

namespace kx {

namespace {

bool IsOutside(std::string_view scheme) {
    constexpr std::string_view kOutside[] = {"http",  "https", "mailto", "tel", "sms",
                                             "smsto", "ftp",   "rtsp",   "geo"};
    return std::ranges::find(kOutside, scheme) != std::end(kOutside);
}

// Those who open it pass over blanks and control characters, and decode what is escaped.
std::string AsOpened(std::string_view address) {
    std::string plain = DecodePercents(address);
    std::erase_if(plain, [](char c) { return c <= ' '; });
    return plain;
}

bool IsPort(std::string_view text) {
    const std::string_view digits = text.substr(0, text.find_first_of("/?#"));
    return !digits.empty() && std::ranges::all_of(digits, IsAsciiDigit);
}

}  // namespace

std::string SchemeOf(std::string_view address) {
    std::string text = AsOpened(address);
    const size_t end = text.find_first_of(":/?#@");
    if (end == text.npos || text[end] != ':') return {};
    std::string scheme = text.substr(0, end);
    StrToLowerInPlace(scheme);
    // "localhost:8080/a" is a host with a port and gives no scheme, while "tel:123" keeps its own,
    // since listed schemes are not tested for a port.
    return IsOutside(scheme) || !IsPort(std::string_view(text).substr(end + 1)) ? scheme : std::string();
}

bool LeadsOutside(std::string_view address) {
    const std::string scheme = SchemeOf(address);
    // Searched after decoding, so that "%23" counts as "#".
    if (scheme == "tel") return AsOpened(address).find_first_of("*#") == std::string::npos;
    return scheme.empty() || IsOutside(scheme);
}

}  // namespace kx
