// Which relationships of a slide lead from its shapes.
#pragma once

#include <cstdint>
#include <set>
#include <string>

namespace kx {
class OpcPackage;
}

namespace kx::pptx {

// The ids of those that only these shapes of the part have.
std::set<std::string> findLinksOnlyOf(const OpcPackage& package, const std::string& part,
                                      const std::set<uint32_t>& shapes);

}  // namespace kx::pptx
