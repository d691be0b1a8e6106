// Drawings in VML, as in the web pages written by Office.
#pragma once

#include "engine/html/parse/tag_table.h"

namespace kx::html {

struct Node;

// Also true for a group.
bool IsVmlShape(Tag tag);
void ConvertVmlShape(const Node& shape);

}  // namespace kx::html
