// On slides each level of a placeholder's text has a size, an indent and a bullet of its own.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;
class CWpDocument;
struct ParagraphHead;

// What a paragraph without formats of its own has on a level: the attributes of its letters, of the bullet
// before them and of itself, and its list.
struct LevelFormat {
    static constexpr int32_t kUnknown = -1;  // in a new presentation

    int32_t letters = 0;
    int32_t bullet = 0;
    int32_t paragraph = kUnknown;
    int32_t listId = 0;
};
LevelFormat formatOfLevel(CWpDocument& document, const CFrame& text, int level);
// Whether the items of two lists have the same sign on a level, whatever picture may stand for it.
bool hasSameBullet(const CWpDocument& document, int32_t listId, int32_t otherId, int level);

// Gives the paragraph that begins with `first` the look of another level, as far as it had the usual one of
// its own: its letters at once, its bullet in `head`. Returns whether `head` has the indents of that level,
// too.
bool takeLevelLook(CWpDocument& document, CLine& first, int level, ParagraphHead& head);

}  // namespace kx
