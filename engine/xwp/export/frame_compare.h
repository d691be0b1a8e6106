// Compares frames: writers do not repeat equal headers and footers for every section, and leave drawings that
// nobody has changed to their file.
#pragma once

namespace kx {

class CDrawObject;
class CFrame;
class CWpDocument;
struct FrameProperties;

// Whether characters and paragraphs have the same text and attributes, regardless of line breaks, and
// anchored frames the same text, pictures, cells, look and place. False when either is null, and for text
// with a bookmark or note.
bool FramesHaveSameText(const CWpDocument& document, CFrame* a, CFrame* b);

// Whatever their sizes. The plain figures of other formats are never the same, but for the boxes of pictures.
bool HaveSameLook(const CDrawObject& a, const CDrawObject& b, bool arePictures);
// How a frame stands in the text, and its text in it, wherever that is.
bool StandTheSame(const FrameProperties& a, const FrameProperties& b);

}  // namespace kx
