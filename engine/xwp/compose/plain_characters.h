// Converts the text of a document to plain text that does not depend on its fonts and fields.
#pragma once

#include <string>

#include "engine/xwp/text/seen_characters.h"

namespace kx {

class CPage;

// Use one object for a whole text, as with SeenCharacters.
class PlainCharacters {
public:
    explicit PlainCharacters(const CWpDocument& document) : m_document(document), m_seen(&document) {}
    // The plain text of a character: mostly itself, but for example the number for a page number. Empty for
    // marks, and for what is only shown as deleted.
    std::u16string read(const CPage* page, const CTextChar& cell);

private:
    const CWpDocument& m_document;
    SeenCharacters m_seen;
};

}  // namespace kx
