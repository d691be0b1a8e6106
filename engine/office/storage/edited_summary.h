// A binary document that was edited keeps what its file tells of it, but not the time of its last change, nor
// the picture of its first page, the titles of its slides and sheets and the list of its links, which may
// have what was deleted there.
#pragma once

#include <memory>

namespace kx {

class CStream;
class CompoundFile;
struct CompoundDirEntry;

// A stream of the file for the edited document.
std::shared_ptr<CStream> openForEdited(const CompoundFile& file, const CompoundDirEntry& entry);

}  // namespace kx
