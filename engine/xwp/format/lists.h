// Making paragraphs the items of a list, and changing their level. The commands work on the same paragraphs
// as those of para_format.h; each is one step of the history, and renumbers what follows.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {

class CWpDocument;
struct CNumberingDef;

constexpr int32_t kNoList = -1;

// Presets 1 to 5; 0 is the one used last, any other the first. kNoList takes the paragraphs out of their
// list.
bool setBullets(CWpDocument& document, int32_t preset);
// Presets 1 to 5, or kNoList. The numbers go on from an item just before, unless they restart.
bool setNumbering(CWpDocument& document, int32_t preset, bool restart);

// The items that follow in the same list go along.
bool applyNumbering(CWpDocument& document, const CNumberingDef& definition, bool restart);
bool removeNumbering(CWpDocument& document);

// Between 0 and 8. False when no item could move.
bool increaseListLevel(CWpDocument& document);
bool decreaseListLevel(CWpDocument& document);

struct ListInfo {
    const CNumberingDef* definition = nullptr;
    int32_t level = 0;
    bool isBullet = false;
    int32_t preset = 0;  // 1 to 5; 0 for a list from a file
};
// Of the first list item at the caret or in the selection.
std::optional<ListInfo> getParagraphBulletInfo(const CWpDocument& document);

}  // namespace kx
