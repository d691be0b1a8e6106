// Copies a part from one package to another, with all targets of its relationships. They stay unchanged, but
// charts say what depends on their package (chart_lines.h).
#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>

#include "engine/ooxml/package/relationships.h"

namespace kx {

class CStream;
class OpcPackage;

// The target package.
struct PartReceiver {
    std::function<std::string(const std::string& original)> newName;
    std::function<void(const std::string& name, const std::string& contentType, CStream& bytes)> addPart;
    std::function<void(const std::string& source, OpcRelationship link)> addLink;
};

// The names in the target of the parts copied so far, by source package and PartKey.
using PartCopies = std::map<std::pair<const OpcPackage*, std::string>, std::string>;

// Returns the part's new name. Relationships keep their ids. Throws DamagedData for an unreadable part.
// Pictures and workbooks to which the part leads are copied as far as they can be read.
std::string CopyPart(OpcPackage& from, const std::string& part, PartCopies& copies,
                     const PartReceiver& receiver);

}  // namespace kx
