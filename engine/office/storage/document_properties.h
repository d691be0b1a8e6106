// What a file says of itself beside its text: title, author, dates, and the entries that its author added.
// Any format's reader gives them in this form, and any writer that has a place for them takes it.
#pragma once

#include <map>
#include <string>
#include <vector>

namespace kx {

class CompoundFile;
class CompoundFileWriter;

// By the names of their elements in a package: "dc:title", "dcterms:created".
using CoreProperties = std::map<std::string, std::string>;

struct CustomProperty {
    std::string name;
    std::string type;  // as a package has it: "lpwstr", "i4", "r8", "bool" or "filetime"
    std::string value;

    friend bool operator==(const CustomProperty&, const CustomProperty&) = default;
};

struct DocumentProperties {
    CoreProperties core;
    std::string company;
    std::string manager;
    std::vector<CustomProperty> custom;

    bool isEmpty() const { return core.empty() && company.empty() && manager.empty() && custom.empty(); }
};

// ---- Binary documents have them in two streams of property sets ([MS-OSHARED] 2.3.3). Those of packages are
// the business of ooxml/writer/document_properties.h.

// A damaged set costs only itself.
DocumentProperties ReadSummaryStreams(const CompoundFile& file);
void AddSummaryStreams(const DocumentProperties& properties, CompoundFileWriter& file);

}  // namespace kx
