// Returns bitmaps of the view to the app, for all kinds of documents. The pixels are valid until the next
// call.
#pragma once

namespace kx {

struct PictureResult;
class EngineBitmap;

// The current view, redrawn if necessary. The pixels are null if there is nothing to show.
PictureResult GetCurrentViewBits();
// A preview during a pinch, scaled from the existing pixels.
PictureResult GetZoomPreviewBits();

// Converts a bitmap to a result for the app.
PictureResult ShowBitmap(const EngineBitmap* bitmap);

}  // namespace kx
