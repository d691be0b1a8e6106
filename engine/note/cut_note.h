// A note whose file has lost its end, because it was not completely copied or downloaded.
#pragma once

#include <memory>
#include <string>

namespace kx {
class OpcPackage;
}

namespace kx::note {

// Makes a package of the parts that are left. Null if nothing of the text is among them.
std::shared_ptr<OpcPackage> OpenCutNote(const std::string& path);

}  // namespace kx::note
