// Writes an OOXML package (Open Packaging Conventions). The caller writes the parts and adds their
// relationships; the relationship parts and the content types are generated. Part names do not begin with
// "/", and "" is the package itself.
//
//     OpcWriter package;
//     package.relate("", OfficeRelationshipType("officeDocument"), "xl/workbook.xml");
//     XmlWriter xml(package.openPart("xl/workbook.xml", kWorkbookType), "workbook");
//     ...
//     package.commit(path);
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "engine/common/zip/package_writer.h"
#include "engine/ooxml/package/content_types.h"
#include "engine/ooxml/package/part_copies.h"
#include "engine/ooxml/package/relationships.h"

namespace kx {

class OpcPackage;

// "application/vnd.openxmlformats-officedocument." and the rest.
std::string OfficeContentType(std::string_view rest);

class OpcWriter {
public:
    OpcWriter();

    // The stream can be written until the commit. For parts that are not XML, such as pictures, the type is
    // registered for the extension.
    CStream& openPart(const std::string& name, std::string contentType);
    // Or whether one is announced.
    bool hasPart(std::string_view name) const {
        return m_package.hasPart(name) || m_announced.contains(name);
    }
    // For a part that the caller may write later: no copy gets its name. Links to it are left out if it is
    // missing in the end.
    void announcePart(const std::string& name) { m_announced.insert(name); }
    // The same for one that takes the place of a part of another package: copies from there link to it.
    void announcePart(const std::string& name, const OpcPackage& from, const std::string& replaced);

    // Both return the id: the requested one if it is free, otherwise the next one from "rId1" on.
    std::string relate(const std::string& source, std::string type, std::string_view targetPart,
                       std::string id = {});
    std::string relateExternal(const std::string& source, std::string type, std::string address,
                               std::string id = {});

    // Copies a part of another package with all related parts, and returns its new name: `stem`, a number and
    // its extension. Throws DamagedData if it cannot be read.
    std::string copyPart(OpcPackage& from, const std::string& part, const std::string& stem);
    // The same, but a copy of its own with another text.
    std::string copyPart(OpcPackage& from, const std::string& part, const std::string& stem,
                         const std::string& text);
    // The same under its own name, if nothing has that yet.
    std::string copyPart(OpcPackage& from, const std::string& part);
    // The same, but a copy of its own each time, with the names that `newName` gives for those there.
    using NewName = std::function<std::string(const std::string&)>;
    std::string copyPart(OpcPackage& from, const std::string& part, const NewName& newName);

    // ---- For a package made from the parts of another one, which keep their names and relationship ids
    PackageWriter& files() { return m_package; }
    OpcRelationshipList& linksOf(const std::string& source) {
        return m_relationships.try_emplace(source, source).first->second;
    }
    void addContentTypes(const OpcContentTypes& types);

    // With a password the file is encrypted. Throws EngineError; the old file is then unchanged.
    void commit(const Utf8Text& target, std::u16string_view password = {});
    // The unencrypted archive, for a package inside a document.
    void write(CStream& output);

private:
    std::string copyPart(OpcPackage& from, const std::string& part, const NewName& newName,
                         PartCopies& copies, const std::string& text = {});
    NewName numbered(const std::string& stem) const;
    std::string add(const std::string& source, OpcRelationship relationship);
    void writeLists();

    PackageWriter m_package;
    CStream&
        m_contentTypesPart;  // opened first, for programs that detect the kind of a file by its first item
    OpcContentTypes m_contentTypes;
    std::map<std::string, OpcRelationshipList> m_relationships;
    PartCopies m_copies;
    std::set<std::string, std::less<>> m_announced;
};

}  // namespace kx
