#include "engine/ooxml/writer/document_properties.h"

#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/writer/opc_writer.h"

namespace kx {

CoreProperties DefaultCoreProperties() {
    constexpr const char* kDate = "2010-06-21T07:17:39Z";
    return {{"dc:creator", "User"},
            {"cp:lastModifiedBy", "User"},
            {"dcterms:created", kDate},
            {"dcterms:modified", kDate}};
}

void writeCoreProps(OpcWriter& package, const CoreProperties& properties) {
    const std::string part = "docProps/core.xml";
    package.relate(
        "", "http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties", part);
    XmlWriter xml(package.openPart(part, "application/vnd.openxmlformats-package.core-properties+xml"),
                  "cp:coreProperties");
    XmlElementNode& root = xml.root();
    for (const char* prefix : {"xmlns:cp", "xmlns:dc", "xmlns:dcterms", "xmlns:dcmitype", "xmlns:xsi"})
        root.addNamespace(prefix);
    for (const auto& [name, text] : properties) {
        XmlElementNode& element = root.addChildElement(name).addText(text);
        if (name.starts_with("dcterms:")) element.addAttribute("xsi:type", "dcterms:W3CDTF");
    }
    xml.write();
}

void WriteAppProperties(OpcWriter& package, const std::function<void(XmlElementNode&)>& addFigures) {
    const std::string part = "docProps/app.xml";
    package.relate("", OfficeRelationshipType("extended-properties"), part);
    XmlWriter xml(package.openPart(part, OfficeContentType("extended-properties+xml")), "Properties");
    XmlElementNode& root =
        xml.root().addNamespace(DefaultNamespace::extendedProperties).addNamespace("xmlns:vt");
    root.addChildElement("Application").addText("Kestrin Office");
    root.addChildElement("DocSecurity").addText("0");
    root.addChildElement("ScaleCrop").addText("false");
    addFigures(root);
    root.addChildElement("Company").addText("ZEPHALIND, Inc.");
    for (const char* name : {"LinksUpToDate", "SharedDoc", "HyperlinksChanged"})
        root.addChildElement(name).addText("false");
    root.addChildElement("AppVersion").addText("12.0000");
    xml.write();
}

}  // namespace kx
