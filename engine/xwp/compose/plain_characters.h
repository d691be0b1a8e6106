// Converts the text of a document to plain text that does not depend on its fonts and fields.
#pragma once

#include <string>

#include "engine/image/font/sign_fonts.h"
#include "engine/xwp/model/char_attr.h"

namespace kx {

class CPage;
class CWpDocument;

// Characters of symbol fonts are stored as letters: a Greek mu in Symbol as "m". This returns their Unicode
// characters; it is empty for other fonts.
SignTable SignsOfLook(const CWpDocument& document, const CCharAttr& look);

// Caches the last attribute: use one object for a whole text.
class PlainCharacters {
public:
    explicit PlainCharacters(const CWpDocument& document) : m_document(document) {}
    // The plain text of a character: mostly itself, but for example the number for a page number.
    std::u16string read(const CPage* page, const CTextChar& cell);

private:
    const CWpDocument& m_document;
    int32_t m_lastLook = -1;
    SignTable m_signs;
};

}  // namespace kx
