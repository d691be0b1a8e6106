// The media for which a style sheet is, or a part of one (Media Queries 4).
#pragma once

#include <cstdint>
#include <string_view>

namespace kx::html {

// Whether one of "print, screen and (min-width: 40em)" counts for a coloured screen that shows a page of this
// width, in twips. Conditions of other kinds than its width are not met.
bool MatchesScreen(std::string_view media, int32_t pageWidth);

}  // namespace kx::html
