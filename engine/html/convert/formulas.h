// MathML: a formula becomes text in one line, as in office documents (ooxml/math/math_line.h).
#pragma once

namespace kx::html {

struct Node;

void ConvertFormula(const Node& math);

}  // namespace kx::html
