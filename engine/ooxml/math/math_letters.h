// Formulas have their letters and digits from a block of its own, with one character for each style of a
// letter. Few fonts have these, and nobody types them.
#pragma once

#include <string>
#include <string_view>

namespace kx {

// With the usual characters in their place.
std::u16string WithUsualLetters(std::u16string_view text);

}  // namespace kx
