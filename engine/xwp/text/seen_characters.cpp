#include "engine/xwp/text/seen_characters.h"

#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"

namespace kx {

SignTable SignsOfLook(const CWpDocument& document, const CCharAttr& look) {
    const FontRecord* font = document.m_FontTable->getFont(look.fontIdLatin);
    return font ? SignsOfFont(FindFontId(font->faceName.view())) : SignTable();
}

void SeenCharacters::selectAttr(int32_t index) {
    m_attr = index;
    if (!m_document) return;
    const CCharAttr& look = m_document->m_CharAttrPool.get(index);
    if (look.fontIdLatin == m_font) return;
    m_font = look.fontIdLatin;
    m_signs = SignsOfLook(*m_document, look);
}

}  // namespace kx
