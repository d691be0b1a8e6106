// The XML parts of a package as text.
#pragma once

#include <string>
#include <string_view>

namespace kx {

class OpcPackage;

// Converts the part to UTF-8.
std::string ReadXmlPart(const OpcPackage& package, const std::string& name);
// Returns a part of a presentation with declarations of the prefixes "a", "r" and "p", which the writer uses.
std::string WithNamespaces(std::string_view document);

}  // namespace kx
