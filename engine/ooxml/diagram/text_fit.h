// The text of a diagram's shapes: whose it is, and how large it can be.
#pragma once

#include <algorithm>

#include "engine/ooxml/diagram/node.h"

namespace kx::dml {

class DmlTheme;

// Points.
constexpr int kSmallestDiagramFont = 5;
constexpr int kLargestDiagramFont = 65;

// The paragraphs of the points that the node presents, at the node's font size, with margins, alignment and
// bullets. Nothing for a node that shows no text.
std::optional<TextBodyHandler> TextOfNode(const DiagramNode& node);

// In millimetres, with its margins, at the font size that its constraints give.
double NeededTextHeight(const DiagramNode& node, double width, const DmlTheme& theme);

// Gives each text the largest font size that fits its shape and those of its peers. False when that is too
// small for a shape whose own size follows from it.
bool FitTexts(DiagramNode& root, const DmlTheme& theme, WorkBudget& budget);

// The smallest when none fits.
template <typename Fits>
int LargestFittingSize(int largest, const Fits& fits) {
    if (fits(largest)) return largest;
    int low = std::min(kSmallestDiagramFont, largest), high = largest - 1;
    while (low < high) {
        const int middle = (low + high + 1) / 2;
        fits(middle) ? low = middle : high = middle - 1;
    }
    return low;
}

}  // namespace kx::dml
