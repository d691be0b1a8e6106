// Saving a document that has not changed: its file is copied, and so keeps what the engine does not read.
#pragma once

#include "engine/common/text/utf8_text.h"

namespace kx {

// The target is replaced in one step, and stays as it was when anything fails. Throws EngineError. May yield.
void CopyFileForSave(const Utf8Text& source, const Utf8Text& target);

}  // namespace kx
