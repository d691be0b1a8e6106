// Converts a paragraph's line spacing from office files to the model. Files measure it in lines of the font or
// of the section's grid, the model in percent of the font size.
#pragma once

#include <cstdint>

namespace kx {

class CWpDocument;
struct CCharAttr;
struct CParaAttr;

// Proportional spacing in files is in 240ths of a line.
constexpr int32_t kSingleLineSpacing = 240;

struct FileLineSpacing {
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

    friend bool operator==(const LineMeasure&, const LineMeasure&) = default;
};

void convertLineSpacing(const FileLineSpacing& spacing, const LineMeasure& measure, CParaAttr& attr);

// Which of a character attribute's two fonts is meant.
enum class FontScript : uint8_t { latin, eastAsian };

// The height of a single line in the font of a character attribute, in percent of its size. It comes from a
// table of typefaces, since the device may not have the font.
double NaturalLineHeightPercent(const CWpDocument& document, const CCharAttr& attr, FontScript script);

}  // namespace kx
