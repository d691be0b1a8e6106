// What the keys and menus of text editing do while frames or cells are selected.
#pragma once

#include <cstdint>
#include <memory>

namespace kx {

class CClipContent;
class CWpDocument;
enum class Key : uint8_t;

// One step of the history. False when nothing may be deleted.
bool deleteSelectedFrames(CWpDocument& document);
// The arrow keys move them a little.
void nudgeSelectedFrames(CWpDocument& document, Key key);

// A clip of the selected cells, as one table.
std::unique_ptr<CClipContent> copySelectedCells(CWpDocument& document);
// A clip of frames or cells.
bool pasteObjects(CWpDocument& document, const CClipContent& clip);
// For text that is pasted or typed without a caret: an empty text box in the middle of the page, which gets
// it.
bool addPasteTextBox(CWpDocument& document);

}  // namespace kx
