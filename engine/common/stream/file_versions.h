// Where the new version of a file is, until it takes the old one's place (FileReplacement in file.h).
//
// A version is locked from its creation to its end by the process that writes it. One that can be locked was
// left behind by a killed process.
//
// Some folders let no file be created or replaced. There the old file can only be written over, and a process
// that is killed meanwhile leaves it half old, half new. So the new version is first stored in the app's own
// storage, and stays there until it has been copied whole.
#pragma once

#include <string>

#include "engine/common/stream/file.h"

namespace kx {

// Hidden, in the folder of the target; the target itself if the folder only takes that name. Deletes what
// killed processes have left there. Not open if the folder lets no file be created. Throws
// EngineError(kErrorCannotCreateFile) on other failures.
CFile CreateVersionBeside(const std::string& target);
// Whether the folder does not let this process create or replace a file, though the file may be writable.
bool IsForbiddenInFolder(int error);

// For its owner only. Throws EngineError(kErrorCannotCreateFile).
CFile CreateVersionInStorage();
bool IsInStorage(const std::string& version);

// Writes a finished version from the storage over the target, and deletes it there. If that fails, the target
// gets its old content back, and EngineError is thrown.
void CopyOverTarget(CFile version, const std::string& target);

// Ends what killed processes have begun. A target that another program has changed since stays as it is, and
// so does the version for it.
void CompleteInterruptedSaves();

// Whether the file that the open document is read from (SetDocumentFile) was written over by another program:
// what the document has not read yet is lost. A file that was replaced can be read as long as it is open.
bool IsDocumentOverwritten();

}  // namespace kx
