// Writes elements straight into a text. For those of which a document has so many that a tree of them
// (xml_writer.h) would take too long; it accepts the text as an element without a name.
//
//     cells.start("c").attribute("r", "A1").start("v").text("5").end("v").end("c");
#pragma once

#include <string>
#include <string_view>

namespace kx {

// With escape sequences. What XML cannot represent (control characters, invalid UTF-8) is left out.
void AppendXmlText(std::string& out, std::string_view text);
void AppendXmlAttributeValue(std::string& out, std::string_view value);

class XmlMarkup {
public:
    XmlMarkup& start(std::string_view name) {
        closeTag();
        m_text.append("<").append(name);
        m_isTagOpen = true;
        return *this;
    }
    // To be called before the content of the element.
    XmlMarkup& attribute(std::string_view name, std::string_view value) {
        m_text.append(" ").append(name).append("=\"");
        AppendXmlAttributeValue(m_text, value);
        m_text += '"';
        return *this;
    }
    XmlMarkup& text(std::string_view text) {
        if (text.empty()) return *this;
        closeTag();
        AppendXmlText(m_text, text);
        return *this;
    }
    XmlMarkup& end(std::string_view name) {
        if (m_isTagOpen)
            m_text += " />";
        else
            m_text.append("</").append(name).append(">");
        m_isTagOpen = false;
        return *this;
    }

    const std::string& str() const { return m_text; }
    void clear() { m_text.clear(); }

private:
    void closeTag() {
        if (m_isTagOpen) m_text += '>';
        m_isTagOpen = false;
    }

    std::string m_text;
    bool m_isTagOpen = false;  // attributes may follow
};

}  // namespace kx
