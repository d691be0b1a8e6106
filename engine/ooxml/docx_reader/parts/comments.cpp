#include "engine/ooxml/docx_reader/parts/comments.h"

#include "engine/common/utf8.h"
#include "engine/common/xml_values.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::docx {

std::optional<std::u16string> DocxCommentList::takeText(int32_t id) {
    m_current = nullptr;
    auto comment = m_texts.extract(id);
    if (!comment) return std::nullopt;
    return comment.mapped().empty() ? u"\n" : std::move(comment.mapped());
}

void DocxCommentList::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "comment") m_current = &m_texts[AttributeReader(event).number("w:id").value_or(0)];
    if (!m_current || FollowFallback(event)) return;
    if (name == "br" || (name == "p" && !m_current->empty())) *m_current += u'\n';
    if (name == "tab") *m_current += u'\t';
    event.skip = name == "pPr" || name == "rPr";
}

void DocxCommentList::endElement(ElementEvent& event) {
    if (m_current && XmlLocalName(event.name) == "t") *m_current += Utf8ToUtf16(event.text);
}

}  // namespace kx::docx
