// What the app's editor screens ask about the open document. Each answers at once; without a document, or
// while the engine is busy, the answer is 0 or empty.
#pragma once

#include <cstdint>
#include <string>

namespace kx {

// For text, notes and slides 1 when the document can be edited, else 0; the document kind of every other,
// which is 2 for spreadsheets.
int32_t VxGetEditorMode_Editor() noexcept;

// Whether the open text or presentation can only be looked at.
bool IsReadOnlyView();

// The first note page of this name; -1 when there is none.
int32_t VxGetAbsPageNumber(const std::string& name);

std::string VxGetMemoString_Editor(int32_t index);

}  // namespace kx
