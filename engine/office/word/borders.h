// The borders of paragraphs, pages, tables and cells, in the form common to DOC and DOCX files.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/xwp/table/borders.h"

namespace kx {
struct ParaBorder;
}

namespace kx::word {

struct Border {
    bool isVisible = false;  // if false, it only removes an inherited border
    uint8_t dashStyle = 1;
    uint8_t compoundKind = 1;
    uint32_t color = 0;
    int32_t width = 0;       // twips
    int32_t space = 0;       // twips, to the text
    bool hasShadow = false;  // seen only behind a whole box
};

struct Borders {
    std::optional<Border> top;
    std::optional<Border> left;
    std::optional<Border> bottom;
    std::optional<Border> right;
    std::optional<Border> insideH;  // also between paragraphs
    std::optional<Border> insideV;
    std::optional<Border> tl2br;
    std::optional<Border> tr2bl;

    // Overrides these borders with those that `source` has.
    void applyOver(const Borders& source);
};

// Files have the width of one stroke (the thickest one) in eighths of a point. The model has the total width
// of the line in twips, including the gaps between its strokes.
int32_t BorderWidthOf(int32_t strokeWidth, int32_t compoundKind);
int32_t StrokeWidthOf(const CBorderLine& line);

CBorderLine ConvertBorder(const Border& border);
// The model has one kind of line for all sides of a paragraph, that of the last visible one, and another for
// what is between paragraphs.
void ConvertParaBorders(const Borders& borders, ParaBorder& attr);

}  // namespace kx::word
