// A paragraph's line spacing in the terms of the model, which counts in percent of the font's size where the
// file counts in lines of the font (office/common/line_heights.h) or of the section's grid.
#pragma once

#include <cstdint>

namespace kx {
struct CParaAttr;
}

namespace kx::docx {

class DocxParaProps;

// Of the paragraph's largest text.
struct LineMeasure {
    int32_t fontSize;       // twips
    double naturalPercent;  // the height of a single line
    int32_t gridPitch;      // twips; 0 where no grid applies
};

void convertLineSpacing(const DocxParaProps& props, const LineMeasure& measure, CParaAttr& attr);

}  // namespace kx::docx
