// The parts in "docProps" (ECMA-376 15.2.12).
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/xwp/model/document.h"

namespace kx::docx_writer {

namespace {

constexpr std::string_view kCoreElements[] = {
    "dc:title",       "dc:subject",  "dc:creator",  "dc:description",   "dc:identifier",
    "dc:language",    "cp:keywords", "cp:category", "cp:contentStatus", "cp:lastModifiedBy",
    "cp:lastPrinted", "cp:revision", "cp:version",  "dcterms:created",  "dcterms:modified"};

// Reads title, author, dates and the like.
class CorePropertiesReader : public ElementHandler {
public:
    CoreProperties properties;

    void startElement(ElementEvent&) override {}
    void endElement(ElementEvent& event) override {
        for (std::string_view name : kCoreElements)
            if (XmlLocalName(name) == XmlLocalName(event.name) && !event.text.empty())
                properties.emplace(name, event.text);
    }
};

// Empty when the source has no such part.
std::string FindPropertiesPart(const DocxWriter& save, std::string_view kind) {
    if (!save.source) return {};
    for (const OpcRelationship& link : save.source->relationshipsOf().all())
        if (link.type.ends_with(kind) && !link.isExternal && save.source->hasItem(link.target))
            return link.target;
    return {};
}

void WriteCore(DocxWriter& save) {
    const std::string own = FindPropertiesPart(save, "/core-properties");
    CorePropertiesReader reader;
    if (!own.empty()) save.source->parseItem(own, {&reader});
    if (reader.properties.empty()) {
        reader.properties = DefaultCoreProperties();
        reader.properties.insert({{"cp:revision", "2"}, {"cp:version", "1"}});
    }
    writeCoreProps(save.pkg, reader.properties);
}

void AddFigures(XmlElementNode& properties, int32_t pageCount) {
    properties.addChildElement("Pages").addText(std::to_string(pageCount));
    for (const char* name : {"Words", "Characters", "CharactersWithSpaces", "TotalTime", "MMClips"})
        properties.addChildElement(name).addText("0");
    for (const char* name : {"Lines", "Paragraphs"}) properties.addChildElement(name).addText("1");

    auto addVector = [&](const char* name, int32_t size, const char* type) -> XmlElementNode& {
        return properties.addChildElement(name)
            .addChildElement("vt:vector")
            .addIntAttribute("size", size)
            .addAttribute("baseType", type);
    };
    XmlElementNode& headings = addVector("HeadingPairs", 2, "variant");
    headings.addChildElement("vt:variant").addChildElement("vt:lpstr").addText("제목");
    headings.addChildElement("vt:variant").addChildElement("vt:i4").addText("1");
    addVector("TitlesOfParts", 1, "lpstr").addChildElement("vt:lpstr").addText("Title text");
}

// The source's stay, unless they cannot be read.
void WriteCustom(DocxWriter& save) {
    const std::string name = "docProps/custom.xml", own = FindPropertiesPart(save, "/custom-properties");
    save.pkg.relate("", OfficeRelationshipType("custom-properties"), name);
    CStream& part = save.pkg.openPart(name, OfficeContentType("custom-properties+xml"));
    if (CorePropertiesReader check; !own.empty() && save.source->parseItem(own, {&check})) {
        const std::unique_ptr<CStream> bytes = save.source->openItem(own);
        return part.copyFrom(*bytes, bytes->getSize());
    }
    XmlWriter xml(part, "Properties");
    xml.root().addNamespace(DefaultNamespace::customProperties).addNamespace("xmlns:vt");
    xml.write();
}

}  // namespace

void WriteProperties(DocxWriter& save) {
    WriteAppProperties(save.pkg, [&](XmlElementNode& properties) {
        AddFigures(properties, save.document.m_Pages.getCount());
    });
    WriteCore(save);
    WriteCustom(save);
}

}  // namespace kx::docx_writer
