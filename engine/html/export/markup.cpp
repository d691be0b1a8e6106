/*
 * Turns model values into CSS and attribute text and appends tags to one growing string. StyleText
 * joins declarations, AttributeText quotes and escapes them as one value, and HtmlTextBuffer puts
 * the result into a tag. Text is escaped in writeText, but names, and markup given to write, go
 * out as they are.
 */
#include "engine/html/export/markup.h"

#include <cmath>

#include "engine/common/numbers.h"
#include "engine/common/text/scripts.h"
#include "engine/common/text/utf8.h"
#include "engine/html/parse/attributes.h"
#include "engine/html/parse/entities.h"
#include "engine/paint/pen_attributes.h"
#include "engine/xwp/frame/frame.h"

namespace kx::html {

// ---- Values

std::string PixelText(int32_t twips) { return std::to_string(twipsToPx(twips)); }

// Zero gives "1px" too, so a line that is absent needs the style "none".
std::string LineWidthText(int32_t twips) { return std::to_string(std::max(twipsToPx(twips), 1)) + "px"; }

std::string PointText(int32_t twips) {
    // A point is 20 twips: 240 gives "12pt", 230 gives "11.5pt".
    return (twips % 20 == 0 ? std::to_string(twips / 20) : formatDecimal(twips / 20.0)) + "pt";
}

std::string formatDecimal(double value) {
    // Rounded before it is split, so that a carry reaches the whole part: 0.999 becomes 100
    // hundredths and "1.0".
    const int64_t hundredths = ToInt(std::round(std::abs(value) * 100));
    const int64_t whole = hundredths / 100, last = hundredths % 10;
    return (value < 0 ? "-" : "") + (whole != 0 ? std::to_string(whole) : "") + '.' +
           std::to_string(hundredths / 10 % 10) + (whole == 0 || last != 0 ? std::to_string(last) : "");
}

std::string_view borderStyleName(uint8_t dashStyle, uint8_t compoundKind) {
    // The tests below are ranges, so the values for no line have to be ruled out first.
    if (dashStyle == 0 || dashStyle == kPenNone || compoundKind == 0) return "none";
    if (dashStyle >= kPenDash) return "dashed";
    if (dashStyle >= kPenDot) return "dotted";
    return static_cast<LineKind>(compoundKind) == LineKind::single ? "solid" : "double";
}

std::string_view alignKeyword(ParaAlign align) {
    if (align >= ParaAlign::justify) return "justify";
    return align == ParaAlign::center ? "center" : align == ParaAlign::right ? "right" : "left";
}

std::string_view vAlignKeyword(TextAnchor anchor) {
    return anchor == TextAnchor::top ? "top" : anchor == TextAnchor::bottom ? "bottom" : "middle";
}

std::string_view WrapKeyword(WrapMode wrap) {
    return wrap == WrapMode::square ? "part" : wrap == WrapMode::topAndBottom ? "full" : "no";
}

StyleText& StyleText::add(std::string_view property, std::string_view value) {
    if (!m_text.empty()) m_text += ';';
    m_text.append(property).append(":").append(value);
    return *this;
}

StyleText& StyleText::add(const StyleText& other) {
    // An empty style on either side adds no separator.
    if (!m_text.empty() && !other.m_text.empty()) m_text += ';';
    m_text += other.m_text;
    return *this;
}

AttributeText& AttributeText::add(std::string_view name, std::string_view value) {
    m_text.append(" ").append(name).append("=\"");
    for (char c : value) {
        switch (c) {
            case '&':
                m_text += "&amp;";
                break;
            case '"':
                m_text += "&quot;";
                break;
            case '>':  // would end the conditional comment around a drawing
                m_text += "&gt;";
                break;
            default:
                m_text += c;
        }
    }
    m_text += '"';
    return *this;
}

AttributeText& AttributeText::add(const StyleText& style) {
    return style.text().empty() ? *this : add("style", style.text());
}

// ---- HtmlTextBuffer

void HtmlTextBuffer::writeText(std::u16string_view text) {
    constexpr char16_t kFirstLatin1 = 0x80, kLastLatin1 = 0xFF;
    // Where the stretch that is not yet copied begins. Copying whole stretches keeps both halves
    // of a surrogate pair together for the conversion.
    size_t written = 0;
    for (size_t at = 0; at < text.size(); ++at) {
        // "&nbsp;" reads back as a space at which a line may break.
        const std::string_view name = text[at] == kNoBreakSpace ? "" : entityNameForCode(text[at]);
        // Characters without a name stay UTF-8, except those from 0x80 to 0xFF, which become
        // numbers: the no-break space is "&#160;".
        if (name.empty() && (text[at] < kFirstLatin1 || text[at] > kLastLatin1)) continue;
        m_text += Utf16ToUtf8(text.substr(written, at - written));
        m_text += '&' + (name.empty() ? '#' + std::to_string(text[at]) : std::string(name)) + ';';
        written = at + 1;
    }
    m_text += Utf16ToUtf8(text.substr(written));
}

void HtmlTextBuffer::startLine() {
    // The first tag of the text gets no line break before it either.
    if (!m_isInParagraph && !m_text.empty()) m_text += "\r\n";
}

void HtmlTextBuffer::writeStartTag(std::string_view name, const AttributeText& attributes) {
    startLine();
    m_text.append("<").append(name).append(attributes.text()).append(">");
}

void HtmlTextBuffer::writeEmptyTag(std::string_view name, const AttributeText& attributes) {
    writeStartTag(name, attributes);
    // Relies on the start tag having just ended with ">", before which the slash goes.
    m_text.insert(m_text.size() - 1, "/");
}

void HtmlTextBuffer::writeEndTag(std::string_view name) {
    // The ends of rows and cells stay on the line of what comes before them.
    if (name != "tr" && name != "td") startLine();
    m_text.append("</").append(name).append(">");
}

}  // namespace kx::html
