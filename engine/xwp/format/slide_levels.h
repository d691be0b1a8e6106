// On slides each level of a placeholder's text has a size, an indent and a bullet of its own.
#pragma once

namespace kx {

class CLine;
class CWpDocument;
struct ParagraphHead;

// Gives the paragraph that begins with `first` the look of another level, as far as it had the usual one of
// its own: its letters at once, its bullet in `head`. Returns whether `head` has the indents of that level,
// too.
bool takeLevelLook(CWpDocument& document, CLine& first, int level, ParagraphHead& head);

}  // namespace kx
