/*
 * Writes a link within a show as a prefix with the name of a jump or a slide number, and reads it
 * back.
 */
#include "engine/ppt/model/show_link.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"

namespace kx::ppt {

namespace {

constexpr std::string_view kPrefix = "#show=";

}  // namespace

std::optional<ShowLink> ShowLink::parse(std::u16string_view address) {
    const std::string text = Utf16ToUtf8(address);
    if (!text.starts_with(kPrefix)) return {};
    const std::string_view target = std::string_view(text).substr(kPrefix.size());
    // The index of a name is its Jump value, so kNames and the enum must keep the same order:
    // "#show=nextslide" is found at 1, Jump::next.
    const auto name = std::ranges::find(kNames, target);
    if (name != std::end(kNames)) return ShowLink{static_cast<Jump>(name - kNames)};
    const std::optional<int32_t> slide = ParseBounded(target);
    return slide && *slide > 0 ? std::optional(ShowLink{Jump::slide, *slide}) : std::nullopt;
}

std::u16string ShowLink::address() const {
    return Utf8ToUtf16(std::string(kPrefix) + (jump == Jump::slide
                                                   ? std::to_string(slide)
                                                   : std::string(kNames[static_cast<size_t>(jump)])));
}

}  // namespace kx::ppt
