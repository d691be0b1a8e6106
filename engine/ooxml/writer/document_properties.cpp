/*
 * Reads the core, extended and custom properties of a package into one DocumentProperties and
 * writes each kind to a part of its own. For reading, one handler type serves all three parts and
 * sorts values by element name. For writing, a part is related to the package, opened as a stream
 * and filled through an XmlWriter. The custom part takes two calls: OpenCustomPart gives the
 * stream that WriteCustomPart fills.
 */
#include "engine/ooxml/writer/document_properties.h"

#include <algorithm>

#include "engine/common/xml/xml_values.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/writer/opc_writer.h"

namespace kx {

namespace {

constexpr const char* kCoreRelationship =
    "http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties";
// The reader compares only the local names, so a file may use other prefixes, but it stores the
// names as spelled here. WriteCorePart uses them as element names and declares these prefixes.
constexpr std::string_view kCoreElements[] = {
    "dc:title",       "dc:subject",  "dc:creator",  "dc:description",   "dc:identifier",
    "dc:language",    "cp:keywords", "cp:category", "cp:contentStatus", "cp:lastModifiedBy",
    "cp:lastPrinted", "cp:revision", "cp:version",  "dcterms:created",  "dcterms:modified"};

// Reads all three parts, since the names of their elements are distinct.
class PropertiesReader : public ElementHandler {
public:
    explicit PropertiesReader(DocumentProperties& properties) : m_properties(properties) {}

    void startElement(ElementEvent& event) override {
        if (XmlLocalName(event.name) != "property") return;
        // Only the name is known yet. Type and value stay empty until the element inside the
        // property ends.
        m_properties.custom.push_back({std::string(AttributeReader(event).text("name"))});
        m_isCustom = true;
    }
    void endElement(ElementEvent& event) override {
        const std::string_view name = XmlLocalName(event.name);
        // Around the value of a property stand at most the blanks of an indented file.
        if (name == "property") m_isCustom = false;
        // An empty value returns here as well, so its property keeps an empty type and
        // ReadDocumentProperties removes it.
        if (event.text.empty() || name == "property") return;
        // The value's element ends before its property does: for a vt:lpwstr with the text "x",
        // the type becomes "lpwstr" and the value "x". Returning keeps custom values away from the
        // names below.
        if (m_isCustom) return takeCustom(name, event.text);
        if (name == "Company") m_properties.company = event.text;
        if (name == "Manager") m_properties.manager = event.text;
        for (std::string_view element : kCoreElements)
            if (XmlLocalName(element) == name) m_properties.core.emplace(element, event.text);
    }

private:
    void takeCustom(std::string_view type, std::string_view value) {
        // The last entry is the one that startElement added for the open property; m_isCustom
        // ensures that it exists.
        m_properties.custom.back().type = type;
        m_properties.custom.back().value = value;
    }

