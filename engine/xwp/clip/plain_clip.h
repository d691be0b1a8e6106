// Copied text for other apps: paragraphs end with CR LF, but those in the cell of a table are divided by
// blanks, and the cells by tabs. Any other object is a blank.
#pragma once

#include <cstdint>
#include <string>

namespace kx {

class CFrame;
class CTextCharArray;
class CWpDocument;

// Between two cells one tab, or for a sheet one for each column up to the next cell: places that a merged
// cell covers are empty then, and each cell is a field (common/text/tabbed_text.h) with its own lines.
enum class ClipTabs : uint8_t { ofCells, ofColumns };

std::u16string toPlainClip(const CWpDocument& document, const CTextCharArray& cells,
                           ClipTabs tabs = ClipTabs::ofCells);
// The text in a frame, or of the table that it holds.
std::u16string toPlainClip(const CWpDocument& document, const CFrame& frame,
                           ClipTabs tabs = ClipTabs::ofCells);

}  // namespace kx
