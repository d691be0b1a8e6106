// Renders whole pages: for thumbnails, printing and the app. The pictures have no editing aids, and the view
// is not affected.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CWpDocument;
class EngineBitmap;

// The picture has the largest size that fits the box and keeps the aspect ratio. Returns null if there is no
// such page, or no memory.
std::unique_ptr<EngineBitmap> XwpRenderPageImage(CWpDocument& document, int32_t page, VxPoint box);
// Paints a page like on a screen of the bitmap's size: the whole page in portrait format, else its top at
// full width. Returns false if there is no such page.
bool PaintPageAsScreen(CWpDocument& document, int32_t page, int32_t dpi, EngineBitmap& bitmap);
// Writes a thumbnail as a JPEG file in the temporary folder. Returns its path, or an empty string on failure.
std::string writePageThumbnail(CWpDocument& document, int32_t page, VxPoint box);

// For printing the single page of the web layout on sheets of paper: where each begins, between two lines.
// Just 0 for other layouts. All in twips.
std::vector<int32_t> CutLongPageIntoSheets(CWpDocument& document, int32_t paperHeight);

}  // namespace kx
