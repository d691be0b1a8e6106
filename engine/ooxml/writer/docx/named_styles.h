// The named styles used by the paragraphs of a document. Those of the original DOCX file are copied; others
// are written from the model.
//
// Paragraphs are written without the properties of their style, so that changes of the style apply to them.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace kx {
class CWpDocument;
class OpcPackage;
struct CCharAttr;
struct CStyle;
}  // namespace kx

namespace kx::docx_writer {

// What a style is for. One for paragraphs and one for tables may have the same name.
enum class StyleUse : uint8_t { text, table };

struct NamedStyle {
    std::string id;
    const CStyle* look;
    bool isOfSource;
    bool isInList = false;  // which a paragraph of it must say when it is in none
    // The attributes for its indents and spaces that have priority over lengths, even over those of a
    // paragraph: "w:firstLineChars", "w:beforeAutospacing". One with a length of its own must set them to 0.
    std::set<std::string> relativeLengths;
};

class NamedStyles {
public:
    // `source` is that file; null for a document from elsewhere. When its text is kept, so is all that its
    // styles say; else not what a paragraph always says itself.
    NamedStyles(const CWpDocument& document, OpcPackage* source, bool keepsText);

    // The style of a line, which is then written in the styles part. Null for the standard style, which has
    // no name.
    const NamedStyle* use(int32_t styleId);
    // Adds the styles that follow those which are written. To be called when all text is.
    void useNext();
    // That one, in a file that has no other paragraph style by default.
    const NamedStyle& standard() const { return m_standard; }
    // All styles used for lines and text.
    const std::map<int32_t, NamedStyle>& used() const { return m_used; }
    // Applies a character style to `look`, and returns the style's id; the style is then written in the
    // styles part. Returns an empty string, and changes nothing, for text without one.
    std::string layOver(CCharAttr& look, int32_t styleId);

    // The styles part of the original file, which refers to fonts and colours of its theme. Empty for none.
    const std::string& source() const { return m_source; }
    // The id of its style with this name; empty for none.
    std::string findInSource(StyleUse use, std::string_view name) const;

private:
    const NamedStyle& add(const CStyle& style);
    std::string newIdOf(const CStyle& style, std::string_view name) const;
    // The style and all that it is based on.
    std::vector<std::string> withBases(std::string id) const;

    const CWpDocument& m_document;
    std::string m_source;
    std::map<std::pair<StyleUse, std::string>, std::string> m_idsInSource;
    std::set<std::string> m_ids;                 // of all styles there
    std::map<std::string, std::string> m_bases;  // of styles, by their ids
    std::set<std::string> m_listStyles;
    std::map<std::string, std::set<std::string>> m_relativeLengths;  // of styles, by their ids
    std::map<int32_t, NamedStyle> m_used;
    NamedStyle m_standard;
};

}  // namespace kx::docx_writer
