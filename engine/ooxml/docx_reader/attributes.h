// Converts the properties of runs and paragraphs to the attributes, fonts and styles of the model.
#pragma once

#include <string>
#include <unordered_map>

#include "engine/office/word/shading.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/para_attr.h"

namespace kx {
class CWpDocument;
}

namespace kx::docx {

class DocxParaProps;
class DocxReader;
class DocxRunProps;
class DocxStyle;
struct DocxFontChoice;

using word::Backdrop;

class DocxAttributes {
public:
    // Fills the document's font table, style list and default attributes.
    DocxAttributes(CWpDocument& document, const DocxReader& reader);

    // Both expect properties in which all levels of formatting are combined.
    CCharAttr convertRunProps(const DocxRunProps& props, Backdrop backdrop = Backdrop::light);
    // Without line spacing, which depends on the paragraph's text. `charSize` is that of its first character.
    CParaAttr convertParaProps(const DocxParaProps& props, int32_t charSize) const;

    // Adds the font if it is not in the table.
    int32_t findFontIndex(const std::string& faceName);
    // The id of the standard style for null.
    int32_t findEngineStyleId(const DocxStyle* style) const;

private:
    void buildFontTable();
    void convertPlainStyle();
    void convertStyle(const DocxStyle& style);
    int32_t fontIndexOf(const DocxFontChoice& font);

    CWpDocument& m_document;
    const DocxReader& m_reader;
    int32_t m_defaultFont = 0;
    std::unordered_map<std::string, int32_t> m_fontsByName;
    std::unordered_map<std::string, int32_t> m_themeFonts;
    std::unordered_map<const DocxStyle*, int32_t> m_styleIds;
};

}  // namespace kx::docx
