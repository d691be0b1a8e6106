// Text that was inserted or deleted while changes were tracked (CCharAttr::tracked): how it looks, and what
// of it is read. Who changed it, and when, the marks of the document's file around it tell.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/text_char.h"

namespace kx {

class CLocation;
class CWpDocument;

// Changed text is red, what is inserted underlined, and what is deleted struck through.
inline uint32_t SeenColor(const CCharAttr& look) {
    constexpr uint32_t kRed = 0x0000FF;
    return look.tracked == TrackedChange::none ? look.textColor : kRed;
}
inline uint16_t SeenEffects(const CCharAttr& look) {
    return look.effects | (look.tracked == TrackedChange::inserted  ? kUnderline
                           : look.tracked == TrackedChange::deleted ? kStrikeThrough
                                                                    : 0);
}

// Also of an object, a note or the end of a paragraph.
bool IsDeleted(const CWpDocument& document, const CTextChar& cell);
// Text that nobody sees on the page. The end of its paragraph still counts.
bool IsHiddenText(const CWpDocument& document, const CTextChar& cell);
// Text, as opposed to marks and to what is deleted or hidden.
bool IsReadText(const CWpDocument& document, const CTextChar& cell);

// Whether a mark of the file begins or ends such a change.
bool isTrackedChange(const CWpDocument& document, const CTextChar& mark);
// Of changes that are open, `open` has the marks that begin them. To be called for one cell after the other.
void followChange(const CWpDocument& document, const CTextChar& cell, std::vector<CTextChar>& open);
// The marks that begin those in which the place is, the outermost first.
std::vector<CTextChar> findChangesAround(const CWpDocument& document, const CLocation& place);
// The same cell, as that of plain text.
CTextChar withoutChange(CWpDocument& document, CTextChar cell);

}  // namespace kx
