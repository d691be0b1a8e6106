// The parts in "docProps": the author, dates and other properties of a document (ECMA-376 15.2.12).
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

// Of a document that tells nothing of itself.
CoreProperties DefaultCoreProperties();
constexpr const char* kDefaultCompany = "ZEPHALIND, Inc.";

void writeCoreProps(OpcWriter& package, const CoreProperties& properties);
// `addFigures` adds the properties specific to the kind of document: its number of pages, or the titles of
// its sheets.
void WriteAppProperties(OpcWriter& package, const std::function<void(XmlElementNode&)>& addFigures,
                        const DocumentProperties& properties = {.company = kDefaultCompany});

CStream& OpenCustomPart(OpcWriter& package);

// ---- Only the content of a part
void WriteCorePart(CStream& part, const CoreProperties& properties);
void WriteCustomPart(CStream& part, const std::vector<CustomProperty>& properties);
void AddCompany(XmlElementNode& appProperties, const DocumentProperties& properties);

}  // namespace kx
