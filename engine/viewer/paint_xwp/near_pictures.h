// Decodes the pictures that scrolling will bring into view while the engine is idle, since a photo takes
// longer than a frame of a fling may.
#pragma once

#include "engine/viewer/open/background_load.h"

namespace kx {

class CPage;
class CWpDocument;
struct CDrawParams;

// Does this for one picture of a text document. It is for tasks, and yields while it decodes.
BackgroundStep PrepareNextPicture(EngineContext& context);
// Does it for all that the view shows, before it is painted: painting cannot pause.
void PrepareVisiblePictures(EngineContext& context);
// Whether that has something to do.
bool IsVisiblePictureUnprepared(EngineContext& context);
// Does it for one picture of a page that is to be painted by itself. False when there was none left.
bool PreparePictureOn(CWpDocument& document, CPage& page, const CDrawParams& view);

}  // namespace kx
