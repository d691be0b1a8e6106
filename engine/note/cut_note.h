// A note whose file has lost its end, because it was not completely copied or downloaded.
#pragma once

#include <memory>
#include <string>

namespace kx {
class OpcPackage;
}

namespace kx::note {

// Makes a package of the parts that are left. Null if nothing of the text is among them. That of a locked note
// has its protection. Throws EngineError(kErrorPasswordNeeded) for another password than the note's.
std::shared_ptr<OpcPackage> OpenCutNote(const std::string& path, const std::string& password);

}  // namespace kx::note
