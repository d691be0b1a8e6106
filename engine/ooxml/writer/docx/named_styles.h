// The named styles that the paragraphs of a document have. Those of the DOCX file that it was read from are
// kept word by word; any others are written from the model.
//
// A paragraph repeats nothing that its style gives it, so it follows when the style is changed.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>

namespace kx {
class CWpDocument;
class OpcPackage;
struct CCharAttr;
struct CStyle;
}  // namespace kx

namespace kx::docx_writer {

struct NamedStyle {
    std::string id;
    const CStyle* look;
    bool isOfSource;
    bool isInList = false;  // which a paragraph of it must say when it is in none
};

class NamedStyles {
public:
    // `source` is that file; null for a document from elsewhere. When its text is kept, so is all that its
    // styles say; else not what a paragraph always says itself.
    NamedStyles(const CWpDocument& document, OpcPackage* source, bool keepsText);

    // Of a line, which the styles part will then have. Null for the standard style, which has no name.
    const NamedStyle* use(int32_t styleId);
    // Of lines and of text.
    const std::map<int32_t, NamedStyle>& used() const { return m_used; }
    // Gives a look what a character style changes in it, and answers that style's id, which the styles part
    // will then have. Empty, and nothing changes, for text without one.
    std::string layOver(CCharAttr& look, int32_t styleId);

    // The styles part of the file, which goes on naming fonts and colours of its theme. Empty for none.
    const std::string& source() const { return m_source; }
    // The id of one of its styles for paragraphs or characters; empty without one of this name.
    std::string findInSource(std::string_view name) const;

private:
    const NamedStyle& add(const CStyle& style);
    bool isInList(std::string id) const;

    const CWpDocument& m_document;
    std::string m_source;
    std::map<std::string, std::string, std::less<>> m_idsInSource;
    std::map<std::string, std::string> m_bases;  // of styles, by their ids
    std::set<std::string> m_listStyles;
    std::map<int32_t, NamedStyle> m_used;
};

}  // namespace kx::docx_writer
