// What a text says to readers who have neither the document's fonts nor its fields.
#pragma once

#include <string>

#include "engine/image/font/sign_fonts.h"
#include "engine/xwp/model/char_attr.h"

namespace kx {

class CPage;
class CWpDocument;

// Documents store the signs of fonts like Symbol as letters: a Greek mu as "m". Empty for a font of letters.
SignTable SignsOfLook(const CWpDocument& document, const CCharAttr& look);

// Remembers the look that it has met: keep one for a piece of text.
class PlainCharacters {
public:
    explicit PlainCharacters(const CWpDocument& document) : m_document(document) {}
    // Of a character of the text: mostly itself, but the number for a page number.
    std::u16string read(const CPage* page, const CTextChar& cell);

private:
    const CWpDocument& m_document;
    int32_t m_lastLook = -1;
    SignTable m_signs;
};

}  // namespace kx
