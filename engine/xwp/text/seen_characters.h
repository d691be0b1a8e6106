// The characters that a reader sees: symbol fonts draw signs for letters, as Symbol a Greek mu for "m". Text
// that leaves the document without its fonts, or is compared with typed text, must be read this way.
#pragma once

#include <cstdint>

#include "engine/image/font/sign_fonts.h"
#include "engine/xwp/model/char_attr.h"

namespace kx {

class CLine;
class CWpDocument;

// Empty for text fonts.
SignTable SignsOfLook(const CWpDocument& document, const CCharAttr& look);
// Whether a character is only known to its symbol font. It keeps that when the text gets another one. What
// was typed in such a font has the codes of letters, and becomes letters again.
bool IsSignOfItsFont(const CWpDocument& document, const CTextChar& cell);
// The look of letters in place of signs or beside them: instead of a symbol font they have that of the line's
// other text, or of the document.
CCharAttr lookOfLetters(const CWpDocument& document, const CLine& line, const CCharAttr& look);

// Caches the last attribute: use one object for a whole text.
class SeenCharacters {
public:
    // Null for text that is in no document: its characters are returned as they are stored.
    explicit SeenCharacters(const CWpDocument* document) : m_document(document) {}

    char16_t read(const CTextChar& cell) {
        if (cell.attrIndex != m_attr) selectAttr(cell.attrIndex);
        return static_cast<char16_t>(CharacterOfSign(m_signs, static_cast<char32_t>(cell.code)));
    }

private:
    void selectAttr(int32_t index);

    const CWpDocument* m_document;
    int32_t m_attr = -1;
    int32_t m_font = -1;
    SignTable m_signs;
};

}  // namespace kx
