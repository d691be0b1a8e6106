// UL, OL and DL, and their items.
#pragma once

namespace kx::html {

struct Node;

void ConvertList(const Node& list);
// An LI outside of a list has a bullet.
void ConvertListItem(const Node& item);

}  // namespace kx::html
