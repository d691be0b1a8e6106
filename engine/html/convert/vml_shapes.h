// Drawings in VML, as in the web pages written by Office.
#pragma once

#include "engine/common/geometry.h"
#include "engine/html/parse/tag_table.h"

namespace kx::html {

struct HtmlElement;
struct Node;

// Also true for a group.
bool IsVmlShape(Tag tag);
void ConvertVmlShape(const Node& shape);
// How far the drawings and boxes in the element reach beyond its left and top edge, in twips: what is drawn
// in the margins of a page does.
VxPoint ReachIntoMargins(const HtmlElement& element);

}  // namespace kx::html
