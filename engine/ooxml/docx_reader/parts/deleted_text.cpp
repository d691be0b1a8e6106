/*
 * Parses the markup of a deletion in the constructor and splits it into pieces in document order.
 * The properties of the current run collect in m_look, and each piece takes a copy of them, so
 * w:rPr has to come before the content of its run.
 */
#include "engine/ooxml/docx_reader/parts/deleted_text.h"

#include "engine/common/stream/stream.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::docx {

DeletedText::DeletedText(std::string_view element) {
    CMemStream input(AsBytes(element));
    SaxParseStream(input, {this});
}

void DeletedText::startElement(ElementEvent& event) {
    if (FollowFallback(event)) return;
    const std::string_view name = XmlLocalName(event.name);
    // Without this, a run that has no properties would take over those of the run before.
    if (name == "r") m_look = {};
    if (name == "rPr") HandChildrenTo(m_look, event);
    // A reference or comment mark becomes a piece of its own, with an id and no text.
    for (const auto& [reference, id] : {std::pair("footnoteReference", &Piece::footnote),
                                        {"endnoteReference", &Piece::endnote},
                                        {"commentRangeStart", &Piece::commentStart},
                                        {"commentRangeEnd", &Piece::commentEnd}})
        if (name == reference)
            pieces.emplace_back(Piece{.look = m_look}).*id = AttributeReader(event).number("w:id");
    if (name == "br" || (name == "p" && !pieces.empty())) pieces.push_back({m_look, u"\n"});
    if (name == "tab") pieces.push_back({m_look, u"\t"});
    event.skip = name == "pPr";
}

// Text that was moved away has the elements of any other.
void DeletedText::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "delText" || name == "t") pieces.push_back({m_look, Utf8ToUtf16(event.text)});
}

}  // namespace kx::docx