    DocumentProperties& m_properties;
    bool m_isCustom = false;
};

}  // namespace

DocumentProperties ReadDocumentProperties(OpcPackage& package) {
    constexpr std::string_view kKinds[] = {"/core-properties", "/extended-properties", "/custom-properties"};
    DocumentProperties properties;
    for (const OpcRelationship& link : package.relationshipsOf().all()) {
        // Only the end of the type is compared, as the address before it differs between variants
        // of the format.
        const bool isWanted =
            std::ranges::any_of(kKinds, [&](std::string_view kind) { return link.type.ends_with(kind); });
        // Each part gets a fresh reader, so no open property carries over, but all of them fill
        // the same `properties`.
        PropertiesReader reader(properties);
        // The target of an external link is not an item of the package.
        if (isWanted && !link.isExternal) package.parseItem(link.target, {&reader});
    }
    // Properties without a simple value, such as lists.
    std::erase_if(properties.custom, [](const CustomProperty& property) { return property.type.empty(); });
    return properties;
}

CoreProperties DefaultCoreProperties() { return {{"dc:creator", "User"}, {"cp:lastModifiedBy", "User"}}; }

void WriteCorePart(CStream& part, const CoreProperties& properties) {
    XmlWriter xml(part, "cp:coreProperties");
    XmlElementNode& root = xml.root();
    for (const char* prefix : {"xmlns:cp", "xmlns:dc", "xmlns:dcterms", "xmlns:dcmitype", "xmlns:xsi"})
        root.addNamespace(prefix);
    for (const auto& [name, text] : properties) {
        XmlElementNode& element = root.addChildElement(name).addText(text);
        // The format requires this type on the created and modified dates. cp:lastPrinted has
        // another prefix and gets none.
        if (name.starts_with("dcterms:")) element.addAttribute("xsi:type", "dcterms:W3CDTF");
    }
    xml.write();
}

void writeCoreProps(OpcWriter& package, const CoreProperties& properties) {
    // The empty source in the relation stands for the package itself, where ReadDocumentProperties
    // looks for the link.
    const std::string part = "docProps/core.xml";
    package.relate("", kCoreRelationship, part);
    WriteCorePart(package.openPart(part, "application/vnd.openxmlformats-package.core-properties+xml"),
                  properties);
}

void AddCompany(XmlElementNode& appProperties, const DocumentProperties& properties) {
    // Empty text writes no element. The reader skips empty elements too, so both forms read back
    // the same.
    if (!properties.manager.empty()) appProperties.addChildElement("Manager").addText(properties.manager);
    if (!properties.company.empty()) appProperties.addChildElement("Company").addText(properties.company);
}

void WriteAppProperties(OpcWriter& package, const std::function<void(XmlElementNode&)>& addFigures,
                        const DocumentProperties& properties) {
    const std::string part = "docProps/app.xml";
    package.relate("", OfficeRelationshipType("extended-properties"), part);
    XmlWriter xml(package.openPart(part, OfficeContentType("extended-properties+xml")), "Properties");
    XmlElementNode& root =
        xml.root().addNamespace(DefaultNamespace::extendedProperties).addNamespace("xmlns:vt");
    root.addChildElement("Application").addText("Kestrin Office");
    root.addChildElement("DocSecurity").addText("0");
    root.addChildElement("ScaleCrop").addText("false");
    // The caller adds its own elements here, while the root can still take children; they must be
    // there before write() is called. The vt prefix is declared for them, as the fixed elements do
    // not use it.
    addFigures(root);
    AddCompany(root, properties);
    for (const char* name : {"LinksUpToDate", "SharedDoc", "HyperlinksChanged"})
        root.addChildElement(name).addText("false");
    root.addChildElement("AppVersion").addText("12.0000");
    xml.write();
}

CStream& OpenCustomPart(OpcWriter& package) {
    const std::string part = "docProps/custom.xml";
    package.relate("", OfficeRelationshipType("custom-properties"), part);
    // The stream has no content yet; the caller must still write the root element, for instance
    // with WriteCustomPart.
    return package.openPart(part, OfficeContentType("custom-properties+xml"));
}

void WriteCustomPart(CStream& part, const std::vector<CustomProperty>& properties) {
    XmlWriter xml(part, "Properties");
    xml.root().addNamespace(DefaultNamespace::customProperties).addNamespace("xmlns:vt");
    // Ids start at 2, because 0 and 1 are reserved, and must be unique: three properties get 2, 3
    // and 4. The type has no prefix, as the reader took it off, so "lpwstr" becomes "vt:lpwstr"
    // again. It must not be empty, or the element would have no local name.
    for (int32_t id = 2; const CustomProperty& property : properties)
        xml.root()
            .addChildElement("property")
            .addAttribute("fmtid", "{D5CDD505-2E9C-101B-9397-08002B2CF9AE}")
            .addIntAttribute("pid", id++)
            .addAttribute("name", property.name)
            .addChildElement("vt:" + property.type)
            .addText(property.value);
    xml.write();
}

}  // namespace kx
