// A self test for porting the engine to a new platform: checks the functions that it needs from the system
// and measures their speed. Does not need an initialised engine. Writes only to the engine's private folder.
#pragma once

#include <string>

namespace kx {

// Calls `report` with one line for each result. The test file should be a few KiB long; without one, reading
// is not tested.
void VxLibraryDiagnosis(const std::string& testFile, void (*report)(const std::string& line));

}  // namespace kx
