// The XML parts of a package as text.
#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace kx {

class CStream;
class OpcPackage;

// An XML part in the usual form (usual_xml.h), as handlers get it.
std::unique_ptr<CStream> OpenXmlPart(const OpcPackage& package, const std::string& name);
// The same as text, with characters that XML does not allow replaced.
std::string ReadXmlPart(const OpcPackage& package, const std::string& name);
// The bytes of any part for a copy of the package, where strict parts get the usual form.
std::unique_ptr<CStream> OpenForCopy(const OpcPackage& package, const std::string& part);
// Whether an attribute has this id as its value.
bool NamesRelationship(std::string_view xml, const std::string& id);
// Holds a copy of the text.
std::unique_ptr<CStream> StreamOf(std::string_view text);
// Returns a part of a presentation with declarations of the prefixes "a", "r" and "p", which the writer uses.
std::string WithNamespaces(std::string_view document);

}  // namespace kx
