#include "engine/xwp/compose/plain_characters.h"

#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"

namespace kx {

SignTable SignsOfLook(const CWpDocument& document, const CCharAttr& look) {
    const FontRecord* font = document.m_FontTable->getFont(look.fontIdLatin);
    return font ? SignsOfFont(FindFontId(font->faceName.view())) : SignTable();
}

std::u16string PlainCharacters::read(const CPage* page, const CTextChar& cell) {
    if (IsFieldResultChar(cell)) return getGeneratedText(m_document, page, cell);
    if (cell.attrIndex != m_lastLook) {
        m_lastLook = cell.attrIndex;
        m_signs = SignsOfLook(m_document, m_document.m_CharAttrPool.get(cell.attrIndex));
    }
    const char32_t character = CharacterOfSign(m_signs, static_cast<char32_t>(cell.code));
    return std::u16string(1, static_cast<char16_t>(character));
}

}  // namespace kx
