// The table styles that a presentation may refer to without defining them.
#pragma once

#include <string>
#include <string_view>

namespace kx::dml {

// The definition of a style, as in a part of table styles. Empty for an id that is not known.
std::string PredefinedTableStyle(std::string_view styleId);

}  // namespace kx::dml
