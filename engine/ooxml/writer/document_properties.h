// The two parts in "docProps" that say who made a package.
#pragma once

#include <functional>
#include <map>
#include <string>

namespace kx {

class OpcWriter;
class XmlElementNode;

// The texts of the core part, by the names of their elements: "dc:title", "dcterms:created".
using CoreProperties = std::map<std::string, std::string>;
// A fixed author and date.
CoreProperties DefaultCoreProperties();

void writeCoreProps(OpcWriter& package, const CoreProperties& properties = DefaultCoreProperties());
// `addFigures` adds what is particular to the kind of document: its pages, or the titles of its sheets.
void WriteAppProperties(OpcWriter& package, const std::function<void(XmlElementNode&)>& addFigures);

}  // namespace kx
