/*
 * Reads a paragraph's spaces straight from its format, whatever its neighbours are, and on slides
 * scales them to the size at which the letters are shown.
 */
#include "engine/xwp/frame/paragraph_space.h"

#include "engine/common/numbers.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

static int32_t InScaleOfLetters(const CWpDocument& document, const CLine& line, int32_t space) {
    if (space == 0 || !document.m_bSlides) return space;
    // One letter with an ownSize decides for the paragraph: 120 at size 200 instead of 400 becomes
    // 60.
    for (const CTextChar& letter : line.m_Chars) {
        const CCharAttr& look = document.m_CharAttrPool.get(letter.attrIndex);
        if (look.ownSize != 0) return MulDivRound(space, look.size, look.ownSize);
    }
    return space;
}

int32_t getSpaceBefore(const CWpDocument& document, const CLine& line) {
    return InScaleOfLetters(document, line, document.m_ParaAttrPool.get(line.m_nParaAttr).spaceBefore);
}

int32_t getSpaceAfter(const CWpDocument& document, const CLine& line) {
    return InScaleOfLetters(document, line, document.m_ParaAttrPool.get(line.m_nParaAttr).spaceAfter);
}

}  // namespace kx
