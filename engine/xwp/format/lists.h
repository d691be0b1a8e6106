// Makes paragraphs list items and changes their level. The commands apply to the same paragraphs as those of
// para_format.h; each is one undo step, and renumbers the following items.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {

class CLine;
class CWpDocument;
struct CNumberingDef;

constexpr int32_t kNoList = -1;

// Presets 1 to 5; 0 is the last used one, any other number the first. kNoList removes paragraphs with a
// bullet from their list.
bool setBullets(CWpDocument& document, int32_t preset);
// Presets 1 to 5, or kNoList, which leaves bullets as they are. Beside a list of this preset, or within it,
// the paragraphs become items of that list, unless their numbers restart.
bool setNumbering(CWpDocument& document, int32_t preset, bool restart);

// Following items of the same list are changed, too.
bool applyNumbering(CWpDocument& document, const CNumberingDef& definition, bool restart);
// The following items stay as they are, as with a style.
bool applyNumberingAlone(CWpDocument& document, const CNumberingDef& definition);
// Adds the paragraphs to a list of the document (CLine::m_nBulletId). False when it does not exist.
bool joinList(CWpDocument& document, int32_t listId, int level);
bool removeNumbering(CWpDocument& document);

// Levels are 0 to 8. False when no item was changed.
bool increaseListLevel(CWpDocument& document);
bool decreaseListLevel(CWpDocument& document);

// In a file, a list that begins with a new number may share its definition with the one before. If this item
// begins such a list, that gets its own, so that changes of its items do not concern the other list.
void separateList(CWpDocument& document, CLine& start);
// This list if the text around the paragraph has no items of it, else a new one that looks like it.
int32_t getUnusedList(CWpDocument& document, CLine& paragraph, int32_t listId);

struct ListInfo {
    const CNumberingDef* definition = nullptr;
    int32_t level = 0;
    bool isBullet = false;
    int32_t preset = 0;  // that it looks like: 1 to 5, 0 for another
};
// Of the first list item at the caret or in the selection.
std::optional<ListInfo> getParagraphBulletInfo(const CWpDocument& document);

}  // namespace kx
