// UL, OL and DL, and their items.
#pragma once

#include <string_view>

#include "engine/xwp/text/number_format.h"

namespace kx::html {

struct Node;

void ConvertList(const Node& list);
// An LI outside of a list has a bullet.
void ConvertListItem(const Node& item);
// "upper-roman"; others are decimal.
NumberFormat NumberFormatOf(std::string_view style);

}  // namespace kx::html
