// An XLSX package written as one text: a line "--- name" begins each part. The links between the usual parts
// are given, unless the text has its own.
#pragma once

#include <map>
#include <sstream>

#include "engine/common/stream/text_bytes.h"
#include "engine/common/zip/zip_writer.h"
#include "engine/ooxml/package/relationships.h"

namespace kx {

// Returns the archive as a stream at its beginning. Parts that the text doesn't mention keep the
// contents given here, and the links may name parts that are absent.
inline std::shared_ptr<CStream> PackageOfText(std::string_view text) {
    // The target's name is the relationship's id too, so a workbook refers to its first sheet as
    // "one".
    const auto links = [](std::initializer_list<std::pair<const char*, const char*>> targets) {
        std::string xml = "<Relationships>";
        for (auto [kind, name] : targets)
            xml += "<Relationship Id='" + std::string(name) + "' Type='" + OfficeRelationshipType(kind) +
                   "' Target='" + name + "'/>";
        return xml + "</Relationships>";
    };
    std::map<std::string, std::string> parts = {
        {"[Content_Types].xml", "<Types/>"},
        {"_rels/.rels", links({{"officeDocument", "book"}, {"extended-properties", "app"}})},
        {"_rels/book.rels", links({{"worksheet", "one"},
                                   {"worksheet", "two"},
                                   {"styles", "styles"},
                                   {"sharedStrings", "strings"},
                                   {"theme", "theme"},
                                   {"externalLink", "link"}})},
        {"_rels/one.rels", links({{"comments", "comments"}})},
    };
    std::istringstream lines{std::string(text)};
    // Takes what stands before the first heading, such as an empty first line.
    std::string name = "unused";
    for (std::string line; std::getline(lines, line);) {
        // A heading empties its part, which is how the text replaces one given above. Lines are
        // joined without their breaks, so attributes on separate lines need a space between them.
        if (line.starts_with("--- ") && line.size() > 4)
            parts[name = line.substr(4)].clear();
        else
            parts[name] += line;
    }
    auto archive = std::make_shared<CMemStream>();
    ZipWriter writer(*archive);
    for (const auto& [part, xml] : parts) {
        CMemStream content(AsBytes(xml));
        writer.add(part, content);
    }
    writer.finish();
    archive->seek(0);
    return archive;
}

}  // namespace kx
