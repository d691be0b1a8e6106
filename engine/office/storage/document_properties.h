// The properties of a document: title, author, dates, and the custom ones that its author added. The readers
// and writers of all formats use this form.
#pragma once

#include <map>
#include <string>
#include <vector>

namespace kx {

class CompoundFile;
class CompoundFileWriter;

// By the names of their elements in a package: "dc:title", "dcterms:created".
using CoreProperties = std::map<std::string, std::string>;

// In UTC, as the dates above.
std::string CurrentTimeText();
// The same as a VT_FILETIME.
uint64_t CurrentFileTime();
// For a new file: it was changed now, and made now if nothing tells otherwise.
CoreProperties MadeNow(CoreProperties properties);
// For a file that was edited, if it tells of its last change.
CoreProperties ChangedNow(CoreProperties properties);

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

// ---- Binary documents have them in two streams of property sets ([MS-OSHARED] 2.3.3). For packages see
// ooxml/writer/document_properties.h.

// When one set is damaged, the other is still read.
DocumentProperties ReadSummaryStreams(const CompoundFile& file);
// For a new file.
void AddSummaryStreams(const DocumentProperties& properties, CompoundFileWriter& file);

}  // namespace kx
