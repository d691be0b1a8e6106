/*
 * Keeps a package's content types in two lists, one by extension and one by part name, which
 * parsing fills one element at a time. A lookup tries the overrides first and falls back to the
 * defaults. Parsing takes the leading slash off part names and writing puts it back, so callers
 * pass names without it.
 */
#include "engine/ooxml/package/content_types.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/package/part_name.h"

namespace kx {

const ContentTypeDefault* OpcContentTypes::findDefault(std::string_view extension) const {
    for (const ContentTypeDefault& entry : m_defaults) {
        if (IsSamePart(entry.extension, extension)) return &entry;
    }
    return nullptr;
}

const ContentTypeOverride* OpcContentTypes::findOverride(std::string_view partName) const {
    for (const ContentTypeOverride& entry : m_overrides) {
        if (IsSamePart(entry.partUri, partName)) return &entry;
    }
    return nullptr;
}

// An override settles the type even if its own type is empty; the default is not asked then.
std::string OpcContentTypes::getContentType(std::string_view partName) const {
    if (const ContentTypeOverride* entry = findOverride(partName)) return entry->contentType;
    const ContentTypeDefault* entry = findDefault(getExtension(partName));
    std::string type = entry ? entry->contentType : std::string();
    StrToLowerInPlace(type);
    return type;
}

void OpcContentTypes::addDefault(std::string_view extension, std::string_view contentType) {
    m_defaults.push_back({std::string(extension), std::string(contentType)});
}

void OpcContentTypes::addOverride(std::string_view partName, std::string_view contentType) {
    // Erasing first leaves a single entry for the part, even when the parsed file named it several
    // times.
    std::erase_if(m_overrides, [&](const auto& entry) { return IsSamePart(entry.partUri, partName); });
    m_overrides.push_back({std::string(partName), std::string(contentType)});
}

bool operator==(const OpcContentTypes& a, const OpcContentTypes& b) {
    // Entries must match letter by letter here, unlike in the lookups: "PNG" and "png" make two
    // lists differ. Repeated entries count as well.
    return std::ranges::is_permutation(a.m_defaults, b.m_defaults) &&
           std::ranges::is_permutation(a.m_overrides, b.m_overrides);
}

void OpcContentTypes::startElement(ElementEvent& event) {
    auto contentType = event.attributes.find("ContentType");
    if (!contentType) return;
    const std::string_view element = XmlLocalName(event.name);
    if (element == "Default") addDefault(event.attributes.find("Extension").value_or(""), *contentType);
    if (element != "Override") return;
    std::string_view partName = event.attributes.find("PartName").value_or("");
    // The bool is the number of characters to drop: 1 for "/word/document.xml", 0 without a slash.
    // Repeated names are all kept, and findOverride returns the first.
    m_overrides.push_back(
        {std::string(partName.substr(partName.starts_with('/'))), std::string(*contentType)});
}

void OpcContentTypes::write(CStream& part) const {
    XmlWriter xml(part, "Types");
    xml.root().addNamespace(DefaultNamespace::contentTypes);
    for (const ContentTypeDefault& entry : m_defaults) {
        xml.root()
            .addChildElement("Default")
            .addAttribute("Extension", entry.extension)
            .addAttribute("ContentType", entry.contentType);
    }
    for (const ContentTypeOverride& entry : m_overrides) {
        xml.root()
            .addChildElement("Override")
            .addAttribute("PartName", "/" + entry.partUri)
            .addAttribute("ContentType", entry.contentType);
    }
    xml.write();
}

}  // namespace kx
