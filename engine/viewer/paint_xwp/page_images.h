// Pictures of whole pages: for thumbnails, for paper, and for the app's own use. They show none of the aids
// of editing, and leave the view as it is.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CWpDocument;
class EngineBitmap;

// As large as fits the box, in the page's proportions. Null when there is no such page, or no memory.
std::unique_ptr<EngineBitmap> XwpRenderPageImage(CWpDocument& document, int32_t page, VxPoint box);
// As a screen of the bitmap's size would show it: whole on an upright one, else its top at full width. False
// when there is no such page.
bool PaintPageAsScreen(CWpDocument& document, int32_t page, int32_t dpi, EngineBitmap& bitmap);
// A thumbnail as a JPEG file in the temporary folder. Its path; empty when it could not be made.
std::string writePageThumbnail(CWpDocument& document, int32_t page, VxPoint box);

// Where the sheets of paper begin on which the long page is printed, in twips: each between two lines. Just 0
// for a page of any other layout.
std::vector<int32_t> CutLongPageIntoSheets(CWpDocument& document);

}  // namespace kx
