// The last rows of tables, for which a table style can have a format of its own. A row is only
// known to be the last when its table ends, after its text has been read. So a part is parsed a second time
// when a table needs this; few do.
#pragma once

#include <cstddef>
#include <string>
#include <unordered_map>
#include <unordered_set>

namespace kx {
class OpcPackage;
}

namespace kx::docx {

class DocxLastRows {
public:
    explicit DocxLastRows(const OpcPackage& package) : m_package(package) {}

    // Whether the w:tr whose tag starts there (SaxReaderContext::tagStart) is the last that its table keeps.
    // May yield.
    bool contains(const std::string& partName, size_t tagStart);

private:
    using TagStarts = std::unordered_set<size_t>;

    const OpcPackage& m_package;
    std::unordered_map<std::string, TagStarts> m_byPart;
};

}  // namespace kx::docx
