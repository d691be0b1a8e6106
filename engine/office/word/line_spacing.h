// Converts a paragraph's line spacing to the model. Files measure it in lines of the font
// (office/common/line_heights.h) or of the section's grid, the model in percent of the font size.
#pragma once

#include <cstdint>

namespace kx {
struct CParaAttr;
}

namespace kx::word {

struct LineSpacing {
    // In the order of ImportedSpacing::rule.
    enum class Rule : uint8_t { automatic, atLeast, exact };

    Rule rule;
    int32_t line;       // twips; for the automatic rule, 240ths of a line
    int32_t gridPitch;  // twips; 0 if the paragraph does not snap to a grid
};

// The measures of the paragraph's largest text.
struct LineMeasure {
    int32_t fontSize;       // twips
    double naturalPercent;  // the height of a single line
};

void convertLineSpacing(const LineSpacing& spacing, const LineMeasure& measure, CParaAttr& attr);

}  // namespace kx::word
