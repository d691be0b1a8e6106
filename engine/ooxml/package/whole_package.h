// Whether a package can be read to the end of each part, by the checksums of its archive, and has all links
// between its parts. A file that cannot holds more than any document made from it: who replaced it would lose
// what may still be repaired.
#pragma once

namespace kx {

class OpcPackage;

// Reads everything, and yields.
bool IsWhole(const OpcPackage& package);

}  // namespace kx
