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
    if (name == "footnoteReference" || name == "endnoteReference")
        notes.push_back(
            {text.size(), name == "footnoteReference", AttributeReader(event).number("w:id").value_or(0)});
    if (name == "br" || (name == "p" && !text.empty())) text += u'\n';
    if (name == "tab") text += u'\t';
    event.skip = name == "pPr" || name == "rPr";
}

// Text that was moved away has the elements of any other.
void DeletedText::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "delText" || name == "t") text += Utf8ToUtf16(event.text);
}

}  // namespace kx::docx
