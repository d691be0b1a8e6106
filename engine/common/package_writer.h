// Saves a document that is a package: gathers its parts while they are written, and puts them as one zip
// archive in the place of the old file when all of them are there.
#pragma once

#include <string>
#include <vector>

#include "engine/common/file.h"
#include "engine/common/utf8_text.h"

namespace kx {

class PackageWriter {
public:
    // The stream takes the bytes of this part until the next one is opened.
    CStream& openPart(const std::string& name);
    // For a part that is a file already. It is read at the commit, and stays the caller's.
    void addFileEntry(const std::string& name, const std::string& path);
    bool hasPart(std::string_view name) const;

    // Whatever fails leaves the old file as it was. With a password the parts are encrypted.
    void commit(const Utf8Text& target, const std::string& password = {});

private:
    struct Part {
        std::string name;
        std::string file;  // empty for one that was written here
        size_t start = 0;  // in m_written
        size_t size = 0;
    };
    void endPart();

    std::vector<Part> m_parts;
    CFile m_written;  // the opened parts, one after the other
};

}  // namespace kx
