// An object from a package that is embedded in the text, where the document shows a picture of it.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/office/storage/compound_writer.h"

namespace kx {
class CFrame;
}

namespace kx::doc {

struct PackageObject {
    std::string programId;
    std::shared_ptr<CStream> data;
};

// Nothing for a picture that is not that of an object.
std::optional<PackageObject> FindPackageObject(CFrame& picture);

// Into a new storage of the file.
void WritePackageObject(const PackageObject& object, CompoundFileWriter& writer, CompoundDirEntry storage);

}  // namespace kx::doc
