// Whether two frames hold the same, so that a writer need not repeat a header or footer for every section.
#pragma once

namespace kx {

class CFrame;
class CWpDocument;

// The same characters and paragraphs in the same looks, wherever the lines break; and in what hangs there the
// same text, pictures and cells. False when either is null, and for text with a bookmark or note.
bool FramesHaveSameText(const CWpDocument& document, CFrame* a, CFrame* b);

}  // namespace kx
