// Saves a document that is a package: gathers its parts while they are written, and puts them as one zip
// archive in the place of the old file when all of them are there.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/stream/file.h"
#include "engine/common/text/utf8_text.h"

namespace kx {

class PackageWriter {
public:
    PackageWriter();
    ~PackageWriter();

    // The stream takes the bytes of the part, and can be written to until the commit. Several can be open at
    // once.
    CStream& openPart(const std::string& name);
    // For a part that is a file already. It is read at the commit, and stays the caller's.
    void addFileEntry(const std::string& name, const std::string& path);
    bool hasPart(std::string_view name) const;

    // Whatever fails leaves the old file as it was. With a password the parts are encrypted.
    void commit(const Utf8Text& target, const std::string& password = {});
    // The same archive, for a caller who wraps it in a file of his own.
    void write(CStream& output, const std::string& password = {});

private:
    class WrittenPart;
    struct Part {
        std::string name;
        std::string file;  // or, when it was written here,
        std::unique_ptr<WrittenPart> written;
    };

    std::vector<Part> m_parts;
    CFile m_store;  // of all written parts
};

}  // namespace kx
