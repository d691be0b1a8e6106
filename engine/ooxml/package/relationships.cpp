#include "engine/ooxml/package/relationships.h"

#include <algorithm>

#include "engine/common/text/wide_text.h"
#include "engine/common/xml/namespaces.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/package/part_name.h"

namespace kx {

namespace {

constexpr std::string_view kOfficeTypes =
    "http://schemas.openxmlformats.org/officeDocument/2006/relationships/";

// No name of a part, even if the relationship is not marked as external.
bool IsAddress(std::string_view target) {
    return target.starts_with("mailto:") || target.find("://") != target.npos;
}

}  // namespace

std::string OfficeRelationshipType(std::string_view kind) { return std::string(kOfficeTypes).append(kind); }

// They have their usual form since they were read.
bool OpcRelationship::hasType(std::string_view wanted) const { return type == wanted; }

const OpcRelationship* OpcRelationshipList::findById(std::string_view id) const {
    auto found = m_byId.find(std::string(id));
    return found == m_byId.end() ? nullptr : &m_all[found->second];
}

const OpcRelationship* OpcRelationshipList::findFirstByType(std::string_view type) const {
    for (const OpcRelationship& relationship : m_all) {
        if (relationship.hasType(type)) return &relationship;
    }
    return nullptr;
}

std::vector<const OpcRelationship*> OpcRelationshipList::getRelationshipsByType(std::string_view type) const {
    std::vector<const OpcRelationship*> found;
    for (const OpcRelationship& relationship : m_all) {
        if (relationship.hasType(type)) found.push_back(&relationship);
    }
    return found;
}

const OpcRelationship& OpcRelationshipList::addRelationship(OpcRelationship relationship) {
    while (relationship.id.empty() || findById(relationship.id)) {
        relationship.id = "rId" + std::to_string(++m_lastNumber);
    }
    m_byId.emplace(relationship.id, m_all.size());
    return m_all.emplace_back(std::move(relationship));
}

bool operator==(const OpcRelationshipList& a, const OpcRelationshipList& b) {
    return a.m_all.size() == b.m_all.size() &&
           std::ranges::all_of(a.m_all, [&b](const OpcRelationship& relationship) {
               const OpcRelationship* other = b.findById(relationship.id);
               return other && *other == relationship;
           });
}

void OpcRelationshipList::startElement(ElementEvent& event) {
    if (XmlLocalName(event.name) != "Relationship") return;
    auto attribute = [&](std::string_view name) {
        return std::string(event.attributes.find(name).value_or(""));
    };
    OpcRelationship relationship{attribute("Id"), UsualAddress(attribute("Type")), attribute("Target")};
    const std::string mode = attribute("TargetMode");
    relationship.isExternal =
        (!mode.empty() && StrCaseCmp(mode, "internal") != 0) || IsAddress(relationship.target);
    // One that begins with "#" is a place in the document itself.
    if (!relationship.isExternal && !relationship.target.starts_with('#')) {
        relationship.target = ResolvePartName(m_sourcePart, relationship.target);
    }
    addRelationship(std::move(relationship));
}

void OpcRelationshipList::write(CStream& part) const {
    XmlWriter xml(part, "Relationships");
    xml.root().addNamespace(DefaultNamespace::relationships);
    for (const OpcRelationship& relationship : m_all) {
        bool isPart = !relationship.isExternal && !relationship.target.starts_with('#');
        std::string target =
            isPart ? RelativePartName(m_sourcePart, relationship.target) : relationship.target;
        XmlElementNode& element = xml.root().addChildElement("Relationship");
        element.addAttribute("Id", relationship.id)
            .addAttribute("Type", relationship.type)
            .addAttribute("Target", target);
        if (relationship.isExternal) element.addAttribute("TargetMode", "External");
    }
    xml.write();
}

}  // namespace kx
