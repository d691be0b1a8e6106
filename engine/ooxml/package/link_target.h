// Where a link leads.
#pragma once

#include "engine/ooxml/package/relationships.h"

namespace kx {

// Else it leads out of the package, or to a place in the document itself, which begins with "#".
inline bool LeadsToPart(const OpcRelationship& link) {
    return !link.isExternal && !link.target.starts_with('#');
}

}  // namespace kx
