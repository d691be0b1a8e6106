// The start of the core, and the data that it reads from files.
//
// A font of East Asian letters may name the table of its codes instead of having it (ISO 32000-1 9.7.5.2),
// and the core looks for the tables in a folder that a phone does not have. So they are in the library.
#pragma once

#include <string>

namespace kx::pdf {

// Does nothing when the core runs.
void StartCore();

// Must be called before the core loads a font whose letters are numbered like this, such as "Adobe-Japan1".
void ProvideCodeTables(const std::string& characterCollection);

}  // namespace kx::pdf
