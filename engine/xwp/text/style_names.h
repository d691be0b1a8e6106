// The names by which other programs know the app's headings: they fill tables of contents and the navigation
// with these.
#pragma once

#include <string_view>

namespace kx {

// Any other name as it is.
std::u16string_view UsualStyleName(std::u16string_view name);

}  // namespace kx
