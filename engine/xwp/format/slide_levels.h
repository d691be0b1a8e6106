// On slides each level of a placeholder's text has a size, an indent and a bullet of its own.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;
class CWpDocument;
struct ParagraphHead;

// The attributes of letters that have no format of their own on a level, and of the bullets before them.
struct LevelLetters {
    int32_t text = 0;
    int32_t bullet = 0;
};
LevelLetters lettersOfLevel(CWpDocument& document, const CFrame& text, int level);

// Gives the paragraph that begins with `first` the look of another level, as far as it had the usual one of
// its own: its letters at once, its bullet in `head`. Returns whether `head` has the indents of that level,
// too.
bool takeLevelLook(CWpDocument& document, CLine& first, int level, ParagraphHead& head);

}  // namespace kx
