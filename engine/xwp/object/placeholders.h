// Placeholders of slides that wait for content: pictures, charts and tables take their place. Neither titles
// nor captions wait for any.
#pragma once

namespace kx {

class CFrame;
class CWpDocument;

// The empty one that is selected or written in, or null.
CFrame* findTappedPlaceholder(CWpDocument& document);
// The same, or else the largest of the current slide.
CFrame* findWaitingPlaceholder(CWpDocument& document);
// For a picture: one that is for pictures alone comes before those for text.
CFrame* findPicturePlaceholder(CWpDocument& document);
// For the object that takes its place.
void deletePlaceholder(CWpDocument& document, CFrame& placeholder);

}  // namespace kx
