// Saves a document as a package: collects its parts, and replaces the old file with one zip archive when all
// of them are complete.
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

    // Returns the stream for the contents of a part, which can be written to until the commit. Several parts
    // can be open at the same time.
    CStream& openPart(const std::string& name);
    // Capital letters mean the same as small ones.
    bool hasPart(std::string_view name) const;

    // On failure the old file is unchanged. With a password the parts are encrypted.
    void commit(const Utf8Text& target, const std::string& password = {});
    // Writes the same archive to a stream, for callers that embed it in another file.
    void write(CStream& output, const std::string& password = {});

private:
    class WrittenPart;
    struct Part {
        std::string name;
        std::unique_ptr<WrittenPart> written;
    };

    std::vector<Part> m_parts;
    CFile m_store;  // of all written parts
};

}  // namespace kx
