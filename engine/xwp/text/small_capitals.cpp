/*
 * Gives a letter the attributes whose size2 suits its case in small capitals.
 */
#include "engine/xwp/text/small_capitals.h"

#include "engine/common/text/letter_case.h"
#include "engine/xwp/model/document.h"

namespace kx {

int32_t lookOfLetter(CWpDocument& document, int32_t attrIndex, char16_t letter) {
    constexpr int32_t kSmallPercent = 80;  // as in the readers of such text
    CCharAttr attr = document.m_CharAttrPool.get(attrIndex);
    if (!attr.smallCaps || attr.allCaps) return attrIndex;
    const bool isSmall = ToCapitalLetter(letter) != letter;
    // At size 240 an "a" gets size2 192, while an "A" or a digit gets the full 240.
    attr.size2 = isSmall ? static_cast<uint16_t>(attr.size * kSmallPercent / 100) : attr.size;
    return document.m_CharAttrPool.findOrAdd(attr);
}

}  // namespace kx
