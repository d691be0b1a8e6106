// The positions of characters on the page, for the caret, the selection and hit tests. Lengths are twips.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CLine;
class CWpDocument;

// From the frame's left edge, or its top in vertical text; beyond the last character, the line's end. For a
// dirty line the widths are summed up, and an unplaced one gives 0.
int32_t getCharX(const CWpDocument& document, const CLine& line, int32_t index);

// The band of a line with its spacing, from one index to another; -1 stands for either end. From a zoom of 70
// percent on, the end of a paragraph has a width. Nothing for an unplaced line or an index beyond it.
std::optional<VxRect> getCharRangeRect(const CWpDocument& document, const CLine& line, int32_t first,
                                       int32_t last, int32_t zoom = 0);
// The same with several rectangles if the range is not contiguous on the screen, because of mixed directions.
void addSelectionRects(const CWpDocument& document, const CLine& line, int32_t first, int32_t last,
                       std::vector<VxRect>& rects);
// Adds the parts of such a rectangle that are seen: those beside the frames that divide the line.
void storeHighlightPieces(const CWpDocument& document, const CLine& line, const VxRect& rect,
                          std::vector<VxRect>& pieces);

// The area that must be repainted for a line, with some margin. Nothing for an unplaced line.
std::optional<VxRect> getLineRect(const CWpDocument& document, const CLine& line);

}  // namespace kx
