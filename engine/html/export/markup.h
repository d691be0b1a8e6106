// HTML as text: tags, attributes, style declarations and the numbers in them. All of it is UTF-8.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace kx {
enum class ParaAlign : uint8_t;
enum class TextAnchor : uint8_t;
enum class WrapMode : uint8_t;
}  // namespace kx

namespace kx::html {

// ---- Values

// Whole pixels, and exact points with "pt".
std::string PixelText(int32_t twips);
// For the width of a line: what is thinner than a pixel is still seen.
std::string LineWidthText(int32_t twips);
std::string PointText(int32_t twips);
// With one or two decimals, and always two below 1: "1.5", "1.15", ".50".
std::string formatDecimal(double value);
// The CSS name for the model's PenStyle and LineKind: "solid", "dashed" and so on.
std::string_view borderStyleName(uint8_t dashStyle, uint8_t compoundKind);

std::string_view alignKeyword(ParaAlign align);
std::string_view vAlignKeyword(TextAnchor anchor);
// The value of "b:ra", which only this engine reads.
std::string_view WrapKeyword(WrapMode wrap);

// The value of a "style" attribute.
class StyleText {
public:
    StyleText& add(std::string_view property, std::string_view value);
    StyleText& add(const StyleText& other);
    const std::string& text() const { return m_text; }

private:
    std::string m_text;
};

// The attributes of a start tag. Values are quoted and escaped here, and nowhere else.
class AttributeText {
public:
    AttributeText& add(std::string_view name, std::string_view value);
    AttributeText& add(std::string_view name, int32_t value) { return add(name, std::to_string(value)); }
    // Adds nothing if it is empty.
    AttributeText& add(const StyleText& style);
    const std::string& text() const { return m_text; }

private:
    std::string m_text;
};

// Each tag starts a new line, except within a paragraph, where the line break would be shown as a space.
class HtmlTextBuffer {
public:
    // Writes finished markup.
    void write(std::string_view markup) { m_text += markup; }
    // Writes text, with character references for those that have a meaning in HTML, or a name.
    void writeText(std::u16string_view text);
    void writeStartTag(std::string_view name, const AttributeText& attributes = {});
    void writeEndTag(std::string_view name);
    // "<name/>", as in VML.
    void writeEmptyTag(std::string_view name, const AttributeText& attributes);

    // A start tag, what `writeContent` writes, and the end tag.
    template <typename WriteContent>
    void writeElement(std::string_view name, const AttributeText& attributes, WriteContent writeContent) {
        const bool wasInParagraph = m_isInParagraph;
        writeStartTag(name, attributes);
        if (name == "p" || name == "li" || name == "table") m_isInParagraph = name != "table";
        writeContent();
        writeEndTag(name);
        m_isInParagraph = wasInParagraph;
    }

    // Adds to the style with which the last start tag ended, once what is behind it is known.
    size_t endOfLastStyle() const { return m_text.size() - std::string_view("\">").size(); }
    void insertStyle(size_t end, const StyleText& style) { m_text.insert(end, ';' + style.text()); }

    std::string take() { return std::move(m_text); }

private:
    void startLine();

    std::string m_text;
    bool m_isInParagraph = false;
};

}  // namespace kx::html
