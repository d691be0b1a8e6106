// Sets up the pages of a section: their margins and columns, and the master page with their borders and
// background. Lengths are twips.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/office/word/borders.h"
#include "engine/xwp/model/section_break.h"

namespace kx {
class CWpDocument;
}

namespace kx::word {

struct Column {
    int32_t width = 0;
    int32_t space = 0;  // after it
};

// `printerCode` is the paper code for printers.
CPageSize PageSizeOf(int32_t width, int32_t height, int32_t printerCode);
enum class Orientation : uint8_t { portrait, landscape };
// The page must have its size, and the distances of the file. Removes their signs, adds the gutter to a
// margin, and reduces margins that leave no room for text. The gutter's side follows from the orientation
// that the file names, whatever the size of the page.
void SettleMargins(CSectionBreak& page, Orientation orientation, bool gutterAtTop);
// The columns are equal unless `own` has one for each.
void SetColumns(CSectionBreak& page, int32_t count, int32_t gap, std::span<const Column> own);

VxRect TextAreaOf(const CSectionBreak& page);
// The height of the text that a step of reading must add for the document to reach this page.
int64_t HeightOfPagesUpTo(const CWpDocument& document, const CSectionBreak& page, int32_t pageLimit);

void CreateFirstPage(CWpDocument& document, const CSectionBreak& format);
enum class BorderedPages : uint8_t { all, first, allButFirst };  // of a section
// The borders of a page. Their spaces are measured from the text or from the edges of the page.
struct PageBorders : Borders {
    BorderedPages pages = BorderedPages::all;
    bool areAroundText = false;
    bool surroundHeader = false;  // with the text, where the section has one
    bool surroundFooter = false;
};
// Adds a line frame for each visible side of this box to `frames`. They are not on a page yet.
void AddPageBorders(CWpDocument& document, const VxRect& box, const Borders& borders,
                    std::vector<std::unique_ptr<CFrame>>& frames);
// The section must have its headers and footers. The background may be null.
void CreateMasterPages(CWpDocument& document, CSectionBreak& section, std::unique_ptr<CFrame> background,
                       const PageBorders& borders);
// For writers: the page borders of a section, with spaces that files can have.
PageBorders FindPageBorders(CWpDocument& document, const CSectionBreak& section);

}  // namespace kx::word
