// Compares the content of frames, so that writers need not repeat equal headers and footers for every
// section.
#pragma once

namespace kx {

class CFrame;
class CWpDocument;

// Whether characters and paragraphs have the same text and attributes, regardless of line breaks, and
// anchored frames the same text, pictures and cells. False when either is null, and for text with a bookmark
// or note.
bool FramesHaveSameText(const CWpDocument& document, CFrame* a, CFrame* b);

}  // namespace kx
