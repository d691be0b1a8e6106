// Placeholders of slides that wait for content: pictures, charts and tables take their place. Neither titles
// nor captions wait for any.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CWpDocument;

// The empty one that is selected or written in, or null.
CFrame* findTappedPlaceholder(CWpDocument& document);
// The same, or else the largest of the current slide.
CFrame* findWaitingPlaceholder(CWpDocument& document);
// The tapped one, or else the largest that is for pictures and not for text.
CFrame* findPicturePlaceholder(CWpDocument& document);
// For a picture of this size. A small one leaves a placeholder for text to the text, unless that was tapped.
CFrame* findPlaceholderFor(CWpDocument& document, VxPoint size);
// For the object that takes its place.
void deletePlaceholder(CWpDocument& document, CFrame& placeholder);

}  // namespace kx
