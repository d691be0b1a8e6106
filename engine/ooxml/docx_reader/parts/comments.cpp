/*
 * Gathers the comments by id while the part is parsed, and gives each away once through take. The
 * start of a comment points m_current at its text in the map, and the elements that follow append
 * there. Adding further entries to the map does not move that text.
 */
#include "engine/ooxml/docx_reader/parts/comments.h"

#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::docx {

std::optional<DocxComment> DocxCommentList::take(int32_t id) {
    // The pointer may lead into the entry that is extracted next, so it is dropped first.
    m_current = nullptr;
    auto comment = m_comments.extract(id);
    if (!comment) return std::nullopt;
    if (comment.mapped().text.empty()) comment.mapped().text += u'\n';
    return std::move(comment.mapped());
}

void DocxCommentList::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "comment") {
        const AttributeReader attributes(event);
        DocxComment& comment = m_comments[attributes.number("w:id").value_or(0)];
        comment.author = attributes.wideText("w:author");
        comment.initials = attributes.wideText("w:initials");
        comment.date = attributes.wideText("w:date");
        m_current = &comment.text;
    }
    if (!m_current || FollowFallback(event)) return;
    // Paragraphs "a" and "b" give "a", a line feed and "b", with none at the end.
    if (name == "br" || (name == "p" && !m_current->empty())) *m_current += u'\n';
    if (name == "tab") *m_current += u'\t';
    event.skip = name == "pPr" || name == "rPr";
}

void DocxCommentList::endElement(ElementEvent& event) {
    if (m_current && XmlLocalName(event.name) == "t") *m_current += Utf8ToUtf16(event.text);
}

}  // namespace kx::docx
