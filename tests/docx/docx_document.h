// Word-processor packages for tests, from pieces of XML, and the documents that are read from them.
#pragma once

#include <map>
#include <string>

#include "engine/common/stream/text_bytes.h"
#include "engine/common/zip/zip_writer.h"
#include "engine/ooxml/docx_reader/filter.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/model/document.h"

namespace kx {

// What is within the root of each part, by the part's kind: "document" for the body, "styles",
// "numbering", "header1" and so on. The kind is also the id of its relationship. "image" is a picture's
// bytes, "aFChunk" those of an embedded file, "hyperlink" an address.
using DocxParts = std::map<std::string, std::string>;

// As programs write them. Without these a file is read as well, but no save takes it over word by word.
constexpr const char* kDeclarations =
    " xmlns:w='http://schemas.openxmlformats.org/wordprocessingml/2006/main'"
    " xmlns:r='http://schemas.openxmlformats.org/officeDocument/2006/relationships'"
    " xmlns:w14='http://schemas.microsoft.com/office/word/2010/wordml'";

// `items` go into the archive as they are, by their names.
inline std::shared_ptr<CStream> BuildDocx(const DocxParts& parts, const DocxParts& items = {},
                                          const std::string& declarations = "") {
    auto archive = std::make_shared<CMemStream>();
    ZipWriter writer(*archive);
    auto add = [&](const std::string& name, const std::string& text) {
        CMemStream part(AsBytes(text));
        writer.add(name, part);
    };
    auto link = [](const std::string& id, const std::string& kind, const std::string& target) {
        return "<Relationship Id='" + id + "' Type='" + OfficeRelationshipType(kind) + "' Target='" + target +
               "'" + (kind == "hyperlink" ? " TargetMode='External'/>" : "/>");
    };
    std::string links;
    for (const auto& [id, content] : parts) {
        const std::string kind = id.substr(0, id.find_first_of("0123456789"));
        const std::string part = kind == "image"     ? "media/" + id + ".png"
                                 : kind == "aFChunk" ? id + ".bin"
                                                     : id + ".xml";
        links += link(id, kind, kind == "hyperlink" ? content : part);
        const std::string root = kind == "header" ? "hdr" : kind == "footer" ? "ftr" : kind;
        const std::string inner = kind == "document" ? "<w:body>" + content + "</w:body>" : content;
        add("word/" + part, kind == "image" || kind == "aFChunk"
                                ? content
                                : "<w:" + root + declarations + ">" + inner + "</w:" + root + ">");
    }
    add("[Content_Types].xml", "<Types/>");
    if (!items.contains("_rels/.rels"))
        add("_rels/.rels",
            "<Relationships>" + link("main", "officeDocument", "word/document.xml") + "</Relationships>");
    add("word/_rels/document.xml.rels", "<Relationships>" + links + "</Relationships>");
    for (const auto& [name, content] : items) add(name, content);
    writer.finish();
    return archive;
}

// With its reader, which has read nothing yet.
inline std::unique_ptr<CWpDocument> OpenDocx(std::shared_ptr<CStream> archive) {
    auto document = std::make_unique<CWpDocument>();
    initDocument(*document, DocumentType::docx);
    document->m_pDocFilter = OpenDocxPackage(*document, std::make_unique<OpcPackage>(std::move(archive)));
    return document;
}

// Read to its end, and not laid out: each paragraph is one line.
inline std::unique_ptr<CWpDocument> ReadDocx(const DocxParts& parts) {
    std::unique_ptr<CWpDocument> document = OpenDocx(BuildDocx(parts));
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    return document;
}

inline std::string R(const std::string& text, const std::string& props = "") {
    return "<w:r><w:rPr>" + props + "</w:rPr><w:t>" + text + "</w:t></w:r>";
}

// `content` is XML, or a plain text.
inline std::string P(const std::string& content, const std::string& props = "") {
    return "<w:p><w:pPr>" + props + "</w:pPr>" + (content.starts_with('<') ? content : R(content)) + "</w:p>";
}

inline std::string Val(const std::string& element, const std::string& value) {
    return "<w:" + element + " w:val='" + value + "'/>";
}

}  // namespace kx
