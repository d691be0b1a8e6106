/*
 * Finds or makes a style for each attribute index by comparing the written text of its format. The
 * constructor collects the styles and taken names of the file; find then reuses a style with equal
 * text or adds a numbered one.
 */
#include "engine/ooxml/writer/docx/format_styles.h"

#include "engine/common/xml/xml_source.h"

namespace kx::docx_writer {

FormatStyles::FormatStyles(Names names, std::string_view inFile) : m_names(std::move(names)) {
    for (const XmlSource& style : XmlSource{inFile}.children("style")) {
        const std::string id(style.attribute("w:styleId").value_or(""));
        const std::string_view name = style.child("name").attribute("w:val").value_or("");
        m_taken.insert(id);
        m_taken.emplace(name);
        const std::vector<XmlSource> content = style.children();
        // Only a name and one format element make a style reusable; with a third child it would
        // say more than the format.
        if (name.starts_with(m_names.name) && content.size() == 2)
            m_byFormat.try_emplace(std::string(content.back().text), id);
    }
}

std::string FormatStyles::find(int32_t attrIndex, const std::function<void(XmlElementNode&)>& write) {
    const auto [known, isNew] = m_byAttribute.try_emplace(attrIndex);
    if (!isNew) return known->second;
    const std::string format = ElementText(write);
    if (const auto alike = m_byFormat.find(format); alike != m_byFormat.end())
        return known->second = alike->second;
    Style style;
    // The count goes on between calls, so new styles cannot clash with each other, only with the
    // file.
    do {
        const std::string number = std::to_string(++m_last);
        style = {m_names.id + number, m_names.name + number, format};
    } while (m_taken.contains(style.id) || m_taken.contains(style.name));
    m_byFormat.emplace(format, style.id);
    m_added.push_back(style);
    return known->second = std::move(style.id);
}

}  // namespace kx::docx_writer
