// Determines the text of a diagram's shapes and its font size.
#pragma once

#include <algorithm>

#include "engine/ooxml/diagram/node.h"

namespace kx::dml {

class DmlTheme;

// Points.
constexpr int kSmallestDiagramFont = 5;
constexpr int kLargestDiagramFont = 65;

// The text of the points that the node represents, at the node's font size, with margins, alignment and
// bullets. Nothing for a node without text.
std::optional<TextBodyHandler> TextOfNode(const DiagramNode& node);

// In millimetres, including the margins, at the font size from its constraints.
double NeededTextHeight(const DiagramNode& node, double width, const DmlTheme& theme);

// Sets the largest font size that fits for each shape and its peers. Returns false when that is too small for
// a shape whose size depends on it.
bool FitTexts(DiagramNode& root, const DmlTheme& theme, WorkBudget& budget);

// Returns the smallest size when none fits.
template <typename Fits>
int LargestFittingSize(int largest, const Fits& fits) {
    if (fits(largest)) return largest;
    int low = std::min(kSmallestDiagramFont, largest), high = largest - 1;
    while (low < high) {
        const int middle = (low + high + 1) / 2;
        if (fits(middle))
            low = middle;
        else
            high = middle - 1;
    }
    return low;
}

}  // namespace kx::dml
