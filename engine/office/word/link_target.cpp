/*
 * Turns field instructions or separate addresses and places into link targets. The parser cuts
 * words off the front of its view until none is left, sorts them by switch, and lets
 * MakeLinkTarget choose the link type; tip and frame are added afterwards.
 */
#include "engine/office/word/link_target.h"

#include <algorithm>
#include <utility>

namespace kx::word {

// Removes and returns the next word, or text in quotation marks, in which a backslash escapes the next
// character.
static std::optional<std::u16string> TakeArgument(std::u16string_view& text) {
    while (!text.empty() && text.front() <= u' ') text.remove_prefix(1);
    if (text.empty()) return {};
    const bool isQuoted = text.front() == u'"';
    std::u16string argument;
    // Begins at 1 behind an opening quotation mark, else at 0.
    size_t at = isQuoted;
    for (; at < text.size() && (isQuoted ? text[at] != u'"' : text[at] > u' '); ++at) {
        if (isQuoted && text[at] == u'\\' && text.substr(at + 1).find_first_of(u"\\\"") == 0) ++at;
        if (text[at] >= u' ') argument += text[at];
    }
    // Drops the closing mark or space as well; the minimum covers text that ends without one.
    text.remove_prefix(std::min(at + 1, text.size()));
    return argument;
}

std::optional<LinkTarget> MakeLinkTarget(std::u16string address, std::u16string place) {
    // "#Intro" becomes the place "Intro" without an address, while a lone "#" stays an address.
    if (place.empty() && address.size() > 1 && address.front() == u'#')
        place = std::exchange(address, {}).substr(1);
    if (address.empty() && place.empty()) return {};
    if (address.empty())
        return LinkTarget{place == u"_top" ? LinkType::documentTop : LinkType::bookmark, std::move(place)};
    // "a.doc" with the place "x" becomes "a.doc#x", of type bookmark since it has neither a web
    // nor a mail prefix.
    if (!place.empty()) address += u'#' + place;
    const bool isWeb = address.starts_with(u"http://") || address.starts_with(u"https://");
    return LinkTarget{isWeb                             ? LinkType::web
                      : address.starts_with(u"mailto:") ? LinkType::mail
                                                        : LinkType::bookmark,
                      std::move(address)};
}

std::optional<LinkTarget> ParseLinkTarget(std::u16string_view instruction) {
    std::u16string address, place, tip, frame;
    TakeArgument(instruction);  // the name of the field
    while (const std::optional<std::u16string> argument = TakeArgument(instruction)) {
        if (argument == u"\\l")
            place = TakeArgument(instruction).value_or(u"");
        else if (argument == u"\\o")
            tip = TakeArgument(instruction).value_or(u"");
        else if (argument == u"\\t")
            frame = TakeArgument(instruction).value_or(u"");
        else if (argument == u"\\*")
            TakeArgument(instruction);
        else if (address.empty() && !(argument->size() == 2 && argument->starts_with(u'\\')))
            address = *argument;
    }
    std::optional<LinkTarget> target = MakeLinkTarget(std::move(address), std::move(place));
    if (target) {
        target->tip = std::move(tip);
        target->frame = std::move(frame);
    }
    return target;
}

}  // namespace kx::word
