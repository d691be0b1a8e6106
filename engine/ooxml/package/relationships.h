// The relationships between the parts of a package. Each part has its own list, stored in a relationships
// part beside it; the package as a whole has one too.
#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/common/xml/element_handler.h"

namespace kx {

// The type of a relationship that the office formats define: they differ in the last word, "slide" or
// "image".
std::string OfficeRelationshipType(std::string_view kind);

struct OpcRelationship {
    std::string id;
    std::string type;
    // The full name of a part or, for an external target, the address as it is written.
    std::string target;
    bool isExternal = false;

    // Files of the standard's strict form write the office types in another way, which counts as the same.
    bool hasType(std::string_view wanted) const;
    friend bool operator==(const OpcRelationship&, const OpcRelationship&) = default;
};

// Reads a relationships part, as its handler, and writes one. The relationships keep their address.
class OpcRelationshipList : public ElementHandler {
public:
    // `sourcePart` is the part whose links these are: in the file their targets are relative to it. Empty for
    // the package.
    explicit OpcRelationshipList(std::string sourcePart = {}) : m_sourcePart(std::move(sourcePart)) {}

    const std::deque<OpcRelationship>& all() const { return m_all; }
    // Null when there is none.
    const OpcRelationship* findById(std::string_view id) const;
    const OpcRelationship* findFirstByType(std::string_view type) const;
    std::vector<const OpcRelationship*> getRelationshipsByType(std::string_view type) const;

    // Without an id, or with one that is taken, it gets the first free one of "rId1", "rId2" and so on.
    const OpcRelationship& addRelationship(OpcRelationship relationship);

    // The order does not matter.
    friend bool operator==(const OpcRelationshipList& a, const OpcRelationshipList& b);

    void startElement(ElementEvent& event) override;
    void write(CStream& part) const;

private:
    std::string m_sourcePart;
    std::deque<OpcRelationship> m_all;
    std::unordered_map<std::string, size_t> m_byId;
    int m_lastNumber = 0;  // of the last id that addRelationship made
};

}  // namespace kx
