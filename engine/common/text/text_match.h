// Matches an edited text with the original one, so that a writer can preserve the original properties of
// unchanged characters, and use those of adjacent ones for new characters.
#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kx {

struct MatchedItem {
    size_t index = 0;     // in the original sequence
    bool isKept = false;  // if false, the item is new, and its properties are copied from `index`
};

// Returns one for each character of `after`. Each paragraph, including the last one, must end with a line
// feed.
std::vector<MatchedItem> MatchText(std::u32string_view before, std::u32string_view after);
// The same for items that are compared as a whole. `before` must not be empty.
std::vector<MatchedItem> MatchItems(std::span<const std::u32string> before,
                                    std::span<const std::u32string> after);

// A character of the original paragraph: the first unchanged one, or else the first that was used as a model.
size_t ParagraphOrigin(std::span<const MatchedItem> origins);

}  // namespace kx
