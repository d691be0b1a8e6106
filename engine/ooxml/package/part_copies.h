// Parts that go from one package into another as they are, with all that they lead to.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>

#include "engine/ooxml/package/relationships.h"

namespace kx {

class CStream;
class OpcPackage;

// The package that takes them.
struct PartReceiver {
    std::function<std::string(const std::string& original)> newName;
    std::function<void(const std::string& name, const std::string& contentType, CStream& bytes)> addPart;
    std::function<void(const std::string& source, OpcRelationship link)> addLink;
};

// The names there of what was copied already, by the package and the PartKey that it came from.
using PartCopies = std::map<std::pair<const OpcPackage*, std::string>, std::string>;

// Answers the part's new name. Links keep their ids. Throws DamagedData for a part that cannot be read.
std::string CopyPart(OpcPackage& from, const std::string& part, PartCopies& copies,
                     const PartReceiver& receiver);

}  // namespace kx
