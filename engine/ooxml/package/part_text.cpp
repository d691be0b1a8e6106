/*
 * Reads XML parts in the usual form and prepares parts for a copy. Handlers get a stream, while
 * code that edits or searches gets repaired text. For copies, strict parts are converted and all
 * others pass through byte for byte.
 */
#include "engine/ooxml/package/part_text.h"

#include <algorithm>

#include "engine/common/stream/text_bytes.h"
#include "engine/common/xml/namespaces.h"
#include "engine/common/xml/repaired_xml.h"
#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/usual_xml.h"

namespace kx {

std::unique_ptr<CStream> OpenXmlPart(const OpcPackage& package, const std::string& name) {
    return std::make_unique<UsualXml>(package.openItem(name));
}

std::string ReadXmlPart(const OpcPackage& package, const std::string& name) {
    const std::unique_ptr<CStream> part = OpenXmlPart(package, name);
    std::string text;
    char piece[16384];
    while (const size_t size = part->read(piece, sizeof piece)) text.append(piece, size);
    RepairCharacters(text);
    RepairUtf8(text);
    return text;
}

// The quotes belong to the search, so "rId1" is not found within "rId12". The name of the
// attribute does not matter.
bool NamesRelationship(std::string_view xml, const std::string& id) {
    return xml.find('"' + id + '"') != xml.npos || xml.find('\'' + id + '\'') != xml.npos;
}

std::unique_ptr<CStream> StreamOf(std::string_view text) {
    auto stream = std::make_unique<CMemStream>(text.size());
    stream->write(text.data(), text.size());
    // Writing leaves the position at the end, where a reader would find nothing.
    stream->seek(0);
    return stream;
}

static std::string WithUsualTypes(std::string_view relationships) {
    return XmlSource::RootOf(relationships).withChildren([](XmlSource link) {
        return link.withAttribute("Type", UsualAddress(link.attribute("Type").value_or("")));
    });
}

std::unique_ptr<CStream> OpenForCopy(const OpcPackage& package, const std::string& part) {
    constexpr std::string_view kStrict = "http://purl.oclc.org/ooxml/";
    constexpr size_t kHeadSize = 4096, kLongestMark = 3;
    std::unique_ptr<CStream> bytes = package.openItem(part);
    const HeapBlock head = bytes->readBlock(std::min(bytes->getSize(), kHeadSize));
    const std::string_view start = AsText(head.span());
    // A "<" further back than a byte order mark, or none at all, means that this is not XML. The
    // item is opened again because reading the head has moved the first stream on.
    if (start.find('<') > kLongestMark || start.find(kStrict) == start.npos) return package.openItem(part);
    const std::string text = ReadXmlPart(package, part);
    return StreamOf(part.ends_with(".rels") ? WithUsualTypes(text) : text);
}

std::string WithNamespaces(std::string_view document) {
    const XmlSource root = XmlSource::RootOf(document);
    std::string text(root.text);
    // A prefix that the root declares already is left alone, since a second declaration of it
    // would make the XML malformed.
    for (const std::string prefix : {"a", "r", "p"})
        if (const std::string name = "xmlns:" + prefix; !root.attribute(name))
            text = XmlSource{text}.withAttribute(name, NamespaceOf(prefix));
    const bool isDeclared = document.substr(0, document.find('>')).find("<?xml") != document.npos;
    // The root's text is a view into the document, so everything around it stays as it was.
    return (isDeclared ? "" : "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\r\n") +
           Replaced(document, root.text, text);
}

}  // namespace kx
