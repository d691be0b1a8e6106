// Finds what an edited text has kept of the one that it was, so that a writer can keep all that the file says
// of those characters, and give new ones what it says of their neighbours.
#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kx::ppt {

struct Origin {
    size_t index = 0;     // in the old sequence
    bool isKept = false;  // else the item is new, and that one is its model
};

// One for each of `after`. Both texts end with a line feed, as each of their paragraphs does.
std::vector<Origin> MatchText(std::u32string_view before, std::u32string_view after);
// The same for items that are compared as wholes. `before` is not empty.
std::vector<Origin> MatchItems(std::span<const std::u32string> before, std::span<const std::u32string> after);

// The character whose paragraph has become that of `origins`: the first that is kept, else the first model.
size_t ParagraphOrigin(std::span<const Origin> origins);

}  // namespace kx::ppt
