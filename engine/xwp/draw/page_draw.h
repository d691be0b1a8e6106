// Painting a page, layer by layer: its background, its master, the frames behind the text, the text, and the
// frames in front of it.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CPage;
class CWpDocument;
class EngineBitmap;
struct CDrawParams;
struct FrameDrawing;

// Lays out the text boxes, tables, headers and footers of a page that still need it. Painting itself changes
// nothing in the document.
void composeBeforePaint(CWpDocument& document, CPage& page);

// Its first frame, else that of its layout or master. Null for none.
CFrame* findSlideBackground(const CWpDocument& document, CPage& slide);
// The document's colour or tiled picture, over a rectangle of pixels.
void drawPageBackground(const CWpDocument& document, const FrameDrawing& drawing, const VxRect& pixels);
// Everything on it, cut off at its edges; the long page of the continuous view has none.
void drawPage(CPage& page, const FrameDrawing& drawing);

// Draws the background and the page, without editing aids, into an existing bitmap. `view` defines the
// position of the page.
void renderForView(CPage& page, const CDrawParams& view, EngineBitmap& bitmap);
// Draws the whole page into a new bitmap of its size; of the endless page only one sheet of paper. False when
// memory is short.
bool renderToBitmap(CPage& page, int32_t dpi, int32_t zoom, EngineBitmap& bitmap);

// As large as fits the box, in the page's proportions. Null when memory is short.
std::unique_ptr<EngineBitmap> renderPageThumbnail(CPage& page, VxPoint box);
// The size of the page in these images, in twips.
VxPoint getPageImageSize(const CPage& page);

}  // namespace kx
