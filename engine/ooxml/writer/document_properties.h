// The two parts in "docProps" that say who made a package. Nothing in the core part comes from the document.
#pragma once

#include <functional>

namespace kx {

class OpcWriter;
class XmlElementNode;

void WriteCoreProperties(OpcWriter& package);
// `addFigures` adds what is particular to the kind of document: its pages, or the titles of its sheets.
void WriteAppProperties(OpcWriter& package, const std::function<void(XmlElementNode&)>& addFigures);

}  // namespace kx
