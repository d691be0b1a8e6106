// The controls of a form. Each becomes a small object in the text that shows its state.
#pragma once

namespace kx::html {

struct Node;

void ConvertInput(const Node& input);
void ConvertSelect(const Node& select);
void ConvertTextArea(const Node& area);

}  // namespace kx::html
