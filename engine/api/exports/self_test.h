// For whoever brings the engine to a new platform: tries what it needs from the system and measures how fast
// that is. Needs no initialised engine. Whatever it writes goes into the engine's private folder.
#pragma once

#include <string>

namespace kx {

// One line for each finding. The test file should be a few KiB long; without one, reading is not tested.
void VxLibraryDiagnosis(const std::string& testFile, void (*report)(const std::string& line));

}  // namespace kx
