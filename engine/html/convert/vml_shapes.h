// Drawings in the VML that Office puts into its web pages.
#pragma once

#include "engine/html/parse/tag_table.h"

namespace kx::html {

struct Node;

// A group too.
bool IsVmlShape(Tag tag);
void ConvertVmlShape(const Node& shape);

}  // namespace kx::html
