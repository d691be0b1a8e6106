// The parts in "docProps" (ECMA-376 15.2.12).
#include <algorithm>

#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"

namespace kx::docx_writer {

namespace {

// Only the page count is taken from the document. The other elements get fixed numbers, 0 or 1.
void AddFigures(XmlElementNode& properties, int32_t pageCount) {
    properties.addChildElement("Pages").addText(std::to_string(pageCount));
    for (const char* name : {"Words", "Characters", "CharactersWithSpaces", "TotalTime", "MMClips"})
        properties.addChildElement(name).addText("0");
    for (const char* name : {"Lines", "Paragraphs"}) properties.addChildElement(name).addText("1");

    // Answers the inner "vt:vector", not the element of that name around it, so that the callers
    // can add entries to it. The size must be the number of entries that they add.
    auto addVector = [&](const char* name, int32_t size, const char* type) -> XmlElementNode& {
        return properties.addChildElement(name)
            .addChildElement("vt:vector")
            .addIntAttribute("size", size)
            .addAttribute("baseType", type);
    };
    // The two variants are one pair, a heading and how many titles stand under it. Its 1 must
    // therefore agree with the single entry of "TitlesOfParts".
    XmlElementNode& headings = addVector("HeadingPairs", 2, "variant");
    headings.addChildElement("vt:variant").addChildElement("vt:lpstr").addText("제목");
    headings.addChildElement("vt:variant").addChildElement("vt:i4").addText("1");
    addVector("TitlesOfParts", 1, "lpstr").addChildElement("vt:lpstr").addText("Title text");
}

// The part of the original package is copied, unless it cannot be read.
void WriteCustom(DocxWriter& save, const std::vector<CustomProperty>& properties) {
    CStream& part = OpenCustomPart(save.pkg);
    const std::string kind = OfficeRelationshipType("custom-properties");
    // WriteProperties comes here only when the file is not taken over, but its package may still
    // be there. A null `own` stands for no package, no custom properties in the model, or no such
    // relationship.
    const OpcRelationship* own =
        save.source && !properties.empty() ? save.source->relationshipsOf().findFirstByType(kind) : nullptr;
    if (!own) return WriteCustomPart(part, properties);
    const std::unique_ptr<CStream> bytes = OpenForCopy(*save.source, own->target);
    part.copyFrom(*bytes, bytes->getSize());
}

}  // namespace

// The properties of the source file are copied, except the time of its last change, a picture of its first
// page, which may look different now, and signatures.
static void CopyProperties(DocxWriter& save) {
    OpcPackage& source = save.file.package();
    for (const OpcRelationship& link : source.relationshipsOf().all()) {
        // The main part and the core properties are left out because they are written separately;
        // copying them too would relate them twice.
        constexpr std::string_view kOthers[] = {"officeDocument", "thumbnail", "origin", "core-properties"};
        // The last word of the type, so ".../extended-properties" gives "extended-properties".
        // Without a slash, npos + 1 is 0 and the whole type is compared.
        const std::string_view kind = std::string_view(link.type).substr(link.type.rfind('/') + 1);
        if (!link.isExternal && std::ranges::count(kOthers, kind) == 0 && source.hasItem(link.target))
            save.pkg.relate("", link.type, save.pkg.copyPart(source, link.target), link.id);
    }
    if (const CoreProperties core = ReadDocumentProperties(source).core; !core.empty())
        writeCoreProps(save.pkg, ChangedNow(core));
}

void WriteProperties(DocxWriter& save) {
    if (save.file) return CopyProperties(save);
    const DocumentFilter* reader = save.document.m_pDocFilter.get();
    DocumentProperties properties = reader ? reader->properties() : DocumentProperties();
    // Tested before the core properties get their defaults, so it sees only what the reader
    // delivered.
    if (properties.isEmpty()) properties.company = kDefaultCompany;
    if (properties.core.empty()) {
        properties.core = DefaultCoreProperties();
        properties.core.insert({{"cp:revision", "2"}, {"cp:version", "1"}});
    }
    const auto addFigures = [&](XmlElementNode& figures) {
        AddFigures(figures, save.document.m_Pages.getCount());
    };
    WriteAppProperties(save.pkg, addFigures, properties);
    writeCoreProps(save.pkg, MadeNow(properties.core));
    WriteCustom(save, properties.custom);
}

}  // namespace kx::docx_writer
