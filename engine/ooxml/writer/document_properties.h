// The parts in "docProps": who made a package and when, and what else its author says of it
// (ECMA-376 15.2.12).
#pragma once

#include <functional>

#include "engine/office/storage/document_properties.h"

namespace kx {

class CStream;
class OpcPackage;
class OpcWriter;
class XmlElementNode;

// Empty for a package without them.
DocumentProperties ReadDocumentProperties(OpcPackage& package);

// A fixed author and date.
CoreProperties DefaultCoreProperties();
constexpr const char* kDefaultCompany = "ZEPHALIND, Inc.";

void writeCoreProps(OpcWriter& package, const CoreProperties& properties = DefaultCoreProperties());
// `addFigures` adds what is particular to the kind of document: its pages, or the titles of its sheets.
void WriteAppProperties(OpcWriter& package, const std::function<void(XmlElementNode&)>& addFigures,
                        const DocumentProperties& properties = {.company = kDefaultCompany});

CStream& OpenCustomPart(OpcWriter& package);

// ---- The content of a part alone
void WriteCorePart(CStream& part, const CoreProperties& properties);
void WriteCustomPart(CStream& part, const std::vector<CustomProperty>& properties);
void AddCompany(XmlElementNode& appProperties, const DocumentProperties& properties);

}  // namespace kx
