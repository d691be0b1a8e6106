// Small packages for tests, given as the texts of their parts.
#pragma once

#include <map>
#include <string>

#include "engine/common/zip/zip_writer.h"
#include "engine/ooxml/package/package.h"
#include "tests/support/independent.h"

namespace kx {

using Parts = std::map<std::string, std::string>;

inline std::string BuildPackage(const Parts& parts) {
    CMemStream archive;
    ZipWriter writer(archive);
    for (const auto& [name, text] : parts) {
        CMemStream part(BytesOf(text));
        writer.add(name, part);
    }
    writer.finish();
    return {archive.getBuffer().begin(), archive.getBuffer().end()};
}

// A relationships part from lines of "id kind target"; a target with ":" leads out of the package.
inline std::string Links(const std::string& lines) {
    std::istringstream in(lines);
    std::string xml = "<Relationships>", id, kind, target;
    while (in >> id >> kind >> target) {
        xml += "<Relationship Id=\"" + id + "\" Type=\"" + OfficeRelationshipType(kind) + "\" Target=\"" +
               target + "\"" + (target.find(':') == std::string::npos ? "" : " TargetMode=\"External\"") +
               "/>";
    }
    return xml + "</Relationships>";
}

}  // namespace kx
