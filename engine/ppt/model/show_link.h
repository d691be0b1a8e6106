// Links within a show. In the model they are addresses that no web address looks like, so that they stay with
// their text and shapes whatever the format of the file is.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace kx::ppt {

struct ShowLink {
    // From `next` on in the order of [MS-PPT] 2.8.27.
    enum class Jump : uint8_t { slide, next, previous, first, last, lastViewed, end };

    Jump jump = Jump::slide;
    int32_t slide = 0;  // its number in the file, from 1

    // Nothing for any other address.
    static std::optional<ShowLink> parse(std::u16string_view address);
    std::u16string address() const;

    // The names of the jumps in PPTX files (ECMA-376 21.1.2.3.5); the first is empty.
    static constexpr std::string_view kNames[] = {
        "", "nextslide", "previousslide", "firstslide", "lastslide", "lastslideviewed", "endshow"};
};

}  // namespace kx::ppt
