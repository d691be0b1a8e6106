/*
 * Decides by the Latin font of an attribute whether its characters are signs of a symbol font, and
 * finds a text font for letters written beside such signs. SignsOfLook is the basis of the rest:
 * an empty table from it stands for a text font. SeenCharacters comes to selectAttr when the
 * attribute index changes, and a table is looked up there only if the font differs too.
 */
#include "engine/xwp/text/seen_characters.h"

#include <algorithm>

#include "engine/common/text/scripts.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

SignTable SignsOfLook(const CWpDocument& document, const CCharAttr& look) {
    const FontRecord* font = document.m_FontTable->getFont(look.fontIdLatin);
    return font ? SignsOfFont(FindFontId(font->faceName.view())) : SignTable();
}

bool IsSignOfItsFont(const CWpDocument& document, const CTextChar& cell) {
    return IsPlainTextCharacter(cell) && IsInSymbolArea(static_cast<char32_t>(cell.code)) &&
           !SignsOfLook(document, document.getCharAttr(cell)).empty();
}

CCharAttr lookOfLetters(const CWpDocument& document, const CLine& line, const CCharAttr& look) {
    if (SignsOfLook(document, look).empty()) return look;
    CCharAttr letters = look;
    letters.fontIdLatin = document.m_CharAttrPool.m_Default.fontIdLatin;
    const auto isLetter = [&](const CTextChar& cell) {
        return IsReadText(document, cell) && !IsLineBreakChar(cell) && !IsListLabelChar(cell) &&
               SignsOfLook(document, document.getCharAttr(cell)).empty();
    };
    // The first readable letter from the line's start decides; without one, the document's default
    // font set above stays.
    if (const auto letter = std::ranges::find_if(line.m_Chars, isLetter); letter != line.m_Chars.end())
        letters.fontIdLatin = document.getCharAttr(*letter).fontIdLatin;
    return letters;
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
